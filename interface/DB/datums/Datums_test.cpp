// Levels, grids and reference planes.
#include "interface/DB/datums/Datums.h"
#include <cmath>
#include "engine/datums/Grid.h"
#include "engine/views/Page.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The copies made by copyOf all get the same name, so a test can copy one type of each kind but
// not the same kind twice.
struct Datums : TestModel {
  Ref<Creation::Document> create = document->get_Create();
  template<class T> Ref<T> copyOf(const Ref<T>& type) { return as<T>(type->Duplicate("Another")); }
};

TEST_F(Datums, HaveTypesOfTheirOwnKind) {
  changed([&] {
    const Ref<Grid> grid = create->NewGrid(Line::get_Bound({}, {9, 0, 0}));
    const Ref<LevelType> levelType = copyOf(level->get_LevelType());
    const Ref<GridType> gridType = copyOf(grid->get_GridType());
    level->set_LevelType(levelType);
    grid->set_GridType(gridType);
    EXPECT_EQ(level->get_LevelType()->get_Id(), levelType->get_Id());
    EXPECT_EQ(grid->get_GridType()->get_Id(), gridType->get_Id());
    // The exception carries the name of the setter's argument, not of the variable passed here.
    const Ref<GridType> none;
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] { grid->set_GridType(none); }).get_ParamName(), "value");
  });
  EXPECT_EQ(level->get_PlaneReference()->get_ElementId(), level->get_Id());
  EXPECT_EQ(level->get_ProjectElevation(), level->get_Elevation());
}

TEST_F(Datums, AGridGivesOneCurveThatFollowsIt) {
  // Drawn at height 5, to show that the curve is brought down to height 0.
  const Ref<Grid> grid = changed([&] { return create->NewGrid(Line::get_Bound({0, 0, 5}, {9, 0, 5})); });
  const Ref<DB::Curve> line = grid->get_Curve();
  EXPECT_FALSE(grid->get_IsCurved());
  EXPECT_TRUE(line->get_EndPoint(1).IsAlmostEqualTo({9, 0, 0})) << "at the height of the origin";
  changed([&] { document->Move(grid, {0, 2, 3}); });
  // This call does more than compare: get_Curve writes the new position into the curve already
  // given out. The check of the end point below relies on it. Of the move by (0, 2, 3), the 3 in
  // height doesn't show in the curve.
  EXPECT_EQ(grid->get_Curve(), line);
  EXPECT_TRUE(line->get_EndPoint(1).IsAlmostEqualTo({9, 2, 0}));
  EXPECT_EQ(line->get_Reference()->get_ElementId(), grid->get_Id());
  EXPECT_TRUE(as<Line>(grid->GetGeometryObjectFromReference(line->get_Reference())));

  // Half a circle of radius 1, from (0, 0) by way of (1, 1) to (2, 0), so its length is pi.
  const auto arc = eng::geo::Curve::arc({0, 0, 0}, {2, 0, 0}, {1, 1, 0});
  // Put straight into the engine's grid, to change the kind of its curve from line to arc while
  // the wrapper still remembers the line.
  changed([&] { document->native().edit(static_cast<const eng::Grid&>(grid->native()))->line = arc; });
  EXPECT_TRUE(grid->get_IsCurved());
  const Ref<DB::Curve> curved = grid->get_Curve();
  EXPECT_TRUE(as<Arc>(curved));
  // The grid still remembers this curve. Asked again, it must notice that it was disposed and give
  // a new one instead of failing.
  curved->Dispose();
  EXPECT_NEAR(grid->get_Curve()->get_Length(), std::acos(-1), 1e-9);
}

TEST_F(Datums, GridsReachAllLevelsWhenAsked) {
  const Ref<Grid> grid = changed([&] { return create->NewGrid(Line::get_Bound({}, {9, 0, 0})); });
  const auto top = [&] { return grid->get_BoundingBox(nullptr)->get_Max().get_Z(); };
  EXPECT_EQ(top(), 10);
  changed([&] { create->NewLevel(50); });
  // A new level alone doesn't stretch a grid that is there already.
  EXPECT_EQ(top(), 10);
  changed([&] { grid->ExtendToAllLevels(); });
  // Ten above the highest level, which is now at 50.
  EXPECT_EQ(top(), 60);
  changed([&] {
    // With this view gone no plan is left, which ExtendToAllLevels must refuse.
    document->Delete(first<View>());
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { grid->ExtendToAllLevels(); }).get_Message(),
              "There are no plan views in the document");
  });
}

// A building was to become higher. Its grids have their heads in sections where they would have been drawn now.
TEST_F(Datums, HeadsOfGridsComeDownWithTheHighestLevel) {
  const Ref<Level> eaves = changed([&] { return create->NewLevel(40); });
  changed([&] { create->NewGrid(Line::get_Bound({5, 0, 0}, {5, 30, 0})); });
  const Ref<View> section = changed([&] {
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // The view's upward direction is the model's height, and its third axis is the cross product
    // of the other two, (0, -1, 0). The box's depth from -50 to 0 thus covers y from 0 to 50, and
    // the grids running along y are seen end on.
    upright->set_BasisX({1, 0, 0}), upright->set_BasisY({0, 0, 1}), upright->set_BasisZ({0, -1, 0});
    box->set_Transform(upright);
    box->set_Min({-20, -20, -50}), box->set_Max({30, 70, 0});
    return create->NewViewSection(box);
  });
  const auto heads = [&] {
    std::vector<double> all;
    const auto& view = static_cast<const eng::DBView&>(section->native());
    // The page is taken anew at each call, so the heads are those of the model as it is now. Their
    // v is the height on the page.
    for (const eng::Text& t : draw(eng::takePage(view), 0).texts)
      if (t.category == BuiltInCategory::OST_Grids) all.push_back(t.at.v);
    return all;
  };
  const std::vector<double> high = heads();
  ASSERT_EQ(high.size(), 1u);
  // The highest level drops from 40 to 10, and the head of the grid made before must come down
  // with it.
  changed([&] { eaves->set_Elevation(10); });
  const std::vector<double> low = heads();
  ASSERT_EQ(low.size(), 1u);
  EXPECT_LT(low[0], high[0]);
  changed([&] { create->NewGrid(Line::get_Bound({15, 0, 0}, {15, 30, 0})); });
  const std::vector<double> both = heads();
  ASSERT_EQ(both.size(), 2u);
  // A grid made after the change has its head at the same height as the older one, so the older
  // one stands where it would be drawn now.
  EXPECT_NEAR(both[0], both[1], 1e-9);
}

TEST_F(Datums, GridsAreNumberedAndMadeAllOrNone) {
  const auto curves = New<CurveArray>();
  for (const double y : {0, 5}) curves->Append(Line::get_Bound({0, y, 0}, {9, y, 0}));
  std::string names;
  for (const Ref<Element>& grid : changed([&] { return create->NewGrids(curves); })) names += grid->get_Name();
  // The names "1" and "2", one after the other.
  EXPECT_EQ(names, "12");
  // In order: a line that rises by 1, one that is upright, one without ends, and an arc that
  // stands upright. The last is refused with an empty message.
  const struct {
    Ref<DB::Curve> curve;
    const char* message;
  } cases[] = {
      {Line::get_Bound({}, {9, 0, 1}), "Can't create grid with the input curve."},
      {Line::get_Bound({}, {0, 0, 1}), "Can't create grid with the input curve."},
      {Line::get_Unbound({}, {1, 0, 0}), "Can't create grid with the unbounded curve."},
      {Curve::of(eng::geo::Curve::arc({0, 0, 0}, {2, 0, 0}, {1, 0, 1})), ""},
  };
  for (const auto& c : cases) {
    const auto bad = New<CurveArray>();
    // A good curve goes first, so a grid would be left behind if the curves were made one by one
    // without taking back.
    bad->Append(curves->get_Item(0));
    bad->Append(c.curve);
    changed(
        [&] { EXPECT_EQ(thrownBy<ApplicationException>([&] { create->NewGrids(bad); }).get_Message(), c.message); });
  }
  int grids = 0;
  document->native().elements().each(eng::classOf<eng::Grid>(), [&](const eng::Element&) { ++grids; });
  // Just the two from the start: none of the four failed calls has left its first grid.
  EXPECT_EQ(grids, 2);
}

TEST_F(Datums, LevelsTakeTheFirstNameThatIsFree) {
  changed([&] {
    const auto nameOfNext = [&](double elevation) { return create->NewLevel(elevation)->get_Name(); };
    EXPECT_EQ(nameOfNext(10), String("Level 2"));
    const Ref<Level> third = create->NewLevel(20);
    // The length of 7 takes in the three zero characters after "Roof"; without it the string would
    // end before them. The name must come back without them.
    third->set_Name(std::string("Roof\0\0\0", 7));  // from a record of fixed length
    EXPECT_EQ(third->get_Name(), "Roof");
    // Renaming the third level has freed "Level 3", so the next one takes it and the one after
    // goes on with 4.
    EXPECT_EQ(nameOfNext(30), String("Level 3"));
    EXPECT_EQ(nameOfNext(40), String("Level 4"));
    // A name that another level bears is refused.
    EXPECT_THROW(create->NewLevel(50)->set_Name("Roof"), ArgumentException);
  });
}

TEST_F(Datums, AReferencePlaneTurnsAboutItsUprightDirectionOnly) {
  const Ref<ReferencePlane> plane = changed([&] {
    // The third argument is a point of the plane, not a direction. Its 1 along the line from free
    // end to bubble end has no effect; its 7 in height makes the plane upright.
    return create->NewReferencePlane2({4, 0, 0}, {0, 0, 0}, {1, 0, 7}, first<View>());
  });
  const auto expect = [&](const char* what, const XYZ& bubble, const XYZ& free, const XYZ& direction,
                          const XYZ& normal) {
    // The order matches that of the wanted values, so the index in a failure message tells which
    // of the four is off.
    const XYZ now[] = {plane->get_BubbleEnd(), plane->get_FreeEnd(), plane->get_Direction(), plane->get_Normal()};
    const XYZ wanted[] = {bubble, free, direction, normal};
    for (int i = 0; i < 4; ++i) EXPECT_LT(now[i].DistanceTo(wanted[i]), 1e-9) << what << " " << i << now[i].ToString();
    EXPECT_LT(plane->get_Plane()->get_Normal().DistanceTo(normal), 1e-9) << what;
    EXPECT_LT(plane->get_Plane()->get_Origin().DistanceTo(free), 1e-9) << what;
  };
  expect("new", {4, 0, 0}, {0, 0, 0}, {1, 0, 0}, {0, -1, 0});
  changed([&] {
    // The direction now runs from the free end to the bubble end along y, and the normal is its
    // cross product with the upright direction: (0, 1, 0) x (0, 0, 1) = (1, 0, 0).
    plane->set_BubbleEnd({0, 3, 0});
    expect("turned", {0, 3, 0}, {0, 0, 0}, {0, 1, 0}, {1, 0, 0});
    // The bubble end passes to the other side of the free end, yet the direction stays (0, 1, 0).
    // It therefore need not point from the free end to the bubble end.
    plane->set_BubbleEnd({0, -2, 0});
    expect("on the far side", {0, -2, 0}, {0, 0, 0}, {0, 1, 0}, {1, 0, 0});
    plane->set_FreeEnd({0, 1, 0});
    expect("the other end", {0, -2, 0}, {0, 1, 0}, {0, 1, 0}, {1, 0, 0});
    // This turns the direction and with it the normal, but moves neither end.
    plane->set_Direction({0, -5, 0});
    expect("turned round", {0, -2, 0}, {0, 1, 0}, {0, -1, 0}, {-1, 0, 0});
    plane->Flip();
    expect("flipped", {0, -2, 0}, {0, 1, 0}, {0, -1, 0}, {1, 0, 0});
    // The setters get equal ends, an end barely out of the plane, ends much too far away, no
    // direction and a slanting one. The creating calls get a second direction along the line,
    // equal ends, and a third point on the line. None of these gives a plane that can be kept.
    for (const std::function<void()>& wrong : std::initializer_list<std::function<void()>>{
             [&] { plane->set_BubbleEnd(plane->get_FreeEnd()); },
             [&] {
               plane->set_BubbleEnd({0, -2, 1e-8});
             },
             [&] {
               plane->set_BubbleEnd({0, 1e10, 0});
             },
             [&] {
               plane->set_FreeEnd({0, 1e100, 0});
             },
             [&] { plane->set_Direction({}); },
             [&] {
               plane->set_Direction({0, 1, 1});
             },
             [&] {
               create->NewReferencePlane({1, 0, 0}, {}, {1, 0, 0}, nullptr);
             },
             [&] {
               create->NewReferencePlane({1, 0, 0}, {1, 0, 0}, {0, 0, 1}, nullptr);
             },
             [&] {
               create->NewReferencePlane2({1, 0, 0}, {}, {2, 0, 0}, nullptr);
             }}) {
      const auto x = thrownBy<ArgumentException>(wrong);
      EXPECT_EQ(x.get_Message() + x.get_ParamName(), "");
    }
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] { plane->set_FreeEnd(nullptr); }).get_ParamName(), "");
    // Every refused change must leave the plane untouched, so this repeats the values from after
    // the flip.
    expect("as it was", {0, -2, 0}, {0, 1, 0}, {0, -1, 0}, {1, 0, 0});
    EXPECT_FALSE(plane->get_ViewSpecific()) << "all views of the model show it";
    const auto sheet = create->NewViewDrafting();
    // Made in a drafting view, a plane belongs to that view, unlike the one above, which was made
    // with a view of the model.
    EXPECT_EQ(create->NewReferencePlane({1, 0, 0}, {}, {0, 0, 1}, sheet)->get_OwnerViewId(), sheet->get_Id());
    plane->set_Name("Axis");
  });
  EXPECT_EQ(plane->get_Name(), String("Axis"));
  EXPECT_EQ(plane->get_Reference()->get_ElementId(), plane->get_Id());
  changed([&] { document->Move(plane, {0, 0, 4}); });
  // Both ends rise by 4; the direction and the normal aren't positions and stay the same.
  expect("moved", {0, -2, 4}, {0, 1, 4}, {0, -1, 0}, {1, 0, 0});
}
