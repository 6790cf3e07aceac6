// A reference to an instance. The instance belongs to its file; the handle is a pointer and no more.
#pragma once
#include "ifc/schema/schema.h"
#include "ifc/store/instance.h"
#include "ifc/store/userdata.h"
#include "ifc/values/values.h"

// Conversions never test: a handle may refer to an instance of any entity, to a deleted one, to one that the file
// refers to but does not have, or to nothing. Asked for what its instance cannot have, it answers unset.
class IfcAnyHandle {
  IfcInstance* instance_ = nullptr;
public:
  IfcAnyHandle() = default;
  explicit IfcAnyHandle(IfcInstance* instance) : instance_(instance) {}

  bool HasValue() const;  // refers to an instance that is not deleted
  void UnSet() { instance_ = nullptr; }
  IfcInstance* GetInstance() const { return instance_; }  // also a deleted one
  void SetInstance(IfcInstance* instance) { instance_ = instance; }
  void CopyFrom(const IfcAnyHandle& other) { instance_ = other.instance_; }
  std::uint32_t GetInstanceNumber() const;  // 0 without a value
  IfcLogVal IsEqual(const IfcAnyHandle&) const;

  // By published number: 0 to 652, or 653 for none.
  std::int32_t GetType() const;
  const char* GetTypeName() const;  // "IFCWALL"
  bool IsKindOf(std::int32_t type) const;
  bool IsKindOf(ifc::Entities) const;  // likewise: wall.IsKindOf(IfcElement_Hnd::entity)
  bool IsSimpleInstance() const { return GetType() != ifc::entityCount; }

  // The instance is no longer written, and every handle to it answers unset. Lists that hold it have a gap, which no
  // valid file has: they are set anew without it.
  void Delete() const;
  void Mark() const;  // it was made for an answer and is no part of the model

  IfcUserData* GetUserData() const;
  // The instance owns it from now on, and the former one is destroyed. A handle without a value takes nothing.
  void SetUserData(IfcUserData*) const;
};
