// Cities whose place on the earth a project can take.
#pragma once
#include <span>

namespace Vantrel::Engine {

struct City {
  const char* name;
  double latitude, longitude;  // radians, north and east
  double timeZone;             // hours that the standard time is ahead of UTC
  const char* weatherStation;  // by its ICAO code; empty: none is near
};
std::span<const City> cities();  // by their names

// The time zone of the nearest city.
double calculateTimeZone(double latitude, double longitude);
// The city that lies there; null: none that is known.
const City* getCityForCoordinates(double latitude, double longitude);

}  // namespace Vantrel::Engine
