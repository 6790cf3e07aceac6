#include "engine/networks/insulation.h"
#include "engine/networks/runs.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/twoPeople.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

// Earlier versions gave some parts no time, and what is shared may be somebody else's by now: so it is brought up to
// date only by those who say when its whole stands.
TEST_F(Worksharing, PartsOfEarlierVersionsAreLeftAloneUntilTheirWholeIsOfAnotherTime) {
  ElementId old, now, run, around;
  change(*anna, [&] {
    old = AllProjectPhases::add(*anna, "Existing"), now = AllProjectPhases::add(*anna, "New");
    run = make<QynDuctCurve>([&](auto& r) {
      r.line = line({0, 50, 0}, {10, 50, 0});
      r.phaseCreated = old;
    });
    around = make<QynDuctInsulation>([&](auto& i) { i.hostElementId = run; });
  });
  EXPECT_EQ(at<Element>(around).phaseCreated, old);
  const_cast<Element&>(at<Element>(around)).phaseCreated = {};
  sync(*anna);
  sync(*ben);
  change(*ben, [&] { ben->edit(ben->at<QynDuctInsulation>(around))->thickness = 0.2; });
  const std::size_t told = application.journal.size();
  change(*anna, [&] { anna->edit(at<QynDuctCurve>(run))->line = line({0, 50, 0}, {12, 50, 0}); });
  EXPECT_EQ(application.journal.size(), told) << application.journal.back();
  EXPECT_EQ(at<Element>(around).phaseCreated, ElementId());
  EXPECT_TRUE(sync(*ben).empty() && sync(*anna).empty());
  EXPECT_EQ(at<QynDuctInsulation>(around).thickness, 0.2);
  change(*anna, [&] { anna->edit(at<QynDuctCurve>(run))->phaseDemolished = now; });
  EXPECT_EQ(at<Element>(around).phaseCreated, old);
  EXPECT_EQ(at<Element>(around).phaseDemolished, now);
}
