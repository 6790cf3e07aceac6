/*
 * Measures a face in lengths from its middle and turns places between those lengths and its
 * parameters. LevelFace answers for the parameters: the solid's, or those of a turned frame for
 * some plane faces. FlatFace samples it when it is built, into a table of running lengths for u
 * and v and an outline in the same lengths. Later calls read these: getUV and at use the tables,
 * locate and cut the outline. Both are kept in the face's own sense, so places given in the grid's
 * sense pass through own() first, and cut passes its results back.
 */
#include "engine/dividedSurfaces/FlatFace.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/geometry/segment.h"

namespace Vantrel::Engine {

using geo::Vec2;

// A table holds 65 entries, from 0 to the whole length, one for each 1/64 of the parameter's
// range.
static constexpr int kSteps = 64;
static constexpr double kOnBorder = 1e-4;

static double& of(Vec2& v, int direction) { return direction ? v.v : v.u; }

LevelFace::LevelFace(geo::SolidPtr solid, int face) : solid_(std::move(solid)), face_(face) {
  const geo::Surface surface = solid_->surface(face);
  const auto* plane = std::get_if<geo::Plane>(&surface);
  if (!plane) return;
  const geo::Frame& own = plane->frame;
  // What is left of the vertical within the plane. For out = (0.6, 0, 0.8) it is (-0.48, 0, 0.36),
  // so x becomes (-0.8, 0, 0.6) and y becomes (0, -1, 0), which is level.
  const geo::Vec out = own.z(), up = geo::Vec{0, 0, 1} - out * out.z;
  // A level face has no way up, and where one of its axes is level already the grid lines are too:
  // both keep the solid's parameters.
  if (length(up) > geo::kNear && std::abs(own.x.z) > geo::kNear && std::abs(own.y.z) > geo::kNear)
    plane_ = geo::Frame{own.origin, unit(up), cross(out, unit(up))};
}
geo::SurfacePoint LevelFace::at(Vec2 uv) const {
  return plane_ ? geo::SurfacePoint{plane_->at(uv), plane_->x, plane_->y, plane_->z()} : solid_->at(face_, uv);
}
std::optional<Vec2> LevelFace::project(geo::Vec point) const {
  return plane_ ? plane_->in(point) : solid_->project(face_, point);
}
std::vector<std::vector<geo::Vec>> LevelFace::border() const {
  std::vector<std::vector<geo::Vec>> loops;
  for (const int first : solid_->loops(face_)) {
    std::vector<geo::Vec>& loop = loops.emplace_back();
    for (const int half : solid_->loop(first)) {
      const std::vector<geo::Vec> points = solid_->curveAlong(half).tessellate();
      // The last point of a curve is the first of the next one, and would stand in the loop twice.
      loop.insert(loop.end(), points.begin(), points.end() - 1);
    }
  }
  return loops;
}
std::array<Vec2, 2> LevelFace::envelope() const {
  if (!plane_) return solid_->envelope(face_);
  std::array<Vec2, 2> box{Vec2{1e300, 1e300}, {-1e300, -1e300}};
  for (const std::vector<geo::Vec>& loop : border())
    for (const geo::Vec p : loop) {
      const Vec2 at = plane_->in(p);
      box = {Vec2{std::min(box[0].u, at.u), std::min(box[0].v, at.v)},
             {std::max(box[1].u, at.u), std::max(box[1].v, at.v)}};
    }
  return box;
}
// The middle of the envelope, which may lie in a hole or off the face.
geo::SurfacePoint LevelFace::middle() const {
  const auto [low, high] = envelope();
  return at((low + high) * 0.5);
}
// Whether its border runs along the limits of its parameters, so that each pair of them is on the face.
bool LevelFace::fillsEnvelope() const {
  // A hole is a loop of its own, so a second loop settles it.
  if (solid_->loops(face_).size() != 1) return false;
  const auto [low, high] = envelope();
  for (const double u : {0.0, 0.5, 1.0})
    for (const double v : {0.0, 0.5, 1.0}) {
      if (u == 0.5 && v == 0.5) continue;
      Vec2 place{low.u + (high.u - low.u) * u, low.v + (high.v - low.v) * v};
      // The solid knows its own parameters alone, so a place in the turned frame goes there by way
      // of its point in space.
      if (plane_) place = *solid_->project(face_, plane_->at(place));
      if (solid_->where(face_, place).at != geo::Place::border) return false;
    }
  return true;
}

FlatFace::FlatFace(LevelFace face, std::array<double, 2> belts, std::array<bool, 2> runsBack)
    : face_(std::move(face)),
      envelope_(face_.envelope()),
      sense_{runsBack[0] ? -1.0 : 1.0, runsBack[1] ? -1.0 : 1.0} {
  const auto [low, high] = envelope_;
  for (const int direction : {0, 1}) {
    Vec2 at = low;
    // A belt is a share in the grid's sense. If the other direction runs back, 0.25 from the
    // grid's start is 0.75 from the face's.
    const double belt = belts[std::size_t(direction)], share = runsBack[std::size_t(1 - direction)] ? 1 - belt : belt;
    of(at, 1 - direction) += (direction ? high.u - low.u : high.v - low.v) * share;
    std::vector<double>& lengths = lengths_[std::size_t(direction)];
    lengths = {0};
    geo::Vec before = face_.at(at).point;
    const double step = (direction ? high.v - low.v : high.u - low.u) / (4 * kSteps);
    for (int i = 1; i <= 4 * kSteps; ++i) {
      of(at, direction) += step;
      const geo::Vec now = face_.at(at).point;
      // Four chords are summed into one entry: i = 1, 5, 9 and so on open a new one with the sum
      // so far, which makes 64 after the leading 0.
      if (i % 4 == 1) lengths.push_back(lengths.back());
      lengths.back() += distance(before, now);
      before = now;
    }
    // Written with a negation so that a length that is not a number is refused as well. Past this
    // point the divisions by the range have something to divide by.
    if (!(lengths.back() > geo::kShortCurve)) throw geo::GeometryError("The face is too narrow to be divided.");
  }
  int number = 0;
  if (face_.fillsEnvelope()) {
    isFull_ = true;
    const Vec2 half = getSize() * 0.5;
    // Counterclockwise from the low corner, numbered 1 to 4.
    for (const Vec2 corner : {half * -1, Vec2{half.u, -half.v}, half, Vec2{-half.u, half.v}})
      outline_.outer.push_back({corner, ++number});
    return;
  }
  for (const std::vector<geo::Vec>& loop : face_.border()) {
    geo::Ring ring;
    for (const geo::Vec p : loop)
      if (const std::optional<Vec2> uv = face_.project(p)) ring.push_back({{lengthOf(0, uv->u), lengthOf(1, uv->v)}});
    // The first loop is taken as the outer one and made counterclockwise, later ones clockwise as
    // holes. Numbers are given after this, so they follow the final order, and start at 1 because
    // 0 means a side that is not on the border.
    if ((geo::area(ring) < 0) == outline_.outer.empty()) std::reverse(ring.begin(), ring.end());
    for (geo::Side& side : ring) side.label = ++number;
    if (outline_.outer.empty()) outline_.outer = std::move(ring);
    else outline_.holes.push_back(std::move(ring));
  }
}

double FlatFace::parameterOf(int direction, double length) const {
  const std::vector<double>& lengths = lengths_[std::size_t(direction)];
  const double low = direction ? envelope_[0].v : envelope_[0].u, high = direction ? envelope_[1].v : envelope_[1].u;
  length += lengths.back() / 2;
  // The search leaves out both ends, so next[-1] exists and a length outside the table is carried
  // on at the rate of its first or last step. If all steps have length 1, a length of 0 becomes
  // 32, next is entry 33, and step is 32, half the range.
  const auto next = std::upper_bound(lengths.begin() + 1, lengths.end() - 1, length);
  const auto step = double(next - lengths.begin()) - 1 + (length - next[-1]) / (*next - next[-1]);
  return low + (high - low) * step / kSteps;
}
double FlatFace::lengthOf(int direction, double parameter) const {
  const std::vector<double>& lengths = lengths_[std::size_t(direction)];
  const double low = direction ? envelope_[0].v : envelope_[0].u, high = direction ? envelope_[1].v : envelope_[1].u;
  const double step = (parameter - low) / (high - low) * kSteps;
  // The index is held within the table but the fraction is not, so this too goes straight on
  // beyond the ends and stays the inverse of parameterOf.
  const auto i = std::size_t(std::clamp(int(std::floor(step)), 0, kSteps - 1));
  return lengths[i] + (lengths[i + 1] - lengths[i]) * (step - double(i)) - lengths.back() / 2;
}

Vec2 FlatFace::getUV(Vec2 at) const { return {parameterOf(0, own(at).u), parameterOf(1, own(at).v)}; }
geo::SurfacePoint FlatFace::at(Vec2 at) const {
  const Vec2 uv = getUV(at),
             on{std::clamp(uv.u, envelope_[0].u, envelope_[1].u), std::clamp(uv.v, envelope_[0].v, envelope_[1].v)};
  geo::SurfacePoint point = face_.at(on);
  // The face is asked within its envelope, and the rest is walked along its tangents there. They
  // belong to the face's parameters, even where the grid runs back.
  point.point += point.du * (uv.u - on.u) + point.dv * (uv.v - on.v);
  return point;
}

GridNodeLocation FlatFace::locate(Vec2 place) const {
  const Vec2 at = own(place);
  using enum GridNodeLocation;
  const Vec2 half = getSize() * 0.5;
  const double over = std::max(std::abs(at.u) - half.u, std::abs(at.v) - half.v);
  if (over > kOnBorder) return Exterior;
  // On a full face the border is the rectangle itself: with a half width of 5, both 4.99995 and
  // 5.00005 are Boundary.
  if (isFull_) return over >= -kOnBorder ? Boundary : Interior;
  const auto isOn = [&](const geo::Ring& ring) {
    for (const auto& [from, to] : sidesOf(ring))
      if (geo::distanceToSegment(at, from, to) <= 10 * kOnBorder) return true;
    return false;
  };
  // The border comes first, since a place within 1e-3 of a side may fall to either side of it in
  // contains.
  if (isOn(outline_.outer) || std::any_of(outline_.holes.begin(), outline_.holes.end(), isOn)) return Boundary;
  return contains(outline_, at) ? Interior : Exterior;
}

static geo::Box2 boxAround(std::initializer_list<Vec2> points) {
  geo::Box2 box{*points.begin(), *points.begin()};
  for (const Vec2 p : points)
    box = {{std::min(box.min.u, p.u), std::min(box.min.v, p.v)}, {std::max(box.max.u, p.u), std::max(box.max.v, p.v)}};
  return box;
}
// Whether a side of the border may run through it.
static bool mayCross(const geo::Region& border, const geo::Ring& polygon) {
  geo::Box2 box = boxAround({polygon[0].at});
  for (const geo::Side& s : polygon) box = boxAround({box.min, box.max, s.at});
  bool found = false;
  eachRing(border, [&](const geo::Ring& ring) {
    for (const auto& [from, to] : sidesOf(ring)) found = found || boxAround({from, to}).touches(box);
  });
  return found;
}
static bool isHair(const geo::Region& piece) {
  double around = 0;
  eachRing(piece, [&](const geo::Ring& ring) { around += lengthAround(ring); });
  // A long strip has about twice its length around it, so it counts as a hair when it is narrower
  // than about a quarter of kShortCurve.
  return geo::area(piece) <= geo::kShortCurve / 8 * around;
}

FlatFace::Pieces FlatFace::cut(const std::vector<Vec2>& polygon) const {
  geo::Ring whole;
  for (const Vec2 p : polygon) whole.push_back({own(p)});
  // If just one direction runs back, own() mirrors the polygon and turns it clockwise.
  if (geo::area(whole) < 0) std::reverse(whole.begin(), whole.end());
  Pieces pieces;
  // With no side of the border near, the polygon lies wholly on the face or wholly off it, and one
  // corner decides.
  if (!mayCross(outline_, whole)) (contains(outline_, whole[0].at) ? pieces.on : pieces.beyond).push_back({whole, {}});
  else {
    geo::Arrangement both;
    both.add(whole, geo::Arrangement::first);
    both.add(outline_, geo::Arrangement::second);
    pieces.on = both.regions([](int tile, int face) { return tile > 0 && face > 0; });
    pieces.beyond = both.regions([](int tile, int face) { return tile > 0 && face == 0; });
  }
  // Hairs and order are settled before the sides go back to the grid's sense, because a mirrored
  // ring changes the sign of its area.
  for (std::vector<geo::Region>* all : {&pieces.on, &pieces.beyond}) {
    std::erase_if(*all, isHair);
    std::stable_sort(all->begin(), all->end(), [](auto& a, auto& b) { return geo::area(a) > geo::area(b); });
    eachRing(*all, [&](geo::Ring& ring) {
      for (geo::Side& s : ring) s.at = own(s.at);
    });
  }
  return pieces;
}

}  // namespace Vantrel::Engine
