/*
 * Finds which traits of a member come from elements that no group or array holds, and carries
 * these over to another element. affairsOf asks about both ends of the line, the floors it stands
 * on and the neighbour beside it, and gathers the answers in an OwnAffairs. The keep method of
 * that then shifts an element in height and refits the ends of its line to those of a model.
 */
#include "engine/repeats/Neighbourhood.h"
#include "engine/elements/fieldTypes.h"
#include "engine/elements/Joint.h"
#include "engine/geometry/curve.h"
#include "engine/placement/AtEdge.h"
#include "engine/repeats/Repeated.h"

namespace Vantrel::Engine {

using geo::Vec;

bool Neighbourhood::isOutside(ElementId id) const {
  // An id that the document does not find is not outside, nor is one that some group or array
  // holds at any depth.
  bool isOut = document_.find(id);
  document_.overview<Repeated>().eachAround(id, [&](const Element&) { isOut = false; });
  return isOut;
}

bool Neighbourhood::followsOutside(const Element& side, const Slots& slots) const {
  if (AtEdge::is(side)) return true;
  const BesideOthers* own = BesideOthers::find(side);
  return own && !slots.names(own->getNeighbour()) && isOutside(own->getNeighbour());
}

OwnAffairs Neighbourhood::affairsOf(const Element& member, const Slots& slots) const {
  OwnAffairs own;
  const CurvePtr& line = member.getCurve();
  for (int end = 0; line && line->isBound() && end < 2; ++end) {
    const Joint joint = member.getJoint(end);
    bool all = true, any = false;
    const auto ask = [&](ElementId id) {
      any = true;
      // A member of this same place passes only if it follows something outside itself. One member
      // of another group is enough to make the whole end shared.
      all = all && (slots.names(id) ? followsOutside(*document_.find(id), slots) : isOutside(id));
    };
    for (const auto* ends : {&joint.ends, &joint.beside})
      for (const CurveEnd& other : *ends) ask(other.elementId);
    const auto& passing = any || !joint.passing.empty() ? joint.passing : joint.passingBeside;  // as glass at a facade
    for (const ElementId id : passing) ask(id);
    own.ends[std::size_t(end)] = any && all;
    if (!any || !all) continue;
    for (const auto* ends : {&joint.ends, &joint.beside})
      for (const CurveEnd& other : *ends) own.neighbours.push_back(other.elementId);
    own.neighbours.insert(own.neighbours.end(), passing.begin(), passing.end());
  }
  for (const Field& link : member.getRuntimeClass().uses)
    if (link.traits.link == Link::StandsOn)
      link.eachId(member, [&](ElementId floor) {
        if (slots.names(floor) || !isOutside(floor)) return;
        own.height = true;
        own.neighbours.push_back(floor);
      });
  // This sets no flag, so the result can test false and still list a neighbour to be watched.
  if (const auto* side = BesideOthers::find(member);
      followsOutside(member, slots) && !slots.names(side->getNeighbour()))
    own.neighbours.push_back(side->getNeighbour());
  return own;
}

static Vec placeOf(const Element& e) {
  for (const Field& f : e.getRuntimeClass().places)
    if (f.type == &fieldType<XYZ>() && f.traits.placed == Placed::Point)
      return geo::toVec(*static_cast<const XYZ*>(f.of(e)));
  return {};
}

// Wherever its line has gone, it ends there beside the point where that of the other one ends.
void OwnAffairs::keep(Element& e, const Element& like) const {
  if (height) e.transform(geo::Trf::move({0, 0, placeOf(like).z - placeOf(e).z}));
  const Field* field = e.getRuntimeClass().curve();
  if (!field || !(ends[0] || ends[1])) return;
  CurvePtr& line = *static_cast<CurvePtr*>(field->of(e));
  const CurvePtr& other = *static_cast<const CurvePtr*>(field->of(like));
  if (!line || !other || !line->isBound() || !other->isBound() || line->kind() != other->kind()) return;
  const geo::Curve endless = line->unbound();
  const double turn = endless.period().value_or(0);
  const auto endAt = [&](int number, double now, Vec there) {
    if (!ends[std::size_t(number)]) return now;
    const double at = endless.closest(there).parameter;
    // On a closed curve one point has many parameters, and this takes the one nearest to the old.
    // With a period of 6.283, now 6.2 and at 0.1, the end becomes 6.383 and does not jump back to
    // 0.1.
    return turn > 0 ? now + std::remainder(at - now, turn) : at;
  };
  const double start = endAt(0, line->start(), other->from()), end = endAt(1, line->end(), other->to());
  // Ends that meet or have changed places leave the line as it was, though the height has been
  // applied by then.
  if (end - start <= geo::kShortCurve) return;
  if (line->kind() == geo::Curve::Kind::line) line = geo::Curve::line(endless.at(start).point, endless.at(end).point);
  else line = endless.bound(start, end);
}

}  // namespace Vantrel::Engine
