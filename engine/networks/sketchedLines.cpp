/*
 * Puts together the pieces of a line that was cut where others cross it. piecesOf starts at one
 * placeholder and asks findNext for a neighbour at either end until there is none; leadsTo skips
 * the takeoffs and transitions in between.
 */
#include "engine/networks/sketchedLines.h"
#include "engine/networks/fittingWays.h"
#include "engine/networks/refit.h"

namespace Vantrel::Engine {

using geo::Vec;

// Where it leads to from there, past takeoffs and transitions.
static std::optional<ConnectorAt> leadsTo(const Element& from, int number) {
  // Empty if nothing is joined there, or if a takeoff or transition leads to nothing beyond.
  std::optional<ConnectorAt> to = joinedTo(from, number);
  while (to) {
    const auto kind = findFittingKind(*to->owner);
    if (kind != FittingKind::Tap && kind != FittingKind::Transition) break;
    to = beyond(*to->owner, to->number);
  }
  return to;
}

static const Run* findNext(const Run& piece, int end) {
  const std::optional<ConnectorAt> at = leadsTo(piece, end);
  if (!at) return nullptr;
  // Connectors above 1 are the sides of a run, so the piece ends at a main there. Its counterpart
  // must then hang on another side, not on the main's own ends.
  const bool isMain = cast<Run>(at->owner) && at->number > 1;
  if (!isMain && findFittingKind(*at->owner) != FittingKind::Cross) return nullptr;
  const Vec from = piece.getEnd(end), out = unit(from - piece.getEnd(1 - end));
  for (const Connector& c : ConnectorOwner::find(*at->owner)->getConnectors()) {
    if (isMain && c.number < 2) continue;
    const std::optional<ConnectorAt> other = leadsTo(*at->owner, c.number);
    // Pieces run the same way: the end 1 of one meets the start of the next, and the other way
    // round.
    const Run* next = other && other->number == 1 - end ? cast<Run>(other->owner) : nullptr;
    if (!next || !next->isPlaceholder || !(next->typeId == piece.typeId)) continue;
    const Vec on = next->getEnd(end) - from;
    // The far end must lie ahead, and no further off the line than a short curve.
    if (dot(on, out) > 0 && length(cross(on, out)) < geo::kShortCurve) return next;
  }
  return nullptr;
}

std::vector<const Run*> piecesOf(const Run& placeholder) {
  std::vector<const Run*> all{&placeholder};
  while (const Run* before = findNext(*all.front(), 0)) all.insert(all.begin(), before);
  while (const Run* next = findNext(*all.back(), 1)) all.push_back(next);
  return all;
}

}  // namespace Vantrel::Engine
