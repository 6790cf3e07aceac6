/*
 * Finds the line in which the surface of a solid passes through another surface, and hands it out
 * in pieces. The constructor keeps the triangles that face upwards and enters their indices in a
 * grid of squares seen from above. For each triangle of the solid, eachMeeting() gathers the
 * candidates from the squares under it and has meet() cut each pair. Pieces within a candidate are
 * drawn at once; those along its side wait until the neighbour on the other side reports the same
 * piece.
 */
#include "engine/drawing/GroundLine.h"

namespace Vantrel::Engine {

using geo::Vec;

static geo::Outline around(const std::array<Vec, 3>& triangle) {
  geo::Outline box;
  for (const Vec p : triangle) box.add(p);
  return box;
}

// Both ends are clamped into the grid, so a part that lies outside still visits the squares at the
// border: callers compare outlines themselves.
template<class F> void GroundLine::eachCell(const geo::Outline& part, F found) const {
  const auto cell = [&](double at, double from, int count) {
    return int(std::clamp((at - from) / square_, 0.0, count - 1.0));
  };
  const int x1 = cell(part.max.x, box_.min.x, across_), y1 = cell(part.max.y, box_.min.y, along_);
  for (int y = cell(part.min.y, box_.min.y, along_); y <= y1; ++y)
    for (int x = cell(part.min.x, box_.min.x, across_); x <= x1; ++x) found(std::size_t(y * across_ + x));
}

static std::vector<geo::Mesh> facesOf(const geo::Solid& solid) {
  std::vector<geo::Mesh> all;
  for (int face = 0; face < solid.faces(); ++face) all.push_back(solid.mesh(face, geo::kSag));
  return all;
}
// The limit just below zero lets the upright faces of a solid in, whose spread.z is zero but for
// rounding. Ground passes 1e-9 and leaves them out.
GroundLine::GroundLine(const geo::Solid& solid, const geo::Trf& placed) : GroundLine(facesOf(solid), placed, -1e-9) {}

GroundLine::GroundLine(std::span<const geo::Mesh> surfaces, const geo::Trf& placed, double leastSeen) {
  const bool turned = placed.mirrors();  // what ran counterclockwise runs clockwise
  for (const geo::Mesh& surface : surfaces)
    for (const auto& t : surface.triangles) {
      const auto at = [&](std::size_t i) { return placed.point(surface.points[std::size_t(t[i])]); };
      // Swapping two corners undoes the turn of a mirror. Otherwise spread.z would take up for
      // down, and meet() would look for the inside on the wrong side.
      const std::array<Vec, 3> triangle{at(0), at(turned ? 2 : 1), at(turned ? 1 : 2)};
      const Vec spread = cross(triangle[1] - triangle[0], triangle[2] - triangle[0]);
      if (spread.z < leastSeen || length(spread) < 1e-9) continue;
      triangles_.push_back(triangle);
      for (const Vec p : triangle) box_.add(p);
    }
  if (triangles_.empty()) return;
  const Vec size = box_.max - box_.min;
  // About one square for each triangle: 200 of them over 20 by 10 make squares of 1. The second
  // term keeps a surface that is narrow from above, such as an upright one, from getting more than
  // 1001 squares along its longer way.
  square_ = std::max(std::sqrt(size.x * size.y / double(triangles_.size())), std::max(size.x, size.y) / 1000);
  across_ = 1 + int(size.x / square_), along_ = 1 + int(size.y / square_);
  cells_.resize(std::size_t(across_) * std::size_t(along_));
  for (std::size_t i = 0; i < triangles_.size(); ++i)
    eachCell(around(triangles_[i]), [&](std::size_t cell) { cells_[cell].push_back(int(i)); });
}

// The part of a triangle that lies in the plane of another one, as far as that reaches. What stands on the ground does
// not reach into it, and what ends flush with it not out of it, however their corners were rounded.
namespace {
struct Meeting {
  enum { Nowhere, Within, AlongSide, AlongSideBackwards } at = Nowhere;
  Vec from{}, to{};
};
}  // namespace
static Meeting meet(const std::array<Vec, 3>& triangle, const std::array<Vec, 3>& ground) {
  Meeting met;
  const Vec normal = unit(cross(ground[1] - ground[0], ground[2] - ground[0]));
  std::array<double, 3> height;
  for (std::size_t i = 0; i < 3; ++i) {
    height[i] = dot(normal, triangle[i] - ground[0]);
    // A corner this close counts as in the plane, and so as not below it: what merely stands on
    // the surface gives no crossing.
    if (std::abs(height[i]) < geo::kNear) height[i] = 0;
  }
  if (*std::ranges::max_element(height) <= 0) return met;
  std::vector<Vec> ends;
  for (std::size_t i = 0; i < 3; ++i) {
    const std::size_t j = (i + 1) % 3;
    // Either no side or two sides change between below and not below. For heights 2, -1, -1 the
    // first side is cut at 2 / 3 of its way. The divisor cannot be zero, as just one of the two
    // heights is negative.
    if ((height[i] < 0) != (height[j] < 0))
      ends.push_back(triangle[i] + (triangle[j] - triangle[i]) * (height[i] / (height[i] - height[j])));
  }
  if (ends.size() != 2) return met;
  double first = 0, last = 1;
  met.at = Meeting::Within;
  for (const auto& [start, end] : sidesOf(ground)) {  // seen from outside, it lies on the left of each side
    const Vec side = end - start, left = unit(cross(normal, side));
    const auto toLeft = [&](Vec p) {
      const double by = dot(left, p - start);
      return std::abs(by) < geo::kNear ? 0 : by;
    };
    const double a = toLeft(ends[0]), b = toLeft(ends[1]);
    // Triangles that turn the same way run through a shared side in opposite directions. Exactly
    // one of them is backwards by this comparison: (0, 1, 0) is not, (0, -1, 0) is.
    const bool runsAlong = a == 0 && b == 0, isBackwards = std::tie(side.x, side.y, side.z) < std::tuple(0.0, 0.0, 0.0);
    if (runsAlong) met.at = isBackwards ? Meeting::AlongSideBackwards : Meeting::AlongSide;
    else if (a <= 0 && b <= 0) return {};
    // The share of the way at which the piece crosses this side: with a = -1 and b = 3 it starts
    // at 0.25, with a = 3 and b = -1 it ends at 0.75. The other end is then positive, or the piece
    // would have been given up above.
    if (a < 0) first = std::max(first, a / (a - b));
    if (b < 0) last = std::min(last, a / (a - b));
  }
  met.from = ends[0] + (ends[1] - ends[0]) * first, met.to = ends[0] + (ends[1] - ends[0]) * last;
  return first < last && distance(met.from, met.to) > geo::kShortCurve ? met : Meeting();
}

void GroundLine::eachMeeting(const geo::Solid& solid, const geo::Trf& placed, FunctionRef<void(Vec, Vec)> draw) const {
  const geo::Outline own = solid.outline(), there = geo::BoundedSpace{placed, own.min, own.max}.outline();
  if (!there.intersects(box_)) return;
  bool isNear = false;  // as most walls are not that only stand on a floor, or end under it
  eachCell(there, [&](std::size_t cell) {
    for (std::size_t i = 0; i < cells_[cell].size() && !isNear; ++i) {
      const geo::Outline box = around(triangles_[std::size_t(cells_[cell][i])]);
      // The heights must overlap by more than rounding. A wall from 0 to 3 on a floor at 0 is not
      // near, one from -1 to 3 is; only then are the faces meshed.
      isNear = there.intersects(box) && there.min.z < box.max.z - geo::kNear && there.max.z > box.min.z + geo::kNear;
    }
  });
  if (!isNear) return;
  std::vector<int> near;
  for (int face = 0; face < solid.faces() && !triangles_.empty(); ++face) {
    const geo::Mesh mesh = solid.mesh(face, geo::kSag);
    for (const auto& t : mesh.triangles) {
      std::array<Vec, 3> triangle;
      for (std::size_t i = 0; i < 3; ++i) triangle[i] = placed.point(mesh.points[std::size_t(t[i])]);
      const geo::Outline box = around(triangle);
      if (!box.intersects(box_)) continue;
      near.clear();
      eachCell(box, [&](std::size_t cell) { near.insert(near.end(), cells_[cell].begin(), cells_[cell].end()); });
      // A triangle is listed in each square it reaches into. Left in twice, it would have its
      // piece drawn twice.
      std::sort(near.begin(), near.end());
      near.erase(std::unique(near.begin(), near.end()), near.end());
      std::vector<Meeting> along;  // the sides of triangles: two share one, but at the border, which has its line
      for (const int i : near) {
        const Meeting met = meet(triangle, triangles_[std::size_t(i)]);
        if (met.at == Meeting::Within) draw(met.from, met.to);
        else if (met.at != Meeting::Nowhere) along.push_back(met);
      }
      // Only a forward piece looks for a backward one, so a pair draws its line once. A side at
      // the border finds no partner and draws nothing here.
      for (const Meeting& one : along)
        for (const Meeting& other : along)
          if (one.at == Meeting::AlongSide && other.at == Meeting::AlongSideBackwards &&
              geo::near(one.from, other.from) && geo::near(one.to, other.to))
            draw(one.from, one.to);
    }
  }
}

}  // namespace Vantrel::Engine
