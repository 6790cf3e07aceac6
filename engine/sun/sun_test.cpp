/*
 * Compares sunAt and daylightOf with expected positions and times, on both sides of the equator
 * and near the pole.
 */
#include "engine/sun/sun.h"
#include <gtest/gtest.h>
#include <cmath>
#include <numbers>

using namespace Vantrel::Engine;

constexpr double kDegree = std::numbers::pi / 180;

// Against the almanac, which knows the sun to the second.
TEST(Sun, StandsWhereTheAlmanacSays) {
  struct Case {
    const char* what;
    double latitude, longitude;
    std::int64_t time;
    double azimuth, altitude;
  };
  const Case cases[]{
      {"overhead at the equator, 20 March 2011, 12:07", 0, 0, 1300622820, -1, 89.8},
      {"Greenwich, 21 June 2000, 12:02", 51.48, 0, 961588920, 180, 61.96},
      {"Greenwich, 21 December 2000, 11:58", 51.48, 0, 977399880, 180, 15.08},
      {"Sydney, 21 December 2000, 01:53: in the north", -33.87, 151.21, 977363580, 0, 79.57},
  };
  for (const Case& c : cases) {
    const SunPosition sun = sunAt(c.latitude * kDegree, c.longitude * kDegree, c.time);
    EXPECT_NEAR(sun.altitude / kDegree, c.altitude, 0.3) << c.what;
    // An azimuth of -1 is not compared, as it means little with the sun almost overhead. The
    // remainder lets 359.9 and 0 differ by only 0.1.
    if (c.azimuth >= 0) { EXPECT_NEAR(std::remainder(sun.azimuth / kDegree - c.azimuth, 360), 0, 1) << c.what; }
  }
}

TEST(Sun, RisesAndSets) {
  const auto near = [](std::int64_t a, std::int64_t b) { return std::abs(a - b) < 300; };
  const Daylight equator = daylightOf(0, 0, 1300622820);
  EXPECT_TRUE(near(equator.sunrise, 1300601040) && near(equator.sunset, 1300644660));  // 06:04 and 18:11
  const Daylight polarDay = daylightOf(80 * kDegree, 0, 961588920), polarNight = daylightOf(80 * kDegree, 0, 977399880);
  // The sun does not cross the horizon at 80 degrees on these days, so the cosine is clamped: to
  // half a day on each side of noon in June, and to noon itself for both times in December.
  EXPECT_TRUE(near(polarDay.sunset - polarDay.sunrise, 86400));
  EXPECT_EQ(polarNight.sunset, polarNight.sunrise);
}
