#include "engine/views/reach.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/elements/shapes.h"
#include "engine/solids/extent.h"
#include "engine/views/DBView.h"
#include "engine/views/reachedSymbols.h"
#include "engine/views/ShownShapes.h"

namespace Vantrel::Engine {

using geo::Vec;
using enum BuiltInCategory;

const Element& originalOf(const Element& e) {
  constexpr int kMostTimes = 10;
  const Element* original = &e;
  for (int i = 0; i < kMostTimes && original->getCategoryId() == OST_Parts; ++i) {
    const Element* source = nullptr;
    for (const Field& link : original->getRuntimeClass().uses)
      if (link.traits.link == Link::Uses)
        link.eachId(*original, [&](ElementId id) { source = source ? source : e.document().find(id); });
    if (!source) break;
    original = source;
  }
  return *original;
}
ElementId builtAs(const Element& e) { return ShownShapes::shownAs(originalOf(e)); }

// --- places

// What a curtain system on faces consists of: itself it has no box.
static void addParts(const Element& whole, geo::Extent& box, int depth = 0) {
  constexpr int kDeepest = 2;  // its grids, and their panels
  const auto isPart = [](const Field& link) { return link.traits.link == Link::PartOf; };
  if (depth < kDeepest)
    whole.document().elements().eachUser(
        whole.id(), nullptr, [&](const Element& e) { return std::ranges::any_of(e.getRuntimeClass().uses, isPart); },
        [&](const Element& e, const Field& link) {
          if (!isPart(link) || e.getCategoryId() == OST_CurtainWallMullions) return;  // these lie on its edge
          if (const geo::Extent own = e.getExtent(); !own.isEmpty()) box.add(own.min), box.add(own.max);
          else addParts(e, box, depth + 1);
        });
}
// What has no box lies where its curve does, as the line of a sketch; with what it is part of, as a line of a curtain
// grid; or between its levels, as a shaft. Empty: it may be anywhere.
static geo::Outline findPlace(const Element& e, int depth) {
  constexpr double far = geo::kFarthest;
  constexpr int kDeepest = 4;
  geo::Extent box = e.getExtent();
  if (!box.isEmpty() || depth > kDeepest) return box;
  if (depth == 0 && e.knowsPhases()) addParts(e, box);
  if (!box.isEmpty()) return box;
  if (const CurvePtr& curve = e.getCurve()) {
    if (curve->isBound()) box.add(*curve);
    return box;
  }
  const auto eachUsed = [&](auto wanted, auto f) {
    for (const Field& link : e.getRuntimeClass().links)
      if (wanted(link))
        link.eachId(e, [&](ElementId id) {
          if (const Element* used = e.document().find(id)) f(*used);
        });
  };
  eachUsed([](const Field& link) { return link.traits.link == Link::PartOf; },
           [&](const Element& whole) {
             if (const geo::Outline place = findPlace(whole, depth + 1); !place.isEmpty())
               box.add(place.min), box.add(place.max);
           });
  const auto addLevel = [&](const Element& level) {
    const double height = static_cast<const Level&>(level).elevation;
    box.add(geo::Vec{-far, -far, height}), box.add(geo::Vec{far, far, height + geo::kShortCurve});
  };
  if (box.isEmpty())
    eachUsed([](const Field&) { return true; },
             [&](const Element& used) {
               if (cast<Level>(&used)) addLevel(used);
             });
  if (cast<Level>(&e)) addLevel(e);
  return box;
}
geo::Outline placeOf(const Element& e) { return findPlace(e, 0); }

double topOf(const Element& e, const geo::Outline& box) {
  if (!(e.getCategoryId() == OST_CurtainWallMullions)) return box.max.z;
  const Element& wall = e.getWhole();
  return wall.getCategoryId() == OST_Walls ? std::min(box.max.z, wall.getExtent().max.z) : box.max.z;
}

// --- storeys

static bool isPlan(const Look& look) { return look.cuts && look.plane.z().z >= 0.999; }
bool looksDown(const Look& look) { return isPlan(look) && !look.mirrored; }

bool showsFraming(const Look& look, ElementId category) { return looksDown(look) && category == OST_StructuralColumns; }

double deeperInPlans(const Look& look, ElementId category) {
  if (!isPlan(look)) return 0;
  const bool isSlab = isAnyOf({OST_Roofs, OST_Floors, OST_Stairs, OST_Ramps}, category);
  if (look.mirrored) return isSlab ? 0 : -2 * geo::kSag;
  if (showsFraming(look, category)) return 2 * geo::kSag;
  const bool carries = isAnyOf(
      {OST_Walls, OST_StackedWalls, OST_Columns, OST_Curtain_Systems, OST_CurtainWallPanels, OST_CurtainWallMullions},
      category);
  return isSlab ? kBeside : carries ? -2 * geo::kSag : 0;
}

// Rooms end somewhere in the floor above them, or higher. There they are only where the plan cuts them, as a hall.
static bool isRoom(ElementId category) { return isAnyOf({OST_Rooms, OST_MEPSpaces, OST_Areas}, category); }
static bool isRoomBelow(const Look& look, ElementId category, const geo::Outline& seen) {
  return isRoom(category) && seen.min.z < -look.symbolDepth && seen.max.z <= 0;
}
// On the plan of its own level it always is, also a lift pit that lies below that.
static bool isRoomOf(const DBView& plan, const Look& look, const Element& e, ElementId category) {
  return isRoom(category) && looksDown(look) && &e.document() == &plan.document() && e.levelId == plan.getGenElemId();
}
// A section box around a storey has the same rooms as its plan.
static bool isRoomBelow(const geo::BoundedSpace& storey, const Element& e, ElementId category,
                        const geo::Outline& box) {
  constexpr double kUsualCut = 4;  // of plans
  if (!isRoom(category) || !(storey.trf.z.z > 0.999) || box.min.z >= storey.min.z - geo::kSag) return false;
  const Level* own = e.document().find<Level>(e.levelId);
  const bool isOfStorey = own && own->elevation >= storey.trf.point(storey.min).z - geo::kSag;
  return !isOfStorey && box.max.z <= storey.min.z + kUsualCut;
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
  if (!overlap(space, own) || isRoomBelow(*look.within, e, category, own)) return false;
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
  const bool isOwnRoom = isRoomOf(*this, look, e, as);
  geo::Outline there = box;
  if (isOwnRoom) there.max.z = std::max(box.max.z, getFrame().origin.z);
  if (!reaches(look, there)) return false;
  if (look.within) return isLeftIn(*this, look, e, as, box);
  return isOwnRoom || !looksDown(look) || !isRoomBelow(look, as, seeBox(look, box));
}

}  // namespace Vantrel::Engine
