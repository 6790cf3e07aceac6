// What can be done to rooms, spaces and areas.
#include "engine/rooms/circuits.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Construction.h"
#include "interface/DB/rooms/PlanTopology.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/SpaceConstruction.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::Room, Architecture::RoomTag, Architecture::RoomTagType;
using Mechanical::MEPBuildingConstruction, Mechanical::Space, Mechanical::SpaceTag, Mechanical::SpaceTagType;
using Mechanical::OccupancyUnit, Mechanical::Zone;

// The corners start 5 ft in from the given point: with the plot at (0, 0) the loop runs from (5,
// 5) to (25, 20). Walls and area boundary lines are both laid along it, and inRoom has to stay
// inside it.
static Ref<CurveArray> aroundRoom(const XYZ& at) {  // 20 ft by 15
  return loopOf({at + XYZ(5, 5, 0), at + XYZ(25, 5, 0), at + XYZ(25, 20, 0), at + XYZ(5, 20, 0)});
}
// 8 ft in from the plot both ways, hence 3 ft inside the left and front sides of aroundRoom. If
// the loop changes so that this point falls on a side or beyond it, the rooms, spaces and areas
// set up below are no longer enclosed.
static UV inRoom(const XYZ& at) { return {at.get_X() + 8, at.get_Y() + 8}; }
// One wall for each side of the loop, on the given level. The walls alone make the circuit;
// whatever is to lie in it is put there by the caller afterwards.
static void enclose(Doer& d, const Ref<Level>& level, const XYZ& at) {
  for (const Ref<Curve>& side : aroundRoom(at)) d.create()->NewWall(side, level, false);
}
// A horizontal plane through the origin for boundary lines to be drawn on. Each call adds a new
// one to the document, so it belongs where the document may be changed.
static Ref<SketchPlane> newGround(Doer& d) { return d.create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())); }

// --- rooms

static void addRooms(Doer& d) {
  // Leaves behind what the deeds in toRooms look for with d.one: a placed room, its tag, a further
  // tag type and a circuit without a room. The walls go up before the room, so that its point lies
  // in a closed circuit.
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  enclose(d, level, at);
  // This box starts 20 ft further on: with the plot at (0, 0) its walls run from y = 25 to 40,
  // clear of the first box, which ends at 20. Its circuit gives the deeds that place rooms in
  // circuits somewhere to act.
  enclose(d, level, at + XYZ(0, 20, 0));  // no room lies there yet
  const auto room = d.create()->NewRoom(level, inRoom(at));
  // The copy of the tag type gives the deeds that change the type of a tag another one to draw.
  d.create()->NewRoomTag(room, inRoom(at), nullptr)->get_RoomTagType()->Duplicate(d.newName());
}

static const Deed toRooms[] = {
    {"NewRoom",
     [](Doer& d) {
       // The level is drawn in a statement of its own. Were both draws arguments of one call, C++
       // would leave their order open, and the same run of draws could end in different rooms.
       const auto level = d.one<Level>();
       d.create()->NewRoom(level, d.pointInPlan());
     }},
    {"NewRoom, not placed", [](Doer& d) { d.create()->NewRoom(d.one<Phase>()); }},
    {"NewRoom, in a circuit",
     [](Doer& d) {
       // Without a room the call is to make a new one; with one it places that room, which has to
       // be unplaced or the call is refused.
       const auto room = d.perhaps() ? d.one<Room>() : nullptr;
       const auto isBefore = [](const Ref<PlanCircuit>& a, const Ref<PlanCircuit>& b) {
         return call([&] { return eng::isReadBefore(a->native(), b->native()); });
       };
       for (const Ref<PlanTopology>& plan : d.document->get_PlanTopologies()) {
         Ref<PlanCircuit> first;  // as people read the plan: the set has them by age, which no file knows
         // Passes over circuits that hold a room and keeps the one that isReadBefore puts ahead of
         // the rest, so the order of the set has no influence on the choice.
         for (const Ref<PlanCircuit>& circuit : plan->get_Circuits())
           if (!circuit->get_IsRoomLocated() && (!first || isBefore(circuit, first))) first = circuit;
         // The first plan with a free circuit ends the search; if none has one, the deed changes
         // nothing. The cast to void gives the lambda the same return type here as at its end.
         if (first) return (void)d.create()->NewRoom(room, first);
       }
     }},
    {"NewRooms", [](Doer& d) { d.create()->NewRooms(d.one<Phase>(), 1 + d.pick(3)); }},
    {"NewRooms, in all circuits", [](Doer& d) { d.create()->NewRooms(d.one<Level>()); }},
    {"NewRoomTag",
     [](Doer& d) {
       const auto room = d.one<Room>();
       d.create()->NewRoomTag(room, d.pointInPlan(), nullptr);
     }},
    {"NewRoomBoundaryLines",
     [](Doer& d) {
       const auto lines = New<CurveArray>();
       lines->Append(d.line());
       // Line and plan are drawn before the call. newGround draws nothing from d, it only creates,
       // so it can stand among the arguments.
       const auto plan = d.one<ViewPlan>();
       d.create()->NewRoomBoundaryLines(newGround(d), lines, plan);
     }},
    {"SpatialElement.Name", [](Doer& d) { d.one<Room>()->set_Name(d.name()); }},
    {"SpatialElement.Number", [](Doer& d) { d.one<Room>()->set_Number(d.name()); }},
    {"SpatialElementTag.HasLeader",
     [](Doer& d) {
       const auto tag = d.one<SpatialElementTag>();
       tag->set_HasLeader(!tag->get_HasLeader());
     }},
    {"SpatialElementTag.SpatialElementTagType",
     [](Doer& d) {
       const auto tag = d.one<RoomTag>();
       tag->set_SpatialElementTagType(d.one<RoomTagType>());
     }},
    {"RoomTag.RoomTagType",
     [](Doer& d) {
       const auto tag = d.one<RoomTag>();
       tag->set_RoomTagType(d.one<RoomTagType>());
     }},
    {"Room.UpperLimit",
     [](Doer& d) {
       const auto room = d.one<Room>();
       room->set_UpperLimit(d.one<Level>());
     }},
    SETS(Room, LimitOffset, d.number(5, 20)),
    SETS(Room, BaseOffset, d.number(-1, 3)),
    {"Room.Unplace", [](Doer& d) { d.one<Room>()->Unplace(); }},
    {"VolumeCalculationSetting.VolumeCalculationOptions",
     [](Doer& d) {
       // The options are filled from scratch and set as a whole: whether volumes are computed, and
       // one of the boundary locations 0 to 3. They hold for the whole document, so areas and
       // volumes of rooms other than those of this subject can change too.
       const auto options = New<VolumeCalculationOptions>();
       options->set_VolumeComputationEnable(d.perhaps());
       options->set_RoomAreaBoundaryLocation(Architecture::BoundaryLocationType(d.pick(4)));
       d.document->get_Settings()->get_VolumeCalculationSetting()->set_VolumeCalculationOptions(options);
     }},
};
// Joins the setup and the table under one name: the deeds rely on the elements that addRooms has
// left in the document.
static const Subject rooms("Rooms", addRooms, toRooms);

// --- spaces and their zones

static Ref<Mechanical::SpaceSet> oneSpace(Doer& d) {
  const auto set = New<Mechanical::SpaceSet>();
  set->Insert(d.one<Space>());
  return set;
}

static void addSpaces(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  enclose(d, level, at);
  // Both spaces are put at the same point of the same circuit; what sets them apart comes below.
  const auto office = d.create()->NewSpace(level, inRoom(at)), hall = d.create()->NewSpace(level, inRoom(at));
  // One space of each unit, because the number of people can be set only while the unit is
  // NumberOfPeople. With both kinds there, that deed and the one for the area per person each have
  // a space to act on.
  office->set_OccupancyUnit(OccupancyUnit::NumberOfPeople);
  hall->set_OccupancyUnit(OccupancyUnit::AreaPerPerson);
  // Heat gains per person are refused until the base heat load is set to kUseEnteredLoad. Lighting
  // and power are switched to entered loads along with it, before any deed sets such a load.
  for (const auto& space : {office, hall}) {
    space->set_BaseHeatLoadOn(BaseLoadOn::kUseEnteredLoad);
    space->set_LightingLoadUnit(BaseLoadOn::kUseEnteredLoad);
    space->set_PowerLoadUnit(BaseLoadOn::kUseEnteredLoad);
  }
  d.create()->NewSpaceTag(office, inRoom(at), nullptr);
  const auto offices = New<Mechanical::SpaceSet>();
  offices->Insert(office);
  // A zone besides the default one, in the phase that the office's present zone has. It takes the
  // office and leaves out the hall, so that Zone.RemoveSpaces finds a zone with something in it
  // and Zone.AddSpaces a space to bring in.
  d.create()->NewZone(level, office->get_Zone()->get_Phase())->AddSpaces(offices);
  // A construction beside that of the building, so that the deeds which choose, copy or delete one
  // have more than the building's to draw.
  office->get_SpaceConstruction()->NewConstruction(d.newName());
}

// Where a setter is known to have limits, the values stay within them: reflectances are drawn from
// 0.1 to 0.9, while less than 0.001 or more than 1 is refused. Where a pick is lowered by one, the
// numbers start at -1: d.pick(3) - 1 gives -1, 0 or 1.
static const Deed toSpaces[] = {
    {"NewSpace",
     [](Doer& d) {
       const auto level = d.one<Level>();
       d.create()->NewSpace(level, d.pointInPlan());
     }},
    {"NewSpaces", [](Doer& d) { d.create()->NewSpaces(d.one<Phase>(), 1 + d.pick(3)); }},
    {"NewSpaceTag",
     [](Doer& d) {
       const auto space = d.one<Space>();
       d.create()->NewSpaceTag(space, d.pointInPlan(), nullptr);
     }},
    {"NewSpaceBoundaryLines",
     [](Doer& d) {
       const auto lines = New<CurveArray>();
       lines->Append(d.line());
       const auto plan = d.one<ViewPlan>();
       d.create()->NewSpaceBoundaryLines(newGround(d), lines, plan);
     }},
    {"NewZone",
     [](Doer& d) {
       const auto level = d.one<Level>();
       d.create()->NewZone(level, d.one<Phase>());
     }},
    {"Space.UpperLimit",
     [](Doer& d) {
       const auto space = d.one<Space>();
       space->set_UpperLimit(d.one<Level>());
     }},
    SETS(Space, LimitOffset, d.number(5, 20)),
    SETS(Space, BaseOffset, d.number(-1, 3)),
    SETS(Space, SpaceType, Mechanical::SpaceType(d.pick(30))),
    SETS(Space, ConditionType, Mechanical::ConditionType(d.pick(6))),
    SETS(Space, OccupancyUnit, OccupancyUnit(d.pick(3) - 1)),
    SETS(Space, NumberofPeople, d.pick(20)),
    SETS(Space, AreaperPerson, d.number(5, 200)),
    SETS(Space, LightingCalculationWorkplane, d.number(1, 4)),
    SETS(Space, CeilingReflectance, d.number(0.1, 0.9)),
    SETS(Space, WallReflectance, d.number(0.1, 0.9)),
    SETS(Space, FloorReflectance, d.number(0.1, 0.9)),
    SETS(Space, DesignSupplyAirflow, d.number(0, 9)),
    SETS(Space, ReturnAirflow, Mechanical::ReturnAirflowType(d.pick(4))),
    SETS(Space, DesignReturnAirflow, d.number(0, 9)),
    SETS(Space, DesignExhaustAirflow, d.number(0, 9)),
    SETS(Space, DesignHeatingLoad, d.number(0, 900)),
    SETS(Space, DesignCoolingLoad, d.number(0, 900)),
    SETS(Space, BaseHeatLoadOn, BaseLoadOn(d.pick(2) - 1)),
    SETS(Space, SensibleHeatGainperPerson, d.number(0, 900)),
    SETS(Space, LatentHeatGainperPerson, d.number(0, 900)),
    SETS(Space, DesignHVACLoadperArea, d.number(0, 9)),
    SETS(Space, DesignOtherLoadperArea, d.number(0, 9)),
    SETS(Space, LightingLoadUnit, BaseLoadOn(d.pick(2) - 1)),
    SETS(Space, DesignLightingLoad, d.number(0, 900)),
    SETS(Space, PowerLoadUnit, BaseLoadOn(d.pick(2) - 1)),
    SETS(Space, DesignPowerLoad, d.number(0, 900)),
    SETS(Zone, IsDefaultZone, true),
    {"Zone.AddSpaces",
     [](Doer& d) {
       const auto zone = d.one<Zone>();
       zone->AddSpaces(oneSpace(d));
     }},
    {"Zone.RemoveSpaces",
     [](Doer& d) {
       // Neither the default zone nor an empty one will do. The zone is then handed its own set,
       // so that each space to be removed is in it; removing spaces that are not in the zone is
       // refused.
       const auto zone = d.one<Zone>(
           [](const Ref<Zone>& z) { return !z->get_IsDefaultZone() && !z->get_Spaces()->get_IsEmpty(); });
       zone->RemoveSpaces(zone->get_Spaces());
     }},
    SETS(Zone, ServiceType, ServiceType(d.pick(9))),
    SETS(Zone, HeatingSetPoint, d.number(280, 300)),
    SETS(Zone, CoolingSetPoint, d.number(280, 300)),
    SETS(Zone, HeatingAirTemperature, d.number(280, 300)),
    SETS(Zone, CoolingAirTemperature, d.number(280, 300)),
    SETS(Zone, HumidificationSetPoint, d.number(0, 1)),
    SETS(Zone, DehumidificationSetPoint, d.number(0, 1)),
    SETS(Zone, OutDoorAirPerPerson, d.number(0, 9)),
    SETS(Zone, OutDoorAirPerArea, d.number(0, 9)),
    SETS(Zone, OutdoorAirRatePerAirChangesPerHour, d.number(0, 9)),
    {"MEPSpaceConstruction.NewConstruction",
     [](Doer& d) { d.one<Space>()->get_SpaceConstruction()->NewConstruction(d.name()); }},
    {"MEPSpaceConstruction.DuplicateConstruction",
     [](Doer& d) {
       const auto all = d.one<Space>()->get_SpaceConstruction();
       const auto one = d.one<MEPBuildingConstruction>();
       all->DuplicateConstruction(one, d.name());
     }},
    {"MEPSpaceConstruction.CurrentConstruction",
     [](Doer& d) {
       const auto all = d.one<Space>()->get_SpaceConstruction();
       all->set_CurrentConstruction(d.one<MEPBuildingConstruction>());
     }},
    {"MEPSpaceConstruction.DeleteConstruction",
     [](Doer& d) {
       const auto all = d.one<Space>()->get_SpaceConstruction();
       all->DeleteConstruction(d.one<MEPBuildingConstruction>());
     }},
    {"MEPBuildingConstruction.SetBuildingConstruction",
     [](Doer& d) {
       // The same kind serves both calls, since a construction listed for walls is refused for
       // another kind, such as a roof. The pick is used as an index, so it has to run from 0 to
       // one less than the size of the list.
       const auto kind = Analysis::ConstructionType::ExteriorWall;
       const auto set = d.one<MEPBuildingConstruction>();
       const auto all = set->GetConstructions(kind);
       set->SetBuildingConstruction(kind, all.at(std::size_t(d.pick(int(all.size())))));
     }},
};
static const Subject spaces("Spaces", addSpaces, toSpaces);

// --- areas

static Ref<ViewPlan> oneAreaPlan(Doer& d) {
  // A floor plan has no area scheme, so areas and their lines cannot be matched to one there. The
  // view type tells the plans apart.
  return d.one<ViewPlan>([](const Ref<ViewPlan>& plan) { return plan->get_ViewType() == ViewType::AreaPlan; });
}

static void addAreas(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  // The plan comes first because lines and area belong to its scheme: an area sees the lines of
  // its own scheme and no others. The lines follow before the area, which then has its boundary
  // from the start.
  const auto plan = d.create()->NewAreaViewPlan(d.newName(), level, AreaElemType::GrossArea);
  const auto ground = newGround(d);
  for (const Ref<Curve>& side : aroundRoom(at)) d.create()->NewAreaBoundaryLine(ground, side, plan);
  const auto area = d.create()->NewArea(plan, inRoom(at));
  d.create()->NewAreaTag(plan, area, inRoom(at))->get_AreaTagType()->Duplicate(d.newName());
}

static const Deed toAreas[] = {
    {"NewAreaViewPlan",
     [](Doer& d) {
       const auto level = d.one<Level>();
       d.create()->NewAreaViewPlan(d.name(), level, d.perhaps() ? AreaElemType::GrossArea : AreaElemType::BOMAArea);
     }},
    {"NewArea",
     [](Doer& d) {
       // The point is free, so it may lie outside the boundary lines. An area is made there all
       // the same, with a size of 0.
       const auto plan = oneAreaPlan(d);
       d.create()->NewArea(plan, d.pointInPlan());
     }},
    {"NewAreas",
     [](Doer& d) {
       const auto plan = oneAreaPlan(d);
       std::vector<Ref<Creation::AreaCreationData>> all;
       // Counts down to 0 inclusive: a pick of 2 gives three records and a pick of 0 still gives
       // one, so the list is never empty. They share one plan, and each has a point of its own.
       for (int i = d.pick(3); i >= 0; --i) all.push_back(New<Creation::AreaCreationData>(plan, d.pointInPlan()));
       d.create()->NewAreas(all);
     }},
    {"NewAreaTag",
     [](Doer& d) {
       const auto plan = oneAreaPlan(d);
       const auto area = d.one<Area>();
       d.create()->NewAreaTag(plan, area, d.pointInPlan());
     }},
    {"NewAreaBoundaryLine",
     [](Doer& d) {
       const auto plan = oneAreaPlan(d);
       const auto line = d.line();
       d.create()->NewAreaBoundaryLine(newGround(d), line, plan);
     }},
    SETS(Area, Name, d.name()),
    SETS(Area, Number, d.name()),
    {"AreaTag.AreaTagType",
     [](Doer& d) {
       const auto tag = d.one<AreaTag>();
       tag->set_AreaTagType(d.one<AreaTagType>());
     }},
};
static const Subject areas("Areas", addAreas, toAreas);
