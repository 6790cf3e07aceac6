#include "engine/views/ViewKinds.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct ArraysOfADocument : TestModel {
  std::vector<double> metAlong(const XYZ& direction) {
    std::vector<double> distances;
    const auto all = document->FindReferencesWithContextByDirection({0, 0, 5}, direction, first<View3D>());
    for (const auto& found : all) distances.push_back(found->get_Proximity());
    return distances;
  }
};

TEST_F(ArraysOfADocument, StandWhereTheLastOrTheSecondIsPut) {
  changed([&] { call([&] { document->native().edit(engine(wallType))->layers = {{0.5, {}}}; }); });
  for (const auto& [toLast, step] : {std::pair(false, 10.0), {true, 5.0}}) {
    Transaction t(document, "Array");
    t.Start();
    document->Array(newWall({10, -9, 0}, {10, 9, 0}), 3, toLast, XYZ(10, 0, 0));
    const std::vector<double> met = metAlong({1, 0, 0});
    ASSERT_EQ(met.size(), 6u);
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(met[std::size_t(i)], 10 + i / 2 * step + (i % 2 ? 0.25 : -0.25), 1e-9);
    EXPECT_TRUE(metAlong({-1, 0, 0}).empty());
    t.RollBack();
  }
}
