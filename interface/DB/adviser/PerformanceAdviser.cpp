/*
 * Carries calls between the API and the engine's performance adviser, in both directions. Calls
 * from outside have their arguments checked through ARG and are passed to the engine, which keeps
 * the rules and their state. A rule of an add-in is put into a bridge when it is added, and
 * through it the engine calls the add-in back during a run. The warnings posted meanwhile return
 * as the engine's messages and are handed out as API objects.
 */
#include "interface/DB/adviser/PerformanceAdviser.h"
#include "engine/adviser/PerformanceAdviser.h"
#include "engine/filters/filters.h"
#include "interface/core/Bridge.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/filters/ElementFilters.h"

namespace Vantrel::Tarsil::DB {

// Makes an add-in's rule look like one of the engine's. Each override turns the engine's arguments
// into API objects and calls the add-in inside out, so that what the add-in throws passes through
// there on its way to the engine.
class IPerformanceAdviserRuleBridge final : public eng::IPerformanceAdviserRule, Bridge<IPerformanceAdviserRule> {
public:
  using Bridge::Bridge;
  // Gives the add-in's own object, not a clone. getElementFilter clones it for the engine, while
  // filterOf hands it to API callers as it is.
  Ref<ElementFilter> getAddInFilter(eng::ADocument& document) const {
    return out([&] { return object().GetElementFilter(Document::of(document)); });
  }
  void initCheck(eng::ADocument& document) override {
    out([&] { object().InitCheck(Document::of(document)); });
  }
  void finalizeCheck(eng::ADocument& document) override {
    out([&] { object().FinalizeCheck(Document::of(document)); });
  }
  void executeElementCheck(eng::ADocument& document, const eng::Element& element) override {
    out([&] { object().ExecuteElementCheck(Document::of(document), wrap<DB::Element>(&element)); });
  }
  bool willCheckElements() override {
    return out([&] { return object().WillCheckElements(); });
  }
  eng::FilterPtr getElementFilter(eng::ADocument& document) override {  // a clone, which outlives the add-in's own
    // Held in a local until the clone is made, since the add-in may keep no reference to it. Null
    // becomes an empty pointer, which stands for all elements.
    const Ref<ElementFilter> filter = getAddInFilter(document);
    return filter ? filter->native().clone() : eng::FilterPtr();
  }
  std::string getName() override {
    return out([&]() -> std::string { return object().GetName(); });
  }
  std::string getDescription() override {
    return out([&]() -> std::string { return object().GetDescription(); });
  }
};

// Only points to the engine's adviser and does not own it. Dispose therefore ends the use of this
// object, not the adviser or its rules.
PerformanceAdviser::PerformanceAdviser(Engine& adviser) : m_wpRefObject(&adviser) {}
Ref<PerformanceAdviser> PerformanceAdviser::GetPerformanceAdviser() {
  // Makes a new object at each call, all for the one adviser of the engine, so a rule added
  // through one is seen through the others.
  return call([] { return New<PerformanceAdviser>(Engine::getPerformanceAdviser()); });
}

// --- the rules

void PerformanceAdviser::AddRule(const PerformanceAdviserRuleId& id, const Ref<IPerformanceAdviserRule>& rule) {
  // ARG also gives the parameter's name to the exception, so a null is reported as "id" or "rule".
  // The bridge is made only after both have passed.
  call([&](auto& id, auto& rule) { engine(this).addRule(id, RefPtr(new IPerformanceAdviserRuleBridge(rule))); },
       ARG(id), ARG(rule));
}
void PerformanceAdviser::DeleteRule(const PerformanceAdviserRuleId& id) {
  call([&](auto& id) { engine(this).deleteRule(id); }, ARG(id));
}
int PerformanceAdviser::GetNumberOfRules() const { return get<&Engine::getNumberOfRules>(this); }
PerformanceAdviserRuleId PerformanceAdviser::GetRuleId(int index) const {
  return call([&](int i) { return engine(this).getRuleId(i); }, ARG(index));
}
std::vector<PerformanceAdviserRuleId> PerformanceAdviser::GetAllRuleIds() const {
  return get<&Engine::getAllRuleIds>(this);
}
bool PerformanceAdviser::IsRuleEnabled(const PerformanceAdviserRuleId& id) const {
  return call([&](auto& id) { return engine(this).isRuleEnabled(id); }, ARG(id));
}
bool PerformanceAdviser::IsRuleEnabled(int index) const {
  return call([&](int i) { return engine(this).isRuleEnabled(i); }, ARG(index));
}
void PerformanceAdviser::SetRuleEnabled(const PerformanceAdviserRuleId& id, bool enabled) {
  call([&](auto& id) { engine(this).setRuleEnabled(id, enabled); }, ARG(id));
}
void PerformanceAdviser::SetRuleEnabled(int index, bool enabled) {
  call([&](int i) { engine(this).setRuleEnabled(i, enabled); }, ARG(index));
}
bool PerformanceAdviser::WillRuleCheckElements(int index) const {
  // For a rule of an add-in this runs the add-in's code, even when no check is under way. The same
  // holds for filters, names and descriptions.
  return call([&](int i) { return engine(this).getRule(i).willCheckElements(); }, ARG(index));
}
bool PerformanceAdviser::WillRuleCheckElements(const PerformanceAdviserRuleId& id) const {
  return call([&](auto& id) { return engine(this).getRule(id).willCheckElements(); }, ARG(id));
}

// That of an add-in as it made it.
static Ref<ElementFilter> filterOf(eng::IPerformanceAdviserRule& rule, eng::ADocument& document) {
  // Has to be the first case: going through getElementFilter would clone the add-in's filter, and
  // the caller would not get the object that the add-in returned.
  if (const auto* bridge = dynamic_cast<IPerformanceAdviserRuleBridge*>(&rule)) return bridge->getAddInFilter(document);
  const eng::FilterPtr filter = rule.getElementFilter(document);
  if (!filter) return nullptr;
  // A class filter keeps its API type, with the wanted class translated and the inversion carried
  // over.
  if (const auto* byClass = dynamic_cast<const eng::ElementClassFilter*>(filter.ptr()))
    return New<ElementClassFilter>(APITypeMap::getManagedType(byClass->wanted), byClass->getInverted());
  // There is no case for other kinds, so they are wrapped in a logical "and" of one member, which
  // lets through just what that member does.
  return New<ElementLogicalFilter>(Owner(new eng::LogicalAndFilter({filter})));
}
Ref<ElementFilter> PerformanceAdviser::GetElementFilterFromRule(int index, const Ref<Document>& document) const {
  return call([&](int i, eng::ADocument& d) { return filterOf(engine(this).getRule(i), d); }, ARG(index),
              ARG(document));
}
Ref<ElementFilter> PerformanceAdviser::GetElementFilterFromRule(const PerformanceAdviserRuleId& id,
                                                                const Ref<Document>& document) const {
  return call([&](auto& id, eng::ADocument& d) { return filterOf(engine(this).getRule(id), d); }, ARG(id),
              ARG(document));
}
String PerformanceAdviser::GetRuleName(int index) const {
  return call([&](int i) -> String { return engine(this).getRule(i).getName(); }, ARG(index));
}
String PerformanceAdviser::GetRuleName(const PerformanceAdviserRuleId& id) const {
  return call([&](auto& id) -> String { return engine(this).getRule(id).getName(); }, ARG(id));
}
String PerformanceAdviser::GetRuleDescription(int index) const {
  return call([&](int i) -> String { return engine(this).getRule(i).getDescription(); }, ARG(index));
}
String PerformanceAdviser::GetRuleDescription(const PerformanceAdviserRuleId& id) const {
  return call([&](auto& id) -> String { return engine(this).getRule(id).getDescription(); }, ARG(id));
}

// --- what they find

static std::vector<Ref<FailureMessage>> published(eng::PerformanceAdviser::Messages messages) {
  // Each message is moved out of its owner into a new API object, so the list is taken by value
  // and used up. The order stays that of the engine.
  std::vector<Ref<FailureMessage>> all;
  for (Owner<eng::FailureMessage>& m : messages) all.push_back(New<FailureMessage>(std::move(m)));
  return all;
}
std::vector<Ref<FailureMessage>> PerformanceAdviser::ExecuteAllRules(const Ref<Document>& document) {
  return call([&](eng::ADocument& d) { return published(engine(this).executeAllRules(d)); }, ARG(document));
}
std::vector<Ref<FailureMessage>> PerformanceAdviser::ExecuteRules(const Ref<Document>& document,
                                                                  const std::vector<int>& rules) {
  // The engine has an overload for places and one for ids, and the element type of rules selects
  // between them.
  return call([&](eng::ADocument& d, auto& rules) { return published(engine(this).executeRules(d, rules)); },
              ARG(document), ARG(rules));
}
std::vector<Ref<FailureMessage>> PerformanceAdviser::ExecuteRules(const Ref<Document>& document,
                                                                  const std::vector<PerformanceAdviserRuleId>& rules) {
  return call([&](eng::ADocument& d, auto& rules) { return published(engine(this).executeRules(d, rules)); },
              ARG(document), ARG(rules));
}
void PerformanceAdviser::PostWarning(const Ref<FailureMessage>& message) {
  // Normally arrives while executeRules or executeAllRules is still running further up the stack,
  // from a rule's callback. The engine refuses it when no rule is at work.
  call([&](auto& message) { engine(this).postWarning(message); }, ARG(message));
}

}  // namespace Vantrel::Tarsil::DB
