/*
 * Collects the ids of a document's worksets that pass every filter, or of all worksets if there is
 * no filter, and steps through them. The iterator keeps the ids found at its last reset, and next_
 * stands one past the current one.
 */
#include "engine/worksets/WorksetFilter.h"

namespace Vantrel::Engine {

bool WorksetFilter::passes(const PartitionInterface& workset) const {
  using enum WorksetKind;
  if (standaloneOnly && (workset.kind == FamilyWorkset || workset.kind == ViewWorkset)) return false;
  // Inverted without a kind, this passes nothing.
  return (!kind || workset.kind == *kind) != inverted;
}

ADocument& FilteredWorksetCollector::document() const {
  if (!document_) throw InvalidObjectException("The document has been closed.");
  return *document_.ptr();
}

std::vector<WorksetId> FilteredWorksetCollector::find() const {
  std::vector<WorksetId> ids;
  for (const PartitionInterface* w : getWorksets(document()))
    if (std::all_of(filters_.begin(), filters_.end(), [&](const WorksetFilter& f) { return f.passes(*w); }))
      ids.push_back(w->getId());
  return ids;
}

void FilteredWorksetIterator::reset() {
  found_ = collector_.find();
  next_ = 0;
  done_ = false;
}
bool FilteredWorksetIterator::moveNext() {
  done_ = next_ == found_.size();
  if (!done_) ++next_;
  return !done_;
}

}  // namespace Vantrel::Engine
