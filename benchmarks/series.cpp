// What users do thousands of times in one transaction: make things of one kind, and change each of them. Among ten
// thousand of its own kind, a change costs what it costs among a hundred; the program fails where it does not.
//   bench_series             all kinds; a part of a name may follow: then only such kinds
#include <cstring>
#include "benchmarks/ratios.h"
#include "engine/footings/ContFooting.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/roofs/Roof.h"
#include "engine/walls/VWall.h"
#include "engine/worksets/worksets.h"
#include "interface/DB/Architecture/Room.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/ExtensibleStorage/Entity.h"
#include "interface/DB/ExtensibleStorage/Schema.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/ParameterFilterElement.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/materials/PropertySetLibrary.h"
#include "interface/DB/Mechanical/Space.h"
#include "interface/DB/Mechanical/Zone.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/project/ProjectInfo.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/familyModel.h"
#include "interface/fanFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using enum BuiltInParameter;

// Makes things of one kind, a hundred and then ten thousand, each lot in one transaction, and
// compares the time that one of them takes. For each kind and count main builds a fresh Site,
// which holds the model and the hosts that the kinds share. The kind's make runs through
// inOneGo(); if it gives elements, each deed is then done to them and undone before the next. The
// ratio of the two times, softened by an allowance for noise, decides whether the program fails.
struct Site : FamilyModel {
  // An empty body is enough: main makes a Site as a plain object and wants nothing from it but the
  // model and its helpers.
  void TestBody() override {}
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Materials> materials = document->get_Settings()->get_Materials();
  const Ref<View> view = first<View>();
  // The hosts that many things share lie at negative y, clear of the places that placeOf() gives
  // out. This one is long enough for ten thousand doors 10 apart: the last is put at x 99,999.
  const Ref<Wall> longWall = changed([&] { return newWall({0, -100, 0}, {200'000, -100, 0}); });
  const Ref<ViewPlan> plan = changed([&] { return create->NewViewPlan("All", level, ViewPlanType::FloorPlan); });
  const Ref<ViewPlan> areas = changed([&] { return create->NewAreaViewPlan("Areas", level, AreaElemType::GrossArea); });
  const Ref<ViewSheet> sheet = changed([&] { return create->NewViewSheet(nullptr); });
  const Ref<SketchPlane> ground = changed([&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())); });
  // Made for its type: the kind that places groups of one type takes the type from here.
  const Ref<Group> group = changed([&] { return create->NewGroup(only(newWall({0, -200, 0}, {9, -200, 0}))); });
  const Ref<Grid> grid = changed([&] { return create->NewGrid(Line::get_Bound({0, -300, 0}, {9, -300, 0})); });
  const Ref<FamilySymbol> chair = changed([&] {
    Ref<FamilySymbol> symbol;
    document->LoadFamilySymbol("Chair", "18 x 20 in", symbol);
    return symbol;
  });
  // A document of its own, beside the project. Kinds marked Where::Family work in it, and main
  // then has to open its transaction there too.
  const Ref<Document> family = newFamily("Shelf");
  const Ref<FamilyManager> manager = family->get_FamilyManager();

  // A hundred to a row, 20 apart both ways: number 250 is at x 1000, y 40, and the last of ten
  // thousand at 1980, 1980. The lines and squares put here are 9 long, so neighbours do not touch.
  static XYZ placeOf(int i) { return {i % 100 * 20.0, i / 100 * 20.0, 0}; }
  static Ref<ElementSet> only(const Ref<Element>& e) {
    const auto set = New<ElementSet>();
    set->Insert(e);
    return set;
  }
  static Ref<Line> lineAt(int i) { return Line::get_Bound(placeOf(i), placeOf(i) + XYZ(9, 0, 0)); }
  static Ref<CurveArray> squareAt(int i) { return square(placeOf(i), 9); }
  static Ref<CurveArray> square(const XYZ& at, double side) {
    const XYZ corners[] = {{0, 0, 0}, {side, 0, 0}, {side, side, 0}, {0, side, 0}};
    const auto curves = New<CurveArray>();
    // The remainder leads the fourth side back to the first corner, which closes the loop.
    for (int k = 0; k < 4; ++k) curves->Append(Line::get_Bound(at + corners[k], at + corners[(k + 1) % 4]));
    return curves;
  }
  static String named(const char* what, int i) { return String(what + std::to_string(i)); }
  Ref<Element> of(ElementId id) const { return document->get_Element(id); }

  Ref<AssemblyInstance> assembly;
  Ref<Wall> facade;
  Ref<Architecture::Room> room;
  // The first curtain type in the document, or an empty reference when there is none.
  const Ref<WallType> curtain = [&] {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Curtain) return type;
    return Ref<WallType>();
  }();
  // Runs from -50 to 2050 both ways and so encloses the whole grid of placeOf(), whose last square
  // ends at 1989.
  void fence() {
    const Ref<CurveArray> sides = square({-50, -50, 0}, 2100);
    for (const Ref<Curve>& c : *sides) create->NewWall(c, level, false);
  }

  // So many that nothing has been done to.
  std::vector<Ref<Wall>> walls;
  // Main calls this before it measures, so making the walls is not part of any figure. Afterwards
  // walls holds exactly as many as the series is long, and the kinds may index it by their number.
  void addWalls(int count) {
    changed([&] {
      for (int i = 0; i < count; ++i) walls.push_back(create->NewWall(lineAt(i), level, false));
    });
  }
  Ref<ElementSet> allWalls() const {
    const auto all = New<ElementSet>();
    for (const auto& w : walls) all->Insert(w);
    return all;
  }
  const Ref<Color> red = New<Color>(255, 0, 0);
  // Made once and given to each wall in turn, so the series measures storing the record and not
  // building its schema.
  const Ref<ExtensibleStorage::Entity> record = [] {
    const auto b = New<ExtensibleStorage::SchemaBuilder>(Guid("51c5f0f8-4f0e-4a4b-9ad0-0d5b1ac1e5a3"));
    b->SetSchemaName("Notes")->AddSimpleField("Note", typeOf<String>());
    return New<ExtensibleStorage::Entity>(b->Finish());
  }();
  const Ref<Phase> phase = wrap<Phase>(
      document->native().find(eng::AllProjectPhases::getLastPhaseId(document->native())));
  // Members are made in the order in which they are declared, so phase has to stand above this
  // line.
  const Ref<Mechanical::Zone> zone = changed([&] { return create->NewZone(level, phase); });
  const Ref<PropertySetLibrary> library = changed([&] { return PropertySetLibrary::Create(document); });
  // Covers -10,000 to -1,000 both ways. The openings start at -9,990 and the last ends at -8,005,
  // so all of them fall inside.
  const Ref<Floor> slab = changed([&] { return create->NewFloor(square({-10'000, -10'000, 0}, 9'000), false); });
  const Ref<Floor> folded = changed([&] {
    const auto made = create->NewFloor(square({-30'000, -30'000, 0}, 9'000), false);
    // The editor is enabled once here; the kinds that draw points and creases on this floor take
    // it as ready. Their points start at -29,000 and lie well within the slab.
    made->get_SlabShapeEditor()->Enable();
    return made;
  });
  // A triangle with legs of 9,000. The farthest point added later is at 1987, 1987; these sum to
  // 3974, less than 9,000, so the points stay inside the outline.
  const Ref<TopographySurface> hills = changed([&] {
    return create->NewTopographySurface({{0, 0, 0}, {9'000, 0, 0}, {0, 9'000, 0}});
  });
};

// Tells main what a kind needs before it is measured: the bare project, the project with as many
// walls as the series is long, or the family document.
enum class Where { Project, AmongWalls, Family };
struct Kind {
  const char* name;
  // Is called with 0, 1, 2 and so on within one open transaction. Among a few the whole series
  // runs twice with an undo between, so number 0 comes again and has to set up anew whatever the
  // kind shares.
  Ref<Element> (*make)(Site&, int);  // the n-th; null: only something has been done that is no element
  Where where = Where::Project;
};
static const Kind kinds[] = {
    {"wall", [](Site& s, int i) -> Ref<Element> { return s.create->NewWall(Site::lineAt(i), s.level, false); }},
    {"wall in a row",
     [](Site& s, int i) -> Ref<Element> {
       // Each wall starts where the last one ended: number 3 runs from 27 to 36. Unlike the walls
       // on the grid, these meet at their ends.
       return s.newWall({i * 9.0, 0, 0}, {i * 9.0 + 9, 0, 0});
     }},
    {"door in one wall",
     [](Site& s, int i) -> Ref<Element> {
       return s.newDoor(s.longWall, {i * 10.0 + 9, -100, 0});
     }},
    {"opening in one wall",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewOpening(s.longWall, XYZ(i * 10.0 + 2, -100, 2), XYZ(i * 10.0 + 4, -100, 5));
     }},
    {"chair",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewFamilyInstance(Site::placeOf(i), s.chair, s.level, StructuralType::NonStructural);
     }},
    {"floor", [](Site& s, int i) -> Ref<Element> { return s.create->NewFloor(Site::squareAt(i), false); }},
    {"roof",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewFootPrintRoof(Site::squareAt(i), s.level, s.first<RoofType>(), New<ModelCurveArray>());
     }},
    {"level", [](Site& s, int i) -> Ref<Element> { return s.create->NewLevel(100 + i * 10); }},
    {"grid", [](Site& s, int i) -> Ref<Element> { return s.create->NewGrid(Site::lineAt(i)); }},
    {"reference plane",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewReferencePlane(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0), {0, 0, 1}, nullptr);
     }},
    {"sketch plane",
     [](Site& s, int i) -> Ref<Element> { return s.create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, i))); }},
    {"model line", [](Site& s, int i) -> Ref<Element> { return s.create->NewModelCurve(Site::lineAt(i), s.ground); }},
    {"detail line", [](Site& s, int i) -> Ref<Element> { return s.create->NewDetailCurve(s.plan, Site::lineAt(i)); }},
    {"dimension",
     [](Site& s, int i) -> Ref<Element> {
       // Each dimension gets two grids of its own, at 0 and 5 from its place, and its line runs
       // across both. Their making is part of the time, but the deeds are done to the dimension
       // alone.
       const auto references = New<ReferenceArray>();
       for (const double x : {0, 5})
         references->Append(New<Reference>(
             s.create->NewGrid(Line::get_Bound(Site::placeOf(i) + XYZ(x, 0, 0), Site::placeOf(i) + XYZ(x, 9, 0)))));
       return s.create->NewDimension(s.plan, Line::get_Bound(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0)),
                                     references);
     }},
    {"spot elevation",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewSpotElevation(s.plan, New<Reference>(s.level), Site::placeOf(i), {}, {}, {}, false);
     }},
    {"tag of one wall",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewTag(s.plan, s.longWall, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal,
                               Site::placeOf(i));
     }},
    {"text note",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewTextNote(s.plan, Site::placeOf(i), {1, 0, 0}, {0, 1, 0}, 0, TextAlignFlags::TEF_ALIGN_LEFT,
                                    "Note");
     }},
    {"room",
     [](Site& s, int i) -> Ref<Element> {
       // Four walls and a room within them: the square is 9 wide and the room's point lies 4 in
       // from its corner. Only the room is handed on to the deeds.
       const Ref<CurveArray> sides = Site::squareAt(i);
       for (const Ref<Curve>& c : *sides) s.create->NewWall(c, s.level, false);
       return s.create->NewRoom(s.level, UV(Site::placeOf(i).get_X() + 4, Site::placeOf(i).get_Y() + 4));
     }},
    {"tag of a space",
     [](Site& s, int i) -> Ref<Element> {
       // The space stands in the open at y 5000, beyond the grid, and its tag is put at the same
       // point.
       const auto space = s.create->NewSpace(s.level, UV(i * 10.0, 5000));
       return s.create->NewSpaceTag(space, UV(i * 10.0, 5000), s.plan);
     }},
    {"line around areas",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewAreaBoundaryLine(s.ground, Site::lineAt(i), s.areas);
     }},
    {"area", [](Site& s, int i) -> Ref<Element> { return s.create->NewArea(s.areas, UV(i * 10.0, 5000)); }},
    {"room that is not placed", [](Site& s, int) -> Ref<Element> { return s.create->NewRoom(s.phase); }},
    {"space in the open",
     [](Site& s, int i) -> Ref<Element> { return s.create->NewSpace(s.level, UV(i * 10.0, 5000)); }},
    {"zone", [](Site& s, int) -> Ref<Element> { return s.create->NewZone(s.level, s.phase); }},
    {"plan",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan);
     }},
    {"plan without a name",  // it gets that of its level
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewViewPlan(nullptr, s.create->NewLevel(100 + i * 10), ViewPlanType::FloorPlan);
     }},
    {"plan of its own level",
     [](Site& s, int i) -> Ref<Element> {
       // A level for each plan, 10 above the one before: number 7 lies at 170.
       return s.create->NewViewPlan(Site::named("Storey ", i), s.create->NewLevel(100 + i * 10),
                                    ViewPlanType::FloorPlan);
     }},
    {"plan after a template",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan);
       made->ApplyTemplate(s.plan);
       return made;
     }},
    {"drafting view", [](Site& s, int) -> Ref<Element> { return s.create->NewViewDrafting(); }},
    {"view in space",
     [](Site& s, int) -> Ref<Element> {
       return s.create->NewView3D({1, 1, -1});
     }},
    {"section",
     [](Site& s, int i) -> Ref<Element> {
       const auto box = New<BoundingBoxXYZ>();
       // The box grows by 1 with each number, so no two sections are equally high.
       box->set_Max({9, 9, 9.0 + i});
       return s.create->NewViewSection(box);
     }},
    {"sheet", [](Site& s, int) -> Ref<Element> { return s.create->NewViewSheet(nullptr); }},
    {"sheet with a plan",
     [](Site& s, int i) -> Ref<Element> {
       const auto sheet = s.create->NewViewSheet(nullptr);
       sheet->AddView(s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan), UV(1, 1));
       return sheet;
     }},
    {"plan on one sheet",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan);
       // The sheet is the same throughout, so number i finds i plans on it already. This is what
       // the series wants to see the cost of.
       s.sheet->AddView(made, UV(i, 1));
       return made;
     }},
    {"group",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewGroup(Site::only(s.create->NewWall(Site::lineAt(i), s.level, false)));
     }},
    {"group of one type",
     [](Site& s, int i) -> Ref<Element> { return s.create->PlaceGroup(Site::placeOf(i), s.group->get_GroupType()); }},
    {"assembly",
     [](Site& s, int i) -> Ref<Element> {
       return AssemblyInstance::Create(s.document, {s.create->NewWall(Site::lineAt(i), s.level, false)->get_Id()},
                                       BuiltInCategory::OST_Walls);
     }},
    {"wall in parts",
     [](Site& s, int i) -> Ref<Element> {
       const auto wall = s.create->NewWall(Site::lineAt(i), s.level, false);
       // The wall is returned and not its parts, so the deeds act on an element that has parts.
       PartUtils::CreateParts(s.document, {wall->get_Id()});
       return wall;
     }},
    {"material", [](Site& s, int i) -> Ref<Element> { return s.materials->AddGeneric(Site::named("Lime ", i)); }},
    {"wall type", [](Site& s, int i) -> Ref<Element> { return s.wallType->Duplicate(Site::named("Wall ", i)); }},
    {"door type", [](Site& s, int i) -> Ref<Element> { return s.doorType->Duplicate(Site::named("Door ", i)); }},
    {"family",
     [](Site& s, int i) -> Ref<Element> {
       // A whole family document is built and loaded for each number, under a name of its own, so
       // that no load meets a family of the same name from this series.
       return s.newFamily(("Box " + std::to_string(i)).c_str())->LoadFamily(s.document);
     }},
    {"filter",
     [](Site& s, int i) -> Ref<Element> {
       return ParameterFilterElement::Create(s.document, Site::named("Filter ", i), {BuiltInCategory::OST_Walls},
                                             {ParameterFilterRuleFactory::CreateEqualsRule(ALL_MODEL_MARK, "a", true)});
     }},
    {"fill pattern",
     [](Site& s, int i) -> Ref<Element> {
       return FillPatternElement::Create(s.document,
                                         New<FillPattern>(Site::named("Hatch ", i), FillPatternTarget::Drafting,
                                                          FillPatternHostOrientation::ToView, 0.0, 0.1));
     }},
    {"line pattern",
     [](Site& s, int i) -> Ref<Element> {
       return LinePatternElement::Create(s.document, New<LinePattern>(Site::named("Dashes ", i)));
     }},
    {"property set",
     [](Site& s, int) -> Ref<Element> { return PropertySetElement::Create(s.document, MaterialAspect::Thermal); }},
    {"project location",
     [](Site& s, int i) -> Ref<Element> {
       return s.document->get_ActiveProjectLocation()->Duplicate(Site::named("Wing ", i));
     }},
    {"subcategory",
     [](Site& s, int i) -> Ref<Element> {
       const auto categories = s.document->get_Settings()->get_Categories();
       // A category is no element itself; the element behind it is fetched by its id, so that the
       // deeds have something to work on.
       return s.of(categories->NewSubcategory(categories->get_Item("Walls"), Site::named("Kind ", i))->get_Id());
     }},
    {"workset",
     [](Site& s, int i) -> Ref<Element> {
       return s.of(eng::addWorkset(s.document->native(), "Set " + std::to_string(i)));
     }},
    {"ground",
     [](Site& s, int i) -> Ref<Element> {
       const XYZ at = Site::placeOf(i);
       return s.create->NewTopographySurface({at, at + XYZ(9, 0, 0), at + XYZ(0, 9, 1)});
     }},
    {"space in one zone",
     [](Site& s, int i) -> Ref<Element> {
       const auto spaces = New<Mechanical::SpaceSet>();
       spaces->Insert(s.create->NewSpace(s.level, UV(i * 10.0, 5000)));
       s.zone->AddSpaces(spaces);
       // Null because the interest is in the one zone that grows; main then leaves out the deeds.
       return nullptr;
     }},
    {"property set in one library",
     [](Site& s, int i) -> Ref<Element> {
       const ElementId made = PropertySetElement::Create(s.document, MaterialAspect::Thermal)->get_Id();
       s.library->AddPropertySetWithName(made, Site::named("Kept ", i));
       return nullptr;
     }},
    {"opening in one floor",
     [](Site& s, int i) -> Ref<Element> {
       // Openings 5 wide at a pitch of 20, so they neither touch nor overlap.
       return s.create->NewOpening(s.slab, Site::square(Site::placeOf(i) + XYZ(-9'990, -9'990, 0), 5), false);
     }},
    {"point on one floor",
     [](Site& s, int i) -> Ref<Element> {
       s.folded->get_SlabShapeEditor()->DrawPoint({-29'000 + i % 100 * 20.0, -29'000 + i / 100 * 20.0, 0});
       return nullptr;
     }},
    {"point lifted on one floor",
     [](Site& s, int i) -> Ref<Element> {
       const auto editor = s.folded->get_SlabShapeEditor();
       // Heights go from 0 to 6 and start again: number 10 is lifted by 3. Neighbours along a row
       // thus differ in height.
       editor->ModifySubElement(editor->DrawPoint({-29'000 + i % 100 * 20.0, -29'000 + i / 100 * 20.0, 0}), i % 7);
       return nullptr;
     }},
    {"crease on one floor",
     [](Site& s, int i) -> Ref<Element> {
       const auto editor = s.folded->get_SlabShapeEditor();
       const XYZ at(-29'000 + i % 100 * 20.0, -29'000 + i / 100 * 20.0, 0);
       // Both ends are drawn as points first, since the line is drawn between two of them. The
       // crease spans 9 by 3, which keeps it clear of the next one 20 away.
       editor->DrawSplitLine(editor->DrawPoint(at), editor->DrawPoint(at + XYZ(9, 3, 0)));
       return nullptr;
     }},
    {"point of one ground",
     [](Site& s, int i) -> Ref<Element> {
       s.hills->AddPoints({Site::placeOf(i) + XYZ(7, 7, 1)});
       return nullptr;
     }},
    {"line that bounds rooms",
     [](Site& s, int i) -> Ref<Element> {
       const auto curves = New<CurveArray>();
       curves->Append(Site::lineAt(i));
       s.create->NewRoomBoundaryLines(s.ground, curves, s.plan);
       return nullptr;
     }},
    {"room in one fence",
     [](Site& s, int i) -> Ref<Element> {
       // Built by the first room, within the measured transaction, so an undo takes the fence away
       // too and the second run builds it again.
       if (i == 0) s.fence();
       const Ref<CurveArray> sides = Site::squareAt(i);
       for (const Ref<Curve>& c : *sides) s.create->NewWall(c, s.level, false);
       const auto room = s.create->NewRoom(s.level, UV(Site::placeOf(i).get_X() + 4, Site::placeOf(i).get_Y() + 4));
       s.document->Regenerate();
       // Without this check a room that found no boundary would pass for a quick one. The
       // exception ends the series, and inOneGo() keeps its text as the refusal. The area is asked
       // for only after Regenerate() has brought the model up to date.
       if (!(room->get_Area() > 0)) throw std::runtime_error("the room has no area");
       return nullptr;
     }},
    {"foundation",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewFoundationWall(s.first<ContFootingType>(),
                                          s.create->NewWall(Site::lineAt(i), s.level, false));
     }},
    {"roof over a line",
     [](Site& s, int i) -> Ref<Element> {
       const auto profile = New<CurveArray>();
       profile->Append(Line::get_Bound(Site::placeOf(i) + XYZ(0, 0, 9), Site::placeOf(i) + XYZ(9, 0, 12)));
       const auto plane = s.create->NewReferencePlane(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0), {0, 0, 1},
                                                      nullptr);
       return s.create->NewExtrusionRoof(profile, plane, s.level, s.first<RoofType>(), 0, 9);
     }},
    {"facade",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewWall(Site::lineAt(i), s.curtain, s.level, 10, 0, false, false);
     }},
    {"line in one facade",
     [](Site& s, int i) -> Ref<Element> {
       // The first number makes the facade and then adds its line like the others, at x 5, 14, 23
       // and so on. The last of ten thousand is at 89,996, within its length of 100,000.
       if (i == 0)
         s.facade = s.create->NewWall(Line::get_Bound({0, -400, 0}, {100'000, -400, 0}), s.curtain, s.level, 10, 0,
                                      false, false);
       s.facade->get_CurtainGrid()->AddGridLine(false, {i * 9.0 + 5, -400, 5}, false);
       return nullptr;
     }},
    {"row of walls",
     [](Site& s, int i) -> Ref<Element> {
       const ElementId first = s.create->NewWall(Site::lineAt(i), s.level, false)->get_Id();
       // Three walls 5 apart in y, so a row reaches 10 from its place and the one above it starts
       // at 20.
       return LinearArray::Create(s.document, s.view, first, 3, {0, 5, 0}, ArrayAnchorMember::Second);
     }},
    {"walls that were a group",
     [](Site& s, int i) -> Ref<Element> {
       s.create->NewGroup(Site::only(s.create->NewWall(Site::lineAt(i), s.level, false)))->Ungroup();
       return nullptr;
     }},
    {"grid line held to a wall",
     [](Site& s, int i) -> Ref<Element> {
       const XYZ at = Site::placeOf(i);
       const auto grid = s.create->NewGrid(Line::get_Bound(at, at + XYZ(0, 9, 0)));
       // The wall runs parallel to the grid line, 2 away from it; the alignment holds the line to
       // the wall's exterior face.
       const auto side = HostObjectUtils::GetSideFaces(s.newWall(at + XYZ(2, 0, 0), at + XYZ(2, 9, 0)),
                                                       ShellLayerType::Exterior)[0];
       return s.create->NewAlignment(s.view, grid->get_Curve()->get_Reference(), side);
     }},
    {"tag of one room",
     [](Site& s, int i) -> Ref<Element> {
       // One room in the open, far from the grid, made by the first number; each number adds one
       // more tag to it.
       if (i == 0) s.room = s.create->NewRoom(s.level, UV(0, -9000));
       return s.create->NewRoomTag(s.room, UV(i, -9000), s.plan);
     }},
    {"colour of a subcategory",
     [](Site& s, int i) -> Ref<Element> {
       const auto categories = s.document->get_Settings()->get_Categories();
       categories->NewSubcategory(categories->get_Item("Walls"), Site::named("Kind ", i))->set_LineColor(s.red);
       return nullptr;
     }},
    {"subcategory hidden in a view",
     [](Site& s, int i) -> Ref<Element> {
       const auto categories = s.document->get_Settings()->get_Categories();
       s.plan->setVisibility(categories->NewSubcategory(categories->get_Item("Walls"), Site::named("Kind ", i)), false);
       return nullptr;
     }},
    {"wall where another is",
     [](Site& s, int i) -> Ref<Element> { return s.create->NewWall(Site::lineAt(i / 2), s.level, false); }},
    {"wall with a level",
     [](Site& s, int i) -> Ref<Element> {
       // Each wall brings its own level, so the number of levels grows along with the walls.
       return s.create->NewWall(Site::lineAt(i), s.create->NewLevel(100 + i * 10), false);
     }},

    {"wall hidden in a view",
     [](Site& s, int i) -> Ref<Element> {
       s.plan->Hide(Site::only(s.walls[i]));
       return nullptr;
     },
     Where::AmongWalls},
    {"wall coloured in a view",
     [](Site& s, int i) -> Ref<Element> {
       s.plan->set_ProjColorOverrideByElement({s.walls[i]->get_Id()}, s.red);
       return nullptr;
     },
     Where::AmongWalls},
    {"wall shown again in a view",
     [](Site& s, int i) -> Ref<Element> {
       // First all walls are hidden in one call, then each is shown again by itself. The one call
       // counts in the total and is spread over the whole series.
       if (i == 0) s.plan->Hide(s.allWalls());
       s.plan->Unhide(Site::only(s.walls[i]));
       return nullptr;
     },
     Where::AmongWalls},
    {"hidden wall deleted",
     [](Site& s, int i) -> Ref<Element> {
       // The view already has all the walls in its list of hidden ones when the first is deleted,
       // so the cost of keeping that list right shows here.
       if (i == 0) s.plan->Hide(s.allWalls());
       s.document->Delete(s.walls[i]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"coloured wall deleted",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) {
         std::vector<ElementId> all;
         for (const auto& w : s.walls) all.push_back(w->get_Id());
         s.plan->set_ProjColorOverrideByElement(all, s.red);
       }
       s.document->Delete(s.walls[i]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"wall in a workset",
     [](Site& s, int i) -> Ref<Element> {
       eng::ADocument& model = s.document->native();
       // Gives the model its worksets and writes into each wall the one that getWorksetId() finds
       // for it, before the first wall is moved to a workset of its own.
       if (i == 0) {  // as when it is shared
         eng::addWorksets(model);
         model.elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
           model.edit(e)->workset = eng::getWorksetId(e).get_IntegerValue();
         });
       }
       const ElementId made = eng::addWorkset(model, Site::named("Set ", i));
       // Set() answers with false when it does not take the value. Turned into an exception, this
       // shows as a refusal and not as a fast change.
       if (!s.walls[i]->get_Parameter(ELEM_PARTITION_PARAM)->Set(made.get_IntegerValue()))
         throw std::runtime_error("the wall stays in its workset");
       return nullptr;
     },
     Where::AmongWalls},
    {"wall into one assembly",
     [](Site& s, int i) -> Ref<Element> {
       // The assembly starts with the first wall alone, and each later number adds one to it, so
       // it grows as the series goes on.
       if (i == 0) s.assembly = AssemblyInstance::Create(s.document, {s.walls[0]->get_Id()}, BuiltInCategory::OST_Walls);
       else s.assembly->AddMemberIds({s.walls[i]->get_Id()});
       return nullptr;
     },
     Where::AmongWalls},
    {"wall out of one assembly",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) {
         // This extra wall is in the assembly but not in walls, so a member is left even after the
         // last of the series has been taken out.
         std::vector<ElementId> all{s.newWall({0, -500, 0}, {9, -500, 0})->get_Id()};
         for (const auto& w : s.walls) all.push_back(w->get_Id());
         s.assembly = AssemblyInstance::Create(s.document, all, BuiltInCategory::OST_Walls);
       }
       s.assembly->RemoveMemberIds({s.walls[i]->get_Id()});
       return nullptr;
     },
     Where::AmongWalls},
    {"height of one ground",
     [](Site& s, int i) -> Ref<Element> {
       // Puts as many points as there are walls onto the ground at height 1. Each number then
       // gives the same x and y with height 2, so it meets a point that is already there. The
       // walls only supply the count.
       if (i == 0) {
         std::vector<XYZ> all;
         for (int k = 0; k < int(s.walls.size()); ++k) all.push_back(Site::placeOf(k) + XYZ(7, 7, 1));
         s.hills->AddPoints(all);
       }
       s.hills->AddPoints({Site::placeOf(i) + XYZ(7, 7, 2)});
       return nullptr;
     },
     Where::AmongWalls},
    {"record of a wall",
     [](Site& s, int i) -> Ref<Element> {
       s.walls[i]->SetEntity(s.record);
       return nullptr;
     },
     Where::AmongWalls},
    {"mark that all have",
     [](Site& s, int i) -> Ref<Element> {
       // One mark for all walls, so number i meets i others that have it, unlike the deed that
       // gives each its own mark.
       s.walls[i]->get_Parameter(ALL_MODEL_MARK)->Set("Same");
       return nullptr;
     },
     Where::AmongWalls},
    {"wall with its own type",
     [](Site& s, int i) -> Ref<Element> {
       s.walls[i]->set_WallType(as<WallType>(s.wallType->Duplicate(Site::named("Own ", i))));
       return nullptr;
     },
     Where::AmongWalls},
    {"wall out of one group",
     [](Site& s, int i) -> Ref<Element> {
       // All walls are in the group before the first one goes. They leave in the order in which
       // they were made.
       if (i == 0) s.create->NewGroup(s.allWalls());
       s.document->Delete(s.walls[i]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"last wall out of one group",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.create->NewGroup(s.allWalls());
       // Takes them from the end: number 0 is the last wall. A search from the front of a list
       // finds early members at once and late ones last, so the two directions can cost
       // differently.
       s.document->Delete(s.walls[s.walls.size() - 1 - std::size_t(i)]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"door into one group",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.create->NewGroup(s.allWalls());
       // The door is put 4 along a wall of 9, and that wall belongs to the group.
       s.newDoor(s.walls[i], Site::placeOf(i) + XYZ(4, 0, 0));
       return nullptr;
     },
     Where::AmongWalls},
    {"wall moved in one group",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.create->NewGroup(s.allWalls());
       ElementTransformUtils::MoveElement(s.document, s.walls[i]->get_Id(), {0.1, 0, 0});
       return nullptr;
     },
     Where::AmongWalls},

    {"line in a family",
     [](Site& s, int i) -> Ref<Element> {
       // This create is the family's and hides none of the Site's, which is reached through s.
       // Each line gets a sketch plane of its own.
       const auto create = s.family->get_FamilyCreate();
       return create->NewModelCurve(Site::lineAt(i), create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())));
     },
     Where::Family},
    {"reference plane in a family",
     [](Site& s, int i) -> Ref<Element> {
       return s.family->get_FamilyCreate()->NewReferencePlane(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0),
                                                              {0, 0, 1}, nullptr);
     },
     Where::Family},
    {"box in a family",
     [](Site& s, int i) -> Ref<Element> {
       return FamilyModel::box(s.family, true, Site::placeOf(i), Site::placeOf(i) + XYZ(2, 3, 0));
     },
     Where::Family},
    {"parameter of a family",
     [](Site& s, int i) -> Ref<Element> {
       s.manager->AddParameter(Site::named("Width ", i), PG_GEOMETRY, ParameterType::Length, false);
       // Null, since neither a parameter nor a type of a family is handed on as an element.
       return nullptr;
     },
     Where::Family},
    {"type of a family",
     [](Site& s, int i) -> Ref<Element> {
       s.manager->NewType(Site::named("Type ", i));
       return nullptr;
     },
     Where::Family},
};

struct Deed {
  const char* name;
  // Gets an element that make returned and its number. It may throw where an element cannot do
  // this; if the first one does, done stays 0 and main prints no line for it.
  void (*to)(Site&, const Ref<Element>&, int);
};
static const Deed deeds[] = {
    {"name", [](Site&, const Ref<Element>& e, int i) { e->set_Name(Site::named("New ", i)); }},
    {"mark", [](Site&, const Ref<Element>& e, int i) { e->get_Parameter(ALL_MODEL_MARK)->Set(Site::named("M", i)); }},
    {"move",
     [](Site&, const Ref<Element>& e, int) {
       // Takes the document from the element, so the same deed works in the project and in a
       // family.
       ElementTransformUtils::MoveElement(e->get_Document(), e->get_Id(), {0.5, 0, 0});
     }},
    {"copy",
     [](Site&, const Ref<Element>& e, int) {
       // The copies go 5000 along y, past the grid, which ends below 2000, so they do not land on
       // its originals.
       ElementTransformUtils::CopyElement(e->get_Document(), e->get_Id(), {0, 5000, 0});
     }},
    {"type", [](Site&, const Ref<Element>& e, int i) { e->get_ObjectType()->Duplicate(Site::named("Another ", i)); }},
    {"delete", [](Site&, const Ref<Element>& e, int) { e->get_Document()->Delete(e->get_Id()); }},
};

constexpr int kFew = 100, kMany = 10'000;
// Ten thousand things within 4000 ms leaves 0.4 ms for each; a slower series stops early and is
// judged by what it got done.
constexpr double kPatience = 4000;  // ms

struct Series {
  // Counts the calls that came back without an exception; number done is thus the one that was
  // refused or never begun.
  int done = 0;
  double each = 0;  // us
  std::string refused = {};
};

// Does it so many times in one transaction, or until patience is at its end.
static Series inOneGo(const Ref<Document>& document, int count, FunctionRef<void(int)> f) {
  // The clock covers start, calls and commit, so work that is put off until the commit is counted
  // too.
  Series s;
  const double took = once([&] {
    Transaction t(document, "Series");
    t.Start();
    const auto start = std::chrono::steady_clock::now();
    const auto isPatient = [&] {
      return std::chrono::steady_clock::now() - start < std::chrono::duration<double, std::milli>(kPatience);
    };
    try {
      // Patience is asked before each call and not during one, so a single long call can overrun
      // it.
      for (; s.done < count && isPatient(); ++s.done) f(s.done);
    } catch (const std::exception& e) { s.refused = e.what(); }
    // Is reached after an exception as well: what was done before the refusal is committed and
    // stays to be measured and undone.
    t.Commit();
  });
  // From ms to us: 250 ms for 10,000 things is 25 us each. The max keeps the division valid when
  // not one was done.
  s.each = took * 1000 / std::max(1, s.done);
  return s;
}

int main(int argc, char** argv) {
  const char* const part = argc > 1 ? argv[1] : "";
  // kNoise is added to both times before they are divided, so tiny ones do not fail by chance: 1
  // us against 10 gives 15 / 6 = 2.5, within the limit, while 1000 against 4000 still gives nearly
  // 4.
  constexpr double kLimit = 3, kNoise = 5;  // us: what memory that nobody has touched yet may cost
  std::printf("%-26s %-8s %10s %10s   us each, with the commit, in one transaction\n", "", "", "among 100", "10,000");
  for (const Kind& kind : kinds) {
    if (!std::strstr(kind.name, part)) continue;
    // Both lists run parallel to names: entry 0 is the making, and the deeds follow in their order
    // in the table.
    std::vector<Series> few, many;
    std::vector<const char*> names;
    for (const int count : {kFew, kMany}) {
      // A new model for each count, so nothing is left over from another kind or from the smaller
      // run.
      Site site;
      const Ref<Document> document = kind.where == Where::Family ? site.family : site.document;
      if (kind.where == Where::AmongWalls) site.addWalls(count);
      auto& results = count == kFew ? few : many;
      // Starts the names afresh for each count; otherwise the second pass would add the deeds once
      // more and the indices would no longer fit the results.
      names.assign(1, "make");
      std::vector<Ref<Element>> made(count);
      // The first time makes what is kept from then on: among a few that is most of it.
      const auto measure = [&](int number, FunctionRef<void(int)> f) {
        Series s = inOneGo(document, number, f);
        // Only the small series is repeated, after its first run is undone. The undo hangs on
        // done: where nothing was done it would take back something older.
        if (count == kFew && s.done) {
          document->native().undo();
          s = inOneGo(document, number, f);
        }
        results.push_back(s);
        return s.done;
      };
      // A repeated run overwrites made, so it ends up with the elements that are in the model and
      // not with those of the run that was undone.
      const int done = measure(count, [&](int i) { made[i] = kind.make(site, i); });
      // Empty when the first one was refused or when the kind gives no elements; either way there
      // is nothing to do deeds to.
      if (!made[0]) continue;
      for (const Deed& deed : deeds) {
        names.push_back(deed.name);
        // Goes up to done and not count, because the places after it in made are empty when the
        // making stopped early. The undo gives the next deed the elements as they were made.
        if (measure(done, [&](int i) { deed.to(site, made[i], i); })) document->native().undo();
      }
    }
    // A kind that fails even among a few counts as a failure of the program; a deed that is
    // refused at once is passed over below.
    if (few[0].done == 0) std::printf("%-26s NOT DONE: %s\n", kind.name, few[0].refused.c_str()), ++beyond;
    for (std::size_t i = 0; i < names.size(); ++i) {
      if (few[i].done == 0) continue;
      const double growth = (many[i].each + kNoise) / (few[i].each + kNoise);
      std::printf("%-26s %-8s %10.1f %10.1f   ratio %6.2f%s", kind.name, names[i], few[i].each, many[i].each, growth,
                  growth > kLimit ? "   BEYOND" : "");
      // No refusal and yet fewer than ten thousand. This appears for a deed too when the making
      // was cut short, since a deed cannot go further than the elements there are.
      if (many[i].done < kMany && many[i].refused.empty()) std::printf("   stopped after %d", many[i].done);
      // At most 60 characters of the message, to keep the line readable.
      if (!many[i].refused.empty()) std::printf("   refused after %d: %.60s", many[i].done, many[i].refused.c_str());
      std::printf("\n");
      beyond += growth > kLimit;
    }
    std::fflush(stdout);
  }
  return beyond > 0;
}
