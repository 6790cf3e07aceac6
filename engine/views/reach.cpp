#include "engine/views/reach.h"
#include <algorithm>
#include <map>
#include "engine/document/ADocument.h"
#include "engine/document/places.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/solids/extent.h"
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
static bool isRoom(ElementId category) { return isAnyOf({OST_Rooms, OST_MEPSpaces, OST_Areas}, category); }
static bool isRoomBelow(const Look& look, ElementId category, const geo::Outline& seen) {
  return isRoom(category) && seen.min.z < -look.symbolDepth && seen.max.z <= 0;
}
// A section box around a storey has the same rooms as its plan.
static bool isRoomBelow(const geo::BoundedSpace& storey, ElementId category, const geo::Outline& box) {
  constexpr double kUsualCut = 4;  // of plans
  return isRoom(category) && storey.trf.z.z > 0.999 && box.min.z < storey.min.z - geo::kSag &&
         box.max.z <= storey.min.z + kUsualCut;
}

// Calls f(corners) for the triangles that a view shows of an element from above or below. Meshes stay with their
// solids.
template<class F> static void eachLevelTriangle(const DBView& view, const Element& e, F f) {
  geo::RepPtr shape;
  tryToDraw(e, [&] { shape = e.getShapeIn(view); });
  if (!shape) return;
  geo::eachPiece(*shape, geo::Wanted{view.detailLevel}, [&](const geo::Node& piece, const geo::Trf& placed) {
    const auto* solid = std::get_if<geo::SolidPtr>(&piece.shape);
    for (int face = 0; solid && face < (*solid)->faces(); ++face) {
      const geo::Mesh mesh = geo::transformed((*solid)->mesh(face, geo::kSag), placed);
      for (const std::array<int, 3>& triangle : mesh.triangles) {
        std::array<Vec, 3> corners;
        for (std::size_t i = 0; i < 3; ++i) corners[i] = mesh.points[std::size_t(triangle[i])];
        if (std::abs(cross(corners[1] - corners[0], corners[2] - corners[0]).z) > 1e-9) f(corners);
      }
    }
  });
}
using Triangles = std::vector<std::array<Vec, 3>>;

namespace {
// Of what lies on columns: one floor covers hundreds, and to cut it into triangles takes as long as all else.
class Lids final : public Overview {
  std::map<std::pair<ElementId, ElementId>, Triangles> known_;  // by view and element, until anything changes
public:
  explicit Lids(ADocument&) {}
  void changed(const Element&) override { known_.clear(); }
  void gone(const Element&) override { known_.clear(); }
  void reshaped(ElementId) override { known_.clear(); }
  const Triangles& of(const DBView& view, const Element& e) {
    const auto [place, isNew] = known_.try_emplace({view.id(), e.id()});
    if (isNew) eachLevelTriangle(view, e, [&](const auto& corners) { place->second.push_back(corners); });
    return place->second;
  }
};
}  // namespace

// The height of a triangle above or below a point.
static std::optional<double> heightAt(const std::array<Vec, 3>& triangle, const Vec& p) {
  const auto& [a, b, c] = triangle;
  const Vec ab = b - a, ac = c - a, ap = p - a;
  const double whole = cross(ab, ac).z, v = cross(ap, ac).z / whole, w = cross(ab, ap).z / whole;
  if (v < 0 || w < 0 || v + w > 1) return {};
  return a.z + v * ab.z + w * ac.z;
}
// Whether some of it lies between a point and the height of the cut; what is above that is not there.
static bool liesOver(const Triangles& triangles, const Vec& p, double cut) {
  bool isBelow = false, isAbove = false;
  for (const std::array<Vec, 3>& triangle : triangles)
    if (const std::optional<double> height = heightAt(triangle, p)) {
      isBelow = isBelow || *height <= cut;
      isAbove = isAbove || *height > p.z - geo::kSag;
    }
  return isBelow && isAbove;
}

// Some points in the head of a column, beside its corners and between them.
static std::vector<Vec> pointsInHead(const DBView& view, const Element& column, double height) {
  constexpr std::size_t kEnough = 16;
  std::vector<Vec> points;
  eachLevelTriangle(view, column, [&](const std::array<Vec, 3>& corners) {
    if (std::ranges::any_of(corners, [&](const Vec& p) { return p.z < height - geo::kSag; })) return;
    const Vec middle = (corners[0] + corners[1] + corners[2]) / 3;
    for (const Vec& corner : corners) points.push_back(corner + (middle - corner) * 0.05);
  });
  const std::size_t step = points.size() / kEnough + 1;
  std::vector<Vec> some;
  for (std::size_t i = 0; i < points.size(); i += step) some.push_back(points[i]);
  return some;
}
// The same again, as in most buildings: no solid has to tell that.
static bool standsOn(const Element& e, const Element& column) {
  const auto *upper = cast<FamilyInstance>(&e), *lower = cast<FamilyInstance>(&column);
  if (!upper || !lower || !(upper->typeId == lower->typeId)) return false;
  const geo::Trf a = upper->getTrf(), b = lower->getTrf();
  return geo::near(a.z, {0, 0, 1}) && geo::near(a.x, b.x) && geo::near(a.y, b.y) &&
         geo::near({a.origin.x, a.origin.y, 0}, {b.origin.x, b.origin.y, 0}) && a.origin.z > b.origin.z + geo::kSag;
}
// A floor lies on its head, or the next column stands there: then nobody sees it from above.
static bool isHeadCovered(const DBView& view, const Look& look, const Element& column, const geo::Outline& box) {
  geo::Outline above = box;
  above.min.z = box.max.z - geo::kSag;
  above.max.z = look.plane.origin.z;
  std::vector<const Element*> all;
  for (const ElementId id : view.document().overview<Places>().findNear(above))
    if (const Element* e = view.document().find(id); e && e != &column && ShownShapes::mayShow(*e)) all.push_back(e);
  if (std::ranges::any_of(all, [&](const Element* e) { return standsOn(*e, column) && view.shows(*e); })) return true;
  std::vector<Vec> open = pointsInHead(view, column, box.max.z);
  if (open.empty()) return false;
  // First what is small: a floor may have a thousand holes.
  std::ranges::stable_partition(all, [](const Element* e) { return e->getCategoryId() == OST_StructuralColumns; });
  for (const Element* e : all) {
    if (open.empty()) break;
    if (!view.shows(*e)) continue;
    const Triangles& triangles = view.document().overview<Lids>().of(view, *e);
    std::erase_if(open, [&](const Vec& p) { return liesOver(triangles, p, look.plane.origin.z); });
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

// Whether it reaches over one side alone, or over two that lie face to face: then it comes through between the others.
static bool comesThrough(const geo::BoundedSpace& space, const geo::Outline& box) {
  int ways = 0;
  bool isMeasured = false;  // along the axes of the project, as boxes are
  const auto ask = [&](const Vec& way, double low, double high, double from, double to) {
    if (from >= low && to <= high) return;
    ++ways;
    isMeasured = std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) > 1 - geo::kNear;
  };
  ask(space.trf.x, space.min.x, space.max.x, box.min.x, box.max.x);
  ask(space.trf.y, space.min.y, space.max.y, box.min.y, box.max.y);
  ask(space.trf.z, space.min.z, space.max.z, box.min.z, box.max.z);
  return ways == 1 && isMeasured;
}

// Boxes lie along the axes of the project: of what reaches over a corner of the section box, the shape tells.
static bool isLeftIn(const DBView& view, Look look, const Element& e, ElementId category, const geo::Outline& box) {
  const geo::Outline space{look.within->min, look.within->max}, own = seenFrom(*look.within, box);
  if (space.contains(own)) return true;
  if (!overlap(space, own) || isRoomBelow(*look.within, category, own)) return false;
  if (comesThrough(*look.within, own) || &e.document() != &view.document()) return true;  // there it stands elsewhere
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
  if (look.within) return isLeftIn(*this, look, e, as, box);
  if (!isPlan(look) || look.mirrored) return true;
  const geo::Outline seen = seeBox(look, box);
  const bool endsBelow = seen.max.z < -look.symbolDepth + 2 * geo::kSag;
  return !isRoomBelow(look, as, seen) &&
         !(endsBelow && showsFraming(look, as) && &e.document() == &document() && isHeadCovered(*this, look, e, box));
}

}  // namespace Vantrel::Engine
