// Nothing goes without a word: where the shape of a thing cannot follow a value, the value is refused, or somebody is
// told.
#include <random>
#include "engine/elements/shapes.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/walls/Wall.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/warnings.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Tells silence from warning: warned runs a change and returns what the document warned of, and
// lost builds what is expected. That is one ValueOutOfRange warning naming all the given things in
// the given order, not one warning for each, so a test must list its instances as the model
// reports them.
struct LostShapes : FamilyModel {
  static Warnings lost(const std::vector<Ref<FamilyInstance>>& things) {
    std::vector<ElementId> ids;
    for (const auto& e : things) ids.push_back(e->get_Id());
    return {{BuiltInFailures::FamilyFailures::ValueOutOfRange, ids}};
  }
  Warnings warned(const std::function<void()>& change) { return warningsAfter(document, change); }
};

// 4 in for 4 ft.
TEST_F(LostShapes, OfWindowsAreTold) {
  Ref<Family> family;
  changed([&] { ASSERT_TRUE(document->LoadFamily("Fixed window.tarsilf", family)); });
  const auto type = as<FamilySymbol>(*family->get_Symbols()->begin());
  const auto wall = changed([&] { return newWall({0, 0, 0}, {40, 0, 0}); });
  std::vector<Ref<FamilyInstance>> windows;
  // Three windows of one type in one wall, so that a single change of the type reaches all of
  // them.
  changed([&] {
    for (const double x : {10, 20, 30})
      windows.push_back(
          document->get_Create()->NewFamilyInstance({x, 0, 3}, type, wall, level, StructuralType::NonStructural));
  });
  const auto set = [&](double feet) {
    return warned([&] { type->get_Parameter(BuiltInParameter::FAMILY_HEIGHT_PARAM)->Set(feet); });
  };
  // Lengths are in feet, so 4.0 / 12 is the slip of 4 in for 4 ft. The height belongs to the type,
  // hence one warning that names all three windows. Going back to 4 ft must be silent.
  EXPECT_EQ(set(4.0 / 12), lost(windows));
  EXPECT_EQ(set(4), Warnings());
  set(4.0 / 12);
  // The type is at 4 in again before this starts, so the new window is lost from the moment it is
  // placed. Only the new one may be named: the three older ones were told of when the height
  // changed.
  const Warnings heard = warned([&] {
    windows.push_back(
        document->get_Create()->NewFamilyInstance({36, 0, 3}, type, wall, level, StructuralType::NonStructural));
  });
  EXPECT_EQ(heard, lost({windows.back()})) << "also whoever places one";
  // The windows are still lost here, but a comment on their wall changes no shape, so nothing may
  // be told a second time.
  EXPECT_EQ(warned([&] { wall->get_Parameter(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS)->Set("high"); }),
            Warnings());
}

TEST_F(LostShapes, OfThingsWithValuesOfTheirOwnAreTold) {
  const Ref<Document> ladder = newFamily("Ladder");
  in(ladder, [&] {
    const auto manager = ladder->get_FamilyManager();
    manager->NewType("Ladder");
    // The last argument makes both parameters belong to the instance. That is why the test can set
    // them on one ladder and leave the other as it is.
    const auto height = manager->AddParameter("Height", PG_GEOMETRY, ParameterType::Length, true),
               rungs = manager->AddParameter("Rungs", PG_GEOMETRY, ParameterType::Integer, true);
    manager->Set(height, 9.0);
    // The post is 0.25 by 0.25 ft and its end follows Height, so at 9 ft it has a volume of 9 /
    // 16.
    const auto end =
        box(ladder, true, {0, 0, 0}, {0.25, 0.25, 0})->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
    manager->AssociateElementParameterToFamilyParameter(end, height);
    // A rung is 1.75 by 0.25 by 0.1 ft, and its array takes its count from Rungs. It starts with
    // 8.
    ladder->Array(box(ladder, true, {0.25, 0, 0}, {2, 0.25, 0}, {0, 0, 1}, 0.1), 8, false, {0, 0, 1})->set_Label(rungs);
  });
  const auto type = changed([&] { return as<FamilySymbol>(*ladder->LoadFamily(document)->get_Symbols()->begin()); });
  const auto placed = changed([&] { return place(type); }), other = changed([&] { return place(type, {20, 0, 0}); });
  const double whole = volume(placed);
  // Either the volume follows the count or the warning must name this ladder. For 0 rungs the post
  // alone remains, 0.5625; for 1 it is 0.60625; for 201 it is 9.35625. A count that is built
  // correctly may pass without a warning, so nothing is checked then.
  for (const int count : {1, 0, 201}) {
    const Warnings heard = warned([&] { placed->get_Parameter("Rungs")->Set(count); });
    if (std::abs(volume(placed) - 9.0 / 16 - count * 1.75 * 0.25 * 0.1) > 1e-6) {
      EXPECT_EQ(heard, lost({placed})) << count;
    }
  }
  // A count that failed must not spoil the ladder: 8 rungs bring back the first volume, and
  // without a word.
  EXPECT_EQ(warned([&] { placed->get_Parameter("Rungs")->Set(8); }), Warnings());
  EXPECT_NEAR(volume(placed), whole, 1e-9);
  // A post of no height cannot be built. Only the ladder that was changed is named, and the other
  // keeps its volume.
  EXPECT_EQ(warned([&] { placed->get_Parameter("Height")->Set(0.0); }), lost({placed}));
  EXPECT_NEAR(volume(other), whole, 1e-9);
}

// Each thing of the library is given values that nobody can build: it has all its pieces afterwards, or the change is
// refused, or somebody is told.
TEST_F(LostShapes, OfTheLibraryAreTold) {
  // Without SEED the run starts from 1 and so draws the same values each time. Another seed tries
  // other combinations.
  std::mt19937 random{std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 1};
  document = application->NewProjectDocument("Default");
  level = first<Level>();
  // Host for the doors and windows, which go in at its middle, x = 100. Everything else is placed
  // at y = 50, away from it.
  const auto wall = changed([&] {
    return document->get_Create()->NewWall(Line::get_Bound({0, 0, 0}, {200, 0, 0}), level, false);
  });
  int tried = 0, followed = 0;
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>()) {
    const auto type = as<FamilySymbol>(e);
    const auto& family = static_cast<const eng::Family&>(type->get_Family()->native());
    using enum BuiltInCategory;
    if (!family.definition || family.is2d() || family.category == OST_Truss) continue;
    const auto create = document->get_Create();
    // How a thing is placed depends on its category: framing needs a line, doors and windows need
    // a wall, and the rest need only a point.
    const auto placed = changed([&] {
      if (family.category == OST_StructuralFraming)
        return create->NewFamilyInstance(Line::get_Bound({0, 50, 9}, {10, 50, 9}), type, level, StructuralType::Beam);
      if (family.category == OST_Doors || family.category == OST_Windows)
        return create->NewFamilyInstance({100, 0, 0}, type, wall, level, StructuralType::NonStructural);
      return place(type, {100, 50, 0});
    });
    // The number of solids before any change, which a silent change must at least keep. A type
    // with an integer parameter may rightly lose some of them, so there one solid is enough.
    std::size_t whole = eng::solidsOf(native(placed)).size();
    std::vector<std::pair<Ref<Element>, String>> measures;
    for (const Ref<Parameter>& p : type->get_Parameters())  // a bookcase has as many boards as fit
      if (p->get_Definition()->get_ParameterType() == ParameterType::Integer) whole = 1;
    // Collects the writable lengths of both the type and the instance. The owner and the name are
    // kept, and the parameter is looked up afresh at each try.
    for (const Ref<Element>& of : {Ref<Element>(type), Ref<Element>(placed)})
      for (const Ref<Parameter>& p : of->get_Parameters())
        if (!p->get_IsReadOnly() && p->get_StorageType() == StorageType::Double &&
            p->get_Definition()->get_ParameterType() == ParameterType::Length)
          measures.emplace_back(of, p->get_Definition()->get_Name());
    // A family without writable lengths is passed over, which also keeps the remainder below from
    // dividing by zero.
    for (int i = 0; i < Vantrel::rounds(2) && !measures.empty(); ++i) {
      const auto& [of, name] = measures[random() % measures.size()];
      const double values[]{0, -1, 0.01, 1.0 / 3, 1, 7, 100, 1e5}, value = values[random() % std::size(values)];
      SCOPED_TRACE(std::string(type->get_Family()->get_Name()) + ", " + std::string(type->get_Name()) + ": " +
                   std::string(name) + " = " + std::to_string(value));
      bool isTold = false;
      // The group encloses the transaction so that even a committed change can be undone. Each try
      // therefore starts from the same model.
      TransactionGroup trial(document, "Try");
      trial.Start();
      Transaction t(document, "Change");
      t.Start();
      try {
        // A refusal can come as a false result from Set or as an exception from either call. Both
        // count as told.
        isTold = !of->get_Parameter(name)->Set(value);
        document->Regenerate();
      } catch (const std::exception&) { isTold = true; }
      ++tried;
      // A transaction that has already ended cannot be committed. Such a try counts as tried but
      // never as followed.
      if (t.GetStatus() == TransactionStatus::Started) {
        // Only listens: it notes whether there are failure messages at commit and lets their
        // handling go on.
        struct Listening : IFailuresPreprocessor {
          bool heard = false;
          FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
            heard = !failures->GetFailureMessages().empty();
            return FailureProcessingResult::Continue;
          }
        };
        const auto listening = New<Listening>();
        const bool isDone = t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(listening)) ==
                            TransactionStatus::Committed;
        isTold = isTold || listening->heard || !isDone;
        // Silence claims that the shape followed the value, so no solid may be missing. More
        // solids than before are allowed.
        if (!isTold) { EXPECT_GE(eng::solidsOf(native(placed)).size(), whole); }
        followed += !isTold;
      }
      trial.RollBack();
    }
    changed([&] { document->Delete(placed); });
  }
  // Keeps the test from passing with nothing tried, or with nearly every value refused: more than
  // a third of the changes must go through in silence.
  EXPECT_GT(tried, 100);
  EXPECT_GT(followed, tried / 3);
}
