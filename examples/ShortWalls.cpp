// A rule for the performance adviser: it finds walls that are too short to be meant. The add-in runs it whenever a
// document is saved under a new name, and writes into the journal what it has found.
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <string>
#include <vector>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// At startup a warning and a rule are registered with the performance adviser; each save under a
// new name runs the rule over the document and writes a journal line for each message, with the
// number of walls. The adviser drives the rule in a fixed order: InitCheck, ExecuteElementCheck
// for each wall the filter lets through, then FinalizeCheck, which posts what was gathered. The
// two ids tie the parts together: the first names the warning, the second the rule.
static const FailureDefinitionId shortWalls(Guid("8f3b0d6a-52c7-4e19-b0a4-7c1d9e2f5a11"));
static const PerformanceAdviserRuleId shortWallsRule(Guid("c6a1e4d2-90b8-4f35-8d7e-3b5f2a6c7d12"));

class ShortWallsRule : public IPerformanceAdviserRule {
  // One rule object serves all runs, so InitCheck has to empty this, or walls from an earlier run
  // would be reported again.
  std::vector<ElementId> found_;
public:
  bool WillCheckElements() override { return true; }
  Ref<ElementFilter> GetElementFilter(const Ref<Document>&) override { return New<ElementClassFilter>(typeOf<Wall>()); }
  void InitCheck(const Ref<Document>&) override { found_.clear(); }
  void ExecuteElementCheck(const Ref<Document>&, const Ref<Element>& wall) override {
    // Lengths are in feet, and a wall of exactly one foot passes.
    if (wall->get_Parameter(BuiltInParameter::CURVE_ELEM_LENGTH)->AsDouble() < 1) found_.push_back(wall->get_Id());
  }
  void FinalizeCheck(const Ref<Document>&) override {
    if (!found_.empty())
      PerformanceAdviser::GetPerformanceAdviser()->PostWarning(
          New<FailureMessage>(shortWalls)->SetFailingElements(found_));
  }
  String GetName() override { return "Short walls"; }
  String GetDescription() override { return "Finds walls that are shorter than a foot."; }
};

class ShortWalls : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    // The definition has to be there before FinalizeCheck can post a message with its id.
    FailureDefinition::CreateFailureDefinition(shortWalls, FailureSeverity::Warning, "Walls are shorter than a foot.");
    PerformanceAdviser::GetPerformanceAdviser()->AddRule(shortWallsRule, New<ShortWallsRule>());
    application->add_DocumentSavingAs([application](auto&, const Ref<Events::DocumentSavingAsEventArgs>& saving) {
      const auto adviser = PerformanceAdviser::GetPerformanceAdviser();
      for (const Ref<FailureMessage>& m : adviser->ExecuteRules(saving->get_Document(), std::vector{shortWallsRule}))
        application->WriteJournalComment(m->GetDescriptionText() + " " + std::to_string(m->GetFailingElements().size()),
                                         false);
    });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    // The adviser outlives the add-in, so the rule must not stay behind.
    PerformanceAdviser::GetPerformanceAdviser()->DeleteRule(shortWallsRule);
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(ShortWalls, "Short walls", "2d9f7b30-6e4c-4a8d-91f5-0c8b3e7a5d13", "Tarsil examples")
