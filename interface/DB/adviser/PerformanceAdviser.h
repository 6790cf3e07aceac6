// Finds what makes a model slow, by rules of the library and of add-ins.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Object.h"
#include "runtime/PerformanceAdviserRuleId.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class PerformanceAdviser;
}
namespace Vantrel::Tarsil::DB {

class Document;
class Element;
class ElementFilter;
class FailureMessage;

// Implemented by add-ins that look for what makes a document slow. What a rule finds it gives to
// PerformanceAdviser::PostWarning.
class IPerformanceAdviserRule : public virtual Object {
public:
  virtual void InitCheck(const Ref<Document>& document) = 0;
  virtual void FinalizeCheck(const Ref<Document>& document) = 0;
  virtual void ExecuteElementCheck(const Ref<Document>& document, const Ref<Element>& element) = 0;
  virtual bool WillCheckElements() = 0;  // false: only the first two are called
  virtual Ref<ElementFilter> GetElementFilter(const Ref<Document>& document) = 0;  // null: all elements
  virtual String GetName() = 0;
  virtual String GetDescription() = 0;
};

// Looks for what makes documents slow, by rules that it has and others that add-ins bring. A rule is named by its id or
// by its place in the list.
class PerformanceAdviser : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::PerformanceAdviser> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::PerformanceAdviser;
  explicit PerformanceAdviser(Engine& adviser);
  static Ref<PerformanceAdviser> GetPerformanceAdviser();
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }

  void AddRule(const PerformanceAdviserRuleId& id, const Ref<IPerformanceAdviserRule>& rule);
  void DeleteRule(const PerformanceAdviserRuleId& id);
  int GetNumberOfRules() const;
  PerformanceAdviserRuleId GetRuleId(int index) const;
  std::vector<PerformanceAdviserRuleId> GetAllRuleIds() const;
  bool IsRuleEnabled(const PerformanceAdviserRuleId& id) const;
  bool IsRuleEnabled(int index) const;
  void SetRuleEnabled(const PerformanceAdviserRuleId& id, bool enabled);
  void SetRuleEnabled(int index, bool enabled);
  bool WillRuleCheckElements(int index) const;
  bool WillRuleCheckElements(const PerformanceAdviserRuleId& id) const;
  Ref<ElementFilter> GetElementFilterFromRule(int index, const Ref<Document>& document) const;  // null: all elements
  Ref<ElementFilter> GetElementFilterFromRule(const PerformanceAdviserRuleId& id, const Ref<Document>& document) const;
  String GetRuleName(int index) const;
  String GetRuleName(const PerformanceAdviserRuleId& id) const;
  String GetRuleDescription(int index) const;
  String GetRuleDescription(const PerformanceAdviserRuleId& id) const;

  // What the rules have found. Those that are not enabled are passed over.
  std::vector<Ref<FailureMessage>> ExecuteAllRules(const Ref<Document>& document);
  std::vector<Ref<FailureMessage>> ExecuteRules(const Ref<Document>& document, const std::vector<int>& rules);
  std::vector<Ref<FailureMessage>> ExecuteRules(const Ref<Document>& document,
                                                const std::vector<PerformanceAdviserRuleId>& rules);
  void PostWarning(const Ref<FailureMessage>& message);  // by a rule that is being executed
};

class PerformanceAdviserRules {  // the rules that are there from the beginning have no names of their own
  PerformanceAdviserRules() = delete;
};

}  // namespace Vantrel::Tarsil::DB
