// Who stands in one place for each element of the definition. Thousands may, and one of them go.
#pragma once
#include <tuple>
#include <vector>
#include "foundation/FunctionRef.h"
#include "foundation/PagedList.h"
#include "foundation/Pages.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

using Tarsil::DB::ElementId;

struct ManyIds;

struct Slot {
  ElementId id;  // invalid: it was deleted here
  static constexpr auto members() { return std::tuple(&Slot::id); }
  friend bool operator==(const Slot&, const Slot&) = default;
};

// A list of slots with an index from id to slot number, so that a lookup need not go through the
// list. Each change has to go through the methods here, which keep both in step.
class Slots : public PagedList<Slot> {
  PagedMap<ElementId, int> numbers_;
  void drop(int i) {
    // If an id stands in two slots, the index knows one number for it, and only that slot may
    // remove the entry.
    if (numberOf((*this)[i].id) == i) numbers_.erase((*this)[i].id);
  }
public:
  Slots() = default;
  explicit Slots(const std::vector<ElementId>& ids) {
    for (const ElementId id : ids) appendOne({id});
  }
  int numberOf(ElementId id) const {  // -1: it has none of them
    const auto known = numbers_.find(id);
    return known == numbers_.end() ? -1 : known->second;
  }
  bool names(ElementId id) const { return numberOf(id) >= 0; }
  bool nameAll(const std::vector<ElementId>& ids) const {  // and there are some
    return !ids.empty() && std::ranges::all_of(ids, [&](ElementId id) { return names(id); });
  }
  std::vector<ElementId> ids() const {
    std::vector<ElementId> all;
    for (const Slot& s : *this)
      if (s.id != ElementId()) all.push_back(s.id);
    return all;
  }

  void set(int i, Slot slot) {
    // Has to come before the list is written, as it reads the old id from there.
    drop(i);
    PagedList::set(i, slot);
    if (slot.id != ElementId()) numbers_.insert({slot.id, i});
  }
  void forget(ElementId id) {
    // The slot stays, empty, so the numbers of all others remain valid.
    if (const int i = numberOf(id); i >= 0) set(i, {});
  }
  void readIds(FunctionRef<void(ElementId)> f) const {
    for (const Slot& s : *this)
      if (s.id.get_IntegerValue() >= 0) f(s.id);
  }
  void mapIds(FunctionRef<ElementId(ElementId)> f) {
    for (int i = 0; i < size(); ++i)
      if (const ElementId id = (*this)[i].id; id.get_IntegerValue() >= 0)
        if (const ElementId now = f(id); now != id) set(i, {now});
  }
  void appendOne(Slot slot) {
    // Before the append, size() is the number that the new slot will get.
    if (slot.id != ElementId()) numbers_.insert({slot.id, size()});
    PagedList::appendOne(slot);
  }
  void shrink(int count) {
    // Goes one by one from the end, so that each id leaves the index too. The count must not
    // exceed the size.
    for (; count > 0; --count) {
      drop(size() - 1);
      PagedList::shrink(1);
    }
  }
  void clear() { *this = {}; }
  static const ManyIds manyIds;
};

}  // namespace Vantrel::Engine
