// Where beams and columns meet for the analysis, and what can be said of that.
#include "interface/DB/analytical/AnalyticalChecks.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/frameModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;
using namespace Vantrel::Tarsil::Exceptions;

struct Frames : FrameModel {
  Ref<FamilyInstance> left = changed([&] { return column({0, 0, 0}, {0, 0, 10}); });
  Ref<FamilyInstance> right = changed([&] { return column({20, 0, 0}, {20, 0, 10}); });
  Ref<FamilyInstance> girder = changed([&] { return beam({0.5, 0.2, 10.4}, {19.6, 0.2, 10.4}); });
  Ref<FamilyInstance> joist = changed([&] { return beam({10, 0.6, 10.2}, {10, 8, 10.2}); });
};

TEST_F(Frames, MeetInTheirNodes) {
  EXPECT_EQ(lineOf(girder), "(0, 0, 10.4) (20, 0, 10.4)");
  EXPECT_EQ(lineOf(left), "(0, 0, 0) (0, 0, 10.4)") << "a column reaches up to what lies on it";
  EXPECT_EQ(lineOf(joist), "(10, 0, 10.4) (10, 8, 10.2)");

  changed([&] { modelOf(girder)->set_RigidLinksOption(AnalyticalRigidLinksOption::Enabled); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (19.6, 0.2, 10.4)");
  EXPECT_EQ(lineOf(joist), "(10, 0.2, 10.4) (10, 8, 10.2)");
  const auto link = modelOf(girder)->GetRigidLink(New<AnalyticalModelSelector>(AnalyticalCurveSelector::StartPoint));
  ASSERT_TRUE(link);
  EXPECT_TRUE(link->get_EndPoint(1).IsAlmostEqualTo({0, 0, 10.4}));
  EXPECT_TRUE(modelOf(girder)->HasRigidLinksWith(left->get_Id()));
  EXPECT_FALSE(modelOf(girder)->HasRigidLinksWith(joist->get_Id()));
  EXPECT_EQ(modelOf(girder)->GetCurves(AnalyticalCurveType::AllRigidLinks).size(), 2u);
}

TEST_F(Frames, FollowWhatChanges) {
  changed([&] { ElementTransformUtils::MoveElement(document, left->get_Id(), {0, -0.3, 0}); });
  EXPECT_EQ(lineOf(girder), "(0, -0.3, 10.4) (20, 0, 10.4)");
  changed([&] { modelOf(left)->Enable(false); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (20, 0, 10.4)") << "what is switched off bears nobody";
  changed([&] { modelOf(left)->Enable(true); });
  changed([&] { document->Delete(right); });
  EXPECT_EQ(lineOf(girder), "(0, -0.3, 10.4) (19.6, 0.2, 10.4)");
}

TEST_F(Frames, SayWhoBearsThem) {
  using enum AnalyticalDirection;
  const auto model = modelOf(girder);
  EXPECT_EQ(model->GetAutoDetectMatchedElements(Horizontal), (std::vector{left->get_Id(), right->get_Id()}));
  EXPECT_EQ(model->GetAnalyticalModelSupports().size(), 2u);
  EXPECT_EQ(model->GetAnalyticalModelSupports()[0]->GetPriority(), AnalyticalSupportPriority::HighestPriority);
  EXPECT_TRUE(model->IsElementFullySupported());
  EXPECT_FALSE(modelOf(joist)->IsElementFullySupported()) << "its other end lies in the air";
  EXPECT_FALSE(modelOf(left)->IsElementFullySupported()) << "nor does anything stand under the column";
  EXPECT_FALSE(AnalyticalSupportChecking::CheckMemberSupports(document, "Checking"));
  EXPECT_TRUE(AnalyticalConsistencyChecking::CheckAnalyticalConsistency(document));

  changed([&] { model->EnableAutoDetect(HorizontalStart, false); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (20, 0, 10.4)");
  changed([&] { model->SetOffset(AnalyticalElementSelector::EndOrTop, {0, 0, 1}); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (19.6, 0.2, 11.4)");
  EXPECT_TRUE(model->IsModified());
}

TEST_F(Frames, LieWhereHandsPutThem) {
  using enum AnalyticalCurveSelector;
  const auto model = modelOf(joist);
  const auto source = partOf(joist, EndPoint), target = partOf(right, EndPoint);
  EXPECT_TRUE(model->IsValidForManualAdjustment(source));
  EXPECT_FALSE(model->IsValidForManualAdjustment(target)) << "it is another model's";
  changed([&] { EXPECT_TRUE(model->ManuallyAdjust(source, target, true)); });
  EXPECT_EQ(lineOf(joist), "(10, 0, 10.4) (20, 0, 10.4)");
  EXPECT_EQ(model->GetManualAdjustmentMatchedElements(), std::vector{right->get_Id()});
  changed([&] { ElementTransformUtils::MoveElement(document, right->get_Id(), {0, 0.5, 0}); });
  EXPECT_EQ(lineOf(joist), "(10.01, 0.25, 10.4) (20, 0.5, 10.4)");
  changed([&] { EXPECT_TRUE(model->ResetManualAdjustment()); });
  EXPECT_EQ(lineOf(joist), "(10.01, 0.25, 10.4) (10, 8, 10.2)");
}

TEST_F(Frames, RefuseWhatIsNothing) {
  const auto model = modelOf(girder);
  const auto nullName = [](auto f) { return std::string(thrownBy<ArgumentNullException>(f).get_ParamName()); };
  EXPECT_EQ(nullName([&] { model->GetReference(nullptr); }), "selector");
  EXPECT_EQ(nullName([&] { model->HasRigidLinksWith(nullptr); }), "neighborId");
  EXPECT_EQ(nullName([&] { model->SetAnalyticalOffset(nullptr); }), "offset");
  EXPECT_EQ(nullName([&] { model->ManuallyAdjust(nullptr, nullptr, true); }), "source");
  EXPECT_EQ(nullName([&] { model->IsValidManualAdjustmentTarget(nullptr, nullptr, AnalyticalDirection::Any); }),
            "target");
  EXPECT_EQ(nullName([&] { New<AnalyticalModelSelector>(Ref<Curve>(), AnalyticalCurveSelector::EndPoint); }), "curve");
  EXPECT_EQ(nullName([&] { AnalyticalSupportChecking::CheckMemberSupports(document, nullptr); }),
            "progressIndicatorText");
  changed([&] {
    EXPECT_THROW(model->SetAnalyzeAs(AnalyzeAs(6)), ArgumentException);
    EXPECT_THROW(model->SetApproximationDeviation(-1), ArgumentException);
    EXPECT_THROW(model->Approximate(true), InvalidOperationException) << "it is straight";
    EXPECT_THROW(modelOf(left)->set_RigidLinksOption(AnalyticalRigidLinksOption::FromColumn), ArgumentException);
  });
  EXPECT_FALSE(model->IsModified());
  changed([&] { document->Delete(girder); });
  EXPECT_EQ(std::string(thrownBy<InvalidObjectException>([&] { model->IsEnabled(); }).get_Message()),
            "Object has not been initialized yet.");
  EXPECT_EQ(nullName([&] { model->HasRigidLinksWith(nullptr); }), "neighborId") << "also when the beam is gone";
}
