/*
 * Describes each side of a face's outline by its direction, the border it belongs to and its
 * relative place, and uses this to carry side numbers over from an earlier outline to a new one. A
 * grid keeps the result of sidesOf(), with crossings added; numberSides() later matches it against
 * the changed face and writes the numbers into the labels of the outline, from which FaceSide
 * reads them again.
 */
#include "engine/curtains/GridBorder.h"
#include <algorithm>

namespace Vantrel::Engine {

using geo::Vec2;

// Outlines run counterclockwise: below to the right, and down on the left.
FaceSide FaceSide::of(const GridFace& face, std::size_t corner) {
  const geo::Ring& outer = face.area.outer;
  const geo::Side& start = outer[corner];
  const Vec2 end = outer[(corner + 1) % outer.size()].at, way = end - start.at;
  // A side at 45 degrees counts as running along u. The right side of a face, from (4, 0) to (4,
  // 3), is not isU but ascends, so it is Last; the top one is isU and descends, so it is Last too.
  const bool isU = std::abs(way.u) >= std::abs(way.v) - geo::kNear, isAscending = (isU ? way.u : way.v) > 0;
  return {start.label, isU, isAscending == isU ? Edge::First : Edge::Last, isAscending ? start.at : end,
          isAscending ? end : start.at};
}

FaceSide FaceSide::numbered(const GridFace& face, int number) {
  const geo::Ring& outer = face.area.outer;
  const auto start = std::find_if(outer.begin(), outer.end(), [&](const geo::Side& s) { return s.label == number; });
  // For a number that no side has, both ends are equal, so its length is 0.
  return start == outer.end() ? FaceSide{number, false, Edge::First, {}, {}}
                              : of(face, std::size_t(start - outer.begin()));
}

Arr<KnownSide> sidesOf(const GridFace& face) {
  // Middles are given as shares of the face's width and height, so a face that is merely stretched
  // keeps them. Both must be above 0.
  const geo::Interval across = face.across({1, 0}), up = face.across({0, 1});
  Arr<KnownSide> sides;
  for (std::size_t i = 0; i < face.area.outer.size(); ++i) {
    const FaceSide side = FaceSide::of(face, i);
    const Vec2 middle = (side.from + side.to) * 0.5;
    sides.appendOne({side.number,
                     side.isU,
                     side.border,
                     (middle.u - across.from) / (across.to - across.from),
                     (middle.v - up.from) / (up.to - up.from),
                     {}});
  }
  return sides;
}

void numberSides(GridFace& face, const Arr<KnownSide>& known) {
  if (known.empty()) return;
  const Arr<KnownSide> now = sidesOf(face);
  struct Pair {
    double distance;
    int now, known;
  };
  std::vector<Pair> pairs;
  int last = 0;
  for (int k = 0; k < known.size(); ++k) {
    last = std::max(last, known[k].number);
    for (int n = 0; n < now.size(); ++n)
      if (now[n].runsLike(known[k])) pairs.push_back({std::hypot(now[n].u - known[k].u, now[n].v - known[k].v), n, k});
  }
  // The nearest pairs are served first, and each side is used once. Equal distances keep the order
  // in which the pairs were found.
  std::stable_sort(pairs.begin(), pairs.end(), [](const Pair& a, const Pair& b) { return a.distance < b.distance; });
  std::vector<bool> isNumbered(std::size_t(now.size())), isTaken(std::size_t(known.size()));
  for (const Pair& p : pairs) {
    if (isNumbered[std::size_t(p.now)] || isTaken[std::size_t(p.known)]) continue;
    isNumbered[std::size_t(p.now)] = isTaken[std::size_t(p.known)] = true;
    face.area.outer[std::size_t(p.now)].label = known[p.known].number;
  }
  // New numbers start above the highest known one, even if its side has gone: with 0 to 3 known,
  // two new sides get 4 and 5.
  for (std::size_t i = 0; i < isNumbered.size(); ++i)
    if (!isNumbered[i]) face.area.outer[i].label = ++last;
}

bool same(const Arr<KnownSide>& a, const Arr<KnownSide>& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const KnownSide& x, const KnownSide& y) {
    return x.number == y.number && x.runsLike(y) && x.isAt({y.u, y.v}) && x.crossings == y.crossings;
  });
}

}  // namespace Vantrel::Engine
