/*
 * Finds the underside and the height of a wall's drawn outline, and lifts what stands above that
 * underside. raised() takes the points that have to stay from undersideOf(), so it relies on the
 * same counterclockwise order.
 */
#include "engine/walls/outline.h"
#include <algorithm>

namespace Vantrel::Engine {

using geo::Curve, geo::Vec, geo::Vec2;

std::vector<Vec2> undersideOf(const Arr<CurvePtr>& profile) {
  std::vector<Vec2> outline;
  for (const CurvePtr& c : profile) {
    const std::vector<Vec> path = c->tessellate();
    // The last point of each curve is left out, as the next curve begins there.
    for (std::size_t i = 0; i + 1 < path.size(); ++i) outline.push_back({path[i].x, path[i].y});
  }
  if (outline.size() < 3) return {};
  // With side 1 this finds the least u, with -1 the greatest; points within kNear along the wall
  // are told apart by height.
  const auto corner = [&](double side) {  // the lowest at that end
    return std::ranges::min_element(outline, [&](Vec2 a, Vec2 b) {
      return std::abs(a.u - b.u) > geo::kNear ? a.u * side < b.u * side : a.v < b.v;
    });
  };
  const auto first = corner(1), last = corner(-1);
  std::vector<Vec2> way{*first};
  for (auto at = first; at != last;) {
    // The list may begin in the middle of the underside, so the walk goes round its end.
    if (++at == outline.end()) at = outline.begin();
    way.push_back(*at);
  }
  return way;
}

double topOf(const Arr<CurvePtr>& outline) {
  double top = 0;
  for (const CurvePtr& c : outline) top = std::max(top, c->from().y);
  return top;
}

Arr<CurvePtr> raised(const Arr<CurvePtr>& outline, double rise) {
  const std::vector<Vec2> underside = undersideOf(outline);
  const auto up = [&](Vec p) {
    const bool stays = std::ranges::any_of(underside, [&](Vec2 low) {
      return length(Vec2{p.x, p.y} - low) < geo::kNear;
    });
    return stays ? Vec() : Vec{0, rise, 0};
  };
  Arr<CurvePtr> all;
  for (const CurvePtr& c : outline) {
    const Vec from = up(c->from()), to = up(c->to());
    // An arc's middle moves by the mean of its ends: if one stays and the other rises by 1, it
    // rises by 0.5.
    all.appendOne(
        c->kind() == Curve::Kind::line
            ? Curve::line(c->from() + from, c->to() + to)
            : Curve::arc(c->from() + from, c->to() + to, c->at((c->start() + c->end()) / 2).point + (from + to) / 2));
  }
  return all;
}

}  // namespace Vantrel::Engine
