/*
 * Finds the city nearest to a place on the earth, for its time zone and, if it is close enough,
 * its name. Both questions go through nearestCity, which searches the whole table and compares
 * cosines of angles.
 */
#include "engine/site/cities.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace Vantrel::Engine {

static constexpr double degree = std::numbers::pi / 180;

// The table gives degrees; they become radians here, as the searches expect.
static constexpr City all[] = {
#define CITY(name, north, east, zone, station) {name, north * degree, east * degree, zone, station},
#include "engine/site/cities.inc"
#undef CITY
};

std::span<const City> cities() { return all; }

// The cosine of the angle between both places, seen from the middle of the earth.
static double closeness(const City& city, double latitude, double longitude) {
  return std::sin(latitude) * std::sin(city.latitude) +
         std::cos(latitude) * std::cos(city.latitude) * std::cos(longitude - city.longitude);
}
static const City& nearestCity(double latitude, double longitude) {
  // The larger cosine belongs to the smaller angle, so the maximum is the nearest city and no arc
  // cosine is needed.
  return *std::ranges::max_element(all, {}, [&](const City& c) { return closeness(c, latitude, longitude); });
}

double calculateTimeZone(double latitude, double longitude) { return nearestCity(latitude, longitude).timeZone; }

const City* getCityForCoordinates(double latitude, double longitude) {
  const City& city = nearestCity(latitude, longitude);
  // Cosine falls as the angle grows, hence the greater-than sign for "nearer than".
  return closeness(city, latitude, longitude) > std::cos(0.1 * degree) ? &city : nullptr;  // within some ten kilometres
}

}  // namespace Vantrel::Engine
