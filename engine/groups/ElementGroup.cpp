#include "engine/groups/ElementGroup.h"
#include "engine/core/names.h"
#include "engine/geometry/extent.h"
#include "engine/placement/ElementTransformUtils.h"

namespace Vantrel::Engine {

static std::vector<ElementId> idsOf(const std::vector<const Element*>& elements) {
  std::vector<ElementId> ids;
  for (const Element* e : elements) ids.push_back(e->id());
  return ids;
}

// A group stands in the middle of its members, on the lowest of them.
static XYZ originOf(const std::vector<const Element*>& members) {
  geo::Extent around;
  for (const Element* e : members)
    if (const geo::RepPtr shape = e->getGeometry()) around.add(*shape);
  const geo::Vec middle = around.middle();
  return XYZ(middle.x, middle.y, around.min.z);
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
  for (const Element* e : members) document.edit(*e)->groupId = group->id();
  return group->id();
}

std::vector<ElementId> ElementGroup::getMemberIds() const { return idsOf(document().users<&Element::groupId>(id())); }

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
  const std::vector<ElementId> placed = getPlacedInstances();
  if (placed.empty()) throw InvalidOperationException("No group of this type is left to copy.");
  const ElementGroup &group = static_cast<const ElementGroup&>(e), &model = document().at<ElementGroup>(placed[0]);
  document().remove(group.getMemberIds());
  const geo::Vec from = geo::toVec(model.origin), to = geo::toVec(group.origin);
  const geo::Trf way = then(geo::Trf::turn(from, {0, 0, 1}, group.angle - model.angle), geo::Trf::move(to - from));
  const ElementTransformUtils::Ids members = model.getMemberIds();
  const auto copies = ElementTransformUtils::copyElements(document(), members, way);
  for (std::size_t i = 0; i < members.size(); ++i) document().edit(*document().find(copies[i]))->groupId = group.id();
  Parent::applyTo(e);
}

ElementId ElementGroupType::placeGroupAtLocation(const XYZ& location) const {
  const std::vector<ElementId> placed = getPlacedInstances();
  if (placed.empty()) return {};
  const XYZ from = document().at<ElementGroup>(placed[0]).origin;
  return ElementTransformUtils::copyElements(document(), std::vector{placed[0]}, location - from)[0];
}

}  // namespace Vantrel::Engine
