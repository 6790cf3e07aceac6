// What frames cost with a thousand beams, and with ten thousand: beam systems between girders on columns, how their
// beams are cut, and where the analysis has them; and what one beam costs among them. The program fails when the larger
// model takes more than its share.
#include "benchmarks/Project.h"
#include "engine/analytical/Framework.h"
#include "engine/families/FamilyInstance.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/framing/LayoutRule.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/Location.h"

// A floor of square bays, filled by build, which has to run before the other measurements because
// they work on the girders and systems it collects. What build makes stays in the model; lift,
// moveOne and markOne go through undone and leave it as it was. The two questions, ask and
// askLines, change nothing and need no transaction.
struct Storey : Project {
  static constexpr double kBay = 24;
  // A bay accounts for 22 beams, its twenty joists and the two girders it adds itself. The
  // division rounds down: 10,000 beams give 454 bays with 9,988 beams, and 1,000 give 45 bays with
  // 990.
  const int bays;  // of twenty joists each; four girders around each
  Ref<FamilySymbol> girder{}, joist{}, post{};
  std::vector<Ref<FamilyInstance>> girders{};
  std::vector<Ref<BeamSystem>> systems{};

  Storey(eng::TarsilApplication& application, int beams) : Project(application), bays(beams / 22) {
    change([&] {
      document->LoadFamilySymbol("Steel beam", "8 x 16 in", girder);
      document->LoadFamilySymbol("Steel beam", "6 x 12 in", joist);
      document->LoadFamilySymbol("Steel tube column", "10 in", post);
    });
  }
  // Twenty bays to a row; bay 21 is at (24, 24).
  XYZ placeOf(int i) const { return {i % 20 * kBay, i / 20 * kBay, 0}; }
  // The first corner is repeated as the fifth, so that the fourth line closes the outline.
  Ref<CurveArray> outlineOf(int i) const {
    const XYZ at = placeOf(i), corners[]{at, at + XYZ(kBay, 0, 0), at + XYZ(kBay, kBay, 0), at + XYZ(0, kBay, 0), at};
    const auto outline = New<CurveArray>();
    for (int k = 0; k < 4; ++k) outline->Append(Line::get_Bound(corners[k], corners[k + 1]));
    return outline;
  }
  Ref<FamilyInstance> beam(const XYZ& from, const XYZ& to) {
    return create->NewFamilyInstance(Line::get_Bound(from, to), girder, level, StructuralType::Beam);
  }
  // Each bay sets a post at its own corner and girders along two sides. The other two sides get
  // theirs from the next bay in the row and from the bay twenty further on, where there are such
  // neighbours.
  double build() {
    return change([&] {
      for (int i = 0; i < bays; ++i) {
        const XYZ at = placeOf(i);
        create->NewFamilyInstance(at, post, level, StructuralType::Column);
        girders.push_back(beam(at, at + XYZ(kBay, 0, 0)));
        girders.push_back(beam(at, at + XYZ(0, kBay, 0)));
        systems.push_back(create->NewBeamSystem(outlineOf(i), level));
        systems.back()->set_BeamType(joist);
        systems.back()->set_LayoutRule(New<LayoutRuleFixedNumber>(20));
      }
    });
  }
  double ask() const {  // how long all are when they are cut
    return once([&] {
      for (const Ref<BeamSystem>& system : systems)
        for (const Ref<Element>& e : system->GetAllBeams())
          keep(as<FamilyInstance>(e)->get_Parameter(BuiltInParameter::STRUCTURAL_FRAME_CUT_LENGTH)->AsDouble());
    });
  }
  // A new Framework is made inside the timed stretch, so nothing found in an earlier run is
  // reused. The loop takes in the columns too, since they are family instances as well.
  double askLines() const {  // where the analysis has them, when it knows nothing yet
    return once([&] {
      eng::Framework framework(model);
      model.elements().each(eng::classOf<eng::FamilyInstance>(),
                            [&](const eng::Element& e) { keep(framework.find(e.id())); });
    });
  }
  // The time excludes the undo. One undo matches the single transaction that change makes.
  double undone(FunctionRef<void()> f) {
    const double time = change(f);
    model.undo();
    return time;
  }
  double lift() {
    return undone([&] {
      for (const Ref<BeamSystem>& system : systems) system->set_Elevation(1);
    });
  }
  // Takes a girder from the middle of the list: among 454 bays that is number 454 of 908, which
  // belongs to bay 227.
  double moveOne() {
    return undone([&] {
      const Ref<FamilyInstance>& some = girders[girders.size() / 2];
      Utils::MoveElement(document, some->get_Id(), {1, 1, 0});
      // Brings the model up to date before the questions, which are asked while the transaction is
      // still open.
      document->Regenerate();
      keep(some->get_Parameter(BuiltInParameter::STRUCTURAL_FRAME_CUT_LENGTH)->AsDouble());
      keep(some->GetAnalyticalModel()->GetCurve());
    });
  }
  // The joist is looked up before the clock starts, so only setting its mark is timed.
  double markOne() {
    const Ref<Element> some = *systems[systems.size() / 2]->GetAllBeams()->begin();
    return undone([&] { some->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("J1"); });
  }
};

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  Storey few(application, 1'000), many(application, 10'000);
  std::printf("%-64s %12s %12s\n", "", "10,000 beams", "1,000 beams");
  // Puts the large storey first and the small one second, so that the limit bounds large against
  // small.
  const auto compare = [&](const char* what, double limit, int runs, auto f) {
    compareTimes(
        what, limit, runs, [&] { return f(many); }, [&] { return f(few); });
  };
  // Runs once, because it is not undone: a second run would lay the same beams again over the
  // first. The limit of 12 leaves some room above the tenfold number of beams.
  compare("lay beam systems between their girders", 12, 1, [](Storey& s) { return s.build(); });
  compare("ask for the length of all joists", 12, 5, [](Storey& s) { return s.ask(); });
  compare("ask where the analysis has all beams", 12, 5, [](Storey& s) { return s.askLines(); });
  compare("lift all systems", 12, 5, [](Storey& s) { return s.lift(); });
  // From here on one beam is changed, so the limit stays at 2 although the model is ten times as
  // large.
  compare("move a girder, and ask for its length and its analytical line", 2, 21,
          [](Storey& s) { return s.moveOne(); });
  compare("mark a joist", 2, 21, [](Storey& s) { return s.markOne(); });
  return beyond > 0;
}
