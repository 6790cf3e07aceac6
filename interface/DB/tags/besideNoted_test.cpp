// Notes stay beside what they speak of, whoever takes that elsewhere: its storey, its sill, another line of its wall.
#include <filesystem>
#include "engine/curtains/CurtainWallType.h"
#include "engine/slabs/Floor.h"
#include "engine/views/takeScene.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// The model used throughout stands on a storey at 10: a wall 20 long at y 300, a window in it, and
// a floor of 20 by 20. Notes are placed in a section, since most of what is checked here is
// movement in height.
struct BesideNoted : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  Ref<Level> upper;
  Ref<Wall> wall;
  Ref<FamilyInstance> window;
  Ref<Floor> floor;
  Ref<View> section;
  void SetUp() override {
    changed([&] {
      upper = create->NewLevel(10);
      wall = create->NewWall(Line::get_Bound({500, 300, 10}, {520, 300, 10}), wallType, upper, 9, 0, true, false);
      // It is placed at 13, which is 3 above its storey, so a sill height of 4 later lifts it by
      // 1.
      window = create->NewFamilyInstance({504, 300, 13}, doorType, wall, upper,
                                         Structure::StructuralType::NonStructural);
      const auto outline = New<CurveArray>();
      const XYZ corners[]{{500, 300, 10}, {520, 300, 10}, {520, 320, 10}, {500, 320, 10}};
      // The remainder joins the fourth corner to the first again, which closes the outline.
      for (int i = 0; i < 4; ++i) outline->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
      floor = create->NewFloor(outline, first<FloorType>(), upper, false);
      // The section's own axes are x along the wall, y upwards and z towards the viewer. From its
      // origin at (500, 290, 0) the box thus spans x 495 to 525, y 290 to 330 and heights -5 to
      // 45, which holds the wall and the floor.
      const eng::geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {500, 290, 0}}, {-5, -5, -40}, {25, 45, 0}};
      auto& model = document->native();
      section = wrap<View>(model.find(eng::DBViewSection::create(model, box)));
    });
  }
  // Each tag is made in a change of its own, so a later undo() takes back what was done to the
  // model and not the tag. It has no leader, so its head is the only place to check.
  Ref<IndependentTag> newTag(const Ref<Element>& e, const XYZ& at, TagMode mode = TagMode::TM_ADDBY_CATEGORY) {
    return changed([&] { return create->NewTag(section, e, false, mode, TagOrientation::Horizontal, at); });
  }
  Ref<SpotDimension> newSpot(const Ref<Reference>& on, const XYZ& at) {
    return changed(
        [&] { return create->NewSpotElevation(section, on, at, at + XYZ(1, 0, 1), at + XYZ(3, 0, 1), at, true); });
  }
  static XYZ pointOf(const Ref<Element>& e) { return as<LocationPoint>(e->get_Location())->get_Point(); }
};

// Each row makes one change to the same starting model and tells how far the notes of the window,
// the wall and the floor must go. Undoing it afterwards keeps the rows independent of their order.
TEST_F(BesideNoted, WhereverThatIsTaken) {
  const auto ofWindow = newTag(window, {504, 300, 16}), ofWall = newTag(wall, {512, 300, 15});
  const auto spot = newSpot(HostObjectUtils::GetTopFaces(floor)[0], {510, 310, 10});
  // One corner of the box is enough, because only its shift between two readings is compared.
  const auto headOf = [](const Ref<SpotDimension>& d) {
    const auto box = d->get_BoundingBox(nullptr);
    return box->get_Max();
  };
  const XYZ head = headOf(spot);
  const struct {
    const char* what;
    std::function<void()> change;
    // An empty {} is a zero vector: that note has to stay where it is.
    XYZ window, wall, floor;  // so far their notes go
  } rows[]{
      {"its storey", [&] { upper->set_Elevation(14); }, {0, 0, 4}, {0, 0, 4}, {0, 0, 4}},
      {"its sill",
       [&] { window->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->Set(4.0); },
       {0, 0, 1},
       {},
       {}},
      {"another line",
       [&] {
         // The window sits in the wall and is taken along to y 305, so its tag goes the same 5 as
         // that of the wall. The floor does not hang on the wall, and its spot stays.
         as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({500, 305, 10}, {520, 305, 10}));
       },
       {0, 5, 0},
       {0, 5, 0},
       {}},
      {"a longer line",
       [&] {
         // The start stays at 500 and only the end goes out to 530. The window keeps its place,
         // and the wall's tag must not drift towards the new middle, which goes from 510 to 515.
         as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({500, 300, 10}, {530, 300, 10}));
       },
       {},
       {},
       {}},
      {"a hand",
       [&] {
         document->Move(wall, {1, 2, 3});
       },
       {1, 2, 3},
       {1, 2, 3},
       {}},
      {"a hand, and then its storey",
       [&] {
         // Both happen within one change, so the ways have to add up once: (1, 2, 0) and (0, 0, 4)
         // make (1, 2, 4). The floor knows only the storey and goes by 4.
         document->Move(wall, {1, 2, 0});
         upper->set_Elevation(14);
       },
       {1, 2, 4},
       {1, 2, 4},
       {0, 0, 4}},

  };
  for (const auto& row : rows) {
    // However many steps a row takes, they form a single change, which is why one undo() below is
    // enough.
    changed([&] { row.change(); });
    const auto went = [](const XYZ& now, const XYZ& before, const XYZ& way) {
      EXPECT_TRUE(now.IsAlmostEqualTo(before + way))
          << (now - before).get_X() << ' ' << (now - before).get_Y() << ' ' << (now - before).get_Z();
    };
    SCOPED_TRACE(row.what);
    went(ofWindow->get_TagHeadPosition(), {504, 300, 16}, row.window);
    went(ofWall->get_TagHeadPosition(), {512, 300, 15}, row.wall);
    went(headOf(spot), head, row.floor);
    // Notes have to return together with what they speak of. If one stayed behind, the next row
    // would start from a wrong place.
    document->native().undo();
    went(ofWindow->get_TagHeadPosition(), {504, 300, 16}, {});
    went(headOf(spot), head, {});
  }
}

// A spot on the side of a wall follows it through undo, redo, a move by hand and a saved file.
// Unlike the rows above, the changes after redo build on each other.
TEST_F(BesideNoted, AlsoOnUprightFaces) {
  const auto spot = newSpot(HostObjectUtils::GetSideFaces(wall, ShellLayerType::Exterior)[0], {512, 300, 15});
  const auto expectAt = [&](const XYZ& before, const XYZ& way) {
    const XYZ is = pointOf(spot);
    EXPECT_TRUE(is.IsAlmostEqualTo(before + way)) << is.get_X() << ", " << is.get_Y() << ", " << is.get_Z();
  };
  // Later places are reckoned from where the spot was really put, not from the point that was
  // asked for.
  const XYZ at = pointOf(spot);
  changed([&] { upper->set_Elevation(14); });
  expectAt(at, {0, 0, 4});
  document->native().undo();
  expectAt(at, {});
  document->native().redo();
  expectAt(at, {0, 0, 4});
  changed([&] { document->Move(wall, {1, 0, 2}); });
  // The storey's 4 from redo is still in force, and the move adds (1, 0, 2) to it.
  expectAt(at, {1, 0, 6});
  // The process number keeps test runs going on at the same time from writing to one another's
  // file.
  const std::string path = testing::TempDir() + "upright" + std::to_string(getpid()) + ".tarsil";
  // The ids are taken before closing, since the spot and the storey have to be looked up again in
  // the document opened from the file.
  const ElementId id = spot->get_Id(), upperId = upper->get_Id();
  document->SaveAs(path);
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  changed([&] { as<Level>(document->get_Element(upperId))->set_Elevation(11); });
  // Before saving, the spot stood 6 above its first height with the storey at 14. Going down to 11
  // takes 3 off, which leaves (1, 0, 3).
  EXPECT_TRUE(pointOf(document->get_Element(id)).IsAlmostEqualTo(at + XYZ(1, 0, 3)));
}

// Glass is ordered by its marks, and a pane only lies where its front has room for it.
TEST_F(BesideNoted, OnPanes) {
  const eng::CurtainWallType* type = nullptr;
  document->native().each<eng::CurtainWallType>([&](const eng::CurtainWallType& t) {
    if (t.name == "Shop front") type = &t;
  });
  const Ref<Wall> front = changed([&] {
    return create->NewWall(Line::get_Bound({500, 280, 10}, {520, 280, 10}), wrap<WallType>(type), upper, 8, 0, false,
                           false);
  });
  const auto middleOf = [](const Ref<Element>& pane) {
    const auto box = pane->get_BoundingBox(nullptr);
    return (box->get_Min() + box->get_Max()) * 0.5;
  };
  std::vector<std::pair<Ref<Element>, Ref<IndependentTag>>> marks;
  // Each mark starts exactly in the middle of its pane, so any distance measured later comes from
  // a pane that went without its mark.
  for (const Ref<Element>& pane : front->get_CurtainGrid()->get_Panels())
    marks.emplace_back(pane, newTag(pane, middleOf(pane), TagMode::TM_ADDBY_MULTICATEGORY));
  ASSERT_EQ(marks.size(), 4u);
  // It gives the worst distance of all pairs. A new layout may do away with panes, so those no
  // longer found in the document are passed over before their boxes are asked for.
  const auto apart = [&] {  // how far marks stand from their panes
    double most = 0;
    for (const auto& [pane, tag] : marks)
      if (document->get_Element(pane->get_Id()))
        most = std::max(most, tag->get_TagHeadPosition().DistanceTo(middleOf(pane)));
    return most;
  };
  // Here the type is edited and not the wall, yet the panes of the front are laid out anew.
  // Nothing is undone between the changes of this test, so each starts from the layout the last
  // one left.
  changed([&] { document->native().edit(*type)->rules.v.distance = 4; });
  EXPECT_LT(apart(), 0.01) << "narrower panes";
  changed([&] {
    as<LocationCurve>(front->get_Location())->set_Curve(Line::get_Bound({500, 280, 10}, {524, 280, 10}));
  });
  EXPECT_LT(apart(), 0.01) << "a longer front";
  changed([&] { upper->set_Elevation(15); });
  EXPECT_LT(apart(), 0.01) << "a higher storey";
  changed([&] { document->Move(front, {3, 1, 0}); });
  EXPECT_LT(apart(), 0.01) << "moved by hand";
}

// Whoever moves a note alone has meant that place: it does not jump back, and goes along from there.
TEST_F(BesideNoted, FromWhereSomebodyHasPutThem) {
  const auto tag = newTag(window, {504, 300, 16});
  const auto isAt = [&](const XYZ& there) { return tag->get_TagHeadPosition().IsAlmostEqualTo(there); };
  // The tag alone goes from (504, 300, 16) to (506, 300, 17), and the window stays.
  changed([&] { document->Move(tag, {2, 0, 1}); });
  EXPECT_TRUE(isAt({506, 300, 17}));
  // This changes the window without moving it. A tag placed anew at every change of its window
  // would lose the place given by hand.
  changed([&] { window->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("W"); });
  EXPECT_TRUE(isAt({506, 300, 17}));
  // The storey's rise and a new place for the tag fall into one change. The place set by hand is
  // final: the height stays 21 and does not become 25 by adding the rise of 4.
  changed([&] {
    upper->set_Elevation(14);
    tag->set_TagHeadPosition({500, 300, 21});
  });
  EXPECT_TRUE(isAt({500, 300, 21}));
  const std::string path = testing::TempDir() + "beside" + std::to_string(getpid()) + ".tarsil";
  const ElementId id = tag->get_Id(), upperId = upper->get_Id();
  document->SaveAs(path);
  document->Close(false);
  document = application->OpenDocumentFile(path);
  changed([&] { as<Level>(document->get_Element(upperId))->set_Elevation(12); });
  // The storey goes from 14 to 12, so the tag sinks from 21 to 19. This holds only if its place
  // beside the window outlasts saving and opening.
  EXPECT_TRUE(as<IndependentTag>(document->get_Element(id))->get_TagHeadPosition().IsAlmostEqualTo({500, 300, 19}));
  std::filesystem::remove(path);
}

// A row is moved by its last member: the others follow, each with its tag.
TEST_F(BesideNoted, InRows) {
  const auto walls = changed([&] {
    const Ref<Wall> first = newWall({0, 0, 0}, {10, 0, 0});
    // With the anchor at the last member, (0, 20, 0) reaches from the first wall to the third, so
    // the walls stand at y 0, 10 and 20.
    const auto row = LinearArray::Create(document, this->first<ViewPlan>(), first->get_Id(), 3, {0, 20, 0},
                                         ArrayAnchorMember::Last);
    std::vector<Ref<Element>> all{first};
    // The copies do not include the wall they were made from, so it is put in front of them by
    // hand.
    for (const Ref<Element>& copy : *row->get_CopyMembers()) all.push_back(copy);
    return all;
  });
  ASSERT_EQ(walls.size(), 3u);
  std::vector<Ref<IndependentTag>> tags;
  for (const Ref<Element>& w : walls)
    tags.push_back(newTag(w, as<LocationCurve>(w->get_Location())->get_Curve()->get_EndPoint(0) + XYZ(5, 2, 0)));
  // The third wall goes from 20 to 26 while the first stays, so the spacing grows from 10 to 13.
  // The walls then stand at 0, 13 and 26, and their tags at 2, 15 and 28.
  changed([&] { document->Move(walls[2], {0, 6, 0}); });
  for (const int i : {0, 1, 2}) {
    const double y = as<LocationCurve>(walls[std::size_t(i)]->get_Location())->get_Curve()->get_EndPoint(0).get_Y();
    EXPECT_NEAR(y, 13 * i, 1e-6);
    EXPECT_NEAR(tags[std::size_t(i)]->get_TagHeadPosition().get_Y(), y + 2, 1e-6) << i;
  }
}

// A dimension is drawn beside what it measures. It goes along when all of that goes the same way, and measures from
// there when only some does.
TEST_F(BesideNoted, AsDimensions) {
  const auto drawn = [](const Ref<Dimension>& d) { return as<Line>(d->get_Curve())->get_Origin(); };
  // One dimension measures between two windows of the same storey, the other between two storeys
  // of which only the upper will move.
  const auto [width, apart] = changed([&] {
    const Ref<FamilyInstance> other = create->NewFamilyInstance({514, 300, 13}, doorType, wall, upper,
                                                                Structure::StructuralType::NonStructural);
    const auto between = [&](const Ref<Element>& a, const Ref<Element>& b, const Ref<Line>& line) {
      const auto both = New<ReferenceArray>();
      both->Append(New<Reference>(a)), both->Append(New<Reference>(b));
      return create->NewDimension(section, line, both);
    };
    return std::pair(between(window, other, Line::get_Bound({504, 300, 18}, {514, 300, 18})),
                     between(level, upper, Line::get_Bound({498, 300, 0}, {498, 300, 10})));
  });
  const XYZ at = drawn(width), beside = drawn(apart);
  changed([&] { upper->set_Elevation(14); });
  // Both windows rise by 4, so the dimension between them does too.
  EXPECT_TRUE(drawn(width).IsAlmostEqualTo(at + XYZ(0, 0, 4)));
  // Only one of the two storeys has moved. The line stays in its place, and the measured value
  // grows to 14 instead.
  EXPECT_TRUE(drawn(apart).IsAlmostEqualTo(beside));
  EXPECT_NEAR(apart->get_Value().value_or(0), 14, 1e-9);
  changed([&] { window->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->Set(4.0); });
  EXPECT_TRUE(drawn(width).IsAlmostEqualTo(at + XYZ(0, 0, 4))) << "the other window is where it was";
}

// Those of a storey go up with it, though the facades stand where they were. Those before a front go with that.
TEST_F(BesideNoted, AsDimensionsBetweenFacadesThroughAllStoreys) {
  std::vector<Ref<Wall>> walls;
  Ref<Wall> front;
  const auto [across, before] = changed([&] {
    front = newWall({500, 310, 0}, {520, 310, 0});
    const Ref<Level> top = create->NewLevel(30);
    for (const double x : {500., 508., 520.}) {
      const bool isFacade = x != 508;
      // The walls at 500 and 520 are the facades: they stand on the lowest storey and reach up to
      // the one at 30. Only the wall at 508 stands on the upper storey.
      walls.push_back(create->NewWall(Line::get_Bound({x, 310, 10}, {x, 330, 10}), wallType, isFacade ? level : upper,
                                      8, 0, false, false));
      if (isFacade) walls.back()->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(top->get_Id());
    }
    const auto all = New<ReferenceArray>();
    for (const Ref<Wall>& w : walls) all->Append(New<Reference>(w));
    // The same three walls are measured twice: in the section at height 12, which is 2 above the
    // upper storey, and in the plan at y 302, which is 8 before the front.
    return std::pair(create->NewDimension(section, Line::get_Bound({500, 290, 12}, {520, 290, 12}), all),
                     create->NewDimension(first<ViewPlan>(), Line::get_Bound({500, 302, 0}, {520, 302, 0}), all));
  });
  const auto drawn = [](const Ref<Dimension>& d) { return as<Line>(d->get_Curve())->get_Origin(); };
  const auto heightOf = [&] { return drawn(across).get_Z(); };
  // Only the middle wall rises by 3, yet the dimension goes from 12 to 15, unlike one whose ends
  // move apart.
  changed([&] { upper->set_Elevation(13); });
  EXPECT_NEAR(heightOf(), 15, 1e-6);
  changed([&] {
    // The facades now reach 3 further down, but the dimension belongs to the storey and must not
    // sink with them.
    for (const int i : {0, 2}) walls[std::size_t(i)]->get_Parameter(BuiltInParameter::WALL_BASE_OFFSET)->Set(-3.0);
  });
  EXPECT_NEAR(heightOf(), 15, 1e-6);
  for (const double by : {-4., 6.}) {
    // It is read anew each time, since the moves add up: from 302 to 298, then to 304. The front
    // is not among the measured walls, and the dimension still goes with it.
    const double y = drawn(before).get_Y();
    changed([&] { document->Move(front, {0, by, 0}); });
    EXPECT_NEAR(drawn(before).get_Y(), y + by, 1e-6);
  }
}

}  // namespace
