#include "engine/sun/sun.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace Vantrel::Engine {

static constexpr double kDegree = std::numbers::pi / 180, kTurns = 2 * std::numbers::pi;
static constexpr double kDay = 86400, kEdge = -0.833 * kDegree;  // half the disc, and what the air bends

struct OnSky {
  double declination, hourAngle;  // the hour angle is 0 when the sun stands highest
};

// The formulas of the almanacs for a simple sun.
static OnSky onSky(double longitude, double seconds) {
  const double days = seconds / kDay - 10957.5;  // since noon of the first day of 2000
  const double anomaly = (357.528 + 0.9856003 * days) * kDegree;
  const double along = (280.460 + 0.9856474 * days + 1.915 * std::sin(anomaly) + 0.020 * std::sin(2 * anomaly)) *
                       kDegree;
  const double tilt = (23.439 - 0.0000004 * days) * kDegree;
  const double ascension = std::atan2(std::cos(tilt) * std::sin(along), std::cos(along));
  const double stars = (280.46062 + 360.98564737 * days) * kDegree;  // how far the earth has turned under them
  return {std::asin(std::sin(tilt) * std::sin(along)), std::remainder(stars + longitude - ascension, kTurns)};
}

SunPosition sunAt(double latitude, double longitude, std::int64_t seconds) {
  const auto [d, h] = onSky(longitude, double(seconds));
  const double up = std::sin(latitude) * std::sin(d) + std::cos(latitude) * std::cos(d) * std::cos(h);
  const double east = -std::cos(d) * std::sin(h);
  const double north = std::cos(latitude) * std::sin(d) - std::sin(latitude) * std::cos(d) * std::cos(h);
  const double azimuth = std::atan2(east, north);
  return {azimuth < 0 ? azimuth + kTurns : azimuth, std::asin(std::clamp(up, -1.0, 1.0))};
}

Daylight daylightOf(double latitude, double longitude, std::int64_t seconds) {
  double noon = double(seconds);
  for (int i = 0; i < 3; ++i) noon -= onSky(longitude, noon).hourAngle / kTurns * kDay;
  const auto edge = [&](int side) {
    double at = noon;
    for (int i = 0; i < 3; ++i) {  // the sun goes on along its way until then
      const double d = onSky(longitude, at).declination;
      const double cosine = (std::sin(kEdge) - std::sin(latitude) * std::sin(d)) / (std::cos(latitude) * std::cos(d));
      at = noon + side * std::acos(std::clamp(cosine, -1.0, 1.0)) / kTurns * kDay;
    }
    return std::int64_t(std::llround(at));
  };
  return {edge(-1), edge(1)};
}

}  // namespace Vantrel::Engine
