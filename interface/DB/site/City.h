// The cities that the application knows, with their place on the earth.
#pragma once
#include "runtime/Object.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct City;
}
namespace Vantrel::Tarsil::DB {

// A city with its place on the earth. Latitude and longitude are radians, north and east.
class City : public APIObject {
  const Vantrel::Engine::City& city_;  // in a table that is always there
public:
  using Engine = Vantrel::Engine::City;
  explicit City(const Engine& city) : city_(city) {}
  const Engine& native() const { return city_; }
  String get_Name() const;
  double get_Latitude() const;
  double get_Longitude() const;
  double get_TimeZone() const;        // hours that its standard time is ahead of UTC
  String get_WeatherStation() const;  // empty where none is known
};

}  // namespace Vantrel::Tarsil::DB
