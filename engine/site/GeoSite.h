// Where on the earth a project stands.
#pragma once
#include "engine/site/cities.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class GeoSite : public ElementClass<GeoSite, ElementType> {  // the type of the locations that lie there
public:
  FIELD(double, latitude);   // radians, north
  FIELD(double, longitude);  // radians, east, a turn at most
  FIELD(double, timeZone);   // hours that its standard time is ahead of UTC: -10 to 14
  FIELD(std::string, placeName);

  ElementId getCategoryId() const override { return BuiltInCategory::OST_IOS_GeoSite; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
  void setPlace(double north, double east);  // and with it the time zone, and the name of a city that lies there
  // The clock's hours from 0 to 24: -5 and 19 are the same to it. Of two zones that it cannot tell apart, -10 and 14,
  // the one that it has stays.
  double getTimeZone() const { return timeZone < 0 ? timeZone + 24 : timeZone; }
  void setTimeZone(double hours);
};

}  // namespace Vantrel::Engine
