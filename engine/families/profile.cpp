// Profiles: flat families whose lines enclose what runs along edges, walls and paths.
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Vec;

// Whether a closed loop encloses one area. One that crosses itself encloses nothing that could run along an edge.
static bool isSound(const CurveLoop& loop) {
  geo::Ring ring;
  for (const Curve& c : loop.curves) {
    const std::vector<Vec> points = c.tessellate();
    // The last point of each curve is left out, since the next curve starts there.
    for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({{points[i].x, points[i].y}});
  }
  const double size = geo::area(ring);
  if (size < 0) std::ranges::reverse(ring);
  geo::Arrangement plane;
  plane.add(ring, geo::Arrangement::first);
  const std::vector<geo::Region> parts = plane.regions([](int own, int) { return own != 0; });
  // A figure of eight falls into two parts and fails. A stretch that the loop runs round twice
  // counts twice in the signed size but once in the region, so the sizes differ.
  return parts.size() == 1 && parts[0].holes.empty() &&
         std::abs(area(parts[0]) - std::abs(size)) < 1e-6 * std::abs(size);
}

// The closed loops among these curves: the largest is the outline, all others are holes in it.
static std::vector<CurveLoop> areaWithin(const std::vector<Curve>& curves) {
  std::vector<CurveLoop> loops;
  for (const geo::Chain& chain : geo::chainsOf(curves).all) {
    if (!chain.closed) continue;
    CurveLoop loop;
    for (const geo::Step& s : chain.steps) {
      const Curve& c = curves[std::size_t(s.curve)];
      loop.curves.push_back(s.back ? c.reversed() : c);
    }
    // Open chains and unsound loops are dropped here, so the result may be empty.
    if (isSound(loop)) loops.push_back(std::move(loop));
  }
  const auto size = [](const CurveLoop& l) { return std::abs(areaVector(l).z); };
  // Loops of equal size keep their order, so the same curves give the same outline.
  std::stable_sort(loops.begin(), loops.end(), [&](auto& a, auto& b) { return size(a) > size(b); });
  // The outline comes to run counter-clockwise and the holes clockwise, whichever way they were
  // drawn.
  for (CurveLoop& loop : loops)
    if ((areaVector(loop).z > 0) != (&loop == &loops[0])) loop = loop.reversed();
  return loops;
}

// Worked out at the first call and kept in profile_. Without a definition it is the rectangle of
// width by height from the origin.
const std::vector<CurveLoop>& FamilySymbol::getProfileLoops() const {
  if (profile_) return *profile_;
  const Vec corners[]{{0, 0, 0}, {width, 0, 0}, {width, height, 0}, {0, height, 0}};
  if (!document().at<Family>(familyId).definition) return profile_.emplace(1, CurveLoop::polygon(corners, id()));
  std::vector<Curve> curves;
  const geo::RepPtr rep = getRep();
  // Curves in the plane are among the symbols, those in space among the nodes. An unbound one is
  // cut to its own start and end.
  for (const auto* nodes : {&rep->nodes, &rep->symbols})
    for (const geo::Node& n : *nodes)
      if (const auto* c = std::get_if<Curve>(&n.shape))
        curves.push_back(c->isBound() ? *c : c->bound(c->start(), c->end()));
  return profile_.emplace(areaWithin(curves));
}

// The outline alone, without holes, as points whose first is not repeated at the end: a rectangle
// gives four.
std::vector<geo::Vec2> FamilySymbol::getProfile() const {
  std::vector<geo::Vec2> corners;
  if (!getProfileLoops().empty())
    for (const Curve& c : getProfileLoops()[0].curves) {
      const std::vector<Vec> points = c.tessellate();
      for (std::size_t i = 0; i + 1 < points.size(); ++i) corners.push_back({points[i].x, points[i].y});
    }
  return corners;
}

}  // namespace Vantrel::Engine
