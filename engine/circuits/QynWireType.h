// What the wires of a circuit are made of, and how thick they are.
#pragma once
#include "engine/circuits/QynWireSizesElem.h"
#include "runtime/enumerations/Circuits.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::NeutralMode;

class QynWireType : public ElementClass<QynWireType, ElementType> {
public:
  FIELD(ElementId, materialId, {}, Link::Holds);
  FIELD(ElementId, temperatureRatingId, {}, Link::Holds);
  FIELD(ElementId, insulationId, {}, Link::Holds);
  FIELD(std::string, maxConductorSize, {}, BuiltInParameter::QYN_WIRE_MAX_CONDUCTOR_SIZE_PARAM);
  FIELD(double, neutralMultiplier, 1);
  FIELD(bool, neutralRequired, true, BuiltInParameter::QYN_WIRE_NEUTRAL_INCLUDED_IN_BALANCED_LOAD_PARAM);
  FIELD(NeutralMode, neutralMode, {}, BuiltInParameter::QYN_WIRE_NEUTRAL_MODE_PARAM);
  FIELD(std::string, conduitType, {}, BuiltInParameter::QYN_WIRE_CONDUIT_TYPE_PARAM);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Wire; }

  // What depends on it becomes what bears the same name there, or else the first.
  void setMaterial(ElementId id);
  void setTemperatureRating(ElementId id);
  void setInsulation(ElementId id);
  const WireTemperatureRatingInfo* getRows() const;  // null: the table does not have them (any more)
  static void properties(Properties<QynWireType>& p);
};

// The wires of a circuit: for each run so many conductors, of these sizes.
struct WireChoice {
  int runs = 0, hots = 0, neutrals = 0, grounds = 0;
  std::string hotSize{}, neutralSize{}, groundSize{};
  double diameter = 0;          // of the live ones
  std::string getText() const;  // "2 x (3-#10, 1-#10, 1-#10)"
};
struct WireDemand {
  double rating = 0;  // of the breaker
  int poles = 1;
  bool isBalanced = true;
  double unbalanced = 0;  // the current that comes back through the neutral, where the lines differ
};
// None: the table has no wire for that.
std::optional<WireChoice> chooseWires(const QynWireType& type, const WireDemand& demand);

}  // namespace Vantrel::Engine
