// What a regeneration could not finish, as failures.
#include <algorithm>
#include <map>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/Holder.h"

namespace Vantrel::Engine {

// Only failures that postUnfinished has marked go; other posted ones stay.
void FailuresAccessor::forgetUnfinished(ADocument& document) {
  for (const Failure& f : document.failures_->all(Failures::Posted))
    if (f->ofRegeneration_) document.failures_->put(f, Failures::Gone);
}

// Asks the elements that the regeneration has left what ails them. Those with the same trouble share a failure.
void FailuresAccessor::explainUnfinished(ADocument& document, Err err, FunctionRef<void(const FailureMessage&)> f) {
  using Trouble = std::pair<const FailureDefinitionId*, std::string>;
  using RegenFailures = BuiltInFailures::RegenFailures;
  // Renews the element once more to catch the reason as an exception. The id must still have an
  // element. If the renewal goes through, the reason comes from err alone.
  const auto troubleOf = [&](ElementId id) -> Trouble {
    try {
      document.renewal_.renewOrThrow(*document.find(id));
    } catch (const ElementFailure& x) { return {&x.id, ""}; } catch (const std::exception& x) {
      return {&RegenFailures::RegenFailure, x.what()};
    } catch (...) { return {&RegenFailures::RegenFailure, ""}; }
    return {err == Err::DoesNotSettle ? &RegenFailures::CircularDependencyError : &RegenFailures::RegenFailure, ""};
  };
  // What a holder explains is left out below, so that it does not get a second, general failure.
  kvx::set<ElementId> explained;
  document.overviews_.eachHolder([&](Holder& holder) {
    holder.explain(document.unfinished(), [&](const FailureMessage& message) {
      for (ElementId id : message.getFailingElements()) explained.insert(id);
      f(message);
    });
  });
  // Grouped by definition and text: two elements that throw plain exceptions with the same message
  // end up in one failure, with both ids.
  std::map<Trouble, Ids> all;
  for (ElementId id : document.unfinished())  // whoever is asked may delete some of the others
    if (document.find(id) && explained.find(id) == explained.end()) all[troubleOf(id)].push_back(id);
  for (auto& [trouble, ids] : all) std::erase_if(ids, [&](ElementId id) { return !document.find(id); });
  std::erase_if(all, [](const auto& entry) { return entry.second.empty(); });
  // With no element left to name, one failure without ids still tells that something went wrong.
  // It must come after the empty entries are erased, or it would go with them.
  if (all.empty() && explained.empty()) all[{&RegenFailures::RegenFailure, ""}];
  for (const auto& [trouble, ids] : all) {
    FailureMessage message(*trouble.first);
    message.setFailingElements(ids).setDetail(trouble.second);
    if (!ids.empty())
      message.addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, ids))
          .addResolution(FailureResolutionType::SkipElements,
                         ResolutionPtr(new Remedy(document, [ids](ADocument& d) { d.takeBack(ids); })));
    f(message);
  }
}

void FailuresAccessor::postUnfinished(ADocument& document, Err err) {
  explainUnfinished(document, err, [&](const FailureMessage& message) {
    document.postFailure(message);
    // Marks the failure just posted, so that forgetUnfinished can find it.
    document.failures_->posted().rbegin()->second->ofRegeneration_ = true;
  });
}

std::string FailuresAccessor::describeUnfinished(ADocument& document, Err err) {
  std::string first;
  // All are gone through, but only the first description that is not empty is kept.
  explainUnfinished(document, err, [&](const FailureMessage& message) {
    if (first.empty()) first = describe(document, message);
  });
  return first;
}

}  // namespace Vantrel::Engine
