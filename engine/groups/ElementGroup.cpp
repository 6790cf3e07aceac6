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
  for (const Element* e : members)
    if (const geo::Extent own = e->getExtent(); !own.isEmpty()) around.add(own.min), around.add(own.max);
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
  for (const Element* e : members) document.edit(*e)->groupId = group->id();
  return group->id();
}

std::vector<ElementId> ElementGroup::getMemberIds() const { return idsOf(document().users<&Element::groupId>(id())); }

geo::Trf ElementGroup::getTrf() const {
  geo::Trf placed = geo::Trf::turn({}, {0, 0, 1}, angle);
  placed.origin = geo::toVec(origin);
  if (mirrored) placed.y = -placed.y;
  return placed;
}
void ElementGroup::transform(const geo::Trf& by) {
  Parent::transform(by);
  if (by.mirrors()) mirrored = !mirrored;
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

// Of one that a user has thinned out, others would not be whole.
const ElementGroup* ElementGroupType::getModel() const {
  const ElementGroup* fullest = nullptr;
  std::size_t most = 0;
  for (ElementId id : getPlacedInstances()) {
    const ElementGroup& group = document().at<ElementGroup>(id);
    const std::size_t members = group.getMemberIds().size();
    if (members > std::exchange(most, std::max(most, members))) fullest = &group;
  }
  return fullest;
}

void ElementGroupType::applyTo(const Element& e) const {
  const ElementGroup *group = static_cast<const ElementGroup*>(&e), *model = getModel();
  if (!model) throw InvalidOperationException("No group of this type is left to copy.");
  const std::vector<ElementId> former = group->getMemberIds();
  const ElementTransformUtils::Ids members = model->getMemberIds();
  const auto copies = ElementTransformUtils::copyElements(document(), members,
                                                          group->getTrf() * *model->getTrf().inverse());
  for (std::size_t i = 0; i < members.size(); ++i) document().edit(*document().find(copies[i]))->groupId = group->id();
  document().remove(former);
  Parent::applyTo(e);
}

ElementId ElementGroupType::placeGroupAtLocation(const XYZ& location) const {
  const ElementGroup* model = getModel();
  if (!model) return {};
  const geo::Trf way = geo::Trf::move(geo::toVec(location)) * *model->getTrf().inverse();
  return ElementTransformUtils::copyElements(document(), std::vector{model->id()}, way)[0];
}

}  // namespace Vantrel::Engine
