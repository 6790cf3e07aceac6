// What must hold of each deed alone. Those of a new subject are tried as soon as they are told.
#include "interface/testing/deeds.h"
#include <optional>
#include "engine/elements/Element.h"
#include "engine/families/Family.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/groups/Group.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct Deeds : testing::TestWithParam<const Subject*> {
  static void prepare(Doer& doer) {
    for (int i = 0; i < 2; ++i) doer.changed([&] { GetParam()->add(doer); });
  }
  // The first seed with which it changes something, as people want it: nothing is wrong with the model afterwards.
  static std::optional<unsigned> findSeed(Doer& doer, const Deed& deed) {
    eng::ADocument& model = doer.document->native();
    constexpr unsigned kTries = 100;
    std::string refusal = "it changes nothing";
    for (unsigned seed = 0; seed < kTries; ++seed) {
      const std::string before = pictureOf(model);
      DB::Transaction t(doer.document, deed.name);
      t.Start();
      doer.begin(seed);
      try {
        deed.run(doer);
      } catch (const Exceptions::ApplicationException& x) {
        refusal = x.what();
        continue;
      }
      const std::size_t steps = model.undoNames().size();
      if (t.Commit() != TransactionStatus::Committed || pictureOf(model) == before) continue;
      if (model.undoNames().size() == steps) continue;  // what follows from it has taken it back
      EXPECT_TRUE(model.undo());
      EXPECT_EQ(pictureOf(model), before);
      return seed;
    }
    ADD_FAILURE() << deed.name << " does nothing, whatever is chosen: " << refusal;
    return std::nullopt;
  }
};

// A deed that fails leaves the model as it was: one that renews it at once throws and takes back what it wrote; what
// the others wrote goes with their transaction. And all of them work in a project as people begin it.
TEST_P(Deeds, LeaveNothingBehindWhenTheyFail) {
  Doer doer("Default");
  eng::ADocument& model = doer.document->native();
  prepare(doer);
  for (const Deed& deed : GetParam()->deeds) {
    SCOPED_TRACE(deed.name);
    const auto seed = findSeed(doer, deed);
    if (!seed) continue;
    const std::string before = pictureOf(model);
    DB::Transaction t(doer.document, deed.name);
    t.Start();
    doer.repeat(*seed, doer.chosen());
    model.failNextRegeneration(eng::Err::Failed);
    try {
      deed.run(doer);
    } catch (const Exceptions::ApplicationException&) {
      EXPECT_TRUE(pictureOf(model) == before) << "it threw and left something behind";
    }
    t.Commit();  // what was written now is renewed now
    ASSERT_TRUE(pictureOf(model) == before);
  }
}

// Whoever changes a member of a group or an array gets what he would get outside: the others follow him, not he them.
TEST_P(Deeds, DoTheSameWhereTheModelIsRepeated) {
  Doer doer("Default");
  eng::ADocument& model = doer.document->native();
  prepare(doer);
  using Values = std::map<std::pair<ElementId, std::string>, std::string>;
  struct Tried {
    const Deed* deed;
    unsigned seed;
    std::vector<ElementId> chosen;
    Values outside;
  };
  bool isSetter = true;  // it neither made nor deleted elements
  const auto changesOf = [&](const Deed& deed) {
    Values changes;
    DB::Transaction t(doer.document, deed.name);
    t.Start();
    deed.run(doer);
    doer.document->Regenerate();
    isSetter = true;
    for (const auto& [id, before, now] : model.changedSince(0)) {
      isSetter &= before && now;
      if (!before || !now || eng::cast<eng::Family>(now)) continue;
      for (const eng::Field& f : now->getRuntimeClass().fields) {
        const bool isRounded = f.traits.placed == eng::Placed::Point && f.storage == StorageType::None;
        if (f.type->holdsIds || isRounded || f.equal(*before, *now)) continue;
        Vantrel::Writer w;
        const auto* curve = f.type->isCurve ? static_cast<const eng::CurvePtr*>(f.of(*now)) : nullptr;
        if (curve && *curve && (*curve)->isBound()) {  // what lies in a group is worked out from there
          for (const eng::geo::Vec& end : {(*curve)->from(), (*curve)->to()})
            for (const double x : {end.x, end.y, end.z}) w.put(std::llround(x * 1e4));
        } else f.type->write(f.of(*now), w);
        changes[{id, f.name}] = std::move(w.bytes());
      }
    }
    return changes;
  };
  std::vector<Tried> setters;
  for (const Deed& deed : GetParam()->deeds) {
    const auto seed = findSeed(doer, deed);
    if (!seed) continue;
    const std::vector<ElementId> chosen = doer.chosen();
    doer.repeat(*seed, chosen);
    Values changes = changesOf(deed);
    if (isSetter) setters.push_back({&deed, *seed, chosen, std::move(changes)});
  }
  const auto all = New<ElementSet>();
  model.elements().each([&](const eng::Element& e) {
    const bool isAlwaysThere = e.getNeeded() == eng::Needed::Always;  // as base points are: there is no second one
    if (const Ref<Element> shown = doer.document->get_Element(e.id()); shown && e.canBeMoved() && !isAlwaysThere)
      all->Insert(shown);
  });
  const auto expectSame = [&](const char* where) {
    for (const Tried& t : setters) try {
        doer.repeat(t.seed, t.chosen);
        const Values inside = changesOf(*t.deed);
        for (const auto& [place, value] : t.outside) {
          const auto same = inside.find(place);
          EXPECT_TRUE(same != inside.end() && same->second == value)
              << where << ' ' << t.deed->name << ": " << place.second << " of " << place.first.get_IntegerValue();
        }
      } catch (const Exceptions::ApplicationException& x) {
        ADD_FAILURE() << where << ' ' << t.deed->name << " refuses: " << x.what();
      }
  };
  const Ref<Group> whole = doer.changed([&] { return doer.create()->NewGroup(all); });
  const Ref<Group> second = doer.changed([&] {
    return doer.create()->PlaceGroup({10'000, 0, 0}, whole->get_GroupType());
  });
  ASSERT_EQ(second->get_Members()->get_Size(), whole->get_Members()->get_Size());
  expectSame("in a group");
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(model.undo());
  const Ref<LinearArray> inARow = doer.changed([&] { return doer.document->Array(all, 2, false, XYZ(10'000, 0, 0)); });
  ASSERT_EQ(inARow->get_NumMembers(), 2);
  expectSame("in an array");
}

INSTANTIATE_TEST_SUITE_P(Of, Deeds, testing::ValuesIn(Subject::all()),
                         [](const auto& subject) { return std::string(subject.param->name); });
