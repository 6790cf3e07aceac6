/*
 * Checks that a newly made project can supply whatever its creation factory needs. The test draws
 * a few shared hosts and loads two families, then lists factory calls as rows of a label and a
 * closure. The labels, together with the deeds of other tests, are compared with the member names
 * found in the factory headers, so a member nobody exercises makes the test fail. Finally the rows
 * run in order in the one document, each inside changed; some depend on what an earlier row
 * stored, so their order counts.
 */
#include <cstring>
#include <regex>
#include "engine/circuits/QynWireType.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/footings/ContFooting.h"
#include "engine/loads/orders.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/roofs/Roof.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/circuits/Wire.h"
#include "interface/DB/circuits/WireType.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/loads/BoundaryConditions.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/loads/LoadCase.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/MechanicalSystem.h"
#include "interface/DB/networks/Pipe.h"
#include "interface/DB/networks/PipingSystem.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/deeds.h"
#include "interface/testing/railFamily.h"
#include "interface/testing/testModel.h"
#include "sources.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Vantrel::Tarsil::DB::Structure::StructuralType;
namespace fs = std::filesystem;

// Adds nothing of its own: it gives the test its name, while document, level and application come
// from TestModel.
struct Factories : TestModel {};

// A new project lacks nothing that a factory needs: without a type or a level, the document's own do.
TEST_F(Factories, LetEverythingBeDrawnInANewProject) {
  // Stored in the fixture before anything else, because first takes no document and newWall takes
  // neither document nor level.
  document = application->NewProjectDocument("Default");
  level = first<Level>();
  const auto create = document->get_Create();
  const auto plan = first<ViewPlan>();
  // A 9 by 9 square whose corner is at x. Callers choose x to keep their elements apart, so the
  // shared floor covers 100 to 109 and the shared roof 200 to 209.
  const auto rectangle = [&](double x, double z = 0) {
    return loopOf({{x, 0, z}, {x + 9, 0, z}, {x + 9, 9, z}, {x, 9, z}});
  };
  // Stands in the plane y = -9 from z 0 to 9, as a wall profile must be upright and not flat like
  // the squares above.
  const auto upright = loopOf({{0, -9, 0}, {9, -9, 0}, {9, -9, 9}, {0, -9, 9}});
  const Ref<Line> line = Line::get_Bound({0, 30, 0}, {9, 30, 0});
  // Horizontal plane through the origin, shared by the rows for curves, boundary lines and the
  // truss.
  const auto ground = changed([&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())); });
  // Runs along y = 50 from x 0 to 20. The foundation, opening, tag and curtain system rows all use
  // it, so a row that would change its wall draws another.
  const auto wall = changed([&] { return newWall({0, 50, 0}, {20, 50, 0}); });
  const auto floor = changed([&] { return create->NewFloor(rectangle(100), false); });
  const auto roof = changed(
      [&] { return create->NewFootPrintRoof(rectangle(200), level, first<RoofType>(), New<ModelCurveArray>()); });
  // References have to be asked for in the options, since eaves and top return those of the edges
  // and faces. The first geometry object is taken to be the solid.
  const auto partsOf = [&](const Ref<Element>& host) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    return as<Solid>(host->get_Geometry(options)->get_Objects()->get_Item(0));
  };
  const auto eaves = [&](const Ref<Element>& host) {  // an edge that is level
    // The height at both ends of the edge is compared, so upright and sloping edges are passed
    // over and the first level one is used.
    for (const Ref<Edge>& edge : partsOf(host)->get_Edges())
      if (std::abs((edge->Evaluate(1) - edge->Evaluate(0)).get_Z()) < 1e-9) return edge->get_Reference();
    return Ref<Reference>();
  };
  // Takes the first face whose normal points up to within about 26 degrees, the angle with cosine
  // 0.9. Faces are read as planar, so this suits flat hosts like the floor.
  const auto top = [&](const Ref<Element>& host) {
    for (const Ref<Face>& face : partsOf(host)->get_Faces())
      if (as<PlanarFace>(face)->get_Normal().get_Z() > 0.9) return face->get_Reference();
    return Ref<Reference>();
  };

  // Draws a pipe and returns its connector 1, at the point named second. The fitting rows
  // therefore name the meeting point last in each call, whichever way the pipe runs.
  const auto pipe = [&](const XYZ& from, const XYZ& to) {  // its end there
    return New<Connector>(Ref<Element>(create->NewPipe(from, to, nullptr)), 1);
  };

  // member is the name of a factory member, with an optional note after a comma to tell overloads
  // and cases apart. make returns what was made, and null counts as failure.
  struct Row {
    const char* member;
    std::function<Ref<Object>()> make;
  };
  // Finds a loaded type by the name of its family and takes the first one. An unknown name gives
  // null, which then reaches the factory call of the row.
  const auto symbol = [&](const char* family) {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
      if (as<FamilySymbol>(e)->get_Family()->get_Name() == String(family)) return as<FamilySymbol>(e);
    return Ref<FamilySymbol>();
  };
  // Places an instance of the family and returns the connectors through which a system can feed
  // it. It changes the document, so it may only be called from within a row.
  const auto connectorsOf = [&](const char* family) {
    const auto made = create->NewFamilyInstance({0, 280, 0}, symbol(family), level, StructuralType::NonStructural);
    // The new instance is regenerated before its connectors are read.
    document->Regenerate();
    const auto first = New<ConnectorSet>();
    // Electrical connectors and those that do not take flow in are left out, as the duct and pipe
    // systems below supply the equipment.
    for (const Ref<Connector>& c : made->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_Domain() != Domain::DomainElectrical && c->get_AssignedFlowDirection() == FlowDirectionType::In)
        first->Insert(c);
    return first;
  };
  // Used for the stacked and curtain rows, whose point is the kind of wall and not a certain type
  // name.
  const auto typeOfKind = [&](WallKind kind) {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == kind) return type;
    return Ref<WallType>();
  };
  // Two parallel grids at x 40 and 50, made ahead of the rows because both the dimension and the
  // alignment refer to them.
  const auto axes = New<ReferenceArray>();
  changed([&] {
    for (const double x : {40, 50})
      axes->Append(New<Reference>(create->NewGrid(Line::get_Bound({x, 0, 0}, {x, 9, 0}))));
  });
  // Holds the x axis and the z direction, so it is the upright plane y = 0 in which the extrusion
  // roof's profile lies.
  const auto middle = changed([&] { return create->NewReferencePlane({0, 0, 0}, {9, 0, 0}, {0, 0, 1}, nullptr); });
  const auto box = New<BoundingBoxXYZ>();
  // These start out null and are filled when the rows run. The closures capture them by reference,
  // so a tag row sees the room that an earlier row made; moved ahead of it, it would pass null.
  Ref<Architecture::Room> room;
  Ref<Mechanical::Space> space;
  Ref<ViewPlan> areas;
  Ref<Area> area;
  const Ref<FamilySymbol> rail = changed([&] { return RailFamily(host, {{0, 0, 0}, {4, 0, 0}}).load(document); });
  // Draws a block of 9 by 9 by 10 in a family document and loads it into the project, for the row
  // that adds a level to a mass.
  const Ref<FamilySymbol> box10 = changed([&] {
    const Ref<Document> drawn = application->NewFamilyDocument("Mass");
    // The enclosing change is for the project; the family is another document and needs a
    // transaction of its own.
    Transaction t(drawn, "Draw");
    t.Start();
    const auto loops = New<CurveArrArray>();
    loops->Append(rectangle(0));
    const auto factory = drawn->get_FamilyCreate();
    factory->NewExtrusion(true, loops, factory->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 10);
    // Committed before loading, so that the family arrives with its extrusion.
    t.Commit();
    return as<FamilySymbol>(*drawn->LoadFamily(document)->get_Symbols()->begin());
  });
  // Made as a structural wall because the area load and the boundary conditions work through its
  // analytical model.
  const auto bearing = changed([&] { return create->NewWall(Line::get_Bound({0, 70, 0}, {20, 70, 0}), level, true); });
  // Fetches a reference to the start point or the whole curve of the bearing wall's analytical
  // model. It is called inside the rows, not while the table is built.
  const auto partOf = [&](Structure::AnalyticalCurveSelector part) {
    return bearing->GetAnalyticalModel()->GetReference(New<Structure::AnalyticalModelSelector>(part));
  };
  // A zero vector, used both as the origin and as a moment of nothing.
  const XYZ down(0, 0, -1), none;
  constexpr auto fixed = Structure::TranslationRotationValue::Fixed;
  // Building the table makes nothing: the closures run only in the last loop. They capture the
  // locals above by reference, which holds because the table lives no longer than they do.
  const Row rows[] = {
      {"NewPointLoad", [&] { return create->NewPointLoad(none, down, none, false, nullptr, nullptr); }},
      {"NewLineLoad",
       [&] {
         // The same force at both ends and no moment at either makes an even load over the 9 feet.
         return create->NewLineLoad({none, {9, 0, 0}}, {down, down}, {none, none}, true, false, false, nullptr,
                                    nullptr);
       }},
      {"NewAreaLoad", [&] { return create->NewAreaLoad(bearing->GetAnalyticalModel(), down, false, nullptr); }},
      {"NewLoadNature", [&] { return create->NewLoadNature("Crane"); }},
      {"NewLoadUsage", [&] { return create->NewLoadUsage("Crane"); }},
      {"NewLoadCase",
       [&] {
         // The category is borrowed from a load case the project already has, so the row needs no
         // category by name.
         return create->NewLoadCase("Crane", first<Structure::LoadNature>(),
                                    first<Structure::LoadCase>()->get_Category());
       }},
      {"NewLoadCombination", [&] { return create->NewLoadCombination("Crane", 0, 0, {}, nullptr, nullptr, nullptr); }},
      {"NewPointBoundaryConditions",
       [&] {
         // Six pairs of state and value, for three shifts and three turns of a point. The line row
         // below gives four pairs and the area row three.
         return create->NewPointBoundaryConditions(partOf(Structure::AnalyticalCurveSelector::StartPoint), fixed, 0,
                                                   fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0);
       }},
      {"NewLineBoundaryConditions",
       [&] {
         return create->NewLineBoundaryConditions(partOf(Structure::AnalyticalCurveSelector::WholeCurve), fixed, 0,
                                                  fixed, 0, fixed, 0, fixed, 0);
       }},
      {"NewAreaBoundaryConditions",
       [&] { return create->NewAreaBoundaryConditions(bearing, fixed, 0, fixed, 0, fixed, 0); }},
      {"NewSlabEdge", [&] { return create->NewSlabEdge(nullptr, eaves(floor)); }},
      {"NewGutter", [&] { return create->NewGutter(nullptr, eaves(roof)); }},
      {"NewFascia", [&] { return create->NewFascia(nullptr, eaves(roof)); }},
      {"NewFoundationWall", [&] { return create->NewFoundationWall(first<ContFootingType>(), wall); }},
      {"NewExtrusionRoof",
       [&] {
         // One line rising from z 9 to 12 in the plane y = 0, pushed out from 0 to 9 across that
         // plane.
         const auto profile = New<CurveArray>();
         profile->Append(Line::get_Bound({0, 0, 9}, {9, 0, 12}));
         return create->NewExtrusionRoof(profile, middle, level, first<RoofType>(), 0, 9);
       }},
      {"NewDimension",
       [&] {
         // The line at y = 5 crosses both grids, which run from y 0 to 9, at x 40 and 50.
         return create->NewDimension(plan, Line::get_Bound({40, 5, 0}, {50, 5, 0}), axes);
       }},
      {"NewSpotElevation",
       [&] {
         // The first point, (103, 3), lies on the floor, which covers x 100 to 109 and y 0 to 9;
         // the other two lead the text away from it.
         return create->NewSpotElevation(plan, top(floor), {103, 3, 0}, {104, 4, 0}, {106, 4, 0}, {}, true);
       }},
      {"NewSpotCoordinate",
       [&] {
         return create->NewSpotCoordinate(plan, top(floor), {103, 3, 0}, {104, 4, 0}, {106, 4, 0}, {}, true);
       }},
      {"NewViewPlan", [&] { return create->NewViewPlan("Plan", level, ViewPlanType::FloorPlan); }},
      {"NewView3D",
       [&] {
         return create->NewView3D({1, 1, -1});
       }},
      {"NewViewSection", [&] { return create->NewViewSection(box); }},
      {"NewGroup",
       [&] {
         // The group gets a grid of its own, so no element that another row uses ends up as a
         // group member.
         const auto members = New<ElementSet>();
         members->Insert(create->NewGrid(Line::get_Bound({0, 70, 0}, {9, 70, 0})));
         return create->NewGroup(members);
       }},
      {"NewWall", [&] { return create->NewWall(line, level, false); }},
      {"NewWall, profile", [&] { return create->NewWall(upright, false); }},
      {"NewWall, profile and no type", [&] { return create->NewWall(upright, nullptr, nullptr, false); }},
      {"NewFloor", [&] { return create->NewFloor(rectangle(0), nullptr, nullptr, false); }},
      {"NewFoundationSlab",
       [&] {
         return create->NewFoundationSlab(rectangle(0), nullptr, level, false, {0, 0, 1});
       }},
      {"NewSlab",
       [&] {
         // The arrow runs along the first side of the square, and the slab slopes by 0.1 along it.
         return create->NewSlab(rectangle(0), level, Line::get_Bound({0, 0, 0}, {9, 0, 0}), 0.1, false);
       }},
      {"NewRebarBarType", [&] { return create->NewRebarBarType(); }},
      {"NewAreaReinforcement",
       [&] {
         // A structural floor of its own, at x 300 and away from the shared one, to host the
         // reinforcement.
         const auto slab = create->NewFloor(rectangle(300), nullptr, nullptr, true);
         // The floor was made within this same change, so it is regenerated before it serves as a
         // host.
         document->Regenerate();
         return create->NewAreaReinforcement(slab, rectangle(300), {1, 0, 0});
       }},
      {"NewPathReinforcement",
       [&] {
         const auto slab = create->NewFloor(rectangle(400), nullptr, nullptr, true);
         document->Regenerate();
         const auto path = New<CurveArray>();
         // The path is the first side of the slab's own outline, from (400, 0, 0) to (409, 0, 0),
         // so it lies on the host's edge.
         path->Append(*rectangle(400)->begin());
         return create->NewPathReinforcement(slab, path, false);
       }},
      {"NewGrid", [&] { return create->NewGrid(line); }},
      {"NewLevel", [&] { return create->NewLevel(30); }},
      {"NewViewDrafting", [&] { return create->NewViewDrafting(); }},
      {"NewViewSheet", [&] { return create->NewViewSheet(nullptr); }},
      {"NewViewSheet, title block", [&] { return create->NewViewSheet(symbol("Title block")); }},
      {"NewTopographySurface",
       [&] {
         // Three points that are not in one line, the fewest that span a surface.
         return create->NewTopographySurface({{0, 0, 0}, {9, 0, 0}, {0, 9, 1}});
       }},
      {"NewOpening, wall",
       [&] {
         // Opposite corners on the wall's axis at y 50, giving an opening 3 wide and 3 high, well
         // inside the wall's length of 20.
         return create->NewOpening(wall, {5, 50, 2}, {8, 50, 5});
       }},
      {"NewOpening, shaft", [&] { return create->NewOpening(level, nullptr, rectangle(103)); }},
      {"NewTextNote",
       [&] {
         return create->NewTextNote(plan, {}, {1, 0, 0}, {0, 1, 0}, 0.2, TextAlignFlags::TEF_ALIGN_LEFT, "Note");
       }},
      {"NewFamilyInstance",
       [&] { return create->NewFamilyInstance({}, symbol("Chair"), StructuralType::NonStructural); }},
      {"NewTag",
       [&] { return create->NewTag(plan, wall, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, {}); }},
      {"NewModelCurve", [&] { return create->NewModelCurve(line, ground); }},
      {"NewDetailCurve", [&] { return create->NewDetailCurve(plan, line); }},
      {"NewRoom", [&] { return room = create->NewRoom(level, UV(303, 3)); }},
      {"NewRoom, not placed", [&] { return create->NewRoom(first<Phase>()); }},
      {"NewRoomTag", [&] { return create->NewRoomTag(room, UV(303, 3), nullptr); }},
      {"NewSpace", [&] { return space = create->NewSpace(level, UV(303, 3)); }},
      {"NewSpaceTag", [&] { return create->NewSpaceTag(space, UV(303, 3), nullptr); }},
      {"NewZone", [&] { return create->NewZone(level, first<Phase>()); }},
      {"NewAreaViewPlan", [&] { return areas = create->NewAreaViewPlan(nullptr, level, AreaElemType::GrossArea); }},
      {"NewArea", [&] { return area = create->NewArea(areas, UV(303, 3)); }},
      {"NewAreaTag", [&] { return create->NewAreaTag(areas, area, UV(303, 3)); }},
      {"NewCurtainSystem",
       [&] {
         // The face is taken from the shared wall when the row runs, after the shared elements
         // were made.
         const auto faces = New<FaceArray>();
         faces->Append(partsOf(wall)->get_Faces()->get_Item(0));
         return create->NewCurtainSystem(faces, first<CurtainSystemType>());
       }},
      {"NewWall, stacked",
       [&] { return create->NewWall(line, typeOfKind(WallKind::Stacked), level, 9, 0, false, false); }},
      {"NewWall, curtain",
       [&] { return create->NewWall(line, typeOfKind(WallKind::Curtain), level, 9, 0, false, false); }},
      {"NewWalls",
       [&] { return create->NewWalls(std::vector{New<Creation::RectangularWallCreationData>(line, level, false)}); }},
      {"NewWalls, profiles",
       [&] { return create->NewWalls(std::vector{New<Creation::ProfiledWallCreationData>(upright, false)}); }},
      {"NewFootPrintRoof",
       [&] { return create->NewFootPrintRoof(rectangle(0), level, first<RoofType>(), New<ModelCurveArray>()); }},
      {"NewOpening, floor", [&] { return create->NewOpening(floor, rectangle(101), true); }},
      {"NewGrids",
       [&] {
         // Kept at x 60 and 70, clear of the shared grids at 40 and 50.
         const auto lines = New<CurveArray>();
         for (const double x : {60, 70}) lines->Append(Line::get_Bound({x, 0, 0}, {x, 9, 0}));
         return create->NewGrids(lines);
       }},
      {"NewReferencePlane",
       [&] {
         return create->NewReferencePlane({0, 0, 0}, {9, 0, 0}, {0, 0, 1}, nullptr);
       }},
      {"NewReferencePlane2",
       [&] {
         return create->NewReferencePlane2({0, 0, 0}, {9, 0, 0}, {0, 0, 1}, nullptr);
       }},
      {"NewSketchPlane", [&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 1, 0), XYZ())); }},
      {"NewModelCurveArray", [&] { return create->NewModelCurveArray(rectangle(0), ground); }},
      {"NewDetailCurveArray", [&] { return create->NewDetailCurveArray(plan, rectangle(0)); }},
      {"NewAlignment", [&] { return create->NewAlignment(plan, axes->get_Item(0), axes->get_Item(1)); }},
      {"PlaceGroup",
       [&] {
         // A group has to exist before its type can be placed, so one is made at y 75 and its type
         // is then placed with the origin given as y 85.
         const auto members = New<ElementSet>();
         members->Insert(create->NewGrid(Line::get_Bound({0, 75, 0}, {9, 75, 0})));
         return create->PlaceGroup({0, 85, 0}, create->NewGroup(members)->get_GroupType());
       }},
      {"NewFamilyInstances",
       [&] {
         return create->NewFamilyInstances(std::vector{
             New<Creation::FamilyInstanceCreationData>(XYZ(), symbol("Table"), StructuralType::NonStructural)});
       }},
      {"NewAnnotationSymbol",
       [&] { return create->NewAnnotationSymbol({}, as<AnnotationSymbolType>(symbol("North arrow")), plan); }},
      {"NewFamilyInstance, in a view", [&] { return create->NewFamilyInstance(XYZ(), symbol("Break line"), plan); }},
      {"NewTextNotes",
       [&] {
         return create->NewTextNotes(std::vector{New<Creation::TextNoteCreationData>(
             plan, XYZ(), XYZ(1, 0, 0), XYZ(0, 1, 0), 0.2, TextAlignFlags::TEF_ALIGN_LEFT, "Note")});
       }},
      {"NewRooms", [&] { return create->NewRooms(first<Phase>(), 2); }},
      {"NewSpaces", [&] { return create->NewSpaces(first<Phase>(), 2); }},
      {"NewAreas", [&] { return create->NewAreas(std::vector{New<Creation::AreaCreationData>(areas, UV(303, 3))}); }},
      {"NewAreaBoundaryLine", [&] { return create->NewAreaBoundaryLine(ground, line, areas); }},
      {"NewRoomBoundaryLines", [&] { return create->NewRoomBoundaryLines(ground, rectangle(400), plan); }},
      {"NewSpaceBoundaryLines", [&] { return create->NewSpaceBoundaryLines(ground, rectangle(500), plan); }},
      {"CreateParts",
       [&] {
         // Cuts a wall of its own, so the shared one stays whole for other rows.
         const auto cut = newWall({0, 80, 0}, {20, 80, 0});
         PartUtils::CreateParts(document, {cut->get_Id()});
         // The parts are asked for only after regenerating. at(0) throws if there are none, so the
         // row cannot pass without a part.
         document->Regenerate();
         return document->get_Element(PartUtils::GetAssociatedParts(document, cut->get_Id(), false, false).at(0));
       }},
      {"AssemblyInstance::Create",
       [&] {
         // The category named below is that of the single member, a wall.
         const auto member = newWall({0, 90, 0}, {20, 90, 0});
         return AssemblyInstance::Create(document, {member->get_Id()}, BuiltInCategory::OST_Walls);
       }},
      {"AddMassLevelDataToMassInstance",
       [&] {
         // The call returns an id and not an element, so it is looked up; a failed lookup gives
         // null and fails the row.
         const auto mass = create->NewFamilyInstance({0, 100, 0}, box10, level, StructuralType::NonStructural);
         return document->get_Element(
             MassInstanceUtils::AddMassLevelDataToMassInstance(document, mass->get_Id(), level->get_Id()));
       }},
      {"NewBeamSystem",
       [&] {
         return create->NewBeamSystem(loopOf({{0, 110, 0}, {9, 110, 0}, {9, 120, 0}, {0, 120, 0}}), level);
       }},
      {"NewTruss",
       [&] {
         // The truss spans 24 feet along a line in the plane of ground, z 0.
         return create->NewTruss(as<Structure::TrussType>(symbol("Flat truss")), ground,
                                 Line::get_Bound({0, 130, 0}, {24, 130, 0}));
       }},
      {"CreateAdaptiveComponentInstance",
       [&] { return AdaptiveComponentInstanceUtils::CreateAdaptiveComponentInstance(document, rail); }},
      {"NewDuct",
       [&] {
         return create->NewDuct({0, 110, 3}, {9, 110, 3}, nullptr);
       }},
      {"NewFlexDuct",
       [&] {
         return create->NewFlexDuct({{0, 112, 3}, {9, 112, 3}}, nullptr);
       }},
      {"NewFlexPipe",
       [&] {
         return create->NewFlexPipe({{0, 113, 3}, {9, 113, 3}}, nullptr);
       }},
      {"NewPipe",
       [&] {
         // The helper returns a connector, so the pipe itself is fetched as its owner.
         return pipe({0, 114, 3}, {9, 114, 3})->get_Owner();
       }},
      {"NewElbowFitting",
       [&] {
         // Both pipes end at (20, 120, 3), one arriving along x and the other along y, so the
         // elbow turns a right angle.
         return create->NewElbowFitting(pipe({0, 120, 3}, {20, 120, 3}), pipe({20, 140, 3}, {20, 120, 3}));
       }},
      {"NewTeeFitting",
       [&] {
         // The first two pipes meet head on at (20, 150, 3) and form the run; the third joins
         // square to them as the branch.
         return create->NewTeeFitting(pipe({0, 150, 3}, {20, 150, 3}), pipe({40, 150, 3}, {20, 150, 3}),
                                      pipe({20, 170, 3}, {20, 150, 3}));
       }},
      {"NewCrossFitting",
       [&] {
         // Two pairs of opposite pipes meet at (20, 200, 3): the first two along x, the last two
         // along y.
         return create->NewCrossFitting(pipe({0, 200, 3}, {20, 200, 3}), pipe({40, 200, 3}, {20, 200, 3}),
                                        pipe({20, 220, 3}, {20, 200, 3}), pipe({20, 180, 3}, {20, 200, 3}));
       }},
      {"NewTransitionFitting",
       [&] {
         const auto narrow = pipe({40, 230, 3}, {20, 230, 3});
         // Changed before the fitting is made: with equal sizes, as in the union row, there would
         // be nothing to adapt between the two pipes.
         narrow->set_Radius(0.25);
         return create->NewTransitionFitting(pipe({0, 230, 3}, {20, 230, 3}), narrow);
       }},
      {"NewUnionFitting",
       [&] {
         return create->NewUnionFitting(pipe({0, 240, 3}, {20, 240, 3}), pipe({40, 240, 3}, {20, 240, 3}));
       }},
      {"NewTakeoffFitting",
       [&] {
         // The main pipe runs on past the branch, from x 0 to 40 at y 250. The branch stops at y
         // 251, one foot from the main's axis, so it meets the side of the pipe and not an end.
         const auto main = as<MEPCurve>(pipe({0, 250, 3}, {40, 250, 3})->get_Owner());
         return create->NewTakeoffFitting(pipe({20, 270, 3}, {20, 251, 3}), main);
       }},
      {"NewMechanicalSystem",
       [&] {
         return create->NewMechanicalSystem(nullptr, connectorsOf("Supply diffuser"),
                                            Mechanical::DuctSystemType::SupplyAir);
       }},
      {"NewPipingSystem",
       [&] {
         return create->NewPipingSystem(nullptr, connectorsOf("Pump"), Plumbing::PipeSystemType::SupplyHydronic);
       }},
      {"NewElectricalSystem",
       [&] {
         // The circuit needs a device with an electrical connector, so a lamp is placed within the
         // same change.
         const auto lamps = New<ElementSet>();
         lamps->Insert(create->NewFamilyInstance({0, 290, 9}, symbol("Ceiling lamp"), StructuralType::NonStructural));
         return create->NewElectricalSystem(lamps, Electrical::ElectricalSystemType::PowerCircuit);
       }},
      {"NewWire",
       [&] {
         return create->NewWire(line, plan, nullptr, nullptr, first<Electrical::WireType>(),
                                Electrical::WiringType::Chamfer);
       }},
  };
  // Whoever adds a member to a factory tells a deed of it: see interface/testing/deeds.h.
  std::set<std::string> members;
  // Collects the member names from the text of the headers, so a newly declared member is noticed
  // without anyone listing it. The set folds overloads into one name, hence one row for any of
  // them is enough here.
  for (const char* factory : {"Document.h", "ItemFactoryBase.h"}) {
    std::ifstream header(fs::path(SOURCES) / "interface/Creation" / factory);
    // Stops the test if a header cannot be opened. Otherwise no names would be read from it, and
    // the comparison below could pass for nothing.
    ASSERT_TRUE(header) << factory;
    const std::string text{std::istreambuf_iterator(header), {}};
    // A capital must follow New and a bracket must follow the name, so NewWall( matches while
    // New<Plane>( does not. The first group leaves the bracket out of the name.
    const std::regex member("\\b(New[A-Z]\\w*|PlaceGroup)\\(");
    for (std::sregex_iterator m(text.begin(), text.end(), member), end; m != end; ++m) members.insert((*m)[1]);
  }
  // Cuts the label at its comma: strcspn gives 7 for "NewWall, stacked", which leaves "NewWall",
  // and the whole length if there is no comma. Labels that are not factory members, such as
  // CreateParts, erase nothing.
  for (const Row& row : rows) members.erase(std::string(row.member, std::strcspn(row.member, ",")));
  // Members exercised by the deeds of other subjects count as covered, with the same rule for
  // commas.
  for (const Subject* subject : Subject::all())
    for (const Deed& deed : subject->deeds) members.erase(std::string(deed.name, std::strcspn(deed.name, ",")));
  // What is left are the members that neither a row nor a deed names, and the failure prints them.
  // It does not stop the test, so the rows still run.
  EXPECT_EQ(members, std::set<std::string>());

  for (const Row& row : rows) {
    // Puts the label into each failure message, since all rows share the same check.
    SCOPED_TRACE(row.member);
    // An ApplicationException becomes a failure of this row alone, so the rows after it still get
    // their turn, though one that needs this row's result may fail as well.
    try {
      EXPECT_TRUE(changed(row.make));
    } catch (const ApplicationException& e) { ADD_FAILURE() << e.what(); }
  }
}
