/*
 * Answers questions about the instance behind a handle by looking at its state first: no pointer,
 * deleted, or known by number without an entity. Most answers rest on HasValue, and type questions
 * on GetType, which gives entityCount for none.
 */
#include "ifc/values/handle.h"
#include "ifc/store/store.h"
#include "ifc/values/packing.h"

using ifc::Instance, ifc::instanceOf, ifc::Store;

bool IfcAnyHandle::HasValue() const { return instance_ && !instance_->IsDeleted(); }

std::uint32_t IfcAnyHandle::GetInstanceNumber() const { return HasValue() ? instance_->GetNumber() : 0; }

IfcLogVal IfcAnyHandle::IsEqual(const IfcAnyHandle& other) const {
  // Unless both have a value the answer is unknown, even for a handle compared with itself.
  return ifc::compare(HasValue() && other.HasValue(), instance_ == other.instance_);
}

std::int32_t IfcAnyHandle::GetType() const {
  const bool known = HasValue() && instanceOf(*this).entity != ifc::noEntity;
  return known ? instanceOf(*this).schema().index : ifc::entityCount;
}

const char* IfcAnyHandle::GetTypeName() const {
  return IsSimpleInstance() ? instanceOf(*this).schema().keyword.data() : "";
}

bool IfcAnyHandle::IsKindOf(ifc::Entities e) const { return instance_ && instanceOf(*this).is(e); }

bool IfcAnyHandle::IsKindOf(std::int32_t type) const {
  if (!IsSimpleInstance()) return false;
  // Climbs from the entity to its supertypes; the topmost is its own super, which ends the loop.
  for (ifc::EntityId e = instanceOf(*this).entity;; e = ifc::entities[e].super) {
    if (ifc::entities[e].index == type) return true;
    if (ifc::entities[e].super == e) return false;
  }
}

void IfcAnyHandle::Delete() const {
  if (HasValue()) instance_->SetDeleted();
}

void IfcAnyHandle::Mark() const {
  if (instance_) instanceOf(*this).flags |= Instance::computed;
}

IfcUserData* IfcAnyHandle::GetUserData() const {
  // Data of a deleted instance can no longer be reached here, though the instance may still hold
  // it.
  return HasValue() ? Store::of(*instance_).userData(instanceOf(*this)) : nullptr;
}

void IfcAnyHandle::SetUserData(IfcUserData* data) const {
  if (HasValue()) Store::of(*instance_).setUserData(instanceOf(*this), data);
}
