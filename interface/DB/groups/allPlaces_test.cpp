// What one changes in one place of a group, all others have, once.
#include <ctime>
#include "engine/footings/ContFooting.h"
#include "engine/groups/ElementGroup.h"
#include "engine/parts/DPart.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/reinforcement/Region.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/testing/concreteModel.h"
#include "interface/testing/frameModel.h"

using namespace Vantrel::Tarsil;

namespace {

using Elements = std::vector<Ref<Element>>;

// The tests here build one storey, group it, place its type again higher up, change something in
// one place and read the native model to see what became of the others. levels[i] lies at 10 * i
// until a test moves it.
struct Storeys : FrameModel {  // four levels, 10 ft above each other
  // FrameModel is constructed before its heir's members, so level already has its value when it
  // becomes the first entry.
  std::vector<Ref<Level>> levels{level};
  Storeys() {
    changed([&] {
      for (const double height : {10, 20, 30}) levels.push_back(document->get_Create()->NewLevel(height));
    });
  }
  eng::ADocument& model() { return document->native(); }
  // Opens a transaction of its own through changed(), so the tests call it outside of one.
  Ref<Group> grouped(const Elements& elements) {
    const auto set = New<ElementSet>();
    for (const Ref<Element>& e : elements) set->Insert(e);
    return changed([&] { return document->get_Create()->NewGroup(set); });
  }
  // The heights count from the location of the given group, not from the ground: {10, 20} gives a
  // second and a third storey right above the first, each placed in a changed() of its own.
  void placeUpstairs(const Ref<Group>& storey, std::initializer_list<double> heights) {
    const XYZ at = as<LocationPoint>(storey->get_Location())->get_Point();
    for (const double up : heights)
      changed([&] { document->get_Create()->PlaceGroup(at + XYZ(0, 0, up), storey->get_GroupType()); });
  }
  // Gives the ids in the order in which each() comes to the elements. The tests rely on that
  // order: with four walls to a room, walls[1], walls[5] and walls[9] are the same wall in three
  // storeys.
  template<class E> std::vector<ElementId> all() {
    std::vector<ElementId> ids;
    model().each<E>([&](const E& e) { ids.push_back(e.id()); });
    return ids;
  }
  // Walls 0 and 2 run along x at y = 0 and y = 15, walls 1 and 3 along y at x = 20 and x = 0, all
  // counted from the given point. It opens no transaction, so it has to be called within
  // changed().
  Elements newRoom(const XYZ& at = {}) {
    Elements walls;
    const XYZ corners[]{at, at + XYZ(20, 0, 0), at + XYZ(20, 15, 0), at + XYZ(0, 15, 0)};
    // The remainder closes the ring: wall 3 runs from corner 3 back to corner 0.
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
    // With 9 ft, the walls of one storey end a foot below the next level.
    for (const Ref<Element>& w : walls) w->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(9.0);
    return walls;
  }
};

// The columns stand on the lower level, all else on the upper one.
TEST_F(Storeys, StayOnTheirLevelsWhenTheOneBelowBecomesHigher) {
  const auto create = document->get_Create();
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  Elements storey;
  changed([&] {
    for (const double x : {0, 20})
      storey.push_back(create->NewFamilyInstance(XYZ(x, 0, 0), columnType, level, StructuralType::Column));
    // What follows is built on the upper level. The two columns had to come before this line, as
    // they are made with the value that level had until now.
    level = levels[1];
    storey.push_back(beam({0, 0, 10}, {20, 0, 10}));
    storey.push_back(
        create->NewFloor(loopOf({{0, 0, 10}, {20, 0, 10}, {20, 15, 10}, {0, 15, 10}}), nullptr, level, false));
    storey.push_back(place(table, {4, 8, 10}));
  });
  // The last place lies a hair below 20. Its columns still belong to the level at 20; if they were
  // taken to the one beneath, levels[1] would hold more than the five elements asserted below.
  placeUpstairs(grouped(storey), {10, 20 - 1e-9});
  // Gives one list for each level, with the distance from the level to the underside of each
  // element on it. Rounding to a millionth swallows the 1e-9 from above, so that the lists can be
  // compared with ==.
  const auto heights = [&] {  // of all that stands on each level, above that
    std::vector<std::vector<double>> above;
    for (const Ref<Level>& l : levels) {
      above.emplace_back();
      model().elements().each([&](const eng::Element& e) {
        // Groups and arrays are left out, since their members are counted themselves. So is what
        // has no extent or cannot be moved.
        if (e.levelId == l->get_Id() && !e.getExtent().isEmpty() && !eng::cast<eng::Repeating>(&e) && e.canBeMoved())
          above.back().push_back(std::round((e.getExtent().min.z - l->get_Elevation()) * 1e6) / 1e6);
      });
    }
    return above;
  };
  const auto before = heights();
  // Three of the first place, namely beam, floor and table, and the two columns of the second
  // place, which stand on that same level.
  ASSERT_EQ(before[1].size(), 5u);
  changed([&] {
    // The levels go to 12, 22 and 32: the lowest storey becomes 12 ft high, the others stay at 10.
    for (const int i : {1, 2, 3}) levels[std::size_t(i)]->set_Elevation(10 * i + 2);
  });
  // Each element has to rise by the same 2 ft as its own level, so no distance changes.
  EXPECT_EQ(heights(), before);
  // Without this, the comparison above would also hold if the levels had never moved.
  EXPECT_EQ(levels[2]->get_Elevation(), 22);
}

TEST_F(Storeys, ShareHowHighTheirColumnsReach) {
  const Ref<FamilyInstance> column = changed([&] {
    return document->get_Create()->NewFamilyInstance(XYZ(0, 0, 0), columnType, level, StructuralType::Column);
  });
  placeUpstairs(grouped({column}), {10, 20});
  // Set only after the group has been placed, so the value has to travel from the first column to
  // the two others.
  changed([&] { column->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_OFFSET_PARAM)->Set(1.0); });
  int higher = 0;
  // Adds 1 for each column that is 11 ft high, which is the 10 ft of its storey and the offset of
  // 1.
  model().each<eng::FamilyInstance>(
      [&](const eng::FamilyInstance& e) { higher += std::abs(e.getExtent().max.z - e.getExtent().min.z - 11) < 1e-6; });
  EXPECT_EQ(higher, 3);
}

// The finish is that of all, comments and marks are each door's own.
TEST_F(Storeys, ShareAFinishAndKeepTheirComments) {
  using enum BuiltInParameter;
  Elements storey;
  changed([&] {
    storey = newRoom();
    // The door is not put into the list. It comes into the group with the wall it sits in, which
    // is why three doors are found after two more placings.
    newDoor(as<Wall>(storey[0]), {5, 0, 0});
  });
  placeUpstairs(grouped(storey), {10, 20});
  const std::vector<ElementId> doors = all<eng::FamilyInstance>();
  ASSERT_EQ(doors.size(), 3u);
  const auto textOf = [&](ElementId id, BuiltInParameter text) {
    return document->get_Element(id)->get_Parameter(text);
  };
  const auto comment = [](std::size_t i) { return String("Door " + std::to_string(i)); };
  // All three are written in one transaction with three different texts. If comments were shared,
  // at least two doors would end up with the text of another.
  changed([&] {
    for (std::size_t i = 0; i < 3; ++i) textOf(doors[i], ALL_MODEL_INSTANCE_COMMENTS)->Set(comment(i));
  });
  // Changed in the second place and not in the one that was grouped, as an edit may start from any
  // of them.
  changed([&] { textOf(doors[1], DOOR_FINISH)->Set("Oak"); });
  for (std::size_t i = 0; i < 3; ++i) {
    EXPECT_EQ(textOf(doors[i], DOOR_FINISH)->AsString(), "Oak");
    EXPECT_EQ(textOf(doors[i], ALL_MODEL_INSTANCE_COMMENTS)->AsString(), comment(i));
  }
}

// Who treats all storeys at once does to each of them what he does to one.
TEST_F(Storeys, AreTreatedOnceWhenAllAreTreated) {
  Elements storey;
  changed([&] {
    storey = newRoom();
    // The floor becomes storey[4], behind the four walls.
    storey.push_back(document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 15, 0}, {0, 15, 0}}), false));
    newDoor(as<Wall>(storey[0]), {5, 0, 0});
  });
  const auto countParts = [&] { return all<eng::DPart>().size(); };
  changed([&] { PartUtils::CreateParts(document, {storey[0]->get_Id(), storey[4]->get_Id()}); });
  // What one wall and one floor of a single storey are divided into, as the measure for three
  // storeys.
  const std::size_t once = countParts();
  ASSERT_GT(once, 1u);
  // Takes the parts back before the storey is grouped, so that the later count starts from none.
  model().undo();
  placeUpstairs(grouped(storey), {10, 20});
  const std::vector<ElementId> doors = all<eng::FamilyInstance>(), walls = all<eng::VWall>();
  ASSERT_EQ(doors.size(), 3u);
  changed([&] {  // in one call
    // The three floors and the first wall of each storey, six elements in one call.
    std::vector<ElementId> divided = all<eng::Floor>();
    for (const std::size_t i : {0, 4, 8}) divided.push_back(walls[i]);
    PartUtils::CreateParts(document, divided);
  });
  // Each place gets its parts once. If each one also handed its own parts on to the other two,
  // there would be more than three times as many.
  EXPECT_EQ(countParts(), 3 * once);
  model().undo();
  // Three doors and three copies make six; copies of copies would make more.
  changed([&] { ElementTransformUtils::CopyElements(document, doors, {6, 0, 0}); });
  EXPECT_EQ(all<eng::FamilyInstance>().size(), 6u);
  model().undo();
  changed([&] {  // and one after the other
    // Each pass changes another place of the same door, within one transaction. They count as one
    // and the same edit: the doors go from 5 to 7 along their walls, not by three times 2 to 11.
    for (const ElementId id : doors) {
      ElementTransformUtils::MoveElement(document, id, {2, 0, 0});
      as<FamilyInstance>(document->get_Element(id))->flipFacing();
    }
    for (const std::size_t i : {1, 5, 9}) {
      // Wall 1 runs along y, so its start gives the x and the height of the storey, and the door
      // is put 6 ft along it.
      const eng::geo::Vec at = model().at<eng::VWall>(walls[i]).axis->from();
      newDoor(as<Wall>(document->get_Element(walls[i])), {at.x, 6, at.z});
    }
  });
  for (const ElementId id : doors) {
    EXPECT_NEAR(model().at<eng::FamilyInstance>(id).along, 7, 1e-6);
    EXPECT_TRUE(model().at<eng::FamilyInstance>(id).flippedY);
  }
  // The three doors from before and one new one in each storey.
  EXPECT_EQ(all<eng::FamilyInstance>().size(), 6u);
  // Two edits of one wall, in two places and one transaction: both go to all.
  changed([&] {
    // walls[2] and walls[6] are the same wall in the first and the second storey. Its height comes
    // from the one and its shift from the other, so neither edit may overwrite the other when they
    // are shared.
    document->get_Element(walls[2])->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(7.0);
    ElementTransformUtils::MoveElement(document, walls[6], {0, 1, 0});
  });
  for (const std::size_t i : {2, 6, 10}) {
    // The wall lay at y = 15 and was moved by 1, hence the 16 below.
    EXPECT_EQ(model().at<eng::VWall>(walls[i]).height, 7);
    EXPECT_NEAR(model().at<eng::VWall>(walls[i]).axis->from().y, 16, 1e-6);
  }
}

// Somebody, or an add-in for him, looks what would come of it, and takes it back. Then he does it.
TEST_F(Storeys, DoWhatSomebodyHasTriedBefore) {
  // Each way runs the move twice and takes one of the two back, so that exactly one of them
  // counts. The loop below relies on this when it adds 2 for each way.
  const struct {
    const char* how;
    std::function<void(const std::function<void()>& move)> run;
  } ways[]{
      {"in a transaction",
       [&](const auto& move) {
         changed([&] {
           SubTransaction trial(document);
           trial.Start();
           move();
           // Lets the model work out what follows from the trial move, so that RollBack has to
           // take back more than the move itself.
           document->Regenerate();
           trial.RollBack();
           // The same move with the same values, but this time it stays. If anything of the trial
           // were still taken as done, the doors would not all end up 2 ft further.
           move();
         });
       }},
      {"behind it in the same transaction",
       [&](const auto& move) {
         changed([&] {
           // This one is made before the trial begins and has to outlive its rollback, in the
           // other places too.
           move();
           SubTransaction trial(document);
           trial.Start();
           move();
           document->Regenerate();
           trial.RollBack();
         });
       }},
      {"in a group of transactions",
       [&](const auto& move) {
         TransactionGroup all(document);
         all.Start();
         Transaction trial(document, "Try");
         trial.Start();
         move();
         document->Regenerate();
         // The trial is closed before changed() opens the transaction that counts; the group
         // around both stays open until its Commit.
         trial.RollBack();
         changed(move);
         all.Commit();
       }},
  };
  double y = 0;
  for (const bool isRow : {false, true}) {
    Elements storey;
    changed([&] {
      storey = newRoom({0, y, 0});
      // The door is the fifth element, so storey[4] is what the moves below take hold of.
      storey.push_back(newDoor(as<Wall>(storey[0]), {5, y, 0}));
    });
    // The second room is built 100 ft further on, clear of the first one, which stays in the
    // model.
    y += 100;
    if (isRow) {
      std::vector<ElementId> ids;
      for (const Ref<Element>& e : storey) ids.push_back(e->get_Id());
      // Three members, each 10 ft above the last, stand at the same heights as the three places of
      // the group in the other pass.
      changed([&] { LinearArray::Create(document, first<View>(), ids, 3, {0, 0, 10}, ArrayAnchorMember::Second); });
    } else placeUpstairs(grouped(storey), {10, 20});
    double along = 5;
    for (const auto& way : ways) {
      SCOPED_TRACE(std::string(way.how) + (isRow ? ", in a row" : ""));
      way.run([&] { ElementTransformUtils::MoveElement(document, storey[4]->get_Id(), {2, 0, 0}); });
      // The moves add up over the three ways: 7, 9 and 11.
      along += 2;
      const std::vector<ElementId> doors = all<eng::FamilyInstance>();
      ASSERT_EQ(doors.size(), isRow ? 6u : 3u);
      // In the second pass, the first three doors are those of the group from the first pass,
      // which are not moved any more and are skipped.
      for (std::size_t i = isRow ? 3 : 0; i < doors.size(); ++i)
        EXPECT_NEAR(model().at<eng::FamilyInstance>(doors[i]).along, along, 1e-6);
    }
  }
}

// He has changed one of them, and only looks how more or fewer of them would do.
TEST_F(Storeys, KeepAnEditWhileAnotherNumberIsTried) {
  // Each of the twelve rows starts 30 ft beyond the one before. Its walls are 20 ft long, so a gap
  // of 10 ft keeps the rows from touching.
  double x = 0;
  for (const ArrayAnchorMember anchor : {ArrayAnchorMember::Second, ArrayAnchorMember::Last})
    for (const int tried : {2, 5})
      for (const std::size_t edited : {0, 1, 2}) {
        SCOPED_TRACE(std::to_string(edited) + (anchor == ArrayAnchorMember::Last ? ", to the last, " : ", ") +
                     std::to_string(tried));
        const std::size_t before = all<eng::VWall>().size();
        const auto row = changed([&] {
          x += 30;
          const ElementId wall = newWall({x, 0, 0}, {x + 20, 0, 0})->get_Id();
          return LinearArray::Create(document, first<View>(), wall, 3, {0, 20, 0}, anchor);
        });
        std::vector<ElementId> walls = all<eng::VWall>();
        // Drops the walls of the earlier rows. This works because the new ones come last.
        walls.erase(walls.begin(), walls.begin() + std::ptrdiff_t(before));
        ASSERT_EQ(walls.size(), 3u);
        changed([&] {
          // The edit belongs to the transaction and not to the trial, so RollBack must spare it
          // while it restores the number of members. With 2 tried and the third wall edited, the
          // edited wall itself has no place in the row during the trial.
          document->get_Element(walls[edited])->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(7.0);
          SubTransaction trial(document);
          trial.Start();
          row->set_NumMembers(tried);
          document->Regenerate();
          trial.RollBack();
        });
        // The ids were taken before the trial, so the walls must also come back under their old
        // ids.
        for (const ElementId id : walls) EXPECT_EQ(model().at<eng::VWall>(id).height, 7);
      }
}

// A house gets a cellar: what stood below its lowest storey stands below that.
TEST_F(Storeys, StandOnTheFootingsOfTheLowestOne) {
  for (const bool isCopied : {false, true}) {
    SCOPED_TRACE(isCopied ? "copied" : "placed");
    // The first storey stands at 20, so that there are two levels beneath it for the cellars.
    level = levels[2];
    const auto wall = changed([&] { return newWall({0, 0, 20}, {20, 0, 20}); });
    const auto strip = changed(
        [&] { return document->get_Create()->NewFoundationWall(first<ContFootingType>(), wall); });
    const auto storey = grouped({wall, strip});
    placeUpstairs(storey, {10});
    const auto heights = [&] {
      std::vector<double> tops;
      model().each<eng::ContFooting>([&](const eng::ContFooting& e) { tops.push_back(e.getExtent().max.z); });
      return tops;
    };
    // The place at 30 has no footing, as it has a storey below it.
    EXPECT_EQ(heights(), std::vector{20.0});
    ElementId lowest = storey->get_Id();
    // Both ways reach 10 and then 0. Placing counts from the first storey, while each copy is made
    // from the one before and goes down by 10.
    for (const double down : {-10, -20}) {
      if (!isCopied) placeUpstairs(storey, {down});
      else lowest = changed([&] { return ElementTransformUtils::CopyElement(document, lowest, {0, 0, -10})[0]; });
      // There is one footing at a time: the new lowest storey has it, and the one above has lost
      // its own.
      EXPECT_EQ(heights(), std::vector{20 + down});
    }
    changed([&] {
      // all() hands over a finished list, so deleting does not disturb the loop. The second pass
      // then starts without groups.
      for (const ElementId id : all<eng::ElementGroup>()) document->Delete(id);
    });
  }
}

// Upper storeys have none of their own, but whoever copies one to the ground means a house there.
TEST_F(Storeys, HaveFootingsWhereverTheyStandOnTheGround) {
  changed([&] { document->get_Create()->NewLevel(-10); });
  const auto wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  const auto strip = changed([&] { return document->get_Create()->NewFoundationWall(first<ContFootingType>(), wall); });
  const auto storey = grouped({wall, strip});
  placeUpstairs(storey, {10, 20});
  // The first of the upper places, at 10. It has no footing that could be copied, so whatever a
  // copy gets must come from what the group's type knows.
  const ElementId upper = all<eng::ElementGroup>()[1];
  // The vector counts from that place at 10: -10 in z leads to the ground and -20 to the cellar
  // level.
  const auto copied = [&](const XYZ& by) {
    return changed([&] { return ElementTransformUtils::CopyElement(document, upper, by)[0]; });
  };
  const auto footings = [&] {
    // A multiset makes the order irrelevant and still shows a footing that is there twice.
    std::multiset<std::pair<double, double>> all;  // where they begin, and their heights
    model().each<eng::ContFooting>([&](const eng::ContFooting& e) {
      all.insert({std::round(e.getExtent().min.x), std::round(e.getExtent().max.z)});
    });
    return all;
  };
  using All = std::multiset<std::pair<double, double>>;
  const double x = footings().begin()->first;
  EXPECT_EQ(footings(), (All{{x, 0}}));
  copied({50, 0, 0});  // above a shop
  EXPECT_EQ(footings(), (All{{x, 0}}));
  copied({100, 0, -10});
  EXPECT_EQ(footings(), (All{{x, 0}, {x + 100, 0}}));
  const ElementId cellar = copied({0, 0, -20});
  // The cellar stands right below the first house and takes over its footing, from 0 to -10. The
  // copy 100 ft away keeps its own.
  EXPECT_EQ(footings(), (All{{x, -10}, {x + 100, 0}}));
  // One undo for each of the three copies.
  for (int i = 0; i < 3; ++i) model().undo();
  EXPECT_EQ(footings(), (All{{x, 0}}));
  EXPECT_FALSE(model().find(cellar));
  changed([&] { document->Delete(storey); });
  // The two places left hang at 10 and 20, and do not get a footing just because the one below
  // them is gone.
  EXPECT_EQ(footings(), All());
  copied({0, 0, -10});
  EXPECT_EQ(footings(), (All{{x, 0}}));
}

// Each table stands on the floor that is there, whatever the first one knew of its height.
TEST_F(Storeys, KeepTheirRowWhenTheirFloorHasRisen) {
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  Ref<Floor> floor;
  std::vector<ElementId> ids;
  changed([&] {
    // Reaches from -5 to 60, so the tables at 0, 10 and 20 all stand on it.
    floor = document->get_Create()->NewFloor(loopOf({{-5, -5, 0}, {60, -5, 0}, {60, 9, 0}, {-5, 9, 0}}), false);
    ids.push_back(document->get_Create()
                      ->NewFamilyInstance({0, 0, 0}, table, floor, level, StructuralType::NonStructural)
                      ->get_Id());
    LinearArray::Create(document, first<View>(), ids, 3, {10, 0, 0}, ArrayAnchorMember::Second);
  });
  changed([&] { floor->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(0.5); });
  ids = all<eng::FamilyInstance>();
  ASSERT_EQ(ids.size(), 3u);
  // Only a comment changes, but the row deals with its members again. None of the tables may fall
  // back to the height 0 at which the row was made.
  changed(
      [&] { document->get_Element(ids[1])->get_Parameter(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS)->Set("Oak"); });
  for (const ElementId id : ids) EXPECT_NEAR(model().at<eng::FamilyInstance>(id).position.get_Z(), 0.5, 1e-6);
}

// It took two minutes for 64.
TEST_F(Storeys, RiseInARowAsFastAsTheyStandAlongALevel) {
  const auto timeFor = [&](const XYZ& at, const XYZ& step) {
    std::vector<ElementId> ids;
    changed([&] {
      for (const Ref<Element>& e : newRoom(at)) ids.push_back(e->get_Id());
      const auto sides = loopOf({at, at + XYZ(20, 0, 0), at + XYZ(20, 15, 0), at + XYZ(0, 15, 0)});
      ids.push_back(document->get_Create()->NewFloor(sides, false)->get_Id());
    });
    // The clock starts when the room is built, so only the array and the one move are measured.
    const std::clock_t begin = std::clock();
    changed([&] { LinearArray::Create(document, first<View>(), ids, 64, step, ArrayAnchorMember::Second); });
    // An edit after the array, which has to reach the other 63 rooms as well.
    changed([&] { ElementTransformUtils::MoveElement(document, ids[0], {0, -1, 0}); });
    return double(std::clock() - begin) / CLOCKS_PER_SEC;
  };
  // The rooms in the first row lie 40 ft apart. Those in the second are stacked up to 630 ft, far
  // above the highest level at 30.
  const double along = timeFor({0, 0, 0}, {0, 40, 0}), up = timeFor({500, 0, 0}, {0, 0, 10});
  // The half second keeps very short times from deciding: if the first row takes 0.1 s, the second
  // may take 1.5 s.
  EXPECT_LT(up, 10 * along + 0.5);
}

}  // namespace

namespace Vantrel::Tarsil::DB::Structure {

// Bars over an area and along a path: their spacing and their length.
TEST_F(ConcreteModel, BarsAreAlikeInAllPlacesOfAGroup) {
  Ref<Floor> slab;
  Ref<AreaReinforcement> area;
  Ref<PathReinforcement> path;
  changed([&] { slab = newSlab(); });
  changed([&] {
    area = document->get_Create()->NewAreaReinforcement(slab, loopOf({{2, 2, 0}, {28, 2, 0}, {28, 18, 0}, {2, 18, 0}}),
                                                        {1, 0, 0});
    const auto line = New<CurveArray>();
    line->Append(Line::get_Bound({0, 0, 0}, {30, 0, 0}));
    path = document->get_Create()->NewPathReinforcement(slab, line, false);
  });
  const auto members = New<ElementSet>();
  // Only the slab is put in. The reinforcement in it comes along, so two places have four regions.
  members->Insert(slab);
  const Ref<Group> group = changed([&] { return document->get_Create()->NewGroup(members); });
  changed([&] { document->get_Create()->PlaceGroup({200, 0, 0}, group->get_GroupType()); });
  // Total lengths in thousandths, sorted so that equal ones lie side by side whatever order the
  // regions come in.
  const auto lengths = [&] {
    std::vector<long> all;
    document->native().each<eng::ReinforcementRegion>(
        [&](const eng::ReinforcementRegion& e) { all.push_back(std::lround(e.getTotalLength() * 1e3)); });
    std::sort(all.begin(), all.end());
    return all;
  };
  const std::vector<long> before = lengths();
  ASSERT_EQ(before.size(), 4u);
  changed([&] {
    area->get_Parameter(BuiltInParameter::REBAR_SYSTEM_SPACING_TOP_DIR_1)->Set(0.5);
    path->get_Parameter(BuiltInParameter::PATH_REIN_LENGTH_1)->Set(4.0);
  });
  const std::vector<long> after = lengths();
  EXPECT_NE(after, before);
  // If only one place had followed the edits, its lengths would differ from those of the other and
  // the pairs would break.
  EXPECT_EQ(after[0], after[1]);
  EXPECT_EQ(after[2], after[3]);
}

// On thick columns below and thinner ones above, each beam begins elsewhere, and its bars with it.
TEST_F(ConcreteModel, BarsReachFromCoverToCoverOnAnyColumns) {
  // Replaces the fixture's document by one from the template, in which the families and levels
  // used below are looked up by name.
  document = application->NewProjectDocument("Default");
  // The pointer serves only to let T be deduced; its value is not used. An empty name takes the
  // first element of that class.
  const auto typeCalled = [&]<class T>(const std::string& name, const T*) {
    Ref<T> found;
    document->native().elements().each(eng::classOf<typename T::Engine>(), [&](const eng::Element& e) {
      if (!found && (name.empty() || e.getName() == name)) found = wrap<T>(&e);
    });
    return found;
  };
  // Compares the family as well as the type, since a type name such as a size need not be unique.
  // Stays null if nothing fits.
  const auto symbol = [&](const char* family, const char* name) {
    Ref<FamilySymbol> found;
    document->native().each<eng::FamilySymbol>([&](const eng::FamilySymbol& e) {
      if (e.getName() == name && document->native().at<eng::Family>(e.familyId).getName() == family)
        found = wrap<FamilySymbol>(&e);
    });
    return found;
  };
  const auto create = document->get_Create();
  const Ref<Level> levels[]{typeCalled("Level 1", (Level*)nullptr), typeCalled("Level 2", (Level*)nullptr),
                            changed([&] { return create->NewLevel(20); })};
  std::vector<Ref<FamilyInstance>> columns;
  const auto members = New<ElementSet>();
  changed([&] {
    // Brings the level to the 10 ft that the heights of the upper columns, 10.0 * storey, count
    // on.
    levels[1]->set_Elevation(10);
    for (const int storey : {0, 1})
      for (const double x : {0, 20})
        columns.push_back(create->NewFamilyInstance(
            {x, 0, 10.0 * storey}, symbol("Rectangular concrete column", storey ? "12 x 12 in" : "18 x 18 in"),
            levels[storey], StructuralType::Column));
    const auto beam = create->NewFamilyInstance(Line::get_Bound({0, 0, 10}, {20, 0, 10}),
                                                symbol("Concrete beam", "12 x 24 in"), levels[1], StructuralType::Beam);
    // The beam has to be fitted between its columns before its extent is read, as the bar is drawn
    // from that extent.
    document->Regenerate();
    const eng::geo::Extent box = beam->native().getExtent();
    Rebar::CreateFromCurves(document, RebarStyle::Standard, typeCalled("", (RebarBarType*)nullptr), nullptr, nullptr,
                            beam, {0, 1, 0}, {Line::get_Bound({box.min.x + cover, 0, 9}, {box.max.x - cover, 0, 9})},
                            RebarHookOrientation::Left, RebarHookOrientation::Left, true, true);
    members->Insert(beam);
  });
  // For each set of bars: the gap at both ends of the beam in thousandths of a foot, then the
  // length of the beam in hundredths.
  const auto gaps = [&] {
    std::string all;
    document->native().each<eng::Rebar>([&](const eng::Rebar& bars) {
      const eng::geo::Extent host = document->get_Element(bars.hostId)->native().getExtent(), own = bars.getExtent();
      for (const double gap : {own.min.x - host.min.x, host.max.x - own.max.x})
        all += std::to_string(std::lround(gap * 1000)) + " ";
      all += std::to_string(std::lround((host.max.x - host.min.x) * 100)) + "; ";
    });
    return all;
  };
  // The columns stand 20 ft apart and are 1.5 ft thick. Half of each takes 0.75 ft, which leaves
  // 18.5 ft for the beam.
  EXPECT_EQ(gaps(), "125 125 1850; ");
  const auto group = changed([&] { return create->NewGroup(members); });
  changed([&] {
    create->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 0, 10), group->get_GroupType());
  });
  // Upstairs the columns are 1 ft thick, so the beam is 19 ft long and its bars are longer too,
  // with the same gaps.
  EXPECT_EQ(gaps(), "125 125 1850; 125 125 1900; ");
  // The columns are not in the group. Thickening the upper two shortens only the beam between
  // them, and its bars have to follow.
  changed([&] {
    for (const std::size_t i : {2, 3})
      columns[i]->ChangeTypeId(symbol("Rectangular concrete column", "18 x 18 in")->get_Id());
  });
  EXPECT_EQ(gaps(), "125 125 1850; 125 125 1850; ");
}

}  // namespace Vantrel::Tarsil::DB::Structure
