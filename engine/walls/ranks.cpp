#include "engine/walls/ranks.h"

namespace Vantrel::Engine {

using namespace geo;

// Whether a point lies in a wall, or in front of that end.
static bool endsAround(const WallPlace& w, int end, Vec2 point) {
  const Vec2 p = w.line.unrolled(point);
  const double beyond = end ? p.v - w.line.length() : -p.v;
  return p.u < w.left + kNear && p.u > w.right() - kNear && beyond < w.width / 2 + kNear &&
         -beyond < w.line.length() / 2 - kNear;
}

bool endTogether(const WallPlace& a, int end, const WallPlace& b, int there) {
  const Vec2 one = a.line.end(end), other = b.line.end(there);
  return length(one - other) <= kMiss || (endsAround(b, there, one) && endsAround(a, end, other));
}

bool comesFirst(const WallPlace& a, const WallPlace& b) {
  for (const double more : {a.width - b.width, a.line.length() - b.line.length()})
    if (std::abs(more) >= kNear) return more > 0;  // a copy that was turned is as long but for a rounding
  return a.id < b.id;
}

bool keeps(const WallPlace& a, const WallPlace& b) {
  return a.isOutlined != b.isOutlined ? b.isOutlined : comesFirst(a, b);
}

static Vec2 awayOf(const JoinedEnd& e) {
  const WallLine& line = e.wall->line;
  return line.way(e.end ? line.length() : 0) * (e.end ? -1 : 1);
}
static bool goOneWay(const JoinedEnd& a, const JoinedEnd& b) {
  const Vec2 one = awayOf(a), other = awayOf(b);
  return dot(one, other) > 0 && std::abs(cross(one, other)) < kAskew;
}
static bool runOn(const JoinedEnd& a, const JoinedEnd& b) {  // one in the line of the other, or nearly so
  const Vec2 one = awayOf(a), other = awayOf(b);
  return dot(one, other) < 0 && std::abs(cross(one, other)) < kAskew;
}
// The side faces of one are those of the other.
static bool areOne(const JoinedEnd& a, const JoinedEnd& b) {
  if (!runOn(a, b) || std::abs(a.wall->width - b.wall->width) >= kNear) return false;
  const auto middle = [](const JoinedEnd& e) { return (e.wall->left + e.wall->right()) / 2; };
  const Vec2 its = a.wall->line.plan(a.end ? a.wall->line.length() : 0, middle(a));
  return std::abs(b.wall->line.unrolled(its).u - middle(b)) < kShortCurve;
}

// Where the lines of the first two cross that do not run on in each other: they may not end in one point.
static Vec2 middleOf(std::span<const JoinedEnd> ends, Vec2 at) {
  for (std::size_t i = 1; i < ends.size(); ++i)
    for (std::size_t k = 0; k < i; ++k)
      if (!runOn(ends[k], ends[i]))
        return crossing(ends[k].wall->line.beside(0), ends[i].wall->line.beside(0), at).value_or(at);
  return at;
}
// It lies within each of them, and each makes a corner with the next.
static bool canShare(std::span<const JoinedEnd> ends, Vec2 middle) {
  std::vector<double> angles;
  for (const JoinedEnd& e : ends) {
    const double offset = e.wall->line.unrolled(middle).u;
    if (offset > e.wall->left - kNear || offset < e.wall->right() + kNear) return false;
    const Vec2 away = awayOf(e);
    angles.push_back(std::atan2(away.v, away.u));
  }
  std::ranges::sort(angles);
  angles.push_back(angles[0] + 2 * kPi);
  return std::ranges::adjacent_find(angles, [](double a, double b) { return b - a > kPi - kAskew; }) == angles.end();
}

LeadingEnds leadersOf(std::span<const JoinedEnd> given, Vec2 at) {
  std::vector<JoinedEnd> ends;
  std::vector<JoinedEnd> left(given.begin(), given.end());
  while (!left.empty()) {  // no sort: what is nearly as long is as long, so this is no order of all
    const auto first = std::ranges::min_element(
        left, [](const JoinedEnd& a, const JoinedEnd& b) { return comesFirst(*a.wall, *b.wall); });
    const JoinedEnd next = *first;
    left.erase(first);
    if (std::ranges::none_of(ends, [&](const JoinedEnd& e) { return goOneWay(e, next); })) ends.push_back(next);
  }
  if (ends.size() <= 2) return {ends, at};
  std::size_t alike = 2;
  while (alike < ends.size() && ends[1].wall->width - ends[alike].wall->width < kNear) ++alike;
  ends.resize(alike);
  if (alike > 2) {
    std::vector<std::pair<std::size_t, std::size_t>> rows;  // two pieces of one wall. In a cross there are two such
    for (std::size_t k = 1; k < alike; ++k)
      for (std::size_t i = 0; i < k; ++i)
        if (areOne(ends[i], ends[k])) rows.emplace_back(i, k);
    const Vec2 middle = middleOf(ends, at);
    if (rows.size() != 1 && canShare(ends, middle)) return {ends, middle};
    const bool isThicker = ends[0].wall->width - ends[1].wall->width >= kNear;  // a pier at a wall in two pieces
    if (!rows.empty() && (!isThicker || alike == 3)) return {{ends[rows[0].first], ends[rows[0].second]}, at};
    ends.resize(2);
  }
  return {ends, at};
}

}  // namespace Vantrel::Engine
