// The rules that every document is measured by. A new one is a class here, and a line at the end.
#include "engine/adviser/PerformanceAdviser.h"
#include "engine/families/checks.h"
#include "engine/filters/filters.h"
#include "engine/hosts/HostObj.h"
#include "engine/types/ElementType.h"
#include "engine/walls/checks.h"

namespace Vantrel::Engine {

using Failures = Tarsil::DB::BuiltInFailures::PerformanceFailures;
using Ids = std::vector<ElementId>;

namespace {

// The limit itself is still allowed: 100 inserts pass, 101 give a warning.
constexpr std::size_t kManyInserts = 100;  // each of them is cut out of its host whenever that changes

class NamedRule : public IPerformanceAdviserRule {  // looks at the document as a whole
  // Only the pointers are kept, so the texts must live as long as the rule. Literals do.
  const char *name_, *description_;
public:
  NamedRule(const char* name, const char* description) : name_(name), description_(description) {}
  // Every step does nothing by default, and a rule overrides just those it needs.
  void initCheck(ADocument&) override {}
  void finalizeCheck(ADocument&) override {}
  void executeElementCheck(ADocument&, const Element&) override {}
  bool willCheckElements() override { return false; }
  FilterPtr getElementFilter(ADocument&) override { return {}; }
  std::string getName() override { return name_; }
  std::string getDescription() override { return description_; }
protected:
  // Works only while the adviser runs, since postWarning throws otherwise. The definition must
  // have the severity of a warning, or that throws as well.
  static void warn(const Tarsil::DB::FailureDefinitionId& id, const Ids& elements) {
    PerformanceAdviser::getPerformanceAdviser().postWarning(FailureMessage(id).setFailingElements(elements));
  }
};

template<class E> class RuleFor : public NamedRule {  // looks at all elements of a class
public:
  using NamedRule::NamedRule;
  // The cast relies on the filter below, which lets only elements of class E through. A rule that
  // overrides the filter must keep to that class. Rules write look and leave this method alone.
  void executeElementCheck(ADocument& document, const Element& e) final { look(document, static_cast<const E&>(e)); }
  bool willCheckElements() override { return true; }
  FilterPtr getElementFilter(ADocument&) override { return FilterPtr(new ElementClassFilter(classOf<E>())); }
protected:
  virtual void look(ADocument& document, const E& e) = 0;
};

struct TooManyInserts final : RuleFor<HostObj> {
  using RuleFor::RuleFor;
  void look(ADocument&, const HostObj& host) override {
    // One warning for each such host, posted at once.
    if (host.findInserts(true).size() > kManyInserts) warn(Failures::HostHasTooManyInserts, {host.id()});
  }
};

class UnusedTypes final : public RuleFor<ElementType> {
  // Gathered over all the types, so that one warning at the end names them all.
  Ids unused_;
public:
  using RuleFor::RuleFor;
  // The adviser keeps the same rule object for all runs, so what the last one found must go first.
  void initCheck(ADocument&) override { unused_.clear(); }
  void look(ADocument& document, const ElementType& type) override {
    bool isUsed = false;
    // Any reference counts as use, whatever element or field it comes from.
    document.elements().eachUser(type.id(), [&](const Element&, const Field&) { isUsed = true; });
    if (!isUsed) unused_.push_back(type.id());
  }
  void finalizeCheck(ADocument&) override {
    if (!unused_.empty()) warn(Failures::UnusedTypesInTheProject, unused_);
  }
};

// Elements that meet, as a transaction warns of them when it brings them together.
template<class T> class Meetings final : public NamedRule {
  // Held by reference, so the id that is passed must outlive the rule.
  const Tarsil::DB::FailureDefinitionId& id_;
public:
  Meetings(const char* name, const char* description, const Tarsil::DB::FailureDefinitionId& id)
      : NamedRule(name, description),
        id_(id) {}
  // The work is done here because a NamedRule is given no elements. The document's overview has
  // the groups, and each of them gets a warning of its own.
  void finalizeCheck(ADocument& document) override {
    for (const Ids& group : document.overview<T>().meeting()) warn(id_, group);
  }
};

}  // namespace

// The order here is the order in which the rules run, and also their index: overlapping walls have
// 0, unused types 3. A new rule at the end leaves these as they are.
void addPerformanceRules(PerformanceAdviser& adviser) {
  const auto add = [&](const char* id, IPerformanceAdviserRule* rule) {
    // Each id must be new, as addRule throws for one that is there already. The rule is handed to
    // a RefPtr, which the adviser's list then shares.
    adviser.addRule(PerformanceAdviserRuleId(Tarsil::Guid(id)), RefPtr(rule));
  };
  add("9f084586-a957-4c78-9592-5c48046a0b73",
      new Meetings<OverlappingWalls>("Walls overlap",
                                     "Walls that stand in each other are joined and cut again and again.",
                                     Failures::WallsOverlap));
  add("f76da187-1c36-484d-a4e2-926d56b9102a",
      new Meetings<SamePlaces>("Duplicate instances", "Instances of one type in the same place count twice.",
                               Failures::DuplicateInstances));
  add("b1de1a47-1553-4908-b0dc-536c50b8aca7",
      new TooManyInserts("Hosts with too many inserts",
                         "A host is cut again for each insert when one of them changes."));
  add("62e19de7-0ff5-434c-a5a4-b1972aa2e641",
      new UnusedTypes("Unused types", "Types that no element has make the document larger than it need be."));
}

}  // namespace Vantrel::Engine
