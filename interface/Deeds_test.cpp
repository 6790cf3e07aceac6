// What must hold of each deed alone. Those of a new subject are tried as soon as they are told.
#include "interface/testing/deeds.h"
#include <optional>
#include "engine/arrays/BaseArray.h"
#include "engine/curtains/GridBorder.h"
#include "engine/families/Family.h"
#include "engine/parameters/parameters.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/otherPlace.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Each test runs once for each subject. Its deeds are tried one after another on the same model,
// so whatever a test does with a deed has to be taken back before the next one.
struct Deeds : testing::TestWithParam<const Subject*> {
  static void prepare(Doer& doer) {
    for (int i = 0; i < 2; ++i) doer.changed([&] { GetParam()->add(doer); });
  }
  // Collects what can be put into a group or an array. Engine elements for which get_Element shows
  // nothing are left out, as are those that cannot be moved.
  static Ref<ElementSet> allThatStands(const Doer& doer) {
    const auto all = New<ElementSet>();
    doer.document->native().elements().each([&](const eng::Element& e) {
      const bool isAlwaysThere = e.getNeeded() == eng::Needed::Always;  // as base points are: there is no second one
      if (const Ref<Element> shown = doer.document->get_Element(e.id()); shown && e.canBeMoved() && !isAlwaysThere)
        all->Insert(shown);
    });
    return all;
  }
  // Groups the elements, then places the same group type again 10,000 further along x, clear of
  // the first. These are two transactions, so whoever wants the model back as it was must undo
  // twice.
  static std::pair<Ref<Group>, Ref<Group>> placeTwice(Doer& doer, const Ref<ElementSet>& all) {
    const Ref<Group> one = doer.changed([&] { return doer.create()->NewGroup(all); });
    const XYZ aside = as<LocationPoint>(one->get_Location())->get_Point() + XYZ(10'000, 0, 0);
    return {one, doer.changed([&] { return doer.create()->PlaceGroup(aside, one->get_GroupType()); })};
  }
  // The first seed with which it changes something, as people want it: nothing is wrong with the model afterwards.
  static std::optional<unsigned> findSeed(Doer& doer, const Deed& deed) {
    eng::ADocument& model = doer.document->native();
    constexpr unsigned kTries = 100;
    // Replaced by the message of the latest refusal, so that the failure at the end tells why no
    // seed would do.
    std::string refusal = "it changes nothing";
    for (unsigned seed = 0; seed < kTries; ++seed) {
      const std::string before = pictureOf(model);
      DB::Transaction t(doer.document, deed.name);
      t.Start();
      // The seed determines what the deed picks. Callers read doer.chosen() right after findSeed
      // returns, while it still tells the picks of the seed that worked.
      doer.begin(seed);
      try {
        deed.run(doer);
      } catch (const Exceptions::ApplicationException& x) {
        refusal = x.what();
        // The transaction was not committed, so leaving its scope drops what the deed wrote before
        // it threw, and the next seed meets the same model.
        continue;
      }
      const std::size_t steps = model.undoNames().size();
      if (t.Commit() != TransactionStatus::Committed || pictureOf(model) == before) continue;
      // Without a step of its own to take back, undo() below would take back an earlier
      // transaction, such as one from prepare.
      if (model.undoNames().size() == steps) continue;  // what follows from it has taken it back
      // The search leaves no trace: callers get the model as it was and run the deed again
      // themselves.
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
  int number = 0;
  for (const Deed& deed : GetParam()->deeds) {
    // The number goes up for skipped deeds as well, so a deed keeps its number whichever are
    // tried.
    if (!Vantrel::isTried(number++)) continue;
    SCOPED_TRACE(deed.name);
    const auto seed = findSeed(doer, deed);
    if (!seed) continue;
    const std::string before = pictureOf(model);
    DB::Transaction t(doer.document, deed.name);
    t.Start();
    doer.repeat(*seed, doer.chosen());
    // Strikes the next regeneration, wherever that comes: within the deed if it regenerates by
    // itself, otherwise at the commit below.
    model.failNextRegeneration(eng::Err::Failed);
    try {
      deed.run(doer);
    } catch (const Exceptions::ApplicationException&) {
      // Looked at while the transaction is still open, so the deed itself must have taken its
      // writing back; the commit has no part in it yet.
      EXPECT_TRUE(pictureOf(model) == before) << "it threw and left something behind";
    }
    t.Commit();  // what was written now is renewed now
    // Ends the test at once, because later deeds would start from a model that is no longer the
    // one prepared.
    ASSERT_TRUE(pictureOf(model) == before);
  }
}

// Whoever changes a member of a group or an array gets what he would get outside: the others follow him, not he them.
TEST_P(Deeds, DoTheSameWhereTheModelIsRepeated) {
  Doer doer("Default");
  eng::ADocument& model = doer.document->native();
  prepare(doer);
  using Values = std::map<std::pair<ElementId, std::string>, std::string>;
  // What a deed did outside any group, with the seed and picks needed to do exactly the same
  // inside one.
  struct Tried {
    const Deed* deed;
    unsigned seed;
    std::vector<ElementId> chosen;
    Values outside;
  };
  bool isSetter = true;  // it neither made nor deleted elements
  std::vector<OtherPlace> others;
  // Runs a deed and returns the new value of each changed field as text, by element and field
  // name. The transaction is never committed, so the changes must be read before it goes out of
  // scope. It also sets isSetter, which holds for the latest run only.
  const auto changesOf = [&](const Deed& deed) {
    Values changes;
    DB::Transaction t(doer.document, deed.name);
    t.Start();
    deed.run(doer);
    doer.document->Regenerate();
    isSetter = true;
    // An element without a before was made and one without a now was deleted; either turns
    // isSetter off. While others is still empty, as in the first runs, nothing is compared with
    // another place.
    for (const auto& [id, before, now] : model.changedSince(0)) {
      isSetter &= before && now;
      if (!before || !now || eng::cast<eng::Family>(now)) continue;
      for (const OtherPlace& other : others) other.expectLike(*before, *now, deed.name);
      for (const eng::Field& f : now->getRuntimeClass().fields) {
        // Fields that hold ids are kept out of the values compared between outside and inside.
        if (!f.type->holdsIds && !f.equal(*before, *now)) changes[{id, f.name}] = OtherPlace::tell(*now, f);
      }
    }
    return changes;
  };
  std::vector<Tried> setters, makers;
  int number = 0;
  for (const Deed& deed : GetParam()->deeds) {
    if (!Vantrel::isTried(number++)) continue;
    const auto seed = findSeed(doer, deed);
    if (!seed) continue;
    const std::vector<ElementId> chosen = doer.chosen();
    doer.repeat(*seed, chosen);
    Values changes = changesOf(deed);
    (isSetter ? setters : makers).push_back({&deed, *seed, chosen, std::move(changes)});
  }
  // Gathered once, before anything is grouped, and used again for the array after the groups have
  // been undone.
  const Ref<ElementSet> all = allThatStands(doer);
  // Repeats each setter and asks that every value it changed outside comes out the same inside.
  // What changes inside beyond that is no failure, and a deed that refuses does not stop the
  // others.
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
  const auto [whole, second] = placeTwice(doer, all);
  ASSERT_EQ(second->get_Members()->get_Size(), whole->get_Members()->get_Size());
  others.push_back(OtherPlace::of(model, *whole, *second));
  expectSame("in a group");
  for (const Tried& t : makers) try {  // what comes and goes does so in both places
      DB::Transaction transaction(doer.document, t.deed->name);
      transaction.Start();
      doer.repeat(t.seed, t.chosen);
      t.deed->run(doer);
      doer.document->Regenerate();
      // Both groups are looked up afresh, since the deed may have deleted one; the places are
      // compared only if both are left.
      const auto* one = model.find<eng::ElementGroup>(whole->get_Id());
      const auto* other = model.find<eng::ElementGroup>(second->get_Id());
      if (one && other) OtherPlace::expectTheSameThere(*one, *other, t.deed->name);
    } catch (const Exceptions::ApplicationException&) {}  // there, it may be refused
  // The pairs belong to the groups that are about to go. The two undos match the two transactions
  // of placeTwice, which are still the latest because nothing since was committed.
  others.clear();
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(model.undo());
  // The 2 counts the original, so there is one copy, 10,000 along x. The transform given to
  // OtherPlace below must be the same shift.
  const Ref<LinearArray> inARow = doer.changed([&] { return doer.document->Array(all, 2, false, XYZ(10'000, 0, 0)); });
  ASSERT_EQ(inARow->get_NumMembers(), 2);
  const auto& row = model.at<eng::BaseArray>(inARow->get_Id());
  others.push_back({model, row.positions[0].slots, row.positions[1].slots, eng::geo::Trf::move({10'000, 0, 0})});
  expectSame("in an array");
}

// --- what is tried and taken back

struct Said {
  // One stored field: who names class, field and element, what holds the bytes written for it.
  std::string who, what;
  friend bool operator==(const Said&, const Said&) = default;
};
// Everything stored of a model. Who is who does not depend on the ids that others have used up.
static std::vector<Said> tellAll(const eng::ADocument& model) {
  // Replaces ids by the order in which elements are visited: 812, 815 and 990 become 0, 1 and 2.
  // Two runs that used up different ids can then be compared. An id that names no element stays as
  // it is.
  std::map<ElementId, ElementId> places;
  model.elements().each([&](const eng::Element& e) { places.emplace(e.id(), ElementId(int(places.size()))); });
  const auto placeOf = [&](ElementId id) {
    const auto known = places.find(id);
    return known == places.end() ? id : known->second;
  };
  std::vector<Said> all;
  model.elements().each([&](const eng::Element& e) {
    // The ids are rewritten in a copy, so the model itself is not touched.
    const Vantrel::Owner<eng::Element> copy = eng::ARuntimeClass::copyOf(e);
    for (const eng::Field& f : e.getRuntimeClass().fields) {
      if (f.type == &eng::fieldType<Vantrel::Arr<eng::KnownSide>>()) continue;  // a grid notes when it has looked again
      if (f.type->holdsIds) f.type->mapIds(f.of(*copy), placeOf);
      Vantrel::Writer w;
      f.type->write(f.of(*copy), w);
      all.push_back({e.getRuntimeClass().name + "::" + f.name + " of " + std::string(placeOf(e.id()).ToString()),
                     std::move(w.bytes())});
    }
  });
  return all;
}
// Names the first entry that differs, or returns an empty string if all agree. A different number
// of entries is reported only if the common part is equal.
static std::string findOther(const std::vector<Said>& now, const std::vector<Said>& ought) {
  for (std::size_t i = 0; i < std::min(now.size(), ought.size()); ++i)
    if (!(now[i] == ought[i])) return now[i].who + (now[i].who == ought[i].who ? "" : " in place of " + ought[i].who);
  return now.size() == ought.size() ? "" : "there are more or less";
}

static void raiseStoreys(Doer& d) {
  // The levels are collected first, so that none is changed while the elements are being visited.
  std::vector<Ref<Level>> all;
  d.document->native().each<eng::Level>([&](const eng::Level& e) { all.push_back(wrap<Level>(&e)); });
  for (const Ref<Level>& level : all) level->set_Elevation(level->get_Elevation() + 1);
}
static void look(Doer& d) {
  // Needs a transaction that is already open, as outcomeWith provides; the trial is left without a
  // commit.
  SubTransaction trial(d.document);
  trial.Start();
  d.document->Regenerate();
}  // which takes back what has followed by then
static void tryHigherStoreys(Doer& d) {
  SubTransaction trial(d.document), inner(d.document);
  trial.Start();
  for (int i = 0; i < 2; ++i) {
    inner.Start();
    raiseStoreys(d);
    d.document->Regenerate();
    // The first raise is committed into the trial, the second is still open when the trial is
    // rolled back. Levels that stand 2 higher by then must come down again through both.
    if (i == 0) inner.Commit();
  }
  trial.RollBack();
}

// What somebody has done stands as if he had tried nothing after it.
TEST_P(Deeds, LeadToTheSameWhateverIsTriedAfterThem) {
  Doer doer("Default");
  eng::ADocument& model = doer.document->native();
  prepare(doer);
  // The wall runs from x = -200 to -180 with the door at -190. A move by 100 would put it at -90,
  // past the wall's end, so the third trial must be refused.
  const ElementId door = doer.changed([&] {
    doer.begin(0);
    const auto on = doer.one<Level>();
    const auto wall = doer.create()->NewWall(Line::get_Bound({-200, 0, 0}, {-180, 0, 0}), on, false);
    const auto type = doer.oneOf(BuiltInCategory::OST_Doors);
    return doer.create()
        ->NewFamilyInstance({-190, 0, 0}, type, wall, on, Structure::StructuralType::NonStructural)
        ->get_Id();
  });
  const std::pair<const char*, std::function<void()>> trials[]{
      {"a look", [&] { look(doer); }},
      {"higher storeys", [&] { tryHigherStoreys(doer); }},
      {"a door beyond its wall",
       [&] {
         EXPECT_FALSE(doer.document->Move(door, {100, 0, 0}));
       }},
  };
  std::vector<Deed> deeds{{"Level.Elevation", raiseStoreys}};  // of all on which something stands
  deeds.insert(deeds.end(), GetParam()->deeds.begin(), GetParam()->deeds.end());
  int number = 0;
  for (const Deed& deed : deeds) {
    if (!Vantrel::isTried(number++)) continue;
    const auto seed = findSeed(doer, deed);
    if (!seed) continue;
    const std::vector<ElementId> chosen = doer.chosen();
    // Does the deed, then the trial if there is one, commits, tells the whole model and undoes it,
    // so that each outcome starts from the same model.
    const auto outcomeWith = [&](const std::function<void()>& tried) {
      DB::Transaction t(doer.document, deed.name);
      t.Start();
      doer.repeat(*seed, chosen);
      deed.run(doer);
      if (tried) tried();
      EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
      std::vector<Said> all = tellAll(model);
      EXPECT_TRUE(model.undo());
      return all;
    };
    // Two runs without a trial show which entries differ anyway. Where they do, the entry is set
    // to the expected one below and thus not compared. The sizes must agree, as again is read by
    // the same index.
    const std::vector<Said> ought = outcomeWith(nullptr), again = outcomeWith(nullptr);
    ASSERT_EQ(again.size(), ought.size()) << deed.name;
    for (const auto& [what, tried] : trials) {
      std::vector<Said> now = outcomeWith(tried);
      for (std::size_t i = 0; i < std::min(now.size(), ought.size()); ++i)
        if (!(again[i] == ought[i])) now[i] = ought[i];  // new names and identities
      EXPECT_EQ(findOther(now, ought), "") << deed.name << ", then " << what;
    }
  }
}

// Parameters that each member of a group holds for itself, so a change need not reach the other
// place.
static bool isOwnParameter(ElementId id) {
  using enum BuiltInParameter;
  static constexpr BuiltInParameter all[]{ALL_MODEL_MARK, ALL_MODEL_INSTANCE_COMMENTS, PHASE_CREATED, PHASE_DEMOLISHED,
                                          ELEM_PARTITION_PARAM,
                                          // names and numbers, of which each element has one
                                          DATUM_TEXT, ROOM_NUMBER, POINT_NAME_PARAM, QYN_SYSTEM_NAME_PARAM,
                                          QYN_ELEC_PANEL_NAME, POINTCLOUDINSTANCE_NAME, RASTER_SYMBOL_FILENAME};
  return std::ranges::any_of(all, [&](BuiltInParameter own) { return id == own; });
}
// Values that a parameter could have instead: some will do.
static std::vector<eng::ParameterValue> othersFor(const eng::ADocument& model, const eng::ParameterValue& value) {
  // The value has one type, so at most one branch fills the list: 3 gives 4, 2, 5, 0 and 1, while
  // 2.0 gives 2.25, 1.75, 3.5 and 1.5. For an id it is up to six other elements of the named one's
  // class, and none if it names no element.
  std::vector<eng::ParameterValue> others;
  if (const int* i = std::get_if<int>(&value)) others = {*i + 1, *i - 1, *i + 2, 0, 1};
  if (const double* x = std::get_if<double>(&value)) others = {*x + 0.25, *x - 0.25, *x * 1.25 + 1, *x * 0.75};
  if (std::get_if<std::string>(&value)) others = {std::string("Another")};
  const ElementId* id = std::get_if<ElementId>(&value);
  if (const eng::Element* named = id ? model.find(*id) : nullptr)
    model.elements().each(named->getRuntimeClass(), [&](const eng::Element& e) {
      if (&e != named && others.size() < 6) others.push_back(e.id());
    });
  return others;
}

// One thing of each kind, and all that can be set of it.
TEST_P(Deeds, ShareEachParameterAmongAllPlacesOfAGroup) {
  Doer doer("Default");
  eng::ADocument& model = doer.document->native();
  prepare(doer);
  const auto [one, other] = placeTwice(doer, allThatStands(doer));
  const OtherPlace there = OtherPlace::of(model, *one, *other);
  // An id read in the second place is turned into that of its counterpart in the first, so that a
  // reference to a fellow member compares equal.
  const auto valueOf = [&](const eng::Element* e, ElementId parameter) {
    eng::ParameterValue value = eng::getParameterValue(*e, parameter);
    if (ElementId* named = std::get_if<ElementId>(&value)) *named = there.seenFromFirst(*named);
    return value;
  };
  // True only if the value was accepted, the model regenerated and the element still stands in
  // both places, since a new value may delete it.
  const auto set = [&](ElementId id, ElementId parameter, const eng::ParameterValue& value) {
    try {
      return eng::setParameterValue(*model.find(id), parameter, value) == eng::Err::None &&
             (doer.document->Regenerate(), model.find(id) && there.find(id));
    } catch (const Exceptions::ApplicationException&) { return false; }
  };
  std::set<std::pair<const void*, ElementId>> known;
  for (const ElementId id : there.first.ids()) {
    const eng::Element& first = *model.find(id);
    if (!there.find(id) || eng::cast<eng::DBView>(&first)) continue;
    // Only the first element of each class and category is tried.
    if (!known.insert({&first.getRuntimeClass(), first.getCategoryId()}).second) continue;
    // The list is taken before anything is set; from then on the element is looked up by its id
    // each time and not reached through first.
    for (const ElementId parameter : eng::publicListParams(first)) {
      if (eng::getCarriedParam(*model.find(id), parameter).readOnly || isOwnParameter(parameter)) continue;
      const eng::ParameterValue before = valueOf(model.find(id), parameter);
      for (const eng::ParameterValue& value : othersFor(model, before)) {
        DB::Transaction t(doer.document, "Set");
        t.Start();
        if (!set(id, parameter, value)) continue;
        const eng::ParameterValue now = valueOf(model.find(id), parameter);
        // A value that was accepted but changed nothing proves nothing, so the next is tried.
        // Leaving the loop body drops the uncommitted transaction in either case.
        if (eng::almostEqual(now, before)) continue;
        const auto* info = infoOf(BuiltInParameter(parameter.get_IntegerValue()));
        EXPECT_TRUE(eng::almostEqual(now, valueOf(there.find(id), parameter)))
            << model.find(id)->getRuntimeClass().name << ": " << (info ? info->label : "a parameter of its own");
        // One value that takes effect is enough for this parameter.
        break;
      }
    }
  }
}

// The subject's name becomes part of the test's name, so it must be unique and consist of letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(Of, Deeds, testing::ValuesIn(Subject::all()),
                         [](const auto& subject) { return std::string(subject.param->name); });
