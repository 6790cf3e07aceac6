// Strips of concrete under the walls of a house.
#include "interface/DB/footings/ContFooting.h"
#include "engine/footings/ContFooting.h"
#include "engine/solids/extent.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

struct Footings : TestModel {
  const Ref<ContFootingType> type = first<ContFootingType>();  // 2 wide and 1 thick
  Ref<ContFooting> lay(const Ref<Wall>& wall) { return document->get_Create()->NewFoundationWall(type, wall); }
  static double volume(const Ref<Element>& e) {
    return e->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble();
  }
};

TEST_F(Footings, LieUnderTheMiddleOfTheirWall) {
  const auto [wall, strip] = changed([&] {
    const auto made = newWall(20);
    return std::pair(made, lay(made));
  });
  // Y runs across the wall, so this is the middle of its thickness, or of the strip's width.
  const auto middle = [](const Ref<Element>& e) {
    const auto box = e->get_BoundingBox(nullptr);
    return (box->get_Min().get_Y() + box->get_Max().get_Y()) / 2;
  };
  for (const auto line :
       {WallLocationLine::FinishFaceExterior, WallLocationLine::FinishFaceInterior, WallLocationLine::WallCenterline}) {
    // The wall alone is changed, here and by the flip below; the strip must follow by itself.
    changed([&] { wall->get_Parameter(BuiltInParameter::WALL_KEY_REF_PARAM)->Set(int(line)); });
    EXPECT_NEAR(middle(strip), middle(wall), 1e-9);
    changed([&] { wall->flip(); });
    EXPECT_NEAR(middle(strip), middle(wall), 1e-9);
  }
}

// Around a house of 20 x 10 with a wall across: every corner once, none missing.
TEST_F(Footings, FillTheirCornersOnce) {
  const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}};
  std::vector<Ref<Wall>> walls;
  const auto strips = changed([&] {
    std::vector<Ref<ContFooting>> all;
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
    walls.push_back(newWall({8, 0, 0}, {8, 10, 0}));
    for (const auto& wall : walls) all.push_back(lay(wall));
    return all;
  });
  const auto sum = [&] {
    double all = 0;
    for (const auto& strip : strips) all += volume(strip);
    return all;
  };
  // A strip 2 wide reaches 1 beyond the wall's line on either side. The ring is 22 x 12 outside
  // and 18 x 8 inside, 264 - 144 = 120, and the strip across fills the 8 between its inner sides,
  // 2 x 8 = 16. With a thickness of 1 the volume is 136.
  EXPECT_NEAR(sum(), 22 * 12 - 18 * 8 + 2 * 8, 1e-6);
  changed([&] { type->get_Parameter(BuiltInParameter::CONTINUOUS_FOOTING_WIDTH)->Set(3.0); });
  // Now the reach is 1.5: 23 x 13 - 17 x 7 = 180 for the ring, and 3 x 7 = 21 across it.
  EXPECT_NEAR(sum(), 23 * 13 - 17 * 7 + 3 * 7, 1e-6);
  // The sum below leaves out strips[4], which lay under this wall. The other four must still make
  // the full ring of 180.
  changed([&] { document->Delete(walls[4]); });
  double left = 0;
  for (int i = 0; i < 4; ++i) left += volume(strips[std::size_t(i)]);
  EXPECT_NEAR(left, 23 * 13 - 17 * 7, 1e-6);
}

// Under a wall on a slope, or in steps, with a doorway that leaves no gap: 20 long, 2 wide, 1 thick.
TEST_F(Footings, FollowTheUndersideOfTheirWall) {
  struct Case {
    const char* what;
    std::vector<XYZ> outline;
    // A step of 3 adds an upright piece 3 high and 1 thick, hence 20 + 3. The slope adds nothing,
    // as the thickness of 1 is measured straight down.
    double side;  // of the strip, seen from beside it
  };
  const Case cases[]{{"aslant", {{0, 0, 0}, {20, 0, 4}, {20, 0, 12}, {0, 0, 12}}, 20},
                     {"a step", {{0, 0, 0}, {8, 0, 0}, {8, 0, 3}, {20, 0, 3}, {20, 0, 12}, {0, 0, 12}}, 20 + 3},
                     {"a doorway",
                      {{0, 0, 0}, {8, 0, 0}, {8, 0, 7}, {11, 0, 7}, {11, 0, 0}, {20, 0, 0}, {20, 0, 12}, {0, 0, 12}},
                      20}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    const auto strip = changed([&] {
      const auto outline = New<CurveArray>();
      for (std::size_t i = 0; i < c.outline.size(); ++i)
        outline->Append(Line::get_Bound(c.outline[i], c.outline[(i + 1) % c.outline.size()]));
      return lay(document->get_Create()->NewWall(outline, false));
    });
    EXPECT_NEAR(volume(strip), 2 * c.side, 1e-6);
    const auto box = strip->get_BoundingBox(nullptr);
    double high = 0;
    // Picks the underside: 5 lies above its highest points, 4 on the slope and 3 on the step, but
    // below the doorway's head at 7, so the doorway gives 0.
    for (const XYZ& p : c.outline)
      if (p.get_Z() < 5) high = std::max(high, p.get_Z());
    EXPECT_NEAR(box->get_Min().get_Z(), -1, 1e-6);
    EXPECT_NEAR(box->get_Max().get_Z(), high, 1e-6);
    changed([&] { document->Delete(strip); });
  }
}

}  // namespace
