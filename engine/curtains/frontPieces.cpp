/*
 * Decides whether two plain straight walls in line read as one curtain front, and which of them
 * carries the bar where they meet. nextPiece answers the first question by comparing a wall with
 * its neighbour at one end; leavesBars builds on it to say who gives up its border bars from now
 * on. hasLeftBars looks instead at the sides the grid recorded when it was last furnished, so the
 * two answers can differ until the grid is furnished again. rowBeside then matches level lines
 * across the joint.
 */
#include "engine/curtains/frontPieces.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/WallCorners.h"
#include "engine/repeats/Repeating.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

static bool isPlain(const VWall& wall) {
  return wall.axis && wall.axis->kind() == geo::Curve::Kind::line && wall.profile.empty() && !wall.getLean();
}

// Points from the given end into the wall. nextPiece negates it, so the neighbour has to run
// straight on beyond that end.
static geo::Vec wayFrom(const VWall& wall, int end) {
  return unit(wall.axis->to() - wall.axis->from()) * (end ? -1 : 1);
}

static bool standsLike(const VWall& a, const VWall& b) {
  return a.typeId == b.typeId && std::abs(a.getFoot() - b.getFoot()) < geo::kNear &&
         std::abs(a.height - b.height) < geo::kNear && a.phaseCreated == b.phaseCreated &&
         a.phaseDemolished == b.phaseDemolished && a.designOptionId == b.designOptionId;
}

// What repeats one of them alone gives it other neighbours in each place.
static bool areRepeatedTogether(const VWall& a, const VWall& b) {
  // Looks only at what repeats the first wall, so the test is made both ways round. A repetition
  // that seats one wall must seat the other at the same position.
  const auto holds = [](const VWall& wall, const VWall& other) {
    bool all = true;
    wall.document().elements().eachUser(wall.id(), classOf<Repeating>(), [&](const Element& user, const Field&) {
      const auto& repeating = static_cast<const Repeating&>(user);
      const std::optional<Seat> own = repeating.findSeat(wall.id()), its = repeating.findSeat(other.id());
      all = all && (!own || (its && its->position == own->position));
    });
    return all;
  };
  return a.groupId == b.groupId && holds(a, b) && holds(b, a);
}

std::optional<FrontPiece> nextPiece(const CGDriver& grid, int end) {
  ADocument& document = grid.document();
  const auto* wall = document.find<VWall>(grid.hostId);
  if (!wall || !isPlain(*wall)) return {};
  const auto next = document.overview<WallCorners>().neighborAt(*wall, end, wall->getFoot() + wall->height / 2);
  if (!next || !isPlain(*next->wall) || !near(next->way, -wayFrom(*wall, end)) || !standsLike(*wall, *next->wall))
    return {};
  // Where end 1 meets end 0, both walls are drawn the same way and must be flipped alike; where 1
  // meets 1 they run against each other, and just one may be flipped.
  const bool looksAlike = (wall->flipped == next->wall->flipped) == (end != next->end);  // out of the house
  if (!looksAlike || !areRepeatedTogether(*wall, *next->wall)) return {};
  const std::vector<const CGDriver*> grids = CGDriver::gridsOf(*next->wall);
  return grids.empty() ? std::nullopt : std::optional(FrontPiece{grids[0], next->end});
}

static int borderAt(int end) { return end ? Edge::Last : Edge::First; }

static bool hasOwnBars(const CGDriver& grid, int end) {  // that hands have chosen
  const std::vector<const Mullion*> all = grid.getMullions();
  return std::ranges::any_of(
      all, [&](const Mullion* m) { return !m->edge.isU && m->edge.border == borderAt(end) && !m->pinned; });
}

bool leavesBars(const CGDriver& grid, int end) {
  const std::optional<FrontPiece> next = nextPiece(grid, end);
  const CurtainRules* rules = next ? grid.getRules() : nullptr;
  if (!rules) return false;
  const auto barAt = [&](int its) { return its ? rules->furniture.v.last : rules->furniture.v.first; };
  // Both walls ask this about the same joint and must get opposite answers: of unlike ends, end 0
  // gives; of like ends, the host with the higher id.
  const bool gives = next->end == end ? next->grid->hostId < grid.hostId : end == 0;
  return gives && barAt(end) == barAt(next->end) && !(barAt(end) == ElementId()) && !hasOwnBars(grid, end);
}

// placeBars takes the sides of an end it leaves out of the recorded ones, so a missing side is the
// trace. No sides at all means nothing was recorded yet.
bool hasLeftBars(const CGDriver& grid, int end) {
  const auto* wall = grid.document().find<VWall>(grid.hostId);
  return wall && isPlain(*wall) && !grid.sides.empty() &&
         std::none_of(grid.sides.begin(), grid.sides.end(),
                      [&](const KnownSide& s) { return !s.isU && s.border == borderAt(end); });
}

ElementId rowBeside(const CGDriver& grid, ElementId row, const CGDriver& next) {
  if (row == grid.id()) return next.id();
  const ADocument& document = grid.document();
  for (const ElementId line : next.u.order)
    if (std::abs(document.at<CurtainGridLine>(line).position - document.at<CurtainGridLine>(row).position) <
        geo::kShortCurve)
      return line;
  return {};
}

}  // namespace Vantrel::Engine
