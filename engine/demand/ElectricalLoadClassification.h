// The kinds of electrical loads: what lamps need, what motors need. Connectors name theirs.
#pragma once
#include "engine/demand/ElectricalDemandFactorDefinition.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::ElectricalLoadClassificationSpace;

class ElectricalLoadClassification : public ElementClass<ElectricalLoadClassification, Element> {
  using Space = ElectricalLoadClassificationSpace;
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(ElementId, demandFactorId, {}, Link::Uses);  // without one, all that is connected is needed
  FIELD(Space, spaceLoadClass);                      // as which a space counts it
  FIELD(bool, motor, {}, BuiltInParameter::QYN_LOAD_SUB_CLASSIFICATION_MOTOR);

  static ElementId create(ADocument& document, const std::string& name);  // refuses one that is taken
  // As which a load counts that names this one: without one, or when it is gone, as "Other". Null: that is gone, too.
  static const ElectricalLoadClassification* findFor(const ADocument& document, ElementId named);
  static constexpr const char* kOther = "Other";
  void setDemandFactorId(ElementId id);  // refuses what is no definition
  double getDemand(double load, int count) const;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ElectricalLoadClassifications; }
  std::string getName() const override { return name; }
  bool canBeValueOf(ElementId, Tarsil::DB::ParameterType type) const override {
    return type == Tarsil::DB::ParameterType::LoadClassification;
  }
};

}  // namespace Vantrel::Engine
