/*
 * Joins plane patches into one closed solid. Each ring loses its straight corners, and those left
 * become numbers that all patches share. When every patch has been read, each side takes in the
 * corners that lie on it, so that neighbours with different corners still get the same edges. The
 * builder gets the corners first, then the faces with their holes.
 */
#include "engine/solids/sew.h"
#include "engine/geometry/PlanGrid.h"

namespace Vantrel::Engine::geo {
namespace {

constexpr double kStitch = 4 * kNear;  // two patches may each have moved a corner by kNear

// Without the corners at which it goes straight on.
std::vector<Vec2> withoutStraights(const Ring& ring) {
  std::vector<Vec2> kept;
  for (const Side& s : ring) kept.push_back(s.at);
  for (std::size_t i = 0; kept.size() > 2 && i < kept.size();) {
    const std::size_t n = kept.size();
    const Vec2 before = kept[(i + n - 1) % n], after = kept[(i + 1) % n], way = after - before;
    // Distance of the corner from the line through its neighbours. Neighbours that nearly coincide
    // span no line, so the tip of a spike counts as straight and goes.
    const double off = length(way) > kNear ? std::abs(cross(way, kept[i] - before)) / length(way) : 0;
    if (off > kNear / 4) ++i;
    else kept.erase(kept.begin() + std::ptrdiff_t(i)), i = i > 0 ? i - 1 : 0;
  }
  return kept;
}

class Corners {
  PlanGrid grid_;
public:
  int find(Vec p) {
    const Vec2 foot{p.x, p.y};
    int found = -1;
    grid_.eachNear(Box2{foot, foot}.grown(kStitch), [&](int i) {
      // The lowest number wins, in whatever order the grid answers. The grid is given x and y
      // alone, so height is compared here.
      if (near(at[std::size_t(i)], p, kStitch) && (found < 0 || i < found)) found = i;
    });
    if (found >= 0) return found;
    at.push_back(p);
    grid_.insert(int(at.size()) - 1, {foot, foot});
    return int(at.size()) - 1;
  }
  // Appends the corners that lie between two others, in order.
  void between(int from, int to, std::vector<int>& way) const {
    const Vec a = at[std::size_t(from)], b = at[std::size_t(to)], along = unit(b - a);
    const double end = distance(a, b);
    std::vector<std::pair<double, int>> found;
    const Box2 box{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    grid_.eachNear(box.grown(kStitch), [&](int i) {
      const Vec p = at[std::size_t(i)];
      const double t = dot(p - a, along);
      if (t > 0 && t < end && i != from && i != to && near(p, a + along * t, kStitch)) found.emplace_back(t, i);
    });
    std::sort(found.begin(), found.end());
    for (const auto& [t, corner] : found) way.push_back(corner);
  }
  std::vector<Vec> at;
};

}  // namespace

Patch seenFromBehind(Patch p) {
  // Negating v as well leaves the points where they were, and the reversed order keeps the sense
  // of the rings about the turned z.
  p.frame.y = -p.frame.y;
  const auto turn = [](Ring& ring) {
    std::reverse(ring.begin(), ring.end());
    for (Side& s : ring) s.at.v = -s.at.v;
  };
  turn(p.region.outer);
  for (Ring& hole : p.region.holes) turn(hole);
  return p;
}

SolidPtr sew(std::span<const Patch> patches) {
  struct Loop {
    const Patch* patch;
    bool hole;
    std::vector<int> corners;
  };
  Corners corners;
  std::vector<Loop> loops;
  for (const Patch& p : patches) {
    const auto add = [&](const Ring& ring, bool hole) {
      std::vector<int> loop;
      for (const Vec2 at : withoutStraights(ring)) loop.push_back(corners.find(p.frame.at(at)));
      // Corners within kStitch may have got the same number, which would make a side without
      // length.
      loop.erase(std::unique(loop.begin(), loop.end()), loop.end());
      while (loop.size() > 1 && loop.front() == loop.back()) loop.pop_back();
      if (loop.size() < 3) return false;  // too thin to be seen
      loops.push_back({&p, hole, std::move(loop)});
      return true;
    };
    if (add(p.region.outer, false))
      for (const Ring& hole : p.region.holes) add(hole, true);
  }
  PlanarBuilder solid;
  for (const Vec p : corners.at) solid.corner(p);
  std::vector<int> ring;
  for (const Loop& loop : loops) {
    ring.clear();
    for (const auto& [from, to] : sidesOf(loop.corners)) {
      ring.push_back(from);
      corners.between(from, to, ring);
    }
    // A loop's holes follow right after its outer ring, and a dropped outer ring drops its holes
    // too, since hole() is not told which face it belongs to.
    if (loop.hole) solid.hole(ring);
    else {
      solid.face(loop.patch->origin, loop.patch->frame, ring);
      solid.merge(loop.patch->others);
    }
  }
  return solid.finish();
}

}  // namespace Vantrel::Engine::geo
