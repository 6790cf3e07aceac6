#include "engine/arrays/BaseArray.h"
#include "engine/placement/Companions.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/repeats/Repeated.h"

namespace Vantrel::Engine {

using geo::toVec;

static std::vector<ElementId> membersOf(const Arr<ArrayPosition>& positions, int from, int to) {
  std::vector<ElementId> all;
  for (int i = from; i < to; ++i)
    for (ElementId id : positions[i].slots.ids()) all.push_back(id);
  return all;
}
std::vector<ElementId> BaseArray::getOriginalMemberIds() const { return membersOf(positions, 0, 1); }
std::vector<ElementId> BaseArray::getMemberIds() const { return membersOf(positions, 0, positions.size()); }
std::vector<ElementId> BaseArray::getCopiedMemberIds() const { return membersOf(positions, 1, positions.size()); }

bool BaseArray::isElementArrayable(const ADocument& document, ElementId id) {
  return document.find(id) && !ElementTransformUtils::whyNotRepeated(document, {id});
}

double BaseArray::reachOf(int position, int count) const {
  if (anchorMember == ArrayAnchorMember::Second) return position;
  return double(position) / (endsWhereItBegins() ? count : count - 1);  // the last one would stand on the first
}

// Its positions say what has been deleted in them; in files from before, they don't.
void BaseArray::placeMembers() const {
  const bool tells = !getMemberIds().empty();
  Arr<ArrayPosition> made = positions;
  for (int i = 0; i < made.size(); ++i) {
    made[i].slots.clear();
    definition->fill(document(), frameAt(made[i].reach), made[i].slots, tells ? positions[i].slots : Slots());
  }
  document().edit(*this)->positions = std::move(made);
}

static bool isGone(const Slots& slots, int i) { return i < slots.size() && slots[i].id == ElementId(); }

bool BaseArray::isLike(const Element& state) const {
  const auto& other = static_cast<const BaseArray&>(state);
  const std::vector<ElementId> members = other.getMemberIds();
  const bool named = !members.empty() && std::ranges::none_of(members, isOwnMember);
  const auto isSame = [&](const ArrayPosition& a, const ArrayPosition& b) {
    if (std::abs(a.reach - b.reach) > geo::kEqual) return false;
    if (members.empty()) return true;  // in files from before
    if (named) return a.slots == b.slots;
    for (int i = 0; i < std::max(a.slots.size(), b.slots.size()); ++i)
      if (isGone(a.slots, i) != isGone(b.slots, i)) return false;
    return true;
  };
  return std::equal(positions.begin(), positions.end(), other.positions.begin(), other.positions.end(), isSame) &&
         (definition.isSameAs(other.definition) || *definition == *other.definition);
}

void BaseArray::becomeLike(const Element& state) const {
  const auto& other = static_cast<const BaseArray&>(state);
  const std::vector<ElementId> members = other.getMemberIds();
  const Edit<BaseArray> array = document().edit(*this);
  array->definition = other.definition;
  if (!members.empty() && std::ranges::none_of(members, isOwnMember)) {
    array->positions = other.positions;
    return;
  }
  const int count = other.positions.size();
  std::vector<ElementId> left = membersOf(positions, std::min(count, positions.size()), positions.size());
  for (int i = 0; i < std::min(count, positions.size()); ++i)
    for (int slot = 0; slot < positions[i].slots.size(); ++slot)
      if (!members.empty() && isGone(other.positions[i].slots, slot)) left.push_back(positions[i].slots[slot].id);
  document().remove(left);
  Arr<ArrayPosition> made;
  for (int i = 0; i < count; ++i) {  // who is there already follows
    const ArrayPosition& wanted = other.positions[i];
    Slots slots = i < positions.size() ? positions[i].slots : Slots();
    slots.shrink(slots.size() - definition->size());  // what has come here alone is news, then
    definition->fill(document(), frameAt(wanted.reach), slots, members.empty() ? Slots() : wanted.slots);
    made.appendOne({wanted.reach, std::move(slots)});
  }
  array->positions = std::move(made);
}

// What has gone from a member into one in another position, as a door that is moved along the row, belongs there.
void BaseArray::releaseMoved(ADocument& document, const std::vector<ElementId>& changed) const {
  if (!document.isModifiable()) return;
  for (int i = 0; i < positions.size(); ++i)
    for (int slot : definition->findMoved(document, getPlace(i), changed))
      document.edit(*this)->positions[i].slots.set(slot, {});
}

Definition::Place BaseArray::getPlace(int position) const {
  const ArrayPosition& p = positions[position];
  return {p.slots, frameAt(p.reach), seen_[std::size_t(position)]};
}

void BaseArray::conform() const {
  ADocument& d = document();
  Repeated& repeated = d.overview<Repeated>();
  const std::vector<ElementId> changed = repeated.changedIn(id());
  seen_.resize(std::size_t(positions.size()));
  releaseMoved(d, changed);
  Shared<Definition> all = definition;
  for (int i = 0; i < positions.size(); ++i) {
    Definition::Conformed now = Definition::conform(*this, all, getPlace(i), changed);
    if (now.slots) d.edit(*this)->positions[i].slots = std::move(*now.slots);
    all = now.definition;
  }
  if (!all.isSameAs(definition)) d.edit(*this)->definition = all;
  closeGaps(d);
  repeated.settle(id());
}

// A position of which users have left nothing does not count. The first that is left is the original's.
void BaseArray::closeGaps(ADocument& document) const {
  const auto isGone = [](const ArrayPosition& p) {
    return std::ranges::all_of(p.slots, [](const Slot& s) { return s.id == ElementId(); });
  };
  if (!document.isModifiable() || std::none_of(positions.begin(), positions.end(), isGone)) return;
  const Edit<BaseArray> array = document.edit(*this);
  array->positions.removeIf(isGone);
  const double first = positions.empty() ? 0 : positions[0].reach;
  if (first == 0) return;
  const geo::Trf frame = getTrf();
  array->definition = definition->carried(document, *frame.inverse() * frameAt(first));
  for (ArrayPosition& p : array->positions) p.reach -= first;
}

void BaseArray::changeNumMembers(ADocument& document, int count, bool amidRegeneration) const {
  closeGaps(document);
  if (positions.empty()) throw InvalidOperationException("The array has no members left.");
  const Edit<BaseArray> array = document.edit(*this);
  for (; positions.size() > count; array->positions.shrink(1))
    document.remove(membersOf(positions, positions.size() - 1, positions.size()));
  for (int i = 1; i < positions.size(); ++i) {  // the others may have to move up
    const double reach = reachOf(i, count), more = reach - positions[i].reach;
    if (more != 0)
      ElementTransformUtils::carryElements(document, positions[i].slots.ids(), way(more), !amidRegeneration);
    array->positions[i].reach = reach;
  }
  while (positions.size() < count) {
    const double reach = reachOf(positions.size(), count);
    Slots made = definition->place(document, frameAt(reach));
    array->positions.appendOne({reach, std::move(made)});
  }
}

void BaseArray::fill(ADocument& document, const Ids& ids, int count, ArrayAnchorMember anchor) {
  if (ids.empty()) throw ArgumentException("An array needs an element.", "ids");
  if (const char* why = ElementTransformUtils::whyNotRepeated(document, {ids.begin(), ids.end()}))
    throw ArgumentException(why, "ids");
  if (!isMember(anchor)) throw ArgumentOutOfRangeException("anchorMember", "");
  ChosenIds all = withParts(document, ChosenIds(ids));
  all.sort();
  const Slots originals(all);
  const Edit<BaseArray> array = document.edit(*this);
  array->anchorMember = anchor;
  array->positions.appendOne({0, originals});
  array->definition = Definition::of(document, originals, getTrf());
  changeNumMembers(document, count);
}

std::vector<ElementId> BaseArray::dissolve(ADocument& document) const {
  const std::vector<ElementId> copies = getCopiedMemberIds();
  document.remove({id()});
  return copies;
}

static void requireSize(bool valid) {
  if (!valid) throw ArgumentOutOfRangeException("count", "The array cannot have that many members.");
}

// --- in a row

geo::Trf Pattern::way(double reach) const { return geo::Trf::move(toVec(translation) * reach); }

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
  return document.at<Pattern>(create(document, ids, count, translationToAnchorMember, anchor)).dissolve(document);
}

// --- around an axis

void RadialArray::transform(const geo::Trf& by) {
  Parent::transform(by);
  if (by.mirrors()) sweep = -sweep;
}
geo::Trf RadialArray::way(double reach) const { return geo::Trf::turn(toVec(center), toVec(direction), sweep * reach); }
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
