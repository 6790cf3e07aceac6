#include "engine/placement/ElementTransformUtils.h"
#include "engine/document/ChosenIds.h"
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/elements/Joint.h"
#include "engine/placement/curveDriver.h"
#include "engine/placement/OnPaper.h"

namespace Vantrel::Engine {

using Ids = ElementTransformUtils::Ids;

static const Element& require(const ADocument& document, ElementId id) {
  if (const Element* e = document.find(id)) return *e;
  throw ArgumentException("The document has no element " + std::to_string(id.get_IntegerValue()) + ".", "");
}

static ChosenIds inOrder(const Ids& ids) {
  ChosenIds all(ids);
  all.sort();
  return all;
}

// With the members of groups and arrays, also of groups in groups.
static ChosenIds withMembers(const ADocument& document, ChosenIds ids) {
  for (std::size_t i = 0; i < ids.size(); ++i)
    if (const Element* whole = document.find(ids[i]))
      for (ElementId member : whole->getMemberIds()) ids.insert(member);
  return ids;
}

// What belongs to an element, as a door does to its wall: it is copied along, and goes where that one goes.
static ChosenIds withCarried(const ADocument& document, ChosenIds ids) {
  for (std::size_t i = 0; i < ids.size(); ++i)
    document.elements().eachUser(
        ids[i], &LinkRole::carried, [&](const Element& user) { return !ids.has(user.id()); },
        [&](const Element& user, const Field&) { ids.insert(user.id()); });
  return ids;
}

// Whether a view says there what an element is, by a link that not every element has.
static bool isTag(const Element& e, const Field& link) {
  const void* const own[]{&e.ownerViewId, &e.typeId, &e.levelId, &e.designOptionId};
  return !(e.ownerViewId == ElementId()) && !e.getCurve() && e.canBeMoved() && !OnPaper::find(e) &&
         (link.traits.link == Link::DiesWith || link.traits.link == Link::Uses) &&
         std::find(std::begin(own), std::end(own), link.of(e)) == std::end(own);
}

// A note goes along when all that it speaks of does: so a tag stays beside its door, and a dimension measures the same
// as before, also when they turn.
static ChosenIds withNotes(const ADocument& document, const ChosenIds& moved) {
  ChosenIds all = moved, asked;
  const auto isMoved = [&](const Element& user, const Field& spokenOf) {
    bool whole = !user.pinned;
    spokenOf.eachId(user, [&](ElementId id) { whole = whole && moved.has(id); });
    return whole;
  };
  for (ElementId id : moved)
    document.elements().eachUser(
        id, &LinkRole::renews, [&](const Element& user) { return !all.has(user.id()) && !asked.has(user.id()); },
        [&](const Element& user, const Field& link) {
          const bool isNote = link.traits.link == Link::Measures || isTag(user, link);
          if (isNote && asked.insert(user.id()) && isMoved(user, link)) all.insert(user.id());
        });
  return all;
}

static bool isCarried(const Element& e, const ChosenIds& moved) {
  if (e.hasOwnPlace()) return false;
  bool carried = false;
  for (const Field& f : e.getRuntimeClass().links)
    if (f.role().carried) f.eachId(e, [&](ElementId whole) { carried |= moved.has(whole); });
  return carried;
}

// Their parts and members come along: all of them together.
static const char* whyNotRepeated(const Element& e, const ChosenIds& all) {
  if (!e.canBeMoved()) return "The element has no place of its own and cannot be copied.";
  if (const OnPaper* shown = OnPaper::find(e)) return shown->whyNotCopied();
  const bool isAlone = e.getNeeded() == Needed::ByItsWhole && !isCarried(e, all);
  return isAlone ? "A part can only be copied together with its whole." : nullptr;
}
static const char* whyNotRepeated(const ADocument& document, const ChosenIds& ids, const ChosenIds& all) {
  for (ElementId id : ids)
    if (const char* why = whyNotRepeated(require(document, id), all)) return why;
  return nullptr;
}
const char* ElementTransformUtils::whyNotRepeated(const ADocument& document, const Ids& given) {
  const ChosenIds ids(given);
  return Engine::whyNotRepeated(document, ids, withCarried(document, withMembers(document, ids)));
}
bool ElementTransformUtils::canBeRepeated(const Element& e) { return e.canBeMoved() && !OnPaper::find(e); }

static void transformAll(ADocument& document, const ChosenIds& ids, const geo::Trf& by) {
  for (ElementId id : ids)
    if (const Element& e = *document.find(id); !isCarried(e, ids)) document.edit(e)->transform(by);
}

static geo::Vec pointOf(const ADocument& document, const CurveEnd& end) {
  const geo::Curve& curve = *document.find(end.elementId)->getCurve();
  return end.number ? curve.to() : curve.from();
}

// The end of an element that is joined to a moved one, and what it must follow to stay so.
struct Follower {
  CurveEnd end;
  geo::Vec to;
  ElementId along;      // the one that it meets somewhere between that one's ends; invalid: they end together
  bool beyond = false;  // or on the line beyond them
};
// Where all that it meets goes along, nothing has to follow: in a building that is moved, that holds for nearly all.
static bool leavesNobody(const Element& e, const ChosenIds& moved) {
  const OverviewOf overview = e.getOverview();
  if (!overview) return false;
  bool all = true;
  overview(e.document()).eachRenewedBy(e, [&](ElementId neighbour) { all = all && moved.has(neighbour); });
  return all;
}

static std::vector<Follower> followersOf(const ADocument& document, const ChosenIds& moved, const geo::Trf& by) {
  std::vector<Follower> followers;
  const auto add = [&](const CurveEnd& end, ElementId along) {
    const Element& follower = *document.find(end.elementId);
    if (moved.has(end.elementId) || follower.pinned) return;
    followers.push_back({end, by.point(pointOf(document, end)), along});
  };
  for (ElementId id : moved) {
    const Element& e = *document.find(id);
    if (!e.getCurve() || leavesNobody(e, moved)) continue;
    for (const int end : {0, 1})
      for (const CurveEnd& joined : e.getJoint(end).ends) add(joined, {});
    for (const CurveEnd& joined : e.getEndsBetween()) add(joined, id);
  }
  return followers;
}

// What ends with a moved element ends there again. What ends at its side grows or shrinks on its own line. False: it
// cannot go there.
static bool follow(const ADocument& document, const Follower& f) {
  const Element& follower = *document.find(f.end.elementId);
  if (f.along == ElementId()) return moveEnd(follower, f.end.number, f.to);
  const geo::Curve &own = *follower.getCurve(), &side = *document.find(f.along)->getCurve();
  const geo::Crossing* nearest = nullptr;
  const geo::Crossings crossings = intersect(own.unbound(), f.beyond ? side.unbound() : side);
  for (const geo::Crossing& c : crossings.points)
    if (!nearest || distance(c.point, f.to) < distance(nearest->point, f.to)) nearest = &c;
  return !nearest || moveEnd(follower, f.end.number, nearest->point);
}
// Both ends of a short line may follow: the first one must not stop where the second still is.
static void followAll(const ADocument& document, const std::vector<Follower>& followers) {
  std::vector<const Follower*> stopped;
  for (const Follower& f : followers)
    if (!follow(document, f)) stopped.push_back(&f);
  for (const Follower* f : stopped) follow(document, *f);
}

void ElementTransformUtils::transformElements(ADocument& document, const Ids& given, const geo::Trf& by) {
  document.requireTransaction();
  ChosenIds ids = inOrder(given);
  const bool onlyMoves = by.isNear(geo::Trf::move(by.origin));
  for (ElementId id : ids) {
    const Element& e = require(document, id);
    if (!e.canBeMoved()) throw InvalidOperationException("The element has no place of its own and cannot be moved.");
    if (e.pinned) throw InvalidOperationException("The element is pinned and cannot be moved.");
    if (const OnPaper* shown = onlyMoves ? nullptr : OnPaper::find(e))
      throw InvalidOperationException(shown->whyNotTurned());
  }
  if (document.regenerate() != Err::None) throw InvalidOperationException("Regeneration failed.");
  ChosenIds all = withCarried(document, withMembers(document, std::move(ids)));
  all.sort();
  std::vector<Follower> followers;
  if (!by.mirrors()) followers = followersOf(document, all, by);
  transformAll(document, withNotes(document, all), by);
  followAll(document, followers);
}

static const geo::Line* lineOf(const ADocument& document, const CurveEnd& end) {
  return std::get_if<geo::Line>(&document.find(end.elementId)->getCurve()->shape());
}

// The tags of what goes elsewhere, and of all that it carries.
static Moves tagsOf(const ADocument& document, const Moves& moves) {
  Moves tags;
  for (const auto& [moved, way] : moves)
    for (const ElementId id : withCarried(document, ChosenIds(Ids{moved})))
      document.elements().eachUser(
          id, &LinkRole::renews, [&](const Element& user) { return !user.pinned && !moves.contains(user.id()); },
          [&, &way = way](const Element& user, const Field& link) {
            if (isTag(user, link)) tags.emplace(user.id(), way);
          });
  return tags;
}

void moveEach(ADocument& document, const Moves& moves) {
  const auto isFree = [&](ElementId id) { return !document.find(id)->pinned; };
  std::vector<Follower> followers;                   // whoever ends at another, also in a corner
  std::vector<std::pair<CurveEnd, CurveEnd>> bends;  // which end where a line does when that is settled
  for (const auto& [id, way] : moves) {
    const Element& e = *document.find(id);
    if (!e.getCurve()) continue;
    for (const int number : {0, 1}) {
      const CurveEnd end{id, number};
      const geo::Vec corner = way.point(pointOf(document, end));
      const Joint joint = e.getJoint(number);
      for (const CurveEnd& other : joint.ends) {
        if (lineOf(document, end) && !lineOf(document, other)) {
          if (isFree(other.elementId)) bends.push_back({other, end});
          continue;
        }
        followers.push_back({end, corner, other.elementId, true});
        if (isFree(other.elementId)) followers.push_back({other, corner, id, true});
      }
      for (ElementId other : joint.passing) followers.push_back({end, corner, other, true});
    }
    for (const CurveEnd& joined : e.getEndsBetween())
      if (isFree(joined.elementId)) followers.push_back({joined, way.point(pointOf(document, joined)), id, true});
  }
  const Moves tags = tagsOf(document, moves);
  for (const Moves* all : {&moves, &tags})
    for (const auto& [id, way] : *all) document.edit(*document.find(id))->transform(way);
  followAll(document, followers);
  for (const auto& [bend, line] : bends) moveEnd(*document.find(bend.elementId), bend.number, pointOf(document, line));
}

std::vector<ElementId> ElementTransformUtils::withParts(const ADocument& document, const Ids& ids) {
  return withCarried(document, ChosenIds(ids));
}

std::vector<ElementId> ElementTransformUtils::copyElements(ADocument& document, const Ids& given, const geo::Trf& by) {
  document.requireTransaction();
  const ChosenIds ids = inOrder(given), all = withCarried(document, withMembers(document, ids));
  if (const char* why = Engine::whyNotRepeated(document, ids, all)) throw InvalidOperationException(why);
  const std::vector<ElementId> copies = document.copy(all);
  for (ElementId id : copies) {
    makeNameUnique(*document.find(id));
    makeNumberUnique(*document.find(id));
  }
  transformAll(document, ChosenIds(copies), by);
  return copies;
}

static geo::Trf moveBy(const XYZ& translation) { return geo::Trf::move(geo::toVec(translation)); }

void ElementTransformUtils::moveElements(ADocument& document, const Ids& ids, const XYZ& translation) {
  transformElements(document, ids, moveBy(translation));
}
std::vector<ElementId> ElementTransformUtils::copyElements(ADocument& document, const Ids& ids,
                                                           const XYZ& translation) {
  return copyElements(document, ids, moveBy(translation));
}
void ElementTransformUtils::rotateElements(ADocument& document, const Ids& ids, const geo::Curve& axis, double angle) {
  if (!std::isfinite(angle)) throw ArgumentException("angle must be a finite number.", "angle");
  const geo::Line& line = std::get<geo::Line>(axis.shape());
  transformElements(document, ids, geo::Trf::turn(line.origin, line.direction, angle));
}
void ElementTransformUtils::mirrorElements(ADocument& document, const Ids& ids, const geo::Frame& plane) {
  transformElements(document, ids, geo::Trf::mirror(plane));
}

bool ElementTransformUtils::canMirrorElements(const ADocument& document, const Ids& ids) {
  return std::all_of(ids.begin(), ids.end(), [&](ElementId id) {
    const Element* e = document.find(id);
    return e && e->canBeMoved() && !e->pinned && !OnPaper::find(*e);
  });
}

}  // namespace Vantrel::Engine
