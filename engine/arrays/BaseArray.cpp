#include "engine/arrays/BaseArray.h"
#include "engine/placement/ElementTransformUtils.h"

namespace Vantrel::Engine {

using geo::toVec;

static std::vector<ElementId> membersOf(const Arr<ArrayPosition>& positions, int from, int to) {
  std::vector<ElementId> all;
  for (int i = from; i < to; ++i) all.insert(all.end(), positions[i].memberIds.begin(), positions[i].memberIds.end());
  return all;
}
std::vector<ElementId> BaseArray::getOriginalMemberIds() const { return membersOf(positions, 0, 1); }
std::vector<ElementId> BaseArray::getCopiedMemberIds() const { return membersOf(positions, 1, positions.size()); }

bool BaseArray::isElementArrayable(const ADocument& document, ElementId id) {
  const Element* e = document.find(id);
  return e && e->canBeMoved();
}

double BaseArray::reachOf(int position, int count) const {
  if (anchorMember == ArrayAnchorMember::Second) return position;
  return double(position) / (endsWhereItBegins() ? count : count - 1);  // the last one would stand on the first
}

// A member that a user has deleted leaves no gap in the count. The first that is left counts as the original.
void BaseArray::regenerate(ADocument& document) const {
  const auto isGone = [](const ArrayPosition& p) { return p.memberIds.empty(); };
  if (std::none_of(positions.begin(), positions.end(), isGone)) return;
  const Edit<BaseArray> array = document.edit(*this);
  array->positions.removeIf(isGone);
  const double first = positions.empty() ? 0 : positions[0].reach;
  for (ArrayPosition& p : array->positions) p.reach -= first;
}

void BaseArray::changeNumMembers(ADocument& document, int count) const {
  regenerate(document);
  if (positions.empty()) throw InvalidOperationException("The array has no members left.");
  const Edit<BaseArray> array = document.edit(*this);
  for (; positions.size() > count; array->positions.shrink(1))
    document.remove(membersOf(positions, positions.size() - 1, positions.size()));
  for (int i = 1; i < positions.size(); ++i) {  // the others may have to move up
    const double reach = reachOf(i, count), more = reach - positions[i].reach;
    if (more != 0) ElementTransformUtils::transformElements(document, Ids(positions[i].memberIds), way(more));
    array->positions[i].reach = reach;
  }
  while (positions.size() < count) {
    const Arr<ElementId>& originals = positions[0].memberIds;
    ArrayPosition next{reachOf(positions.size(), count), {}};
    const auto copies = ElementTransformUtils::copyElements(document, Ids(originals), way(next.reach));
    for (int i = 0; i < originals.size(); ++i) next.memberIds.appendOne(copies[i]);
    array->positions.appendOne(std::move(next));
  }
}

void BaseArray::fill(ADocument& document, const Ids& ids, int count, ArrayAnchorMember anchor) {
  if (ids.empty()) throw ArgumentException("An array needs an element.", "ids");
  for (ElementId id : ids)
    if (!isElementArrayable(document, id)) throw ArgumentException("The element cannot be arrayed.", "ids");
  if (!isMember(anchor)) throw ArgumentOutOfRangeException("anchorMember", "");
  anchorMember = anchor;
  ArrayPosition originals;
  for (ElementId id : ids) originals.memberIds.appendOne(id);
  positions.appendOne(std::move(originals));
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

geo::Trf RadialArray::way(double reach) const { return geo::Trf::turn(toVec(center), toVec(direction), angle * reach); }
bool RadialArray::endsWhereItBegins() const { return std::abs(std::remainder(angle, 2 * geo::kPi)) < geo::kParallel; }

ElementId RadialArray::create(ADocument& document, const Ids& ids, int count, const geo::Curve& axis, double angle,
                              ArrayAnchorMember anchor) {
  requireSize(isValidArraySize(count));
  if (!std::isfinite(angle)) throw ArgumentException("angle must be a finite number.", "angle");
  const geo::Line& line = std::get<geo::Line>(axis.shape());
  const auto array = document.add<RadialArray>();
  array->center = geo::toXYZ(line.origin);
  array->direction = geo::toXYZ(line.direction);
  array->angle = angle;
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
