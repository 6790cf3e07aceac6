/*
 * Tells who meets at the ends of an element's curve, and moves those ends. When a curve is
 * redrawn, its neighbours are noted first, then it is set, and then moveEnd brings each of them
 * along. The new curve of a moved end comes from stretched; slideEnd tries to stay on its circle
 * before it falls back on moveEnd.
 */
#include "engine/placement/curveDriver.h"
#include "engine/document/ADocument.h"
#include "engine/elements/Joint.h"

namespace Vantrel::Engine {

std::vector<ElementId> getElementsAtJoin(const Element& e, int end) {
  const Joint joint = e.getJoint(end);
  std::vector<ElementId> all = joint.passing;
  all.push_back(e.id());
  for (const CurveEnd& other : joint.ends) all.push_back(other.elementId);
  if (all.size() == 1) return {};
  // Itself second stands for Abut, itself first for SquareOff; setJoinOrder reads order[0] the
  // same way, so the two must agree.
  if (joint.isCorner() && joint.type == JoinType::Abut) std::swap(all[0], all[1]);
  return all;
}

bool setJoinOrder(const Element& e, int end, const std::vector<ElementId>& order) {
  const Joint joint = e.getJoint(end);
  if (!joint.isCorner() || !joint.type) return order == getElementsAtJoin(e, end);  // there is nothing to choose
  return e.setJoinType(end, order[0] == e.id() ? JoinType::SquareOff : JoinType::Abut);
}

bool trySetCurveAndHandleJoins(const Element& e, const geo::Curve& curve) {
  if (!e.allowsCurve(curve)) return false;
  struct Follower {
    CurveEnd end;
    geo::Vec to;
  };
  std::vector<Follower> followers;
  if (e.getCurve()->isBound() && curve.isBound())
    for (const int end : {0, 1}) {
      // Neighbours follow only from a place where the new curve has no end: (0,0) to (5,0),
      // redrawn as (5,0) to (0,0), moves nobody.
      const geo::Vec before = end ? e.getCurve()->to() : e.getCurve()->from();
      if (near(curve.from(), before) || near(curve.to(), before)) continue;  // perhaps it was only turned round
      for (const Joint joint = e.getJoint(end); const auto* ends : {&joint.ends, &joint.beside})
        for (const CurveEnd& joined : *ends)
          if (!e.document().find(joined.elementId)->pinned)
            followers.push_back({joined, end ? curve.to() : curve.from()});
    }
  e.document().edit(e)->setCurve(curve);
  for (const Follower& f : followers) moveEnd(*e.document().find(f.end.elementId), f.end.number, f.to);
  return true;
}

// The curve with one end elsewhere. An arc turns about its other end and grows or shrinks, so that it remains one.
static std::optional<geo::Curve> stretched(const geo::Curve& curve, int end, geo::Vec to) {
  const geo::Vec fixed = end ? curve.from() : curve.to(), from = (end ? curve.to() : curve.from()) - fixed;
  to = to - fixed;
  const double length = geo::length(from);
  if (length < geo::kShortCurve || geo::length(to) < geo::kShortCurve) return {};
  if (curve.kind() == geo::Curve::Kind::line)
    return end ? geo::Curve::line(fixed, fixed + to) : geo::Curve::line(fixed + to, fixed);
  const double scale = geo::length(to) / length;
  const geo::Vec across = cross(from, to);  // it may be drawn on a wall
  // Less than kNear beside the old direction, the cross product gives no reliable axis. Then it
  // turns about z, by nothing or by half a turn.
  const bool isStraight = geo::length(across) < geo::kNear * length;
  geo::Trf t = geo::Trf::turn({}, isStraight ? geo::Vec{0, 0, 1} : unit(across),
                              std::atan2(isStraight ? 0 : geo::length(across), dot(from, to)));
  t.x = t.x * scale, t.y = t.y * scale, t.z = t.z * scale;
  // Turn and scale are about the origin; this brings the fixed end back. With (1,0) fixed, a
  // quarter turn and scale 1.5 take it to (0,1.5), so the shift is (1,-1.5).
  t.origin = fixed - t.vector(fixed);
  return curve.transformed(t);
}

bool moveEnd(const Element& e, int end, geo::Vec to) {
  const geo::Curve& curve = *e.getCurve();
  const double height = (end ? curve.to() : curve.from()).z;
  const bool climbs = std::abs(to.z - height) > geo::kNear;
  // The wanted height comes first, then the end's own, if the element refuses the first curve.
  for (const double z : {climbs ? to.z : height, height}) {
    const auto moved = stretched(curve, end, {to.x, to.y, z});
    if (!moved) return false;  // the other end is still there: who moves both comes again
    if (!e.allowsCurve(*moved)) continue;
    e.document().edit(e)->setCurve(*moved);
    return true;
  }
  return false;
}

bool slideEnd(const Element& e, int end, geo::Vec to) {
  const geo::Curve& curve = *e.getCurve();
  if (const std::optional<double> turn = curve.period()) {
    const double own = end ? curve.end() : curve.start(), foot = curve.unbound().closest(to).parameter;
    // The foot counted in the round nearest to the end's own parameter: with a period of 6.28, own
    // 6.1 and foot 0.2, 5.9 / 6.28 rounds to 1, which gives 6.48.
    const double there = foot + *turn * std::round((own - foot) / *turn);
    const double from = end ? curve.start() : there, upTo = end ? there : curve.end();
    if (upTo - from > geo::kNear && upTo - from < *turn - geo::kNear) {
      e.document().edit(e)->setCurve(curve.bound(from, upTo));
      return true;
    }
  }
  return moveEnd(e, end, to);
}

}  // namespace Vantrel::Engine
