// What can be done to walls and the layers of their types.
#include "engine/walls/WallSweep.h"
#include "interface/Creation/Application.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Creation::ProfiledWallCreationData, Creation::RectangularWallCreationData;

// The lambda keeps its own copy of kind, so the test does not depend on this function's argument
// while d.one looks through the types.
static Ref<WallType> someWallType(Doer& d, WallKind kind) {
  return d.one<WallType>([=](const Ref<WallType>& type) { return type->get_Kind() == kind; });
}
// Shared by the basic, stacked and curtain deeds, which differ in nothing but the kind of the type
// they ask for.
static void newWallOf(Doer& d, WallKind kind) {
  const auto line = d.line();
  const auto type = someWallType(d, kind);
  const auto level = d.one<Level>();
  // The two draws stand in one declaration, which C++ works through from left to right, so height
  // is drawn before offset. In a list of call arguments the order would be open, and the same
  // draws could end in another wall; d.perhaps() may stand in the call below because it is the
  // only draw there.
  const double height = d.number(5, 20), offset = d.number(-1, 3);
  d.create()->NewWall(line, type, level, height, offset, d.perhaps(), false);
}
// Both tests are needed by the callers: one group reads the layers or cuts into the wall, the
// other goes on to use its location without testing it for null.
static Ref<Wall> wallWithLayers(Doer& d) {
  return d.one<Wall>([](const Ref<Wall>& w) { return w->get_WallType()->GetCompoundStructure() && w->get_Location(); });
}
static Ref<LocationCurve> lineOfWall(Doer& d) { return as<LocationCurve>(wallWithLayers(d)->get_Location()); }
// Standing up over a line, with a point in the middle of its top.
static Ref<CurveArray> gable(Doer& d) {
  const auto line = d.line();
  // The line gives the foot and one drawn height gives both sides, so the eaves are level. With a
  // = (0, 0, 0), b = (10, 0, 0) and a height of 10, the corners are (0, 0, 0), (10, 0, 0), (10, 0,
  // 10), (5, 0, 15) and (0, 0, 10). The first corner is not repeated at the end.
  const XYZ a = line->get_EndPoint(0), b = line->get_EndPoint(1), up(0, 0, d.number(5, 15));
  return loopOf({a, b, b + up, (a + b) / 2 + up * 1.5, a + up});
}
// Does something to a copy of the layers of one of the types, and gives them back to it.
static void changeLayers(Doer& d, auto f) {
  // Basic types are asked for because f gets the layers by reference, without a test for null.
  const auto type = someWallType(d, WallKind::Basic);
  const auto layers = type->GetCompoundStructure();
  f(*layers);
  // Until this call the type still has its former layers; whatever f did would be lost without it.
  type->SetCompoundStructure(layers);
}

static void addWalls(Doer& d) {  // three sides of a yard, one of them of a type of its own
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  // Walls run along 0-1, 1-2 and 2-3, with lengths of 30, 25 and 30. The side from corner 3 back
  // to corner 0 stays open.
  const XYZ corners[] = {at + XYZ(0, 0, 0), at + XYZ(30, 0, 0), at + XYZ(30, 25, 0), at + XYZ(0, 25, 0)};
  const auto first = d.create()->NewWall(Line::get_Bound(corners[0], corners[1]), level, false);
  // The wall gets a duplicate of its type, so a deed that changes the layers of one type need not
  // change all three walls, and deeds that choose a type have more than one to choose from.
  first->set_WallType(as<WallType>(first->get_WallType()->Duplicate(d.newName())));
  for (int i : {1, 2}) d.create()->NewWall(Line::get_Bound(corners[i], corners[i + 1]), level, false);
}

static const Deed toWalls[] = {
    {"NewWall",
     [](Doer& d) {
       const auto line = d.line();
       const auto level = d.one<Level>();
       d.create()->NewWall(line, level, d.perhaps());
     }},
    {"NewWall, along an arc",
     [](Doer& d) {
       const auto line = d.line();
       const XYZ from = line->get_EndPoint(0), to = line->get_EndPoint(1);
       // The third point bends the arc. For a line from (0, 0, 0) to (10, 0, 0) it is (4, 3, 0).
       // It lies off the straight line unless that runs parallel to (-1, 3, 0).
       const auto arc = d.application->get_Create()->NewArc(from, to, (from + to) / 2 + XYZ(-1, 3, 0));
       d.create()->NewWall(arc, d.one<Level>(), false);
     }},
    {"NewWall, profile", [](Doer& d) { d.create()->NewWall(gable(d), false); }},
    {"NewWall, profile and no type", [](Doer& d) { d.create()->NewWall(gable(d), nullptr, nullptr, false); }},
    {"NewWall, with a type", [](Doer& d) { newWallOf(d, WallKind::Basic); }},
    {"NewWall, stacked", [](Doer& d) { newWallOf(d, WallKind::Stacked); }},
    {"NewWall, curtain", [](Doer& d) { newWallOf(d, WallKind::Curtain); }},
    {"NewWalls",
     [](Doer& d) {
       const auto line = d.line();
       d.create()->NewWalls(std::vector{New<RectangularWallCreationData>(line, d.one<Level>(), false)});
     }},
    {"NewWalls, profiles",
     [](Doer& d) { d.create()->NewWalls(std::vector{New<ProfiledWallCreationData>(gable(d), false)}); }},
    {"NewOpening, wall",
     [](Doer& d) {
       const auto wall = wallWithLayers(d);
       const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
       // The range ends at 0.8 because the far side is 0.2 further on: at most 1.0, the end of the
       // curve when parameters are normalized, as the true passed to Evaluate asks. The opening
       // starts 2 above the line and ends 3 to 6 above it, so it is at least 1 high.
       const double from = d.number(0, 0.8);
       const XYZ low = line->Evaluate(from, true), high = line->Evaluate(from + 0.2, true);
       d.create()->NewOpening(wall, low + XYZ(0, 0, 2), high + XYZ(0, 0, d.number(3, 6)));
     }},
    {"WallSweep.Create",
     [](Doer& d) {
       const auto info = New<WallSweepInfo>(WallSweepType::Sweep, d.perhaps());
       info->set_Distance(d.number(0, 8));
       const auto wall = wallWithLayers(d);
       // The sweep type is looked up in the engine's document. If that yields null, a default
       // ElementId goes into the call instead, so the deed still runs.
       const auto* type = d.document->native().only<eng::WallSweepAttr>();
       WallSweep::Create(wall, type ? type->id() : ElementId(), info);
     }},
    SETS(Wall, WallType, d.one<WallType>()),
    {"Wall.flip", [](Doer& d) { d.one<Wall>()->flip(); }},
    SETS(Wall, StructuralUsage, StructuralWallUsage(d.pick(4))),
    {"WallUtils.DisallowWallJoinAtEnd",
     [](Doer& d) {
       const auto wall = d.one<Wall>();
       WallUtils::DisallowWallJoinAtEnd(wall, d.pick(2));
     }},
    {"WallUtils.AllowWallJoinAtEnd",
     [](Doer& d) {
       const auto wall = d.one<Wall>();
       const int end = d.pick(2);
       // An end that already allows joins is closed instead, so this deed asks for a change
       // whichever state it finds. The end is drawn once and kept, since the question and the
       // change must concern the same one.
       if (WallUtils::IsWallJoinAllowedAtEnd(wall, end)) WallUtils::DisallowWallJoinAtEnd(wall, end);
       else WallUtils::AllowWallJoinAtEnd(wall, end);
     }},
    {"LocationCurve.Curve",
     [](Doer& d) {
       const auto place = lineOfWall(d);
       place->set_Curve(d.line());
     }},
    {"LocationCurve.JoinType",
     [](Doer& d) {
       const auto place = lineOfWall(d);
       const int end = d.pick(2);
       place->set_JoinType(end, JoinType(d.pick(4)));
     }},
    {"LocationCurve.ElementsAtJoin",
     [](Doer& d) {
       const auto place = lineOfWall(d);
       const int end = d.pick(2);
       const auto turned = New<ElementArray>();
       // Inserting at place 0 turns the order round: A, B, C becomes C, B, A. The same elements go
       // back, in another order.
       for (const Ref<Element>& e : place->get_ElementsAtJoin(end)) turned->Insert(e, 0);
       place->set_ElementsAtJoin(end, turned);
     }},
    {"Location.Move",
     [](Doer& d) {
       const auto place = lineOfWall(d);
       // The move is the difference of two points, not a point itself: from (5, 5, 0) to (8, 1, 0)
       // gives (3, -4, 0).
       const XYZ from = d.point(), to = d.point();
       place->Move(to - from);
     }},
    {"Location.Rotate",
     [](Doer& d) {
       const auto place = lineOfWall(d);
       const XYZ at = d.point();
       // Steps of 30 degrees from 0 to 330; a pick of 5 gives 150. The axis is vertical, so the
       // wall stays upright.
       place->Rotate(Line::get_Unbound(at, XYZ(0, 0, 1)), d.pick(12) * std::numbers::pi / 6);
     }},
    {"HostObjAttributes.SetCompoundStructure",
     [](Doer& d) {
       changeLayers(d, [&](CompoundStructure& layers) {
         const int layer = d.pick(layers.get_LayerCount());
         layers.SetLayerWidth(layer, d.number(0.1, 0.9));
         layers.set_EndCap(EndCapCondition(d.pick(4)));
         layers.set_OpeningWrapping(OpeningWrappingCondition(d.pick(4)));
       });
     }},
    {"HostObjAttributes.SetCompoundStructure, other layers",
     [](Doer& d) {
       changeLayers(d, [&](CompoundStructure& layers) {
         auto all = layers.GetLayers();
         // A single layer is never taken away, so the list cannot become empty here; it always
         // grows, and d.perhaps() is not even asked. Three layers become two or four, the fourth
         // being a copy of one of them. The standard library allows push_back of an element of the
         // same vector.
         if (all.size() > 1 && d.perhaps()) all.pop_back();
         else all.push_back(all[std::size_t(d.pick(int(all.size())))]);
         layers.SetLayers(all);
       });
     }},
    {"HostObjAttributes.SetCompoundStructure, over the height",
     [](Doer& d) {
       changeLayers(d, [&](CompoundStructure& layers) {
         const UV at(d.number(0.1, 0.9), d.number(1, 9));
         // The split has to come first, because it returns the region that the next line gives to
         // a layer.
         const int region = layers.SplitRegion(at, RectangularGridSegmentOrientation(d.pick(2)));
         layers.AssociateRegionWithLayer(region, d.pick(layers.get_LayerCount()));
       });
     }},
};
// Many deeds pick a wall that is already there, such as Wall.flip; addWalls supplies such walls.
static const Subject walls("Walls", addWalls, toWalls);
