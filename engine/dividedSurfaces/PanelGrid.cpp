/*
 * Reads the grid spacing of a family from where its placement points stand, and moves the points
 * to give another. PanelGrid::of() scales the first tile of each pattern to the bounding box of
 * the points and takes the first pattern whose corners meet them. setSpacing() starts from what it
 * finds, and stretches the points where they are or, for a family with a definition, in the
 * definition's document, whose image becomes a new definition.
 */
#include "engine/dividedSurfaces/PanelGrid.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static std::vector<const ReferencePoint*> pointsOf(const Family& family) {
  return AdaptivePoints::ofType(AdaptivePoints::of(family), AdaptivePointType::PlacementPoint);
}

static geo::Outline boxOf(const std::vector<Vec>& points) {
  geo::Outline box;
  for (const Vec& p : points) box.add(p);
  return box;
}
// Both lists must be equally long, which the caller checks before. Backwards from first = 1, four
// points are taken in the order 1, 0, 3, 2.
static bool areCorners(const std::vector<Vec>& points, const std::vector<Vec>& tile) {
  const std::size_t count = points.size();
  for (const bool back : {false, true})  // they may begin anywhere, and run either way
    for (std::size_t first = 0; first < count; ++first) {
      std::size_t i = 0;
      while (i < count && near(points[(first + (back ? count - i : i)) % count], tile[i])) ++i;
      if (i == count) return true;
    }
  return false;
}

std::optional<PanelGrid> PanelGrid::of(const Family& family) {
  std::vector<Vec> points;
  for (const ReferencePoint* p : pointsOf(family)) points.push_back(geo::toVec(p->position));
  if (points.size() < 3) return {};
  const geo::Outline box = boxOf(points);
  const Vec size = box.max - box.min;
  if (size.x < geo::kShortCurve || size.y < geo::kShortCurve || size.z > geo::kNear) return {};
  for (const TilePattern& pattern : TilePattern::getAll()) {
    if (pattern.tiles[0].size() != points.size()) continue;
    std::vector<Vec> tile;
    for (const GridStep node : pattern.tiles[0]) tile.push_back({double(node.u), double(node.v), 0});
    const geo::Outline nodes = boxOf(tile);
    const double u = size.x / (nodes.max.x - nodes.min.x), v = size.y / (nodes.max.y - nodes.min.y);
    for (Vec& node : tile) node = box.min + Vec{(node.x - nodes.min.x) * u, (node.y - nodes.min.y) * v, 0};
    // The order of the patterns decides: a rectangle of 6 by 2 fits Rectangle with u = 6 before
    // 1/3 Step could fit it with u = 2.
    if (areCorners(points, tile)) return PanelGrid{pattern.type, u, v};
  }
  return {};
}

static void spread(const std::vector<const ReferencePoint*>& points, double x, double y) {
  const XYZ first = points[0]->position;
  for (const ReferencePoint* p : points) {
    const XYZ away = p->position - first;
    p->document().edit(*p)->setPosition(first + XYZ(away.get_X() * x, away.get_Y() * y, away.get_Z()));
  }
}

Err PanelGrid::setSpacing(const Family& family, double u, double v) {
  const std::optional<PanelGrid> before = of(family);
  if (!before || !isWithin(Limit::Size, u) || !isWithin(Limit::Size, v)) return Err::Failed;
  // Where a spacing of 3 becomes 6, x is 2: a point 4 away from the first along x then stands 8
  // away.
  const double x = u / before->u, y = v / before->v;
  if (!family.definition) {
    spread(pointsOf(family), x, y);
    return Err::None;
  }
  ADocument& there = family.definition->getDocument(family.document().application());
  Transaction trial(there);  // never committed: earlier states of the family hold the same definition
  trial.start();
  spread(pointsOf(family), x, y);
  // An error leaves the family with its old definition, since only the edit below replaces it.
  if (const Err err = there.regenerate(); err != Err::None) return err;
  family.document().edit(family)->definition = FamilyDefinitionPtr(
      new FamilyDefinition(FamilyDefinition::pack(DocumentFile::image(there))));
  return Err::None;
}

}  // namespace Vantrel::Engine
