// How the coordinates of a model lie in those that several models share, as a survey gives them.
#pragma once
#include "engine/site/GeoSite.h"
#include "engine/types/Instance.h"

namespace Vantrel::Engine {

// A place in shared coordinates: feet to the east, to the north and up, and the angle from there to true north.
struct SharedPosition {
  geo::Vec at;
  double angle = 0;
};

// One way in which the project can stand on its site. A project may have several; one of them is the active one.
class GeoLocation : public ElementClass<GeoLocation, Instance> {
public:
  FIELD(std::string, name, "Internal", Concerns::Nobody);
  FIELD(XYZ, origin);    // of the model, in shared coordinates
  FIELD(double, angle);  // by which the model is turned there, counterclockwise

  static const GeoLocation* getActive(const ADocument& document);  // null: a family stands nowhere
  static void setActive(const GeoLocation& location);
  ElementId duplicate(const std::string& newName) const;  // on the same site

  ElementId getCategoryId() const override { return BuiltInCategory::OST_IOS_GeoLocations; }
  std::string getName() const override { return name; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }

  geo::Trf fromInternalTrf() const;
  geo::Trf getTrf() const override;  // from shared coordinates to those of the model
  SharedPosition getPosition(geo::Vec point) const { return {fromInternalTrf().point(point), angle}; }
  void setPosition(geo::Vec point, const SharedPosition& position);  // the point comes to lie there
};

// Keeps which location is the active one; without it, that is the first.
class ActiveGeoLocation : public ElementClass<ActiveGeoLocation, InternalElement> {
public:
  FIELD(ElementId, locationId, {}, Link::Needs);
  Needed getNeeded() const override { return Needed::Always; }
};

}  // namespace Vantrel::Engine
