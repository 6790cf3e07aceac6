// Rooms, spaces of building services, and areas: each lies in a circuit of its level, and all that is known of its
// shape follows from that.
#pragma once
#include "engine/placement/OnStorey.h"
#include "engine/rooms/PlanTopology.h"

namespace Vantrel::Engine {

namespace geo {
class Solid;
}
using Tarsil::DB::BaseLoadOn;
namespace mep = Tarsil::DB::Mechanical;

class RoomElem : public ElementClass<RoomElem, Element>, public OnStorey {
public:
  FIELD(RoomKind, kind);
  FIELD(std::string, name, "Room", {BuiltInParameter::ROOM_NAME, Concerns::Nobody});
  FIELD(std::string, number, {}, {BuiltInParameter::ROOM_NUMBER, Concerns::Nobody, Own::Number});
  FIELD(ElementId, phaseId, {}, Link::Holds);  // at the end of which it is looked at
  FIELD(ElementId, areaSchemeId, {}, Link::DiesWith);
  FIELD(ElementId, areaTypeId, {}, Link::Needs);
  FIELD(bool, isPlaced);
  FIELD(XYZ, point, {}, Placed::Point);  // where it is placed
  FIELD(ElementId, upperLevelId, {}, Link::Uses);
  FIELD(double, upperOffset, 10, {BuiltInParameter::ROOM_UPPER_OFFSET, Limit::Offset});  // from there
  FIELD(double, baseOffset, {}, {BuiltInParameter::ROOM_LOWER_OFFSET, Limit::Offset});   // from its own level

  // --- Of a space: what it is used for, and what it shall be built for
  FIELD(ElementId, zoneId, {}, {Link::Needs, Own::InEachPlace});
  FIELD(ElementId, constructionSetId, {}, Link::Needs);
  FIELD(mep::SpaceType, spaceType, mep::SpaceType::NoSpaceType, Concerns::Nobody);
  FIELD(mep::ConditionType, conditionType, mep::ConditionType::HeatedAndCooled, Concerns::Nobody);
  FIELD(bool, isOccupiable, true, Concerns::Nobody);
  FIELD(bool, isPlenum, {}, Concerns::Nobody);
  FIELD(double, workplane, 2.5, Concerns::Nobody);  // on which light is needed, above the floor
  FIELD(double, ceilingReflectance, 0.75, Concerns::Nobody);
  FIELD(double, wallReflectance, 0.5, Concerns::Nobody);
  FIELD(double, floorReflectance, 0.2, Concerns::Nobody);
  FIELD(double, mechanicalLoadPerArea, {}, Concerns::Nobody);
  FIELD(double, otherLoadPerArea, {}, Concerns::Nobody);
  FIELD(double, supplyAirflow, {}, Concerns::Nobody);
  FIELD(double, returnAirflow, {}, Concerns::Nobody);  // as entered: see getReturnAirflow
  FIELD(double, exhaustAirflow, {}, Concerns::Nobody);
  FIELD(mep::ReturnAirflowType, returnAirflowBasis, mep::ReturnAirflowType::SpecifiedSupplyAirflow, Concerns::Nobody);
  FIELD(double, heatingLoad, {}, Concerns::Nobody);
  FIELD(double, coolingLoad, {}, Concerns::Nobody);
  FIELD(mep::OccupancyUnit, occupancyUnit, mep::OccupancyUnit::UseDefaultValues, Concerns::Nobody);
  FIELD(double, people, {}, Concerns::Nobody);  // this and the next as entered: see getNumberOfPeople
  FIELD(double, areaPerPerson, {}, Concerns::Nobody);
  FIELD(BaseLoadOn, heatGainBasis, BaseLoadOn::kUseDefaultLoad, Concerns::Nobody);
  FIELD(double, sensibleGain, {}, Concerns::Nobody);  // of each person
  FIELD(double, latentGain, {}, Concerns::Nobody);
  FIELD(BaseLoadOn, lightingLoadBasis, BaseLoadOn::kUseDefaultLoad, Concerns::Nobody);
  FIELD(double, lightingLoad, {}, Concerns::Nobody);
  FIELD(BaseLoadOn, powerLoadBasis, BaseLoadOn::kUseDefaultLoad, Concerns::Nobody);
  FIELD(double, powerLoad, {}, Concerns::Nobody);
  // What a program has calculated for it; below zero: none has.
  FIELD(double, calculatedHeatingLoad, -1, {Concerns::Nobody, Own::InEachPlace});
  FIELD(double, calculatedCoolingLoad, -1, {Concerns::Nobody, Own::InEachPlace});
  FIELD(double, calculatedSupplyAirflow, -1, {Concerns::Nobody, Own::InEachPlace});

  struct Plan {  // what a new one is made from
    RoomKind kind = RoomKind::Room;
    ElementId phaseId{}, areaSchemeId{};
  };
  static ElementId create(ADocument& document, const Plan& plan);  // it is not placed yet
  void placeAt(ElementId level, geo::Vec2 at);
  void unplace();

  bool hasNotes() const override { return false; }
  ElementId getCategoryId() const override;
  std::string getName() const override { return name; }
  bool isNamedAmong(const Element&) const override { return false; }  // many are called "Office"
  bool canBeMoved() const override { return isPlaced; }
  OverviewOf getOverview() const override;
  void transform(const geo::Trf& by) override;
  std::vector<MaterialQuantity> getMaterialQuantities() const override { return {}; }

  // --- its shape, which follows from what stands around it

  PlanKey getPlanKey() const { return {kind, levelId, phaseId, designOptionId, areaSchemeId}; }
  const Circuit* getCircuit() const;  // null: it is not placed, not enclosed, or redundant: an older one is there
  bool meetsHeightOf(const RoomElem& other) const;  // else both can lie in one circuit, one above the other
  // On its level; the outer loop comes first. Without columns: see Circuit.
  std::vector<geo::CurveLoop> getBoundary(BoundaryLocationType at, bool withColumns = true) const;
  std::vector<geo::CurveLoop> getBoundary() const;  // as the document measures areas
  double getArea() const;
  double getPerimeter() const;
  double getFoot() const;
  double getHeight() const;  // up to its limit, whatever hangs in between
  double getVolume() const;  // 0 while the document calculates none
  std::shared_ptr<const geo::Solid> getSolid(BoundaryLocationType at) const;  // null: it has none
  geo::RepPtr getGeometry() const override;
  geo::Extent getExtent() const override;
  bool holds(const geo::Vec& point) const;

  // --- what follows for a space

  double getCavityRatio() const;
  double getNumberOfPeople() const;
  double getAreaPerPerson() const;
  double getSensibleGain() const;
  double getLatentGain() const;
  double getLightingLoad() const;  // this and the next where things need power: engine/circuits/spaceLoads.cpp
  double getPowerLoad() const;
  double getReturnAirflow() const;
  void setReturnAirflow(double to);                                   // from then on it follows from nothing else
  std::optional<double> getCalculated(double RoomElem::*what) const;  // one of the fields above
  bool isEntered(double RoomElem::*what) const;  // whether such a field counts now: else nobody can set it

  std::span<const Check> getChecks() const override;
  // Who loses his zone goes into the default one, as does a copy on another level.
  void regenerate(ADocument& document) const override;
  static void properties(Properties<RoomElem>& p);
protected:
  void riseToLevel(double by) override;
  void eachTop(FunctionRef<void(ElementId, double&)> f) override { f(upperLevelId, upperOffset); }
private:
  void keepHeight() const;
  mutable std::optional<double> head_;  // how high its limit was when it was renewed last
};

// The one at a point in a phase; null: there is none.
const RoomElem* findRoomAt(ADocument& document, const geo::Vec& point, RoomKind kind, ElementId phaseId);
// Whether that is this one, or as good: where the next storey has rooms, those below it end.
bool isInRoom(const RoomElem& room, const geo::Vec& point);

// Where a room can be placed in a circuit: in its middle where that is free.
std::optional<geo::Vec2> findPointIn(const Circuit& circuit);

}  // namespace Vantrel::Engine
