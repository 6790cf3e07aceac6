// Where the sun stands, seen from a place on the earth.
#pragma once
#include <cstdint>

namespace Vantrel::Engine {

struct SunPosition {    // radians
  double azimuth = 0;   // from north over east
  double altitude = 0;  // above the horizon
};
// Seconds count from 1970, universal time. Good to a few hundredths of a degree from 1900 to 2100.
SunPosition sunAt(double latitude, double longitude, std::int64_t seconds);

// Of the day whose noon comes closest to the given time; the upper edge of the sun touches the horizon. Where it stays
// above the horizon they are a day apart, and the same where it stays below.
struct Daylight {
  std::int64_t sunrise, sunset;
};
Daylight daylightOf(double latitude, double longitude, std::int64_t seconds);

}  // namespace Vantrel::Engine
