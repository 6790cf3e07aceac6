// Who is on a storey: the lists of its views, their pictures and their files say the same, and so do its rooms.
#include "engine/drawing/draw.h"
#include "engine/footings/ContFooting.h"
#include "engine/ifcexchange/guid.h"
#include "engine/slabs/Floor.h"
#include "engine/views/takeScene.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/VWall.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElementTag.h"
#include "interface/DB/solids/Face.h"
#include "interface/testing/frameModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::Room, Structure::StructuralType;

namespace {

using Ids = std::set<ElementId>;

// Puts one question in three ways: listed asks the collector, drawn the picture, written the IFC
// file. Each answers with a subset of all, so what is not entered there, such as rooms or levels,
// cannot disturb a comparison. A test either calls build and then expectHere, or makes its own
// elements and enters them in all itself.
struct WhoIsHere : FrameModel {
  const Ref<Creation::Document> create = document->get_Create();
  eng::ADocument& model = document->native();
  struct Storey {
    Ref<Level> level;
    double top;
    std::vector<Ref<Room>> rooms;
    std::vector<Ref<FamilyInstance>> desks;
    Ids walls, doors, columns, posts;  // posts carry the next storey
    // What a floor plan and the section box of a storey are expected to show: all that stands,
    // with the desks and doors.
    Ids inPlan() const {
      Ids all = standing();
      for (const auto& desk : desks) all.insert(desk->get_Id());
      all.insert(doors.begin(), doors.end());
      return all;
    }
    // The ceiling plan is expected to show just these. Desks, 2.5 high, and doors end too low for
    // it and are added by inPlan alone.
    Ids standing() const {  // up to the next level
      Ids all = walls;
      all.insert(columns.begin(), columns.end());
      all.insert(posts.begin(), posts.end());
      return all;
    }
  };
  std::vector<Storey> storeys;
  Ref<Level> roof;
  Ids all;  // of whom the questions are

  // Fills storeys, roof and all, and is called once, before expectHere with the same flag. Four
  // levels give three storeys; the last level is only the roof.
  void build(bool withFloors) {
    const auto pillar = newMember("Pillar", BuiltInCategory::OST_Columns, {0, 0, 1});
    const auto deskFamily = newFamily("Desk");
    in(deskFamily, [&] {
      box(deskFamily, true, {-1, -1, 0}, {1, 1, 0}, {0, 0, 1}, 2.5);
      deskFamily->get_FamilyManager()->NewType("A");
    });
    const auto deskType = type(changed([&] { return deskFamily->LoadFamily(document); }), "A");
    changed([&] {
      // The storeys are 9, 10 and 12.5 high, so an answer that reckons with one fixed height does
      // not suit them all.
      const double heights[]{0, 9, 19, 31.5};
      std::vector<Ref<Level>> levels{level};
      for (const double height : std::span(heights).subspan(1)) levels.push_back(create->NewLevel(height));
      roof = levels.back();
      for (std::size_t i = 0; i < levels.size(); ++i) {
        const double z = heights[i];
        // The roof level gets its floor too, so with floors the uppermost storey is covered like
        // the others.
        if (withFloors)
          create->NewFloor(loopOf({{0, 0, z}, {24, 0, z}, {24, 12, z}, {0, 12, z}}), first<FloorType>(), levels[i],
                           false);
      }
      for (std::size_t i = 0; i < 3; ++i)
        storeys.push_back(furnish(levels[i], heights[i], heights[i + 1], pillar, deskType));
    });
    // The set from inPlan is a temporary, so merge may take its nodes; the storeys keep their own
    // sets.
    for (const Storey& s : storeys) all.merge(s.inPlan());
  }
  // Makes one storey of 24 by 12 and must run inside a change, as build does it. A wall at x 12
  // parts it into two rooms with one desk each.
  Storey furnish(const Ref<Level>& on, double z, double top, const Ref<FamilySymbol>& pillar,
                 const Ref<FamilySymbol>& deskType) {
    // The values follow the order of the fields: level, top, then six empty containers. A new
    // field in the middle shifts them.
    Storey s{on, top, {}, {}, {}, {}, {}, {}};
    Ref<Wall> front;
    const XYZ corners[]{{0, 0, z}, {24, 0, z}, {24, 12, z}, {0, 12, z}};
    const auto addWall = [&](const XYZ& from, const XYZ& to) {
      const auto wall = create->NewWall(Line::get_Bound(from, to), wallType, on, top - z, 0, false, false);
      s.walls.insert(wall->get_Id());
      return wall;
    };
    // The remainder closes the ring: the fourth wall runs from corner 3 back to corner 0. The
    // first, along y 0, is kept to carry the door at x 6.
    for (std::size_t i = 0; i < 4; ++i) {
      const auto wall = addWall(corners[i], corners[(i + 1) % 4]);
      if (i == 0) front = wall;
    }
    addWall({12, 0, z}, {12, 12, z});
    s.doors = {create->NewFamilyInstance({6, 0, z}, doorType, front, on, StructuralType::NonStructural)->get_Id()};
    s.posts = {create->NewFamilyInstance({9, 9, z}, columnType, on, StructuralType::Column)->get_Id()};
    s.columns = {create->NewFamilyInstance({15, 9, z}, pillar, on, StructuralType::NonStructural)->get_Id()};
    // Desk and room are added in step, at x 4 and x 20, one pair on either side of the partition.
    // So desk i stands in room i, which expectRooms relies on.
    for (const double x : {4.0, 20.0}) {
      s.desks.push_back(create->NewFamilyInstance({x, 4, z}, deskType, on, StructuralType::NonStructural));
      s.rooms.push_back(create->NewRoom(on, UV(x, 8)));
    }
    return s;
  }

  Ids listed(const Ref<View>& view) {
    Ids found;
    for (const ElementId id : New<FilteredElementCollector>(document, view->get_Id())->ToElementIds())
      if (all.contains(id)) found.insert(id);
    return found;
  }
  // Adds up the lengths of all lines in the picture. The ends hold one entry more than there are
  // paths; i + 1 is compared, since size() - 1 would wrap round when there are none.
  double inkOf(const Ref<View>& view) {
    const eng::Drawing drawing = eng::draw(eng::takeScene(model.at<eng::DBView>(view->get_Id())));
    double length = 0;
    for (std::size_t i = 0; i + 1 < drawing.ends.size(); ++i) {
      const auto path = drawing.path(int(i));
      for (std::size_t k = 1; k < path.size(); ++k) length += eng::geo::length(path[k] - path[k - 1]);
    }
    return length;
  }
  // Hides one element after the other, measures the ink again and shows the element once more, so
  // the view ends as it began. Each element costs two changes and a new picture.
  Ids drawn(const Ref<View>& view) {  // what the picture loses when they are hidden
    Ids found;
    const auto hide = [&](ElementId id, bool hidden) {
      changed([&] { model.edit(model.at<eng::DBView>(view->get_Id()))->hide(id, hidden); });
    };
    const double whole = inkOf(view);
    for (const ElementId id : all) {
      hide(id, true);
      // The difference may go either way: hiding an element takes its own lines away but can bring
      // out those behind it. The tolerance swallows rounding in the sums.
      if (std::abs(inkOf(view) - whole) > 1e-6) found.insert(id);
      hide(id, false);
    }
    return found;
  }
  // Exports with the view as filter and looks for each element by its IFC guid. Every call
  // overwrites the same file, so it is read at once.
  Ids written(const Ref<View>& view) {
    const auto options = New<IFCExportOptions>();
    options->set_FilterViewId(view->get_Id());
    EXPECT_TRUE(document->Export(folder, "storey", options));
    const WrittenIfc file = WrittenIfc::read(folder + "storey.ifc");
    EXPECT_TRUE(file.isValid);
    Ids found;
    for (const ElementId id : all)
      if (file.products.contains(eng::ifcGuidOf(model, id))) found.insert(id);
    return found;
  }
  // Turns ids into words such as "wall1 door1 ", so that a failure tells what is missing and on
  // which storey. The ids come in the order of the set, so equal sets give equal texts. Only
  // elements of storeys get a name; for others the text stays empty.
  std::string nameOf(const Ids& ids) {
    std::string text;
    for (const ElementId id : ids)
      for (std::size_t i = 0; i < storeys.size(); ++i) {
        const Storey& s = storeys[i];
        const char* what = s.walls.contains(id)     ? "wall"
                           : s.doors.contains(id)   ? "door"
                           : s.columns.contains(id) ? "column"
                           : s.posts.contains(id)   ? "post"
                                                    : "desk";
        if (s.inPlan().contains(id)) text += std::string(what) + std::to_string(i + 1) + " ";
      }
    return text;
  }
  void expectHere(const Ref<View>& view, const Ids& wanted) {
    SCOPED_TRACE(std::string(view->get_Name()));
    EXPECT_EQ(nameOf(listed(view)), nameOf(wanted)) << "in the list";
    EXPECT_EQ(nameOf(drawn(view)), nameOf(wanted)) << "in the picture";
    EXPECT_EQ(nameOf(written(view)), nameOf(wanted)) << "in the file";
  }
  // Goes through the storeys that build has made, each with a floor plan, a ceiling plan and a 3D
  // view cut down to the storey, then looks at the roof.
  void expectHere(bool withFloors) {
    for (const Storey& s : storeys) {
      const std::string name = "At " + std::to_string(s.level->get_Elevation());
      const double foot = s.level->get_Elevation();
      const auto [plan, ceiling, space] = changed([&] {
        const auto space = create->NewView3D({0.1, 0.2, -1});
        const auto box = New<BoundingBoxXYZ>();
        // The box leaves room around the 24 by 12 building. With floors the lowest storey is boxed
        // from 0 to 7 instead of 9, which leaves out the floor above.
        box->set_Min({-5, -5, foot}), box->set_Max({30, 20, s.top - (withFloors ? 2 : 0)});  // else the floor hides all
        space->set_SectionBox(box);
        return std::tuple(create->NewViewPlan(String(name), s.level, ViewPlanType::FloorPlan),
                          create->NewViewPlan(String(name), s.level, ViewPlanType::CeilingPlan), space);
      });
      expectHere(plan, s.inPlan());
      expectHere(ceiling, s.standing());
      expectHere(space, s.inPlan());
      for (const Storey& other : storeys) {  // a ray meets the walls that are left in the section box
        // The ray starts outside the building, 5 above the level of the other storey, and runs
        // along y. Only in the storey's own turn does it find walls in the box, so the answer must
        // be empty for the other two.
        const XYZ from(4, -20, other.level->get_Elevation() + 5);
        EXPECT_EQ(document->FindReferencesByDirection(from, {0, 1, 0}, space)->get_IsEmpty(), &other != &s);
      }
      expectRooms(s, plan, space);
    }
    const auto plan = changed([&] { return create->NewViewPlan("Roof", roof, ViewPlanType::FloorPlan); });
    // Only the posts reach up into the roof plan, and only those of the uppermost storey, as long
    // as no floor lies over them. Walls and pillars of the same height are not expected there.
    expectHere(plan, withFloors ? Ids() : storeys.back().posts);
  }
  // Unlike listed, this does not look at all, so it also serves for tags and dimensions that are
  // not entered there.
  bool finds(const Ref<View>& view, ElementId id) {
    const auto found = New<FilteredElementCollector>(document, view->get_Id())->ToElementIds();
    return std::ranges::find(found, id) != found.end();
  }
  // Rooms are not in all, so they are asked for by category. The result is a list, so a room named
  // twice would show in a comparison.
  std::vector<ElementId> roomsIn(const Ref<View>& view) {
    return New<FilteredElementCollector>(document, view->get_Id())
        ->OfCategory(BuiltInCategory::OST_Rooms)
        ->ToElementIds();
  }
  // The plan and the boxed 3D view must each list just the two rooms of their storey. Then each
  // desk is looked up from both sides: which rooms hold its point, and which room it names itself.
  void expectRooms(const Storey& s, const Ref<View>& plan, const Ref<View>& space) {
    Ids own;
    for (const auto& room : s.rooms) own.insert(room->get_Id());
    for (const auto& view : {plan, space}) {
      Ids found;
      for (const ElementId id : roomsIn(view)) found.insert(id);
      EXPECT_EQ(found, own) << std::string(view->get_Name());
    }
    for (std::size_t i = 0; i < s.desks.size(); ++i) {
      // The point of a desk lies at the height of its level, on the seam between two storeys.
      // Rooms of all storeys are asked, and only the one on that level may claim it.
      const XYZ at = as<LocationPoint>(s.desks[i]->get_Location())->get_Point();
      Ids around;
      for (const Storey& other : storeys)
        for (const auto& room : other.rooms)
          if (room->IsPointInRoom(at)) around.insert(room->get_Id());
      EXPECT_EQ(around, Ids{s.rooms[i]->get_Id()});
      EXPECT_EQ(s.desks[i]->get_Room()->get_Id(), s.rooms[i]->get_Id());
    }
  }
};

// With no floor over them, the uppermost posts must show on the roof plan.
TEST_F(WhoIsHere, HasOneAnswerWithoutFloors) {
  build(false);
  expectHere(false);
}
// The same answers are wanted per storey, but the floor on the roof level now covers the posts, so
// the roof plan is empty.
TEST_F(WhoIsHere, HasOneAnswerWithFloors) {
  build(true);
  expectHere(true);
}

// Under the edge of a floor half of a column shows, beside it all of it.
TEST_F(WhoIsHere, ColumnsShowWhereNothingCoversThem) {
  const auto [plan, wanted] = changed([&] {
    const Ref<Level> upper = create->NewLevel(10);
    create->NewFloor(loopOf({{0, 0, 10}, {15, 0, 10}, {15, 9, 10}, {0, 9, 10}}), first<FloorType>(), upper, false);
    Ids showing;
    // The floor ends at x 15: the post at 5 lies under it, the one at 15 is half covered by its
    // edge, and the one at 25 stands free. The last two are to show.
    for (const double x : {5, 15, 25}) {
      const ElementId post = create->NewFamilyInstance({x, 5, 0}, columnType, level, StructuralType::Column)->get_Id();
      all.insert(post);
      if (x > 5) showing.insert(post);
    }
    return std::pair(create->NewViewPlan("Framing", upper, ViewPlanType::FloorPlan), showing);
  });
  // The sets are compared as they are, because nameOf knows only the storeys of build, which is
  // not called here.
  EXPECT_EQ(listed(plan), wanted);
  EXPECT_EQ(drawn(plan), wanted);
}

// The upper storey stands back from them.
TEST_F(WhoIsHere, PartsAndStacksOfWallsEndWithTheirStorey) {
  const Ref<View> plan = changed([&] {
    // Both walls below start at 0 and are 10 high, so they end just where this level begins and
    // may leave nothing on its plan.
    const Ref<Level> upper = create->NewLevel(10);
    const auto stacked = model.add<eng::StackedWallType>();
    const ElementId type = wallType->get_Id();
    stacked->name = "Stack", stacked->tiers = {{type, 3}, {type}};
    eng::VWall::create(model, {eng::geo::Curve::line({0, 9, 0}, {20, 9, 0}), 10, 0}, *stacked, level->get_Id(), false,
                       false);
    const auto divided = create->NewWall(Line::get_Bound({0, 0, 0}, {20, 0, 0}), wallType, level, 10, 0, false, false);
    // The parts are elements of their own, apart from the wall they come from, so their category
    // is asked for below as well.
    PartUtils::CreateParts(document, {divided->get_Id()});
    return create->NewViewPlan("Upstairs", upper, ViewPlanType::FloorPlan);
  });
  for (const auto category :
       {BuiltInCategory::OST_Walls, BuiltInCategory::OST_StackedWalls, BuiltInCategory::OST_Parts})
    EXPECT_EQ(New<FilteredElementCollector>(document, plan->get_Id())->OfCategory(category)->ToElementIds().size(), 0u);
  // A picture without lines gives a sum of exactly 0, so no tolerance is needed.
  EXPECT_EQ(inkOf(plan), 0);
}

// All areas are set at the same point (9, 9), and each level has two plans of different kinds.
// Place and level therefore cannot tell the areas apart; only the plan they were made on can.
TEST_F(WhoIsHere, AreasAreThoseOfThePlan) {
  changed([&] {
    for (const auto& on : {level, create->NewLevel(9)}) {
      const double z = on->get_Elevation();
      const XYZ corners[]{{0, 0, z}, {30, 0, z}, {30, 20, z}, {0, 20, z}};
      for (std::size_t i = 0; i < 4; ++i)
        create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), wallType, on, 9, 0, false, false);
    }
  });
  std::map<ElementId, ElementId> areas;  // by their plans
  for (const Ref<Element>& on : New<FilteredElementCollector>(document)->OfClass<Level>())
    for (const AreaElemType kind : {AreaElemType::GrossArea, AreaElemType::BOMAArea})
      changed([&] {
        const auto plan = create->NewAreaViewPlan(nullptr, as<Level>(on), kind);
        areas[plan->get_Id()] = create->NewArea(plan, UV(9, 9))->get_Id();
      });
  for (const auto& [planId, areaId] : areas)
    EXPECT_EQ(New<FilteredElementCollector>(document, planId)->OfCategory(BuiltInCategory::OST_Areas)->ToElementIds(),
              std::vector{areaId});
}

// A hall is also on the plan of the gallery; the store below that is not, though it reaches into its floor.
TEST_F(WhoIsHere, HallsAreOnThePlansThatCutThem) {
  const auto [hall, plan] = changed([&] {
    const XYZ corners[]{{0, 0, 0}, {24, 0, 0}, {24, 12, 0}, {0, 12, 0}};
    for (std::size_t i = 0; i < 4; ++i)
      create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), wallType, level, 18, 0, false, false);
    create->NewWall(Line::get_Bound({12, 0, 0}, {12, 12, 0}), wallType, level, 18, 0, false, false);
    const Ref<Level> upper = create->NewLevel(9);
    const Ref<Room> hall = create->NewRoom(level, UV(6, 6));
    // The hall now goes from 0 to 18 and is cut by the plan at 9. The second room, beyond the wall
    // at x 12, keeps the height it was made with and must stay off that plan.
    hall->set_LimitOffset(18);
    create->NewRoom(level, UV(18, 6));
    return std::pair(hall, create->NewViewPlan("Gallery", upper, ViewPlanType::FloorPlan));
  });
  EXPECT_EQ(roomsIn(plan), std::vector{hall->get_Id()});
}

// Rooms below their own level, as lift pits, are on its plan, with their names.
TEST_F(WhoIsHere, PitsAreOnThePlanOfTheirLevel) {
  struct Case {
    double foot, top;
  };
  const auto [plan, lower] = changed([&] {
    // Two rings of walls, each 9 high, stand one on the other from -9 to 9, so the room has walls
    // around it at every height tried below.
    for (const double z : {-9, 0})
      for (const auto& [from, to] : {std::pair(XYZ(0, 0, z), XYZ(9, 0, z)),
                                     {{9, 0, z}, {9, 9, z}},
                                     {{9, 9, z}, {0, 9, z}},
                                     {{0, 9, z}, {0, 0, z}}})
        create->NewWall(Line::get_Bound(from, to), wallType, level, 9, z, false, false);
    return std::pair(create->NewViewPlan("Ground floor", level, ViewPlanType::FloorPlan),
                     create->NewViewPlan("Cellar", create->NewLevel(-9), ViewPlanType::FloorPlan));
  });
  const Ref<Room> pit = changed([&] { return create->NewRoom(level, UV(4, 4)); });
  const ElementId name = changed([&] { return create->NewRoomTag(pit, UV(4, 4), plan)->get_Id(); });
  // The room ends at its level, ends below it without touching it, passes through it, and stands
  // on it as usual. In each case it and its tag must be on the plan.
  for (const Case& c : {Case{-5, 0}, {-8, -1}, {-5, 2}, {0, 9}}) {
    SCOPED_TRACE(c.foot);
    // Foot and top are set in one change, so the plan is asked only when both hold.
    changed([&] { pit->set_BaseOffset(c.foot), pit->set_LimitOffset(c.top); });
    EXPECT_EQ(roomsIn(plan), std::vector{pit->get_Id()});
    EXPECT_TRUE(finds(plan, name));
  }
  // This is asked after the last case, when the room stands from 0 to 9, well above the cellar's
  // level at -9.
  EXPECT_TRUE(roomsIn(lower).empty());
}

// --- what lies upon others, or reaches through

// The finish is a floor of its own. Whoever adds up floors counts what is walked on; the file has both.
TEST_F(WhoIsHere, SlabsUnderTheirFinishCountOnce) {
  const Ref<Level> upper = changed([&] { return create->NewLevel(10); });
  // Makes a floor 20 deep, raised or lowered against the level by a parameter, and enters it in
  // all. Whether it should also be seen is left to the caller.
  const auto addFloor = [&](double left, double width, double above) {
    const double right = left + width;
    const auto floor = create->NewFloor(loopOf({{left, 0, 10}, {right, 0, 10}, {right, 20, 10}, {left, 20, 10}}),
                                        first<FloorType>(), upper, false);
    floor->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(above);
    all.insert(floor->get_Id());
    return floor->get_Id();
  };
  const auto [plan, seen] = changed([&] {
    // This slab is 40 long and its finishes cover 39 of that, so it is not to be listed in spite
    // of the gap of 1.
    addFloor(0, 40, -0.1);
    Ids seen{addFloor(0, 19, 0), addFloor(20, 20, 0)};  // with a sill between them
    // Here the lower floor lies on the level itself and the finish 0.1 above it; again only the
    // upper one is wanted.
    addFloor(50, 40, 0);
    seen.insert(addFloor(50, 40, 0.1));
    for (const double left : {100, 150}) seen.insert(addFloor(left, 40, -0.1));
    // A finish of 10 covers only a quarter of the slab of 40, so both are to be listed.
    seen.insert(addFloor(100, 10, 0));     // in the bath alone
    // The copy lies at the same height and place as the slab at 150, so neither lies upon the
    // other and both count.
    seen.insert(addFloor(150, 40, -0.1));  // drawn twice
    seen.insert(addFloor(200, 40, -3));    // one goes down to it
    return std::pair(create->NewViewPlan("Upstairs", upper, ViewPlanType::FloorPlan), seen);
  });
  EXPECT_EQ(listed(plan), seen);
  // The list leaves out the covered slabs, while the file must have every floor made here.
  EXPECT_EQ(written(plan), all);
}

// Planks end some inches before the edge of a balcony, however that lies.
TEST_F(WhoIsHere, BalconiesUnderPlanksCountOnceInAnyDirection) {
  const Ref<View> plan = changed([&] { return create->NewViewPlan("Balconies", level, ViewPlanType::FloorPlan); });
  Ids planks;
  for (int i = 0; i < 12; ++i)
    changed([&] {
      const auto add = [&](double edge, double above) {
        // The balconies are turned in steps of half a radian, so most do not lie along the axes. A
        // corner (u, v) is turned by the angle and moved 50 along x per step, more than the
        // diagonal of a 20 by 6 floor, so neighbours do not meet.
        const double c = std::cos(i * 0.5), s = std::sin(i * 0.5);
        std::vector<XYZ> corners;
        for (const auto& [u, v] : {std::pair(edge, edge), {20 - edge, edge}, {20 - edge, 6 - edge}, {edge, 6 - edge}})
          corners.push_back({50 * i + u * c - v * s, u * s + v * c, 0});
        const auto floor = create->NewFloor(loopOf(corners), first<FloorType>(), level, false);
        floor->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(above);
        all.insert(floor->get_Id());
        return floor->get_Id();
      };
      // The slab is 20 by 6. With an edge of 0.2 the planks measure 19.6 by 5.6 and lie 0.25
      // higher; only they are to be listed.
      add(0, -0.3), planks.insert(add(0.2, -0.05));
    });
  EXPECT_EQ(listed(plan), planks);
}

// The finish has a level beside that of the slab, and the cellar is so low that its plan cuts through the storey above.
TEST_F(WhoIsHere, SlabsAreOnThePlanOfTheirOwnLevel) {
  // This hides the storeys of the fixture. The keys are the very numbers of the loop below, so
  // looking up 0 finds its entry exactly.
  std::map<double, std::pair<Ref<View>, ElementId>> storeys;
  for (const double z : {-3., -0.25, 0.})
    changed([&] {
      const Ref<Level> on = z == 0 ? level : create->NewLevel(z);
      const auto floor = create->NewFloor(loopOf({{0, 0, z}, {20, 0, z}, {20, 9, z}, {0, 9, z}}), first<FloorType>(),
                                          on, false);
      all.insert(floor->get_Id());
      const String name(("At " + std::to_string(z)).c_str());
      storeys[z] = {create->NewViewPlan(name, on, ViewPlanType::FloorPlan), floor->get_Id()};
    });
  const ElementId finish = storeys[0].second;
  for (const auto& [z, storey] : storeys) {
    SCOPED_TRACE(z);
    const Ids found = listed(storey.first);
    EXPECT_TRUE(found.contains(storey.second));
    // The finish at 0 is wanted on all three plans, even that of the cellar at -3. Each plan must
    // have its own slab besides, covered or not.
    EXPECT_TRUE(found.contains(finish));
  }
  // The plan of the finish itself shows nothing of the slabs below it.
  EXPECT_EQ(listed(storeys[0].first), Ids{finish});
}

// Follows a slab and its finish through three states: both standing, the finish torn down, and
// both torn down. What covers a slab depends on the phase, not on the shapes alone.
TEST_F(WhoIsHere, SlabsComeToLightWhenTheirFinishIsTornDown) {
  // The model needs at least two phases, the older one first. Both floors are made in the first
  // and torn down in the second.
  const ElementId old = document->get_Phases()->get_Item(0)->get_Id(),
                  now = document->get_Phases()->get_Item(1)->get_Id();
  const auto [plan, slab, finish] = changed([&] {
    const auto add = [&](double above) {
      const auto floor = create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 9, 0}, {0, 9, 0}}), first<FloorType>(),
                                          level, false);
      floor->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(above);
      floor->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(old);
      all.insert(floor->get_Id());
      return floor;
    };
    return std::tuple(create->NewViewPlan("Now", level, ViewPlanType::FloorPlan), add(-0.2), add(0));
  });
  EXPECT_EQ(listed(plan), Ids{finish->get_Id()});
  changed([&] { finish->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now); });
  // Only the slab is asked for, not the exact list, as a finish torn down in this phase can still
  // be listed; the last check even expects it.
  EXPECT_TRUE(listed(plan).contains(slab->get_Id()));
  changed([&] { slab->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now); });
  // With both torn down in the same phase, the finish covers the slab again.
  EXPECT_EQ(listed(plan), Ids{finish->get_Id()});
}

// The dimension hangs on two posts. When something covers them they leave the list, but the
// dimension must stay on the plan.
TEST_F(WhoIsHere, NotesOfColumnsStayWhenAFloorComes) {
  const auto [plan, note] = changed([&] {
    const auto plan = create->NewViewPlan("Framing", create->NewLevel(10), ViewPlanType::FloorPlan);
    const auto ends = New<ReferenceArray>();
    for (const double x : {5, 15}) {
      const auto post = create->NewFamilyInstance({x, 5, 0}, columnType, level, StructuralType::Column);
      all.insert(post->get_Id());
      ends->Append(New<Reference>(post));
    }
    return std::pair(plan, create->NewDimension(plan, Line::get_Bound({5, 2, 10}, {15, 2, 10}), ends)->get_Id());
  });
  // All holds just the two posts, so they are seen either together or not at all, while the note
  // is looked up by itself.
  const auto expectNote = [&](bool areSeen) {
    EXPECT_EQ(listed(plan), areSeen ? all : Ids());
    EXPECT_TRUE(finds(plan, note));
  };
  expectNote(true);
  changed([&] { beam({0, 5, 10}, {20, 5, 10}); });
  expectNote(false);
  // Takes back the last change, which is the beam, so it must follow before any other change is
  // made. The floor is then the only cover.
  model.undo();
  expectNote(true);
  changed([&] {
    // The level was not kept when the plan was made, so it is fetched through the plan, which
    // knows the level it comes from.
    create->NewFloor(loopOf({{0, 0, 10}, {20, 0, 10}, {20, 9, 10}, {0, 9, 10}}), first<FloorType>(),
                     as<Level>(document->get_Element(model.at<eng::DBView>(plan->get_Id()).getGenElemId())), false);
  });
  expectNote(false);
}

// Whoever exports storey by storey gets the whole building, and each thing once.
TEST_F(WhoIsHere, FilesOfPlansHaveTheWholeStorey) {
  const auto lampFamily = newFamily("Lamp");
  in(lampFamily, [&] {
    box(lampFamily, true, {-0.5, -0.5, 0}, {0.5, 0.5, 0});
    lampFamily->get_FamilyManager()->NewType("A");
  });
  const auto lamp = type(changed([&] { return lampFamily->LoadFamily(document); }), "A");
  const Ref<Level> upper = changed([&] {
    // The door type serves as a high window: 3 high and set on a sill of 6 below, it reaches from
    // 6 to 9 in a wall of 10.
    model.edit(model.at<eng::FamilySymbol>(doorType->get_Id()))->height = 3;
    return create->NewLevel(10);
  });
  std::map<ElementId, Ids> storeys;
  for (const Ref<Level>& on : {level, upper})
    changed([&] {
      const double z = on->get_Elevation();
      Ids& own = storeys[on->get_Id()];
      const auto wall = create->NewWall(Line::get_Bound({0, 0, z}, {20, 0, z}), wallType, on, 10, 0, false, false);
      const auto window = create->NewFamilyInstance({9, 0, z}, doorType, wall, on, StructuralType::NonStructural);
      model.edit(model.at<eng::FamilyInstance>(window->get_Id()))->sill = 6;
      const auto floor = create->NewFloor(loopOf({{0, 0, z}, {20, 0, z}, {20, 9, z}, {0, 9, z}}), first<FloorType>(),
                                          on, false);
      // The girder belongs to this level but lies 1.5 below it. That of the upper level runs at
      // 8.5, inside the lower storey, and must still go into the file of its own.
      const auto girder = create->NewFamilyInstance(Line::get_Bound({0, 4, z - 1.5}, {20, 4, z - 1.5}), beamType, on,
                                                    StructuralType::Beam);
      for (const Ref<Element>& e : std::vector<Ref<Element>>{wall, window, floor, girder}) own.insert(e->get_Id());
      // The lamp is given no level, only a point 8.5 above the floor, so its storey has to follow
      // from its height.
      own.insert(create->NewFamilyInstance({5, 5, z + 8.5}, lamp, StructuralType::NonStructural)->get_Id());
    });
  for (const auto& [id, own] : storeys) all.insert(own.begin(), own.end());
  for (const Ref<Level>& on : {level, upper}) {
    const Ids& own = storeys[on->get_Id()];
    const auto [plan, ceiling] = changed([&] {
      return std::pair(create->NewViewPlan(on->get_Name() + " whole", on, ViewPlanType::FloorPlan),
                       create->NewViewPlan(on->get_Name() + " above", on, ViewPlanType::CeilingPlan));
    });
    // The file of a floor plan holds all of its storey, even what the picture does not show; that
    // of a ceiling plan holds just what the view lists.
    EXPECT_EQ(written(plan), own);
    EXPECT_EQ(written(ceiling), listed(ceiling));
    // The set is ordered by id, and the lamp was made last, so it has the highest one.
    const ElementId hidden = *own.rbegin();  // the lamp
    changed([&] { model.edit(model.at<eng::DBView>(plan->get_Id()))->hide(hidden, true); });
    EXPECT_FALSE(written(plan).contains(hidden));
    changed([&] {
      const auto edge = New<BoundingBoxXYZ>();
      // The crop lies at 100 to 120, far from a building that ends at 20, so nothing may be left
      // in the file.
      edge->set_Min({100, 100, -9}), edge->set_Max({120, 120, 9});
      plan->set_CropBox(edge), plan->set_CropBoxActive(true);
    });
    EXPECT_EQ(written(plan), Ids()) << "it is cropped";
  }
}

// The uppermost mullion of a glass front reaches into the next storey.
TEST_F(WhoIsHere, MullionsAreOnTheStoreyOfTheirWall) {
  Ref<WallType> front;
  for (const Ref<Element>& type : New<FilteredElementCollector>(document)->OfClass<WallType>())
    if (type->get_Name() == String("Shop front")) front = as<WallType>(type);
  // The test stops here if the type is missing, since the walls below cannot be made without it.
  ASSERT_TRUE(front);
  std::map<ElementId, Ids> mullions;  // by the plans of their walls
  for (const double z : {0, 10, 20}) {
    const auto [plan, before] = changed([&] {
      const Ref<Level> on = z == 0 ? level : create->NewLevel(z);
      // Only the levels at 0 and 10 get a wall. The one at 20 has just a plan, on which the
      // mullions reaching up from below must not appear.
      if (z < 20) create->NewWall(Line::get_Bound({0, 0, z}, {20, 0, z}), front, on, 10, 0, false, false);
      // A copy of all is taken along, so the mullions that were there before can be told from
      // those of the new wall.
      return std::pair(create->NewViewPlan(on->get_Name() + " glass", on, ViewPlanType::FloorPlan), all);
    });
    Ids& own = mullions[plan->get_Id()];
    for (const ElementId id : New<FilteredElementCollector>(document)
                                  ->OfCategory(BuiltInCategory::OST_CurtainWallMullions)
                                  ->WhereElementIsNotElementType()
                                  ->ToElementIds())
      if (!before.contains(id)) own.insert(id), all.insert(id);
    EXPECT_EQ(own.empty(), z == 20);
  }
  for (const auto& [planId, own] : mullions) {
    const Ref<View> plan = as<View>(document->get_Element(planId));
    SCOPED_TRACE(std::string(plan->get_Name()));
    EXPECT_EQ(written(plan), own);
    const Ids found = listed(plan);
    EXPECT_EQ(found.empty(), own.empty());
    // The file has every mullion of the wall, the list perhaps only some, so here a part of them
    // is enough. Both sets are sorted, as includes demands.
    EXPECT_TRUE(std::ranges::includes(own, found));
  }
}

// They follow their hosts, and cannot be moved by themselves.
TEST_F(WhoIsHere, FootingsAndGlassOnFacesAreInListsAndFiles) {
  const auto [space, plan, upper] = changed([&] {
    return std::tuple(create->NewView3D({0.1, 0.2, -1}),
                      create->NewViewPlan("Ground floor", level, ViewPlanType::FloorPlan), create->NewLevel(10));
  });
  Ids ground;
  // The ground level must come first, because ground is copied from all before anything of the
  // upper level is added.
  for (const Ref<Level>& on : {level, upper}) {
    const double z = on->get_Elevation();
    const auto wall = changed([&] {
      return create->NewWall(Line::get_Bound({0, 0, z}, {20, 0, z}), wallType, on, 9, 0, false, false);
    });
    changed([&] {
      const auto sides = HostObjectUtils::GetSideFaces(wall, ShellLayerType::Exterior);
      const auto faces = New<FaceArray>();
      // The curtain system is laid on the first outer face of the wall. The walls themselves are
      // not entered in all, so only the systems and the footing are compared.
      faces->Append(as<Face>(wall->GetGeometryObjectFromReference(sides[0])));
      const auto type = *document->get_CurtainSystemTypes()->begin();
      all.insert(create->NewCurtainSystem(faces, type)->get_Id());
      // Only the wall on the ground gets a footing. The comma keeps the copy to ground within the
      // condition, so it is taken once.
      if (on == level) all.insert(create->NewFoundationWall(first<ContFootingType>(), wall)->get_Id()), ground = all;
    });
  }
  EXPECT_EQ(listed(space), all);
  EXPECT_EQ(written(space), all);
  EXPECT_EQ(listed(plan), ground);
  EXPECT_EQ(written(plan), ground);
}

// Their drains reach down through the floor: they are nothing of the storey below.
TEST_F(WhoIsHere, BathsAreOnTheirOwnStorey) {
  const auto bathFamily = newFamily("Bath", BuiltInCategory::OST_PlumbingFixtures);
  in(bathFamily, [&] {
    box(bathFamily, true, {-1, -2, 0}, {1, 2, 0}, {0, 0, 1}, 2);
    // The drain is 0.2 wide and reaches 0.17 below the floor the bath stands on; that of the bath
    // at 9 ends at 8.83, inside the storey below.
    box(bathFamily, true, {-0.1, -0.1, 0}, {0.1, 0.1, 0}, {0, 0, 1}, -0.17);
    bathFamily->get_FamilyManager()->NewType("A");
  });
  const auto bath = type(changed([&] { return bathFamily->LoadFamily(document); }), "A");
  std::vector<Ref<Level>> levels{level};
  // The third level only closes the second storey at 18; the baths stand on the first two.
  changed([&] { levels.push_back(create->NewLevel(9)), levels.push_back(create->NewLevel(18)); });
  for (std::size_t i = 0; i < 2; ++i) {
    const double z = levels[i]->get_Elevation();
    changed([&] {
      all.insert(create->NewFamilyInstance({5, 5, z}, bath, levels[i], StructuralType::NonStructural)->get_Id());
    });
  }
  for (std::size_t i = 0; i < 2; ++i) {
    const double z = levels[i]->get_Elevation();
    const auto [ceiling, space] = changed([&] {
      const auto space = create->NewView3D({0.1, 0.2, -1});
      const auto edges = New<BoundingBoxXYZ>();
      // The box ends exactly at the next level, so the drain from above hangs into it. The list
      // must still name only the storey's own bath.
      edges->set_Min({-5, -5, z}), edges->set_Max({30, 20, z + 9});
      space->set_SectionBox(edges);
      return std::pair(create->NewViewPlan(levels[i]->get_Name() + " above", levels[i], ViewPlanType::CeilingPlan),
                       space);
    });
    // The lower bath was made first and so has the lower id.
    const ElementId own = i == 0 ? *all.begin() : *all.rbegin();
    EXPECT_EQ(listed(space), Ids{own});
    // The storey's own bath, 2 high, is too low for the ceiling plan, and the drain of the one
    // above must not show on it either.
    EXPECT_EQ(listed(ceiling), Ids());
  }
}

// A desk stands inside its room, so their spaces overlap, yet the search may return only the desk
// itself. The category check agrees: rooms are not supported, desks are.
TEST_F(WhoIsHere, RoomsNeverClash) {
  build(true);
  const auto& [desk, room] = std::pair(storeys[1].desks[0], storeys[1].rooms[0]);
  EXPECT_EQ(
      New<FilteredElementCollector>(document)->WherePasses(New<ElementIntersectsElementFilter>(desk))->ToElementIds(),
      std::vector{desk->get_Id()});
  EXPECT_FALSE(ElementIntersectsFilter::IsCategorySupported(room));
  EXPECT_TRUE(ElementIntersectsFilter::IsCategorySupported(desk));
}

}  // namespace
