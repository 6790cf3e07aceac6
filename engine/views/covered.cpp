#include "engine/views/covered.h"
#include <algorithm>
#include <map>
#include "engine/datums/Level.h"
#include "engine/document/places.h"
#include "engine/document/wholes.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/solids/extent.h"
#include "engine/views/reach.h"
#include "engine/views/reachedSymbols.h"
#include "engine/views/ShownShapes.h"
#include "engine/views/viewPhase.h"

namespace Vantrel::Engine {

using geo::Vec;
using enum BuiltInCategory;

// --- what covers others

static geo::RepPtr shapeIn(const DBView& view, const Element& e) {  // null: there is none
  geo::RepPtr shape;
  tryToDraw(e, [&] { shape = e.getShapeIn(view); });
  return shape;
}
// Calls f(corners, solid) for the triangles that are seen of a shape from above or below, with the number of their
// solid. Meshes stay with their solids.
template<class F> static void eachLevelTriangle(const geo::RepPtr& shape, DetailLevels level, F f) {
  int number = 0;
  if (shape)
    geo::eachPiece(*shape, geo::Wanted{level}, [&](const geo::Node& piece, const geo::Trf& placed) {
      const auto* solid = std::get_if<geo::SolidPtr>(&piece.shape);
      for (int face = 0; solid && face < (*solid)->faces(); ++face) {
        const geo::Mesh mesh = geo::transformed((*solid)->mesh(face, geo::kSag), placed);
        for (const std::array<int, 3>& triangle : mesh.triangles) {
          std::array<Vec, 3> corners;
          for (std::size_t i = 0; i < 3; ++i) corners[i] = mesh.points[std::size_t(triangle[i])];
          if (std::abs(cross(corners[1] - corners[0], corners[2] - corners[0]).z) > 1e-9) f(corners, number);
        }
      }
      ++number;
    });
}

namespace {
struct Side {  // a triangle of a solid
  std::array<Vec, 3> corners;
  int solid;

  double getSize() const { return std::abs(cross(corners[1] - corners[0], corners[2] - corners[0]).z); }
  std::optional<double> heightAt(const Vec& p) const {  // above or below a point
    const auto& [a, b, c] = corners;
    const Vec ab = b - a, ac = c - a, ap = p - a;
    const double whole = cross(ab, ac).z, v = cross(ap, ac).z / whole, w = cross(ab, ap).z / whole;
    if (v < 0 || w < 0 || v + w > 1) return {};
    return a.z + v * ab.z + w * ac.z;
  }
};

// The sides of an element that are seen from above or below. A linked model has a million of them.
class Lid {
  std::vector<Side> sides_;
  geo::SpaceGrid grid_;  // each is as high there as its solid: so both sides of that are found from within
public:
  Lid(const geo::RepPtr& shape, DetailLevels level) {
    std::vector<geo::Heights> heights;  // of the solids
    eachLevelTriangle(shape, level, [&](const std::array<Vec, 3>& corners, int solid) {
      sides_.push_back({corners, solid});
      heights.resize(std::max(heights.size(), std::size_t(solid) + 1));
      for (const Vec& p : corners) heights[std::size_t(solid)].add({p.z, p.z});
    });
    for (std::size_t i = 0; i < sides_.size(); ++i) {
      geo::Outline box;
      for (const Vec& p : sides_[i].corners) box.add(p);
      const geo::Heights& whole = heights[std::size_t(sides_[i].solid)];
      box.min.z = whole.low, box.max.z = whole.high;
      grid_.insert(int(i), box);
    }
  }

  // Whether some of it lies between a point and the height of the cut; what is above that is not there.
  bool liesOver(const Vec& p, double cut) const {
    std::vector<std::pair<int, double>> met;
    grid_.eachNear({{p.x, p.y, p.z}, {p.x, p.y, cut}}, [&](int i) {
      const Side& side = sides_[std::size_t(i)];
      if (const std::optional<double> height = side.heightAt(p)) met.emplace_back(side.solid, *height);
    });
    return std::ranges::any_of(met, [&](const auto& low) {
      return low.second <= cut &&
             std::ranges::any_of(met, [&](const auto& high) { return high.first == low.first && high.second > p.z; });
    });
  }

  // As many points all over its upper side.
  std::vector<Vec> spread(int count) const {
    double all = 0, passed = 0;
    for (const Side& side : sides_) all += side.getSize();
    std::vector<Vec> points;
    for (const Side& side : sides_) {
      passed += side.getSize();
      while (points.size() < std::size_t(count) && passed * count > all * (double(points.size()) + 0.5)) {
        const double n = double(points.size()) + 1;
        double v = std::fmod(n * 0.7548776662, 1), w = std::fmod(n * 0.5698402910, 1);  // these never fall into rows
        if (v + w > 1) v = 1 - v, w = 1 - w;
        const auto& [a, b, c] = side.corners;
        points.push_back(topAt(a + (b - a) * v + (c - a) * w));
      }
    }
    return points;
  }
private:
  Vec topAt(Vec p) const {
    const double z = p.z;
    grid_.eachNear({{p.x, p.y, -geo::kFarthest}, {p.x, p.y, geo::kFarthest}},
                   [&](int i) { p.z = std::max(p.z, sides_[std::size_t(i)].heightAt(p).value_or(z)); });
    return p;
  }
};

// Of what lies on columns and slabs: one floor covers hundreds, and to cut it into triangles takes as long as all else.
class Lids final : public Overview {
  struct Known {
    geo::RepPtr shape;
    DetailLevels level;
    Lid lid;
    int asOf;  // so many changes
  };
  std::map<std::pair<ElementId, ElementId>, Known> known_;  // by view and element
  int changes_ = 0;

  // What is placed gets a new shape each time it is asked, around the one that it shares with others.
  static bool areSame(const geo::RepPtr& a, const geo::RepPtr& b) {
    if (a == b || !a || !b || a->nodes.size() != 1 || b->nodes.size() != 1) return a == b;
    const auto *one = std::get_if<geo::Instance>(&a->nodes[0].shape),
               *other = std::get_if<geo::Instance>(&b->nodes[0].shape);
    return one && other && one->rep == other->rep && one->trf.isNear(other->trf);
  }
public:
  explicit Lids(ADocument&) {}
  void changed(const Element&) override { ++changes_; }
  void gone(const Element&) override { known_.clear(); }
  void reshaped(ElementId) override { ++changes_; }
  const Lid& of(const DBView& view, const Element& e) {
    const std::pair key(view.id(), e.id());
    const auto known = known_.find(key);
    if (known != known_.end() && known->second.asOf == changes_) return known->second.lid;
    const geo::RepPtr shape = shapeIn(view, e);
    if (known != known_.end() && areSame(known->second.shape, shape) && known->second.level == view.detailLevel) {
      known->second.asOf = changes_;
      return known->second.lid;
    }
    return known_.insert_or_assign(key, Known{shape, view.detailLevel, Lid(shape, view.detailLevel), changes_})
        .first->second.lid;
  }
};
}  // namespace

static const Lid& lidOf(const DBView& view, const Element& e) { return view.document().overview<Lids>().of(view, e); }
static std::vector<const Element*> findOthers(const Element& below, const geo::Outline& box) {
  std::vector<const Element*> all;
  for (const ElementId id : below.document().overview<Places>().findNear(box))
    if (const Element* e = below.document().find(id); e && e != &below && ShownShapes::mayShow(*e)) all.push_back(e);
  return all;
}

// --- columns

// Some points in the head of a column, beside its corners and between them.
static std::vector<Vec> pointsInHead(const DBView& view, const Element& column, double height) {
  constexpr std::size_t kEnough = 16;
  std::vector<Vec> points;
  eachLevelTriangle(shapeIn(view, column), view.detailLevel, [&](const std::array<Vec, 3>& corners, int) {
    if (std::ranges::any_of(corners, [&](const Vec& p) { return p.z < height - geo::kSag; })) return;
    const Vec middle = (corners[0] + corners[1] + corners[2]) / 3;
    for (const Vec& corner : corners) points.push_back(corner + (middle - corner) * 0.05 - Vec{0, 0, geo::kSag});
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
static bool isHeadCovered(const DBView& view, double cut, const Element& column, const geo::Outline& box) {
  std::vector<const Element*> all = findOthers(
      column, {{box.min.x, box.min.y, box.max.z - geo::kSag}, {box.max.x, box.max.y, cut}});
  if (std::ranges::any_of(all, [&](const Element* e) { return standsOn(*e, column) && view.shows(*e); })) return true;
  std::vector<Vec> open = pointsInHead(view, column, box.max.z);
  if (open.empty()) return false;
  // First what is small: a floor may have a thousand holes.
  std::ranges::stable_partition(all, [](const Element* e) { return e->getCategoryId() == OST_StructuralColumns; });
  for (const Element* e : all) {
    if (open.empty()) break;
    if (!view.shows(*e)) continue;
    const Lid& lid = lidOf(view, *e);
    std::erase_if(open, [&](const Vec& p) { return lid.liesOver(p, cut); });
  }
  return open.empty();
}

// --- floors

// In the phase of the view, which may show it all the same.
static bool isTornDown(const DBView& view, const Element& e) {
  const ElementId phaseId = getViewPhaseId(view);
  return !(phaseId == ElementId()) && getStatusWithWhole(e, phaseId) == ElementOnPhaseStatus::Demolished;
}

// A slab under its finish, which is a floor of its own: whoever adds up the floors of a plan means what is walked on.
// What stands on both says nothing, nor do the gaps between the finishes of rooms. On the plan of its own level nothing
// covers it that has a higher one: bare slabs often have levels beside those of the finish, and low cellars end below a
// cut.
static bool isUnderFinish(const DBView& view, double cut, const Element& slab, const geo::Outline& box) {
  constexpr int kPoints = 128;
  constexpr double kGaps = 0.15;  // of what is covered: planks of balconies end before the edge
  const auto levelOf = [](const Element& e) { return e.document().find<Level>(getLevelIdOf(originalOf(e))); };
  const Level* own = levelOf(slab);
  const bool isOnOwn = own && own->id() == view.getGenElemId();
  const auto mayCover = [&](const Element* e) {
    if (!isAnyOf({OST_Floors, OST_Roofs}, builtAs(*e)) || (isTornDown(view, *e) && !isTornDown(view, slab)))
      return false;
    const Level* level = isOnOwn ? levelOf(*e) : nullptr;
    return !level || level->elevation < own->elevation + geo::kNear;
  };
  const double above = box.max.z + geo::kShortCurve;
  std::vector<const Element*> floors = findOthers(slab, {{box.min.x, box.min.y, above}, {box.max.x, box.max.y, cut}});
  std::erase_if(floors, [&](const Element* e) { return !mayCover(e); });
  if (floors.empty()) return false;
  std::vector<Vec> open = lidOf(view, slab).spread(kPoints);
  const auto cover = [&](std::span<const Element* const> by) {
    const std::size_t before = open.size();
    for (const Element* e : by) {
      if (open.empty()) break;
      const geo::Extent around = e->getExtent();  // a hall may have a thousand finishes
      const auto mayBeUnder = [&](const Vec& p) {
        return p.x >= around.min.x && p.x <= around.max.x && p.y >= around.min.y && p.y <= around.max.y;
      };
      if (std::ranges::none_of(open, mayBeUnder) || !view.shows(*e)) continue;
      const Lid& lid = lidOf(view, *e);  // two slabs in one place do not cover each other
      std::erase_if(open, [&](const Vec& p) { return lid.liesOver(p + Vec{0, 0, geo::kShortCurve}, cut); });
    }
    return double(before - open.size());
  };
  const double covered = cover(floors);
  if (covered == 0 || open.empty()) return covered > 0;
  std::vector<const Element*> standing = findOthers(slab, {box.min, {box.max.x, box.max.y, cut}});
  std::erase_if(standing, [](const Element* e) {
    return !isAnyOf({OST_Walls, OST_StackedWalls, OST_Columns, OST_StructuralColumns}, builtAs(*e));
  });
  cover(standing);
  return double(open.size()) <= covered * kGaps;
}

// --- the next storey

// Where section boxes and ceiling plans end above.
static std::optional<double> endOf(const Look& look) {
  if (look.mirrored) return look.plane.origin.z + look.depth;
  if (look.within && look.within->trf.z.z > 0.999) return look.within->trf.point(look.within->max).z;
  return {};
}
// The drains of a bath reach down through the floor on which it stands. Floors, roofs and beams are seen from below.
static bool standsOnEnd(const Look& look, const Element& e, const geo::Outline& box) {
  constexpr double kDrain = 0.25;
  const std::optional<double> end = endOf(look);
  if (!end || box.min.z < *end - kDrain || box.min.z + box.max.z < 2 * *end) return false;
  if (isAnyOf({OST_Floors, OST_Roofs, OST_StructuralFraming}, builtAs(e.getWhole()))) return false;
  const Level* own = e.document().find<Level>(getLevelIdOf(e));
  return own && std::abs(own->elevation - *end) < kDrain;
}

bool isLeftOut(const DBView& view, const Element& e, const geo::Outline& box) {
  const Look look = view.getAim();
  if (standsOnEnd(look, e, box)) return true;
  const double cut = look.plane.origin.z, level = cut - look.symbolDepth + geo::kSag;
  if (!looksDown(look) || topOf(e, box) > level + geo::kSag) return false;
  if (e.getCategoryId() == OST_CurtainWallMullions) return true;
  if (showsFraming(look, builtAs(e))) return isHeadCovered(view, cut, e, box);
  // Parts are added up by their materials.
  return box.max.z > level - kBeside && isAnyOf({OST_Floors, OST_Roofs}, e.getCategoryId()) &&
         isUnderFinish(view, cut, e, box);
}

}  // namespace Vantrel::Engine
