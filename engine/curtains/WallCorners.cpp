/*
 * Keeps a register of where curtain walls end, seen from above, and finds the neighbour and the
 * dividing plane at a corner. Ends are filed under rounded spots together with the heights of
 * their walls; changed and forget keep at_ and known_ in step and note touched places in reshaped_
 * until eachReshaped takes them. Queries gather candidates around a spot and then compare the
 * exact points.
 */
#include "engine/curtains/WallCorners.h"
#include "engine/curtains/CurtainRules.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec;

static constexpr double kSpot = 0.1;  // ends that meet lie in one spot or in two that touch

// Rounding can part two close ends: 1.04 falls into spot 10 and 1.06 into 11. That is why
// eachAround also looks into the spots next to it.
static std::int64_t spotOf(double v) { return std::llround(v / kSpot); }
static Vec endOf(const VWall& wall, int end) { return end ? wall.axis->to() : wall.axis->from(); }
// Taken from the tangent at that very end, so it holds for curved walls too.
static Vec wayInto(const VWall& wall, int end) {
  const Vec along = unit(wall.axis->at(end ? wall.axis->end() : wall.axis->start()).d1);
  return end ? -along : along;
}

std::optional<int> WallCorners::endNear(const VWall& wall, Vec corner) {
  for (const int end : {0, 1})
    if (const Vec p = endOf(wall, end); std::hypot(p.x - corner.x, p.y - corner.y) < geo::kShortCurve) return end;
  return {};
}

WallCorners::WallCorners(const ADocument& document) : Overview(classOf<VWall>()), document_(document) {
  document.each<VWall>([&](const VWall& e) { changed(e); });
}

// Works from the stored Stand, since the wall may have moved or be gone. The old place is noted as
// reshaped so that neighbours left there are told.
void WallCorners::forget(ElementId wall) {
  const auto known = known_.find(wall);
  if (known == known_.end()) return;
  const Stand& stand = known->second;
  for (const Spot& spot : stand.ends)
    if (const auto at = at_.find(spot); at != at_.end()) {
      reshaped_[spot].add(stand.heights);
      at->second.erase(wall.get_IntegerValue(), stand.heights);
      if (at->second.isEmpty()) at_.erase(at);
    }
  known_.erase(known);
}

static geo::Heights heightsOf(const VWall& wall) { return {wall.getFoot(), wall.getFoot() + wall.height}; }

void WallCorners::changed(const Element& e) {
  const auto& wall = static_cast<const VWall&>(e);
  forget(e.id());
  // Comes after forget, so a wall that has lost its axis or its curtain type stays out of the
  // register.
  if (!wall.axis || !CurtainRules::of(document_.find(wall.typeId))) return;
  Stand& stand = known_[e.id()];
  stand.heights = heightsOf(wall);
  for (const int end : {0, 1}) {
    const Vec p = endOf(wall, end);
    Spot& spot = stand.ends[std::size_t(end)] = {spotOf(p.x), spotOf(p.y)};
    at_[spot].insert(e.id().get_IntegerValue(), stand.heights);
    reshaped_[spot].add(stand.heights);
  }
}
void WallCorners::eachReshaped(FunctionRef<void(ElementId)> f) {
  // The list is emptied before the calls, so each change is reported once and f may cause new
  // ones. The same wall can come up several times.
  for (const auto& [spot, heights] : std::exchange(reshaped_, {})) eachAround(spot, heights, f);
}

void WallCorners::eachAround(const Spot& spot, const geo::Heights& heights, FunctionRef<void(ElementId)> f) const {
  for (const int x : {-1, 0, 1})
    for (const int y : {-1, 0, 1})
      if (const auto at = at_.find({spot.first + x, spot.second + y}); at != at_.end())
        at->second.eachNear(heights, [&](int id) { f(ElementId(id)); });
}

std::vector<std::pair<const VWall*, int>> WallCorners::endsAt(Vec corner, const geo::Heights& heights) const {
  std::vector<std::pair<const VWall*, int>> ends;
  eachAround({spotOf(corner.x), spotOf(corner.y)}, heights, [&](ElementId id) {
    if (const auto* w = document_.find<VWall>(id))
      if (const std::optional<int> end = endNear(*w, corner)) ends.push_back({w, *end});
  });
  return ends;
}

std::vector<const VWall*> WallCorners::wallsBeside(const VWall& wall, Vec corner) const {
  std::vector<const VWall*> beside;
  // Heights must truly overlap: walls from 0 to 10 and from 10 to 20 do not stand beside each
  // other.
  for (const auto& [w, end] : endsAt(corner, heightsOf(wall)))
    if (w->id() != wall.id() && w->getFoot() < wall.getFoot() + wall.height &&
        wall.getFoot() < w->getFoot() + w->height)
      beside.push_back(w);
  return beside;
}

static bool isTooSharp(Vec own, Vec other) { return dot(own, other) > 0.866; }  // below 30°

std::optional<geo::Frame> WallCorners::planeBetween(Vec corner, Vec own, Vec other) {
  if (isTooSharp(own, other)) return {};
  // The difference of two ways of equal length is the normal of the plane halfway between them,
  // and points to the own side. Ways along x and y give (1, -1, 0).
  return geo::Frame::onNormal(corner, own - other);
}

std::optional<WallCorners::Neighbor> WallCorners::neighborAt(const VWall& wall, int end, double height) const {
  std::optional<Neighbor> found;
  if (!wall.joinsAt(end)) return {};
  for (const auto& [w, its] : endsAt(endOf(wall, end), {height, height})) {
    const double foot = w->getFoot();
    // Foot and top count here, so at the very height where two stacked walls touch both match and
    // the answer is none. Callers ask at the middle of a bar or wall.
    if (w == &wall || !w->joinsAt(its) || height < foot || height > foot + w->height) continue;
    if (found) return {};
    const Vec way = wayInto(*w, its);
    found = Neighbor{w, its, isTooSharp(wayInto(wall, end), way), way};
  }
  return found;
}

std::optional<geo::Frame> WallCorners::planeAt(const VWall& wall, int end, double height) const {
  const std::optional<Neighbor> other = neighborAt(wall, end, height);
  if (!other) return {};
  return planeBetween(endOf(wall, end), wayInto(wall, end), other->way);
}

}  // namespace Vantrel::Engine
