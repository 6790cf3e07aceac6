/*
 * Builds a flat-faced solid by sending each corner of the regions along a rail and spanning faces
 * between neighbouring ways. For each region, the corners of all its rings are numbered first,
 * then come the two end faces, then the faces of the sides. All steps write to one builder and
 * name corners only by those numbers.
 */
#include "engine/solids/draw.h"

namespace Vantrel::Engine::geo {

SolidPtr drawOut(std::span<const Region> regions, const Skin& start, const Skin& end, std::span<const Skin> sides,
                 const Rail& rail) {
  struct Way {
    int first, last;  // corners of the solid, numbered along the rail
  };
  PlanarBuilder solid;
  std::vector<Vec> points;
  std::vector<int> polygon;
  const auto lay = [&](const Ring& r) {
    std::vector<Way> ways;
    ways.reserve(r.size());
    for (const Side& s : r) {
      points.clear();
      rail(s.at, points);
      // Only the first number is kept and the others are taken to follow it one by one. The rail
      // has to give at least one point.
      const int first = solid.corner(points[0]);
      for (std::size_t i = 1; i < points.size(); ++i) solid.corner(points[i]);
      ways.push_back({first, first + int(points.size()) - 1});
    }
    return ways;
  };
  const auto cap = [&](const Skin& skin, const std::vector<Way>& ways, bool atEnd, bool hole) {
    polygon.clear();
    if (atEnd)
      for (const Way& w : ways) polygon.push_back(w.last);
    else
      for (auto w = ways.rbegin(); w != ways.rend(); ++w) polygon.push_back(w->first);  // seen from outside
    if (hole) solid.hole(polygon);
    else solid.face(skin.origin, skin.frame, polygon);
  };
  const auto sweep = [&](const Skin* skin, Way a, Way b) {
    // While a next skin is named and both ways have equally many points, each stretch gets its own
    // quad; the polygon below takes the rest. Ways 0 to 2 and 3 to 5 give 0, 3, 4, 1, then 1, 4,
    // 5, 2.
    for (; skin->next >= 0 && b.last - b.first == a.last - a.first && a.last - a.first > 1; ++a.first, ++b.first) {
      solid.face(skin->origin, skin->frame, std::array{a.first, b.first, b.first + 1, a.first + 1});
      skin = &sides[skin->next];
    }
    polygon.assign({a.first});
    for (int k = b.first; k <= b.last; ++k) polygon.push_back(k);
    for (int k = a.last; k > a.first; --k) polygon.push_back(k);
    solid.face(skin->origin, skin->frame, polygon);
  };
  for (const Region& region : regions) {
    std::vector<const Ring*> rings{&region.outer};
    for (const Ring& h : region.holes) rings.push_back(&h);
    std::vector<std::vector<Way>> ways;
    for (const Ring* r : rings) ways.push_back(lay(*r));
    for (const bool atEnd : {false, true})
      for (std::size_t i = 0; i < rings.size(); ++i) cap(atEnd ? end : start, ways[i], atEnd, i > 0);
    for (std::size_t i = 0; i < rings.size(); ++i)
      for (std::size_t k = 0; k < ways[i].size(); ++k)
        sweep(&sides[(*rings[i])[k].label], ways[i][k], ways[i][(k + 1) % ways[i].size()]);
  }
  if (regions.empty()) throw GeometryError("Nothing is left of the solid.");
  return solid.finish();
}

}  // namespace Vantrel::Engine::geo
