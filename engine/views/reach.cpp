#include "engine/views/reach.h"
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/document/places.h"
#include "engine/elements/shapes.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"
#include "engine/views/DBView.h"
#include "engine/views/reachedSymbols.h"
#include "engine/views/ShownShapes.h"

namespace Vantrel::Engine {

using geo::Vec;
using enum BuiltInCategory;

static bool isAnyOf(std::initializer_list<BuiltInCategory> all, ElementId category) {
  return std::ranges::any_of(all, [&](BuiltInCategory c) { return category == c; });
}

ElementId builtAs(const Element& e) {
  constexpr int kMostTimes = 10;  // it was divided
  const Element* original = &e;
  for (int i = 0; i < kMostTimes && original->getCategoryId() == OST_Parts; ++i) {
    const Element* source = nullptr;
    for (const Field& link : original->getRuntimeClass().uses)
      if (link.traits.link == Link::Uses)
        link.eachId(*original, [&](ElementId id) { source = source ? source : e.document().find(id); });
    if (!source) break;
    original = source;
  }
  return ShownShapes::shownAs(*original);
}

// --- storeys

static bool isPlan(const Look& look) { return look.cuts && look.plane.z().z >= 0.999; }

bool showsFraming(const Look& look, ElementId category) {
  return isPlan(look) && !look.mirrored && category == OST_StructuralColumns;
}

double deeperInPlans(const Look& look, ElementId category) {
  if (!isPlan(look)) return 0;
  const bool isSlab = isAnyOf({OST_Roofs, OST_Floors, OST_Stairs, OST_Ramps}, category);
  if (look.mirrored) return isSlab ? 0 : -2 * geo::kSag;
  if (showsFraming(look, category)) return 2 * geo::kSag;
  const bool carries = isAnyOf(
      {OST_Walls, OST_StackedWalls, OST_Columns, OST_CurtainWallPanels, OST_CurtainWallMullions}, category);
  return isSlab ? kBeside : carries ? -2 * geo::kSag : 0;
}

// Rooms end somewhere in the floor above them, or higher. There they are only where the plan cuts them, as a hall.
static bool isRoomBelow(const Look& look, ElementId category, const geo::Outline& seen) {
  return isPlan(look) && !look.mirrored && isAnyOf({OST_Rooms, OST_MEPSpaces, OST_Areas}, category) &&
         seen.min.z < -look.symbolDepth && seen.max.z <= 0;
}

// Points in the head of a column, beside the corners and in the middle of each triangle.
static std::vector<Vec> pointsInHead(const Element& column, double height) {
  std::vector<Vec> points;
  for (const geo::SolidPtr& solid : solidsOf(column))
    for (int face = 0; face < solid->faces(); ++face) {
      const geo::Mesh mesh = solid->mesh(face, geo::kSag);
      for (const std::array<int, 3>& triangle : mesh.triangles) {
        std::array<Vec, 3> corners;
        for (std::size_t i = 0; i < 3; ++i) corners[i] = mesh.points[std::size_t(triangle[i])];
        if (std::ranges::any_of(corners, [&](const Vec& p) { return p.z < height - geo::kSag; })) continue;
        const Vec middle = (corners[0] + corners[1] + corners[2]) / 3;
        points.push_back(middle);
        for (const Vec& corner : corners) points.push_back(corner + (middle - corner) * 0.05);
      }
    }
  return points;
}
// A floor lies on its head, or the next column stands there: then nobody sees it from above.
static bool isHeadCovered(const DBView& view, const Look& look, const Element& column, const geo::Outline& box) {
  std::vector<Vec> open = pointsInHead(column, box.max.z);
  geo::Outline above = box;
  above.min.z = box.max.z - geo::kSag;
  above.max.z = look.plane.origin.z;
  for (const ElementId id : view.document().overview<Places>().findNear(above)) {
    const Element* e = open.empty() || id == column.id() ? nullptr : view.document().find(id);
    if (!e || !ShownShapes::mayShow(*e) || !view.shows(*e)) continue;
    const geo::RepPtr shape = shapeNow(*e);
    if (!shape) continue;
    std::erase_if(open, [&](const Vec& p) {
      const std::optional<geo::Frame> side = geo::sideAt(*shape, {}, p, true);
      return side && side->origin.z > p.z - geo::kSag;
    });
  }
  return open.empty();
}

// --- section boxes

static geo::Outline seenFrom(const geo::BoundedSpace& space, const geo::Outline& box) {
  const geo::Trf into = *space.trf.inverse();
  geo::Outline all;
  for (int i = 0; i < 8; ++i)
    all.add(into.point({i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z}));
  return all;
}
bool mayBeWithin(const Look& look, const geo::Outline& box) {
  return !look.within || geo::Outline{look.within->min, look.within->max}.intersects(seenFrom(*look.within, box));
}

// Whether they share more than a side. What is flat can lie in one.
static bool overlap(const geo::Outline& space, const geo::Outline& box) {
  const auto share = [](double low, double high, double from, double to) {
    return std::min(high, to) - std::max(low, from) > std::min(geo::kShortCurve, (to - from) / 2) - geo::kNear;
  };
  return share(space.min.x, space.max.x, box.min.x, box.max.x) &&
         share(space.min.y, space.max.y, box.min.y, box.max.y) && share(space.min.z, space.max.z, box.min.z, box.max.z);
}

// Boxes lie along the axes of the project: of what reaches over a side of the section box, the shape tells.
static bool isLeftIn(const DBView& view, Look look, const Element& e, const geo::Outline& box) {
  const geo::Outline space{look.within->min, look.within->max}, own = seenFrom(*look.within, box);
  if (space.contains(own)) return true;
  if (!overlap(space, own)) return false;
  if (&e.document() != &view.document()) return true;  // it stands elsewhere there
  look.level = view.detailLevel;
  look.within->min = look.within->min + Vec{geo::kShortCurve, geo::kShortCurve, geo::kShortCurve};
  look.within->max = look.within->max - Vec{geo::kShortCurve, geo::kShortCurve, geo::kShortCurve};
  const ShownShapes shapes(view, view, look);
  geo::Outline seen;
  if (!shapes.measure(e, seen) || !seen.isEmpty()) return true;
  const geo::BoundedSpace within = *std::exchange(look.within, std::nullopt);
  shapes.measure(e, seen);
  if (seen.isEmpty()) return true;  // nothing of it is seen anywhere: its box has to do
  bool isInside = false;            // of a solid: no side of that lies in the box
  if (own.contains(space))
    tryToDraw(e, [&] {
      for (const geo::SolidPtr& solid : solidsOf(e)) isInside = isInside || cutToBox(solid, within);
    });
  return isInside;
}

// --- the answer

bool DBView::reaches(const Element& e, const geo::Outline& box) const {
  Look look = getAim();
  const ElementId as = builtAs(e);
  look.depth += deeperInPlans(look, as);
  if (!reaches(look, box)) return false;
  if (look.within) return isLeftIn(*this, look, e, box);
  if (!isPlan(look) || look.mirrored) return true;
  const geo::Outline seen = seeBox(look, box);
  const bool endsBelow = seen.max.z < -look.symbolDepth + 2 * geo::kSag;
  return !isRoomBelow(look, as, seen) &&
         !(endsBelow && showsFraming(look, as) && &e.document() == &document() && isHeadCovered(*this, look, e, box));
}

}  // namespace Vantrel::Engine
