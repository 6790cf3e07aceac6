// Air, water and power: what gives and takes them, the runs between, and their systems.
#include "engine/networks/QynSystem.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/networks/CableTray.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/DB/networks/MechanicalSystem.h"
#include "interface/DB/networks/Pipe.h"
#include "interface/DB/networks/PipingSystem.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

using Thing = Ref<DB::FamilyInstance>;

// Places fixtures, draws runs to their connectors, joins the runs with fittings and gathers
// connectors or fixtures into systems. A fixture has to stand before its connector can be asked
// for, and both runs must exist before a fitting joins them. Changes find things again by points
// along the paths drawn here, so moving a path means moving those points as well. connectorOf
// takes the first connector that fits and throws if there is none.
static Ref<DB::Connector> connectorOf(const Thing& e, auto that) {
  for (const Ref<DB::Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
    if (that(c)) return c;
  throw std::runtime_error("It has no such connector");
}
// End 0 is where a run was begun and end 1 where it stops, so the order of points in a draw
// function decides which number a fitting needs.
static Ref<DB::Connector> endOf(const Ref<DB::Element>& run, int end) { return New<DB::Connector>(run, end); }
static Thing place(DrawnHouse& h, const char* type, const DB::XYZ& at, int s) {
  const Thing made = h.put(type, at, s);
  // Connectors are read right after placing, as drawWater does with the tap's origin, so the
  // document is brought up to date first.
  h.document->Regenerate();
  return made;
}

// New ones belong to the nearest level, which may be that of the ceiling.
static auto onStorey(DrawnHouse& h, int s, auto run) {
  run->set_ReferenceLevel(h.levelOf(s));
  return h.add(run);
}

// A duct below the ceiling, with diffusers hanging from it.
static const double outlets[]{8, 12};
// Diffusers are placed at 6 and sought slightly lower, within what hangs below that height.
static Thing outletAt(const DrawnHouse& h, int s, double x) { return h.find<DB::FamilyInstance>({x, 18, 5.95}, s); }
static bool isForAir(const Ref<DB::Connector>& c) { return c->get_Domain() == DB::Domain::DomainHvac; }
static void drawAir(DrawnHouse& h, int s) {
  const auto main = onStorey(
      h, s,
      h.make->NewDuct(h.at({4, 18, 8}, s), h.at({14, 18, 8}, s), h.typeCalled<DB::Mechanical::DuctType>("Round duct")));
  const auto necks = New<DB::ConnectorSet>();
  for (const double x : outlets) {
    const auto neck = connectorOf(place(h, "Supply diffuser", {x, 18, 6}, s), isForAir);
    // Begins on the axis of the main duct and goes down to the neck, so its end 0 is the one for
    // the takeoff.
    const auto drop = onStorey(h, s, h.make->NewDuct(h.at({x, 18, 8}, s), neck, nullptr));
    h.add(h.make->NewTakeoffFitting(endOf(drop, 0), main));
    // Just the first outlet gets the told flow, and the change of "air flow" looks for this same
    // one.
    if (x == outlets[0]) neck->set_AssignedFlow(h.says("air flow", s));
    necks->Insert(neck);
  }
  // Comes after the loop because the system is made from the full set of necks.
  h.add(h.make->NewMechanicalSystem(nullptr, necks, DB::Mechanical::DuctSystemType::SupplyAir));
}

static std::vector<DB::ElementId> airRunsOf(const DrawnHouse& h, int s) {
  // At x 10 the point lies between the outlets at 8 and 12, on the main duct; the drops are sought
  // at 7, halfway between 8 and 6.
  std::vector<DB::ElementId> runs{h.find<DB::Mechanical::Duct>({10, 18, 8}, s)->get_Id()};
  for (const double x : outlets) runs.push_back(h.find<DB::Mechanical::Duct>({x, 18, 7}, s)->get_Id());
  return runs;
}

// Over the corridor, and around a corner.
static void drawTray(DrawnHouse& h, int s) {
  const auto type = h.typeCalled<DB::Electrical::CableTrayType>()->get_Id();
  const auto tray = [&](const DB::XYZ& from, const DB::XYZ& to) {
    const auto made = h.add(
        DB::Electrical::CableTray::Create(h.document, type, h.at(from, s), h.at(to, s), h.levelOf(s)->get_Id()));
    endOf(made, 0)->set_Width(h.says("tray width", s));
    return made;
  };
  // The first tray ends where the second begins, at 14, 14, so the elbow joins end 1 to end 0.
  const auto along = tray({3, 14, 9}, {14, 14, 9}), across = tray({14, 14, 9}, {14, 6, 9});
  h.add(h.make->NewElbowFitting(endOf(along, 1), endOf(across, 0)));
}

// A basin at the back, with a pipe that turns below it.
static bool isForColdWater(const Ref<DB::Connector>& c) {
  return c->get_Domain() == DB::Domain::DomainPiping &&
         c->get_PipeSystemType() == DB::Plumbing::PipeSystemType::DomesticColdWater;
}
static void drawWater(DrawnHouse& h, int s) {
  const auto tap = connectorOf(place(h, "Wash basin", {h.says("basin at", s), 27, 0}, s), isForColdWater);
  // Directly below the tap in plan, but 1 above the floor of the storey, whatever the height of
  // the tap.
  const DB::XYZ there = tap->get_Origin(), below(there.get_X(), there.get_Y(), h.at({0, 0, 1}, s).get_Z());
  const auto drop = onStorey(h, s, h.make->NewPipe(below, tap, nullptr));
  // The difference of two placed points is a direction with a length, turned with the house but
  // not shifted. A basin at 25 gives a run of 11, one at 27 a run of 9.
  const DB::XYZ way = h.at({36 - h.says("basin at", s), 0, 0}, s) - h.at({}, s);
  const auto along = onStorey(h, s, h.make->NewPipe(below, below + way, nullptr));
  // The pipe to the tap sets the size, and the other takes it over before the elbow, which thus
  // joins equal pipes.
  endOf(along, 0)->set_Radius(endOf(drop, 0)->get_Radius());
  // Both pipes begin at the point below the tap, so it is end 0 of each.
  h.add(h.make->NewElbowFitting(endOf(drop, 0), endOf(along, 0)));
  const auto taps = New<DB::ConnectorSet>();
  taps->Insert(tap);
  h.add(h.make->NewPipingSystem(nullptr, taps, DB::Plumbing::PipeSystemType::DomesticColdWater));
}

// Two sizes around a corner, with a transition between them that nobody draws.
static void drawPipe(DrawnHouse& h, int s) {
  const auto run = [&](const DB::XYZ& from, const DB::XYZ& to, double diameter) {
    const auto made = onStorey(h, s, h.make->NewPipe(h.at(from, s), h.at(to, s), nullptr));
    // The word tells a diameter and the connector takes a radius: 0.75 becomes 0.375.
    endOf(made, 0)->set_Radius(diameter / 2);
    return made;
  };
  const auto wide = run({22, 22, 8}, {28, 22, 8}, h.says("wide pipe", s)), thin = run({28, 22, 8}, {28, 26, 8}, 0.25);
  h.add(h.make->NewElbowFitting(endOf(wide, 1), endOf(thin, 0)));
}

static const char* const lampTypes[]{"Ceiling lamp: Of 60 VA", "Ceiling lamp: Of 100 VA"};
static void drawLight(DrawnHouse& h, int s) {
  const Thing board = place(h, "Panel board", {1.5, 2, 4}, s);
  const auto lamps = New<DB::ElementSet>();
  // The number of "lamp" is an index into the two types, so its values have to stay 0 and 1.
  for (const double y : {6.0, 12.0}) lamps->Insert(place(h, lampTypes[int(h.says("lamp", s))], {12, y, 9}, s));
  const auto circuit = h.add(h.make->NewElectricalSystem(lamps, DB::Electrical::ElectricalSystemType::PowerCircuit));
  // The circuit is made from the lamps alone and gets its panel afterwards.
  circuit->SelectPanel(board);
}

static void drawAlarm(DrawnHouse& h, int s) {  // its circuit has no panel
  const auto detectors = New<DB::ElementSet>();
  for (const double x : {20, 25}) detectors->Insert(place(h, "Smoke detector", {x, 6, 9}, s));
  h.add(h.make->NewElectricalSystem(detectors, DB::Electrical::ElectricalSystemType::FireAlarm));
}

// Words without a draw of their own, such as "air flow" or "lamp", are read by the word they need
// when that one draws. Their change starts from the old number in says and adds by: a flow of 5
// with 3 becomes 8.
static std::vector<HouseWord> servicesWords() {
  return {
      {.name = "air", .values = {0, 1}, .draw = drawAir},
      {.name = "air flow",  // of the first outlet
       .values = {5, 8},
       .change =
           [](DrawnHouse& h, int s, double by) {
             connectorOf(outletAt(h, s, outlets[0]), isForAir)->set_AssignedFlow(h.says("air flow", s) + by);
           },
       .needs = "air"},
      {.name = "wool",  // so thick in inches, around the duct and what hangs from it
       .values = {0, 1, 2},
       .draw =
           [](DrawnHouse& h, int s) {
             const auto type = h.typeCalled<DB::Mechanical::DuctInsulationType>()->get_Id();
             // The main duct and both drops each get their own insulation, with inches turned into
             // feet.
             for (const DB::ElementId id : airRunsOf(h, s))
               h.add(DB::Mechanical::DuctInsulation::Create(h.document, id, type, h.says("wool", s) / 12));
           },
       .change =
           [](DrawnHouse& h, int s, double by) {
             // The insulation is reached through its run, by the same points as when it was drawn,
             // and each piece gets the new thickness.
             for (const DB::ElementId run : airRunsOf(h, s))
               for (const DB::ElementId id : DB::InsulationLiningBase::GetInsulationIds(h.document, run))
                 as<DB::InsulationLiningBase>(h.document->get_Element(id))
                     ->set_Thickness((h.says("wool", s) + by) / 12);
           },
       .needs = "air"},
      {.name = "tray", .values = {0, 1}, .draw = drawTray},
      {.name = "tray width",
       .values = {1, 1.5},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // One point on each arm, away from the corner at 14, 14 and 0.1 below the axis. Both
             // arms have to change, or the elbow would join two widths.
             for (const DB::XYZ& at : {DB::XYZ(8, 14, 8.9), DB::XYZ(14, 11, 8.9)})
               endOf(h.find<DB::Electrical::CableTray>(at, s), 0)->set_Width(h.says("tray width", s) + by);
           },
       .needs = "tray"},
      {.name = "water", .values = {0, 1}, .draw = drawWater},
      {.name = "basin at",
       .values = {25, 27},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // The basin still stands at the old number, so it is sought there and moved by the
             // difference.
             h.move(h.find<DB::FamilyInstance>({h.says("basin at", s), 27, 2.4}, s), {by, 0, 0});
           },
       .needs = "water"},
      {.name = "pipe", .values = {0, 1}, .draw = drawPipe},
      {.name = "wide pipe",
       .values = {0.75, 1},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // The middle of the wide run from 22 to 28. From 0.75 with 0.25 more the radius
             // becomes 0.5.
             endOf(h.find<DB::Plumbing::Pipe>({25, 22, 8}, s), 0)->set_Radius((h.says("wide pipe", s) + by) / 2);
           },
       .needs = "pipe"},
      {.name = "light", .values = {0, 1}, .draw = drawLight},
      {.name = "lamp",
       .values = {0, 1},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // Both lamps stand where drawLight put them and change together; 0 with 1 more picks
             // the second type.
             for (const double y : {6.0, 12.0})
               h.retype(h.find<DB::FamilyInstance>({12, y, 9}, s), lampTypes[int(h.says("lamp", s) + by)]);
           },
       .needs = "light"},
      {.name = "alarm", .values = {0, 1}, .draw = drawAlarm},
  };
}
static bool isSystem(const eng::Element& e) {
  const auto* system = eng::cast<eng::QynSystem>(&e);
  // A system has no need of a shape to be told, but an empty one is not told on this account.
  return system && !system->isEmpty();
}
// It brings no look of its own, so for services the facts come from parameters and from other
// trades.
const HouseTrade toldServices{servicesWords(), isSystem};

}  // namespace Vantrel::Tarsil
