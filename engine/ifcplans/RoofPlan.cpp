#include "engine/ifcplans/RoofPlan.h"
#include <algorithm>
#include "engine/geometry/PlanGrid.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {

constexpr double kFlattest = 0.01;  // the least slope, and the least of what differs between two

Vec atZero(Vec v) { return {v.x, v.y, 0}; }

// The faces of one side, seen from above: where two of them share a side, there may be a step between them.
class Underside {
  struct FaceSide {
    Vec from, to, normal;  // this looks out of the face on its left
  };
  geo::PlanGrid grid_;
  std::vector<Vec> corners_;                         // at zero
  std::map<std::pair<int, int>, FaceSide> sides_{};  // from corner to corner

  int cornerAt(Vec p) {
    const geo::Vec2 foot{p.x, p.y};
    int found = -1;
    grid_.eachNear(geo::Box2{foot, foot}.grown(kWeld), [&](int i) {
      if (near(corners_[std::size_t(i)], atZero(p), kWeld)) found = i;
    });
    if (found >= 0) return found;
    grid_.insert(int(corners_.size()), {foot, foot});
    corners_.push_back(atZero(p));
    return int(corners_.size()) - 1;
  }
  void addSide(int from, int to, const FaceSide& side) {
    if (from != to && sides_.erase({to, from}) == 0) sides_[{from, to}] = side;
  }
public:
  void add(const IFCFace& face) {
    const Vec normal = unit(areaVector(face));
    if (normal.z > -kFlattest) return;
    for (const std::vector<Vec>& loop : face)
      for (const auto& [from, to] : sidesOf(loop)) {
        const int start = cornerAt(from);
        addSide(start, cornerAt(to), {from, to, normal});
      }
  }
  // At the corners of others that lie on them: a roof with a hole may come as a row of prisms, which share but parts of
  // their sides.
  void splitSides() {
    for (const auto& [ends, side] : std::exchange(sides_, {})) {
      const Vec a = corners_[std::size_t(ends.first)], way = corners_[std::size_t(ends.second)] - a, b = a + way;
      std::vector<std::pair<double, int>> stops{{0, ends.first}, {1, ends.second}};
      const geo::Box2 box{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
      grid_.eachNear(box.grown(kWeld), [&](int i) {
        const Vec p = corners_[std::size_t(i)];
        const double part = dot(p - a, way) / dot(way, way);
        if (i != ends.first && i != ends.second && part > 0 && part < 1 && near(a + way * part, p, kWeld))
          stops.emplace_back(part, i);
      });
      std::ranges::sort(stops);
      const auto at = [&, &whole = side](double part) { return whole.from + (whole.to - whole.from) * part; };
      for (std::size_t i = 1; i < stops.size(); ++i)
        addSide(stops[i - 1].second, stops[i].second, {at(stops[i - 1].first), at(stops[i].first), side.normal});
    }
  }
  // What no two faces share, in loops. None: it is not closed.
  std::vector<RoofLoop> takeOutlines() {
    std::vector<RoofLoop> loops;
    while (!sides_.empty()) {
      RoofLoop& loop = loops.emplace_back();
      const int first = sides_.begin()->first.first;
      for (int at = first; loop.empty() || at != first;) {
        const auto side = sides_.lower_bound({at, 0});
        if (side == sides_.end() || side->first.first != at) return {};
        loop.push_back(RoofSide::of(side->second.from, side->second.to, side->second.normal));
        at = side->first.second;
        sides_.erase(side);
      }
    }
    return loops;
  }
};

// Sides that go straight on are one: under a gable, two planes meet.
void joinStraights(RoofLoop& loop) {
  const auto goesOn = [](const RoofSide& a, const RoofSide& b) {
    const Vec first = unit(atZero(a.to - a.from)), second = unit(atZero(b.to - b.from));
    const bool isAlike = a.slope && b.slope ? std::abs(*a.slope - *b.slope) < kFlattest : !a.slope && !b.slope;
    return isAlike && length(first - second) < kWeld;
  };
  for (std::size_t i = 0; loop.size() > 3 && i < loop.size();) {
    const std::size_t next = (i + 1) % loop.size();
    if (!goesOn(loop[i], loop[next])) {
      ++i;
      continue;
    }
    loop[i].to = loop[next].to;
    loop.erase(loop.begin() + std::ptrdiff_t(next));
    if (next < i) --i;
  }
}

// How far it is from a face of a plane to the one behind it, through the roof. The edges of a slab have none so near.
class Thickness {
  struct Face {
    Vec out, at;
  };
  std::vector<Face> all_;
public:
  explicit Thickness(const std::vector<IFCFace>& faces) {
    for (const IFCFace& f : faces)
      if (const Vec out = unit(areaVector(f)); std::abs(out.z) > kFlattest) all_.push_back({out, f[0][0]});
  }
  double behind(const IFCFace& face) const {
    const Vec out = unit(areaVector(face));
    double least = INFINITY;
    for (const Face& other : all_)
      if (const double across = dot(face[0][0] - other.at, out); across > kWeld && near(other.out, -out, kWeld))
        least = std::min(least, across);
    return least;
  }
};

}  // namespace

RoofSide RoofSide::of(Vec from, Vec to, Vec normal) {
  RoofSide side{from, to};
  const Vec way = to - from;
  const double slope = std::atan2(std::hypot(normal.x, normal.y), std::abs(normal.z));
  const bool isLevel = std::abs(way.z) <= std::max(kWeld, kFlattest * length(way));
  if (isLevel && slope > kFlattest && cross(normal, way).z > 0) side.slope = slope;
  return side;
}

RoofPlan planOf(std::vector<RoofLoop> loops, double thickness, bool isFromAbove) {
  RoofPlan plan;
  for (RoofLoop& loop : loops) {
    double area = 0;
    for (const RoofSide& s : loop) area += cross(atZero(s.from - loop[0].from), atZero(s.to - loop[0].from)).z;
    const bool isHole = area > 0;  // seen from above, outlines run clockwise
    if (isHole) plan.holes.emplace_back();
    for (RoofSide& s : loop)
      if (isHole) s.slope.reset();
    joinStraights(loop);
    for (RoofSide& s : loop) {
      const double upright = s.slope ? thickness / std::cos(*s.slope) : 0;
      if (isFromAbove) s.from.z -= upright;
      if (s.slope) plan.edge = std::min(plan.edge, s.from.z + upright);
      if (isHole) plan.holes.back().outline.push_back(Curve::line(atZero(s.from), atZero(s.to)));
      else plan.sides.push_back(s);
      if (s.slope) plan.eaves = std::min(plan.eaves, s.from.z);
    }
  }
  return plan;
}

// From above: where something has cut off the lower edges, the upper ones lie as far out.
static std::optional<RoofPlan> planOf(const std::vector<IFCFace>& faces, const Thickness& across, double thickness,
                                      bool isFromAbove) {
  Underside underside;
  for (IFCFace f : faces) {
    if (isFromAbove != (areaVector(f).z > 0) || std::abs(across.behind(f) - thickness) > 0.01 * thickness) continue;
    if (isFromAbove)
      for (std::vector<Vec>& loop : f) std::ranges::reverse(loop);
    underside.add(f);
  }
  underside.splitSides();
  RoofPlan plan = planOf(underside.takeOutlines(), thickness, isFromAbove);
  return std::isfinite(plan.eaves) ? std::optional(std::move(plan)) : std::nullopt;
}

// Holes that lie elsewhere in the upper faces than in the lower ones are cut across the slope: they are drawn as they
// are above.
static void turnHoles(std::vector<RoofHole>& holes, std::vector<RoofHole> above, std::vector<RoofHole> below) {
  const auto middleOf = [](const RoofHole& hole) {
    Vec sum;
    for (const Curve& c : hole.outline) sum += c.from();
    return sum / double(hole.outline.size());
  };
  if (above.size() != holes.size() || below.size() != holes.size()) return;
  for (RoofHole& hole : holes) {
    const Vec middle = middleOf(hole);
    const auto away = [&](const RoofHole& h) { return distance(middleOf(h), middle); };
    const RoofHole &upper = *std::ranges::min_element(above, {}, away),
                   &lower = *std::ranges::min_element(below, {}, away);
    if (distance(middleOf(upper), middleOf(lower)) > 0.01) hole = {upper.outline, true};
  }
}

std::optional<ShownRoof> readRoof(const std::vector<IFCFace>& faces) {
  const Thickness across(faces);
  const IFCFace* largest = nullptr;  // of those that look down
  std::optional<double> soffit;      // a level one under the eaves: its height
  for (const IFCFace& f : faces) {
    if (areaVector(f).z >= 0) continue;
    if (std::isfinite(across.behind(f))) {
      if (!largest || areaVector(f).z < areaVector(*largest).z) largest = &f;
    } else if (unit(areaVector(f)).z < kFlattest - 1) soffit = f[0][0].z;
  }
  const double thickness = largest ? across.behind(*largest) : INFINITY;
  auto plan = std::isfinite(thickness) ? planOf(faces, across, thickness, soffit.has_value()) : std::nullopt;
  if (!plan) return {};
  if (!plan->holes.empty())
    if (const auto other = planOf(faces, across, thickness, !soffit))
      turnHoles(plan->holes, soffit ? plan->holes : other->holes, soffit ? other->holes : plan->holes);
  return ShownRoof{std::move(*plan), thickness, soffit};
}

}  // namespace Vantrel::Engine
