/*
 * Spreads values known at scattered points over a whole face, as a mesh with a mix of known points
 * for each corner. Known triangulates the given points and tells which of them count at a place,
 * and by how much. The constructor of Spread gathers corners from the given points and the sides
 * of the face, asks Known for mixes and builds the triangles. Values come in only with values(),
 * so one spread serves all measurements.
 */
#include "engine/results/Spread.h"
#include <numeric>
#include "engine/geometry/PointIndex.h"
#include "engine/geometry/segment.h"
#include "engine/geometry/Triangulation.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

namespace {
// The points at which values are known.
class Known {
  // Must be declared before points_: members are initialised in this order, and apart fills this
  // list while points_ is being made.
  std::vector<int> numbers_;  // of the next, as they were given: where several lie in one place, the first holds
  std::vector<Vec2> points_;
  geo::Triangulation between_;
  std::vector<std::array<int, 2>> border_;
  geo::PlanGrid grid_;  // of its sides
  int last_ = 0;        // points that follow each other lie near each other
  double step_;         // from one to the next, as a rule

  static std::vector<Vec2> apart(const std::vector<Vec2>& all, std::vector<int>& numbers) {
    std::vector<Vec2> points;
    geo::PointIndex index(10 * geo::kNear);
    for (std::size_t i = 0; i < all.size(); ++i)
      if (index.numberOf({all[i].u, all[i].v, 0}) == int(points.size())) {
        points.push_back(all[i]);
        numbers.push_back(int(i));
      }
    return points;
  }
  // The border of what lies between the points; on one line, from each to the next.
  void findBorder() {
    // Side i lies opposite corner i: for i = 0 it runs from corner 1 to corner 2. Without a
    // neighbour it is on the border.
    for (const auto& [corners, beside] : between_.triangles)
      for (std::size_t i = 0; i < 3; ++i)
        if (beside[i] < 0) border_.push_back({corners[(i + 1) % 3], corners[(i + 2) % 3]});
    // Without triangles the points are sorted into a chain. Its first side runs from the first
    // point to itself, so that a single point has a border too.
    if (border_.empty()) {
      std::vector<int> order(points_.size());
      std::iota(order.begin(), order.end(), 0);
      std::ranges::sort(order, {}, [&](int i) { return std::pair(at(i).u, at(i).v); });
      for (std::size_t i = 0; i < order.size(); ++i) border_.push_back({order[i ? i - 1 : 0], order[i]});
    }
    for (std::size_t i = 0; i < border_.size(); ++i) {
      const Vec2 a = at(border_[i][0]), b = at(border_[i][1]);
      grid_.insert(int(i), {{std::min(a.u, b.u), std::min(a.v, b.v)}, {std::max(a.u, b.u), std::max(a.v, b.v)}});
    }
  }
  struct Foot {  // the place on the border that is nearest to a point
    int side = 0;
    double share = 0, away = 1e300;
  };
  Foot footOf(Vec2 p, int side) const {
    const Vec2 from = at(border_[std::size_t(side)][0]), to = at(border_[std::size_t(side)][1]);
    const double share = geo::nearestShare(p, from, to);
    return {side, share, length(from + (to - from) * share - p)};
  }
  Foot nearest(Vec2 p) const {
    // A find counts only within reach. With reach 2, a side found 2.5 away proves little, as one
    // 2.2 away may lie outside the box; the next round reaches 4. The upper limit ends a search
    // that finds nothing.
    for (double reach = step_;; reach *= 2) {
      Foot found;
      grid_.eachNear(geo::Box2{p, p}.grown(reach), [&](int side) {
        if (const Foot foot = footOf(p, side); foot.away < found.away) found = foot;
      });
      if (found.away <= reach || reach > 1e12) return found;  // what is further away may not be the nearest
    }
  }
  const Vec2& at(int i) const { return points_[std::size_t(i)]; }
public:
  // There must be at least one point. 25 points on an area of 100 give a step of 2. It is kept
  // above 0, because nearest doubles it and would never get away from 0.
  Known(const std::vector<Vec2>& all, double area)
      : points_(apart(all, numbers_)),
        between_(points_),
        step_(std::max(std::sqrt(area / double(points_.size())), geo::kShortCurve)) {
    findBorder();
  }
  const std::vector<Vec2>& points() const { return points_; }
  int numberOf(std::size_t i) const { return numbers_[i]; }
  double step() const { return step_; }
  template<class Mix> Mix mixAt(Vec2 p) {
    const int t = between_.triangles.empty() ? -1 : between_.find(p, last_);
    if (t < 0) {
      // Outside the triangles only the ends of the nearest border side count, so no trend is
      // carried on beyond the known points.
      const Foot foot = nearest(p);
      const auto [a, b] = border_[std::size_t(foot.side)];
      return {{numberOf(std::size_t(a)), numberOf(std::size_t(b))}, {float(1 - foot.share), float(foot.share)}};
    }
    last_ = t;
    const auto& [a, b, c] = between_.triangles[std::size_t(t)].corners;
    const Vec2 from = points_[std::size_t(a)], ab = points_[std::size_t(b)] - from, ac = points_[std::size_t(c)] - from;
    // With corners (0, 0), (4, 0), (0, 4) and p at (1, 1), all is 16, ofB and ofC are 4 / 16 =
    // 0.25, and the first corner gets 0.5.
    const double all = cross(ab, ac), ofB = cross(p - from, ac) / all, ofC = cross(ab, p - from) / all;
    return {{numberOf(std::size_t(a)), numberOf(std::size_t(b)), numberOf(std::size_t(c))},
            {float(1 - ofB - ofC), float(ofB), float(ofC)}};
  }
};
}  // namespace

Spread::Spread(const ResultFace& face, const std::vector<Vec2>& given) {
  Known known(given, face.area());
  std::vector<Vec2> corners;
  std::vector<std::array<int, 2>> lines;
  geo::PointIndex index(10 * geo::kNear);
  const auto enter = [&](Vec2 p) {
    const int number = index.numberOf({p.u, p.v, 0});
    if (number == int(corners.size())) corners.push_back(p);
    return number;
  };
  // Points off the face get no corner, but known still has them, so they count in the mixes near
  // them.
  for (std::size_t i = 0; i < known.points().size(); ++i)
    if (const Vec2 p = known.points()[i]; face.covers(p)) {
      // mixes_ grows in step with corners: mix i belongs to corner i, and later to point i of the
      // mesh.
      if (enter(p) == int(mixes_.size())) mixes_.push_back({{known.numberOf(i)}});
    }
  // The border has points as close together as the others lie: else its corners would tell for all of it.
  constexpr double most = 500;  // pieces of one side
  for (const ResultFace::Side& side : face.sides()) {
    // A side of length 7 with a step of 2 gets 4 pieces of 1.75.
    const int pieces = int(std::clamp(std::ceil(length(side.to - side.from) / known.step()), 1.0, most));
    int before = enter(side.from);
    for (int i = 1; i <= pieces; ++i) {
      const int next = enter(side.from + (side.to - side.from) * (double(i) / pieces));
      if (next != before) lines.push_back({before, next});
      before = next;
    }
  }
  for (std::size_t i = mixes_.size(); i < corners.size(); ++i) mixes_.push_back(known.mixAt<Mix>(corners[i]));

  geo::Mesh made;
  for (const Vec2 p : corners) made.points.push_back(face.at(p));
  for (const auto& triangle : geo::Triangulation(corners, lines).triangles) {
    const auto& [a, b, c] = triangle.corners;
    const Vec2 middle = (corners[std::size_t(a)] + corners[std::size_t(b)] + corners[std::size_t(c)]) * (1.0 / 3);
    // The triangulation can also fill holes and bays of the face; what lies there is dropped.
    if (!face.covers(middle)) continue;
    const auto at = [&](int i) { return made.points[std::size_t(i)]; };
    // Two corners are swapped where needed, so that each triangle looks the way the normal of the
    // face does.
    const bool looksOut = dot(cross(at(b) - at(a), at(c) - at(a)), face.normal(middle)) >= 0;
    made.triangles.push_back(looksOut ? std::array{a, b, c} : std::array{a, c, b});
  }
  mesh = std::make_shared<const geo::Mesh>(std::move(made));
}

// The samples must have the points this spread was made from, in the same order, as mixes hold
// their numbers. Shares 0.5, 0.25 and 0.25 of the values 10, 20 and 40 give 20.
std::vector<float> Spread::values(const Samples& samples, int measurement) const {
  std::vector<float> all;
  all.reserve(mixes_.size());
  for (const Mix& mix : mixes_) {
    double value = 0;
    // A mix of two points leaves its third share at 0, and that place is not read.
    for (std::size_t i = 0; i < 3; ++i)
      if (mix.shares[i] != 0) value += double(mix.shares[i]) * samples.valueOf(std::size_t(mix.points[i]), measurement);
    all.push_back(float(value));
  }
  return all;
}

}  // namespace Vantrel::Engine
