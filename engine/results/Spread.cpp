#include "engine/results/Spread.h"
#include "engine/geometry/PointIndex.h"
#include "engine/geometry/Triangulation.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

namespace {
// The points at which values are known.
class Known {
  std::vector<int> numbers_;  // of the next, as they were given: where several lie in one place, the first holds
  std::vector<Vec2> points_;
  geo::PlanGrid grid_;
  geo::Triangulation between_;
  int last_ = 0;  // points that follow each other lie near each other
  double step_;   // from one to the next, as a rule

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
  int nearest(Vec2 p) const {
    for (double reach = step_;; reach *= 2) {
      int found = -1;
      double least = reach;  // what is further away may not be the nearest
      grid_.eachNear(geo::Box2{p, p}.grown(reach), [&](int i) {
        if (const double away = length(points_[std::size_t(i)] - p); away <= least) least = away, found = i;
      });
      if (found >= 0) return found;
      if (reach > 1e12) return 0;
    }
  }
public:
  Known(const std::vector<Vec2>& all, double area)
      : points_(apart(all, numbers_)),
        between_(points_),
        step_(std::max(std::sqrt(area / double(points_.size())), geo::kShortCurve)) {
    for (std::size_t i = 0; i < points_.size(); ++i) grid_.insert(int(i), {points_[i], points_[i]});
  }
  const std::vector<Vec2>& points() const { return points_; }
  int numberOf(std::size_t i) const { return numbers_[i]; }
  double step() const { return step_; }
  template<class Mix> Mix at(Vec2 p) {
    const int t = between_.triangles.empty() ? -1 : between_.find(p, last_);
    if (t < 0) return {{numberOf(std::size_t(nearest(p)))}};
    last_ = t;
    const auto& [a, b, c] = between_.triangles[std::size_t(t)].corners;
    const Vec2 from = points_[std::size_t(a)], ab = points_[std::size_t(b)] - from, ac = points_[std::size_t(c)] - from;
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
  for (std::size_t i = 0; i < known.points().size(); ++i)
    if (const Vec2 p = known.points()[i]; face.covers(p)) {
      if (enter(p) == int(mixes_.size())) mixes_.push_back({{known.numberOf(i)}});
    }
  // The border has points as close together as the others lie: else its corners would tell for all of it.
  constexpr double most = 500;  // pieces of one side
  for (const ResultFace::Side& side : face.sides()) {
    const int pieces = int(std::clamp(std::ceil(length(side.to - side.from) / known.step()), 1.0, most));
    int before = enter(side.from);
    for (int i = 1; i <= pieces; ++i) {
      const int next = enter(side.from + (side.to - side.from) * (double(i) / pieces));
      if (next != before) lines.push_back({before, next});
      before = next;
    }
  }
  for (std::size_t i = mixes_.size(); i < corners.size(); ++i) mixes_.push_back(known.at<Mix>(corners[i]));

  geo::Mesh made;
  for (const Vec2 p : corners) made.points.push_back(face.at(p));
  for (const auto& triangle : geo::Triangulation(corners, lines).triangles) {
    const auto& [a, b, c] = triangle.corners;
    const Vec2 middle = (corners[std::size_t(a)] + corners[std::size_t(b)] + corners[std::size_t(c)]) * (1.0 / 3);
    if (!face.covers(middle)) continue;
    const auto at = [&](int i) { return made.points[std::size_t(i)]; };
    const bool looksOut = dot(cross(at(b) - at(a), at(c) - at(a)), face.normal(middle)) >= 0;
    made.triangles.push_back(looksOut ? std::array{a, b, c} : std::array{a, c, b});
  }
  mesh = std::make_shared<const geo::Mesh>(std::move(made));
}

std::vector<float> Spread::values(const Samples& samples, int measurement) const {
  std::vector<float> all;
  all.reserve(mixes_.size());
  for (const Mix& mix : mixes_) {
    double value = 0;
    for (std::size_t i = 0; i < 3; ++i)
      if (mix.shares[i] != 0) value += double(mix.shares[i]) * samples.valueOf(std::size_t(mix.points[i]), measurement);
    all.push_back(float(value));
  }
  return all;
}

}  // namespace Vantrel::Engine
