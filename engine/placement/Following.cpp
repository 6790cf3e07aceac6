#include "engine/placement/Following.h"
#include <set>
#include "engine/elements/fieldTypes.h"
#include "engine/placement/curveDriver.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Vec;

static const geo::Line* lineOf(const geo::Curve& curve) { return std::get_if<geo::Line>(&curve.shape()); }
static Vec pointOf(const ADocument& document, const CurveEnd& end) {
  const geo::Curve& curve = *document.find(end.elementId)->getCurve();
  return end.number ? curve.to() : curve.from();
}
static Vec level(Vec v) { return {v.x, v.y, 0}; }

// The point of curve b at which curve a crosses it, both drawn on beyond their ends and seen from above: walls of two
// storeys and beams of different depths meet, too. Of several points, the nearest to the one given. None: both run
// nearly alike. Two rafters are seen from beside the one that is moved, also when it has been set aside.
enum class Moved { A, B };
static std::optional<Vec> crossingOn(const geo::Curve& a, const geo::Curve& b, Vec close, Moved moved = Moved::B) {
  constexpr double kAlike = 0.1, kBeside = 0.45;  // sines of angles: a hip is to be seen from above
  const geo::Line *own = lineOf(a), *its = lineOf(b);
  if (own && its) {
    Vec way = own->direction, across = its->direction, between = own->origin - its->origin;
    if (geo::length(cross(way, across)) < kAlike) return {};
    const Vec turn = cross(level(way), level(across));
    const double levels = geo::length(level(way)) * geo::length(level(across));
    Vec seen = across;
    bool isBeside = std::abs(turn.z) < kAlike * kAlike;
    if (levels > kAlike * kAlike && std::abs(turn.z) < kBeside * levels) {
      const Vec aside = unit(cross(level(moved == Moved::A ? way : across), {0, 0, 1}));
      const auto flat = [&](Vec v) { return v - aside * dot(v, aside); };
      if (geo::length(cross(flat(way), flat(across))) > std::max(kAlike, std::abs(turn.z) / levels))
        way = flat(way), seen = flat(across), between = flat(between), isBeside = true;
    }
    if (!isBeside) return its->origin + across * (cross(level(way), level(between)).z / turn.z);
    const Vec normal = cross(way, seen);  // both in one upright plane: where b comes closest to a
    return its->origin + across * (dot(cross(between, way), -normal) / dot(normal, normal));
  }
  const double rise = b.from().z - a.from().z;
  const geo::Crossings met = intersect(a.transformed(geo::Trf::move({0, 0, rise})).unbound(), b.unbound());
  const auto isCloser = [&](const geo::Crossing& p, const geo::Crossing& q) {
    return geo::length(level(p.point - close)) < geo::length(level(q.point - close));
  };
  const auto nearest = std::ranges::min_element(met.points, isCloser);
  return nearest == met.points.end() ? std::nullopt : std::optional(nearest->point);
}

// Whether one of two lines climbs right above the other one, or nearly: a brace under its beam, also when that has been
// set aside.
static bool isAbove(const geo::Curve& a, const geo::Curve& b) {
  constexpr double kLeaning = 0.7;  // how far the plane may lean in which both lie; that of level joists lies flat
  const geo::Line *own = lineOf(a), *its = lineOf(b);
  if (!own || !its) return false;
  const Vec normal = cross(own->direction, its->direction);
  return geo::length(normal) > geo::kNear && std::abs(normal.z) < kLeaning * geo::length(level(normal));
}

// What counts along such a line: heights where it is steep, else what is seen from above.
static bool isSteep(Vec line) { return std::abs(line.z) > geo::length(level(line)); }
static Vec seenAlong(Vec line, Vec v) { return isSteep(line) ? Vec{0, 0, v.z} : level(v); }
// Where a point of a line comes to lie when that goes elsewhere: at the same share of its length, or where it was, but
// for the way that it goes itself.
static Vec sharedOn(const geo::Curve& then, const geo::Curve& before, Vec at) {
  const Vec along = before.to() - before.from();
  return then.from() + (then.to() - then.from()) * (dot(at - before.from(), along) / dot(along, along));
}
static Vec keptOn(const geo::Curve& then, const geo::Curve& before, Vec at, Vec by) {
  const Vec line = before.to() - before.from(), next = then.to() - then.from();
  const Vec old = seenAlong(line, line), now = seenAlong(line, next), gone = now - old;
  const Vec along = geo::length(gone) > geo::kNear ? gone : old;
  // An end that goes aside takes all others along by their share. Counted so, all come back when it does. And so does a
  // beam that is set upright.
  const bool isAside = std::abs(dot(gone, old + now)) < geo::length(cross(gone, old + now));
  if (isAside || isSteep(line) != isSteep(next) || std::abs(dot(now, along)) < geo::kNear)
    return sharedOn(then, before, at);
  return then.from() + next * (dot(at + by - then.from(), along) / dot(now, along));
}

class Following::Search {
public:
  Search(const ADocument& document, WayOf wayOf, Corners corners, MayChange mayChange)
      : document_(document),
        wayOf_(wayOf),
        corners_(corners),
        mayChange_(mayChange) {}

  // A column that is moved takes along the ends of all beams that lie on it, whoever else holds these, and leaves them
  // their heights.
  void askColumn(const Element& e, const geo::Trf& way) {
    for (const CurveEnd& end : endsBetween(e)) {
      if (goesWith(end.elementId, way) || !isFree(end.elementId) || isHeldByTwin(end, e, way)) continue;
      const Vec from = pointOf(document_, end), to = way.point(from);
      found.steps_.push_back({end, {to.x, to.y, from.z}});
      taken_.emplace(std::pair(end.elementId, end.number), to - from);
    }
  }
  // A beam whose end goes with its column will lie on another line. Joists that end at its side are to end there again.
  void askBeams() {
    std::map<ElementId, geo::Curve> beams;  // as they lie then
    for (const Step& step : found.steps_) {
      const geo::Curve& before = curveOf(step.end.elementId);
      const geo::Curve& line = beams.try_emplace(step.end.elementId, before).first->second;
      if (!lineOf(line)) continue;
      const Vec from = step.end.number ? line.from() : step.to, to = step.end.number ? step.to : line.to();
      if (distance(from, to) > geo::kShortCurve) beams.insert_or_assign(step.end.elementId, geo::Curve::line(from, to));
    }
    for (const auto& [id, then] : beams)
      for (const CurveEnd& end : document_.find(id)->getEndsBetween())
        if (lineOf(then)) askSide(*document_.find(id), then, end, pointOf(document_, end));
  }
  // A wall or a beam that is moved: who follows at its two ends, and along its sides between them.
  void ask(const Element& e, const geo::Trf& way) {
    const bool isLeft = corners_ == Corners::GoAlong && leavesNobody(e, way);
    if (!isLeft && leavesTwin(e, way)) return;
    for (const int number : {0, 1})
      if (!isLeft || isMovedSideways(*e.getCurve(), way)) askEnd(e, way, number);
    if (!isLeft)
      for (const CurveEnd& end : endsBetween(e))
        askSide(e, e.getCurve()->transformed(way), end, way.point(pointOf(document_, end)));
  }
  // A wall stays on its line and is to end elsewhere on it, where others end by now. Another wall that went on in the
  // same line from its former end begins at the new one, as the end wall of a corridor does behind a party wall.
  void askBeyond(const Element& e, const geo::Curve& wanted) {
    for (const int number : {0, 1}) {
      const Vec from = pointOf(document_, {e.id(), number}), to = number ? wanted.to() : wanted.from();
      const Joint joint = e.getJoint(number);
      if (near(level(from), level(to), geo::kNear) || !joint.passing.empty()) continue;
      const auto isThere = [&](const CurveEnd& end) {
        return near(level(pointOf(document_, end)), level(to), geo::kNear);
      };
      const Vec out = outOf({e.id(), number});
      const auto goesOn = [&](const CurveEnd& end) { return near(outOf(end), -out, geo::kNear); };
      const auto next = std::ranges::find_if(joint.ends, goesOn);
      if (next == joint.ends.end() || !isFree(next->elementId)) continue;
      const auto holds = [&](const CurveEnd& end) { return !(end == *next) && !isThere(end); };
      if (std::ranges::any_of(joint.ends, holds)) continue;
      if (std::ranges::any_of(joint.ends, isThere) || std::ranges::any_of(e.getEndsBetween(), isThere) ||
          std::ranges::any_of(document_.find(next->elementId)->getEndsBetween(), isThere))
        found.steps_.push_back({*next, {to.x, to.y, pointOf(document_, *next).z}});
    }
  }
  Following found;

private:
  struct Other {  // a wall or beam that runs across the end of the moved one
    const Element* element;
    int end;       // of it, which meets the moved one; -1: it goes on there
    double aside;  // how far the moved end slides along its own new line to meet it
    bool reaches;  // it is as long already as it has to be for that
    bool grows;    // it would have to become longer
    bool stays;    // it is not moved itself: those that are make the new corner
  };

  const geo::Curve& curveOf(ElementId id) const { return *document_.find(id)->getCurve(); }
  Vec outOf(const CurveEnd& end) const {  // along the line that begins there
    const geo::Curve& curve = curveOf(end.elementId);
    return unit(end.number ? curve.from() - curve.to() : curve.to() - curve.from());
  }
  geo::Curve curveThen(ElementId id) const {
    const geo::Trf* way = wayOf_(id);
    return way ? curveOf(id).transformed(*way) : curveOf(id);
  }
  bool goesWith(ElementId id, const geo::Trf& way) const {
    const geo::Trf* its = wayOf_(id);
    return its && (its == &way || its->isNear(way));
  }
  bool isFree(ElementId id) const {
    const Element& e = *document_.find(id);
    return !e.pinned && mayChange_(e);
  }
  // A column holds the beams that end at it: one of them that leaves it takes no other along.
  bool isColumn(ElementId id) const { return !document_.find(id)->getCurve(); }
  bool isBend(ElementId id) const { return corners_ == Corners::StayInLine && !lineOf(curveOf(id)); }
  bool isTaken(const CurveEnd& end) const { return taken_.contains({end.elementId, end.number}); }

  // Two walls are, or two beams. A beam that lies on a wall is unknown to the joints of walls.
  bool isOfItsKind(const Element& e, ElementId other) const {
    return &e.getRuntimeClass() == &document_.find(other)->getRuntimeClass();
  }

  // Whether all neighbours of the moved element go along with it, so that nobody has to follow. In a building that is
  // moved, that holds for nearly all.
  bool leavesNobody(const Element& e, const geo::Trf& way) const {
    const OverviewOf overview = e.getOverview();
    if (!overview) return false;
    bool all = true;
    overview(e.document()).eachRenewedBy(e, [&](ElementId neighbour) { all = all && goesWith(neighbour, way); });
    return all && std::ranges::all_of(e.getEndsBetween(), [&](const CurveEnd& end) {
             return isOfItsKind(e, end.elementId) || goesWith(end.elementId, way);
           });
  }
  // Whether a wall of the same type stays in the very place of the moved one, which was copied there: then all
  // neighbours stay with that twin.
  bool leavesTwin(const Element& e, const geo::Trf& way) const {
    const geo::Curve& own = *e.getCurve();
    const Vec middle = own.at((own.start() + own.end()) / 2).point;
    const Joint joint = e.getJoint(0);
    return std::ranges::any_of(joint.ends, [&](const CurveEnd& end) {
      const geo::Curve& its = curveOf(end.elementId);
      return !goesWith(end.elementId, way) && document_.find(end.elementId)->typeId == e.typeId &&
             near(end.number ? its.from() : its.to(), own.to(), geo::kNear) &&
             its.closest(middle).distance < geo::kNear;
    });
  }
  // The same of a column: the beam stays at the one that is left.
  bool isHeldByTwin(const CurveEnd& end, const Element& column, const geo::Trf& way) const {
    const Joint joint = document_.find(end.elementId)->getJoint(end.number);
    return std::ranges::any_of(joint.passingBeside, [&](ElementId id) {
      const Element& other = *document_.find(id);
      return &other != &column && isColumn(id) && !goesWith(id, way) && other.typeId == column.typeId &&
             near(other.getExtent().middle(), column.getExtent().middle(), geo::kNear);
    });
  }
  static bool isMovedSideways(const geo::Curve& curve, const geo::Trf& way) {
    const geo::Line* line = lineOf(curve);
    const double far = geo::length(way.origin);
    return line && far > 0 && way.isNear(geo::Trf::move(way.origin)) && std::abs(way.origin.z) < geo::kNear &&
           std::abs(dot(line->direction, way.origin)) < 1e-3 * far;
  }

  // Whether two elements are the same member of a group or a row, in two of its places. What is done to one of them is
  // done to the other a moment later: when the front of one house of a row is moved, that of the next one goes, too.
  bool areTwins(ElementId a, ElementId b) {
    const ElementId own = wholeOf(a), its = wholeOf(b);
    if (own == ElementId() || its == ElementId()) return false;
    if (!twins_.contains(a))
      for (const ElementId twin : document_.find(own)->getTwins(a)) twins_.emplace(twin, a);
    const auto one = twins_.find(a), other = twins_.find(b);
    return one != twins_.end() && other != twins_.end() && one->second == other->second &&
           (!wayOf_(own) || areTwins(own, its));
  }
  bool goesNextTo(const Element& moved, ElementId other) {  // which is such a twin, and lies in one line with it
    const geo::Line *own = lineOf(*moved.getCurve()), *its = isColumn(other) ? nullptr : lineOf(curveOf(other));
    return own && its && geo::length(cross(own->direction, its->direction)) < geo::kNear && areTwins(moved.id(), other);
  }

  // The moved element leaves the point at which it has met an end of element e. Gives all others that meet e there and
  // stay: these hold its end. Not so who has gone the same way a moment ago, in another place of a group, nor arcs
  // between lines, which end where the lines do.
  std::vector<ElementId> stayingAt(const Element& e, int end, const Element& moved, const geo::Trf& way, Vec from) {
    const auto hasGone = [&](const CurveEnd& other) {
      const Vec now = pointOf(document_, other);
      return distance(now, way.point(from)) < distance(now, from) || goesNextTo(moved, other.elementId);
    };
    const Joint joint = e.getJoint(end);
    std::vector<ElementId> all;
    for (const auto* ends : {&joint.ends, &joint.beside})
      for (const CurveEnd& other : *ends)
        if (!goesWith(other.elementId, way) && !isBend(other.elementId) && !hasGone(other))
          all.push_back(other.elementId);
    for (const auto* passing : {&joint.passing, &joint.passingBeside})
      for (const ElementId id : *passing)
        if (!goesWith(id, way)) all.push_back(id);
    return all;
  }

  // The group or the row whose member it is; members of a row that stands in a group belong to that. Invalid: to none.
  ElementId wholeOf(ElementId id) const {
    const Element* e = document_.find(id);
    ElementId whole = e ? e->groupId : ElementId();
    if (e && whole == ElementId())
      document_.elements().eachUser(
          id, &LinkRole::gathers, [](const Element&) { return true; },
          [&](const Element& user, const Field&) { whole = user.id(); }, false);
    return whole;
  }
  std::vector<ElementId> wholesAround(const Element& e) const {  // those in others first
    std::vector<ElementId> all;
    for (ElementId id = wholeOf(e.id()); id != ElementId() && std::ranges::find(all, id) == all.end(); id = wholeOf(id))
      all.push_back(id);
    return all;
  }
  // When a whole group or row goes elsewhere, members of other groups do not follow: they would have to change in all
  // places of theirs. Gives a question that says who is such a member.
  auto isApartFrom(const Element& e) const {
    const std::vector<ElementId> wholes = wholesAround(e);
    const auto staying = std::ranges::find_if(wholes, [&](ElementId id) { return !wayOf_(id); });
    const bool isWhole = staying != wholes.begin();
    const ElementId around = staying == wholes.end() ? ElementId() : *staying;
    return [this, isWhole, around](ElementId other) {
      const ElementId its = isWhole ? wholeOf(other) : ElementId();
      return its != ElementId() && its != around && !wayOf_(its);
    };
  }
  // A truss lays its chords from end to end of its own line. So where a chord is to end elsewhere, the line of the
  // truss has to.
  CurveEnd laidFrom(const CurveEnd& end) const {
    const Element& e = *document_.find(end.elementId);
    const Element& holder = e.getWhole();
    if (&holder != &e && holder.getCurve() && !e.allowsCurve(*e.getCurve()))
      for (const int number : {0, 1}) {
        const CurveEnd its{holder.id(), number};
        if (geo::length(level(pointOf(document_, its) - pointOf(document_, end))) < geo::kShortCurve) return its;
      }
    return end;
  }
  // A truss stands on columns, and rises beside those of the next storey. It goes with the columns that bear its own
  // line, and not with these.
  bool isBorneByAnother(const CurveEnd& truss, const Element& column) const {
    const geo::Line* line = lineOf(curveOf(truss.elementId));
    const Vec at = pointOf(document_, truss);
    bool isOwn = false, isOthers = false;
    const auto ask = [&](const CurveEnd& chord) {
      for (const ElementId id : document_.find(chord.elementId)->getJoint(chord.number).passingBeside)
        if (const std::vector<CurveEnd> its = document_.find(id)->getEndsBetween();
            std::ranges::find(its, chord) != its.end())
          (id == column.id() ? isOwn : isOthers) = true;
    };
    document_.elements().eachUser(truss.elementId, &LinkRole::carried, [&](const Element& member, const Field&) {
      const geo::Line* its = member.getCurve() ? lineOf(*member.getCurve()) : nullptr;
      if (!line || !its || geo::length(cross(line->direction, its->direction)) > geo::kNear) return;
      for (const int end : {0, 1})
        if (near(pointOf(document_, {member.id(), end}), at, geo::kShortCurve)) ask({member.id(), end});
    });
    return isOthers && !isOwn;
  }
  // What ends at the sides of a wall or a beam, or at a column, and may follow it.
  std::vector<CurveEnd> endsBetween(const Element& e) const {
    std::vector<CurveEnd> ends;
    const auto isApart = isApartFrom(e);
    for (const CurveEnd& end : e.getEndsBetween())
      if (const CurveEnd own = laidFrom(end); !isApart(end.elementId) && std::ranges::find(ends, own) == ends.end() &&
                                              (own == end || e.getCurve() || !isBorneByAnother(own, e)))
        ends.push_back(own);
    return ends;
  }
  Joint jointOf(const Element& e, int number) const {  // with those that may follow
    Joint joint = e.getJoint(number);
    const auto isApart = isApartFrom(e);
    for (auto* ends : {&joint.ends, &joint.beside})
      std::erase_if(*ends, [&](const CurveEnd& end) { return isApart(end.elementId); });
    for (auto* passing : {&joint.passing, &joint.passingBeside}) std::erase_if(*passing, isApart);
    return joint;
  }

  void askEnd(const Element& e, const geo::Trf& way, int number) {
    const Joint joint = jointOf(e, number);
    if (corners_ == Corners::GoAlong && isWholeApart(e, joint, way)) return;
    const bool isAdded = corners_ == Corners::GoAlong && isOnlyAdded(e, number, joint, way);
    if (lineOf(*e.getCurve()) && slide(e, way, number, joint, isAdded)) return;
    if (corners_ != Corners::GoAlong) bend(e, way, number, joint);
    else if (!isAdded && !isMadeByMembers(e, joint, way)) dragCorner(way, joint);
  }

  // The moved end slides along its own new line, to the walls or beams that run across there. These keep their lines,
  // and grow or shrink on them; where the moved one was only added to a corner, they keep their ends, too. False:
  // nobody runs across.
  bool slide(const Element& e, const geo::Trf& way, int number, const Joint& joint, bool isAdded) {
    const bool isSideways = corners_ == Corners::StayInLine || isMovedSideways(*e.getCurve(), way);
    const CurveEnd own{e.id(), number};
    const geo::Curve before = *e.getCurve(), then = before.transformed(way);
    const Vec from = pointOf(document_, own), there = way.point(from), along = lineOf(then)->direction;
    std::vector<Other> others;
    const auto add = [&](ElementId id, int end) {
      if (goesWith(id, way) || isTaken({id, end})) return;
      const geo::Curve &its = curveOf(id), itsThen = curveThen(id);
      if (end >= 0 && !lineOf(its)) return;
      const std::optional<Vec> met = crossingOn(before, its, from, Moved::A),
                               meet = crossingOn(then, itsThen, there, Moved::A);
      if (!met || !meet) return;
      const double aside = dot(*meet - there, along) - dot(*met - from, lineOf(before)->direction);
      if (!isSideways && std::abs(aside) > geo::kNear) return;
      const bool grows = end < 0 || dot(*meet - *met, (end ? 1.0 : -1.0) * (its.to() - its.from())) > 0;
      others.push_back(
          {document_.find(id), end, aside, itsThen.closest(*meet).distance < geo::kShortCurve, grows, !wayOf_(id)});
    };
    for (const auto* ends : {&joint.ends, &joint.beside})
      for (const CurveEnd& other : *ends) add(other.elementId, other.number);
    for (const auto* passing : {&joint.passing, &joint.passingBeside})
      for (const ElementId id : *passing)
        if (!isColumn(id)) add(id, -1);
    if (others.empty()) return false;
    std::ranges::sort(others, [](const Other& a, const Other& b) {
      const auto order = [](const Other& o) {  // what ends behind one that goes on there does not count before that
        return std::tuple(!o.reaches, o.stays, o.reaches && o.end >= 0, std::abs(o.aside), o.element->id());
      };
      return order(a) < order(b);
    });
    if (std::abs(others[0].aside) > geo::kEqual && mayChange_(e))
      found.steps_.push_back({own, there + along * others[0].aside});
    for (const Other& o : others)
      if (!isAdded && o.end >= 0 && !wayOf_(o.element->id()) && isFree(o.element->id()) &&
          reachesOut(o, others, e, way, from)) {
        const geo::Curve& its = *o.element->getCurve();
        const auto met = crossingOn(its, before, from), meet = crossingOn(its, then, there);  // at their height
        const Vec end = pointOf(document_, {o.element->id(), o.end});
        if (met && meet) {
          const Vec to{meet->x, meet->y, end.z + meet->z - met->z};
          found.steps_.push_back({{o.element->id(), o.end}, o.grows ? to : shrunkTo(o, to, e)});
        }
      }
    if (!isAdded && !others[0].reaches && others[0].end < 0) growTo(others[0], e, number, way, there);
    for (const CurveEnd& other : joint.ends)  // a round one at a corner of two
      if (!lineOf(curveOf(other.elementId)) && !wayOf_(other.elementId) && isFree(other.elementId) &&
          (corners_ == Corners::StayInLine ||
           stayingAt(*document_.find(other.elementId), other.number, e, way, from).empty()))
        found.bends_.push_back({other, own});
    return true;
  }
  // Where the end of a wall that shrinks comes to lie: no farther back than others end at its side, as the front of the
  // next house does at a party wall.
  Vec shrunkTo(const Other& o, Vec to, const Element& moved) {
    const Vec from = pointOf(document_, {o.element->id(), o.end});
    const double far = distance(from, to);
    double least = far;
    for (const CurveEnd& end : endsBetween(*o.element))
      if (isOfItsKind(*o.element, end.elementId) && !wayOf_(end.elementId) && !goesNextTo(moved, end.elementId))
        if (const double at = dot(pointOf(document_, end) - from, to - from) / far; at > 0) least = std::min(least, at);
    return far > 0 ? from + (to - from) * (least / far) : to;
  }
  // The moved element ended at the side of another one, and lies beyond the end of that by now. The other one grows up
  // to there, as a party wall does to reach both its fronts, unless somebody else closes that side of it.
  void growTo(const Other& o, const Element& moved, int number, const geo::Trf& way, Vec there) {
    const ElementId id = o.element->id();
    const geo::Line* line = lineOf(curveOf(id));
    const auto meet = crossingOn(moved.getCurve()->transformed(way), curveOf(id), there, Moved::A);
    if (!line || !meet || wayOf_(id) || !isFree(id)) return;
    const int end = distance(*meet, curveOf(id).to()) < distance(*meet, curveOf(id).from());
    const auto sideOf = [&](const CurveEnd& at) { return cross(level(line->direction), outOf(at)).z; };
    const double own = sideOf({moved.id(), number});
    const Joint joint = o.element->getJoint(end);
    const auto stays = [&](ElementId other) { return !wayOf_(other); };
    if (std::ranges::any_of(joint.passing, stays) || std::ranges::any_of(joint.passingBeside, stays)) return;
    for (const auto* ends : {&joint.ends, &joint.beside})
      for (const CurveEnd& other : *ends)
        if (stays(other.elementId) && !(sideOf(other) * own < -geo::kNear)) return;
    found.steps_.push_back({{id, end}, {meet->x, meet->y, pointOf(document_, {id, end}).z}});
  }
  // Whether another line begins at the same point and runs the same way, as the side of the next rectangle in a symbol:
  // both go.
  bool isDrawnAgain(const CurveEnd& end, ElementId other) const {
    if (isColumn(other) || !lineOf(curveOf(end.elementId)) || !lineOf(curveOf(other))) return false;
    return std::ranges::any_of(std::array{0, 1}, [&](int number) {
      const CurveEnd its{other, number};
      return near(pointOf(document_, end), pointOf(document_, its), geo::kNear) &&
             near(outOf(end), outOf(its), geo::kNear);
    });
  }
  // Whether one that runs across ends at the moved element again. Alone with that in a corner it does, longer or
  // shorter. Where others stay in the corner, it never becomes shorter; and longer only if none of them comes before it
  // in that order, as one does that reaches the moved element already.
  bool reachesOut(const Other& o, const std::vector<Other>& inOrder, const Element& moved, const geo::Trf& way,
                  Vec from) {
    std::vector<ElementId> staying = stayingAt(*o.element, o.end, moved, way, from);
    std::erase_if(staying, [&](ElementId id) { return isDrawnAgain({o.element->id(), o.end}, id); });
    if (staying.empty()) return true;
    if (o.reaches || !o.grows || std::ranges::any_of(staying, [&](ElementId id) { return isColumn(id); })) return false;
    for (const Other& first : inOrder) {
      if (&first == &o) return true;
      if (std::ranges::find(staying, first.element->id()) != staying.end()) return false;
    }
    return true;
  }

  // Whether somebody who stays holds all the others in that joint: a wall that passes there, or two that lead on into
  // each other, as the pieces of a party wall. Then nobody on the other side of it follows.
  bool isHeld(const Joint& joint, const geo::Trf& way) const {
    const auto stays = [&](ElementId id) { return !goesWith(id, way); };
    if (std::ranges::any_of(joint.passing, stays) || std::ranges::any_of(joint.passingBeside, stays)) return true;
    std::vector<Vec> ways;  // from there
    for (const auto* ends : {&joint.ends, &joint.beside})
      for (const CurveEnd& end : *ends) {
        if (goesWith(end.elementId, way) || isTaken(end)) continue;
        const geo::Curve& curve = curveOf(end.elementId);
        const Vec out = unit(curve.at(end.number ? curve.end() : curve.start()).d1) * (end.number ? -1.0 : 1.0);
        if (std::ranges::any_of(ways, [&](Vec other) { return near(out, -other, geo::kNear); })) return true;
        ways.push_back(out);
      }
    return false;
  }
  // The point at which a moved element, and all that is moved with it and hangs together with it, meets those that
  // stay.
  struct Touch {
    std::optional<Vec> at;
    bool isElsewhere = false;  // it meets them at another point, too
    void add(Vec point) {
      isElsewhere |= at && !near(level(*at), level(point), geo::kNear);
      at = point;
    }
  };
  const Touch& touchOf(const Element& e, const geo::Trf& way) {
    if (const auto known = touching_.find(e.id()); known != touching_.end()) return touches_[known->second];
    const std::size_t number = touches_.size();
    Touch touch;
    std::vector<ElementId> all{e.id()};
    touching_.emplace(e.id(), number);
    const auto meet = [&](ElementId id, Vec point) {
      if (!goesWith(id, way)) touch.add(point);
      else if (touching_.emplace(id, number).second) all.push_back(id);
    };
    for (std::size_t i = 0; i < all.size(); ++i) {
      const Element& each = *document_.find(all[i]);
      for (const CurveEnd& end : endsBetween(each)) meet(end.elementId, pointOf(document_, end));
      for (const int end : {0, 1}) {
        if (!each.getCurve()) continue;
        const Joint joint = jointOf(each, end);
        const Vec point = pointOf(document_, {each.id(), end});
        for (const auto* ends : {&joint.ends, &joint.beside})
          for (const CurveEnd& other : *ends) meet(other.elementId, point);
        for (const auto* passing : {&joint.passing, &joint.passingBeside})
          for (const ElementId id : *passing) meet(id, point);
      }
    }
    touches_.push_back(touch);
    return touches_.back();
  }
  // Whether a whole house is moved that has touched another one at this corner, and nowhere else: both keep theirs.
  bool isWholeApart(const Element& e, const Joint& joint, const geo::Trf& way) {
    int going = 0, staying = 0;
    for (const auto* ends : {&joint.ends, &joint.beside})
      for (const CurveEnd& end : *ends) ++(goesWith(end.elementId, way) ? going : staying);
    return going > 0 && staying > 1 && !touchOf(e, way).isElsewhere;
  }
  // Whether the moved wall has only been added to a corner that others make without it, so that no room opens when it
  // leaves: it leads nowhere, as a garden wall at a house; or a wall that meets it there is moved, too, and leaves a
  // twin, as the party wall of a house that was copied.
  bool isOnlyAdded(const Element& e, int number, const Joint& joint, const geo::Trf& way) const {
    const auto stays = [&](const CurveEnd& end) { return !goesWith(end.elementId, way); };
    if (std::ranges::count_if(joint.ends, stays) < 2) return false;
    if (std::ranges::any_of(joint.ends, [&](const CurveEnd& end) {
          return !stays(end) && leavesTwin(*document_.find(end.elementId), way);
        }))
      return true;
    const Joint other = e.getJoint(1 - number);
    return other.ends.empty() && other.beside.empty() && other.passing.empty() && other.passingBeside.empty() &&
           e.getEndsBetween().empty();
  }
  // Whether two members of one group or row make the corner without the moved wall, which is in none of theirs: if they
  // followed, the corner would go elsewhere in all places of that group.
  bool isMadeByMembers(const Element& e, const Joint& joint, const geo::Trf& way) const {
    const std::vector<ElementId> around = wholesAround(e);
    std::set<ElementId> others;
    return std::ranges::any_of(joint.ends, [&](const CurveEnd& end) {
      const ElementId its = goesWith(end.elementId, way) ? ElementId() : wholeOf(end.elementId);
      return its != ElementId() && std::ranges::find(around, its) == around.end() && !others.insert(its).second;
    });
  }
  // Whether that element ends at the side of another one that stays, as a partition at the wall in which a shop front
  // is moved.
  bool endsAtSide(const CurveEnd& end, const geo::Trf& way) const {
    const Joint joint = document_.find(end.elementId)->getJoint(end.number);
    return std::ranges::any_of(joint.passing, [&](ElementId id) { return !goesWith(id, way); });
  }
  // All that have met in the corner go where it goes, and turn.
  void dragCorner(const geo::Trf& way, const Joint& joint) {
    if (isHeld(joint, way)) return;
    const auto drag = [&](const CurveEnd& end) {
      if (!goesWith(end.elementId, way) && isFree(end.elementId) && !isTaken(end))
        found.steps_.push_back({end, way.point(pointOf(document_, end))});
    };
    for (const CurveEnd& end : joint.ends) drag(end);
    for (const CurveEnd& end : joint.beside)
      if (!endsAtSide(end, way)) drag(end);
  }

  // Where arcs meet, or arcs and lines, and nobody is to turn: each stays on its circle or its line, and ends where it
  // comes to the other.
  void bend(const Element& e, const geo::Trf& way, int number, const Joint& joint) {
    const CurveEnd own{e.id(), number};
    const Vec corner = way.point(pointOf(document_, own));
    const bool isLine = lineOf(*e.getCurve());
    for (const CurveEnd& other : joint.ends) {
      const geo::Trf* its = wayOf_(other.elementId);
      const geo::Line* line = lineOf(curveOf(other.elementId));
      if (isLine && !line) {
        if (isFree(other.elementId)) found.bends_.push_back({other, own});
      } else if (!isLine && line && its) {  // a line that goes another way than the arc behind it
        const Vec there = its->point(pointOf(document_, other)), along = its->vector(line->direction);
        found.steps_.push_back({other, there + along * (dot(corner - there, along) / dot(along, along))});
      } else {
        if (mayChange_(e)) found.steps_.push_back({own, corner, other.elementId, true});
        if (isFree(other.elementId)) found.steps_.push_back({other, corner, e.id(), true});
      }
    }
    if (mayChange_(e))
      for (const ElementId other : joint.passing) found.steps_.push_back({own, corner, other, true});
  }

  bool endsOn(ElementId id, const geo::Curve& line) const {  // as a joist, which itself follows that
    return !isColumn(id) && std::ranges::any_of(std::array{0, 1}, [&](int end) {
      return line.closest(pointOf(document_, {id, end})).distance < geo::kShortCurve;
    });
  }
  // How the head of a post or a brace goes with its beam. It stays where it is as seen from above, unless a column
  // takes the other end along. What meets there stays together, and braces that lean against each other share the beam.
  Vec wayUnder(const geo::Curve& beam, const geo::Curve& then, const CurveEnd& end, const Joint& joint) const {
    const Vec at = beam.closest(pointOf(document_, end)).point, along = beam.to() - beam.from();
    const auto wayOfOther = [&](const CurveEnd& head) {
      const auto its = taken_.find({head.elementId, 1 - head.number});
      return its == taken_.end() ? Vec() : its->second;
    };
    Vec by = wayOfOther(end);
    bool leansBack = false, leansOn = false, stands = false;
    const auto add = [&](const CurveEnd& head) {
      const double lean = dot(seenAlong(along, outOf(head)), along);
      (std::abs(lean) < geo::kNear ? stands : lean < 0 ? leansBack : leansOn) = true;
      if (!near(wayOfOther(head), by, geo::kNear)) by = {};
    };
    add(end);
    for (const CurveEnd& head : joint.ends)
      if (isAbove(curveOf(head.elementId), beam)) add(head);
    return (leansBack && leansOn && !stands ? sharedOn(then, beam, at) : keptOn(then, beam, at, by)) - at;
  }

  // A wall or beam that ends at the side of a moved one grows or shrinks on its own line. It does not shrink where
  // another one stays at whose side it ends, too, as at the facade of the next storey. Then: the line of the moved one
  // by then; there: about where both are to meet.
  void askSide(const Element& e, const geo::Curve& then, const CurveEnd& end, Vec there) {
    const ElementId id = end.elementId;
    if (wayOf_(id) || !isFree(id) || isTaken(end)) return;
    const geo::Curve &own = curveOf(id), &side = *e.getCurve();
    const Vec from = pointOf(document_, end), other = pointOf(document_, {id, 1 - end.number});
    const bool isBeyond = corners_ == Corners::StayInLine;
    const auto met = crossingOn(own, side, from), meet = crossingOn(own, then, there);
    if (!lineOf(own) || !met || !meet) {
      found.steps_.push_back({end, there, e.id(), isBeyond});
      return;
    }
    const Joint joint = document_.find(id)->getJoint(end.number);
    const auto stays = [&](ElementId passing) { return passing != e.id() && !wayOf_(passing); };
    const bool isHeld = std::ranges::any_of(joint.passing, stays) || std::ranges::any_of(joint.passingBeside, stays);
    if (isAbove(own, side)) {
      const auto holds = [&](ElementId passing) { return stays(passing) && !endsOn(passing, side); };
      if (std::ranges::none_of(joint.passing, holds) && std::ranges::none_of(joint.passingBeside, holds))
        found.steps_.push_back({end, from + wayUnder(side, then, end, joint)});
      return;
    }
    if (isHeld && dot(*meet - *met, other - from) > 0) return;
    // A beam that lies on a wall keeps its height, as at a column.
    const Vec by = isOfItsKind(e, id) ? *meet - *met : level(*meet - *met);
    found.steps_.push_back({end, from + by, e.id(), isBeyond, true});
  }

  const ADocument& document_;
  const WayOf wayOf_;
  const Corners corners_;
  const MayChange mayChange_;
  std::map<std::pair<ElementId, int>, Vec> taken_;  // ends that go with a column, and how far
  std::map<ElementId, std::size_t> touching_;       // whose touch that is
  std::vector<Touch> touches_;
  std::map<ElementId, ElementId> twins_;  // members of groups and rows, and by which of their twins they were found
};

Following Following::of(const ADocument& document, const ChosenIds& moved, WayOf wayOf, Corners corners,
                        MayChange mayChange) {
  Search search(document, wayOf, corners, mayChange);
  for (const bool hasLine : {false, true}) {
    if (hasLine) search.askBeams();
    for (const ElementId id : moved) {
      const Element& e = *document.find(id);
      const CurvePtr curve = e.getCurve();
      if (hasLine != bool(curve) || (curve && !curve->isBound())) continue;
      if (curve) search.ask(e, *wayOf(id));
      else search.askColumn(e, *wayOf(id));
    }
  }
  return std::move(search.found);
}
Following Following::of(const ADocument& document, const Moves& moves, Corners corners, MayChange mayChange) {
  ChosenIds moved;
  for (const auto& [id, way] : moves) moved.insert(id);
  const auto wayOf = [&](ElementId id) {
    const auto its = moves.find(id);
    return its == moves.end() ? nullptr : &its->second;
  };
  return of(document, moved, wayOf, corners, mayChange);
}

// How an element has to go to be where it is wanted: sideways, or as a whole where it has no line. None: it stays on
// its line, or is turned.
static std::optional<geo::Trf> wayBetween(const Element& e, const Element& wanted) {
  const CurvePtr &line = e.getCurve(), &other = wanted.getCurve();
  Vec by;
  if (line && other) {
    const geo::Line *from = lineOf(*line), *to = lineOf(*other);
    if (!from || !to || geo::length(cross(from->direction, to->direction)) > geo::kNear) return {};
    by = to->origin - from->origin;
    by = by - from->direction * dot(by, from->direction);
  } else if (!line)
    for (const Field& f : e.getRuntimeClass().places)
      if (f.type == &fieldType<XYZ>() && f.traits.placed == Placed::Point)
        by = geo::toVec(*static_cast<const XYZ*>(f.of(wanted))) - geo::toVec(*static_cast<const XYZ*>(f.of(e)));
  by = level(by);  // what rises with its storey leaves its neighbours where they are
  return geo::length(by) > geo::kNear ? std::optional(geo::Trf::move(by)) : std::nullopt;
}
Following Following::of(const Element& e, const Element& wanted, std::array<bool, 2> follows, MayChange mayChange) {
  const std::optional<geo::Trf> way = wayBetween(e, wanted);
  const auto mayGo = [&](const Element& other) { return &other == &e || mayChange(other); };
  if (!way) {
    const auto nowhere = [](ElementId) { return nullptr; };
    Search search(e.document(), nowhere, Corners::StayInLine, mayGo);
    if (e.getCurve() && wanted.getCurve() && lineOf(*e.getCurve()) && lineOf(*wanted.getCurve()))
      search.askBeyond(e, *wanted.getCurve());
    return std::move(search.found);
  }
  Following found = of(e.document(), Moves{{e.id(), *way}}, Corners::StayInLine, mayGo);
  std::erase_if(found.steps_,
                [&](const Step& s) { return s.end.elementId == e.id() && !follows[std::size_t(s.end.number)]; });
  return found;
}

// Moves one end. False: it cannot go there.
bool Following::take(const ADocument& document, const Step& step) {
  const Element& e = *document.find(step.end.elementId);
  if (step.side == ElementId()) return moveEnd(e, step.end.number, step.to);
  const geo::Curve& side = *document.find(step.side)->getCurve();
  if (step.isLine) {
    const auto there = crossingOn(*e.getCurve(), side, step.to);
    const bool isThere = step.isBeyond || !there || side.closest(*there).distance < geo::kShortCurve;
    return !isThere || moveEnd(e, step.end.number, step.to);
  }
  const geo::Crossings met = intersect(e.getCurve()->unbound(), step.isBeyond ? side.unbound() : side);
  const auto nearest = std::ranges::min_element(met.points, {},
                                                [&](const geo::Crossing& c) { return distance(c.point, step.to); });
  return nearest == met.points.end() || slideEnd(e, step.end.number, nearest->point);
}

// Both ends of a short line may follow: the first one must not stop where the second still is.
void Following::carryOut(const ADocument& document) const {
  std::vector<const Step*> stopped;
  for (const Step& s : steps_)
    if (!take(document, s)) stopped.push_back(&s);
  for (const Step* s : stopped) take(document, *s);
  for (const auto& [bend, line] : bends_) moveEnd(*document.find(bend.elementId), bend.number, pointOf(document, line));
}

}  // namespace Vantrel::Engine
