// Layers that change over the height: each is built from the columns in which it stands.
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

// A wall between two heights above its foot.
static WallShape stretchOf(WallShape wall, double from, double to) {
  // The wall is a copy, so the caller's keeps its foot. Openings and courses count from the foot
  // and have to move down by as much as it goes up.
  wall.from.z += from, wall.to.z += from;
  wall.height = to - from;
  for (HostOpening& o : wall.openings)
    for (Vec2& p : o.boundary) p.v -= from;
  std::vector<WallCourse> courses;
  for (WallCourse c : wall.courses) {
    // Between 1 and 2.5, a course from 0 to 2 becomes 0 to 1, and one from 2 to 3 becomes 1 to
    // 1.5. This needs the new height, and courses that end up with no height are dropped.
    c.from = std::max(c.from - from, 0.0), c.to = std::min(c.to - from, wall.height);
    if (c.to - c.from > geo::kNear) courses.push_back(std::move(c));
  }
  wall.courses = std::move(courses);
  return wall;
}

// An outline ends where it does: what lies between two heights is cut out of it.
static geo::SolidPtr columnBetween(const WallShape& wall, int column, double from, double to) {
  if (wall.profile.empty()) return wallSolid(stretchOf(wall, from, to), column);
  const geo::SolidPtr whole = wallSolid(wall, column);
  // Grown so that the sides of the box stay clear of the wall's and only its level faces cut.
  const geo::Outline box = whole->outline().grown(1);
  const double foot = wall.from.z + from;
  const std::array<geo::Vec, 4> corners{{{box.min.x, box.min.y, foot},
                                         {box.max.x, box.min.y, foot},
                                         {box.max.x, box.max.y, foot},
                                         {box.min.x, box.max.y, foot}}};
  const std::array loop{geo::CurveLoop::polygon(corners)};
  return combine(*whole, std::array{extrude(loop, {0, 0, 1}, to - from)}, geo::Combine::intersect);
}

static geo::SolidPtr inLayer(const geo::SolidPtr& column, int id) {
  return renamed(*column, [&](geo::Origin o) {
    // The division drops the column's number and keeps the piece: with P for kPieceOfArch, part 2P
    // + 3 in layer 7 becomes 2P + 7. An id must stay below P, or it would run into the piece.
    o.part = id + o.part / kPieceOfArch * kPieceOfArch;
    return o;
  });
}

geo::SolidPtr changingLayerSolid(const WallShape& wall, const CompoundStructure& structure, int layer) {
  const LayerRegions all = structure.section.regions.inWall(wall.height, structure.section.cutoff);
  std::vector<geo::SolidPtr> parts;
  for (int column = 0; column < all.columns(); ++column)
    for (int row = 0, next; row < all.rows(); row = next) {
      const auto isOurs = [&](int r) { return all.layerOf(all.at(column, r)) == layer; };
      // Rows of this layer that follow each other make one part, without a seam between them. For
      // layers A, A, B, A from the foot up, A gets one part from up[0] to up[2] and another from
      // up[3] to up[4].
      for (next = row + 1; isOurs(row) && next < all.rows() && isOurs(next);) ++next;
      if (!isOurs(row)) continue;
      const geo::SolidPtr part = columnBetween(wall, column + 1, all.up[row], all.up[next]);
      if (part->faces() > 0) parts.push_back(part);
    }
  // The layer may have no region at this wall's height; withExtensions() hands the null on.
  if (parts.empty()) return nullptr;
  return inLayer(unite(parts), structure.layers[layer].id);
}

// Below 0 they end before the wall does.
geo::SolidPtr withExtensions(const geo::SolidPtr& solid, const WallShape& wall, const CompoundStructure& structure,
                             int layer, double atFoot, double atTop) {
  if (!solid || !wall.profile.empty()) return solid;
  WallShape plain = wall;
  plain.openings.clear();
  const LayerRegions all = structure.section.regions.inWall(wall.height, structure.section.cutoff);
  std::vector<geo::SolidPtr> more{solid}, less;
  const auto add = [&](const Arr<int>& regions, int row, double end, double way, double by) {
    // At a wall 3 high, atFoot -0.2 gives the piece from 0 to 0.2 to cut away, and atTop 0.5 the
    // piece from 3 to 3.5 to add. A cut is held to the wall's height, and with 0 the loop does not
    // run.
    const double other = end + way * std::max(by, -wall.height);
    for (int column = 0; other != end && column < all.columns(); ++column) {
      const int region = all.at(column, row);
      // Only the regions listed for this end change. A negative layer takes them whatever their
      // layer, and their faces then keep the column's names.
      if (!isInArr(regions, region) || (layer >= 0 && all.layerOf(region) != layer)) continue;
      geo::SolidPtr piece = columnBetween(plain, column + 1, std::min(end, other), std::max(end, other));
      if (layer >= 0) piece = inLayer(piece, structure.layers[layer].id);
      (by > 0 ? more : less).push_back(std::move(piece));
    }
  };
  add(structure.section.atFoot, 0, 0, -1, atFoot);
  add(structure.section.atTop, all.rows() - 1, wall.height, 1, atTop);
  const geo::SolidPtr longer = more.size() > 1 ? unite(more) : solid;
  return less.empty() ? longer : combine(*longer, less, geo::Combine::subtract);
}

}  // namespace Vantrel::Engine
