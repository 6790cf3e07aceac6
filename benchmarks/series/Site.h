// Where things are made by the thousand, and what is made: a table for each subject, in the files beside this one.
#pragma once
#include "engine/phases/ProjectPhase.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/forms/Form.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/materials/PropertySetLibrary.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/storage/Entity.h"
#include "interface/DB/storage/Schema.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using enum BuiltInParameter;

// Builds a project with one of each thing that the rows below act on, and gives rows the helpers
// to lay out what they make. A row is a Kind, whose function takes the Site and an index and makes
// or changes one thing. Fields are initialised from top to bottom, so one that uses create,
// document, family or phase must stay below it. Rows pass things from one call to the next through
// one, several, walls and shared. The empty TestBody lets a Site be made as a plain object.
struct Site : FamilyModel {
  void TestBody() override {}
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Materials> materials = document->get_Settings()->get_Materials();
  const Ref<View> view = first<View>();
  // It lies at y = -100, clear of the places that start at y = 0. A door at i * 10 + 9 still fits
  // for i = 19'999, at 199'999.
  const Ref<Wall> longWall = changed([&] { return newWall({0, -100, 0}, {200'000, -100, 0}); });
  const Ref<ViewPlan> plan = changed([&] { return create->NewViewPlan("All", level, ViewPlanType::FloorPlan); });
  const Ref<ViewPlan> areas = changed([&] { return create->NewAreaViewPlan("Areas", level, AreaElemType::GrossArea); });
  const Ref<ViewSheet> sheet = changed([&] { return create->NewViewSheet(nullptr); });
  const Ref<SketchPlane> ground = changed([&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())); });
  const Ref<Group> group = changed([&] { return create->NewGroup(only(newWall({0, -200, 0}, {9, -200, 0}))); });
  const Ref<Grid> grid = changed([&] { return create->NewGrid(Line::get_Bound({0, -300, 0}, {9, -300, 0})); });
  // The symbol comes back through the last argument, hence the local variable.
  const Ref<FamilySymbol> chair = changed([&] {
    Ref<FamilySymbol> symbol;
    document->LoadFamilySymbol("Chair", "18 x 20 in", symbol);
    return symbol;
  });
  const Ref<Document> family = newFamily("Shelf"), conceptual = newFamily("Block", BuiltInCategory::OST_Mass);
  const Ref<FamilyManager> manager = family->get_FamilyManager();

  // A hundred to a row, 20 apart both ways: i = 250 gives column 50 of row 2, which is (1000, 40,
  // 0). i / 100 must stay a division of integers, or the rows would slant.
  static XYZ placeOf(int i) { return {i % 100 * 20.0, i / 100 * 20.0, 0}; }
  static Ref<ElementSet> only(const Ref<Element>& e) {
    const auto set = New<ElementSet>();
    set->Insert(e);
    return set;
  }
  static Ref<Line> lineAt(int i) { return Line::get_Bound(placeOf(i), placeOf(i) + XYZ(9, 0, 0)); }
  static Ref<CurveArray> squareAt(int i) { return square(placeOf(i), 9); }
  // The corners go round in order, and % 4 leads the last side from corner 3 back to corner 0, so
  // the loop is closed.
  static Ref<CurveArray> square(const XYZ& at, double side) {
    const XYZ corners[] = {{0, 0, 0}, {side, 0, 0}, {side, side, 0}, {0, side, 0}};
    const auto curves = New<CurveArray>();
    for (int k = 0; k < 4; ++k) curves->Append(Line::get_Bound(at + corners[k], at + corners[(k + 1) % 4]));
    return curves;
  }
  static String named(const char* what, int i) { return String(what + std::to_string(i)); }
  Ref<Element> of(ElementId id) const { return document->get_Element(id); }
  template<class E> ElementId onlyId() const { return document->native().only<E>()->id(); }

  // What a row makes first, and then does something to again and again.
  Ref<Element> one;
  // Shared by rows that keep different things in it, so each fills it anew when its i is 0.
  std::vector<Ref<Element>> several;
  int count = 0;  // so many times

  // The first curtain type found, or null if the project has none.
  const Ref<WallType> curtain = [&] {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Curtain) return type;
    return Ref<WallType>();
  }();
  // The square runs from -50 to 2050 both ways, so it encloses what lineAt gives for i up to
  // 10'299.
  void fence() {
    const Ref<CurveArray> sides = square({-50, -50, 0}, 2100);
    for (const Ref<Curve>& c : *sides) create->NewWall(c, level, false);
  }

  Ref<FamilySymbol> newMass() {  // loaded, and not placed yet
    const auto drawn = newFamily("Mass", BuiltInCategory::OST_Mass);
    // The box has to be drawn before the family is loaded, as it is the loaded family that gives
    // the symbol.
    in(drawn, [&] { box(drawn, true, {0, 0, 0}, {9, 9, 0}, {0, 0, 1}, 20); });
    return *drawn->LoadFamily(document)->get_Symbols()->begin();
  }
  Ref<Form> newForm(const XYZ& at) const {  // in the conceptual family
    const auto draws = conceptual->get_FamilyCreate();
    const auto plane = draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), at));
    // The square starts at the same point as the plane goes through, so its curves lie in that
    // plane. The form takes references, which is why each curve is made a model curve first.
    const Ref<CurveArray> sides = square(at, 9);
    const auto picks = New<ReferenceArray>();
    for (const Ref<Curve>& c : *sides)
      picks->Append(draws->NewModelCurve(c, plane)->get_GeometryCurve()->get_Reference());
    return draws->NewExtrusionForm(true, picks, {0, 0, 5});
  }
  Ref<Definitions> shared;
  void openSharedParameters(int count) {  // of a new file
    const std::string path = folder + "shared.txt";
    // The stream is a temporary: it creates or empties the file and closes it within this
    // statement, before the application gets the path.
    std::ofstream(path) << "";
    application->set_SharedParametersFilename(path);
    shared = application->OpenSharedParameterFile()->get_Groups()->Create("All")->get_Definitions();
    for (int i = 0; i < count; ++i) shared->Create(named("Maker ", i), ParameterType::Text);
  }

  // So many that nothing has been done to.
  std::vector<Ref<Wall>> walls;
  // walls[i] lies on lineAt(i), and rows count on that. A second call would start again at
  // lineAt(0), on top of the first walls.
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
  // One text field, and no value set for it.
  const Ref<ExtensibleStorage::Entity> record = [] {
    const auto b = New<ExtensibleStorage::SchemaBuilder>(Guid("51c5f0f8-4f0e-4a4b-9ad0-0d5b1ac1e5a3"));
    b->SetSchemaName("Notes")->AddSimpleField("Note", typeOf<String>());
    return New<ExtensibleStorage::Entity>(b->Finish());
  }();
  const Ref<Phase> phase = wrap<Phase>(
      document->native().find(eng::AllProjectPhases::getLastPhaseId(document->native())));
  const Ref<Mechanical::Zone> zone = changed([&] { return create->NewZone(level, phase); });
  const Ref<PropertySetLibrary> library = changed([&] { return PropertySetLibrary::Create(document); });
  const Ref<Floor> slab = changed([&] { return create->NewFloor(square({-10'000, -10'000, 0}, 9'000), false); });
  // The editor is enabled once here, so that rows can draw points on the floor straight away.
  const Ref<Floor> folded = changed([&] {
    const auto made = create->NewFloor(square({-30'000, -30'000, 0}, 9'000), false);
    made->get_SlabShapeEditor()->Enable();
    return made;
  });
  const Ref<TopographySurface> hills = changed([&] {
    return create->NewTopographySurface({{0, 0, 0}, {9'000, 0, 0}, {0, 9'000, 0}});
  });
};

// Rows that index s.walls say AmongWalls, and need at least i + 1 walls there.
enum class Where { Project, AmongWalls, Family, Concept };
// make is a plain function pointer, so its lambda can capture nothing, and what must last between
// calls is kept in the Site or in a static.
struct Kind {
  const char* name;
  Ref<Element> (*make)(Site&, int);  // the n-th; null: only something has been done that is no element
  Where where = Where::Project;
};
struct Kinds {
  static const std::vector<Kind> building, rooms, drawings, groups, contents, families;
};
