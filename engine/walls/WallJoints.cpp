#include "engine/walls/WallJoints.h"
#include "engine/hosts/Insert.h"

namespace Vantrel::Engine {

using geo::Vec2;

static constexpr double kSquare = 8;  // feet

static std::int64_t number(double x) { return std::int64_t(std::floor(x / kSquare)); }
static bool isLong(const geo::Curve& axis) { return axis.length() > 1000 * kSquare; }
static std::int64_t squareAt(std::int64_t x, std::int64_t y) { return x << 32 ^ (y & 0xffffffff); }
static std::int64_t squareOf(geo::Vec p) { return squareAt(number(p.x), number(p.y)); }
template<class F> static void eachSquareNear(geo::Vec p, double reach, F f) {
  for (std::int64_t x = number(p.x - reach); x <= number(p.x + reach); ++x)
    for (std::int64_t y = number(p.y - reach); y <= number(p.y + reach); ++y) f(squareAt(x, y));
}
template<class F> void WallJoints::eachSquare(const Place& place, F f) const {
  const geo::Curve& axis = *place.axis;
  if (isLong(axis)) {  // then there are fewer squares in use than it crosses
    for (const auto& [square, content] : squares_) f(square);
    return;
  }
  const int steps = 1 + int(axis.length() / kSquare);
  for (int i = 0; i < steps; ++i)
    eachSquareNear(axis.at(axis.start() + (axis.end() - axis.start()) * (i + 0.5) / steps).point,
                   axis.length() / steps / 2 + place.width / 2 + geo::kShortCurve, f);
}

static std::array<geo::Vec, 2> endsOf(const geo::Curve& axis) { return {axis.from(), axis.to()}; }

WallJoints::WallJoints(const ADocument& document) : document_(document) {
  document.elements().each(classOf<VWall>(), [&](const Element& e) { changed(e); });
}

// Only ends are cut. So a change concerns the walls that end in this one, or in the same point.
template<class F> void WallJoints::eachEndingAt(const Place& place, F f) const {
  eachSquare(place, [&](std::int64_t number) {
    const auto square = squares_.find(number);
    if (square == squares_.end()) return;
    for (ElementId id : square->second.ends)
      f(id, [&](const Place& other) {
        return std::ranges::any_of(endsOf(*other.axis), [&](geo::Vec end) {
          return place.axis->closest({end.x, end.y, place.axis->from().z}).distance <=
                 place.width / 2 + geo::kShortCurve;
        });
      });
  });
}
void WallJoints::renewAround(const Place& place) {
  eachEndingAt(place, [&](ElementId id, auto endsThere) {
    Known& other = walls_[id.get_IntegerValue()];
    if (other.solid && endsThere(other.place)) other.solid.reset();
  });
}
void WallJoints::eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const {
  const VWall* wall = cast<VWall>(&state);
  if (!wall || !document_.find(wall->typeId)) return;
  const Place place = placeAt(*wall);
  if (!place.isSolid()) return;
  eachEndingAt(place, [&](ElementId id, auto endsThere) {
    if (const Place* other = placeOf(id); other && id != wall->id() && place.meets(*other) && endsThere(*other)) f(id);
  });
}

// An empty place takes the wall away.
void WallJoints::put(ElementId wall, const Place& place) {
  Known& known = walls_[wall.get_IntegerValue()];
  known.solid.reset();
  if (known.place == place) return;
  const auto list = [&](const Place& p, auto change) {
    if (!p.isSolid()) return;
    if (isLong(*p.axis)) change(long_);
    else eachSquare(p, [&](std::int64_t s) { change(squares_[s].walls); });
    for (const geo::Vec end : endsOf(*p.axis))
      eachSquareNear(end, geo::kShortCurve, [&](std::int64_t s) { change(squares_[s].ends); });
    renewAround(p);
  };
  list(known.place, [&](auto& walls) { walls.erase(wall); });
  known.place = place;
  list(place, [&](auto& walls) { walls.insert(wall); });
}
WallJoints::Place WallJoints::placeAt(const VWall& w) {
  const double base = w.axis ? w.axis->from().z + w.baseOffset : 0;
  return {w.levelId, w.axis, w.getWidth(), base, base + w.height, w.unjoined, w.leading};
}
void WallJoints::changed(const Element& e) {
  if (const VWall* w = cast<VWall>(&e)) put(w->id(), placeAt(*w));
}
void WallJoints::gone(const Element& e) {
  if (!cast<VWall>(&e)) return;
  put(e.id(), {});
  walls_.erase(e.id().get_IntegerValue());
}

const WallJoints::Place* WallJoints::placeOf(ElementId wall) const {
  const auto known = walls_.find(wall.get_IntegerValue());
  return known == walls_.end() || !known->second.place.isSolid() ? nullptr : &known->second.place;
}

Joint WallJoints::meetingAt(const VWall& wall, int end) const {
  Joint meeting;
  const Place* place = placeOf(wall.id());
  if (!place || !wall.joinsAt(end)) return meeting;
  const geo::Vec at = endsOf(*place->axis)[std::size_t(end)];
  const auto square = squares_.find(squareOf(at));
  if (square == squares_.end()) return meeting;
  const auto meet = [&](ElementId id) {
    const Place& other = *placeOf(id);
    if (id == wall.id() || !place->meets(other)) return;
    bool ends = false;
    for (const int number : {0, 1}) {
      if (!near(endsOf(*other.axis)[std::size_t(number)], at, geo::kShortCurve)) continue;
      ends = true;
      if (!(other.unjoined >> number & 1)) meeting.ends.push_back({id, number});
    }
    if (!ends && other.axis->closest(at).distance <= other.width / 2 + geo::kNear) meeting.passing.push_back(id);
  };
  for (ElementId id : square->second.walls) meet(id);
  for (ElementId id : long_) meet(id);
  return meeting;
}

std::vector<CurveEnd> WallJoints::endingIn(const VWall& wall) const {
  std::vector<CurveEnd> found;
  const Place* place = placeOf(wall.id());
  if (!place) return found;
  kvx::set<ElementId> nearby;
  eachSquare(*place, [&](std::int64_t s) {
    if (const auto square = squares_.find(s); square != squares_.end())
      for (ElementId id : square->second.ends) nearby.insert(id);
  });
  for (ElementId id : nearby) {
    const VWall& other = document_.at<VWall>(id);
    for (const int number : {0, 1}) {
      const std::vector<ElementId> passing = meetingAt(other, number).passing;
      if (std::find(passing.begin(), passing.end(), wall.id()) != passing.end()) found.push_back({id, number});
    }
  }
  return found;
}

std::optional<WallShape> WallJoints::getShape(const VWall& wall) const {
  if (!placeOf(wall.id())) return {};
  kvx::set<ElementId> ending, passing;
  for (const int end : {0, 1}) {
    const Joint meeting = meetingAt(wall, end);
    for (const CurveEnd& e : meeting.ends) ending.insert(e.elementId);
    for (ElementId id : meeting.passing) passing.insert(id);
  }
  std::vector<WallShape> meeting{wall.getShape()}, through;
  for (ElementId id : ending) meeting.push_back(document_.at<VWall>(id).getShape());
  for (ElementId id : passing) through.push_back(document_.at<VWall>(id).getShape());
  join(meeting, through);
  for (const Insert* i : document_.users<&Insert::hostId>(wall.id()))
    if (auto opening = i->getOpening()) meeting[0].openings.push_back(std::move(*opening));
  return std::move(meeting[0]);
}

// A piece too short for its joints stands as if it were alone.
geo::SolidPtr WallJoints::makeSolid(const VWall& wall, int layer) const {
  std::optional<WallShape> shape = getShape(wall);
  if (!shape) return nullptr;
  try {
    return wallSolid(*shape, layer);
  } catch (const geo::GeometryError&) {
    shape->free = {true, true};
    join({&*shape, 1});
  }
  try {
    return wallSolid(*shape, layer);
  } catch (const geo::GeometryError&) { return nullptr; }  // one wall must not end a search through all
}
geo::SolidPtr WallJoints::getSolid(const VWall& wall, int layer) {
  if (layer) return makeSolid(wall, layer);
  std::optional<geo::SolidPtr>& solid = walls_[wall.id().get_IntegerValue()].solid;
  if (!solid) solid = makeSolid(wall, 0);
  return *solid;
}

}  // namespace Vantrel::Engine
