// Groups in files of earlier versions.
#include "engine/groups/ElementGroup.h"
#include "engine/runs/QynCurve.h"
#include "interface/DB/groups/Group.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;

namespace {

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
  const std::string path = testing::TempDir() + "earlierGroups" + std::to_string(getpid()) + ".tarsil";
  XYZ at;
  changed([&] {
    for (const double height : {200, 210, 220, 230}) create->NewLevel(height);
  });
  const auto members = New<ElementSet>();
  changed([&] { members->Insert(duct({0, 0, 208}, {10, 0, 208})), members->Insert(duct({0, 5, 207}, {10, 5, 207})); });
  {
    const Ref<Group> storey = changed([&] { return create->NewGroup(members); });
    at = as<LocationPoint>(storey->get_Location())->get_Point();
    changed([&] { create->PlaceGroup(at + XYZ(0, 0, 10), storey->get_GroupType()); });
    EXPECT_EQ(heights(), (Heights{208, 207, 218, 217}));
    eng::ADocument& model = document->native();
    const auto& group = model.at<eng::ElementGroup>(storey->get_Id());
    const auto& type = model.at<eng::ElementGroupType>(group.typeId);
    changed([&] {
      eng::Spot spot = group.getTrf();
      spot.groundId = group.levelId, spot.levels = group.levels, spot.countsRuns = true;
      const eng::Definition earlier = eng::Definition::of(model, group.slots, spot);
      const auto written = model.edit(type);
      written->definition = earlier, written->hasRunsInSpace = false;
    });
  }
  const Heights before{208, 207, 228, 227};
  EXPECT_EQ(heights(), before);
  host.saveDocument(document->native(), path);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  create = document->get_Create();
  EXPECT_EQ(heights(), before);
  const auto type = first<GroupType>();
  std::vector<ElementId> ducts;
  document->native().each<eng::QynCurve>([&](const eng::QynCurve& e) { ducts.push_back(e.id()); });
  changed([&] { ElementTransformUtils::MoveElement(document, ducts[0], {0, -1, 0}); });
  EXPECT_EQ(heights(), before);
  EXPECT_NEAR(document->native().at<eng::QynCurve>(ducts[2]).getCurve()->from().y, -1, 1e-9);
  changed([&] { create->PlaceGroup(at + XYZ(50, 0, 0), type); });
  EXPECT_EQ(heights(), (Heights{208, 207, 228, 227, 208, 207}));
  changed([&] { create->PlaceGroup(at + XYZ(0, 0, 20), type); });  // from now on, all hang as high as they were drawn
  EXPECT_EQ(heights(), (Heights{208, 207, 218, 217, 208, 207, 228, 227}));
}

}  // namespace
