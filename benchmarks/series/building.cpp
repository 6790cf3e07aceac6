// What stands in a building.
#include "benchmarks/series/Site.h"
#include "engine/footings/ContFooting.h"
#include "engine/roofs/Roof.h"
#include "engine/walls/WallSweep.h"
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/storage/Entity.h"
#include "interface/DB/storage/Schema.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/fanFamily.h"
#include "interface/testing/railFamily.h"

// Along its lower or upper border.
static Ref<Reference> edgeOf(const Ref<Element>& host) {
  // The edges are asked for their references below, so the geometry has to be computed with them.
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  // The first object of the geometry is taken to be a solid. An edge is level if both its ends
  // have exactly the same height, which leaves out the upright ones. The first such edge wins, so
  // the order of the edges decides whether it is an upper or a lower one.
  for (const Ref<Edge>& e : as<Solid>(host->get_Geometry(options)->get_Objects()->get_Item(0))->get_Edges())
    if (e->Evaluate(0).get_Z() == e->Evaluate(1).get_Z()) return e->get_Reference();
  // Without this a null reference would go on to NewSlabEdge or NewGutter.
  throw std::runtime_error("it has no level edge");
}
static Ref<WallSweepInfo> moulding(double height) {
  const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
  info->set_Distance(height);
  return info;
}

// A run has to count i up from 0 on its Site: rows that work on one shared thing make it at i = 0
// and find it in s.one or s.several afterwards. As these fields are shared, two such rows can't
// take turns on the same Site.
const std::vector<Kind> Kinds::building{
    {"wall", [](Site& s, int i) -> Ref<Element> { return s.create->NewWall(Site::lineAt(i), s.level, false); }},
    {"wall in a row",
     [](Site& s, int i) -> Ref<Element> {
       // Each wall starts where the last one ended: wall 2 runs from 18 to 27. Walls on lineAt
       // have a gap of 11 between them instead.
       return s.newWall({i * 9.0, 0, 0}, {i * 9.0 + 9, 0, 0});
     }},
    {"wall where another is",
     [](Site& s, int i) -> Ref<Element> { return s.create->NewWall(Site::lineAt(i / 2), s.level, false); }},
    {"wall with a level",
     [](Site& s, int i) -> Ref<Element> {
       // Every wall stands on a level of its own, 10 above the one before: i = 3 gives 130.
       return s.create->NewWall(Site::lineAt(i), s.create->NewLevel(100 + i * 10), false);
     }},
    {"wall with its own type",
     [](Site& s, int i) -> Ref<Element> {
       // The index keeps the names of the types apart, and no two of these walls share a type
       // afterwards.
       s.walls[i]->set_WallType(as<WallType>(s.wallType->Duplicate(Site::named("Own ", i))));
       return nullptr;
     },
     Where::AmongWalls},
    {"mark that all have",
     [](Site& s, int i) -> Ref<Element> {
       s.walls[i]->get_Parameter(ALL_MODEL_MARK)->Set("Same");
       return nullptr;
     },
     Where::AmongWalls},
    {"step after a level",
     [](Site& s, int i) -> Ref<Element> {
       // Moving the level once leaves what depends on it waiting while the steps go by.
       if (i == 0) s.level->set_Elevation(1);
       s.walls[i]->set_Pinned(true);  // which waits to be renewed until the end
       // Nothing happens between start and commit, so the step itself is the work, with the pinned
       // wall still pending.
       SubTransaction step(s.document);
       step.Start();
       step.Commit();
       return nullptr;
     },
     Where::AmongWalls},
    {"record of a wall",
     [](Site& s, int i) -> Ref<Element> {
       s.walls[i]->SetEntity(s.record);
       return nullptr;
     },
     Where::AmongWalls},
    {"door in one wall",
     [](Site& s, int i) -> Ref<Element> {
       // Doors are 10 apart along the wall, which lies at y = -100: i = 3 gives x = 39.
       return s.newDoor(s.longWall, {i * 10.0 + 9, -100, 0});
     }},
    {"opening in one wall",
     [](Site& s, int i) -> Ref<Element> {
       // Two opposite corners, 2 apart along the wall and 3 in height. The next opening starts 8
       // further on, so they don't overlap.
       return s.create->NewOpening(s.longWall, XYZ(i * 10.0 + 2, -100, 2), XYZ(i * 10.0 + 4, -100, 5));
     }},
    {"chair",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewFamilyInstance(Site::placeOf(i), s.chair, s.level, StructuralType::NonStructural);
     }},
    {"foundation",
     [](Site& s, int i) -> Ref<Element> {
       // Each foundation gets a wall of its own to stand under, made within the call.
       return s.create->NewFoundationWall(s.first<ContFootingType>(),
                                          s.create->NewWall(Site::lineAt(i), s.level, false));
     }},
    {"facade",
     [](Site& s, int i) -> Ref<Element> {
       // s.curtain is null in a project without a curtain type, so this row and the other facades
       // need one.
       return s.create->NewWall(Site::lineAt(i), s.curtain, s.level, 10, 0, false, false);
     }},
    {"line in one facade",
     [](Site& s, int i) -> Ref<Element> {
       // The facade is 100'000 long, which leaves room for lines at i * 9 + 5 up to i = 11'110.
       if (i == 0)
         s.one = s.create->NewWall(Line::get_Bound({0, -400, 0}, {100'000, -400, 0}), s.curtain, s.level, 10, 0, false,
                                   false);
       as<Wall>(s.one)->get_CurtainGrid()->AddGridLine(false, {i * 9.0 + 5, -400, 5}, false);
       return nullptr;
     }},
    {"floor", [](Site& s, int i) -> Ref<Element> { return s.create->NewFloor(Site::squareAt(i), false); }},
    {"opening in one floor",
     [](Site& s, int i) -> Ref<Element> {
       // The shift puts the first hole 10 in from the corner of the slab at -10'000. i = 101 gives
       // a hole at (-9'970, -9'970). With a side of 5 and a distance of 20 the holes don't meet.
       return s.create->NewOpening(s.slab, Site::square(Site::placeOf(i) + XYZ(-9'990, -9'990, 0), 5), false);
     }},
    {"point on one floor",
     [](Site& s, int i) -> Ref<Element> {
       // The grid of placeOf again, but starting 1'000 in from the corner of the folded floor: i =
       // 205 gives (-28'900, -28'960).
       s.folded->get_SlabShapeEditor()->DrawPoint({-29'000 + i % 100 * 20.0, -29'000 + i / 100 * 20.0, 0});
       return nullptr;
     }},
    {"point lifted on one floor",
     [](Site& s, int i) -> Ref<Element> {
       const auto editor = s.folded->get_SlabShapeEditor();
       // The point just drawn is what gets moved. The offsets go from 0 to 6 and start over, so
       // neighbours differ in height and every seventh point gets 0.
       editor->ModifySubElement(editor->DrawPoint({-29'000 + i % 100 * 20.0, -29'000 + i / 100 * 20.0, 0}), i % 7);
       return nullptr;
     }},
    {"crease on one floor",
     [](Site& s, int i) -> Ref<Element> {
       const auto editor = s.folded->get_SlabShapeEditor();
       const XYZ at(-29'000 + i % 100 * 20.0, -29'000 + i / 100 * 20.0, 0);
       // A line is drawn between points that the floor already has, so both are made first; C++
       // leaves open which of the two comes first. Creases start 20 apart and are 9 long in x, so
       // they don't touch.
       editor->DrawSplitLine(editor->DrawPoint(at), editor->DrawPoint(at + XYZ(9, 3, 0)));
       return nullptr;
     }},
    {"roof",
     [](Site& s, int i) -> Ref<Element> {
       // The call wants an array of model curves; nothing reads it afterwards.
       return s.create->NewFootPrintRoof(Site::squareAt(i), s.level, s.first<RoofType>(), New<ModelCurveArray>());
     }},
    {"roof over a line",
     [](Site& s, int i) -> Ref<Element> {
       const auto profile = New<CurveArray>();
       // The profile climbs from 9 to 12 over a length of 9, so the roof slopes.
       profile->Append(Line::get_Bound(Site::placeOf(i) + XYZ(0, 0, 9), Site::placeOf(i) + XYZ(9, 0, 12)));
       // The plane stands upright along the same stretch of x as the profile, so that the profile
       // lies in it. The roof then reaches from 0 to 9 off that plane.
       const auto plane = s.create->NewReferencePlane(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0), {0, 0, 1},
                                                      nullptr);
       return s.create->NewExtrusionRoof(profile, plane, s.level, s.first<RoofType>(), 0, 9);
     }},
    {"level", [](Site& s, int i) -> Ref<Element> { return s.create->NewLevel(100 + i * 10); }},
    {"grid", [](Site& s, int i) -> Ref<Element> { return s.create->NewGrid(Site::lineAt(i)); }},
    {"grid line held to a wall",
     [](Site& s, int i) -> Ref<Element> {
       const XYZ at = Site::placeOf(i);
       const auto grid = s.create->NewGrid(Line::get_Bound(at, at + XYZ(0, 9, 0)));
       // The wall runs parallel to the grid line, 2 beside it, as a line and a face must be
       // parallel to be aligned. The first of its exterior faces is taken.
       const auto side = HostObjectUtils::GetSideFaces(s.newWall(at + XYZ(2, 0, 0), at + XYZ(2, 9, 0)),
                                                       ShellLayerType::Exterior)[0];
       return s.create->NewAlignment(s.view, grid->get_Curve()->get_Reference(), side);
     }},
    {"reference plane",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewReferencePlane(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0), {0, 0, 1}, nullptr);
     }},
    {"sketch plane",
     [](Site& s, int i) -> Ref<Element> { return s.create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, i))); }},
    {"model line", [](Site& s, int i) -> Ref<Element> { return s.create->NewModelCurve(Site::lineAt(i), s.ground); }},
    {"ground",
     [](Site& s, int i) -> Ref<Element> {
       // Three points that are not in one line, the last one higher by 1, so each surface is a
       // tilted triangle.
       const XYZ at = Site::placeOf(i);
       return s.create->NewTopographySurface({at, at + XYZ(9, 0, 0), at + XYZ(0, 9, 1)});
     }},
    {"point of one ground",
     [](Site& s, int i) -> Ref<Element> {
       // The shift by 7 keeps the new points off the corner that the ground already has at (0, 0).
       s.hills->AddPoints({Site::placeOf(i) + XYZ(7, 7, 1)});
       return nullptr;
     }},
    {"height of one ground",
     [](Site& s, int i) -> Ref<Element> {
       // The first call lays down a point for every wall, all at height 1 and in one go. The
       // number of walls stands for the number of calls to come.
       if (i == 0) {
         std::vector<XYZ> all;
         for (int k = 0; k < int(s.walls.size()); ++k) all.push_back(Site::placeOf(k) + XYZ(7, 7, 1));
         s.hills->AddPoints(all);
       }
       // Right above the point laid down for this i, so it differs from that one in height alone:
       // 2 instead of 1.
       s.hills->AddPoints({Site::placeOf(i) + XYZ(7, 7, 2)});
       return nullptr;
     },
     Where::AmongWalls},
    {"edge of a floor",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewSlabEdge(nullptr, edgeOf(s.create->NewFloor(Site::squareAt(i), false)));
     }},
    {"gutter",
     [](Site& s, int i) -> Ref<Element> {
       // The roof comes first, since the gutter runs along one of its level edges; edgeOf throws
       // if it has none.
       const auto roof = s.create->NewFootPrintRoof(Site::squareAt(i), s.level, s.first<RoofType>(),
                                                    New<ModelCurveArray>());
       return s.create->NewGutter(nullptr, edgeOf(roof));
     }},
    {"moulding",
     [](Site& s, int i) -> Ref<Element> {
       // The type of the sweep is looked up by its engine class, and 3 is the distance that
       // moulding sets.
       return WallSweep::Create(s.create->NewWall(Site::lineAt(i), s.level, false), s.onlyId<eng::WallSweepAttr>(),
                                moulding(3));
     }},
    {"floor that a wall cuts",
     [](Site& s, int i) -> Ref<Element> {
       const auto floor = s.create->NewFloor(Site::squareAt(i), false);
       // The solid that is cut goes before the one that cuts. The wall passes over the 9 wide
       // floor at y + 4 and sticks out by 1 on both sides, so it cuts right through.
       SolidSolidCutUtils::AddCutBetweenSolids(
           s.document, floor, s.newWall(Site::placeOf(i) + XYZ(-1, 4, 0), Site::placeOf(i) + XYZ(10, 4, 0)));
       return floor;
     }},
    {"wall that cuts one floor",
     [](Site& s, int i) -> Ref<Element> {
       // One floor under all the walls, large enough for 10'300 of them, so the cuts pile up on a
       // single element.
       if (i == 0) s.one = s.create->NewFloor(Site::square({-50, -50, 0}, 2100), false);
       SolidSolidCutUtils::AddCutBetweenSolids(s.document, s.one, s.walls[i]);
       return nullptr;
     },
     Where::AmongWalls},
    {"wall that one floor cuts",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.one = s.create->NewFloor(Site::square({-50, -50, 0}, 2100), false);
       // The other way round from the row above: the wall is cut, so each wall takes one cut and
       // the floor makes them all.
       SolidSolidCutUtils::AddCutBetweenSolids(s.document, s.walls[i], s.one);
       return nullptr;
     },
     Where::AmongWalls},
    {"door in one facade",
     [](Site& s, int i) -> Ref<Element> {
       // Lines at 10, 20 and so on to 8'990 split the 9'000 into 900 panels, if the type brings no
       // lines of its own.
       if (i == 0) {
         s.one = s.create->NewWall(Line::get_Bound({0, -400, 0}, {9'000, -400, 0}), s.curtain, s.level, 10, 0, false,
                                   false);
         for (int k = 1; k < 900; ++k)
           as<Wall>(s.one)->get_CurtainGrid()->AddGridLine(false, {k * 10.0, -400, 5}, false);
         // The panels follow from the grid lines, so the model is brought up to date before they
         // are collected.
         s.document->Regenerate();
         s.several.clear();
         for (const Ref<Element>& e : as<Wall>(s.one)->get_CurtainGrid()->get_Panels()) s.several.push_back(e);
       }
       // The index wraps round: with 900 panels, i = 900 comes back to the first, which is a door
       // by then.
       as<Wall>(s.one)->get_CurtainGrid()->ChangePanelType(s.several[std::size_t(i) % s.several.size()], s.doorType);
       return nullptr;
     }},
    {"adaptive component",
     [](Site& s, int i) -> Ref<Element> {
       // The family is loaded once, with two points 4 apart, and s.one keeps its symbol for the
       // later calls.
       if (i == 0) s.one = RailFamily(s.host, {{0, 0, 0}, {4, 0, 0}}).load(s.document);
       using Utils = AdaptiveComponentInstanceUtils;
       const auto made = Utils::CreateAdaptiveComponentInstance(s.document, as<FamilySymbol>(s.one));
       const auto points = Utils::GetInstancePointElementRefIds(made);
       // The two points are moved to the ends of lineAt(i), so the instance is stretched from 4 to
       // 9: i = 1 puts them at x = 20 and x = 29.
       for (const int end : {0, 1})
         as<ReferencePoint>(s.of(points[end]))->set_Position(Site::placeOf(i) + XYZ(end * 9, 0, 0));
       return made;
     }},
    {"mass",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.one = s.newMass();
       return s.place(as<FamilySymbol>(s.one), Site::placeOf(i));
     }},
    {"floor of one mass",
     [](Site& s, int i) -> Ref<Element> {
       // s.one is the placed mass here, not its symbol as in the row above.
       if (i == 0) s.one = s.place(s.newMass());
       // Levels lie 0.001 apart and start just above 0, so a thousand of them take up a height of
       // 1. The call gives back an id, which is looked up for the result.
       return s.of(MassInstanceUtils::AddMassLevelDataToMassInstance(s.document, s.one->get_Id(),
                                                                     s.create->NewLevel(0.001 * i + 0.001)->get_Id()));
     }},
    {"fan joined to the last one",
     [](Site& s, int i) -> Ref<Element> {
       // Static, because the ids of the two connectors must outlast the call and the lambda can't
       // capture. They are set again at each i = 0.
       static int out, in;
       if (i == 0) {
         const FanFamily drawn(s.host, BuiltInCategory::OST_MechanicalEquipment);
         out = drawn.out->get_Id().get_IntegerValue(), in = drawn.in->get_Id().get_IntegerValue();
         // The symbol goes into several because one is needed for the last fan.
         s.several = {*drawn.document->LoadFamily(s.document)->get_Symbols()->begin()};
       }
       const auto made = s.place(as<FamilySymbol>(s.several[0]), {i * 2.0, 6000, 0});
       // The way out of the last fan meets the way in of the new one: at i = 3, fan 2 is joined to
       // fan 3. The first has nothing to join, and s.one must move on only after this.
       if (i > 0) New<Connector>(s.one, out)->ConnectTo(New<Connector>(made, in));
       s.one = made;
       return made;
     }},
    {"end that joins no wall",
     [](Site& s, int i) -> Ref<Element> {
       // End 1 is where the line of the wall stops, at x + 9.
       WallUtils::DisallowWallJoinAtEnd(s.walls[i], 1);
       return nullptr;
     },
     Where::AmongWalls},
    {"wall turned over",
     [](Site& s, int i) -> Ref<Element> {
       s.walls[i]->flip();
       return nullptr;
     },
     Where::AmongWalls},
    {"mark of the type of all",
     [](Site& s, int i) -> Ref<Element> {
       // The value is new each time, T0 and then T1, so no call sets what is already there.
       s.wallType->get_Parameter(ALL_MODEL_TYPE_MARK)->Set(Site::named("T", i));
       return nullptr;
     },
     Where::AmongWalls},
    {"wall that gets a door",
     [](Site& s, int i) -> Ref<Element> {
       // Each wall is 9 long, so 4 along is close to its middle: i = 2 has its wall from 40 to 49
       // and its door at 44.
       s.newDoor(s.walls[i], Site::placeOf(i) + XYZ(4, 0, 0));
       return nullptr;
     },
     Where::AmongWalls},
};
