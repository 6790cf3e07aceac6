/*
 * Tests the adviser from the outside, with a rule of an add-in that logs its callbacks and with
 * the rules that the library brings. The fixture makes a new id and a new rule for each test, but
 * the adviser behind it is shared, so counts are compared with those at the start and not with
 * fixed numbers. The tests cover the life of an added rule, the calls that are refused, and what
 * the library's rules find in a small model.
 */
#include "interface/DB/adviser/PerformanceAdviser.h"
#include "engine/families/FamilyInstance.h"
#include "interface/DB/failures/FailureDefinition.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Ids = std::vector<ElementId>;
using Found = BuiltInFailures::PerformanceFailures;

// The log has one character for each callback: "<" at the start, "w" for a wall, "?" for another
// element, ">" at the end. The two flags are read anew at each call, so a test can change them
// between runs.
struct TallWalls : IPerformanceAdviserRule {  // warns of each wall that it is shown
  std::string log;
  bool checksElements = true, filters = true;
  std::function<void()> then;
  void InitCheck(const Ref<Document>&) override { log += "<"; }
  void FinalizeCheck(const Ref<Document>&) override { log += ">"; }
  void ExecuteElementCheck(const Ref<Document>& document, const Ref<Element>& element) override {
    log += as<Wall>(element) ? "w" : "?";
    // Runs before the warning is posted, so if it throws there is no warning for this element.
    if (then) then();
    if (!as<Wall>(element)) return;
    EXPECT_EQ(document, element->get_Document());
    PerformanceAdviser::GetPerformanceAdviser()->PostWarning(
        New<FailureMessage>(Found::TooLargeSketch)->SetFailingElement(element->get_Id()));
  }
  bool WillCheckElements() override { return checksElements; }
  Ref<ElementFilter> GetElementFilter(const Ref<Document>&) override {
    return filters ? New<ElementClassFilter>(typeOf<Wall>()) : nullptr;
  }
  String GetName() override { return "Tall walls"; }
  String GetDescription() override { return "finds walls"; }
};

struct Adviser : TestModel {
  const Ref<PerformanceAdviser> adviser = PerformanceAdviser::GetPerformanceAdviser();
  const PerformanceAdviserRuleId id{Guid::NewGuid()};
  const Ref<TallWalls> rule = New<TallWalls>();
  // Gives one list of elements for each message of the kind, so the size counts messages and not
  // elements. Runs of all rules need this, as the library's rules may add messages of other kinds.
  std::vector<Ids> elementsOf(const std::vector<Ref<FailureMessage>>& messages, const FailureDefinitionId& kind) {
    std::vector<Ids> all;
    for (const auto& m : messages)
      if (m->GetFailureDefinitionId() == kind) all.push_back(m->GetFailingElements());
    return all;
  }
};

TEST_F(Adviser, RunsTheRulesOfAddIns) {
  const Ids walls = changed([&] {
    const Ref<Wall> a = newWall(), b = newWall({0, 30, 0}, {5, 30, 0});
    return Ids{a->get_Id(), b->get_Id()};
  });
  const int own = adviser->GetNumberOfRules();
  adviser->AddRule(id, rule);
  EXPECT_EQ(adviser->GetNumberOfRules(), own + 1);
  // A new rule goes to the end of the list, so the count from before is its index, and one more is
  // out of range.
  EXPECT_EQ(adviser->GetRuleId(own), id);
  EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { adviser->GetRuleId(own + 1); }).get_ParamName(), "index");
  EXPECT_EQ(adviser->GetAllRuleIds().back(), id);
  EXPECT_EQ(adviser->GetRuleName(own), String("Tall walls"));
  EXPECT_EQ(adviser->GetRuleDescription(id), String("finds walls"));
  EXPECT_TRUE(adviser->WillRuleCheckElements(own));
  EXPECT_TRUE(as<ElementClassFilter>(adviser->GetElementFilterFromRule(id, document)));

  const auto messages = adviser->ExecuteRules(document, std::vector{id});
  EXPECT_EQ(rule->log, "<ww>");
  EXPECT_EQ(elementsOf(messages, Found::TooLargeSketch), (std::vector<Ids>{{walls[0]}, {walls[1]}}));
  EXPECT_EQ(messages[0]->GetSeverity(), FailureSeverity::Warning);
  EXPECT_EQ(elementsOf(adviser->ExecuteAllRules(document), Found::TooLargeSketch).size(), 2u);
  // The element type is spelled out because an empty braced list would fit both overloads, that of
  // places and that of ids.
  EXPECT_EQ(adviser->ExecuteRules(document, std::vector<int>()).size(), 0u);

  rule->log.clear();
  // Switched by place and asked by id, to show that both name the same rule. While it is off not
  // even InitCheck is called, so the log stays empty.
  adviser->SetRuleEnabled(own, false);
  EXPECT_FALSE(adviser->IsRuleEnabled(id));
  adviser->ExecuteAllRules(document);
  EXPECT_EQ(rule->log, "");
  adviser->SetRuleEnabled(id, true);
  rule->checksElements = false;
  adviser->ExecuteRules(document, std::vector{own});
  EXPECT_EQ(rule->log, "<>");
  rule->checksElements = true;
  rule->filters = false;
  adviser->ExecuteRules(document, std::vector{own});
  // The log still begins with the "<>" of the run before; only an element that is not a wall can
  // have added a "?".
  EXPECT_NE(rule->log.find('?'), std::string::npos) << "without a filter it sees everything";
  EXPECT_FALSE(adviser->GetElementFilterFromRule(own, document));
  adviser->DeleteRule(id);
  EXPECT_EQ(adviser->GetNumberOfRules(), own);
  // Detaches this object alone: it throws from now on, while a newly fetched one still answers.
  adviser->Dispose();
  EXPECT_THROW(adviser->GetNumberOfRules(), InvalidObjectException);
  EXPECT_EQ(PerformanceAdviser::GetPerformanceAdviser()->GetNumberOfRules(), own);
}

TEST_F(Adviser, RefusesWhatHasNoSense) {
  adviser->AddRule(id, rule);
  const Ref<FailureMessage> warning = New<FailureMessage>(Found::TooLargeSketch);
  EXPECT_THROW(adviser->AddRule(id, rule), ArgumentException);
  EXPECT_THROW(adviser->DeleteRule(PerformanceAdviserRuleId(Guid::NewGuid())), ArgumentException);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { adviser->AddRule(nullptr, rule); }).get_ParamName(), "id");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { adviser->AddRule(id, nullptr); }).get_ParamName(), "rule");
  // The nearest values outside the range at either end: one below the first place and one past the
  // last.
  for (const int index : {-1, adviser->GetNumberOfRules()})
    EXPECT_THROW(adviser->GetRuleName(index), ArgumentOutOfRangeException);
  EXPECT_THROW(adviser->PostWarning(warning), InvalidOperationException) << "no rule is at work";
  changed([&] { newWall(); });
  int refused = 0;
  // Called from within ExecuteElementCheck, that is, in the middle of a run. A nested run, closing
  // the document and a message that is not about performance are all refused there, but the rule
  // may delete itself, although its own code is still on the stack.
  rule->then = [&] {
    ++refused;
    EXPECT_THROW(adviser->ExecuteAllRules(document), InvalidOperationException);
    EXPECT_THROW(document->Close(false), InvalidOperationException);
    EXPECT_THROW(adviser->PostWarning(New<FailureMessage>(BuiltInFailures::DocumentFailures::DUMisbehavingUpdater)),
                 ArgumentException);
    adviser->DeleteRule(id);
    throw std::runtime_error("and then it fails");
  };
  EXPECT_EQ(thrownBy<ExternalApplicationException>([&] { adviser->ExecuteAllRules(document); }).get_Message(),
            "and then it fails");
  // There is one wall and the exception ends the run, so the callback is reached once. A zero
  // would mean that the refusals above were never tried.
  EXPECT_EQ(refused, 1);
  // Passes only if the failed run has left the adviser free and the rule is really deleted;
  // otherwise its callback would throw again.
  EXPECT_NO_THROW(adviser->ExecuteAllRules(document)) << "it is ready for the next time";
}

TEST_F(Adviser, FindsWhatSlowsAModelDown) {
  // Taken while the model has no doors, to be compared further down with the run after they are
  // placed.
  const auto before = adviser->ExecuteAllRules(document);
  EXPECT_EQ(elementsOf(before, Found::WallsOverlap).size(), 0u);
  Ref<Wall> wall, crossing, along, above;
  Ref<FamilyInstance> door, twin;
  changed([&] {
    // Of the walls that meet this one, the crossing shares a single spot with it and the next one
    // only the end at x = 200. The last, drawn backwards from 150 to 120, lies along it for 30
    // units, and is the only one to be reported as overlapping.
    wall = newWall({0, 0, 0}, {200, 0, 0});
    crossing = newWall({5, -5, 0}, {5, 5, 0});
    newWall({200, 0, 0}, {300, 0, 0});
    along = newWall({150, 0, 0}, {120, 0, 0});
    door = newDoor(wall, {20, 0, 0});
    // At the same place in the same wall as the door before it, so these two are duplicates; the
    // door at x = 30 is not.
    twin = newDoor(wall, {20, 0, 0});
    newDoor(wall, {30, 0, 0});
  });
  const auto found = adviser->ExecuteAllRules(document);
  EXPECT_EQ(elementsOf(found, Found::WallsOverlap), (std::vector<Ids>{{wall->get_Id(), along->get_Id()}}));
  EXPECT_EQ(elementsOf(found, Found::DuplicateInstances), (std::vector<Ids>{{door->get_Id(), twin->get_Id()}}));
  EXPECT_EQ(elementsOf(found, Found::HostHasTooManyInserts).size(), 0u);
  // Looks only at the first message of the kind, which lists the unused types together. No such
  // message counts as not unused.
  const auto unused = [&](const std::vector<Ref<FailureMessage>>& messages) {
    const auto all = elementsOf(messages, Found::UnusedTypesInTheProject);
    return !all.empty() && std::count(all[0].begin(), all[0].end(), doorType->get_Id()) > 0;
  };
  EXPECT_TRUE(unused(before));
  EXPECT_FALSE(unused(found));
  changed([&] {
    // The doors stand 0.08 apart, from y = -4 to y = 3.92, so that no two coincide and all lie
    // within the wall, which runs from -5 to 5. A hundred are still accepted; the one at 4.5 is
    // the 101st and brings the warning.
    for (int i = 0; i < 100; ++i) newDoor(crossing, {5, -4 + i * 0.08, 0});
  });
  EXPECT_EQ(elementsOf(adviser->ExecuteAllRules(document), Found::HostHasTooManyInserts).size(), 0u);
  changed([&] { newDoor(crossing, {5, 4.5, 0}); });
  EXPECT_EQ(elementsOf(adviser->ExecuteAllRules(document), Found::HostHasTooManyInserts),
            (std::vector<Ids>{{crossing->get_Id()}}));
}
