// Rules that look for what makes a document slow, and tell it as warnings. Add-ins bring their own.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "engine/document/FailureMessage.h"
#include "engine/filters/ElementFilter.h"
#include "runtime/PerformanceAdviserRuleId.h"

namespace Vantrel::Engine {

using Tarsil::DB::PerformanceAdviserRuleId;

class IPerformanceAdviserRule : public ThreadSafeReferenceCount {
public:
  virtual ~IPerformanceAdviserRule() = default;
  virtual void initCheck(ADocument& document) = 0;
  virtual void finalizeCheck(ADocument& document) = 0;
  virtual void executeElementCheck(ADocument& document, const Element& element) = 0;
  virtual bool willCheckElements() = 0;                         // else it only has the two calls around them
  virtual FilterPtr getElementFilter(ADocument& document) = 0;  // null: it looks at all elements
  virtual std::string getName() = 0;
  virtual std::string getDescription() = 0;
};

class PerformanceAdviser : public Service, public ReferenceableClass {
  struct Rule {
    PerformanceAdviserRuleId id;
    RefPtr<IPerformanceAdviserRule> rule;
    const AddIn* addIn;  // whose it is; null: the engine's
    bool isEnabled = true;
  };
  std::vector<Rule> rules_;
  std::vector<Owner<FailureMessage>>* found_ = nullptr;  // while rules are at work
  ADocument* document_ = nullptr;                        // at which they look
  Rule& at(const PerformanceAdviserRuleId& id);
  Rule& at(int index);
  std::vector<Owner<FailureMessage>> execute(ADocument& document, const std::vector<Rule>& rules);
  static void check(ADocument& document, IPerformanceAdviserRule& rule);
public:
  using Messages = std::vector<Owner<FailureMessage>>;
  static PerformanceAdviser& getPerformanceAdviser() {
    return TarsilApplication::getApplication_()->service<PerformanceAdviser>();
  }
  PerformanceAdviser();  // with the rules of the engine

  void addRule(const PerformanceAdviserRuleId& id, const RefPtr<IPerformanceAdviserRule>& rule);
  void deleteRule(const PerformanceAdviserRuleId& id);
  void dismiss(const AddIn& addIn) override;  // deletes its rules
  int getNumberOfRules() const { return int(rules_.size()); }
  std::vector<PerformanceAdviserRuleId> getAllRuleIds() const;

  // A rule is named by its id or by its place in the list.
  template<class Name> const PerformanceAdviserRuleId& getRuleId(const Name& rule) { return at(rule).id; }
  template<class Name> bool isRuleEnabled(const Name& rule) { return at(rule).isEnabled; }
  template<class Name> void setRuleEnabled(const Name& rule, bool enabled) { at(rule).isEnabled = enabled; }
  template<class Name> IPerformanceAdviserRule& getRule(const Name& rule) { return *at(rule).rule; }

  // What the rules have found, in their order. Those that are not enabled are passed over.
  Messages executeAllRules(ADocument& document) { return execute(document, rules_); }
  template<class Name> Messages executeRules(ADocument& document, const std::vector<Name>& names) {
    std::vector<Rule> rules;
    for (const Name& name : names) rules.push_back(at(name));
    return execute(document, rules);
  }
  void postWarning(const FailureMessage& message);  // called by rules
};

void addPerformanceRules(PerformanceAdviser& adviser);

}  // namespace Vantrel::Engine
