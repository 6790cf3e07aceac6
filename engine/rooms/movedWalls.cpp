/*
 * Tells whether a change has put walls or lines between a room and its name, by comparing how
 * often the straight way between them is crossed before and after. The constructor turns each
 * changed element into its polylines at the cutting height, old and new, and indexes them by a box
 * around both. haveComeBetween() then asks only those near the two ways. The list of changes is
 * kept by reference and must outlive the object.
 */
#include "engine/rooms/movedWalls.h"
#include <algorithm>
#include "engine/links/TxlLink.h"
#include "engine/rooms/RoomBounds.h"
#include "engine/sketches/CurveElem.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

CurvePtr MovedWalls::lineOf(const Element* e) {
  const auto* wall = cast<VWall>(e);
  const auto* line = cast<CurveElem>(e);
  return wall ? wall->axis : line && RoomBounds::canBound(*line) ? line->curve : CurvePtr();
}
Heights MovedWalls::heightsOf(const Element& e, const geo::Curve& line) {
  // A wall whose line is at 3, with an offset of 0.5 and a height of 2.5, reaches from 3.5 to 6. A
  // separation line has a single height.
  if (const auto* wall = cast<VWall>(&e))
    return {line.from().z + wall->baseOffset, line.from().z + wall->baseOffset + wall->height};
  const double height = RoomBounds::heightOf(e.document(), e.levelId);
  return {height, height};
}
MovedWalls::Line MovedWalls::lineAt(const Element* e, double height) {
  const auto* wall = cast<VWall>(e);
  const CurvePtr curve = lineOf(e);
  Line line;
  // An empty result stands for all that bounds nothing at this height, a missing element included.
  // The curve is tested first, as heightsOf() needs both.
  if (!curve || (wall && !wall->boundsRooms) || !heightsOf(*e, *curve).reach(height)) return line;
  for (const geo::Vec& p : curve->tessellate()) line.push_back(flat(p));
  return line;
}

static geo::Box2 boxAround(std::initializer_list<std::span<const Vec2>> lines) {
  // The box starts inside out, so that the first point sets all its sides and empty lines add
  // nothing.
  geo::Box2 box{{HUGE_VAL, HUGE_VAL}, {-HUGE_VAL, -HUGE_VAL}};
  for (const std::span<const Vec2> line : lines)
    for (const Vec2 p : line)
      box = {{std::min(box.min.u, p.u), std::min(box.min.v, p.v)},
             {std::max(box.max.u, p.u), std::max(box.max.v, p.v)}};
  return box;
}

MovedWalls::MovedWalls(const std::vector<Changed>& changes, double height) : changes_(changes) {
  for (const Changed& c : changes) {
    isLinked_ = isLinked_ || cast<TxlLinkInstance>(c.now) || cast<TxlLinkSymbol>(c.now);
    Moved moved{lineAt(c.before, height), lineAt(c.now, height)};
    if (moved.before.empty() && moved.now.empty()) continue;
    // The key is the place the entry is about to take in lines_, so this must come before
    // push_back.
    grid_.insert(int(lines_.size()), boxAround({moved.before, moved.now}));
    lines_.push_back(std::move(moved));
  }
}

template<class E> const E* MovedWalls::before(const E& e) const {
  // The binary search relies on ascending ids. An element that is not in the list has not changed
  // and is its own former state.
  const auto found = std::ranges::lower_bound(changes_, e.id(), {}, &Changed::id);
  return found == changes_.end() || !(found->id == e.id()) ? &e : cast<E>(found->before);
}
MovedWalls::Way MovedWalls::way(const RoomElem& room, const RoomTag& name) {
  return {flat(geo::toVec(room.point)), flat(geo::toVec(name.point))};
}

int MovedWalls::count(const Line& line, const Way& way) {  // how often it crosses that
  const auto isLeft = [](Vec2 from, Vec2 to, Vec2 p) { return cross(to - from, p - from) > 0; };
  int all = 0;
  // Two segments cross when each has its ends on different sides of the other. The way from (0,0)
  // to (4,0) and a piece from (2,-1) to (2,1) count as one. A corner exactly on the way is "not
  // left" for both pieces that meet there, so a line passing through it counts once.
  for (std::size_t i = 1; i < line.size(); ++i)
    all += isLeft(way.from, way.to, line[i - 1]) != isLeft(way.from, way.to, line[i]) &&
           isLeft(line[i - 1], line[i], way.from) != isLeft(line[i - 1], line[i], way.to);
  return all;
}
bool MovedWalls::isPassed(const Moved& by, Vec2 point) {
  if (by.before.empty() || by.now.empty()) return false;
  geo::Ring swept;
  // The old line is walked forwards and the new one backwards, which closes the ring. A wall moved
  // from v = 0 to v = 2 along u = 0 to 4 has passed a name at (2,1). Only the end points count,
  // not the bends between.
  for (const Vec2 p : {by.before.front(), by.before.back(), by.now.back(), by.now.front()}) swept.push_back({p});
  return geo::contains({swept, {}}, point);
}

bool MovedWalls::haveComeBetween(const RoomElem& room, const RoomTag& name) const {
  const RoomElem* oldRoom = before(room);
  const RoomTag* oldName = before(name);
  if (!oldRoom || !oldName) return false;  // who has just written it there wants it there
  const Way was = way(*oldRoom, *oldName), now = way(room, name);
  const double further = geo::length(now.to - now.from) - geo::length(was.to - was.from);
  if (isLinked_ || std::abs(further) > geo::kShortCurve) return true;  // or one went without the other
  const bool stays = geo::length(now.to - was.to) < geo::kShortCurve;
  int more = 0;
  bool isPast = false;  // seen from the room, it may have come from behind another wall
  grid_.eachNear(boxAround({std::array{was.from, was.to, now.from, now.to}}), [&](int i) {
    const Moved& moved = lines_[std::size_t(i)];
    // The sum runs over all changed lines, so a wall that goes and another that comes cancel out.
    // isPast catches such a case when the newcomer swept over a name that stayed.
    more += count(moved.now, now) - count(moved.before, was);
    isPast = isPast || (stays && isPassed(moved, now.to));
  });
  return more > 0 || isPast;
}

}  // namespace Vantrel::Engine
