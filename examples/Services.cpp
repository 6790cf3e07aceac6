// A storey with its air and its water: an air handler, mains above the ceilings, branches to diffusers in rooms, and a
// bathroom. It is built in every new project; when that is saved, a sheet is drawn: plans of the air and of the water,
// a section, all in space, and a schedule of what flows.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Architecture.h>
#include <tarsil/DB/Events.h>
#include <tarsil/DB/Mechanical.h>
#include <tarsil/DB/Plumbing.h>
#include <array>
#include <cmath>
#include <cstdio>
#include <string>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;
using Mechanical::Duct, Mechanical::DuctSystemType, Mechanical::MechanicalSystem;
using Plumbing::Pipe, Plumbing::PipeSystemType, Plumbing::PipingSystem;

// Of a duct or a pipe, the one there; of equipment, the one that carries this.
static Ref<Connector> at(const Ref<MEPCurve>& run, const XYZ& place) {
  for (const Ref<Connector>& c : run->get_ConnectorManager()->get_Connectors())
    if (c->get_Origin().IsAlmostEqualTo(place)) return c;
  return nullptr;
}
static bool carries(const Ref<Connector>& c, DuctSystemType air) {
  return c->get_Domain() == Domain::DomainHvac && c->get_DuctSystemType() == air;
}
static bool carries(const Ref<Connector>& c, PipeSystemType water) {
  return c->get_Domain() == Domain::DomainPiping && c->get_PipeSystemType() == water;
}
// The overload of carries follows from the type of what, so one search serves air and water. The
// first match counts; null is a plain answer, which addWater expects for a fixture that lacks a
// kind of water.
template<class T> static Ref<Connector> of(const Ref<FamilyInstance>& e, T what) {
  for (const Ref<Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
    if (carries(c, what)) return c;
  return nullptr;
}

struct Storey {
  // The members below are initialised in this order and start from the document, so it has to stay
  // first.
  const Ref<Document> document;
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1");
  const Ref<Mechanical::DuctType> round = named<Mechanical::DuctType>(document, "Round duct");
  const Ref<Plumbing::PipeType> copper = named<Plumbing::PipeType>(document, "Copper L");

  void addWalls() const {
    named<Level>(document, "Level 2")->set_Elevation(14.5);  // over the ducts
    const auto wall = [&](const char* type, const XYZ& from, const XYZ& to) {
      return create->NewWall(Line::get_Bound(from, to), named<WallType>(document, type), ground, 9, 0, false, false);
    };
    const char *outer = "Plain wall 8 in", *inner = "Inner wall 5 in";
    // Clockwise, seen from above, so that the outer side of each wall faces outward; the remainder
    // of 4 leads the last wall back to the first corner.
    const XYZ corners[]{{0, 0, 0}, {0, 30, 0}, {60, 30, 0}, {60, 0, 0}};
    for (int i = 0; i < 4; ++i) wall(outer, corners[i], corners[(i + 1) % 4]);
    for (const double y : {12.0, 17.0}) {  // the corridor, with a door to each room
      const Ref<Wall> side = wall(inner, {0, y, 0}, {60, y, 0});
      // The cross walls at 15, 30 and 45 or 46 make four rooms on each side. The first three doors
      // stand 3 feet before a cross wall; the last, at 49, leads to the bathroom in the south and
      // the plant room in the north.
      for (const double x : {12.0, 27.0, 42.0, 49.0}) {
        const auto door = create->NewFamilyInstance({x, y, 0}, typeOf("Single door"), side, ground,
                                                    Structure::StructuralType::NonStructural);
        door->flipFacing();  // there is no room for it beside the toilet
      }
    }
    for (const double x : {15.0, 30.0, 45.0}) wall(inner, {x, 17, 0}, {x, 30, 0});
    for (const double x : {15.0, 30.0, 46.0}) wall(inner, {x, 0, 0}, {x, 12, 0});
  }

  Ref<FamilySymbol> typeOf(const char* family) const {
    for (const Ref<FamilySymbol>& type : all<FamilySymbol>(document))
      if (type->get_Family()->get_Name() == String(family)) return type;
    return nullptr;
  }
  Ref<FamilyInstance> put(const char* family, const XYZ& where) const {
    const auto made = create->NewFamilyInstance(where, typeOf(family), ground,
                                                Structure::StructuralType::NonStructural);
    // The connectors of the new instance have their places only after this, and callers read them
    // at once.
    document->Regenerate();
    return made;
  }

  // Ducts and pipes are drawn alike: from a connector, to a place, with elbows at the corners.
  Ref<MEPCurve> draw(const Ref<Connector>& from, const XYZ& to) const {
    if (from->get_Domain() == Domain::DomainHvac) return create->NewDuct(to, from, round);
    return create->NewPipe(to, from, copper);
  }
  Ref<Connector> route(const Ref<Connector>& from, const std::vector<XYZ>& corners,
                       std::vector<Ref<MEPCurve>>* legs = nullptr) const {
    Ref<Connector> end = from;
    // With corners A, B, C the first leg is drawn out of the connector to A and is joined to it;
    // the next runs freely from A to B and gets an elbow at A, the last likewise at B. What comes
    // back is the open end at C, or the connector given if there are no corners.
    for (std::size_t i = 0; i < corners.size(); ++i) {
      // Kept before the elbow is made, because that shortens both legs and moves the end away from
      // the corner.
      const XYZ begin = end->get_Origin();
      const Ref<MEPCurve> leg = i == 0 ? draw(end, corners[0]) : beside(end, begin, corners[i]);
      if (i > 0) create->NewElbowFitting(end, at(leg, begin));
      if (legs) legs->push_back(leg);
      end = at(leg, corners[i]);
    }
    return end;
  }
  Ref<MEPCurve> beside(const Ref<Connector>& like, const XYZ& from, const XYZ& to) const {
    Ref<MEPCurve> made;
    if (like->get_Domain() == Domain::DomainHvac) made = create->NewDuct(from, to, round);
    else made = create->NewPipe(from, to, copper);
    // A run drawn between two points starts with a size of its own, so it takes that of the run
    // before it, which the elbow has to fit.
    at(made, from)->set_Radius(like->get_Radius());
    return made;
  }

  void close(const Ref<Connector>& end, const char* cap) const {  // which takes its size and place from there
    const auto made = put(cap, end->get_Origin());
    (*made->get_MEPModel()->get_ConnectorManager()->get_Connectors()->begin())->ConnectTo(end);
  }

  // One of the two ways of air: from the unit up and along the corridor, with a branch to each room.
  Ref<MechanicalSystem> addAir(const Ref<FamilyInstance>& unit, DuctSystemType what, const char* diffuser,
                               double corridor, double height, double aside) const {
    const Ref<Connector> base = of(unit, what);
    const XYZ foot = base->get_Origin();
    std::vector<Ref<MEPCurve>> legs;
    // Three legs: up to the height, across to the line in the corridor, and along it to x = 3. The
    // last one is the main, which legs.back() means from here on.
    route(base, {{foot.get_X(), foot.get_Y(), height}, {foot.get_X(), corridor, height}, {3, corridor, height}}, &legs);
    const auto necks = New<ConnectorSet>();
    for (const double x : {7.5, 22.5, 37.5})
      for (const double y : {6.0, 24.0}) {
        const Ref<Connector> neck = of(put(diffuser, {x + aside, y, 8.5}), what);
        necks->Insert(neck);
        // The branch ends 2 feet short of the main and the takeoff spans the rest: with the main
        // at 15.7, a branch from the south stops at 13.7 and one from the north at 17.7. A takeoff
        // does not split the main, so the same run can take all six.
        const double side = y < corridor ? -2 : 2;
        const Ref<Connector> end = route(neck, {{x + aside, y, height}, {x + aside, corridor + side, height}});
        create->NewTakeoffFitting(end, legs.back());
      }
    close(at(legs.back(), {3, corridor, height}), "Round duct cap");
    return create->NewMechanicalSystem(base, necks, what);
  }

  // Below the floor, a main for each kind of water; what stands in the bathroom is joined to it from above.
  void addWater() const {
    constexpr double back = 10.6;
    const auto heater = put("Water heater", {57, 20, 0});
    const Ref<FamilyInstance> fixtures[]{put("Toilet", {49, back, 0}), put("Wash basin", {52.5, back, 0}),
                                         put("Bath", {57, back, 0})};
    // Each kind has its own line and depth, so that branches can cross: those for hot water run at
    // -1.5, below the cold main at -1. The diameters are one inch and, for the drain, four.
    const struct {
      PipeSystemType what;
      double y, depth, diameter;
    } mains[] = {{PipeSystemType::DomesticColdWater, back - 2, -1, 1.0 / 12},
                 {PipeSystemType::DomesticHotWater, back - 3.5, -1.5, 1.0 / 12},
                 {PipeSystemType::Sanitary, back, -2.5, 4.0 / 12}};
    for (const auto& m : mains) {
      const XYZ from(59, m.y, m.depth);
      // From x = 59 to 47.5 it passes all fixtures, which stand between 49 and 57. The cap closes
      // the west end; the east end is where hot water comes in.
      const Ref<MEPCurve> main = create->NewPipe(from, {47.5, m.y, m.depth}, copper);
      at(main, from)->set_Radius(m.diameter / 2);
      close(at(main, {47.5, m.y, m.depth}), "Pipe cap");
      const auto served = New<ConnectorSet>();
      for (const Ref<FamilyInstance>& fixture : fixtures) {
        const Ref<Connector> c = of(fixture, m.what);
        if (!c) continue;
        served->Insert(c);
        const double x = c->get_Origin().get_X();
        // The drain comes down from the fixture and stops half a foot above its main, at -2. The
        // others go down to the depth of the main and then south, cold water from 10.6 to 9.1,
        // half a foot before the main at 8.6.
        const Ref<Connector> end = m.what == PipeSystemType::Sanitary
                                       ? route(c, {{x, m.y, m.depth + 0.5}})
                                       : route(c, {{x, back, m.depth}, {x, m.y + 0.5, m.depth}});
        create->NewTakeoffFitting(end, main);
      }
      // Stays null for cold water and the drain, whose systems have no equipment here; listFlows
      // then leaves their pressure empty.
      Ref<Connector> base;
      if (m.what == PipeSystemType::DomesticHotWater) {  // below the corridor, from the plant room
        base = of(heater, m.what);
        const XYZ top = base->get_Origin();
        const double y = top.get_Y();
        // Up to 8 feet, east to x = 59, down below the floor and south to y = 8.1, a foot before
        // the line of the hot main at 7.1, where the elbow turns into it.
        const Ref<Connector> end = route(base,
                                         {{top.get_X(), y, 8}, {59, y, 8}, {59, y, m.depth}, {59, m.y + 1, m.depth}});
        create->NewElbowFitting(end, at(main, from));
      }
      create->NewPipingSystem(base, served, m.what);
    }
  }

  // --- the sheet

  void tag(const Ref<View>& view, const Ref<MEPCurve>& run) const {  // with what flows in it, instead of its size
    const auto line = as<LocationCurve>(run->get_Location())->get_Curve();
    const XYZ way = line->get_EndPoint(1) - line->get_EndPoint(0);
    if (std::hypot(way.get_X(), way.get_Y()) > 3)
      create
          ->NewTag(view, run, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, line->Evaluate(0.5, true))
          ->ChangeTypeId(typeOf("Duct flow tag")->get_Id());
  }
  Ref<ViewPlan> showAir() const {  // the ceilings, as in a mirror on the floor
    const Ref<ViewPlan> plan = create->NewViewPlan("Air", ground, ViewPlanType::CeilingPlan);
    for (const Ref<Duct>& duct : all<Duct>(document)) tag(plan, duct);
    return plan;
  }
  Ref<ViewPlan> showWater() const {  // the bathroom, and what lies below its floor
    const Ref<ViewPlan> plan = create->NewViewPlan("Water", ground, ViewPlanType::FloorPlan);
    // Three feet reach the drain, whose main lies at -2.5 and is four inches thick.
    plan->get_Parameter(BuiltInParameter::VIEW_DEPTH)->Set(3.0);
    const auto box = New<BoundingBoxXYZ>();
    box->set_Min({44, -2, -5});
    box->set_Max({62, 22, 9});
    plan->set_CropBox(box);
    plan->set_CropBoxActive(true);
    return plan;
  }

  using Row = std::array<std::string, 5>;
  static std::string text(const char* format, double value) {
    char digits[32];
    std::snprintf(digits, sizeof digits, format, value);
    return digits;
  }
  std::vector<Row> listFlows() const {
    std::vector<Row> rows{{"System", "Serves", "Fixture units", "Flow", "Pressure lost"}};
    const auto served = [](const auto& system) { return std::to_string(system->get_Elements()->get_Size()); };
    for (const Ref<MechanicalSystem>& s : all<MechanicalSystem>(document))
      if (!s->get_IsDefaultSystem())
        rows.push_back({std::string(s->get_Name()), served(s), "", text("%.0f ft³/min", s->get_Flow() * 60),
                        text("%.1f Pa", s->get_StaticPressure() / 0.3048)});
    // A cubic foot has 1728 cubic inches and a gallon 231, so a flow of 0.01 cubic feet a second
    // shows as 4.5 gallons a minute. Pressure is kept per foot where the pascal has the metre,
    // hence the 0.3048.
    for (const Ref<PipingSystem>& s : all<PipingSystem>(document))
      if (!s->get_IsDefaultSystem())
        rows.push_back({std::string(s->get_Name()), served(s), text("%.1f", s->get_FixtureUnits()),
                        text("%.1f gal/min", s->get_Flow() * 60 * 1728 / 231),
                        s->get_BaseEquipment() ? text("%.0f Pa", s->get_StaticPressure() / 0.3048) : ""});
    return rows;
  }

  Ref<ViewSection> cut() const {  // looks north, through the rooms to the south
    const auto box = New<BoundingBoxXYZ>();
    // X stays east, Y becomes up and Z points south, toward the one who looks. With the origin at
    // y = 9, the depth from -20 to 0 reaches from y = 29 in the north to the cut at 9.
    const auto upright = New<Transform>();
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({0, -1, 0});
    upright->set_Origin({0, 9, 0});
    box->set_Transform(upright);
    box->set_Min({-3, -4, -20});
    box->set_Max({63, 14, 0});
    return create->NewViewSection(box);
  }
  void addSheet() const {
    Ref<FamilySymbol> title;
    for (const Ref<FamilySymbol>& t : all<FamilySymbol>(document))
      if (t->get_Family()->get_Name() == String("Title block") && t->get_Name() == String("A1")) title = t;
    const Ref<ViewSheet> sheet = create->NewViewSheet(title);
    sheet->set_Name("Air and water");
    document->get_ProjectInformation()->set_Name("Services");
    const struct {
      Ref<View> view;
      int scale;
      UV middle;
    } views[]{{showAir(), 48, {0.83, 1.42}},
              {cut(), 64, {0.76, 0.68}},
              {named<View3D>(document, "{3D}"), 64, {2.12, 1.42}},
              {showWater(), 32, {1.74, 0.62}}};
    for (const auto& [view, scale, middle] : views) {
      // Scale and detail are set before the view is placed, since they settle how it looks on
      // paper; at fine detail pipes show both edges instead of a single line.
      view->set_Scale(scale);
      view->get_Parameter(BuiltInParameter::VIEW_DETAIL_LEVEL)->Set(int(DetailLevels::Fine));
      sheet->AddView(view, middle);
    }
    writeTable(sheet, {2.06, 0.85, 0}, {0, 0.2, 0.27, 0.38, 0.52, 0.65}, listFlows());
  }

  void build() {
    Transaction transaction(document, "Build the storey");
    transaction.Start();
    addWalls();
    const auto unit = put("Air handler", {52, 24, 0});
    // Supply runs at y = 15.7 and 13 feet high, return at 13.4 and 11 feet, so the branches of one
    // cross over or under the main of the other. The shifts of -2 and 2 keep the two diffusers in
    // a room 4 feet apart.
    addAir(unit, DuctSystemType::SupplyAir, "Supply diffuser", 15.7, 13, -2);
    addAir(unit, DuctSystemType::ReturnAir, "Return diffuser", 13.4, 11, 2);
    addWater();
    // Comes last: its plans tag the ducts and its table lists the systems that are there by then.
    addSheet();
    transaction.Commit();
  }
};

class ServicesAddIn : public BuildsInNewProjects<Storey> {};
TARSIL_ADD_IN(ServicesAddIn, "Services", "8b0f3c52-6d1e-4a7b-9c35-e2f4d8a60b17", "Tarsil examples")
