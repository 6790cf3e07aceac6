// Shapes follow from what stands beside them: whoever listens hears of those, too, and of no others.
#include "engine/documentFile/DocumentFile.h"
#include "engine/rooms/RoomElem.h"
#include "interface/Creation/Application.h"
#include "interface/DB/application/AddInId.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

using Ids = std::vector<ElementId>;

// An updater that writes down what it is told. Added, modified and deleted ids end up in one list
// with duplicates kept, so a test can see that an element was named twice but not in which role.
// Nothing is reset here; tests clear heard and calls between steps.
struct Hearing final : IUpdater {
  const Ref<UpdaterId> id;
  int calls = 0;
  Ids heard;
  // Each object draws a new Guid, so many of them can be registered side by side under the same
  // add-in.
  explicit Hearing(const Ref<AddInId>& addIn) : id(New<UpdaterId>(addIn, Guid::NewGuid())) {}
  void Execute(const Ref<UpdaterData>& data) override {
    ++calls;
    for (const Ids& ids : {data->GetAddedElementIds(), data->GetModifiedElementIds(), data->GetDeletedElementIds()})
      heard.insert(heard.end(), ids.begin(), ids.end());
  }
  Ref<UpdaterId> GetUpdaterId() override { return id; }
  ChangePriority GetChangePriority() override { return ChangePriority::InteriorWalls; }
  String GetUpdaterName() override { return "Hearing"; }
  String GetAdditionalInformation() override { return ""; }
};

struct FollowingShapes : TestModel {
  const Ref<AddInId> addIn = New<AddInId>(Guid::NewGuid());
  // Registers first, because the triggers refer to the updater by its id. Every change gets a
  // trigger of its own with the same filter, so one commit may match several triggers of one
  // updater.
  Ref<Hearing> watching(const Ref<ElementFilter>& filter, const std::vector<Ref<ChangeType>>& changes) {
    const auto made = New<Hearing>(addIn);
    UpdaterRegistry::RegisterUpdater(made);
    for (const auto& change : changes) UpdaterRegistry::AddTrigger(made->id, filter, change);
    return made;
  }
  static bool has(const Ids& ids, ElementId id) { return std::find(ids.begin(), ids.end(), id) != ids.end(); }
};

// Two rooms beside each other on each storey, and the wall between them.
struct Tower : FollowingShapes {
  // Many storeys, so that a change on one of them has plenty of others it must not reach.
  static constexpr int kStoreys = 200;
  std::vector<Ref<Level>> levels;
  std::vector<ElementId> between, outer, rooms;  // of each storey; two rooms
  void SetUp() override {
    changed([&] {
      for (int i = 0; i < kStoreys; ++i) {
        // Storeys are 10 apart and the walls 9 high, so walls of one storey end below the next.
        const double z = 10 * i;
        // The lowest storey uses the level the model already has; the others get new ones.
        levels.push_back(i ? document->get_Create()->NewLevel(z) : level);
        const auto wall = [&](const XYZ& from, const XYZ& to) {
          return document->get_Create()
              ->NewWall(Line::get_Bound(from + XYZ(0, 0, z), to + XYZ(0, 0, z)), wallType, levels.back(), 9, 0, false,
                        false)
              ->get_Id();
        };
        // The four outer walls enclose 40 by 20, and the wall at x = 20 halves that. Of the outer
        // walls only this one is remembered: the dividing wall meets it at (20, 0), so its shape
        // depends on that wall.
        outer.push_back(wall({0, 0, 0}, {40, 0, 0}));
        wall({40, 0, 0}, {40, 20, 0}), wall({40, 20, 0}, {0, 20, 0}), wall({0, 20, 0}, {0, 0, 0});
        between.push_back(wall({20, 0, 0}, {20, 20, 0}));
        // The left room comes first, at x = 10, then the right one at x = 30. Storey i therefore
        // owns rooms[2 * i] and rooms[2 * i + 1], which the tests rely on.
        for (const double x : {10, 30})
          rooms.push_back(document->get_Create()->NewRoom(levels.back(), UV(x, 10))->get_Id());
      }
    });
    // As it is when somebody has just opened it: nobody has asked for a shape yet.
    eng::ADocument& again = host.newDocument();
    // Writes the model to an image and opens that in a new document, so shapes worked out while
    // building are not at hand. Element ids stay valid across this, but the objects in levels
    // still belong to the first document; only their ids are used from here on.
    eng::DocumentFile::openImage(again, eng::DocumentFile::image(document->native()));
    again.enter(77);
    document = Document::of(again);
  }
  // Gives -1 both for an id that is no longer found and for an element on none of the storeys,
  // such as a level or a type.
  int storeyOf(ElementId id) {
    const eng::Element* e = document->native().find(id);
    for (int i = 0; e && i < kStoreys; ++i)
      if (levels[std::size_t(i)]->get_Id() == e->levelId) return i;
    return -1;
  }
};

TEST_F(Tower, ListenersHearOfWhatStandsBesideAChange) {
  const Ids anyRoom{rooms.begin(), rooms.end()};
  const auto updater = watching(New<ElementCategoryFilter>(BuiltInCategory::OST_Rooms),
                                {Element::GetChangeTypeGeometry()});
  // Gathers what the event reports as added or modified. Deleted ids are left out, so the checks
  // look for the neighbours and not for the wall that went.
  Ids told;
  application->add_DocumentChanged([&](auto&, const Ref<Events::DocumentChangedEventArgs>& args) {
    for (const Ids& ids : {args->GetAddedElementIds(), args->GetModifiedElementIds()})
      told.insert(told.end(), ids.begin(), ids.end());
  });
  // A storey well inside the tower, with neighbours above and below. Its rooms are rooms[274] and
  // rooms[275].
  const int storey = 137;
  const ElementId wall = between[storey], beside = outer[storey], left = rooms[2 * storey],
                  right = rooms[2 * storey + 1];
  // Judges one step and then empties both lists, so that the next step is judged by its own
  // messages. Undo and redo pass false, and then only the document's event is checked.
  const auto check = [&](const char* what, bool byUpdater) {
    for (const ElementId id : {beside, left, right}) EXPECT_TRUE(has(told, id)) << what;
    // Elements without a storey may be reported as well, but one on storey 136 or 138 would mean
    // that the change spread too far.
    for (const ElementId id : told) EXPECT_TRUE(storeyOf(id) == storey || storeyOf(id) < 0) << what << storeyOf(id);
    if (byUpdater) {
      EXPECT_TRUE(has(updater->heard, left) && has(updater->heard, right)) << what;
      // With both rooms found above, a size of two also rules out duplicates and rooms of other
      // storeys.
      EXPECT_EQ(updater->heard.size(), 2u) << what;
    }
    told.clear(), updater->heard.clear();
  };
  const auto wallNow = [&] { return as<Wall>(document->get_Element(wall)); };
  // The thicker type is made in a commit of its own, and what that reports is thrown away below.
  // The first check then covers only the wall's switch to it.
  const ElementId thick = changed([&] {
    const auto made = as<WallType>(wallNow()->get_WallType()->Duplicate("Thick"));
    document->native().edit(static_cast<const eng::WallType&>(made->native()))->layers = {{3, {}}};
    return made->get_Id();
  });
  told.clear(), updater->heard.clear();
  changed([&] { wallNow()->set_WallType(as<WallType>(document->get_Element(thick))); });
  check("another type", true);
  changed([&] { document->Delete(wall); });
  check("it goes", true);
  document->native().undo();
  check("it comes back", false);
  document->native().redo();
  check("and goes again", false);
  // Brings the wall back once more, so the last step starts from the complete tower.
  document->native().undo();
  told.clear();
  // The new level lies at 500, the same height as storey 50 (10 * 50), and still no element of
  // that storey may be reported.
  changed([&] { document->get_Create()->NewLevel(500); });
  for (const ElementId id : told) EXPECT_EQ(storeyOf(id), -1) << "nobody follows from an empty level";
  EXPECT_TRUE(updater->heard.empty());
}

// The wall stays as it is, and the rooms beside it become one.
TEST_F(Tower, UpdatersHearOfRoomsWhoseWallBoundsThemNoMore) {
  const auto updater = watching(New<ElementCategoryFilter>(BuiltInCategory::OST_Rooms),
                                {Element::GetChangeTypeGeometry()});
  // An unrelated commit ahead of the first change that matters, far above the top storey at 1990.
  // Whatever it makes the updater hear is cleared before the first check.
  changed([&] { document->get_Create()->NewLevel(5000); });
  const int storey = 137;
  const auto wall = document->get_Element(between[storey]);
  const auto check = [&](const char* what) {
    // One of the two rooms is enough, since the space they share may be reported through either.
    // More than two ids would mean a duplicate or a room that has nothing to do with the wall.
    EXPECT_TRUE(has(updater->heard, rooms[2 * storey]) || has(updater->heard, rooms[2 * storey + 1])) << what;
    EXPECT_LE(updater->heard.size(), 2u) << what;
    updater->heard.clear();
  };
  updater->heard.clear();
  changed([&] { wall->get_Parameter(BuiltInParameter::WALL_ATTR_ROOM_BOUNDING)->Set(0); });
  check("it bounds no rooms");
  changed([&] { wall->get_Parameter(BuiltInParameter::WALL_ATTR_ROOM_BOUNDING)->Set(1); });
  check("it does so again");
  changed([&] {
    // Demolishing the wall in the very phase it was created in is another way to stop it from
    // bounding rooms, without touching the room bounding parameter. The result of Set is checked
    // so that a refused value shows up here and not as a missing message.
    const auto phase = wall->get_Parameter(BuiltInParameter::PHASE_CREATED)->AsElementId();
    EXPECT_TRUE(wall->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(phase));
  });
  check("it is demolished");
}

// A list of volumes that is renewed where changes are told: a roof follows its lines, a wall its windows, glass its
// grid.
TEST_F(FollowingShapes, ListsAreKeptByWhatIsToldOfChanges) {
  // The level and the types looked up by name below have to exist in this project.
  document = application->NewProjectDocument("Default");
  const auto create = document->get_Create();
  // Gives the first element of the class with that name, or the first of all for an empty name. It
  // throws when there is none, so a missing type ends the test with its name instead of passing on
  // null.
  const auto named = [&](auto type, const char* name) {  // empty: any of them
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass(type))
      if (!*name || e->get_Name() == String(name)) return e;
    throw std::logic_error(name);
  };
  // Adds up the solids found directly among the nodes of the geometry. An element without geometry
  // counts as 0, so the list can hold any element.
  const auto volumeOf = [&](const Ref<Element>& e) {
    double sum = 0;
    if (const eng::geo::RepPtr rep = e->native().getGeometry())
      for (const eng::geo::Node& node : rep->nodes)
        if (const auto* solid = std::get_if<eng::geo::SolidPtr>(&node.shape)) sum += (**solid).mass().volume;
    return sum;
  };
  std::map<ElementId, double> list;
  // Ids whose element is gone are skipped. Their old entry stays in the list, and check() passes
  // over it for the same reason.
  const auto renew = [&](const Ids& ids) {
    for (const ElementId id : ids)
      if (const auto e = document->get_Element(id)) list[id] = volumeOf(e);
  };
  // The list is filled from this event alone. An element whose shape changes without being
  // reported keeps its old volume there, and that is what check() finds.
  application->add_DocumentChanged([&](auto&, const Ref<Events::DocumentChangedEventArgs>& args) {
    renew(args->GetAddedElementIds()), renew(args->GetModifiedElementIds());
  });
  const auto check = [&](const char* what) {
    // Works out each volume anew and compares it with the remembered one. Elements that were never
    // reported are not in the list and so are not looked at.
    for (const auto& [id, volume] : list)
      if (const auto e = document->get_Element(id)) {
        EXPECT_NEAR(volume, volumeOf(e), 1e-6) << what << ": " << e->native().getRuntimeClass().name;
      }
  };
  // Handed to NewFootPrintRoof, which puts the roof's lines in it; the slope is later set on the
  // first of them.
  const auto lines = New<ModelCurveArray>();
  const Ref<Level> ground = as<Level>(named(typeOf<Level>(), "Level 1"));
  const auto [roof, window, glass] = changed([&] {
    const auto wall = create->NewWall(Line::get_Bound({0, 40, 0}, {20, 40, 0}), ground, false);
    const auto front = create->NewWall(Line::get_Bound({0, 60, 0}, {20, 60, 0}),
                                       as<WallType>(named(typeOf<WallType>(), "Shop front")), ground, 10, 0, false,
                                       false);
    return std::tuple(
        create->NewFootPrintRoof(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}}), ground,
                                 as<RoofType>(named(typeOf<RoofType>(), "")), lines),
        create->NewFamilyInstance({9, 40, 3}, as<FamilySymbol>(named(typeOf<FamilySymbol>(), "36 x 48 in")), wall,
                                  Structure::StructuralType::NonStructural),
        front);
  });
  check("drawn");
  changed([&] { roof->set_DefinesSlope(lines->get_Item(0), true); });
  check("a slope");
  // The edit is made to the window, but the hole in its wall grows with it, so the wall has to be
  // reported too.
  changed([&] { window->set_Symbol(as<FamilySymbol>(named(typeOf<FamilySymbol>(), "60 x 48 in"))); });
  check("a wider window");
  // Only the grid line is moved; the panes on either side of it take new sizes without being
  // edited themselves.
  changed([&] { as<CurtainGridLine>(named(typeOf<CurtainGridLine>(), ""))->Move({1, 0, 1}); });
  check("other panes");
  // The wall runs along y = 90 through a floor that reaches from 80 to 99, so the two overlap and
  // the cut has something to remove.
  const auto [wall, floor] = changed([&] {
    return std::pair(
        create->NewWall(Line::get_Bound({0, 90, 0}, {20, 90, 0}), ground, false),
        create->NewFloor(loopOf({{0, 80, 0}, {20, 80, 0}, {20, 99, 0}, {0, 99, 0}}), nullptr, ground, false));
  });
  changed([&] { SolidSolidCutUtils::AddCutBetweenSolids(document, wall, floor); });
  check("a wall is cut");
  const auto type = as<FamilySymbol>(named(typeOf<FamilySymbol>(), "18 x 20 in"));
  const auto chair = changed([&] {
    return create->NewFamilyInstance({50, 0, 0}, type, ground, Structure::StructuralType::NonStructural);
  });
  // Registered after the chair was placed, so what it hears starts with the change of depth below.
  const auto updater = watching(New<ElementClassFilter>(typeOf<FamilyInstance>()), {Element::GetChangeTypeGeometry()});
  // The parameter belongs to the type, and the chair changes shape only because it uses that type.
  changed([&] { type->get_Parameter("Depth")->Set(2.0); });
  check("deeper chairs");
  // The window is a FamilyInstance too, but of another type, so the filter lets it through and
  // still it must not be heard. Comparing whole lists also shows that the chair was named just
  // once.
  EXPECT_EQ(updater->heard, Ids{chair->get_Id()});
  while (document->native().undo()) check("undone");
}

// Registered in a project without any such element, with an unrelated commit before the first one comes.
TEST_F(FollowingShapes, UpdatersOfAnyKindWaitForTheFirstElement) {
  const auto addition = Element::GetChangeTypeElementAddition(), any = Element::GetChangeTypeAny(),
             geometry = Element::GetChangeTypeGeometry(),
             height = Element::GetChangeTypeParameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM);
  // This helper and the next two return the base type, so that different filters fit into the same
  // table and can be combined.
  const auto ofClass = [](auto type) -> Ref<ElementFilter> { return New<ElementClassFilter>(type); };
  const auto ofCategory = [](BuiltInCategory c) -> Ref<ElementFilter> { return New<ElementCategoryFilter>(c); };
  const auto both = [](const Ref<ElementFilter>& a, const Ref<ElementFilter>& b) -> Ref<ElementFilter> {
    return New<LogicalOrFilter>(a, b);
  };
  const auto walls = ofClass(typeOf<Wall>()), doors = ofCategory(BuiltInCategory::OST_Doors);
  // Each filter has to match at least one element made further down, since every updater is
  // expected to be called. The text beside it tells which one failed.
  const std::pair<const char*, Ref<ElementFilter>> filters[] = {
      {"walls by class", walls},
      {"walls by category", ofCategory(BuiltInCategory::OST_Walls)},
      {"walls or doors", both(walls, doors)},
      {"all but doors", New<ElementCategoryFilter>(BuiltInCategory::OST_Doors, true)},
      {"walls that bear", New<LogicalAndFilter>(walls, ofCategory(BuiltInCategory::OST_Walls))},
      {"doors", doors},
      {"instances", ofClass(typeOf<FamilyInstance>())},
      {"floors", ofClass(typeOf<Floor>())},
      {"groups", ofClass(typeOf<Group>())},
      {"shafts", ofCategory(BuiltInCategory::OST_ShaftOpening)},
      {"rooms", ofCategory(BuiltInCategory::OST_Rooms)},
      {"walls and floors",
       New<ElementMulticlassFilter>(std::vector<Vantrel::Tarsil::Type>{typeOf<Wall>(), typeOf<Floor>()})},
      {"doors and rooms", New<ElementMulticategoryFilter>(
                              std::vector<BuiltInCategory>{BuiltInCategory::OST_Doors, BuiltInCategory::OST_Rooms})},
      {"doors of one type", New<FamilyInstanceFilter>(document, doorType->get_Id())},
      {"no structure", New<ElementStructuralTypeFilter>(Structure::StructuralType::NonStructural)},
      {"what follows a line", New<ElementIsCurveDrivenFilter>()},
      {"what lies here", New<BoundingBoxIntersectsFilter>(New<Outline>(XYZ(0, 0, 0), XYZ(20, 20, 5)))},
      {"high walls", New<ElementParameterFilter>(ParameterFilterRuleFactory::CreateGreaterRule(
                         BuiltInParameter::WALL_USER_HEIGHT_PARAM, 1.0, 1e-6))},
      {"a storey", New<ElementLevelFilter>(level->get_Id())},
      {"all but a type", New<ExclusionFilter>(Ids{doorType->get_Id()})},
      {"no types", New<ElementIsElementTypeFilter>(true)},
      {"the main model", New<ElementDesignOptionFilter>(ElementId())},
  };
  // Filled in step with filters, so that index i means the same filter in all three.
  std::vector<Ref<Hearing>> coming, changing;
  for (const auto& [name, filter] : filters) {
    coming.push_back(watching(filter, {addition}));
    // Three triggers on one updater, of which the first covers the other two. A commit that
    // matches more than one of them must still lead to a single call.
    changing.push_back(watching(filter, {any, geometry, height}));
  }
  // Two commits without a wall, door or room, to show that the updaters still answer when the
  // first matching element arrives later.
  changed([&] { document->get_Create()->NewLevel(500); });
  changed([&] { document->get_Create()->NewLevel(600); });
  // Wide filters such as "all but doors" can match the new levels themselves, so the counts start
  // again from zero.
  for (const auto& u : coming) u->calls = 0;
  std::vector<Ref<Element>> made;
  // Everything is made in one commit, so an updater is called once however many of the new
  // elements its filter matches.
  changed([&] {
    const auto create = document->get_Create();
    const auto wall = newWall(20);
    made = {wall, newDoor(wall, {5, 0, 0})};
    made.push_back(create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}}), false));
    made.push_back(
        create->NewOpening(level, create->NewLevel(20), loopOf({{5, 5, 0}, {8, 5, 0}, {8, 8, 0}, {5, 8, 0}})));
    // Three more walls close the square that the first one began, because the room placed at (10,
    // 10) needs bounds around it.
    newWall({20, 0, 0}, {20, 20, 0}), newWall({20, 20, 0}, {0, 20, 0}), newWall({0, 20, 0}, {0, 0, 0});
    made.push_back(create->NewRoom(level, UV(10, 10)));
    const auto members = New<ElementSet>();
    // This wall stands apart at y = 60, so that grouping it leaves the walls of the room alone.
    members->Insert(newWall({0, 60, 0}, {9, 60, 0}));
    made.push_back(create->NewGroup(members));
  });
  for (std::size_t i = 0; i < coming.size(); ++i) EXPECT_EQ(coming[i]->calls, 1) << filters[i].first;
  // Making the elements can set off these triggers as well, so only calls from the next commit are
  // to count.
  for (const auto& u : changing) u->calls = 0;
  changed([&] {
    // Pinning sets a flag and leaves shape and height alone, so it is the trigger for any change
    // that has to answer. All elements are pinned in one commit, hence the single call expected of
    // each updater.
    for (const auto& e : made) document->native().edit(e->native())->pinned = true;
  });
  for (std::size_t i = 0; i < changing.size(); ++i) EXPECT_EQ(changing[i]->calls, 1) << filters[i].first;
}
