// Names a workset of a shared model.
#pragma once
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class WorksetId {
  ElementId number_;  // counts and compares as those of elements do
public:
  constexpr WorksetId() = default;  // -1, the invalid id
  constexpr WorksetId(Null auto) : number_(nullptr) {}
  constexpr explicit WorksetId(std::int32_t id) : number_(id) {}
  static constexpr WorksetId get_InvalidWorksetId() { return {}; }
  constexpr std::int32_t get_IntegerValue() const { return number_.get_IntegerValue(); }
  constexpr bool IsNull() const { return number_.IsNull(); }
  int Compare(WorksetId id) const { return number_.Compare(id.number_); }  // 1 when this one is greater, -1: smaller
  String ToString() const { return number_.ToString(); }
  constexpr int GetHashCode() const { return get_IntegerValue(); }

  friend constexpr bool operator==(WorksetId, WorksetId) = default;
  friend constexpr bool operator<(WorksetId a, WorksetId b) { return a.number_ < b.number_; }
  friend constexpr bool operator<=(WorksetId a, WorksetId b) { return a.number_ <= b.number_; }
  friend constexpr bool operator>(WorksetId a, WorksetId b) { return b < a; }
  friend constexpr bool operator>=(WorksetId a, WorksetId b) { return b <= a; }
};

}  // namespace Vantrel::Tarsil::DB
