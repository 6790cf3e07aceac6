/*
 * Wraps mechanical spaces: their shape, the loads and airflows entered for them, and the figures
 * that the engine works out. It also chooses the wrapper class for elements that the engine keeps
 * as one class. Shape and height are passed on to a Room made over the same element. Entered
 * values go through a few templates that check first and store second, and macros pair each of
 * these setters with its getter. Some values can be set only while another property says that they
 * are entered, so that property must be set first.
 */
#include "interface/DB/rooms/Space.h"
#include "engine/circuits/spaceLoads.h"
#include "engine/datums/Level.h"
#include "engine/filters/filters.h"
#include "engine/rooms/spaceAir.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/boundaries.h"
#include "interface/DB/rooms/finding.h"
#include "interface/DB/rooms/SpaceConstruction.h"
#include "interface/DB/rooms/tags.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/solids/GeometryElement.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;

// Rooms, spaces and areas are one class in the engine, and so are their tags.
Creator SpatialElement_RoomElem_CustomCreator(const AObject& element) {
  // The category decides, as the engine class is the same for all three. Whatever is neither an
  // area nor a space becomes a Room, so a new kind needs an entry here or it will be wrapped as a
  // room.
  return byCategory(element,
                    {{DB::BuiltInCategory::OST_Areas, makeWrapper<DB::Area>},
                     {DB::BuiltInCategory::OST_MEPSpaces, makeWrapper<DB::Mechanical::Space>}},
                    makeWrapper<DB::Architecture::Room>);
}
Creator SpatialElementTag_RoomTag_CustomCreator(const AObject& element) {
  // Must list the same kinds as the creator above, with the categories of their tags. RoomTag is
  // the fallback.
  return byCategory(element,
                    {{DB::BuiltInCategory::OST_AreaTags, makeWrapper<DB::AreaTag>},
                     {DB::BuiltInCategory::OST_MEPSpaceTags, makeWrapper<DB::Mechanical::SpaceTag>}},
                    makeWrapper<DB::Architecture::RoomTag>);
}

}  // namespace Vantrel::Tarsil
namespace Vantrel::Tarsil::DB {

Ref<Mechanical::SpaceTagTypeSet> Document::get_SpaceTagTypes() const {
  return call([&] {
    const eng::ADocument& document = engine(this);
    const auto lists = document.elements().listsOf(BuiltInCategory::OST_MEPSpaceTags);
    return list<Mechanical::SpaceTagTypeSet, Mechanical::SpaceTagType>(document, eng::ElementTable::merge(lists));
  });
}
Ref<Mechanical::Space> Document::GetSpaceAtPoint(const XYZ& point) const { return GetSpaceAtPoint(point, nullptr); }
// The same search as for rooms, and only the kind differs. The phase may be null.
Ref<Mechanical::Space> Document::GetSpaceAtPoint(const XYZ& point, const Ref<Phase>& phase) const {
  return findAtPoint<Mechanical::Space>(*this, ARG(point), OPTIONAL(phase), eng::RoomKind::Space);
}
Ref<Mechanical::Space> FamilyInstance::get_Space() const {
  return findBeside<Mechanical::Space>(this, nullptr, "", eng::RoomKind::Space, eng::Beside::Around);
}
Ref<Mechanical::Space> FamilyInstance::get_Space(const Ref<Phase>& phase) const {
  return findBeside<Mechanical::Space>(this, &phase, "", eng::RoomKind::Space, eng::Beside::Around);
}

namespace Mechanical {

// --- its shape

Ref<Architecture::Room> Space::companion() const {
  // A second wrapper over the same engine element, not another element. What is set through it is
  // set on the space itself. It is made anew for each call and needs no upkeep.
  return call([&] { return New<Architecture::Room>(engine(this)); });
}
Ref<GeometryElement> Space::get_ClosedShell() const { return companion()->get_ClosedShell(); }
bool Space::IsPointInSpace(const XYZ& point) const { return companion()->IsPointInRoom(point); }
Ref<DB::Level> Space::get_UpperLimit() const { return companion()->get_UpperLimit(); }
// The rules of Room hold here as well: a null limit is refused, and so is an offset out of range.
void Space::set_UpperLimit(const Ref<DB::Level>& upperLimit) { companion()->set_UpperLimit(upperLimit); }
double Space::get_LimitOffset() const { return companion()->get_LimitOffset(); }
void Space::set_LimitOffset(const double& offset) { companion()->set_LimitOffset(offset); }
double Space::get_BaseOffset() const { return companion()->get_BaseOffset(); }
void Space::set_BaseOffset(const double& offset) { companion()->set_BaseOffset(offset); }
double Space::get_UnboundedHeight() const { return companion()->get_UnboundedHeight(); }
double Space::get_Volume() const { return companion()->get_Volume(); }

// Not passed to the companion, because Room returns the boundary types of Architecture, while a
// space has its own.
Ref<BoundarySegmentArrayArray> Space::get_Boundary() const {
  return boundaryOf<BoundarySegmentArrayArray, BoundarySegmentArray, BoundarySegment>(this);
}

Ref<Mechanical::Zone> Space::get_Zone() const { return ref<Mechanical::Zone, &eng::RoomElem::zoneId>(this); }
// Finds the architectural room in which the space stands. Unlike companion(), this is another
// element. It is searched for at each call, so it follows changes to either of the two.
Ref<Architecture::Room> Space::get_Room() const {
  return call([&]() -> Ref<Architecture::Room> {
    const eng::RoomElem& space = engine(this);
    // An unplaced space has no point to search from.
    if (!space.isPlaced) return nullptr;
    // X and Y come from the space's point, but the height is that of its foot, so the search
    // starts where the space begins.
    const eng::geo::Vec at{space.point.get_X(), space.point.get_Y(), space.getFoot()};
    // Only rooms of the space's own phase are wanted.
    return wrap<Architecture::Room>(findRoomAt(space.document(), at, eng::RoomKind::Room, space.phaseId));
  });
}
// The construction object is given the space itself and no copy of its data.
Ref<MEPSpaceConstruction> Space::get_SpaceConstruction() const { return New<MEPSpaceConstruction>(Ref(this)); }

// --- what is entered for it

static void requireAmount(double value, const char* argName = "") {
  // A test for values below zero alone would let NaN through, as comparisons with it are false.
  // isfinite stops NaN and both infinities, and zero is allowed.
  if (!std::isfinite(value) || value < 0)
    throw ArgumentException("The value must be a number that is not below zero.", argName, FunctionId::ofMember());
}
// Checks, then writes. It has to run inside call, as the macro below arranges.
template<auto field> static void setAmount(const Space* self, const Arg<double>& value) {
  requireAmount(value.value);
  set<field>(self, value);
}
// Writes a getter and a setter for a property kept in one field. ARG stays in the macro, where the
// setter's own parameter is in reach.
#define AMOUNT(Name, field)                                                     \
  double Space::get_##Name() const { return get<&eng::RoomElem::field>(this); } \
  void Space::set_##Name(const double& value) {                                 \
    call([&] { setAmount<&eng::RoomElem::field>(this, ARG(value)); });          \
  }
// This line, for one, becomes get_ and set_LightingCalculationWorkplane over RoomElem::workplane.
// A setter takes 0 or 12.5 and refuses -1.
AMOUNT(LightingCalculationWorkplane, workplane)
AMOUNT(DesignSupplyAirflow, supplyAirflow)
AMOUNT(DesignExhaustAirflow, exhaustAirflow)
AMOUNT(DesignHeatingLoad, heatingLoad)
AMOUNT(DesignCoolingLoad, coolingLoad)
AMOUNT(DesignHVACLoadperArea, mechanicalLoadPerArea)
AMOUNT(DesignOtherLoadperArea, otherLoadPerArea)
#undef AMOUNT
double Space::get_DesignReturnAirflow() const { return get<&eng::RoomElem::getReturnAirflow>(this); }
// Written out by hand, since return airflow is read and stored through a pair of engine methods
// and not through one field as AMOUNT expects.
void Space::set_DesignReturnAirflow(const double& value) {
  call([&] { setAmount<&eng::RoomElem::setReturnAirflow>(this, ARG(value)); });
}

template<auto field> static void setReflectance(const Space* self, const Arg<double>& value) {
  // Both ends are allowed: 0.001 and 1 pass, 0 and 1.01 do not. The condition is written as the
  // negation of a range so that NaN is refused too. Turned into two tests for too low and too
  // high, it would let NaN in.
  if (!(value.value >= 0.001 && value.value <= 1)) throw ArgumentOutOfRangeException("", "", FunctionId::ofMember());
  set<field>(self, value);
}
#define REFLECTANCE(Name, field)                                                \
  double Space::get_##Name() const { return get<&eng::RoomElem::field>(this); } \
  void Space::set_##Name(const double& value) {                                 \
    call([&] { setReflectance<&eng::RoomElem::field>(this, ARG(value)); });     \
  }
REFLECTANCE(CeilingReflectance, ceilingReflectance)
REFLECTANCE(WallReflectance, wallReflectance)
REFLECTANCE(FloorReflectance, floorReflectance)
#undef REFLECTANCE

template<auto field, class E> static void setChoice(const Space* self, const Arg<E>& value) {
  // An enum variable can hold a number that is none of its members, so the value is checked before
  // it reaches the model.
  requireMember(value.value);
  set<field>(self, value);
}
// T is the type that callers see, and the engine field has to be readable and writable as that
// type.
#define CHOICE(T, Name, field)                                             \
  T Space::get_##Name() const { return get<&eng::RoomElem::field>(this); } \
  void Space::set_##Name(const T& value) {                                 \
    call([&] { setChoice<&eng::RoomElem::field>(this, ARG(value)); });     \
  }
// Some of these choices decide whether other values can be entered. OccupancyUnit governs the
// number of people and the area per person, and the two load units govern the lighting and power
// loads.
CHOICE(Mechanical::SpaceType, SpaceType, spaceType)
CHOICE(Mechanical::ConditionType, ConditionType, conditionType)
CHOICE(ReturnAirflowType, ReturnAirflow, returnAirflowBasis)
CHOICE(Mechanical::OccupancyUnit, OccupancyUnit, occupancyUnit)
CHOICE(DB::BaseLoadOn, LightingLoadUnit, lightingLoadBasis)
CHOICE(DB::BaseLoadOn, PowerLoadUnit, powerLoadBasis)
#undef CHOICE

DB::BaseLoadOn Space::get_BaseHeatLoadOn() const { return get<&eng::RoomElem::heatGainBasis>(this); }
// Stricter than CHOICE: just two members of BaseLoadOn make sense for heat, and the others are
// refused although they are valid elsewhere. kUseEnteredLoad is what opens the heat gains per
// person to be set.
void Space::set_BaseHeatLoadOn(const DB::BaseLoadOn& baseHeatLoadOn) {
  call([&] {
    if (baseHeatLoadOn != BaseLoadOn::kUseDefaultLoad && baseHeatLoadOn != BaseLoadOn::kUseEnteredLoad)
      throw ArgumentException("Invalid heat load-on.", "baseHeatLoadOn");
    set<&eng::RoomElem::heatGainBasis>(this, ARG(baseHeatLoadOn));
  });
}

// These can be set while another value says that they count.
template<auto field>
static void setWhile(const Space* self, const char* refusal, const char* argName, const Arg<double>& value) {
  // This comes before the check of the number, so a bad number for a closed property is reported
  // as not available. isEntered gets the field itself and so finds the property that governs it.
  if (!engine(self).isEntered(field)) throw InvalidOperationException(refusal, FunctionId::ofMember());
  requireAmount(value.value, argName);
  set<field>(self, value);
}
// Field and getter are separate here: writing goes to the entered field, while reading asks an
// engine method. Reading is not tied to the governing property and works in either state.
#define WHILE(Name, field, getter, refusal, argName)                                    \
  double Space::get_##Name() const { return get<&eng::RoomElem::getter>(this); }        \
  void Space::set_##Name(const double& value) {                                         \
    call([&] { setWhile<&eng::RoomElem::field>(this, refusal, argName, ARG(value)); }); \
  }
// To set a number of people, set OccupancyUnit to NumberOfPeople first. Otherwise the setter
// throws with the text given here.
WHILE(NumberofPeople, people, getNumberOfPeople,
      "This property is only available when the OccupancyUnit is NumberOfPeople!", "vNumberofPeople")
WHILE(SensibleHeatGainperPerson, sensibleGain, getSensibleGain,
      "This property is only available when the BaseHeatLoadOn is kUseEnteredLoad.", "vSensibleHeatGainperPerson")
WHILE(LatentHeatGainperPerson, latentGain, getLatentGain,
      "This property is only available when the BaseHeatLoadOn is kUseEnteredLoad.", "vLatentHeatGainperPerson")
WHILE(DesignLightingLoad, lightingLoad, getLightingLoad,
      "This property is only available when the LightingLoadUnit is kUseEnteredLoad!", "")
WHILE(DesignPowerLoad, powerLoad, getPowerLoad,
      "This property is only available when the PowerLoadUnit is kUseEnteredLoad!", "")
#undef WHILE
double Space::get_AreaperPerson() const { return get<&eng::RoomElem::getAreaPerPerson>(this); }
// Zero is refused here, though the other amounts allow it.
void Space::set_AreaperPerson(const double& value) {
  call([&] {
    // Tested only while the area is what is entered. With another OccupancyUnit, 0 falls through
    // to setWhile and is refused as not available, as any other number would be. A negative number
    // is left to setWhile too.
    if (engine(this).isEntered(&eng::RoomElem::areaPerPerson) && value == 0)
      throw ArgumentException("The area must be above zero.", "vAreaperPerson");
    setWhile<&eng::RoomElem::areaPerPerson>(
        this, "This property is only available when the OccupancyUnit is AreaPerPerson!", "vAreaperPerson", ARG(value));
  });
}

// --- what follows

bool Space::get_Occupiable() const { return get<&eng::RoomElem::isOccupiable>(this); }
// This and its two neighbours can only be read. They come from engine methods, not from entered
// fields.
bool Space::get_Plenum() const { return get<&eng::RoomElem::isPlenum>(this); }
double Space::get_SpaceCavityRatio() const { return get<&eng::RoomElem::getCavityRatio>(this); }

// The three calculated figures are not read like the design ones: getCalculated is told which
// field is wanted, and computed takes its result. Keep both steps when adding another.
double Space::get_CalculatedSupplyAirflow() const {
  return call([&] { return computed(engine(this).getCalculated(&eng::RoomElem::calculatedSupplyAirflow)); });
}
double Space::get_CalculatedHeatingLoad() const {
  return call([&] { return computed(engine(this).getCalculated(&eng::RoomElem::calculatedHeatingLoad)); });
}
double Space::get_CalculatedCoolingLoad() const {
  return call([&] { return computed(engine(this).getCalculated(&eng::RoomElem::calculatedCoolingLoad)); });
}

double Space::get_AverageEstimatedIllumination() const {
  return call([&] { return eng::getAverageIllumination(engine(this)); });
}
// The three actual airflows share one engine function, and the system classification picks which
// air is counted. They are separate from the design airflows above, which hold what was entered.
double Space::get_ActualSupplyAirflow() const {
  return call([&] { return eng::getAirflow(engine(this), MEPSystemClassification::SupplyAir); });
}
double Space::get_ActualReturnAirflow() const {
  return call([&] { return eng::getAirflow(engine(this), MEPSystemClassification::ReturnAir); });
}
double Space::get_ActualExhaustAirflow() const {
  return call([&] { return eng::getAirflow(engine(this), MEPSystemClassification::ExhaustAir); });
}
// getSpaceLoads returns all loads together and one is picked from it. Reading all four properties
// therefore asks for the loads four times.
double Space::get_ActualHVACLoad() const {
  return call([&] { return eng::getSpaceLoads(engine(this)).hvac; });
}
double Space::get_ActualOtherLoad() const {
  return call([&] { return eng::getSpaceLoads(engine(this)).other; });
}
double Space::get_ActualLightingLoad() const {
  return call([&] { return eng::getSpaceLoads(engine(this)).lighting; });
}
double Space::get_ActualPowerLoad() const {
  return call([&] { return eng::getSpaceLoads(engine(this)).power; });
}

// --- tags and filters

Ref<Mechanical::Space> SpaceTag::get_Space() const { return taggedBy<Mechanical::Space>(this); }
Ref<Mechanical::SpaceTagType> SpaceTag::get_SpaceTagType() const {
  return ref<Mechanical::SpaceTagType, &eng::RoomTag::typeId>(this);
}
void SpaceTag::set_SpaceTagType(const Ref<Mechanical::SpaceTagType>& tagType) { setTagType(this, ARG(tagType)); }

// The new engine filter passes to an Owner, which the base class receives. Engine is the class
// that the header names for this filter.
SpaceFilter::SpaceFilter() : ElementSlowFilter(Owner(new Engine)) {}
SpaceTagFilter::SpaceTagFilter() : ElementSlowFilter(Owner(new Engine)) {}

}  // namespace Mechanical
}  // namespace Vantrel::Tarsil::DB
