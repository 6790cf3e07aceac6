/*
 * Answers which curves meet at an end of a given one. Changed ids pile up until meeting() asks;
 * update() then files each bound curve under the numbers of its end points. Old entries are left
 * in place, so meeting() tests every candidate against the curve as it is now.
 */
#include "engine/sketches/CurveEnds.h"

namespace Vantrel::Engine {

static geo::Vec endOf(const CurveElem& c, int end) { return end ? c.curve->to() : c.curve->from(); }

// Curves of one sketch belong together; so do others that are drawn for one purpose.
static bool belongTogether(const CurveElem& a, const CurveElem& b) {
  if (!(a.sketchId == ElementId()) || !(b.sketchId == ElementId())) return a.sketchId == b.sketchId;
  return a.kind == b.kind && a.ownerViewId == b.ownerViewId && a.designOptionId == b.designOptionId;
}

void CurveEnds::enter(const CurveElem& c) {
  if (!c.curve || !c.curve->isBound()) return;
  for (const int end : {0, 1}) {
    const auto number = std::size_t(points_.numberOf(endOf(c, end)));
    if (number == at_.size()) at_.emplace_back();
    std::vector<ElementId>& here = at_[number];
    if (std::find(here.begin(), here.end(), c.id()) != here.end()) continue;
    here.push_back(c.id());
    ++entries_;
  }
}

void CurveEnds::update() {
  if (limit_ > 0 && entries_ + changed_.size() <= limit_) {
    for (ElementId id : changed_)
      if (const auto* c = document_.find<CurveElem>(id)) enter(*c);
  } else {
    points_ = geo::PointIndex();
    at_.clear();
    entries_ = 0;
    document_.each<CurveElem>([&](const CurveElem& e) { enter(e); });
    // After reading 200 entries the limit is 1800. Changes are added to the index until entries
    // and pending ids together exceed that; reading anew then drops the stale ones.
    limit_ = 4 * entries_ + 1000;
  }
  changed_.clear();
}

std::vector<CurveEnd> CurveEnds::meeting(const CurveElem& c, int end) {
  if (!c.curve || !c.curve->isBound()) return {};
  update();
  const geo::Vec at = endOf(c, end);
  const int number = points_.find(at);
  if (number < 0) return {};
  std::vector<CurveEnd> found;
  for (ElementId id : at_[std::size_t(number)]) {
    const auto* other = document_.find<CurveElem>(id);
    if (!other || other == &c || !other->curve || !other->curve->isBound() || !belongTogether(c, *other)) continue;
    // Entries hold no end number, so both ends are tested; one that has since moved away fails
    // here.
    for (const int theirs : {0, 1})
      if (near(endOf(*other, theirs), at)) found.push_back({id, theirs});
  }
  std::sort(found.begin(), found.end(), [](const CurveEnd& a, const CurveEnd& b) {
    return std::pair(a.elementId, a.number) < std::pair(b.elementId, b.number);
  });
  return found;
}

}  // namespace Vantrel::Engine
