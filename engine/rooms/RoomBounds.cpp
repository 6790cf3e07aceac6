/*
 * Turns elements into the outlines at which rooms may end, as a horizontal cut at one height above
 * the plan's level finds them. An id goes to of, which picks a builder by the element's type and
 * asks whether it counts in this plan, or to ofLink, which runs the same builders over the models
 * behind a link and moves the results into this document. The builders share one signal: a bound
 * with an empty ring means that nothing is there, and both entries drop it. The height is worked
 * out once in the constructor, so a level that moves later needs a new object.
 */
#include "engine/rooms/RoomBounds.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/links/TxlLink.h"
#include "engine/options/DesignOption.h"
#include "engine/options/isBuilt.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/ModelPlace.h"
#include "engine/sketches/CurveElem.h"
#include "engine/solids/extent.h"
#include "engine/solids/extrusion.h"
#include "engine/walls/FaceWall.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using namespace geo;

// What stands in the way of one's knees bounds rooms: no kerb, no wall that hangs from the ceiling, and no wall of the
// storey below that ends a little above its own.
constexpr double kKnee = 2;
constexpr double kRoundness = kShortCurve / 5;  // how far chords may lie off round walls: ends that touch them still do

double RoomBounds::heightOf(const ADocument& document, ElementId levelId) {
  const Level* level = document.find<Level>(levelId);
  // With the level at 10 the cut lies at 12: a kerb that ends at 11 stays below it, and a wall
  // that starts at 13 stays above it.
  return elevationOf(level) + kKnee;
}
RoomBounds::RoomBounds(ADocument& document, const PlanKey& plan)
    : document_(document),
      plan_(plan),
      height_(heightOf(document, plan.levelId)) {}

bool RoomBounds::stands(const Element& e, const PlanKey& plan) { return isBuilt(e, plan.phaseId, plan.optionId); }

static WallLine lineOf(const Curve& c) {  // or of its ends, when it is neither a line nor an arc
  // The radius of an arc takes the sign of its axis, plus where that points up and minus where it
  // points down, so that the way it turns survives in the plan.
  WallLine line{flat(c.from()), flat(c.to())};
  if (const auto* arc = std::get_if<Ellipse>(&c.shape()); arc && arc->isArc)
    line.bend = {flat(arc->frame.origin), std::copysign(arc->rx, arc->frame.z().z)};
  return line;
}
static RoomBound boundAlong(ElementId id, const CurvePtr& curve) {
  // The ring is a chain of points without thickness here, which isLine tells; bent curves are cut
  // into chords.
  RoomBound bound{.element = id, .key = id.get_IntegerValue()};
  bound.isLine = true;
  for (const Vec p : curve->tessellate(kRoundness)) bound.ring.push_back({flat(p)});
  bound.line = lineOf(*curve);
  // Other curves are kept whole, because line holds just their two ends; a straight line or an arc
  // can be drawn again from line alone.
  if (curve->kind() != Curve::Kind::line && !bound.line.bend.radius) bound.drawn = curve;
  return bound;
}

// Where rooms on either side of it may end; left and right are its faces, to the left of its line.
static void setSides(RoomBound& bound, const WallType& type, double left, double right, bool isFlipped) {
  // The type must have a width above zero. If it is 0.5 wide and the faces lie 0.6 apart in the
  // plan, the slope is 1.2 and a layer of 0.1 counts as 0.12.
  const double slope = (left - right) / type.getWidth();  // layers that lean are wider in a plan
  // The range is clamped, so shell counts beyond the number of layers add up what exists instead
  // of reading past the end.
  const auto widthOf = [&](int from, int to) {
    double sum = 0;
    for (int i = std::max(from, 0); i < std::min(to, type.layers.size()); ++i) sum += type.layers[i].width;
    return sum * slope;
  };
  double toLeft = widthOf(0, type.core.outerShells);
  double toRight = widthOf(type.layers.size() - type.core.innerShells, type.layers.size());
  // Layers are counted from the outer side, which lies on the right of the line once the wall is
  // flipped.
  if (isFlipped) std::swap(toLeft, toRight);
  const double middle = (left + right) / 2;
  // Offsets grow to the left, so the core lies at less than left and at more than right. Faces at
  // 0.3 and -0.3 with shells of 0.1 and 0.05 give a core from 0.2 to -0.25, whose middle is
  // -0.025.
  const double coreLeft = left - toLeft, coreRight = right + toRight, coreMiddle = (coreLeft + coreRight) / 2;
  // Both sides list their places in the same order: face, middle, face of the core, middle of the
  // core. The two middles are shared, so rooms on either side meet there.
  bound.left = {left, middle, coreLeft, coreMiddle};
  bound.right = {right, middle, coreRight, coreMiddle};
}

static RoomBound boundOfWall(const VWall& wall, double height, const Standpoint& when) {
  const auto& joints = wall.document().overview<WallJoints>();
  RoomBound bound{.element = wall.id(), .key = wall.id().get_IntegerValue()};
  bound.ring = joints.getCoveredAt(wall, height, kRoundness, when);
  if (bound.ring.empty()) {  // a curtain wall has no thickness of its own
    const double foot = wall.getFoot();
    // A wall with a width gets here too when the cut misses it; it then returns the empty bound.
    const bool isThere = !(wall.getWidth() > 0) && wall.axis && foot <= height && foot + wall.height > height;
    return isThere ? boundAlong(wall.id(), wall.axis) : bound;
  }
  // The entry is used unchecked: a wall for which the joints gave a ring is taken to be in their
  // plan.
  const WallPlace& place = *joints.plan().find(wall.id());
  bound.line = place.line;
  bound.isMirrored = place.mirrored;
  setSides(bound, wall.document().at<WallType>(wall.typeId), place.left, place.right(), wall.flipped);
  return bound;
}

// --- on the faces of masses

// Its narrow sides lie where the face ends. Doors and windows leave no gap.
static RoomBound boundOfFaceWall(const FaceWall& wall, double height) {
  RoomBound bound{.element = wall.id(), .key = wall.id().get_IntegerValue()};
  const SolidPtr whole = wall.getLayerSolid(0);
  // The top does not count but the foot does, so of two walls stacked at exactly this height just
  // the upper one is cut.
  if (!whole || whole->outline().min.z > height || whole->outline().max.z <= height) return bound;
  std::vector<Vec2> front, back;
  for (const CurveLoop& loop : section(*whole, {{0, 0, height}}))
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
      // The origins tell from which face of the solid a cut curve stems; curves of the narrow
      // sides are left out, as the ring makes its own.
      const Role role = loop.origins[i].role;
      if (role != Role::front && role != Role::back) continue;
      for (const Vec end : {loop.curves[i].from(), loop.curves[i].to()})
        (role == Role::front ? front : back).push_back(flat(end));
    }
  if (front.empty() || back.empty()) return bound;
  // A front that is not empty has at least two points, since both ends of a curve are added
  // together.
  const Vec2 way = front[0] - front[1];  // with the front on its left
  for (std::vector<Vec2>* side : {&front, &back})
    std::sort(side->begin(), side->end(), [&](Vec2 a, Vec2 b) { return dot(a, way) < dot(b, way); });
  if (length(front.back() - front[0]) <= kShortCurve) return bound;
  // After sorting, the first and last points are the outermost along way, so a front of several
  // pieces becomes one straight line between them.
  bound.line = {front[0], front.back()};
  // Each corner carries the role of the side that starts there, and the ring runs
  // counterclockwise: along the back, across the end, back along the front, across the start.
  bound.ring = {{back[0], kBack}, {back.back(), kEndFace}, {front.back(), kFront}, {front[0], kStartFace}};
  // The line lies on the front, so left is 0. The back is on its right, so the cross product is
  // negative: a wall 0.5 thick gives -0.5.
  setSides(bound, wall.document().at<WallType>(wall.typeId), 0, cross(way, back[0] - front[0]) / length(way), false);
  return bound;
}

// None: the glass only lies before a wall, which bounds rooms by itself.
static const CurtaSystemBase* systemOf(const Element& grid) {
  const auto* driver = cast<CGDriver>(&grid);
  const ADocument& document = grid.document();
  const bool liesOnWall = driver && !driver->reference.path.empty() && document.find<VWall>(driver->reference.path[0]);
  // Null also for elements that are no grid, so callers may pass whatever they hold.
  return driver && !liesOnWall ? document.find<CurtaSystemBase>(driver->hostId) : nullptr;
}
// As thin as the glass of a curtain wall is.
static RoomBound boundOfGrid(const CGDriver& grid, double height) {
  GridFace face = grid.getFace();
  // This is a copy of the face; without its openings the glass runs through as if they were
  // filled.
  face.openings.clear();
  // How much height is gained per unit along the two axes of the face. Across a bend none is.
  const Vec2 rise{face.bend ? 0 : face.plane.x.z, face.plane.y.z};
  RoomBound bound;
  // A face that lies level has no single line at this height, and the division below would fail.
  if (length(rise) <= kParallel) return bound;
  const Vec2 up = rise * (1 / length(rise));
  // The distance along the face, not the height: 2 above the origin on a face that rises 0.8 per
  // unit is reached at 2.5.
  const double position = (height - face.plane.origin.z) / length(rise);
  const GridDirection level{up, {up.v, -up.u}};
  const std::vector<Interval> glass = face.stretches(level, position);
  const auto widest = std::max_element(
      glass.begin(), glass.end(), [](const Interval& a, const Interval& b) { return a.to - a.from < b.to - b.from; });
  // Without glass, widest is the end and must not be read, so that test comes first.
  if (widest == glass.end() || widest->to - widest->from <= kShortCurve) return bound;
  const Curve drawn = grid.curveBetween(level.at(position, widest->from), level.at(position, widest->to));
  bound = boundAlong(grid.hostId, CurvePtr(drawn));
  // Several grids may share one host, so the key comes from the grid while the element stays the
  // system.
  bound.key = bound.firstFace = grid.id().get_IntegerValue();
  return bound;
}

static bool isColumn(const Element& e) {
  const ElementId category = e.getCategoryId();
  return category == BuiltInCategory::OST_Columns || category == BuiltInCategory::OST_StructuralColumns;
}

// Its solids are only moved when a plan cuts it: of a tower, most do not.
Heights RoomBounds::heightsOf(const Element& e) {
  Extent box;
  if (const auto* column = cast<FamilyInstance>(&e)) {
    const RepPtr rep = column->getRep();
    for (const SolidPtr& solid : rep ? solidsOf(*rep) : std::vector<SolidPtr>()) box.add(*solid, column->getTrf());
  } else if (const auto* wall = cast<FaceWall>(&e)) {
    if (const SolidPtr whole = wall->getLayerSolid(0)) box.add(*whole);
  } else if (const auto* grid = cast<CGDriver>(&e))
    for (const Side& s : grid->getFace().area.outer) box.add(grid->getFace().at(s.at));
  // The slack keeps this coarse test from turning away what lies just at the cut; the builders
  // decide exactly.
  return {box.min.z - kNear, box.max.z + kNear};
}

// Where the plan cuts it. Of several pieces, the largest.
static RoomBound boundOfColumn(const FamilyInstance& column, double height) {
  RoomBound bound{.element = column.id(), .key = column.id().get_IntegerValue()};
  const RepPtr rep = column.getRep();
  double largest = 0;
  for (const SolidPtr& solid : rep ? solidsOf(*rep, column.getTrf()) : std::vector<SolidPtr>()) {
    if (solid->outline().min.z > height || solid->outline().max.z <= height) continue;
    for (const CurveLoop& loop : section(*solid, {{0, 0, height}})) {
      // The largest is sought over the loops of all solids together, so a find in a later solid
      // replaces an earlier one.
      const double size = areaOf({loop});
      if (size <= largest) continue;
      largest = size;
      bound.outline.clear(), bound.ring.clear();
      for (const Curve& c : loop.curves) {
        const std::vector<Vec> points = c.tessellate(kRoundness);
        // The last point of a curve is left out, as the next curve begins there. Each point holds
        // the index of its curve in outline, so the size must be read before the push below: a
        // square column gets 0, 1, 2 and 3.
        for (std::size_t i = 0; i + 1 < points.size(); ++i)
          bound.ring.push_back({flat(points[i]), int(bound.outline.size())});
        bound.outline.push_back(lineOf(c));
      }
    }
  }
  return bound;
}

// Lines that separate rooms also bound spaces, but not the other way round; those of areas count
// within their own scheme alone.
static bool separates(const CurveElem& line, const PlanKey& plan) {
  if (!line.curve || !(line.levelId == plan.levelId)) return false;
  switch (line.kind) {
    case CurveElementType::RoomSeparation:
      return plan.kind != RoomKind::Area;
    case CurveElementType::SpaceSeparation:
      return plan.kind == RoomKind::Space;
    case CurveElementType::AreaSeparation:
      return plan.kind == RoomKind::Area && line.areaSchemeId == plan.schemeId;
    default:
      return false;
  }
}

bool RoomBounds::endsInWall(ADocument& document, Vec2 end, double height) {
  bool found = false;
  document.overview<WallJoints>().plan().eachNear(over({end, end}, {height, height}), [&](const WallPlace& wall) {
    // It does not ask whether the wall bounds rooms or stands in some plan: an end within it
    // counts as meant to be there.
    found = found || (wall.heights().reach(height) && wall.holds(end, kNear));  // not the one above
  });
  return found;
}
// As walls do, it goes on to the middle of one that has become thinner since.
CurvePtr RoomBounds::upToWalls(const Curve& line) const {
  const bool isShortArc = line.kind() == Curve::Kind::arc && line.end() - line.start() < kPi;
  // No wall bounds areas, so their lines have nothing to go on to. Longer arcs and other curves
  // stay as drawn.
  if (plan_.kind == RoomKind::Area || !line.isBound() || !(line.kind() == Curve::Kind::line || isShortArc))
    return CurvePtr(line);
  std::array<double, 2> further{};
  for (const int end : {0, 1}) {
    const Curve::Jet there = line.at(end ? line.end() : line.start());
    // The derivative points along the curve, so it is turned round at the start to lead outwards
    // at both ends.
    const Vec2 at = flat(there.point), way = flat(there.d1) * (end ? 1 : -1);
    if (endsInWall(document_, at, height_)) continue;
    document_.overview<WallJoints>().plan().eachNear(over({at, at}, {height_, height_}), [&](const WallPlace& place) {
      const bool isHere = place.heights().reach(height_) && place.holds(at, kMiss);
      const auto* wall = isHere ? document_.find<VWall>(place.id) : nullptr;
      if (!wall || !wall->boundsRooms || !stands(*wall)) return;
      const Vec2 p = place.line.unrolled(at);
      // across is the gain towards the wall's left per unit of the curve's parameter, left the
      // distance to its middle. With 0.5 to go, a line that meets the wall squarely needs 0.5
      // more, one with across at 0.5 needs 1.
      const double across = cross(place.line.way(p.v), way), left = place.left - place.width / 2 - p.u;
      // A line almost parallel to the wall would run on far before it met the middle, so it is
      // left alone. Below zero the middle lies behind the end, and nothing is cut off.
      if (std::abs(across) > kAskew * length(way)) further[std::size_t(end)] = std::max(0.0, left / across);
    });
  }
  return CurvePtr(further[0] + further[1] > 0 ? line.bound(line.start() - further[0], line.end() + further[1]) : line);
}

bool RoomBounds::canBound(const Element& e) {
  if (const auto* line = cast<CurveElem>(&e))
    return line->kind == CurveElementType::RoomSeparation || line->kind == CurveElementType::SpaceSeparation ||
           line->kind == CurveElementType::AreaSeparation;
  // Links are included, though of finds nothing for them: they have to go to ofLink.
  return cast<VWall>(&e) || cast<FaceWall>(&e) || systemOf(e) || cast<TxlLinkInstance>(&e) ||
         (cast<FamilyInstance>(&e) && isColumn(e));
}

static bool standsAt(const VWall& wall, double height) {
  const double foot = wall.getFoot();
  return foot <= height && foot + wall.height > height;
}

std::optional<RoomBound> RoomBounds::of(ElementId id) const {
  const Element* e = document_.find(id);
  RoomBound bound;
  if (const VWall* wall = cast<VWall>(e)) {
    // of a tower, most do not
    if (plan_.kind != RoomKind::Area && wall->boundsRooms && standsAt(*wall, height_) && stands(*wall))
      bound = boundOfWall(*wall, height_, plan_.when());
  } else if (const auto* line = cast<CurveElem>(e)) {
    // Lines come before the return for areas below, because they alone can bound areas.
    if (separates(*line, plan_) && stands(*line)) bound = boundAlong(id, upToWalls(*line->curve));
  } else if (plan_.kind == RoomKind::Area || !e) return {};
  else if (const auto* column = cast<FamilyInstance>(e); column && isColumn(*column)) {
    // The heights go first and spare the cut for a column that the plan misses.
    if (heightsOf(*column).reach(height_) && stands(*column)) bound = boundOfColumn(*column, height_);
  } else if (const auto* faceWall = cast<FaceWall>(e)) {
    if (faceWall->boundsRooms && stands(*faceWall)) bound = boundOfFaceWall(*faceWall, height_);
  } else if (const CurtaSystemBase* system = systemOf(*e))
    if (system->boundsRooms && stands(*system)) bound = boundOfGrid(static_cast<const CGDriver&>(*e), height_);
  return bound.ring.empty() ? std::nullopt : std::optional(std::move(bound));
}

// The walls and columns of linked models, as they will stand. Links that lie askew bound nothing.
std::vector<RoomBound> RoomBounds::ofLink(ElementId id) {
  std::vector<RoomBound> all;
  const auto* link = document_.find<TxlLinkInstance>(id);
  const TxlLinkSymbol* symbol = link ? link->getSymbol() : nullptr;
  if (!symbol || !symbol->boundsRooms || !stands(*link) || plan_.kind == RoomKind::Area) return all;
  for (const ModelPlace& place : ModelPlace::behind(*link)) {
    // A model turned about the vertical passes; a tilted one would need a slanting cut.
    if (place.trf.z.z < 1 - kParallel) continue;
    // The cut in the model's own coordinates: at 14 in this document, a model raised by 10 is cut
    // at 4.
    const double height = height_ - place.trf.origin.z;
    const auto add = [&](const Element& e, const RoomBound& own) {
      // Faces are numbered from the element's id times kLinkedFaces, so an outline with more of
      // them would run into the numbers of the next id.
      if (own.ring.empty() || own.outline.size() > kLinkedFaces) return;
      RoomBound& bound = all.emplace_back(own.placed(place.trf));
      bound.element = id;
      // The counter goes on from call to call: -1, -2 and so forth. So these keys meet neither
      // each other nor the ids of elements above zero.
      bound.key = --lastLinked_;
      bound.firstFace = e.id().get_IntegerValue() * kLinkedFaces;
      bound.model = place.number;
    };
    place.model->each<VWall>([&](const VWall& wall) {
      // The plan's phase and option belong to this document, so they are not passed on; ModelPlace
      // decides what stands in the linked one.
      if (wall.boundsRooms && ModelPlace::stands(wall)) add(wall, boundOfWall(wall, height, {}));
    });
    place.model->each<FamilyInstance>([&](const FamilyInstance& e) {
      if (isColumn(e) && ModelPlace::stands(e)) add(e, boundOfColumn(e, height));
    });
    place.model->each<FaceWall>([&](const FaceWall& wall) {
      if (wall.boundsRooms && ModelPlace::stands(wall)) add(wall, boundOfFaceWall(wall, height));
    });
    place.model->each<CGDriver>([&](const CGDriver& grid) {
      const CurtaSystemBase* system = systemOf(grid);
      if (system && system->boundsRooms && ModelPlace::stands(*system)) add(*system, boundOfGrid(grid, height));
    });
  }
  return all;
}

}  // namespace Vantrel::Engine
