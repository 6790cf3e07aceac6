/*
 * Makes solids between profiles, either two facing each other or several along a path. Vertex
 * pairs say which corners correspond; they are moved onto the oriented profiles by `renumbered`
 * and checked by `ordered`. `blend` then hands matching curves to the kernel, or builds plane
 * faces itself when the sides are flat or the corners do not match one to one. `sweptBlend` turns
 * the loops until equal indexes correspond and lofts them. Results pass through `filled`, which
 * refuses empty bodies.
 */
#include "engine/solids/corners.h"
#include "engine/solids/draw.h"
#include "engine/solids/loft.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {
namespace {

// Pairs in the order of both loops. A step advances on one side or on both; longer ones would leave curves out.
std::vector<VertexPair> ordered(std::span<const VertexPair> pairs, int first, int second) {
  if (pairs.empty()) return defaultPairs(first, second);
  std::vector<VertexPair> all(pairs.begin(), pairs.end());
  const auto less = [](const VertexPair& a, const VertexPair& b) {
    return std::pair(a.first, a.second) < std::pair(b.first, b.second);
  };
  std::sort(all.begin(), all.end(), less);
  // After sorting, neighbours where the first is not less are equal, so this drops duplicates.
  all.erase(std::unique(all.begin(), all.end(), [&](auto& a, auto& b) { return !less(a, b); }), all.end());
  // Where the second loop passes its first vertex while the first one waits, the order is another.
  for (std::size_t i = 0; i + 1 < all.size(); ++i)
    if (all[i].first == all[i + 1].first && all[i].second == 0 && all[i + 1].second == second - 1)
      std::swap(all[i], all[i + 1]);
  int once = 0, twice = 0;
  for (const auto& [a, b] : sidesOf(all)) {
    // Steps are taken round the loop: from 3 to 0 of four vertices is (0 - 3 + 4) % 4 = 1.
    const int f = (b.first - a.first + first) % first, s = (b.second - a.second + second) % second;
    if (f > 1 || s > 1 || f + s == 0) throw GeometryError("Vertex pairs leave out a vertex, or cross.");
    once += f, twice += s;
  }
  // Single steps may still go round a loop twice or not at all, so the sums must make exactly one
  // turn of each.
  if (once != first || twice != second) throw GeometryError("Vertex pairs leave out a vertex, or cross.");
  return all;
}

// A profile may run the other way round than the loop that was given; vertices keep their places.
int renumbered(int vertex, const CurveLoop& given, const CurveLoop& now) {
  if (vertex < 0 || vertex >= int(given.curves.size())) throw GeometryError("A vertex pair names no vertex.");
  // Vertices are found again by where they stand, since orienting a loop may change its order and
  // thereby its indexes.
  const Vec at = given.curves[std::size_t(vertex)].from();
  const auto found = std::find_if(now.curves.begin(), now.curves.end(),
                                  [&](const Curve& c) { return near(c.from(), at); });
  return int(found - now.curves.begin());
}
std::vector<VertexPair> renumbered(std::span<const VertexPair> pairs, const CurveLoop& first, const CurveLoop& a,
                                   const CurveLoop& second, const CurveLoop& b) {
  std::vector<VertexPair> all;
  for (const VertexPair& p : pairs) all.push_back({renumbered(p.first, first, a), renumbered(p.second, second, b)});
  return all;
}

// Between profiles in one plane, or that cross each other's, there is nothing to fill.
SolidPtr filled(SolidPtr between) {
  // The volume is compared with the surface times kNear, so a body counts as empty when it is
  // thinner than the tolerance, whatever its size.
  if (between->mass().volume <= between->totalArea() * kNear) throw GeometryError("The profiles enclose nothing.");
  return between;
}

// Whether a side that is folded from the first corner to the third one has its edge outside.
bool bendsOut(Vec a, Vec b, Vec c, Vec d) { return dot(cross(b - a, c - a), d - a) <= 0; }

bool isFlat(const std::array<Vec, 4>& q) {
  // How far the third corner lies from the plane of the other three.
  return std::abs(dot(unit(cross(q[1] - q[0], q[3] - q[0])), q[2] - q[0])) <= kNear;
}

}  // namespace

std::vector<VertexPair> defaultPairs(int first, int second) {  // the shorter loop waits where it must
  std::vector<VertexPair> all;
  // With 3 and 4 vertices this gives (0, 0), (0, 1), (1, 2), (2, 3): whole-number division makes
  // the shorter loop stay at 0 for one step.
  const int n = std::max(first, second);
  for (int i = 0; i < n; ++i) all.push_back({i * first / n, i * second / n});
  return all;
}

// What corresponds anyway needs no choice.
static bool isUsual(std::span<const VertexPair> pairs, const CurveLoop& one, const CurveLoop& another) {
  const auto isSame = [](const VertexPair& a, const VertexPair& b) {
    return a.first == b.first && a.second == b.second;
  };
  return std::ranges::equal(pairs, defaultPairs(int(one.curves.size()), int(another.curves.size())), isSame);
}

SolidPtr blend(const CurveLoop& one, const CurveLoop& another, std::span<const VertexPair> given) {
  // Pairs equal to the default ones are dropped, so that the profiles may still be given matching
  // corners below, which chosen pairs forbid.
  if (isUsual(given, one, another)) given = {};
  const CurveLoop first = given.empty() ? cornered(one, another) : one,
                  second = given.empty() ? cornered(another, first) : another;
  const Vec up = middleOf(second) - middleOf(first);
  const Profile a({&first, 1}, up), b({&second, 1}, up);
  CurveLoop from = a.loops[0], to = b.loops[0];
  // `cutAlike` changes both loops, so the curves are counted only after it. It runs only when the
  // counts differ and an arc is involved.
  const bool isUneven = given.empty() && from.curves.size() != to.curves.size(),
             isCut = isUneven && !(from.isStraight() && to.isStraight()) && cutAlike(from, to);
  const int n = int(from.curves.size()), m = int(to.curves.size());
  const std::vector<VertexPair> pairs = ordered(renumbered(given, first, from, second, to), n, m);
  const auto corner = [](const CurveLoop& l, int i) { return l.curves[std::size_t(i)].from(); };
  const bool straight = from.isStraight() && to.isStraight();
  // `flat` holds while each four-cornered side is plane; `inOrder` while each step advances on
  // both loops, curve to curve.
  bool flat = straight, inOrder = int(pairs.size()) == n && n == m;
  for (const auto& [p, q] : sidesOf(pairs)) {
    if (p.first != q.first && p.second != q.second)
      flat = flat && isFlat({corner(from, p.first), corner(from, q.first), corner(to, q.second), corner(to, p.second)});
    else inOrder = false;
  }
  if (!flat && inOrder) {
    CurveLoop turned = to;
    // Brings the partner of each curve to the same index: a first pair (0, 1) turns the second
    // loop by one.
    std::rotate(turned.curves.begin(), turned.curves.begin() + (pairs[0].second - pairs[0].first + m) % m,
                turned.curves.end());
    SolidPtr made = filled(kernel::blend(from, turned, a.cap(Role::start)));
    if (isCut && crossesItself(*made)) throw GeometryError("The form would pass through itself.");
    return made;
  }
  if (!straight) throw GeometryError("Profiles with arcs are only blended curve by curve.");
  PlanarBuilder solid;
  std::vector<int> bottom, top;
  // The lower ring is built backwards, because its face looks the other way than the upper one.
  for (int i = 0; i < n; ++i) bottom.insert(bottom.begin(), solid.corner(corner(from, i)));
  for (int i = 0; i < m; ++i) top.push_back(solid.corner(corner(to, i)));
  solid.face(a.cap(Role::start), backOf(a.plane), bottom);
  solid.face(a.cap(Role::end), b.plane, top);
  const auto face = [&](Origin o, std::initializer_list<int> ring) {
    const auto at = [&](int i) {
      // Corners of the first loop have the numbers 0 to n - 1, those of the second follow from n
      // on.
      const int c = ring.begin()[i];
      return c < n ? corner(from, c) : corner(to, c - n);
    };
    solid.face(o, sweptBy(at(0), at(1), at(2) - at(0)), std::vector(ring));
  };
  for (const auto& [p, q] : sidesOf(pairs)) {
    const Origin o = withRole(
        p.first != q.first ? from.origins[std::size_t(p.first)] : to.origins[std::size_t(p.second)], Role::side);
    Origin other = o;
    // Keeps the names of two faces apart that come from the same side, as when it is folded or a
    // triangle stands beside it.
    other.part += 2;
    const int x = p.first, y = q.first, z = n + q.second, w = n + p.second;
    // With n = 4, the step from (0, 0) to (1, 1) has the corners 0, 1, 5, 4. Where one loop waits,
    // two of them coincide and a triangle is left.
    if (x == y) face(other, {x, z, w});
    else if (z == w) face(o, {x, y, w});
    else if (isFlat({corner(from, x), corner(from, y), corner(to, q.second), corner(to, p.second)}))
      face(o, {x, y, z, w});
    else if (bendsOut(corner(from, x), corner(from, y), corner(to, q.second), corner(to, p.second)))
      face(o, {x, y, z}), face(other, {x, z, w});  // a twisted side of a mixed blend is folded
    else face(o, {x, y, w}), face(other, {y, z, w});
  }
  return filled(solid.finish());
}

SolidPtr sweptBlend(const Curve& path, std::span<const double> parameters, std::span<const CurveLoop> profiles,
                    std::span<const std::vector<VertexPair>> pairs) {
  // Pairs stand between neighbouring profiles, so there is one set fewer than profiles, or none at
  // all.
  if (profiles.size() < 2 || parameters.size() != profiles.size() ||
      (!pairs.empty() && pairs.size() + 1 != profiles.size()))
    throw GeometryError("A swept blend needs two profiles or more, each with a parameter, and pairs between them.");
  for (std::size_t i = 0; i < parameters.size(); ++i)
    if (parameters[i] < path.start() - kNear || parameters[i] > path.end() + kNear ||
        (i && parameters[i] < parameters[i - 1] + kNear))
      throw GeometryError("The profiles do not stand one behind the other on the path.");
  // A straight path adds nothing to two profiles, and `blend` can also join unequal numbers of
  // curves.
  if (profiles.size() == 2 && path.kind() == Curve::Kind::line)
    return blend(profiles[0], profiles[1], pairs.empty() ? std::span<const VertexPair>() : pairs[0]);
  if (profiles.size() == 2 && !pairs.empty() && isUsual(pairs[0], profiles[0], profiles[1])) pairs = {};
  std::vector<CurveLoop> standing;
  Origin cap;
  for (std::size_t i = 0; i < profiles.size(); ++i) {
    // Each profile is oriented by the direction of the path where it stands, so that the loops run
    // the same way round.
    const Profile p({&profiles[i], 1}, path.at(parameters[i]).d1);
    standing.push_back(p.loops[0]);
    if (i == 1 && profiles.size() == 2 && (pairs.empty() || pairs[0].empty()) &&
        standing[0].curves.size() != standing[1].curves.size())
      cutAlike(standing[0], standing[1]);
    // Read anew in each round, since `cutAlike` may have added curves to the first loop.
    const int n = int(standing[0].curves.size());
    if (int(standing[i].curves.size()) != n)
      throw GeometryError("Profiles along a curve need equal numbers of curves.");
    if (i == 0) cap = p.cap(Role::start);
    if (i == 0 || pairs.empty() || pairs[i - 1].empty()) continue;
    // The loop before is already turned, and vertices are found by place, so each turn builds on
    // the last one.
    const std::vector<VertexPair> all = ordered(
        renumbered(pairs[i - 1], profiles[i - 1], standing[i - 1], profiles[i], standing[i]), n, n);
    // More pairs than curves mean that a vertex waits somewhere, which a loft curve by curve
    // cannot show.
    if (int(all.size()) != n) throw GeometryError("Profiles along a curve are only blended curve by curve.");
    std::rotate(standing[i].curves.begin(), standing[i].curves.begin() + (all[0].second - all[0].first + n) % n,
                standing[i].curves.end());
  }
  std::vector<CurveLoop> ways;
  // One piece of the path for each gap: parameters 0, 0.5 and 1 give two.
  for (std::size_t i = 1; i < parameters.size(); ++i) ways.push_back({{path.bound(parameters[i - 1], parameters[i])}});
  return filled(kernel::loft(ways, standing, cap));
}

}  // namespace Vantrel::Engine::geo
