/*
 * Builds a solid between two outlines whose corners need not lie in a plane. foldedBetween()
 * checks that the outlines match, then Fold lays the first one flat, divides it into triangles
 * with foldsOf() and uses the same triangles for both ends, joined by sides. Corners go by number:
 * n below, then n above, so that adding n leads from a lower corner to its partner.
 */
#include "engine/solids/fold.h"
#include "engine/solids/corners.h"

namespace Vantrel::Engine::geo {
namespace {

bool isStraight(const Section& s) {
  return std::all_of(s.begin(), s.end(), [](const CurveLoop& l) { return l.isStraight() && !l.isOpen(); });
}
Frame planeOf(const Section& s) { return Frame::onNormal(s[0].curves[0].from(), areaVector(s[0])); }

struct Corner {
  Vec2 flat;  // on a plane that both ends face
  Vec below, above;
};

class Fold {
  Frame plane_;
  std::vector<Corner> corners_;
  std::vector<Vec> at_;  // all below, then all above
  PlanarBuilder solid_;

  // Matches the loops of the Profile to the corners by position, so their order there does not
  // matter. Corners must therefore lie apart on the plane.
  int numberOf(Vec2 flat) const {
    const auto away = [&](const Corner& a, const Corner& b) { return length(a.flat - flat) < length(b.flat - flat); };
    return int(std::min_element(corners_.begin(), corners_.end(), away) - corners_.begin());
  }
  // The first three corners give the plane, so they must not lie in line. When the ring runs
  // counterclockwise as seen from outside, z looks out of the solid.
  void face(const Origin& name, const std::vector<int>& ring) {
    const auto at = [&](std::size_t i) { return at_[std::size_t(ring[i])]; };
    const Vec x = unit(at(1) - at(0)), z = unit(cross(x, at(2) - at(0)));
    solid_.face(name, {at(0), x, cross(z, x)}, ring);
  }
  void side(Origin name, int from, int to) {
    const int count = int(corners_.size());
    name.role = Role::side;
    const Vec a = at_[std::size_t(from)], b = at_[std::size_t(to)], c = at_[std::size_t(to + count)],
              d = at_[std::size_t(from + count)];
    const Vec out = cross(b - a, c - a);
    // One face will do if the fourth corner lies within kNear of the plane of the others; else the
    // side is folded from a to c. With 4 corners below, side 0 to 1 is the ring 0, 1, 5, 4, or the
    // triangles 0, 1, 5 and 0, 5, 4.
    if (std::abs(dot(unit(out), d - a)) <= kNear) return face(name, {from, to, to + count, from + count});
    face(name, {from, to, to + count});
    name.part += 2;  // as where an edge leads over a side from corner to corner
    face(name, {from, to + count, from + count});
  }
public:
  Fold(const Section& first, const Section& second) {
    const Vec up = middleOf(second[0]) - middleOf(first[0]), area = areaVector(first[0]);
    // The normal is turned to go with up, whichever way round the first outline runs.
    plane_ = Frame::onNormal(first[0].curves[0].from(), dot(area, up) < 0 ? -area : area);
    std::vector<CurveLoop> flat;
    for (std::size_t l = 0; l < first.size(); ++l) {
      std::vector<Vec> ring;
      for (std::size_t i = 0; i < first[l].curves.size(); ++i) {
        const Vec below = first[l].curves[i].from();
        corners_.push_back({plane_.in(below), below, second[l].curves[i].from()});
        ring.push_back(plane_.at(corners_.back().flat));
      }
      flat.push_back({CurveLoop::polygon(ring).curves, first[l].origins});
    }
    const Profile outline(flat, up);  // which crosses itself nowhere
    for (const Corner& c : corners_) at_.push_back(c.below);
    for (const Corner& c : corners_) at_.push_back(c.above);
    for (const Vec p : at_) solid_.corner(p);
    std::vector<std::vector<int>> rings;
    for (const CurveLoop& loop : outline.loops) {
      rings.emplace_back();
      for (const Curve& c : loop.curves) rings.back().push_back(numberOf(plane_.in(c.from())));
    }
    std::vector<Vec2> plan;
    for (const Corner& c : corners_) plan.push_back(c.flat);
    int part = 0;
    for (const auto& [a, b, c] : foldsOf(plan, rings)) {
      const int count = int(corners_.size());
      // The lower triangle is reversed so that it looks away from the upper one. Both get the same
      // part number, which grows only after the second.
      face(outline.cap(Role::start, part), {c, b, a});
      face(outline.cap(Role::end, part++), {a + count, b + count, c + count});
    }
    for (std::size_t l = 0; l < rings.size(); ++l)
      for (std::size_t i = 0; i < rings[l].size(); ++i)
        side(outline.loops[l].origins[i], rings[l][i], rings[l][(i + 1) % rings[l].size()]);
  }
  SolidPtr finish() { return solid_.finish(); }
};

}  // namespace

std::vector<std::array<int, 3>> foldsOf(std::span<const Vec2> corners, std::vector<std::vector<int>> rings) {
  std::vector<std::array<int, 3>> all = triangulate(corners, std::move(rings));
  const auto at = [&](int corner) { return corners[std::size_t(corner)]; };
  const auto beginWithLongestSide = [&](std::array<int, 3>& t) {
    const auto size = [&](int i) { return length(at(t[std::size_t(i + 1) % 3]) - at(t[std::size_t(i)])); };
    const int longest = size(0) >= size(1) && size(0) >= size(2) ? 0 : size(1) >= size(2) ? 1 : 2;
    std::rotate(t.begin(), t.begin() + longest, t.end());
    return size(0);
  };
  for (std::size_t tries = 0, i = 0; i < all.size() && tries < 10 * all.size(); ++tries) {
    const double longest = beginWithLongestSide(all[i]);
    const auto [a, b, c] = all[i];
    // The cross product is the longest side times the height over it, so this asks whether that
    // height exceeds kShortCurve.
    if (cross(at(b) - at(a), at(c) - at(a)) > kShortCurve * longest) {
      ++i;
      continue;
    }
    std::size_t other = 0;  // that lies on the other side of the longest one: both are divided the other way
    for (; other < all.size(); ++other) {
      std::array<int, 3>& t = all[other];
      while (t[0] != b && (t[1] == b || t[2] == b)) std::rotate(t.begin(), t.begin() + 1, t.end());
      if (t[0] == b && t[1] == a) break;
    }
    if (other == all.size()) ++i;
    else {
      // Say a (0, 0), b (4, 0), c (2, 0) is flat and its neighbour has d (2, -3). The new
      // triangles a, d, c and d, b, c each have a cross product of 6, and still run
      // counterclockwise.
      const int d = all[other][2];
      all[i] = {a, d, c}, all[other] = {d, b, c};
      // Both triangles have changed, so the search resumes at the earlier one. The limit on tries
      // ends it if divisions keep undoing each other.
      i = std::min(i, other);
    }
  }
  return all;
}

bool isFolded(const Section& s) {
  if (!isStraight(s) || length(areaVector(s[0])) <= kNear) return false;
  const Frame plane = planeOf(s);
  return std::any_of(s.begin(), s.end(), [&](const CurveLoop& l) {
    return std::any_of(l.curves.begin(), l.curves.end(),
                       [&](const Curve& c) { return std::abs(plane.height(c.from())) > 10 * kNear; });
  });
}

SolidPtr foldedBetween(const Section& first, const Section& second) {
  // Only the numbers of loops and of sides are compared; which corner belongs to which follows
  // from their order alone.
  const auto isAlike = [](const CurveLoop& a, const CurveLoop& b) { return a.curves.size() == b.curves.size(); };
  if (!isStraight(first) || !isStraight(second) || !std::ranges::equal(first, second, isAlike))
    throw GeometryError("Profiles that are not plane have as many straight sides each.");
  return Fold(first, second).finish();
}

}  // namespace Vantrel::Engine::geo
