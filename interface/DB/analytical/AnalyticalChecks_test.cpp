// Each check posts a failure of its own, where the settings ask for it.
#include "interface/DB/analytical/AnalyticalChecks.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/framing/StructuralSettings.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/testing/frameModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;
using Failures = BuiltInFailures::AnalyticalModelFailures;

// Notes what a commit reports: for each message the failure's definition and the elements it
// names, in the order in which the accessor lists them.
struct NotingChecks : IFailuresPreprocessor {
  std::vector<std::pair<FailureDefinitionId, std::vector<ElementId>>> found;
  FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
    for (const Ref<FailureMessageAccessor>& f : failures->GetFailureMessages())
      found.emplace_back(f->GetFailureDefinitionId(), f->GetFailingElementIds());
    // Continue lets the commit go on, so a noted warning does not stop it.
    return FailureProcessingResult::Continue;
  }
};

// Two columns stand at x = 0 and x = 20, and the girder runs from 0.5 to 19.5, so each of its ends
// stops half a foot short of a column's line. The cases below play on that half foot. Members are
// built in the order of declaration, so both columns stand before the girder comes.
struct AnalyticalChecks : FrameModel {
  Ref<FamilyInstance> left = changed([&] { return column({0, 0, 0}, {0, 0, 10}); });
  Ref<FamilyInstance> right = changed([&] { return column({20, 0, 0}, {20, 0, 10}); });
  Ref<FamilyInstance> girder = changed([&] { return beam({0.5, 0, 10}, {19.5, 0, 10}); });
  const Ref<StructuralSettings> settings = StructuralSettings::GetStructuralSettings(document);

  // Runs a change in a transaction of its own and returns the failures noted at its commit. The
  // preprocessor goes in with the commit's options, and a commit that does not succeed fails the
  // test here.
  auto after(const std::function<void()>& change) {
    const auto noting = New<NotingChecks>();
    Transaction t(document, "Change");
    t.Start();
    change();
    EXPECT_EQ(t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(noting)), TransactionStatus::Committed);
    return noting->found;
  }
};

TEST_F(AnalyticalChecks, PostFailuresOfTheirOwn) {
  using S = StructuralSettings;
  const auto model = modelOf(girder);
  const struct {
    const char* what;
    FailureDefinitionId failure;
    std::function<void()> cause;
    // The setter that switches on the one check under test.
    void (S::*ask)(const bool&);
  } cases[] = {
      {"it lies half a foot beside its beam", Failures::AnalyticalDiscrepancyWarning,
       [&] { settings->set_AnalyticalModelDiscrepancyTolerance(0.1); }, &S::set_AnalyticalModelCheckDiscrepancy},
      {"it does not look across, and misses its column", Failures::AnalyticalGapWarning,
       [&] {
         // The start no longer looks for its column and stays 0.5 away from it, which is more than
         // 0.1.
         settings->set_AnalyticalModelSupportDistanceTolerance(0.1);
         model->EnableAutoDetect(AnalyticalDirection::HorizontalStart, false);
       },
       &S::set_AnalyticalModelCheckSupportDistance},
      {"its ends lie in one point", Failures::ZeroLengthAnalyticalModel,
       [&] {
         // 19 is the beam's own length, so the offset takes its end from x = 19.5 back to 0.5,
         // where it starts.
         model->SetOffset(AnalyticalElementSelector::EndOrTop, {-19, 0, 0});
         // A move of 19 stays within 100 and does not count as a discrepancy too; the case allows
         // one failure.
         settings->set_AnalyticalModelDiscrepancyTolerance(100);
       },
       &S::set_AnalyticalModelCheckZeroAreaOrLength},
      {"it slides along its line", Failures::AnalyticalMemberInstability,
       [&] {
         // Both ends must be released along the axis: held at one of them, the beam could not
         // slide.
         for (const auto id :
              {BuiltInParameter::STRUCTURAL_START_RELEASE_FX, BuiltInParameter::STRUCTURAL_END_RELEASE_FX})
           model->get_Parameter(id)->Set(1);
       },
       &S::set_AnalyticalModelCheckInstability},
      {"hands have put its end far away", Failures::CannotKeepAnalyticalAdjustment,
       [&] {
         settings->set_AnalyticalModelDiscrepancyTolerance(100);
         // The column starts at its foot, ten feet below the girder's end.
         model->ManuallyAdjust(partOf(girder, AnalyticalCurveSelector::EndPoint),
                               partOf(right, AnalyticalCurveSelector::StartPoint), false);
       },
       &S::set_AnalyticalModelCheckAdjustment},
  };
  for (const auto& [what, failure, cause, ask] : cases) {
    SCOPED_TRACE(what);
    // The same cause runs with the check on and off, which shows that the setting decides and not
    // the model alone.
    for (const bool isAsked : {true, false}) {
      const auto found = after([&] {
        cause();
        ((*settings).*ask)(isAsked);
        EXPECT_EQ(AnalyticalConsistencyChecking::CheckAnalyticalConsistency(document), !isAsked);
      });
      // This has to be an ASSERT, because found[0] is read next.
      ASSERT_EQ(found.size(), isAsked ? 1u : 0u);
      if (isAsked) { EXPECT_EQ(found[0], std::pair(failure, std::vector{girder->get_Id()})); }
      // Takes back the cause and the settings together, so that no tolerance or offset leaks into
      // the next round.
      document->native().undo();
    }
  }
}

TEST_F(AnalyticalChecks, FindBeamsBesideTheirSlabsAndRings) {
  // The slab's edge runs along the girder at height 10.5, half a foot above it and so beyond the
  // tolerance of 0.1.
  const auto slab = changed([&] {
    const auto upper = document->get_Create()->NewLevel(10.5);
    return document->get_Create()->NewFloor(loopOf({{0, 0, 10.5}, {20, 0, 10.5}, {20, 9, 10.5}, {0, 9, 10.5}}), nullptr,
                                            upper, true);
  });
  const auto found = after([&] {
    settings->set_AnalyticalModelSupportDistanceTolerance(0.1);
    EXPECT_FALSE(AnalyticalConsistencyChecking::CheckAnalyticalConsistency(document));
  });
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0], std::pair(Failures::AnalyticalBeamSlabWarning, std::vector{slab->get_Id()}));

  std::vector<ElementId> ring;
  // The first beam ends at (110, 0) on the second, that one at (110, 8) on the third, the third at
  // (104, 8) on the fourth, and the fourth at (104, 0) on the first again.
  const auto make = [&] {  // each ends on the next
    for (const auto& [from, to] : {std::pair(XYZ(100, 0, 9), XYZ(110, 0, 9)),
                                   {{110, -4, 9}, {110, 8, 9}},
                                   {{114, 8, 9}, {104, 8, 9}},
                                   {{104, 12, 9}, {104, 0, 9}}})
      ring.push_back(beam(from, to)->get_Id());
  };
  const auto rings = after([&] {
    make();
    // No check is called here; the setting alone makes the commit look.
    settings->set_AnalyticalModelAutoCheckMemberSupports(true);  // from now on, at each end of a transaction
  });
  ASSERT_EQ(rings.size(), 2u);
  EXPECT_EQ(rings[1], std::pair(Failures::AnalyticalSupportCycleWarning, ring));
  // The ring still stands, yet a commit that only adds a level must not report it again.
  EXPECT_TRUE(after([&] { document->get_Create()->NewLevel(50); }).empty()) << "that concerns nobody";
}
