#include "engine/groups/ElementGroup.h"
#include "engine/document/names.h"
#include "engine/placement/ElementTransformUtils.h"

namespace Vantrel::Engine {

static std::vector<ElementId> idsOf(const std::vector<const Element*>& elements) {
  std::vector<ElementId> ids;
  for (const Element* e : elements) ids.push_back(e->id());
  return ids;
}

static geo::Extent extentOf(const std::vector<const Element*>& members) {
  geo::Extent around;
  for (const Element* e : members) around.add(e->getExtent());
  return around;
}
geo::Extent ElementGroup::getExtent() const { return extentOf(document().users<&Element::groupId>(id())); }

// A group stands in the middle of its members, on the lowest of them.
static XYZ originOf(const std::vector<const Element*>& members) {
  const geo::Extent around = extentOf(members);
  return around.isEmpty() ? XYZ() : XYZ(around.middle().x, around.middle().y, around.min.z);
}

ElementId ElementGroup::create(ADocument& document, const kvx::set<ElementId>& elementIds) {
  std::vector<const Element*> members;
  for (ElementId id : elementIds)
    if (const Element* e = document.find(id); e && e->canBeMoved()) members.push_back(e);
  if (members.empty()) return {};
  const auto type = document.add<ElementGroupType>();
  type->name = "Group 1";
  makeNameUnique(*type);
  const auto group = document.add<ElementGroup>();
  group->typeId = type->id();
  group->origin = originOf(members);
  group->slots = slotsFor(ElementTransformUtils::withParts(document, idsOf(members)));
  group->takeMembers();
  type->definition = Definition::of(document, group->slots, group->getTrf());
  return group->id();
}

// All that belongs to no other group.
void ElementGroup::takeMembers() const {
  for (const Slot& s : slots)
    if (const Element* e = document().find(s.id); e && e->groupId == ElementId()) document().edit(*e)->groupId = id();
}

std::vector<ElementId> ElementGroup::getMemberIds() const { return idsOf(document().users<&Element::groupId>(id())); }

std::vector<ElementId> ElementGroup::getTwins(ElementId member) const {
  std::vector<ElementId> twins;
  int place = 0;
  while (place < slots.size() && slots[place].id != member) ++place;
  for (const Element* e : document().users<&Element::typeId>(typeId)) {
    const Slots& others = static_cast<const ElementGroup*>(e)->slots;
    if (place < others.size() && place < slots.size()) twins.push_back(others[place].id);
  }
  return twins;
}

void ElementGroup::placeMembers() const {
  Slots made = document().at<ElementGroupType>(typeId).definition->place(document(), getTrf());
  document().edit(*this)->slots = std::move(made);
  takeMembers();
}

void ElementGroup::regenerate(ADocument& document) const {
  const auto* type = document.find<ElementGroupType>(typeId);
  if (!type) return;
  Slots made = slots;
  const auto left = document.isModifiable() ? Definition::withoutDeleted(type->definition, slots, seen_)
                                            : type->definition;
  const auto now = Definition::conform(document, left, made, getTrf(), seen_);
  if (!now.isSameAs(type->definition)) document.edit(*type)->definition = now;
  if (made == slots) return;
  document.edit(*this)->slots = std::move(made);
  takeMembers();
}

std::vector<ElementId> ElementGroup::ungroup() const {
  const std::vector<ElementId> members = getMemberIds();
  for (ElementId id : members) document().edit(*document().find(id))->groupId = groupId;
  document().remove({id()});
  return members;
}

std::vector<ElementId> ElementGroupType::getPlacedInstances() const {
  return idsOf(document().users<&Element::typeId>(id()));
}

void ElementGroupType::applyTo(const Element& e) const {
  const auto& group = static_cast<const ElementGroup&>(e);
  const std::vector<ElementId> former = idsIn(group.slots);
  const Edit<ElementGroup> writable = document().edit(group);
  Parent::applyTo(e);
  writable->placeMembers();
  document().remove(former);
}

ElementId ElementGroupType::placeGroupAtLocation(const XYZ& location) const {
  const auto group = document().add<ElementGroup>();
  group->typeId = id();
  group->origin = location;
  group->placeMembers();
  if (idsIn(group->slots).empty()) throw InvalidOperationException("Nothing is left of what the group consisted of.");
  return group->id();
}

}  // namespace Vantrel::Engine
