/*
 * Finds what a transaction has changed and posts warnings about it, with remedies where there are
 * some. For elements that meet, the sorted ids of the changed ones are matched against groups of
 * traces, and the caller completes each message before it is posted. For lines slightly off an
 * axis, the small turn that would straighten them is worked out and offered as a remedy.
 */
#include "engine/checks/warnings.h"
#include "engine/placement/ElementTransformUtils.h"

namespace Vantrel::Engine {

// Looks only at the summary kept for each class, not at elements. A class for which fields gives 0
// does not count, even when elements of it were added.
bool mayHaveChanged(const ADocument& document, FieldsOf fields) {
  const std::vector<ClassChange>& all = document.changedClasses();
  return std::any_of(all.begin(), all.end(), [&](const ClassChange& c) {
    const FieldSet asked = fields(*c.elementClass);
    return asked && (c.added || c.fields & asked);
  });
}

// --- elements that meet

Ids idsOfChanged(const ADocument& document, FieldsOf fields) {
  Ids changed;
  document.eachChanged(fields, [&](const Element& e, bool) { changed.push_back(e.id()); });
  // warnOfGroups searches these ids by halves, which needs them ascending.
  if (!std::is_sorted(changed.begin(), changed.end())) std::sort(changed.begin(), changed.end());
  return changed;
}

void warnOfGroups(ADocument& document, const Traces::Groups& groups, const Ids& changed, const FailureDefinitionId& id,
                  Complete complete) {
  for (const Ids& group : groups) {
    Ids own;
    std::copy_if(group.begin(), group.end(), std::back_inserter(own),
                 [&](ElementId id) { return std::binary_search(changed.begin(), changed.end(), id); });
    FailureMessage message(id);
    message.setFailingElements(group);
    complete(message, group, own);
    document.postFailure(message);
  }
}

// Needs a group that is not empty, and changed as a part of it in the same order. Of 3, 7 and 9,
// all changed, 7 and 9 may go; if only 9 has changed, 9 may go and the others stay.
Ids butTheFirst(const Ids& group, const Ids& changed) {
  return changed.size() == group.size() ? Ids(changed.begin() + 1, changed.end()) : changed;
}

// --- lines that were meant to be straight

Ends endsOfLine(const Element& e) {
  const CurvePtr& curve = e.getCurve();
  if (!curve || curve->kind() != geo::Curve::Kind::line) return {};
  return {curve->from(), curve->to()};
}

// How far a direction must turn to lie on an axis of the plan, where that is little; else 0.
static double turnToAxis(geo::Vec direction) {
  constexpr double little = 0.2 * geo::kPi / 180;
  // The braces matter: for a list minmax returns copies, while for two temporaries it would return
  // references to values already gone.
  const auto [off, along] = std::minmax({std::abs(direction.x), std::abs(direction.y)});
  // Lines that are already parallel need no turn, and neither do two equal ends, where both
  // numbers are 0.
  if (off <= geo::kParallel * along || off > little * along) return 0;
  const double angle = std::atan2(direction.y, direction.x), quarter = geo::kPi / 2;
  // A direction at 90.1 degrees is nearest to one quarter, so the turn is -0.1 degrees.
  return std::round(angle / quarter) * quarter - angle;
}

void warnOfInaccurate(ADocument& document, const FailureDefinitionId& id, FieldsOf fields,
                      Ends (*ends)(const Element&)) {
  kvx::set<ElementId> seen;
  document.eachChanged(fields, [&](const Element& e, bool) {
    const auto [from, to] = ends(e);
    const double turn = turnToAxis(to - from);
    // An element can be visited more than once, but gets one message.
    if (turn == 0 || !seen.insert(e.id()).second) return;
    const geo::Vec middle = (from + to) / 2;
    // The remedy holds copies of the id, the turn and the middle, since it may run after this
    // visit. Turning about the middle leaves the middle in place.
    document.postFailure(FailureMessage(id).setFailingElement(e.id()).addResolution(
        FailureResolutionType::FixElements, remedy(document, [id = e.id(), turn, middle](ADocument& d) {
          ElementTransformUtils::transformElements(d, {id}, geo::Trf::turn(middle, {0, 0, 1}, turn));
        })));
  });
}

}  // namespace Vantrel::Engine
