/*
 * Sets where a site lies, taking zone and name from known cities, and keeps time zones within
 * their range.
 */
#include "engine/site/GeoSite.h"
#include "engine/site/cycles.h"

namespace Vantrel::Engine {

void GeoSite::setPlace(double north, double east) {
  latitude = north;
  longitude = east;
  const City* city = getCityForCoordinates(north, east);
  placeName = city ? city->name : "Another place";
  timeZone = calculateTimeZone(north, east);
}

void GeoSite::setTimeZone(double hours) {
  constexpr double kWest = -12, kEast = 14;  // the zones that there are
  // Asking for 14 leaves a zone of -10 as it is.
  if (hours == getTimeZone()) return;
  if (hours < kWest || hours > kEast) {
    hours = putInRange(hours, 24);
    // 19 becomes -5, while -13 has become 11 and stays.
    if (hours > kEast) hours -= 24;
  }
  timeZone = hours;
}

}  // namespace Vantrel::Engine
