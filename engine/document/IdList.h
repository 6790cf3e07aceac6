// A list of ids in ascending order, each once. Those that come late, by undo or from another category, are put in their
// places when somebody asks.
#pragma once
#include <algorithm>
#include "foundation/Arr.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class IdList {
  using ElementId = Tarsil::DB::ElementId;
  mutable Arr<ElementId> ids_;
  mutable int ordered_ = 0;  // so many are in their places
public:
  void add(ElementId id) {
    const ElementId *known = ids_.begin(), *late = known + ordered_;
    const bool isLast = ordered_ == ids_.size() && (ordered_ == 0 || late[-1] < id);
    if (!isLast && std::binary_search(known, late, id)) return;
    ids_.appendOne(id);
    ordered_ += isLast;
  }
  const Arr<ElementId>& get() const {
    if (ordered_ < ids_.size()) {
      std::sort(ids_.begin() + ordered_, ids_.end());
      std::inplace_merge(ids_.begin(), ids_.begin() + ordered_, ids_.end());
      ids_.shrink(int(ids_.end() - std::unique(ids_.begin(), ids_.end())));
      ordered_ = ids_.size();
    }
    return ids_;
  }
  template<class Test> void removeIf(Test test) {
    get();
    ids_.removeIf(test);
    ordered_ = ids_.size();
    if (ids_.size() < ids_.capacity() / 4) ids_ = Arr<ElementId>(ids_);  // gives back what it needs no more
  }
};

}  // namespace Vantrel::Engine
