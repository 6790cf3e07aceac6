// What the model itself finds wrong when a transaction ends.
#include <algorithm>
#include <map>
#include "engine/failures/FailuresAccessor.h"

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
      document.find(id)->regenerate(document);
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
      message.addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, ids));
    document.postFailure(message);
    document.failures_->posted.back()->ofRegeneration_ = true;
  }
}

// Warns of marks that this transaction has given to elements of a category where others have the same. That costs a
// look at each change, and a walk over the marked elements only when there are new marks.
void FailuresAccessor::postDuplicateMarks(ADocument& document) {
  using Mark = std::pair<ElementId, std::string>;
  const ARuntimeClass* known = nullptr;
  const Field* field = nullptr;
  const auto markOf = [&](const Element& e) -> const std::string* {
    if (const ARuntimeClass* c = &e.getRuntimeClass(); c != known) {
      known = c;
      field = c->field(BuiltInParameter::ALL_MODEL_MARK);
    }
    return field ? static_cast<const std::string*>(field->of(e)) : nullptr;
  };
  std::map<Mark, Ids> all;
  for (const ADocument::Change& c : document.log_)
    if (const Element* e = document.find(c.id))
      if (const std::string* mark = markOf(*e); mark && !mark->empty() && !(c.other && *markOf(*c.other) == *mark))
        all[{e->getCategoryId(), *mark}];
  if (all.empty()) return;
  const auto compare = [&](const Element& e) {
    if (const std::string& mark = *markOf(e); !mark.empty())
      if (const auto same = all.find({e.getCategoryId(), mark}); same != all.end()) same->second.push_back(e.id());
  };
  const auto isMarked = [](const ARuntimeClass* c) { return c && c->field(BuiltInParameter::ALL_MODEL_MARK); };
  for (const auto& c : ARuntimeClass::all())
    if (isMarked(c.ptr()) && !isMarked(c->parent)) document.elements().each(*c, compare);
  for (const auto& [mark, ids] : all)
    if (ids.size() > 1)
      document.postFailure(FailureMessage(BuiltInFailures::GeneralFailures::DuplicateValue)
                               .setFailingElements(ids)
                               .setDetail("Mark: " + mark.second));
}

}  // namespace Vantrel::Engine
