/*
 * Reads a city's properties from the engine's record that the wrapper refers to; only the time
 * zone is no stored field, but worked out from latitude and longitude on each call.
 */
#include "interface/DB/site/City.h"
#include "engine/site/cities.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

String City::get_Name() const { return get<&Engine::name>(this); }
double City::get_Latitude() const { return get<&Engine::latitude>(this); }
double City::get_Longitude() const { return get<&Engine::longitude>(this); }
double City::get_TimeZone() const {
  return call([&] { return eng::calculateTimeZone(engine(this).latitude, engine(this).longitude); });
}
String City::get_WeatherStation() const { return get<&Engine::weatherStation>(this); }

}  // namespace Vantrel::Tarsil::DB
