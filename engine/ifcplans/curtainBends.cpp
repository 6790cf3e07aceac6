// Curtain walls that follow an arc. Their panels are flat, as a rule: all look at the middle of a circle.
#include <algorithm>
#include "engine/ifcplans/CurtainPlan.h"

namespace Vantrel::Engine {

using geo::Vec;

// Of a panel, seen from above.
struct GlassFront {
  Vec middle, out;
  double half;  // of its length
};

static double lengthOf(const CurtainPart& part) {  // seen from above
  Interval x, y;
  for (const Vec p : part.body.points) x.add(p.x), y.add(p.y);
  return std::hypot(x.size(), y.size());
}

// Empty: one lies, or leans.
static std::vector<GlassFront> frontsOf(std::span<const CurtainPart> parts) {
  std::vector<GlassFront> fronts;
  double longest = 0;
  for (const CurtainPart& part : parts)
    if (part.isFlat()) longest = std::max(longest, lengthOf(part));
  for (const CurtainPart& part : parts) {  // narrow ones can be thicker than wide, and look anywhere
    if (!part.isFlat() || lengthOf(part) < longest / 4) continue;
    double largest = 0;
    for (const IFCFace& f : part.body.faces) largest = std::max(largest, length(areaVector(f)));
    for (const IFCFace& f : part.body.faces) {
      const Vec spread = areaVector(f);
      if (length(spread) < std::max(0.9 * largest, geo::kNear)) continue;  // it is one of the sides
      if (std::abs(spread.z) > 0.01 * length(spread)) return {};
      const Vec out = unit(Vec{spread.x, spread.y, 0}), along{-out.y, out.x, 0};
      Interval reach;
      for (const Vec p : f[0]) reach.add(dot(p, along));
      const Vec middle = out * dot(f[0][0], out) + along * reach.middle();
      fronts.push_back({middle, out, reach.size() / 2});
    }
  }
  return fronts;
}

// The point that is nearest to all of their normals. None: these run one way, or pass it by.
static std::optional<Vec> centreOf(const std::vector<GlassFront>& fronts) {
  constexpr double kLeastTurn = 1e-3, kSame = 0.05;
  constexpr std::size_t kMany = 6;  // both sides of each are counted
  if (fronts.empty()) return {};
  double xx = 0, xy = 0, yy = 0;
  Vec sum;
  const Vec first = fronts[0].middle;
  for (const GlassFront& f : fronts) {
    const Vec along{-f.out.y, f.out.x, 0};
    xx += along.x * along.x, xy += along.x * along.y, yy += along.y * along.y;
    sum = sum + along * dot(along, f.middle - first);
  }
  const double turn = xx * yy - xy * xy, count = double(fronts.size());
  if (turn < kLeastTurn * kLeastTurn * count * count) return {};
  const Vec centre = first + Vec{yy * sum.x - xy * sum.y, xx * sum.y - xy * sum.x, 0} * (1 / turn);
  // Two or three panels that stand around corners are no arc, though there is one through their ends.
  std::size_t gentle = 0;
  for (const GlassFront& f : fronts) {
    if (length(cross(f.middle - centre, f.out)) > kSame) return {};
    gentle += f.half < 0.5 * std::abs(dot(f.middle - centre, f.out));
  }
  return gentle == fronts.size() || gentle >= kMany ? std::optional(centre) : std::nullopt;
}

std::optional<geo::Curve> bendBehind(std::span<const CurtainPart> parts) {
  constexpr double kThickest = 1.5, kBeyond = 1;
  const std::optional<Vec> centre = centreOf(frontsOf(parts));
  if (!centre) return {};
  Interval radii;
  double sum = 0;
  int count = 0;
  std::vector<double> angles;
  for (const CurtainPart& part : parts)
    for (const Vec p : part.body.points) {
      const Vec way = p - *centre;
      angles.push_back(std::atan2(way.y, way.x));
      if (!part.isFlat()) continue;
      const double radius = std::hypot(way.x, way.y);
      radii.add(radius), sum += radius, ++count;
    }
  if (radii.size() > kThickest) return {};
  std::ranges::sort(angles);
  double gap = angles.front() + 2 * geo::kPi - angles.back(), start = angles.front();
  for (std::size_t i = 1; i < angles.size(); ++i)
    if (angles[i] - angles[i - 1] > gap) gap = angles[i] - angles[i - 1], start = angles[i];
  const double radius = sum / count, beyond = std::min(kBeyond / radius, gap / 3);
  return geo::Curve::arc({{centre->x, centre->y, 0}}, radius, start - beyond, start + 2 * geo::kPi - gap + beyond);
}

}  // namespace Vantrel::Engine
