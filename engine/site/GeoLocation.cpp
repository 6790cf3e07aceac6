/*
 * Keeps track of the active location and converts between the model's coordinates and shared ones.
 * Going out, a point is turned about the vertical axis and then moved by the origin; getTrf undoes
 * both in reverse order. setPosition solves the same relation for the origin.
 */
#include "engine/site/GeoLocation.h"

namespace Vantrel::Engine {

const GeoLocation* GeoLocation::getActive(const ADocument& document) {
  const auto* chosen = document.only<ActiveGeoLocation>();
  // A choice whose location is not found counts as no choice, and the document's own location is
  // taken.
  const auto* location = chosen ? document.find<GeoLocation>(chosen->locationId) : nullptr;
  return location ? location : document.only<GeoLocation>();
}

void GeoLocation::setActive(const GeoLocation& location) {
  ADocument& document = location.document();
  const auto* chosen = document.only<ActiveGeoLocation>();
  (chosen ? document.edit(*chosen) : document.add<ActiveGeoLocation>())->locationId = location.id();
}

ElementId GeoLocation::duplicate(const std::string& newName) const {
  const ElementId made = document().copy({id()})[0];
  document().edit(document().at<GeoLocation>(made))->name = newName;
  return made;
}

static geo::Trf turned(double angle) { return geo::Trf::turn({}, {0, 0, 1}, angle); }

geo::Trf GeoLocation::fromInternalTrf() const { return geo::Trf::move(geo::toVec(origin)) * turned(angle); }
geo::Trf GeoLocation::getTrf() const { return turned(-angle) * geo::Trf::move(-geo::toVec(origin)); }

void GeoLocation::setPosition(geo::Vec point, const SharedPosition& position) {
  // With a quarter turn, point (10, 0, 0) becomes (0, 10, 0); to lie at (100, 50, 0) it needs the
  // origin (100, 40, 0).
  const geo::Vec wanted = position.at - turned(position.angle).point(point);
  // Checked before either field is written, and negated so that NaN is refused as well.
  if (!(length(wanted) <= geo::kFarthest)) throw ArgumentException("The position is too far away.", "position");
  origin = geo::toXYZ(wanted);
  angle = position.angle;
}

}  // namespace Vantrel::Engine
