/*
 * Checks GivenForm on an extruded frame: take and regenerate must give its volume, a mirror must
 * not change it, and damaged rings must make regenerate throw GeometryError.
 */
#include "engine/forms/GivenForm.h"
#include "engine/geometry/loop.h"
#include "engine/solids/make.h"
#include "engine/testing/testModel.h"

namespace Vantrel::Engine {

struct GivenForms : Model {
  static double volumeOf(const GivenForm& form) {
    double volume = 0;
    for (const geo::SolidPtr& solid : form.getSolids()) volume += solid->mass().volume;
    return volume;
  }
};

// A frame around a hole, which is seen in a mirror; then files bring corners that nobody has.
TEST_F(GivenForms, StayWholeInMirrorsAndRefuseDamage) {
  const std::vector<geo::Vec> outline{{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {0, 3, 0}},
      hole{{1, 1, 0}, {1, 2, 0}, {3, 2, 0}, {3, 1, 0}};
  const geo::SolidPtr frame = geo::extrude(
      std::vector{geo::CurveLoop::polygon(outline, {}), geo::CurveLoop::polygon(hole, {})}, {0, 0, 1}, 0.5);
  Transaction t(document, "form");
  t.start();
  const auto& form = document.at<GivenForm>(make<GivenForm>([&](GivenForm& f) { f.take(*frame); }));
  EXPECT_EQ(document.regenerate(), Err::None);
  // The outline covers 4 by 3 and the hole 2 by 1, so 12 - 2 = 10 times the height 0.5 gives 5.
  EXPECT_NEAR(volumeOf(form), 5, 1e-9);
  document.edit(form)->transform(geo::Trf::mirror({{9, 0, 0}, {0, 1, 0}, {0, 0, 1}}));
  EXPECT_EQ(document.regenerate(), Err::None);
  EXPECT_NEAR(volumeOf(form), 5, 1e-9);
  const Arr<int> sound = form.rings;
  for (const int damage : {-1, 99, 2'000'000'000, -2'147'483'647 - 1})
    for (int at = 0; at < 6; ++at) {
      // Starts from the undamaged list each time. As the loops here have four corners, places 0
      // and 5 hold counts and 1 to 4 hold corners.
      Arr<int> rings = sound;
      rings[at] = damage;
      document.edit(form)->rings = rings;
      EXPECT_THROW(form.regenerate(document), geo::GeometryError) << at << ", " << damage;
    }
}

}  // namespace Vantrel::Engine
