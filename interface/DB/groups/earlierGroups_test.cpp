// Groups in files of earlier versions.
#include "engine/groups/ElementGroup.h"
#include "engine/runs/QynCurve.h"
#include "interface/DB/groups/Group.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;

namespace {

// Reads the ducts from whichever document is open at the moment, since the test replaces it
// halfway. Heights are rounded to whole feet so that they can be compared exactly.
struct EarlierGroups : NetworkModel {
  std::vector<long> heights() {  // of all ducts, in the order in which they came
    std::vector<long> all;
    document->native().each<eng::QynCurve>(
        [&](const eng::QynCurve& e) { all.push_back(std::lround(e.getCurve()->from().z)); });
    return all;
  }
};

// There, the lines of ducts counted from their level: so they hung too high on each other storey.
TEST_F(EarlierGroups, KeepTheirDuctsWhereTheyAre) {
  using Heights = std::vector<long>;
  // The process id keeps test runs at the same time from writing to one file.
  const std::string path = testing::TempDir() + "earlierGroups" + std::to_string(getpid()) + ".tarsil";
  XYZ at;
  changed([&] {
    for (const double height : {200, 210, 220, 230}) create->NewLevel(height);
  });
  const auto members = New<ElementSet>();
  // Two different heights show if the ducts were mixed up. The comma runs the left side first,
  // which fixes the order in the lists below.
  changed([&] { members->Insert(duct({0, 0, 208}, {10, 0, 208})), members->Insert(duct({0, 5, 207}, {10, 5, 207})); });
  {
    const Ref<Group> storey = changed([&] { return create->NewGroup(members); });
    // Kept outside the block because it is needed again after reopening, when the group object of
    // the old document is no longer used.
    at = as<LocationPoint>(storey->get_Location())->get_Point();
    changed([&] { create->PlaceGroup(at + XYZ(0, 0, 10), storey->get_GroupType()); });
    EXPECT_EQ(heights(), (Heights{208, 207, 218, 217}));
    eng::ADocument& model = document->native();
    const auto& group = model.at<eng::ElementGroup>(storey->get_Id());
    const auto& type = model.at<eng::ElementGroupType>(group.typeId);
    changed([&] {
      eng::Spot spot = group.getTrf();
      // Describes the same members once more, but with their lines counted from the levels, as the
      // earlier files have it.
      spot.groundId = group.levelId, spot.levels = group.levels, spot.countsRuns = true;
      const eng::Definition earlier = eng::Definition::of(model, group.slots, spot);
      const auto written = model.edit(type);
      // The definition and the flag are changed together, as the type must say in which way its
      // lines are counted.
      written->definition = earlier, written->hasRunsInSpace = false;
    });
  }
  // The second place hangs 10 ft too high, as its storey counts twice: 208 + 10 + 10 = 228.
  const Heights before{208, 207, 228, 227};
  EXPECT_EQ(heights(), before);
  host.saveDocument(document->native(), path);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  // The old one belongs to the document that has just been replaced, so it has to be fetched anew,
  // like the type below.
  create = document->get_Create();
  EXPECT_EQ(heights(), before);
  const auto type = first<GroupType>();
  std::vector<ElementId> ducts;
  document->native().each<eng::QynCurve>([&](const eng::QynCurve& e) { ducts.push_back(e.id()); });
  // An ordinary edit in the first place. It has to reach ducts[2], the same duct in the second
  // place, without shifting that place to its proper height.
  changed([&] { ElementTransformUtils::MoveElement(document, ducts[0], {0, -1, 0}); });
  EXPECT_EQ(heights(), before);
  EXPECT_NEAR(document->native().at<eng::QynCurve>(ducts[2]).getCurve()->from().y, -1, 1e-9);
  // On the same level as the first place, both ways of counting give the same heights, so the
  // second place stays as it was.
  changed([&] { create->PlaceGroup(at + XYZ(50, 0, 0), type); });
  EXPECT_EQ(heights(), (Heights{208, 207, 228, 227, 208, 207}));
  changed([&] { create->PlaceGroup(at + XYZ(0, 0, 20), type); });  // from now on, all hang as high as they were drawn
  // Placing on another level brings the second place down to 218 and 217, while the new one gets
  // 208 + 20 and 207 + 20.
  EXPECT_EQ(heights(), (Heights{208, 207, 218, 217, 208, 207, 228, 227}));
}

using EarlierFlats = TestModel;
// There, each flat could have finishes of its own. What nobody touches stays so.
TEST_F(EarlierFlats, KeepWhatWasUnlike) {
  const auto create = document->get_Create();
  using enum BuiltInParameter;
  const auto members = New<ElementSet>();
  changed([&] {
    // A level for the flat that is placed at 17 further down.
    create->NewLevel(level->get_Elevation() + 17);
    const Ref<Wall> wall = newWall({0, 0, 0}, {20, 0, 0});
    members->Insert(wall);
    // Not inserted into the set; it comes into the group with its wall.
    newDoor(wall, {5, 0, 0});
  });
  const Ref<Group> flat = changed([&] { return create->NewGroup(members); });
  for (const double x : {100, 200}) changed([&] { create->PlaceGroup({x, 0, 0}, flat->get_GroupType()); });
  std::vector<ElementId> doors;
  eng::ADocument& model = document->native();
  model.each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) { doors.push_back(e.id()); });
  ASSERT_EQ(doors.size(), 3u);
  const auto valueOf = [&](std::size_t i, BuiltInParameter what) {
    return document->get_Element(doors[i])->get_Parameter(what);
  };
  changed([&] { valueOf(0, DOOR_FINISH)->Set("Oak"); });
  // Writes straight into the door without edit(), so that the values of the three places really
  // differ.
  const auto earlier = [&](std::size_t i, const char* finish) {  // past the group, which would share it now
    auto& door = const_cast<eng::FamilyInstance&>(model.at<eng::FamilyInstance>(doors[i]));
    door.keptParameters.change([&](auto& values) { values[ElementId(DOOR_FINISH)] = std::string(finish); });
  };
  earlier(0, "Ash"), earlier(1, "Pine"), earlier(2, "Steel");
  const auto expect = [&](const char* a, const char* b, const char* c) {
    EXPECT_EQ(valueOf(0, DOOR_FINISH)->AsString(), a);
    EXPECT_EQ(valueOf(1, DOOR_FINISH)->AsString(), b);
    EXPECT_EQ(valueOf(2, DOOR_FINISH)->AsString(), c);
  };
  // The edits start once from the first flat and once from the second, so neither may spread its
  // own finish along with them.
  for (const std::size_t i : {0, 1}) {
    changed([&] { ElementTransformUtils::MoveElement(document, doors[i], {1, 0, 0}); });
    changed([&] { valueOf(i, DOOR_FRAME_TYPE)->Set(i ? "Wide" : "Narrow"); });
    for (const std::size_t j : {0, 1, 2}) {
      // The doors begin at 5 and are moved by 1 in each pass: 6, then 7.
      EXPECT_NEAR(model.at<eng::FamilyInstance>(doors[j]).along, 6.0 + double(i), 1e-9);
      EXPECT_EQ(valueOf(j, DOOR_FRAME_TYPE)->AsString(), i ? "Wide" : "Narrow");
    }
    expect("Ash", "Pine", "Steel");
  }
  changed([&] { create->PlaceGroup({100, 0, 17}, flat->get_GroupType()); });
  expect("Ash", "Pine", "Steel");
  // Now the finish itself is edited, and only this makes the three equal again.
  changed([&] { valueOf(2, DOOR_FINISH)->Set("Glass"); });
  expect("Glass", "Glass", "Glass");
}

}  // namespace
