/*
 * Builds a planar solid from plans stacked over a ground frame. Level faces come from comparing
 * neighbouring plans, upright ones from the labelled sides, and both go into one Seams object that
 * numbers their corners in common. Nothing reaches the solid before sew, which has to run last:
 * where a side is split depends on corners that other faces brought.
 */
#include "engine/solids/stack.h"
#include <algorithm>
#include <deque>
#include <map>

namespace Vantrel::Engine::geo {
namespace {

constexpr double kSame = 10 * kNear;  // corners of faces that were worked out apart

struct Polygon {
  const Skin* skin;
  // Indexes into corners_; the first ring is the outer one, the others are holes.
  std::vector<std::vector<int>> rings;
};

// Faces that do not know of each other become a solid: corners are shared, and an edge ends wherever another begins.
class Seams {
  std::vector<Vec> corners_;
  std::vector<Polygon> faces_;
  std::vector<bool> turns_;  // by corners: some face bends there

  // The first corner within kSame wins and keeps its position, so numbers stay valid as more are
  // added.
  int corner(Vec p) {
    for (std::size_t i = 0; i < corners_.size(); ++i)
      if (near(corners_[i], p, kSame)) return int(i);
    corners_.push_back(p);
    return int(corners_.size()) - 1;
  }
  // The cross product divided by the length from a to c is the distance of b from that line: for
  // (0,0), (2,h), (4,0) it is 4h / 4 = h. The dot product rules out a spike that turns back, which
  // would otherwise pass as straight.
  bool isStraight(int a, int b, int c) const {
    const Vec before = corners_[b] - corners_[a], after = corners_[c] - corners_[b];
    return dot(before, after) > 0 && length(cross(before, after)) <= kSame * length(after + before);
  }
  static void dropDoubles(std::vector<int>& ring) {
    ring.erase(std::unique(ring.begin(), ring.end()), ring.end());
    while (ring.size() > 1 && ring.front() == ring.back()) ring.pop_back();
  }

public:
  void add(const Skin& skin, const Region& region, FunctionRef<Vec(Vec2)> place) {
    Polygon face{&skin, {}};
    const auto take = [&](const Ring& ring) {
      std::vector<int> corners;
      for (const Side& s : ring) corners.push_back(corner(place(s.at)));
      dropDoubles(corners);
      if (corners.size() > 2) face.rings.push_back(std::move(corners));
    };
    take(region.outer);
    if (face.rings.empty()) return;
    for (const Ring& hole : region.holes) take(hole);
    faces_.push_back(std::move(face));
  }

  SolidPtr sew() {
    turns_.assign(corners_.size(), false);
    const auto eachCorner = [&](auto f) {
      for (Polygon& face : faces_)
        for (std::vector<int>& ring : face.rings)
          for (std::size_t i = 0, n = ring.size(); i < n; ++i) f(ring[(i + n - 1) % n], ring[i], ring[(i + 1) % n]);
    };
    // Has to be complete before the first ring is written, as betweenCorners reads it too. One
    // bend in one face keeps the corner for all.
    eachCorner([&](int a, int b, int c) { turns_[b] = turns_[b] || !isStraight(a, b, c); });
    PlanarBuilder solid;
    std::vector<int> numbers(corners_.size(), -1);
    std::vector<int> ring;
    const auto put = [&](int c) {
      if (numbers[c] < 0) numbers[c] = solid.corner(corners_[c]);
      ring.push_back(numbers[c]);
    };
    for (const Polygon& face : faces_)
      for (const std::vector<int>& all : face.rings) {
        ring.clear();
        for (const auto& [from, to] : sidesOf(all)) {
          if (turns_[from]) put(from);
          betweenCorners(from, to, put);
        }
        if (&all == &face.rings[0]) solid.face(face.skin->origin, face.skin->frame, ring);
        else solid.hole(ring);
      }
    return solid.finish();
  }

private:
  // On a side from (0,0) to (4,0), bends of other faces at (3,0) and (1,0) are found in the order
  // of their numbers; sorting by t puts them as 1, 3, the way the ring runs.
  template<class F> void betweenCorners(int from, int to, F put) const {
    const Vec a = corners_[from], way = corners_[to] - a;
    const double l = length(way);
    std::vector<std::pair<double, int>> found;
    for (std::size_t i = 0; i < corners_.size(); ++i) {
      if (!turns_[i] || int(i) == from || int(i) == to) continue;
      const Vec d = corners_[i] - a;
      const double t = dot(d, way) / l;
      if (t > 0 && t < l && length(d - way * (t / l)) <= kSame) found.push_back({t, int(i)});
    }
    std::sort(found.begin(), found.end());
    for (const auto& [t, i] : found) put(i);
  }
};

// What one plan covers beside another.
std::vector<Region> beyond(const std::vector<Region>& own, const std::vector<Region>& other) {
  if (other.empty()) return own;
  Arrangement plan;
  for (const Region& r : own) plan.add(r, Arrangement::first);
  for (const Region& r : other) plan.add(r, Arrangement::second);
  return plan.regions([](int inOwn, int inOther) { return inOwn > 0 && inOther <= 0; });
}

// Tops where the next tier is smaller, and undersides where it is larger.
void addLevelFaces(Seams& seams, std::deque<Skin>& skins, std::span<const Tier> tiers, const Frame& ground,
                   LevelSkin level) {
  const std::vector<Region> nothing;
  // One level more than there are tiers: with two, 0 is the underside of the first, 1 lies between
  // them and 2 is the top of the second. Where 4 by 4 carries 2 by 4 within it, level 1 gets a top
  // of 2 by 4 and no underside.
  for (std::size_t i = 0; i <= tiers.size(); ++i) {
    const double height = i ? tiers[i - 1].to : tiers[0].from;
    const std::vector<Region>& below = i ? tiers[i - 1].plan : nothing;
    const std::vector<Region>& above = i < tiers.size() ? tiers[i].plan : nothing;
    for (const bool looksUp : {true, false})
      for (Region& r : looksUp ? beyond(below, above) : beyond(above, below)) {
        if (std::abs(area(r)) < kNear) continue;  // as thin as the tolerance
        skins.push_back(level(height, looksUp, pointIn(r)));
        // Nothing in the region tells which way its face looks, so an underside has its rings
        // reversed.
        if (!looksUp) eachRing(r, [](Ring& ring) { std::reverse(ring.begin(), ring.end()); });
        seams.add(skins.back(), r, [&](Vec2 p) { return ground.at(p, height); });
      }
  }
}

// Those of one side in several tiers are one face.
void addUprightFaces(Seams& seams, std::span<const Tier> tiers, const Frame& ground, std::span<const Skin> sides) {
  std::map<int, std::vector<Ring>> pieces;  // of each side, in its own plane
  for (const Tier& t : tiers)
    eachRing(t.plan, [&](const Ring& ring) {
      for (const auto& [start, end, label] : labelledSidesOf(ring)) {
        const Frame& f = sides[label].frame;
        // Opposite corners of an upright rectangle: (0,0) and (4,3) give (0,0), (4,0), (4,3),
        // (0,3). This needs u level and v upright in the side's frame.
        const Vec2 a = f.in(ground.at(start, t.from)), b = f.in(ground.at(end, t.to));
        pieces[label].push_back({{{a.u, a.v}}, {{b.u, a.v}}, {{b.u, b.v}}, {{a.u, b.v}}});
      }
    });
  for (const auto& [label, all] : pieces) {
    std::vector<Region> faces{{all[0], {}}};
    if (all.size() > 1) {
      // Pieces that touch or overlap melt into one, such as heights 0 to 2 and 2 to 3 into 0 to 3;
      // those apart become faces of their own with the same skin.
      Arrangement plan;
      for (const Ring& piece : all) plan.add(piece, Arrangement::first);
      faces = plan.regions([](int n, int) { return n > 0; });
    }
    const Skin& skin = sides[label];
    for (const Region& r : faces) seams.add(skin, r, [&](Vec2 p) { return skin.frame.at(p); });
  }
}

}  // namespace

SolidPtr stack(std::span<const Tier> tiers, const Frame& ground, std::span<const Skin> sides, LevelSkin level) {
  Seams seams;
  // A deque, because push_back leaves its elements where they are, and so keeps the pointers in
  // Seams valid.
  std::deque<Skin> levels;  // the seams refer to them
  addLevelFaces(seams, levels, tiers, ground, level);
  addUprightFaces(seams, tiers, ground, sides);
  return seams.sew();
}

}  // namespace Vantrel::Engine::geo
