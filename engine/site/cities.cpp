#include "engine/site/cities.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace Vantrel::Engine {

static constexpr double degree = std::numbers::pi / 180;

static constexpr City all[] = {
#define CITY(name, north, east, zone) {name, north * degree, east * degree, zone},
#include "engine/site/cities.inc"
#undef CITY
};

std::span<const City> cities() { return all; }

double calculateTimeZone(double latitude, double longitude) {
  const auto closeness = [&](const City& c) {  // the cosine of the angle between both places
    return std::sin(latitude) * std::sin(c.latitude) +
           std::cos(latitude) * std::cos(c.latitude) * std::cos(longitude - c.longitude);
  };
  return std::ranges::max_element(all, {}, closeness)->timeZone;
}

}  // namespace Vantrel::Engine
