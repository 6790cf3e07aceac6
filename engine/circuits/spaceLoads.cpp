/*
 * Sums the electrical loads and the lamp light of the things in a space, and derives its average
 * illumination, design loads and parameters from that. getSpaceLoads looks for things near the
 * space, keeps those that are built in its phase and stand in it, and has addThing sort their
 * loads. The sums are not kept here, so each reader starts the search again. Design loads need it
 * only where they are based on the actual load.
 */
#include "engine/circuits/spaceLoads.h"
#include "engine/circuits/atConnector.h"
#include "engine/circuits/ElectricalLoads.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/document/places.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilyInstance.h"
#include "engine/options/isBuilt.h"
#include "engine/parameters/parameters.h"
#include "engine/rooms/Beside.h"
#include "engine/solids/extent.h"
#include "engine/units/volt.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

static bool standsIn(const FamilyInstance& thing, const RoomElem& space) {
  // A thing set in a wall that it opens has a space on both sides, so it is asked for the one it
  // leads to. Others are sought around where they stand.
  const bool isInWall = thing.getStand() == FamilyInstance::Stand::InWall && !thing.getOpenings().empty();
  // findRoomBeside names one space at most, and so a thing between two spaces is not counted in
  // both.
  return findRoomBeside(thing, RoomKind::Space, space.phaseId, isInWall ? Beside::To : Beside::Around) == &space;
}

// The share of a lamp's light that arrives; where nobody has said it, all does.
static double numberOf(const FamilyInstance& lamp, BuiltInParameter id, double usual) {
  const Element* type = lamp.document().find(lamp.typeId);
  // The lamp's own value goes before that of its type. A missing type, or a value that is not a
  // double, is passed over.
  for (const Element* e : {static_cast<const Element*>(&lamp), type})
    if (const ParameterValue value = e ? getParameterValue(*e, id) : ParameterValue();
        std::holds_alternative<double>(value))
      return std::get<double>(value);
  return usual;
}
static double lightOf(const FamilyInstance& lamp) {
  // Without a known flux a lamp gives no light, but a missing factor leaves it whole: 3000 lumens
  // with factors 0.8 and 0.5 give 1200.
  return numberOf(lamp, FBX_LIGHT_LIMUNOUS_FLUX, 0) * numberOf(lamp, QYN_ROOM_COEFFICIENT_UTILIZATION, 1) *
         numberOf(lamp, FBX_LIGHT_TOTAL_LIGHT_LOSS, 1);
}

static void addThing(SpaceLoads& sum, const FamilyInstance& thing) {
  using enum ElectricalLoadClassificationSpace;
  for (const Connector& c : thing.getConnectors()) {
    // Only power counts: connectors for data, ducts or pipes bring no load here.
    if (c.domain != Domain::DomainElectrical || carriedAt(thing, c) != ElectricalSystemType::PowerCircuit) continue;
    double load = 0;
    for (const Load& line : loadsAt(thing, c, polesAt(thing, c))) load += line.apparent;
    const auto* kind = ElectricalLoadClassification::findFor(
        thing.document(), valueAt<ElementId>(thing, c, QYN_ELEC_LOAD_CLASSIFICATION));
    const auto share = kind ? kind->spaceLoadClass : None;
    // The category goes before the classification: all loads of mechanical equipment are hvac,
    // even those classed as lighting or power. Elsewhere a load without a classification goes to
    // other.
    const bool isMechanical = thing.getCategoryId() == BuiltInCategory::OST_MechanicalEquipment;
    (isMechanical ? sum.hvac : share == Lighting ? sum.lighting : share == Power ? sum.power : sum.other) += load;
  }
  // Outside the loop, so that a lamp with two connectors gives its light once.
  if (thing.getCategoryId() == BuiltInCategory::OST_LightingFixtures) sum.light += lightOf(thing);
}

SpaceLoads getSpaceLoads(const RoomElem& space) {
  SpaceLoads sum;
  if (!space.getCircuit()) return sum;
  geo::Outline around = space.getExtent();
  constexpr double wall = 2;  // feet: what hangs on its walls has its place in these
  // The box only picks candidates, and standsIn decides. A space from 0 to 10 along an axis is
  // searched from -2 to 12.
  around.min = around.min - geo::Vec{wall, wall, wall};
  around.max = around.max + geo::Vec{wall, wall, wall};
  space.document().overview<Places>().eachNear<FamilyInstance>(around, [&](const FamilyInstance& thing) {
    if (!thing.getConnectors().empty() && isBuilt(thing, space.phaseId) && standsIn(thing, space)) addThing(sum, thing);
  });
  return sum;
}
double getAverageIllumination(const RoomElem& space) {
  const double area = space.getArea();
  // 10000 lumens on 200 square feet give 50. A space without area gives 0.
  return area > 0 ? getSpaceLoads(space).light / area : 0;
}

// What a space is designed for: as entered, as the things in it need, or as usual in an office for each square foot.
static double designLoad(const RoomElem& space, BaseLoadOn basis, double entered, double SpaceLoads::*share) {
  constexpr double kUsual = 1.0 * kVolt;
  if (basis == BaseLoadOn::kUseEnteredLoad) return entered;
  // Any basis but the two tested gets the usual load: 500 square feet give 500 times kUsual.
  return basis == BaseLoadOn::kUseActualLoad ? getSpaceLoads(space).*share : kUsual * space.getArea();
}
double RoomElem::getLightingLoad() const {
  return designLoad(*this, lightingLoadBasis, lightingLoad, &SpaceLoads::lighting);
}
double RoomElem::getPowerLoad() const { return designLoad(*this, powerLoadBasis, powerLoad, &SpaceLoads::power); }

template<double SpaceLoads::*share> static std::optional<double> ofSpaces(const RoomElem& space) {
  return space.kind == RoomKind::Space ? std::optional(getSpaceLoads(space).*share) : std::nullopt;
}
template<double SpaceLoads::*share> static std::optional<double> perArea(const RoomElem& space) {
  const double area = space.kind == RoomKind::Space ? space.getArea() : 0;
  // Without an area there is no value at all, unlike the average illumination, which is then 0.
  return area > 0 ? std::optional(getSpaceLoads(space).*share / area) : std::nullopt;
}
static std::optional<double> getLight(const RoomElem& space) {
  return space.kind == RoomKind::Space ? std::optional(getAverageIllumination(space)) : std::nullopt;
}
void addSpaceLoadParameters() {
  std::vector<Property>& all = classOf<RoomElem>().properties;
  // The lighting load stands for all five, so a second call adds nothing.
  if (std::any_of(all.begin(), all.end(), [](const Property& p) { return p.id == ROOM_ACTUAL_LIGHTING_LOAD_PARAM; }))
    return;
  Properties<RoomElem> p(all);
  p.add<&ofSpaces<&SpaceLoads::lighting>>(ROOM_ACTUAL_LIGHTING_LOAD_PARAM);
  p.add<&ofSpaces<&SpaceLoads::power>>(ROOM_ACTUAL_POWER_LOAD_PARAM);
  p.add<&perArea<&SpaceLoads::lighting>>(ROOM_ACTUAL_LIGHTING_LOAD_PER_AREA_PARAM);
  p.add<&perArea<&SpaceLoads::power>>(ROOM_ACTUAL_POWER_LOAD_PER_AREA_PARAM);
  p.add<&getLight>(QYN_ELEC_ROOM_AVERAGE_ILLUMINATION);
}

}  // namespace Vantrel::Engine
