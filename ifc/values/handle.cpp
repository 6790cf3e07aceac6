#include "ifc/values/handle.h"
#include "ifc/store/store.h"

using ifc::Instance, ifc::Store;

bool IfcAnyHandle::HasValue() const { return instance_ && !instance_->IsDeleted(); }

std::uint32_t IfcAnyHandle::GetInstanceNumber() const { return HasValue() ? instance_->number : 0; }

IfcLogVal IfcAnyHandle::IsEqual(const IfcAnyHandle& other) const {
  return ifc::compare(HasValue() && other.HasValue(), instance_ == other.instance_);
}

std::int32_t IfcAnyHandle::GetType() const {
  const bool known = HasValue() && instance_->entity != ifc::noEntity;
  return known ? instance_->schema().index : ifc::entityCount;
}

const char* IfcAnyHandle::GetTypeName() const { return IsSimpleInstance() ? instance_->schema().keyword.data() : ""; }

bool IfcAnyHandle::IsKindOf(ifc::Entities e) const { return instance_ && instance_->is(e); }

bool IfcAnyHandle::IsKindOf(std::int32_t type) const {
  if (!IsSimpleInstance()) return false;
  for (ifc::EntityId e = instance_->entity;; e = ifc::entities[e].super) {
    if (ifc::entities[e].index == type) return true;
    if (ifc::entities[e].super == e) return false;
  }
}

void IfcAnyHandle::Delete() const {
  if (HasValue()) instance_->SetDeleted();
}

void IfcAnyHandle::Mark() const {
  if (instance_) instance_->flags |= Instance::computed;
}

IfcUserData* IfcAnyHandle::GetUserData() const {
  return HasValue() ? Store::of(*instance_).userData(*instance_) : nullptr;
}

void IfcAnyHandle::SetUserData(IfcUserData* data) const {
  if (HasValue()) Store::of(*instance_).setUserData(*instance_, data);
}
