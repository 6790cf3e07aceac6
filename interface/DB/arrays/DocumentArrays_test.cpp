/*
 * Repeats walls in a test model and looks at the outcome from outside: where a ray meets them,
 * what type they have, and whether the array is still there. Edits go through changed or a
 * transaction that is rolled back. The tests need no setup besides the model's own, and those that
 * loop put the model back before the next round.
 */
#include "engine/views/ViewKinds.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct ArraysOfADocument : TestModel {
  // The ray starts at the origin, 5 ft up, so a wall counts only if it crosses that line at that
  // height. Each face met gives one distance.
  std::vector<double> metAlong(const XYZ& direction) {
    std::vector<double> distances;
    const auto all = document->FindReferencesWithContextByDirection({0, 0, 5}, direction, first<View3D>());
    for (const auto& found : all) distances.push_back(found->get_Proximity());
    return distances;
  }
};

TEST_F(ArraysOfADocument, StandWhereTheLastOrTheSecondIsPut) {
  // One layer of 0.5 puts the faces 0.25 to either side of the middle, so three walls give six
  // distances.
  changed([&] { call([&] { document->native().edit(engine(wallType))->layers = {{0.5, {}}}; }); });
  for (const auto& [toLast, step] : {std::pair(false, 10.0), {true, 5.0}}) {
    Transaction t(document, "Array");
    t.Start();
    document->Array(newWall({10, -9, 0}, {10, 9, 0}), 3, toLast, XYZ(10, 0, 0));
    const std::vector<double> met = metAlong({1, 0, 0});
    ASSERT_EQ(met.size(), 6u);
    // i / 2 is the wall and i % 2 its face: with a step of 5, i = 3 gives 10 + 5 + 0.25 = 15.25.
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(met[std::size_t(i)], 10 + i / 2 * step + (i % 2 ? 0.25 : -0.25), 1e-9);
    EXPECT_TRUE(metAlong({-1, 0, 0}).empty());
    // Otherwise the next round would meet these walls as well.
    t.RollBack();
  }
}

// It names no wall: it is found there by its place.
TEST_F(ArraysOfADocument, HaveAShopFrontInEachWallAtOnce) {
  Ref<WallType> glass;
  for (const Ref<WallType>& type : document->get_WallTypes())
    if (type->get_Kind() == WallKind::Curtain) glass = type;
  const Ref<Wall> wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  changed([&] {
    LinearArray::Create(document, first<View3D>(), wall->get_Id(), 3, {0, 30, 0}, ArrayAnchorMember::Second);
  });
  changed([&] {
    // This line lies on y = 0 between the ends of the first wall alone; the copies are at y = 30
    // and 60.
    document->get_Create()->NewWall(Line::get_Bound({15, 0, 0}, {5, 0, 0}), glass, level, 8, 1, false, false);
  });
  int fronts = 0;
  for (const ElementId id : document->native().elements().idsOf(eng::classOf<eng::VWall>()))
    fronts += as<Wall>(document->get_Element(id))->get_WallType()->get_Id() == glass->get_Id();
  EXPECT_EQ(fronts, 3);
}

TEST_F(ArraysOfADocument, GoWithTheirLastMember) {
  const auto create = document->get_Create();
  const Ref<Level> storey = changed([&] { return create->NewLevel(30); });
  const Ref<Wall> wall = changed([&] {
    return create->NewWall(Line::get_Bound({0, 0, 30}, {20, 0, 30}), storey, false);
  });
  const Ref<LinearArray> row = changed([&] {
    return LinearArray::Create(document, first<View3D>(), wall->get_Id(), 3, {0, 30, 0}, ArrayAnchorMember::Second);
  });
  const auto isThere = [&, id = row->get_Id()] { return document->native().find(id) != nullptr; };
  // What goes is the wall that was repeated, and the array has to live on with the two others.
  changed([&] { document->Delete(wall); });
  ASSERT_TRUE(isThere());
  EXPECT_EQ(row->get_OrigMembers()->get_Size() + row->get_CopyMembers()->get_Size(), 2);
  for (const bool withStorey : {false, true}) {
    changed([&] {
      if (withStorey) document->Delete(storey);
      else
        for (const auto& members : {row->get_OrigMembers(), row->get_CopyMembers()})
          for (const Ref<Element>& e : members) document->Delete(e);
    });
    EXPECT_FALSE(isThere()) << withStorey;
    // Brings the two walls and the array back, so that the second round can remove them by way of
    // their storey.
    document->native().undo();
    EXPECT_EQ(row->get_OrigMembers()->get_Size(), 1);
  }
}
