/*
 * Keeps the list of rules and runs them over a document, collecting the warnings they post. A run
 * sets found_ and document_, calls each enabled rule through check, and clears both at its end.
 * Rules do not return what they find but call postWarning, which adds to found_ and refuses when
 * no run is on. There can be one run at a time.
 */
#include "engine/adviser/PerformanceAdviser.h"
#include "engine/filters/FilteredElementCollector.h"

namespace Vantrel::Engine {

PerformanceAdviser::PerformanceAdviser() {
  // With no add-in active, addRule notes null as the owner. Otherwise the engine's rules would go
  // when the add-in that asked first is dismissed.
  const AddInScope asEngine(*TarsilApplication::getApplication_(), nullptr);  // whoever asks for the adviser first
  addPerformanceRules(*this);
}

PerformanceAdviser::Rule& PerformanceAdviser::at(const PerformanceAdviserRuleId& id) {
  for (Rule& r : rules_)
    if (r.id == id) return r;
  throw ArgumentException("There is no rule with this id.", "id");
}
PerformanceAdviser::Rule& PerformanceAdviser::at(int index) {
  if (index < 0 || index >= getNumberOfRules()) throw ArgumentOutOfRangeException("index", "There is no such rule.");
  return rules_[std::size_t(index)];
}

void PerformanceAdviser::addRule(const PerformanceAdviserRuleId& id, const RefPtr<IPerformanceAdviserRule>& rule) {
  for (const Rule& r : rules_)
    if (r.id == id) throw ArgumentException("There is a rule with this id already.", "id");
  rules_.push_back({id, rule, TarsilApplication::getApplication_()->activeAddIn()});
}
void PerformanceAdviser::deleteRule(const PerformanceAdviserRuleId& id) {
  // at gives a reference into the vector, so its distance from the start is the index. An unknown
  // id throws there, before anything is erased.
  rules_.erase(rules_.begin() + (&at(id) - rules_.data()));
}
void PerformanceAdviser::dismiss(const AddIn& addIn) {
  // The engine's rules have a null owner, which matches no add-in.
  std::erase_if(rules_, [&](const Rule& r) { return r.addIn == &addIn; });
}
std::vector<PerformanceAdviserRuleId> PerformanceAdviser::getAllRuleIds() const {
  std::vector<PerformanceAdviserRuleId> ids;
  for (const Rule& r : rules_) ids.push_back(r.id);
  return ids;
}

void PerformanceAdviser::check(ADocument& document, IPerformanceAdviserRule& rule) {
  rule.initCheck(document);
  if (rule.willCheckElements()) {
    FilteredElementCollector elements(document);
    if (const FilterPtr filter = rule.getElementFilter(document)) elements.wherePasses(*filter);
    FilteredElementIterator each = elements.iterate();
    while (const Element* e = each.next()) rule.executeElementCheck(document, *e);
  }
  rule.finalizeCheck(document);
}

PerformanceAdviser::Messages PerformanceAdviser::execute(ADocument& document, const std::vector<Rule>& rules) {
  // A rule that starts another run from within its check ends here too.
  if (found_) throw InvalidOperationException("The performance adviser is at work already.");
  const ADocument::APILimitationSetter open(document, ADocument::Closing);
  Messages found;
  const struct Work {
    PerformanceAdviser& adviser;
    // Also runs when a rule throws. Otherwise found_ would point to a list that is gone, and every
    // later run would be refused.
    ~Work() { adviser.found_ = nullptr, adviser.document_ = nullptr; }
  } work{*this};
  found_ = &found;
  document_ = &document;
  // executeAllRules passes rules_ itself, which a rule may change while it works. The copy also
  // holds a reference to each rule, so a deleted one lives until the run ends.
  for (const Rule& r : std::vector(rules))  // which may come and go meanwhile
    if (r.isEnabled) check(document, *r.rule);
  return found;
}

void PerformanceAdviser::postWarning(const FailureMessage& message) {
  if (!found_) throw InvalidOperationException("Only the rules of the performance adviser can post warnings, at work.");
  if (message.getSeverity() != FailureSeverity::Warning) throw ArgumentException("It is no warning.", "message");
  // document_ is set together with found_, so the first test covers it as well.
  if (!message.isOf(*document_)) throw ArgumentException("The message is about another document.", "message");
  // Copied, so a rule may pass a temporary message.
  found_->push_back(Owner(new FailureMessage(message)));
}

}  // namespace Vantrel::Engine
