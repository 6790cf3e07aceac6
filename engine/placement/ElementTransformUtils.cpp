/*
 * Moves, turns, mirrors and copies chosen elements together with what hangs on them. The chosen
 * set is first widened by members, companions, notes, drawings and wholes, then the picked
 * elements are asked whether they may go, and one transformation is applied to the whole set. What
 * neighbours have to do is worked out by Following while the old geometry still stands, and is
 * carried out after the transformation. Copying takes a path of its own: it duplicates first, then
 * transforms the copies and joins them among themselves. Both transformElements and copyElements
 * demand a transaction, and the former regenerates the document before it reads joints.
 */
#include "engine/placement/ElementTransformUtils.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/geometry/name.h"
#include "engine/placement/AtEdge.h"
#include "engine/placement/Branching.h"
#include "engine/placement/Companions.h"
#include "engine/placement/Following.h"
#include "engine/placement/OnFaces.h"
#include "engine/placement/OnPaper.h"
#include "engine/placement/OnPlane.h"
#include "engine/placement/OnStorey.h"
#include "engine/placement/Oriented.h"
#include "engine/placement/upstairs.h"
#include "engine/placement/Viewpoint.h"
#include "runtime/inSentences.h"

namespace Vantrel::Engine {

using Ids = ElementTransformUtils::Ids;

// Turns an unknown id into an ArgumentException. Code that runs after this check may dereference
// document.find for the same ids.
static const Element& require(const ADocument& document, ElementId id) {
  if (const Element* e = document.find(id)) return *e;
  throw ArgumentException("The document has no element " + std::to_string(id.get_IntegerValue()) + ".", "");
}

static ChosenIds inOrder(const Ids& ids) {
  ChosenIds all(ids);
  all.sort();
  return all;
}

// All that a note speaks of: a tag of its door, a dimension of what it measures, a wire of what it leads to.
static ChosenIds spokenOfBy(const Element& note) {
  ChosenIds all;
  for (const geo::Reference& noted : note.getNoted())
    if (!noted.path.empty()) all.insert(noted.path[0]);
  for (const Field& link : note.getRuntimeClass().links)
    if (link.traits.link == Link::Measures) link.eachId(note, [&](ElementId id) { all.insert(id); });
  return all;
}

// A note goes along when all that it speaks of does: so a tag stays beside its door, and a dimension measures the same
// as before, also when they turn.
static ChosenIds withNotes(const ADocument& document, const ChosenIds& moved) {
  // The result grows while the loop runs over the unchanged input. A note is judged by the input
  // alone, so one that speaks of another note does not go merely because that other note has just
  // been added.
  ChosenIds all = moved, asked;
  for (ElementId id : moved)
    document.elements().eachUser(
        id, &LinkRole::renews,
        [&](const Element& user) { return !user.pinned && !all.has(user.id()) && !asked.has(user.id()); },
        [&](const Element& user, const Field&) {
          // A dimension between two moved walls is reached from both of them; asked lets it be
          // judged once. A user that speaks of nothing is left out here, since all_of would be
          // true for an empty set.
          const ChosenIds noted = asked.insert(user.id()) ? spokenOfBy(user) : ChosenIds();
          if (noted.size() > 0 && std::ranges::all_of(noted, [&](ElementId i) { return moved.has(i); }))
            all.insert(user.id());
        });
  return all;
}

static auto among(const ChosenIds& all) {
  return [&all](ElementId id) { return all.has(id); };
}

// What is drawn in a view, as a text, and speaks of nothing that stays behind. Between levels it is as far everywhere,
// and a level is as high.
static ChosenIds drawnIn(const Element& view, const geo::Trf& by, FunctionRef<bool(ElementId)> goes) {
  const ADocument& document = view.document();
  // The transformation must map the plane onto itself: its normal keeps its direction and its
  // origin stays in the plane. For a level at height 10, a move by (5, 0, 0) gives a height
  // difference of 0 and passes, while (0, 0, 3) gives 3 and does not.
  const auto isSameThere = [&](const geo::Frame& plane) {
    return near(by.vector(plane.z()), plane.z()) && std::abs(plane.height(by.point(plane.origin))) < geo::kNear;
  };
  ChosenIds drawn;
  for (const Element* e : document.users<&Element::ownerViewId>(view.id())) {
    const ChosenIds noted = spokenOfBy(*e);
    // A reference holds a drawing back only if its element exists, stays, and belongs to the model
    // or to another view. Even then the drawing may go if that element has a plane which looks the
    // same from the new place.
    const auto isThereToo = [&](ElementId id) {
      const Element* other = document.find(id);
      if (!other || goes(id) || other->ownerViewId == view.id()) return true;
      const std::optional<geo::Frame> plane = other->getPlane();
      return plane && isSameThere(*plane);
    };
    if (e->canBeMoved() && std::ranges::all_of(noted, isThereToo)) drawn.insert(e->id());
  }
  return withCompanions(document, withMembers(document, std::move(drawn)));
}

// It goes where the view and the model go. Where the view alone is moved, it stays over what it was drawn for; where it
// is turned, that would be seen from the side.
static ChosenIds withDrawings(const ADocument& document, const ChosenIds& moved, const geo::Trf& by) {
  // Compares with a pure move by the same origin, so that whatever remains is a turn or a
  // mirroring. The origin alone tells nothing: a turn about an axis away from zero has one, too.
  const bool turns = !by.isNear(geo::Trf::move(by.origin));
  std::vector<const Element*> views;
  bool areAlone = true;  // then no view need look at all that it shows
  for (ElementId id : moved) {
    const Element& e = *document.find(id);
    // A single element that belongs to no view, and so to the model, makes areAlone false. Other
    // drawings that are moved along do not.
    if (Viewpoint::find(e)) views.push_back(&e);
    else areAlone = areAlone && !(e.ownerViewId == ElementId());
  }
  ChosenIds all = moved;
  for (const Element* view : views)
    if (turns || (!areAlone && Viewpoint::find(*view)->isAccompanied(among(moved))))
      for (ElementId drawn : drawnIn(*view, by, among(moved))) all.insert(drawn);
  return all;
}

// --- who may go

// Why one of those that were picked cannot be copied; null: it can. What goes along with others needs no place of its
// own.
static const char* whyNotRepeated(const Element& e, const ChosenIds& all) {
  // What is shown on paper answers for itself before anything else is asked, even when it would be
  // carried by others.
  if (const OnPaper* shown = OnPaper::find(e)) return shown->whyNotCopied();
  if (isCarried(e, among(all))) return nullptr;
  if (!e.canBeMoved()) return "The element has no place of its own and cannot be copied.";
  if (e.getNeeded() == Needed::Always) return "The document always has this element, and there can be no other.";
  return e.getNeeded() == Needed::ByItsWhole ? "A part can only be copied together with its whole." : nullptr;
}
// Only the picked ids are asked, but against the widened set: a part that is picked together with
// what carries it is not refused for lacking a place of its own.
static const char* whyNotRepeated(const ADocument& document, const ChosenIds& ids, const ChosenIds& all) {
  for (ElementId id : ids)
    if (const char* why = whyNotRepeated(require(document, id), all)) return why;
  return nullptr;
}
const char* ElementTransformUtils::whyNotRepeated(const ADocument& document, const Ids& given) {
  const ChosenIds ids(given);
  return Engine::whyNotRepeated(document, ids, withCompanions(document, withMembers(document, ids)));
}
// Does not refuse a part that needs its whole, unlike whyNotRepeated, because it can still be
// repeated along with that whole.
bool ElementTransformUtils::canBeRepeated(const Element& e) {
  return e.canBeMoved() && !OnPaper::find(e) && e.getNeeded() != Needed::Always;
}

// The same of going elsewhere. What is moved with its wall or its group need not be loose, either.
static const char* whyNotMoved(const ADocument& document, const ChosenIds& ids, const ChosenIds& all, bool onlyMoves) {
  // Members of what was picked, at any depth, are excused from the checks for a place, a whole and
  // a pin. So a pinned wall may go when its group is picked, too, but not when it is picked by
  // itself. The call of require also makes sure that the second loop finds each id.
  ChosenIds members;
  for (ElementId id : ids)
    for (ElementId member : require(document, id).getMemberIds()) members.insert(member);
  members = withMembers(document, std::move(members));
  for (ElementId id : ids) {
    const Element& e = *document.find(id);
    const bool goesAlong = members.has(id) || isCarried(e, among(all));
    if (!goesAlong && !e.canBeMoved()) return "The element has no place of its own and cannot be moved.";
    if (!goesAlong && e.getNeeded() == Needed::ByItsWhole) return "A part can only be moved together with its whole.";
    if (!goesAlong && e.pinned) return "The element is pinned and cannot be moved.";
    if (const OnPaper* shown = onlyMoves ? nullptr : OnPaper::find(e)) return shown->whyNotTurned();
  }
  return nullptr;
}

// Applies the transformation to a set that must already be complete: nothing is added here, and
// membership in ids decides who counts as staying.
static void transformAll(ADocument& document, const ChosenIds& ids, const geo::Trf& by) {
  const bool turns = !by.isNear(geo::Trf::move(by.origin));
  for (ElementId id : ids) {
    const Element& e = *document.find(id);
    if (ids.has(e.ownerViewId)) OnPlane::goAlong(document, e, ids, by);
    // Only what no other element of the set takes along is transformed itself; otherwise a move by
    // 3 could reach it twice and become 6. What is taken along has at most its own orientation
    // turned.
    if (!isTakenAlong(e, among(ids))) {
      Element& moved = *document.edit(e);
      moved.transform(by);
      if (AtEdge::is(e) && !ids.has(AtEdge::find(e)->getNeighbour())) BesideOthers::of(moved).leaveNeighbour();
    } else if (turns && Oriented::is(e)) Oriented::turn(*document.edit(e), by);
  }
  // Storeys matter only if upright stays upright and the height changes. A move by (0, 0, 3) goes
  // on with 3; a turn about a vertical axis through zero has no rise, and a mirroring in a level
  // plane turns z to -1, so both end here.
  if (!geo::near(by.z, {0, 0, 1}) || by.origin.z == 0) return;
  keepHeights(document, ids, by.origin.z);
  // An element whose level goes along needs no new height above it. One whose level stays has to
  // be told of the rise.
  for (const ElementId id : ids)
    if (const Element& e = *document.find(id); OnStorey::is(e) && !ids.has(e.levelId))
      OnStorey::rise(*document.edit(e), by.origin.z);
}

// All that goes when these do.
static ChosenIds allWith(const ADocument& document, const ChosenIds& ids, const geo::Trf& by) {
  // Members and companions come before notes, because withNotes lets a note go only if everything
  // it speaks of is in the set it was given.
  const ChosenIds moved = withNotes(document, withCompanions(document, withMembers(document, ids)));
  ChosenIds all = withWholes(document, withDrawings(document, moved, by));
  all.sort();
  return all;
}
static void carry(ADocument& document, const ChosenIds& all, const geo::Trf& by, bool neighboursFollow) {
  Following following;
  // Has to come before transformAll: Following reads joints and end points where they are now. The
  // question answers for exactly the ids in all, as Following::of dereferences the way of each
  // moved element, and it hands out one shared address, which lets Following recognise companions
  // without comparing matrices. After a mirroring no neighbour follows.
  if (neighboursFollow && !by.mirrors())
    following = Following::of(
        document, all, [&](ElementId id) { return all.has(id) ? &by : nullptr; }, Following::Corners::GoAlong);
  if (by.mirrors()) OnFaces::tellOfMirror(document, all, by);
  transformAll(document, all, by);
  following.carryOut(document);
}

// Joints and curves are read to plan the move, so changes still pending in the transaction must be
// worked in first. A failure stops the move before anything is transformed.
static void requireCurrent(ADocument& document) {
  if (const Err err = document.regenerate(); err != Err::None)
    throw InvalidOperationException(
        inSentences("Regeneration failed.", FailuresAccessor::describeUnfinished(document, err)));
}
void ElementTransformUtils::transformElements(ADocument& document, const Ids& given, const geo::Trf& by) {
  document.requireTransaction();
  const ChosenIds ids = inOrder(given);
  // Unknown ids are reported before the regeneration, which can be costly and can itself fail.
  for (ElementId id : ids) require(document, id);
  requireCurrent(document);
  const ChosenIds all = allWith(document, ids, by);
  if (const char* why = whyNotMoved(document, ids, all, by.isNear(geo::Trf::move(by.origin))))
    throw InvalidOperationException(why);
  carry(document, all, by, true);
}
void ElementTransformUtils::carryElements(ADocument& document, const Ids& ids, const geo::Trf& by,
                                          bool neighboursFollow) {
  // Without followers no joints are needed, and no regeneration is started; that is what allows a
  // call from within one. Pins and places are not checked on this path.
  if (neighboursFollow) requireCurrent(document);
  carry(document, allWith(document, inOrder(ids), by), by, neighboursFollow);
}

void ElementTransformUtils::carryDrawings(const Element& view, const geo::Trf& by) {
  // Nothing is said to go along, so a text that speaks of a model element is carried only if that
  // element's plane is mapped onto itself.
  carry(view.document(), drawnIn(view, by, [](ElementId) { return false; }), by, false);
}

// What goes elsewhere with what it carries, as a form with its sketch, and with the tags of both.
static Moves withAllCarried(const ADocument& document, const Moves& moves) {
  Moves all = moves;
  for (const auto& [moved, way] : moves) {
    const ChosenIds carried = withCompanions(document, ChosenIds(Ids{moved}));
    for (const ElementId id : carried) {
      // emplace keeps an entry that is there already: a companion with a way of its own in moves
      // keeps that one, and does not take its carrier's.
      if (!isTakenAlong(*document.find(id), among(carried))) all.emplace(id, way);
      document.elements().eachUser(
          id, &LinkRole::renews, [&](const Element& user) { return !user.pinned && !moves.contains(user.id()); },
          [&, &way = way](const Element& user, const Field& link) {
            // Tags take the way of what they speak of, while dimensions are left out, since what
            // they measure may go different ways.
            if (link.traits.link != Link::Measures && spokenOfBy(user).has(id)) all.emplace(user.id(), way);
          });
    }
  }
  return all;
}

void moveEach(ADocument& document, const Moves& moves) {
  // Planned from the old curves, before the loop changes them. StayInLine makes neighbours keep
  // their directions, where carry lets corners go along and turn.
  const Following following = Following::of(document, moves, Following::Corners::StayInLine);
  for (const auto& [id, way] : withAllCarried(document, moves)) document.edit(*document.find(id))->transform(way);
  following.carryOut(document);
}

// They are made by age: so of two that cross, the elder is the elder among the copies, too.
std::vector<ElementId> ElementTransformUtils::copyElements(ADocument& document, const Ids& given, const geo::Trf& by) {
  document.requireTransaction();
  const ChosenIds ids = inOrder(given), all = withCompanions(document, withMembers(document, ids));
  if (const char* why = Engine::whyNotRepeated(document, ids, all)) throw InvalidOperationException(why);
  const ChosenIds byAge = inOrder(all);
  const std::vector<ElementId> originals(byAge.begin(), byAge.end());
  // Zero where the transformation tilts the vertical, since no single height then tells how far
  // the copies have risen.
  const double rise = geo::near(by.z, {0, 0, 1}) ? by.origin.z : 0;
  prepareToRise(document, originals, rise);
  const std::vector<ElementId> made = document.copy(originals);
  for (ElementId id : made) {
    // Each copy starts out with the name and number of its original, so both are made unique one
    // copy after the other.
    makeNameUnique(*document.find(id));
    makeNumberUnique(*document.find(id));
  }
  transformAll(document, ChosenIds(made), by);
  belongUpstairs(document, originals, made, rise);
  // Neighbours are sought among the copies only, so that a copy does not attach itself to an
  // element beside the original.
  const ChosenIds here(made);
  for (const ElementId id : made)
    if (const Element& e = *document.find(id); BesideOthers::is(e))
      BesideOthers::of(*document.edit(e)).findNeighbours(among(here));
  const bool isInPlace = by.isNear({}, geo::kNear);  // and free, to be moved to where it belongs
  for (std::size_t i = 0; i < made.size() && !isInPlace; ++i)
    Branching::branchAgain(*document.find(originals[i]), *document.find(made[i]), among(all));
  // The copies were made by age, but are returned in the order of all. For given ids 7 and 3 with
  // a companion 5, all is 3, 7, 5 and originals is 3, 5, 7; if the copies are 11, 12, 13, the
  // result is 11, 13, 12.
  kvx::map<ElementId, ElementId> copyOf;
  for (std::size_t i = 0; i < made.size(); ++i) copyOf[byAge[i]] = made[i];
  std::vector<ElementId> copies;
  for (ElementId id : all) copies.push_back(copyOf[id]);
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
// The angle is in radians. The axis must be a line, as std::get throws for any other shape; only
// its origin and direction count, not its ends.
void ElementTransformUtils::rotateElements(ADocument& document, const Ids& ids, const geo::Curve& axis, double angle) {
  if (!std::isfinite(angle)) throw ArgumentException("angle must be a finite number.", "angle");
  const geo::Line& line = std::get<geo::Line>(axis.shape());
  transformElements(document, ids, geo::Trf::turn(line.origin, line.direction, angle));
}
void ElementTransformUtils::mirrorElements(ADocument& document, const Ids& ids, const geo::Frame& plane) {
  transformElements(document, ids, geo::Trf::mirror(plane));
}

bool ElementTransformUtils::canMirrorElements(const ADocument& document, const Ids& given) {
  const ChosenIds ids(given);
  // Asked first because whyNotMoved throws for an unknown id, while this question is to answer
  // false. For no ids at all the answer is true.
  if (!std::ranges::all_of(ids, [&](ElementId id) { return document.find(id); })) return false;
  return !whyNotMoved(document, ids, withCompanions(document, withMembers(document, ids)), false);
}

}  // namespace Vantrel::Engine
