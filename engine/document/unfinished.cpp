// What a regeneration could not finish, as failures.
#include <algorithm>
#include <map>
#include "engine/document/FailuresAccessor.h"

namespace Vantrel::Engine {

void FailuresAccessor::forgetUnfinished(ADocument& document) {
  const auto isOne = [](const Failure& f) { return f->ofRegeneration_; };
  const auto& posted = document.failures_->posted;
  if (std::any_of(posted.begin(), posted.end(), isOne)) std::erase_if(document.changeFailures().posted, isOne);
}

// Asks the elements that the regeneration has left what ails them. Those with the same trouble share a failure.
void FailuresAccessor::postUnfinished(ADocument& document, Err err) {
  using Trouble = std::pair<const FailureDefinitionId*, std::string>;
  using RegenFailures = BuiltInFailures::RegenFailures;
  const auto troubleOf = [&](ElementId id) -> Trouble {
    try {
      document.renewOrThrow(*document.find(id));
    } catch (const ElementFailure& x) { return {&x.id, ""}; } catch (const std::exception& x) {
      return {&RegenFailures::RegenFailure, x.what()};
    } catch (...) { return {&RegenFailures::RegenFailure, ""}; }
    return {err == Err::DoesNotSettle ? &RegenFailures::CircularDependencyError : &RegenFailures::RegenFailure, ""};
  };
  std::map<Trouble, Ids> all;
  for (ElementId id : document.unfinished()) all[troubleOf(id)].push_back(id);
  if (all.empty()) all[{&RegenFailures::RegenFailure, ""}];
  for (const auto& [trouble, ids] : all) {
    FailureMessage message(*trouble.first);
    message.setFailingElements(ids).setDetail(trouble.second);
    if (!ids.empty())
      message.addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, ids))
          .addResolution(FailureResolutionType::SkipElements,
                         ResolutionPtr(new Remedy(document, [ids](ADocument& d) { d.takeBack(ids); })));
    document.postFailure(message);
    document.failures_->posted.back()->ofRegeneration_ = true;
  }
}

}  // namespace Vantrel::Engine
