/*
 * Cuts triangle meshes to a box and finds the lines of equal height on them. cutOff takes each
 * triangle into the box's coordinates, passes it through cutAt for one side of the box after
 * another and makes triangles of what is left. eachHeightLine derives one step from the height of
 * the whole mesh, then treats each triangle on its own, so a contour comes in separate pieces.
 */
#include "engine/drawing/surfaces.h"

namespace Vantrel::Engine {

using geo::Vec;

// The part of a polygon where height(corner) is not below zero.
template<class F> static std::vector<Vec> cutAt(const std::vector<Vec>& polygon, F height) {
  std::vector<Vec> kept;
  for (const auto& [a, b] : sidesOf(polygon)) {
    const double ha = height(a), hb = height(b);
    if (ha >= 0) kept.push_back(a);
    // Both formulas start from the end that is kept, so triangles that share a side get the very
    // same point, whichever way they run along it. Heights 1 and -3 cut a quarter of the way from
    // a to b.
    if ((ha < 0) != (hb < 0)) kept.push_back(ha < hb ? b + (a - b) * (hb / (hb - ha)) : a + (b - a) * (ha / (ha - hb)));
  }
  return kept;
}

geo::Mesh cutOff(const geo::Mesh& mesh, const geo::BoundedSpace& box) {
  const geo::Trf toBox = *box.trf.inverse();
  const std::array<std::pair<Vec, double>, 6> planes{{{{1, 0, 0}, -box.min.x},
                                                      {{0, 1, 0}, -box.min.y},
                                                      {{0, 0, 1}, -box.min.z},
                                                      {{-1, 0, 0}, box.max.x},
                                                      {{0, -1, 0}, box.max.y},
                                                      {{0, 0, -1}, box.max.z}}};
  geo::Mesh kept;
  for (const auto& [a, b, c] : mesh.triangles) {
    std::vector<Vec> piece;
    for (const int corner : {a, b, c}) piece.push_back(toBox.point(mesh.points[std::size_t(corner)]));
    for (const auto& [way, offset] : planes) piece = cutAt(piece, [&](Vec p) { return dot(way, p) + offset; });
    const int first = int(kept.points.size());
    for (const Vec p : piece) kept.points.push_back(box.trf.point(p));
    // A fan will do, since a triangle cut by planes stays convex: five corners give three
    // triangles, fewer than three give none.
    for (int i = 2; i < int(piece.size()); ++i) kept.triangles.push_back({first, first + i - 1, first + i});
  }
  return kept;
}

void eachHeightLine(const geo::Mesh& mesh, FunctionRef<void(Vec from, Vec to)> draw) {
  geo::Outline box;
  for (const Vec p : mesh.points) box.add(p);
  if (box.isEmpty()) return;
  constexpr double most = 50;
  double step = 1;
  // A mesh 180 high goes from 1 to 2 to 5 and stops there, at 36 steps.
  for (const double factor : {2.0, 2.5, 2.0})  // 1, 2, 5, 10 feet
    if ((box.max.z - box.min.z) / step > most) step *= factor;
  while ((box.max.z - box.min.z) / step > most) step *= 2;
  for (const auto& t : mesh.triangles) {
    std::array<Vec, 3> p;
    for (std::size_t i = 0; i < 3; ++i) p[i] = mesh.points[std::size_t(t[i])];
    const auto [low, high] = std::minmax({p[0].z, p[1].z, p[2].z});
    for (double h = std::floor(low / step + 1) * step; h <= high; h += step) {  // a corner on a line counts as above
      std::vector<Vec> ends;
      for (const auto& [start, end] : sidesOf(p)) {
        const bool up = start.z < end.z;
        const Vec a = up ? start : end, b = up ? end : start;
        // A level side never passes this, so nothing is divided by zero.
        if (a.z < h && b.z >= h) ends.push_back(a + (b - a) * ((h - a.z) / (b.z - a.z)));
      }
      if (ends.size() == 2 && length(ends[1] - ends[0]) > geo::kShortCurve) draw(ends[0], ends[1]);
    }
  }
}

}  // namespace Vantrel::Engine
