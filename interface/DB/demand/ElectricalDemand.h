// The kinds of electrical loads, and how much of what is connected is ever needed at once.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Circuits.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class ElectricalDemandFactorDefinition;
class ElectricalLoadClassification;
struct ElectricalDemandFactorValue;
}
namespace Vantrel::Tarsil::DB::Electrical {

class ElectricalLoadClassification : public Element {
public:
  using Engine = Vantrel::Engine::ElectricalLoadClassification;
  using Element::Element;
  static Ref<ElectricalLoadClassification> Create(const Ref<DB::Document>& ADoc, const String& strName);
  PROPERTY(ElementId, DemandFactorId);  // invalid: all that is connected counts
  PROPERTY(ElectricalLoadClassificationSpace, SpaceLoadClass);
  bool get_Motor() const;
};

// The share that is needed of so many things, or of such a load. A definition has copies of what it is given, and gives
// copies.
class ElectricalDemandFactorValue : public Owning<Vantrel::Engine::ElectricalDemandFactorValue> {
public:
  using Owning::Owning;
  ElectricalDemandFactorValue();  // of everything, all
  ElectricalDemandFactorValue(double minRange, double maxRange, double factor);
  PROPERTY(double, MinRange);
  PROPERTY(double, MaxRange);
  PROPERTY(double, Factor);
  void SetMaxRangeToUnlimited();
};

class ElectricalDemandFactorDefinition : public Element {
  struct Alone;
  Held<Alone> alone_;  // one that belongs to no document
  explicit ElectricalDemandFactorDefinition(Owner<Alone> alone);
public:
  using Engine = Vantrel::Engine::ElectricalDemandFactorDefinition;
  explicit ElectricalDemandFactorDefinition(const Element::Engine& element);
  ElectricalDemandFactorDefinition();  // belongs to no document
  static Ref<ElectricalDemandFactorDefinition> Create(const Ref<DB::Document>& ADoc, const String& strName);
  bool keepsMore() const override { return true; }
  PROPERTY(double, AdditionalLoad);  // that is needed besides
  PROPERTY(bool, IncludeAdditionalLoad);
  PROPERTY(ElectricalDemandFactorRule, RuleType);
  void ClearValues();
  void AddValue(const Ref<ElectricalDemandFactorValue>& dfValue);
  void RemoveValue(const Ref<ElectricalDemandFactorValue>& dfValue);
  void SetValues(const std::vector<Ref<ElectricalDemandFactorValue>>& values);
  std::vector<Ref<ElectricalDemandFactorValue>> GetValues() const;
  int GetValuesCount() const;
  double GetApplicableDemandFactor(double numberOrLoad) const;
};

}  // namespace Vantrel::Tarsil::DB::Electrical
