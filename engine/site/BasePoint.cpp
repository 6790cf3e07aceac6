/*
 * Shows a base point as a point and offers its shared coordinates and angle as four parameters.
 * None of these values is stored in the point: they are worked out from its position and the
 * active location, and setting one rewrites that location. Four small accessors choose the
 * coordinate, so that one get and one set serve all the parameters.
 */
#include "engine/site/BasePoint.h"
#include "engine/elements/Properties.h"
#include "engine/site/cycles.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

geo::RepPtr BasePoint::getGeometry() const {
  auto rep = std::make_shared<geo::Rep>();
  rep->nodes.push_back({.shape = geo::toVec(position)});
  return rep;
}

// These return references, so that the same accessor can read a value and write it.
static double& eastWest(SharedPosition& p) { return p.at.x; }
static double& northSouth(SharedPosition& p) { return p.at.y; }
static double& elevation(SharedPosition& p) { return p.at.z; }
static double& angleToNorth(SharedPosition& p) { return p.angle; }

SharedPosition BasePoint::getShared() const {
  const GeoLocation* location = GeoLocation::getActive(document());
  // Without a location the point's own coordinates stand in for shared ones, with an angle of 0.
  return location ? location->getPosition(geo::toVec(position)) : SharedPosition{geo::toVec(position)};
}
template<auto coordinate> double BasePoint::get() const {
  SharedPosition now = getShared();
  return coordinate(now);
}
template<auto coordinate> void BasePoint::set(double value) {
  const GeoLocation* location = GeoLocation::getActive(document());
  if (!location) throw InvalidOperationException("The project has no location.");
  // All four values are read and one is replaced, so the other three stay as they were at this
  // point.
  SharedPosition wanted = getShared();
  coordinate(wanted) = value;
  wanted.angle = putInRange(wanted.angle, kTurn);
  // The point keeps its position in the model. With no turn, a point at x = 10 that is set to 110
  // east moves the location's origin to x = 100.
  document().edit(*location)->setPosition(geo::toVec(position), wanted);
}

void BasePoint::properties(Properties<BasePoint>& p) {
  using enum BuiltInParameter;
  p.add<&BasePoint::get<eastWest>, &BasePoint::set<eastWest>>(BASEPOINT_EASTWEST_PARAM);
  p.add<&BasePoint::get<northSouth>, &BasePoint::set<northSouth>>(BASEPOINT_NORTHSOUTH_PARAM);
  p.add<&BasePoint::get<elevation>, &BasePoint::set<elevation>>(BASEPOINT_ELEVATION_PARAM);
  p.add<&BasePoint::get<angleToNorth>, &BasePoint::set<angleToNorth>>(BASEPOINT_ANGLETON_PARAM);
}

}  // namespace Vantrel::Engine
