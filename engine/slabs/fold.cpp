/*
 * Builds the solid of a slab whose points are lifted one by one, as patches that are sewn together
 * at the end. `folded` splits the sides of the plan at the points with `borderOf`, triangulates
 * the points with `meshOf`, and joins triangles that lie in one plane into faces. The upright
 * faces come from the same border pieces, gathered by side.
 */
#include "engine/slabs/fold.h"

#include <map>
#include <numeric>

namespace Vantrel::Engine::geo {

// Points within kNear of a side are sorted by how far along it they stand, and each is joined to
// the next. On a side from (0, 0) to (10, 0), points at u = 0, 5 and 10 give two pieces, 0 to 5
// and 5 to 10, both with the label of that side.
std::vector<Border> borderOf(std::span<const Region> plan, std::span<const FoldPoint> points) {
  std::vector<Border> all;
  const auto add = [&](const Ring& ring) {
    for (const auto& [from, to, label] : labelledSidesOf(ring)) {
      const Vec2 way = to - from;
      std::vector<std::pair<double, int>> on;
      for (std::size_t k = 0; k < points.size(); ++k) {
        const Vec2 p = points[k].at - from;
        const double along = dot(p, way) / length(way);
        if (along >= -kNear && along <= length(way) + kNear && std::abs(cross(way, p)) <= kNear * length(way))
          on.emplace_back(along, int(k));
      }
      std::sort(on.begin(), on.end());
      for (std::size_t k = 1; k < on.size(); ++k) all.push_back({on[k - 1].second, on[k].second, label});
    }
  };
  for (const Region& r : plan) {
    add(r.outer);
    for (const Ring& hole : r.holes) add(hole);
  }
  return all;
}

// `order` leads from the sorted place to the given number, `place` the other way. Tags 3, 1, 2
// give the order {1, 2, 0} and the places {2, 0, 1}, so a line {0, 1} becomes {2, 0}.
FoldMesh meshOf(std::span<const FoldPoint> points, std::vector<std::array<int, 2>> lines) {
  std::vector<int> order(points.size()), place(points.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, {}, [&](int i) { return points[std::size_t(i)].tag; });
  std::vector<Vec2> inOrder;
  for (const int i : order) place[std::size_t(i)] = int(inOrder.size()), inOrder.push_back(points[std::size_t(i)].at);
  for (auto& line : lines)
    for (int& end : line) end = place[std::size_t(end)];
  return {std::move(order), Triangulation(inOrder, lines)};
}

SolidPtr folded(std::span<const Region> plan, std::span<const Origin> sides, std::span<const FoldPoint> points,
                std::span<const std::array<int, 2>> creases, double top, double thickness, Underside underside) {
  const bool isLevelBelow = underside == Underside::Level;
  // With a level underside the slab is offset + thickness deep at a point, so a point may sink by
  // less than the thickness only.
  for (const FoldPoint& p : points)
    if (isLevelBelow && p.offset + thickness < kShortCurve) throw GeometryError("The slab has no thickness there.");
  const std::vector<Border> border = borderOf(plan, points);
  std::vector<Vec2> spots;
  for (const FoldPoint& p : points) spots.push_back(p.at);
  std::vector<std::array<int, 2>> lines(creases.begin(), creases.end());
  // The border goes in with the creases: `covers` judges a triangle by its middle alone, so none
  // may reach across the edge of the plan.
  for (const Border& b : border) lines.push_back({b.from, b.to});
  auto [order, mesh] = meshOf(points, std::move(lines));
  // From here on corners are numbers in `points` again, as `at` and the tags need them. `beside`
  // counts triangles and stays as it is.
  for (Triangulation::Triangle& t : mesh.triangles)
    for (int& corner : t.corners) corner = order[std::size_t(corner)];
  const auto at = [&](int i, double drop) {
    const FoldPoint& p = points[std::size_t(i)];
    return Vec{p.at.u, p.at.v, top + p.offset - drop};
  };
  const auto below = [&](int i) {
    const FoldPoint& p = points[std::size_t(i)];
    return isLevelBelow ? Vec{p.at.u, p.at.v, top - thickness} : at(i, thickness);
  };

  // Triangles beside each other that lie in one plane are one face.
  const auto covers = [&](const Triangulation::Triangle& t) {
    const Vec2 middle = (spots[std::size_t(t.corners[0])] + spots[std::size_t(t.corners[1])] +
                         spots[std::size_t(t.corners[2])]) *
                        (1 / 3.0);
    return std::any_of(plan.begin(), plan.end(), [&](const Region& r) { return contains(r, middle); });
  };
  const auto planeOf = [&](const Triangulation::Triangle& t) {
    const Vec a = at(t.corners[0], 0);
    return Frame::onNormal(a, cross(at(t.corners[1], 0) - a, at(t.corners[2], 0) - a));
  };
  const auto covered = std::size_t(std::count_if(mesh.triangles.begin(), mesh.triangles.end(), covers));
  std::vector<Patch> patches;
  std::vector<int> piece(mesh.triangles.size(), -1);
  for (std::size_t first = 0; first < piece.size(); ++first) {
    if (piece[first] >= 0 || !covers(mesh.triangles[first])) continue;
    const Frame plane = planeOf(mesh.triangles[first]);
    std::vector<std::size_t> members{first};
    piece[first] = int(first);
    Arrangement area;
    std::array<int, 3> name{INT32_MAX, INT32_MAX, INT32_MAX};
    // `members` grows while it is walked, until no neighbour fits any more.
    for (std::size_t i = 0; i < members.size(); ++i) {
      const Triangulation::Triangle& t = mesh.triangles[members[i]];
      Ring ring;
      std::array<int, 3> tags;
      for (std::size_t k = 0; k < 3; ++k) {
        ring.push_back({plane.in(at(t.corners[k], 0)), 0});
        tags[k] = points[std::size_t(t.corners[k])].tag;
        const int next = t.beside[k];
        if (next < 0 || piece[std::size_t(next)] >= 0 || !covers(mesh.triangles[std::size_t(next)])) continue;
        const auto& c = mesh.triangles[std::size_t(next)].corners;
        // Measured against the plane of the first triangle, not of the last one added, so that
        // small tilts cannot add up across a wide face.
        if (std::any_of(c.begin(), c.end(), [&](int p) { return std::abs(plane.height(at(p, 0))) > kNear; })) continue;
        piece[std::size_t(next)] = int(first);
        members.push_back(std::size_t(next));
      }
      std::sort(tags.begin(), tags.end());
      // The least of the sorted triples, so the name does not depend on the triangle where the
      // search began.
      name = std::min(name, tags);
      area.add(ring, Arrangement::first);
    }
    // One piece that holds all covered triangles means a plane slab, which keeps the plain name.
    // Otherwise tags 1, 2, 3 give the numbers 1 and 2 * 65536 + 3 = 131075.
    const Origin origin = members.size() == covered ? Origin{} : Origin{{}, name[0], name[1] << 16 | name[2]};
    for (Region& r : area.regions([](int inside, int) { return inside > 0; })) {
      Patch up{origin, plane, std::move(r)}, down = up;
      up.origin.role = Role::end, down.origin.role = Role::start;
      // Lowered straight down, not along the normal: so the volume is the plan's area times the
      // thickness, however steep the faces are.
      down.frame.origin.z -= thickness;
      patches.push_back(std::move(up));
      if (!isLevelBelow) patches.push_back(seenFromBehind(std::move(down)));
    }
  }
  if (isLevelBelow)
    for (const Region& r : plan)
      patches.push_back(seenFromBehind({{{}, 0, 0, Role::start}, {{0, 0, top - thickness}, {1, 0, 0}, {0, 1, 0}}, r}));

  std::map<int, std::pair<Frame, Arrangement>> upright;  // of each side
  for (const Border& b : border) {
    const Vec from = at(b.from, 0), to = at(b.to, 0), along = unit({to.x - from.x, to.y - from.y, 0});
    // The first piece of a side sets the frame and later ones reuse it, so their outlines lie in
    // one plane and merge where they touch.
    auto& [frame, area] =
        upright.try_emplace(b.side, Frame{{from.x, from.y, 0}, along, {0, 0, 1}}, Arrangement()).first->second;
    Ring ring;
    for (const Vec p : {below(b.from), below(b.to), to, from}) ring.push_back({frame.in(p), 0});
    area.add(ring, Arrangement::first);
  }
  for (auto& [side, wall] : upright)
    for (Region& r : wall.second.regions([](int inside, int) { return inside > 0; }))
      patches.push_back({sides[std::size_t(side)], wall.first, std::move(r)});
  return sew(patches);
}

}  // namespace Vantrel::Engine::geo
