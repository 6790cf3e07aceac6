/*
 * Draws an instance by bringing the adaptive points of its family to its places. Places and points
 * are matched by index, so both must keep the order of AdaptivePoints::of. getShapeWith first
 * moves the places so that the first is at the origin; fitted then takes out the turn of that
 * first place, draws, and turns the result back. The shape therefore holds the turn, and getTrf
 * only the move. It is kept in shape_ until the next regeneration, and the symbol is asked for it
 * by a key of the places.
 */
#include "engine/adaptive/FittedInstance.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/shape.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;
using Places = std::vector<Frame>;

// --- the axes that a point of the family gets

// Square to the plane of the first three places, and as upright as it can be where these are on one line.
static Vec normalOf(const Places& places, Vec up = {0, 0, 1}) {
  const Vec along = places.size() > 1 ? places[1].origin - places[0].origin : Vec();
  if (length(along) < geo::kNear) return up;
  const Vec normal = places.size() > 2 ? cross(along, places[2].origin - places[0].origin) : Vec();
  // The cross product is as long as the first stretch times the distance of the third place from
  // its line. Dividing by that stretch, as this does in effect, tests the distance alone.
  if (length(normal) > geo::kNear * length(along)) return unit(normal);
  // Takes from up its part along the line. For a line along (1, 0, 1), up becomes (-0.5, 0, 0.5)
  // before it is made a unit; a line along up itself leaves nothing, and x is taken.
  const Vec upright = up - along * (dot(up, along) / dot(along, along));
  return length(upright) > geo::kNear ? unit(upright) : Vec{1, 0, 0};
}
static Frame turnedTo(const Vec& origin, const Vec& z, const Vec& towards) {
  // z is kept as it is and must be a unit; only the part of towards that is square to it counts.
  // If none is left, the frame is made from z alone.
  const Vec x = towards - z * dot(towards, z);
  return length(x) > geo::kNear ? Frame{origin, unit(x), cross(z, unit(x))} : Frame::onNormal(origin, z);
}
// Axes that are the family's own look the same way however the component is turned.
static Frame orient(const ReferencePoint& point, const Places& places, std::size_t i, const geo::Trf& back) {
  const Frame& place = places[i];
  const Frame own = point.getFrame();
  // The finished shape is turned by the inverse of back, so what shall be vertical in the model
  // has to be turned by back here.
  const Vec up = back.vector({0, 0, 1});
  switch (point.orientation) {
    case AdaptivePointOrientationType::HostReferenceStrictly:
      return place;
    case AdaptivePointOrientationType::HostReferenceAutoFlip:
      // Reversing y alone reverses z too, and keeps x.
      return dot(place.z(), back.vector(own.z())) < 0 ? Frame{place.origin, place.x, -place.y} : place;
    case AdaptivePointOrientationType::PlacementVertical:
      return turnedTo(place.origin, up, place.x);
    case AdaptivePointOrientationType::PlacementOrthogonal:
      // x looks at the next place, and from the last place at the first. A single place gives a
      // zero direction, which turnedTo can take.
      return turnedTo(place.origin, normalOf(places, up), places[(i + 1) % places.size()].origin - place.origin);
    case AdaptivePointOrientationType::FamilyVertical:
      return turnedTo(place.origin, up, back.vector(own.x));
    default:
      return {place.origin, back.vector(own.x), back.vector(own.y)};
  }
}

// A turned component has the same shape, turned: so it is drawn as if its first place had the axes of the family.
static SymbolShape fitted(const FamilySymbol& symbol, const ParameterValues& own, Places places) {
  // Axes only: the callers have moved the first place to the origin already. The inverse is taken
  // without a test, so the axes must not be flat.
  const geo::Trf first{places[0].x, places[0].y, places[0].z(), {}};
  const geo::Trf turn = first.isNear({}) ? geo::Trf() : first, back = *turn.inverse();
  for (Frame& f : places) f = {back.point(f.origin), back.vector(f.x), back.vector(f.y)};
  const SymbolShape shape = drawShape(symbol, own, [&](ADocument& definition) {
    const AdaptivePoints::Points points = AdaptivePoints::of(definition);
    const Vec first = points.empty() ? Vec() : geo::toVec(points[0]->position);
    std::vector<Frame> frames;
    // All frames are worked out before any point is edited, as both the frames and the first
    // position are read from the points where the family has them.
    for (std::size_t i = 0; i < points.size(); ++i) {
      const Frame own = points[i]->getFrame();
      frames.push_back(i < places.size() ? orient(*points[i], places, i, back)
                                         : Frame{own.origin - first, own.x, own.y});
    }
    for (std::size_t i = 0; i < points.size(); ++i) {
      const auto point = definition.edit(*points[i]);
      // Off its host first, so that the frame set next is not bound to it.
      point->setHost({});
      point->setFrame(frames[i]);
    }
  });
  return turn.isNear({}) ? shape : transformed(shape, turn);
}

// Drawn for the mirrored places and mirrored back: it reaches these, and what was above them is below.
static SymbolShape flipped(const FamilySymbol& symbol, const ParameterValues& own, Places places) {
  const Vec at = places[0].origin;
  // The plane goes through the first place, so places lying in it stay put. With three places in a
  // level plane, a body that rose 3 above them hangs 3 below.
  const geo::Trf mirror = geo::Trf::mirror(Frame::onNormal(at, normalOf(places)));
  for (Frame& f : places) f = {mirror.point(f.origin), mirror.vector(f.x), mirror.vector(f.y)};
  return transformed(fitted(symbol, own, places), mirror);
}

// --- its shape

static std::vector<std::int64_t> keyOf(const Places& places, bool isFlipped) {
  // The flip, then nine whole numbers for each place. Rounding to steps of kNear lets places that
  // differ by less usually share one shape.
  std::vector<std::int64_t> key{isFlipped};
  for (const Frame& f : places)
    for (const Vec& v : {f.origin, f.x, f.y})
      for (const double number : {v.x, v.y, v.z}) key.push_back(std::llround(number / geo::kNear));
  return key;
}
bool FittedInstance::hasFamilyPoints() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  const auto* family = symbol ? document().find<Family>(symbol->familyId) : nullptr;
  return family && family->definition && !AdaptivePoints::of(*family).empty();
}
SymbolShapePtr FittedInstance::getShapeWith(const ParameterValues& own) const {
  // Holds only for the same values; a change of places comes through regenerate, which drops the
  // shape.
  if (shape_ && own.isSameAs(shaped_)) return shape_;
  Places places = hasFamilyPoints() ? getPlaces() : Places();
  if (places.empty()) return Parent::getShapeWith(own);
  // A copy, since the loop sets the first origin to zero and the others still need the old one.
  const Vec first = places[0].origin;
  for (Frame& f : places) f.origin = f.origin - first;
  // Cannot be null here: places are only asked for when hasFamilyPoints has found the symbol.
  const FamilySymbol& symbol = *getMasterFamilySymbol();
  shape_ = symbol.getShapeAt(keyOf(places, isFlipped), own,
                             [&] { return isFlipped ? flipped(symbol, own, places) : fitted(symbol, own, places); });
  shaped_ = own;
  return shape_;
}

geo::RepPtr FittedInstance::getWholeRep() const {
  const FamilyInstance* whole = this;
  while (const auto* above = document().find<FamilyInstance>(whole->superId)) whole = above;
  // The outermost instance does the cutting, and only for its parts; on its own representation
  // nothing is cut here.
  const auto* fitted = whole == this ? nullptr : cast<FittedInstance>(whole);
  const geo::RepPtr rep = Parent::getWholeRep();
  return fitted ? fitted->cutAtPlace(rep, getTrf()) : rep;
}

// --- where it is

Places FittedInstance::getPlaces() const {
  Places places;
  // Two directions for each point: point 2 has its x in ways[4] and its y in ways[5]. takePlace
  // writes them in this order.
  for (int i = 0; i < points.size(); ++i)
    places.push_back({geo::toVec(points[i]), geo::toVec(ways[2 * i]), geo::toVec(ways[2 * i + 1])});
  return places;
}
PartPlace FittedInstance::getPlaceAsPart() const {
  if (!hasFamilyPoints()) return Parent::getPlaceAsPart();
  return {&classOf<FittedInstance>(), getTrf(), isFlipped, {}, getPlaces()};
}
void FittedInstance::takePlace(const PartPlace& place) {
  position = geo::toXYZ(place.trf.origin);
  isFlipped = place.isMirrored;
  // Cleared even if the new place has no points, so none are left from the old one.
  points.clear(), ways.clear();
  for (const Frame& f : place.points) {
    points.appendOne(geo::toXYZ(f.origin));
    ways.appendOne(geo::toXYZ(f.x)), ways.appendOne(geo::toXYZ(f.y));
  }
}

geo::Trf FittedInstance::getTrf() const {
  const Places places = getPlaces();
  return places.empty() ? Parent::getTrf() : geo::Trf::move(places[0].origin);
}

void FittedInstance::transform(const geo::Trf& by) {
  // Its points tell how it is turned. An angle about the vertical, which it has from its base, could not lean.
  if (near(by.z, {0, 0, 1})) Insert::transform(by);
  else position = geo::toXYZ(by.point(geo::toVec(position)));
  // Two mirrorings cancel each other.
  if (by.mirrors()) isFlipped = !isFlipped;
}

void FittedInstance::regenerate(ADocument& document) const {
  // Dropped before the parent regenerates, so that nothing is drawn from the old places.
  shape_ = nullptr;
  Parent::regenerate(document);
  // The position follows the first place. It is edited only when it differs, so regenerating again
  // changes nothing.
  const Places places = getPlaces();
  if (!places.empty() && !near(places[0].origin, geo::toVec(position), geo::kEqual))
    document.edit(*this)->position = geo::toXYZ(places[0].origin);
}

}  // namespace Vantrel::Engine
