// Finds worksets of one document.
#pragma once
#include "engine/worksets/worksets.h"

namespace Vantrel::Engine {

struct WorksetFilter {
  std::optional<WorksetKind> kind;  // none: of every kind
  bool inverted = false;
  bool standaloneOnly = false;  // none of those that belong to families and views

  WorksetFilter() = default;
  explicit WorksetFilter(WorksetKind kind, bool inverted = false) : kind(kind), inverted(inverted) {}
  bool passes(const PartitionInterface& workset) const;
};

class FilteredWorksetCollector {
  WeakPointer<ADocument> document_;
  std::vector<WorksetFilter> filters_;  // copies: what becomes of those that were given does not matter
public:
  explicit FilteredWorksetCollector(ADocument& document) : document_(&document) {}
  ADocument& document() const;
  void wherePasses(const WorksetFilter& filter) { filters_.push_back(filter); }
  std::vector<WorksetId> find() const;  // in the order of their making
};

// Sees the worksets that were there at its start.
class FilteredWorksetIterator {
  const FilteredWorksetCollector collector_;
  std::vector<WorksetId> found_;
  std::size_t next_ = 0;
  bool done_ = false;
public:
  explicit FilteredWorksetIterator(const FilteredWorksetCollector& collector) : collector_(collector) { reset(); }
  ADocument& document() const { return collector_.document(); }
  void reset();
  bool moveNext();
  bool isDone() const { return done_; }
  WorksetId getCurrent() const { return next_ == 0 || done_ ? WorksetId() : found_[next_ - 1]; }
};

}  // namespace Vantrel::Engine
