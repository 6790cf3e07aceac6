/*
 * Keeps rows and rings of repeated elements: builds the copies, spaces them, and carries edits
 * from one position to the others. A position is a reach and a list of slots; way(reach), which
 * the derived classes supply, turns the reach into a transform, and frameAt puts it on the array's
 * own frame. The creators set their geometry first, then call fill, which records the originals at
 * reach 0 and lets changeNumMembers make the copies. Later, conform takes the changed ids,
 * respaces the row if the anchor moved, and evens out the positions through the shared definition.
 * seen_ runs parallel to positions and must be resized or shifted with them.
 */
#include "engine/arrays/BaseArray.h"
#include "engine/elements/ManyIds.h"
#include "engine/placement/Companions.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/repeats/Repeated.h"

namespace Vantrel::Engine {

using geo::toVec;

// A row of thousands is asked for one of them, not read.
const ManyIds ArrayPositions::manyIds{
    [](const void* positions, ElementId id) {
      return std::ranges::any_of(*static_cast<const ArrayPositions*>(positions),
                                 [&](const ArrayPosition& p) { return p.slots.names(id); });
    },
    [](void* positions, ElementId id) {
      for (ArrayPosition& p : *static_cast<ArrayPositions*>(positions)) p.slots.forget(id);
    },
    [](const void* positions, const void* before, ReadId f) {
      const auto &now = *static_cast<const ArrayPositions*>(positions),
                 &were = *static_cast<const ArrayPositions*>(before);
      // Stands in for a position that the earlier state did not have, so a row that grew from 3 to
      // 5 has positions 3 and 4 compared with nothing. Positions are paired by index, not by
      // reach.
      const Slots none;
      for (int i = 0; i < now.size(); ++i)
        Slots::manyIds.readNew(&now[i].slots, i < were.size() ? &were[i].slots : &none, f);
    }};

// Takes the half-open range from..to without checking it, so callers must keep both within
// positions. An empty range gives an empty list.
static std::vector<ElementId> membersOf(const ArrayPositions& positions, int from, int to) {
  std::vector<ElementId> all;
  for (int i = from; i < to; ++i)
    for (ElementId id : positions[i].slots.ids()) all.push_back(id);
  return all;
}
std::vector<ElementId> BaseArray::getMemberIds() const { return membersOf(positions, 0, positions.size()); }
std::vector<ElementId> BaseArray::getPickedIds(int from, int to) const {
  // Without a record of what was chosen, whole positions are given. Otherwise the picked slot
  // numbers, which were taken from the originals, are looked up in each position of the range, and
  // slots that are missing or emptied are passed over.
  if (picked.empty()) return membersOf(positions, from, to);
  std::vector<ElementId> ids;
  for (int i = from; i < to; ++i)
    for (const int slot : picked)
      if (const Slots& slots = positions[i].slots; slot < slots.size() && slots[slot].id != ElementId())
        ids.push_back(slots[slot].id);
  return ids;
}
bool BaseArray::outlives(FunctionRef<bool(ElementId)> goes) const {
  // One member that stays is enough to keep the array, so the search stops at the first one found.
  // An array whose slots are all empty does not outlive anything.
  for (int i = positions.size() - 1; i >= 0; --i)  // who deletes many begins with the first
    for (const Slot& s : positions[i].slots)
      if (s.id != ElementId() && !goes(s.id)) return true;
  return false;
}
bool BaseArray::isAnchor(ElementId member) const {
  const int anchor = getAnchor();
  // Position 0 cannot be the anchor. With Last and a single position getAnchor gives 0, and with
  // Second it may give 1 where there is no such position; both cases end in false.
  return anchor > 0 && anchor < positions.size() && positions[anchor].slots.names(member);
}

bool BaseArray::isElementArrayable(const ADocument& document, ElementId id) {
  // whyNotRepeated gives a reason as text, or null where there is nothing against it, hence the
  // negation.
  return document.find(id) && !ElementTransformUtils::whyNotRepeated(document, {id});
}

// Gives the reach of a position in a row of count. With Second the reach is the index itself. With
// Last the anchor has reach 1: for count 5 the reaches are 0, 0.25, 0.5, 0.75 and 1. On a full
// circle the division is by count, so 4 members stand at 0, 0.25, 0.5 and 0.75.
double BaseArray::reachOf(int position, int count) const {
  if (anchorMember == ArrayAnchorMember::Second) return position;
  return double(position) / (endsWhereItBegins() ? count : count - 1);  // the last one would stand on the first
}

// Its positions say what has been deleted in them.
void BaseArray::placeMembers() const {
  // Works on a copy, because fill still needs the old slots as the pattern of what is there and
  // what is gone while the new ones are being filled.
  ArrayPositions made = positions;
  for (int i = 0; i < made.size(); ++i) {
    made[i].slots.clear();
    definition->fill(document(), frameAt(made[i].reach), made[i].slots, positions[i].slots);
  }
  document().edit(*this)->positions = std::move(made);
}

// Finds the first position that names the member; its slot number is the same thing's number in
// the other positions, which is what getTwins relies on.
std::optional<Seat> BaseArray::findSeat(ElementId member) const {
  for (int i = 0; i < positions.size(); ++i)
    if (const int slot = positions[i].slots.numberOf(member); slot >= 0) return Seat{i, slot};
  return {};
}
ElementId BaseArray::findAt(Seat seat) const {
  // Both numbers are checked against the upper end alone, so they must not be negative. A seat
  // past the end gives the empty id, just like a slot whose element is gone.
  const Slots* slots = seat.position < positions.size() ? &positions[seat.position].slots : nullptr;
  return slots && seat.slot < slots->size() ? (*slots)[seat.slot].id : ElementId();
}

// The result has one entry for each position, in order, the member itself included. Where a twin
// is gone the entry is the empty id, so the index still tells the position. An id that is no
// member gives an empty list.
std::vector<ElementId> BaseArray::getTwins(ElementId member) const {
  std::vector<ElementId> twins;
  if (const auto seat = findSeat(member))
    for (int i = 0; i < positions.size(); ++i) twins.push_back(findAt({i, seat->slot}));
  return twins;
}

// A slot past the end is not gone, it has just not come yet. That lets lists of different length
// still compare as alike in isLike.
static bool isGone(const Slots& slots, int i) { return i < slots.size() && slots[i].id == ElementId(); }

bool BaseArray::isLike(const Element& state) const {
  const auto& other = static_cast<const BaseArray&>(state);
  const std::vector<ElementId> members = other.getMemberIds();
  // Decides how slots are compared: if none of the state's ids is an own member, the ids
  // themselves must match; otherwise it is enough that the same slots are empty on both sides,
  // apart from those the definition keeps for inner things.
  const bool named = std::ranges::none_of(members, isOwnMember);
  const auto isSame = [&](const ArrayPosition& a, const ArrayPosition& b) {
    if (std::abs(a.reach - b.reach) > geo::kEqual) return false;
    if (named) return a.slots == b.slots;
    for (int i = 0; i < std::max(a.slots.size(), b.slots.size()); ++i)
      if (isGone(a.slots, i) != isGone(b.slots, i) && !definition->isForInner(i)) return false;
    return true;
  };
  // The four-iterator form also compares the lengths, so a different number of positions is a
  // difference. Definitions are compared by identity first, and by content where that fails.
  return std::equal(positions.begin(), positions.end(), other.positions.begin(), other.positions.end(), isSame) &&
         (definition.isSameAs(other.definition) || *definition == *other.definition);
}

void BaseArray::becomeLike(const Element& state) const {
  const auto& other = static_cast<const BaseArray&>(state);
  const std::vector<ElementId> members = other.getMemberIds();
  const Edit<BaseArray> array = document().edit(*this);
  // Comes before the rest because the shrinking and filling below must go by the new definition.
  array->definition = other.definition;
  // Here the state's ids can be taken over as they stand, and nothing is removed or built.
  if (std::ranges::none_of(members, isOwnMember)) {
    array->positions = other.positions;
    return;
  }
  const int count = other.positions.size();
  // Gathers what must go: whole positions beyond the wanted count, then single slots that are
  // empty in the state. With 5 positions here and 3 wanted, positions 3 and 4 go entirely, and
  // positions 0 to 2 are looked through slot by slot.
  std::vector<ElementId> left = membersOf(positions, std::min(count, positions.size()), positions.size());
  for (int i = 0; i < std::min(count, positions.size()); ++i)
    for (int slot = 0; slot < positions[i].slots.size(); ++slot)
      if (isGone(other.positions[i].slots, slot)) left.push_back(positions[i].slots[slot].id);
  document().remove(left);
  ArrayPositions made;
  for (int i = 0; i < count; ++i) {  // who is there already follows
    const ArrayPosition& wanted = other.positions[i];
    Slots slots = i < positions.size() ? positions[i].slots : Slots();
    slots.shrink(slots.size() - definition->size());  // what has come here alone is news, then
    definition->fill(document(), frameAt(wanted.reach), slots, wanted.slots);
    made.appendOne({wanted.reach, std::move(slots)});
  }
  array->positions = std::move(made);
}

// What has gone from a member into one in another position, as a door that is moved along the row, belongs there.
void BaseArray::releaseMoved(ADocument& document, const std::vector<ElementId>& changed) const {
  // Emptying a slot is a write, so nothing is released where the document may not be modified. The
  // element itself is not removed; it merely stops being this position's member.
  if (!document.isModifiable()) return;
  for (int i = 0; i < positions.size(); ++i)
    for (int slot : definition->findMoved(document, getPlace(i), changed))
      document.edit(*this)->positions[i].slots.set(slot, {});
}

Definition::Place BaseArray::getPlace(int position) const {
  const ArrayPosition& p = positions[position];
  // Reads seen_ at the same index, so seen_ must already be as long as positions. conform sees to
  // that before it calls anything that comes here.
  return {p.slots, frameAt(p.reach), seen_[std::size_t(position)]};
}

// The row grows or shrinks with it, and the first member stays where it is.
void BaseArray::followAnchor(ADocument& document, const std::vector<ElementId>& changed) const {
  const int anchor = getAnchor();
  if (!document.isModifiable() || anchor < 1 ||
      std::ranges::none_of(changed, [&](ElementId id) { return isAnchor(id); }))
    return;
  // Asks the definition whether the changed members of a position have moved as a whole, with
  // findStep deciding which moves keep the members in their row.
  const auto stepAt = [&](int position) {
    return definition->findStep(document, getPlace(position), changed,
                                [&](geo::Vec from, geo::Vec to) { return findStep(from, to); });
  };
  const std::optional<geo::Trf> step = stepAt(anchor);
  // If the first position made a step too, the row was not stretched, and the spacing stays.
  if (!step || stepAt(0)) return;
  const Edit<BaseArray> array = document.edit(*this);
  // The inverse ways must be taken before spread, since way reads the very field that spread
  // changes. In a straight row with spacing 10 and the second member moved by 2, the spacing
  // becomes 12, and the member at reach 2 is carried from 20 to 24, that is by 4. The first stays
  // at reach 0, and the anchor already stands where it was moved to.
  std::vector<geo::Trf> before;
  for (const ArrayPosition& p : positions) before.push_back(*way(p.reach).inverse());
  array->spread(*step, positions[anchor].reach);
  for (int i = 1; i < positions.size(); ++i)
    if (i != anchor)
      ElementTransformUtils::carryElements(document, positions[i].slots.ids(),
                                           way(positions[i].reach) * before[std::size_t(i)], false);
}

bool BaseArray::knowsItsMembers() const {
  // A position with nothing seen, such as one just inserted by changeNumMembers, makes the answer
  // no.
  return int(seen_.size()) == positions.size() &&
         std::ranges::none_of(seen_, [](const Definition::Seen& seen) { return seen.slots.empty(); });
}

// What stands at one position is no news to the others.
std::vector<std::vector<ElementId>> BaseArray::byPosition(const std::vector<ElementId>& changed) const {
  // An id that has a seat goes to the list of its own position. One without a seat, such as an
  // element newly come, is offered to each position, since it may belong to whichever it stands
  // in.
  std::vector<std::vector<ElementId>> all(std::size_t(positions.size()));
  for (const ElementId id : changed) {
    const std::optional<Seat> seat = findSeat(id);
    for (int i = 0; i < positions.size(); ++i)
      if (!seat || seat->position == i) all[std::size_t(i)].push_back(id);
  }
  return all;
}

std::vector<Definition::Seen> BaseArray::getSeen() const {
  std::vector<Definition::Seen> all;
  all.reserve(seen_.size());
  for (const Definition::Seen& seen : seen_) all.push_back(seen.same());
  return all;
}

// The order matters. seen_ gets its length first, as getPlace reads it; then the anchor's move is
// turned into spacing, so that it is not spread to the others as an edit; then moved things leave
// their old slots. After that the positions are made alike, gaps are closed, and the state is
// settled.
void BaseArray::conform() const {
  ADocument& d = document();
  Repeated& repeated = d.overview<Repeated>();
  const std::vector<ElementId> changed = repeated.changedIn(id());
  seen_.resize(std::size_t(positions.size()));
  followAnchor(d, changed);
  releaseMoved(d, changed);
  Shared<Definition> all = definition;
  const auto makeAlike = [&] {
    // Sorted anew for each pass, because the pass before may have given seats to ids that had
    // none.
    const std::vector<std::vector<ElementId>> news = byPosition(changed);
    for (int i = 0; i < positions.size(); ++i) {
      Definition::Conformed now = Definition::conform(*this, all, getPlace(i), news[std::size_t(i)]);
      if (now.slots) d.edit(*this)->positions[i].slots = std::move(*now.slots);
      // Hands the definition on, so that what position 0 has learned reaches position 1 in the
      // same pass.
      all = now.definition;
    }
  };
  makeAlike();
  if (all->size() > definition->size()) makeAlike();  // what has come to the last position comes to those before it
  if (!all.isSameAs(definition)) d.edit(*this)->definition = all;
  closeGaps(d);
  repeated.settle(id());
  if (positions.empty() && d.isModifiable()) d.remove({id()});
}

// A position of which users have left nothing does not count. The first that is left is the original's.
void BaseArray::closeGaps(ADocument& document) const {
  // A position without slots counts as gone too, since the test holds for an empty list.
  const auto isGone = [](const ArrayPosition& p) {
    return std::ranges::all_of(p.slots, [](const Slot& s) { return s.id == ElementId(); });
  };
  if (!document.isModifiable() || std::none_of(positions.begin(), positions.end(), isGone)) return;
  const Edit<BaseArray> array = document.edit(*this);
  array->positions.removeIf(isGone);
  // With the first of reaches 0, 1 and 2 gone, 1 and 2 are left; first is 1, and they become 0 and
  // 1. No element moves.
  const double first = positions.empty() ? 0 : positions[0].reach;
  if (first == 0) return;
  const geo::Trf frame = getTrf();
  // The array's frame stays, so the definition takes up the way to the new first position: frame
  // times this transform equals the old frameAt(first).
  array->definition = definition->carried(document, *frame.inverse() * frameAt(first));
  for (ArrayPosition& p : array->positions) p.reach -= first;
}

// A last member that was given stays where it is, and others come and go before it.
void BaseArray::changeNumMembers(ADocument& document, int count, bool amidRegeneration) const {
  closeGaps(document);
  if (positions.empty()) throw InvalidOperationException("The array has no members left.");
  const Edit<BaseArray> array = document.edit(*this);
  // Asked before seen_ is resized, since cutting a longer list to length would make the counts
  // agree.
  if (knowsItsMembers()) document.overview<Repeated>().remember(*this, (*array).changedAt());
  seen_.resize(std::size_t(positions.size()));
  // With Last, the final position is kept out of the removing and inserting, unless it is the
  // original itself.
  const int after = anchorMember == ArrayAnchorMember::Last && positions.size() > 1 ? 1 : 0;
  while (positions.size() > count) {
    // From 5 down to 3 with Last, positions 3 and then 2 go, and 0, 1 and 4 are left. The swaps
    // bring the emptied position to the end, where shrink cuts it off, and the matching entry of
    // seen_ goes as well.
    const int gone = positions.size() - 1 - after;
    document.remove(membersOf(positions, gone, gone + 1));
    for (int i = gone; i < positions.size() - 1; ++i) std::swap(array->positions[i], array->positions[i + 1]);
    array->positions.shrink(1);
    seen_.erase(seen_.begin() + gone);
  }
  const int had = positions.size();
  // Growing from 3 to 5 with Last, the middle one goes from 0.5 to 0.25 and the last keeps reach
  // 1; the loop below then inserts 0.5 and 0.75 before it. The original at 0 is left out.
  for (int i = 1; i < had; ++i) {  // the others may have to move up
    const double reach = reachOf(i < had - after ? i : count - 1, count), more = reach - positions[i].reach;
    if (more != 0)
      ElementTransformUtils::carryElements(document, positions[i].slots.ids(), way(more), !amidRegeneration);
    array->positions[i].reach = reach;
  }
  while (positions.size() < count) {
    const int made = positions.size() - after;
    const double reach = reachOf(made, count);
    Slots slots = definition->place(document, frameAt(reach));
    array->positions.insertOne({reach, std::move(slots)}, made);
    seen_.insert(seen_.begin() + made, Definition::Seen());
  }
}

// The derived class must have set its translation or its axis and sweep before this, because
// changeNumMembers places copies by way.
void BaseArray::fill(ADocument& document, const Ids& ids, int count, ArrayAnchorMember anchor) {
  if (ids.empty()) throw ArgumentException("An array needs an element.", "ids");
  if (const char* why = ElementTransformUtils::whyNotRepeated(document, {ids.begin(), ids.end()}))
    throw ArgumentException(why, "ids");
  if (!isMember(anchor)) throw ArgumentOutOfRangeException("anchorMember", "");
  ChosenIds all = withParts(document, ChosenIds(ids));
  // Sorted before the slots are made, so that the numbers put into picked are those of the slots
  // for good.
  all.sort();
  const Slots originals(all);
  const Edit<BaseArray> array = document.edit(*this);
  array->anchorMember = anchor;
  for (int i = 0; i < originals.size(); ++i)
    if (ids.find(originals[i].id) != ids.end()) array->picked.appendOne(i);
  array->positions.appendOne({0, originals});
  array->definition = Definition::of(document, originals, getTrf());
  // Comes last: it needs a position to start from and a definition to place.
  changeNumMembers(document, count);
}

std::vector<ElementId> BaseArray::dissolve(ADocument& document) const {
  // Read before the array is removed, as its positions go with it.
  const std::vector<ElementId> copies = getCopiedMemberIds();
  document.remove({id()});
  return copies;
}

static void requireSize(bool valid) {
  if (!valid) throw ArgumentOutOfRangeException("count", "The array cannot have that many members.");
}

// --- in a row

geo::Trf Pattern::way(double reach) const { return geo::Trf::move(toVec(translation) * reach); }

std::optional<geo::Trf> Pattern::findStep(geo::Vec from, geo::Vec to) const { return geo::Trf::move(to - from); }
void Pattern::spread(const geo::Trf& step, double reach) {
  // The step was made at that reach, so it is scaled up to reach 1. A member at reach 0.75 of a
  // translation of 12 stands at 9; moved by 3 it adds 4, and 0.75 of 16 is 12, where it now
  // stands.
  translation = translation + geo::toXYZ(step.origin / reach);
  if (translation.IsZeroLength()) throw InvalidOperationException("The members would stand on each other.");
}

ElementId Pattern::create(ADocument& document, const Ids& ids, int count, const XYZ& translationToAnchorMember,
                          ArrayAnchorMember anchor) {
  requireSize(isValidArraySize(count));
  if (translationToAnchorMember.IsZeroLength())
    throw ArgumentException("The members would stand on each other.", "translationToAnchorMember");
  const auto array = document.add<Pattern>();
  array->translation = translationToAnchorMember;
  array->fill(document, ids, count, anchor);
  return array->id();
}

std::vector<ElementId> Pattern::arrayElementsWithoutAssociation(ADocument& document, const Ids& ids, int count,
                                                                const XYZ& translationToAnchorMember,
                                                                ArrayAnchorMember anchor) {
  // Builds a full array and drops it at once, which leaves the copies standing on their own.
  return document.at<Pattern>(create(document, ids, count, translationToAnchorMember, anchor)).dissolve(document);
}

// --- around an axis

void RadialArray::transform(const geo::Trf& by) {
  Parent::transform(by);
  // A mirror reverses the sense of a turn about the mirrored axis, so the angle changes sign to
  // keep the members where their images are.
  if (by.mirrors()) sweep = -sweep;
}
geo::Trf RadialArray::way(double reach) const { return geo::Trf::turn(toVec(center), toVec(direction), sweep * reach); }
static double angleBetween(const RadialArray& row, geo::Vec from, geo::Vec to) {
  // Both points are laid into the plane across the axis, so height along it does not count. The
  // result lies between minus pi and pi: from (1, 0) to (0, 1) the cross product is 1 and the dot
  // product 0, a quarter turn.
  const geo::Frame about = geo::Frame::onNormal(toVec(row.center), toVec(row.direction));
  const geo::Vec2 a = about.in(from), b = about.in(to);
  return std::atan2(cross(a, b), dot(a, b));
}
std::optional<geo::Trf> RadialArray::findStep(geo::Vec from, geo::Vec to) const {
  const geo::Trf turn = geo::Trf::turn(toVec(center), toVec(direction), angleBetween(*this, from, to));
  // A point that also moved outward or along the axis is not reached by turning, and then there is
  // no step.
  return near(turn.point(from), to) ? std::optional(turn) : std::nullopt;
}
void RadialArray::spread(const geo::Trf& step, double reach) {
  // A point off the axis is needed to measure the turn, since the center itself does not move. At
  // reach 0.75 a turn of 15 degrees adds 20 to the sweep.
  const geo::Vec aside = toVec(center) + geo::Frame::onNormal({}, toVec(direction)).x;
  sweep += angleBetween(*this, aside, step.point(aside)) / reach;
  if (std::abs(sweep) < geo::kParallel) throw InvalidOperationException("The members would stand on each other.");
}
// The remainder is near zero for a full turn and for multiples of it, and for a sweep of zero as
// well.
bool RadialArray::endsWhereItBegins() const { return std::abs(std::remainder(sweep, 2 * geo::kPi)) < geo::kParallel; }

ElementId RadialArray::create(ADocument& document, const Ids& ids, int count, const geo::Curve& axis, double angle,
                              ArrayAnchorMember anchor) {
  requireSize(isValidArraySize(count));
  if (!std::isfinite(angle)) throw ArgumentException("angle must be a finite number.", "angle");
  const geo::Line& line = std::get<geo::Line>(axis.shape());
  const auto array = document.add<RadialArray>();
  array->center = geo::toXYZ(line.origin);
  array->direction = geo::toXYZ(line.direction);
  array->sweep = angle;
  const bool last = anchor == ArrayAnchorMember::Last;
  // A full turn is allowed with Last, where reachOf divides by count. With Second it would set the
  // second member on the first.
  if (std::abs(angle) < geo::kParallel || (!last && array->endsWhereItBegins()))
    throw ArgumentException("The members would stand on each other.", "angle");
  array->fill(document, ids, count, anchor);
  return array->id();
}

std::vector<ElementId> RadialArray::arrayElementsWithoutAssociation(ADocument& document, const Ids& ids, int count,
                                                                    const geo::Curve& axis, double angle,
                                                                    ArrayAnchorMember anchor) {
  return document.at<RadialArray>(create(document, ids, count, axis, angle, anchor)).dissolve(document);
}

}  // namespace Vantrel::Engine
