/*
 * Checks bar shapes from the add-in's side: drafts are built by segments or by arc, measured by
 * parameters, and handed to RebarShape::Create. The Shapes fixture supplies the lettered
 * parameters, a helper that turns a draft into a shape, and an almost finished hairpin that two
 * tests complete in their own way. The tests then follow a draft through its life: what makes it
 * complete, which edits it refuses, and how copies stay apart from the made shape. The last one
 * places shapes in a slab as real bars and compares their lengths with values worked out by hand.
 */
#include "engine/reinforcement/ShapeDraft.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/testing/concreteModel.h"

namespace Vantrel::Tarsil::DB::Structure {
namespace {

using namespace Exceptions;
struct Shapes : ConcreteModel {
  std::vector<ElementId> letters = RebarShapeParameters::GetAllRebarShapeParameters(document);  // A to H

  // The null is the definition for several planes, so these shapes stay flat. The hook angle, in
  // degrees, goes to end 0 alone; end 1 gets 0.
  Ref<RebarShape> make(const Ref<RebarShapeDefinition>& definition, int hook = 0) {
    return changed([&] {
      return RebarShape::Create(document, definition, nullptr, RebarStyle::Standard,
                                StirrupTieAttachmentType::ExteriorFace, hook, RebarHookOrientation::Left, 0,
                                RebarHookOrientation::Left, 0);
    });
  }
  // Two long sides, and a half turn between them. The second side is half as long as the first.
  Ref<RebarShapeDefinitionBySegments> hairpin() {
    // Three segments have two vertices between them, 0 and 1. The length of segment 2 is left out
    // on purpose: the callers add it, and until then the draft is incomplete.
    const auto shape = New<RebarShapeDefinitionBySegments>(document, 3);
    shape->AddParameter(letters[0], 4);
    // The formula names the first parameter by its letter, so with A = 4 this one comes to 2.
    shape->AddFormulaParameter(letters[1], "A / 2");
    shape->AddParameter(letters[2], 0.5);
    shape->SetSegmentFixedDirection(0, 1, 0);
    shape->AddConstraintParallelToSegment(0, letters[0], false, false);
    shape->AddBendDefaultRadius(0, 1, RebarShapeBendAngle::Right);
    // The half turn is a segment of its own, with a right-angled bend at each side of it. Its size
    // is measured to the outside of the bar.
    shape->SetSegmentAs180DegreeBend(1, letters[2], true);
    shape->AddBendDefaultRadius(1, 1, RebarShapeBendAngle::Right);
    shape->SetSegmentFixedDirection(2, -1, 0);
    return shape;
  }
};

TEST_F(Shapes, AreCompleteWhenAllOfThemIsHeld) {
  const auto shape = hairpin();
  EXPECT_FALSE(shape->get_Complete());
  // An incomplete draft fails this check as well, without an exception.
  EXPECT_FALSE(shape->CheckDefaultParameterValues(0.1, 0.04));
  shape->AddConstraintParallelToSegment(2, letters[1], false, false);
  EXPECT_TRUE(shape->get_Complete());
  EXPECT_TRUE(shape->CheckDefaultParameterValues(0.1, 0.04));
  EXPECT_EQ(shape->GetParameterDefaultValue(letters[1]), 2);
  EXPECT_EQ(shape->GetParameterFormula(letters[1]), "A / 2");
  EXPECT_EQ(shape->GetParameterFormula(letters[0]), "") << "it has none";
  const eng::ShapeDefinition& drawn = shape->native().definition;
  // The two sides give 4 + 2. The half turn has 0.5 at its outside, so its centre line runs at 0.5
  // - 0.04 / 2 = 0.48 and adds 0.48 times pi, 1.507964.
  EXPECT_NEAR(eng::lengthOf(drawn.bend(drawn.getFirstValues(), {0.04, 0.12}, {})->pieces), 7.507964, 1e-6);

  EXPECT_THROW(shape->SetParameterFormula(letters[0], "B * 2"), ArgumentException);  // which follows from A
  EXPECT_THROW(shape->SetParameterFormula(letters[0], "B +"), ArgumentException);
  // A is still in use: it holds the length of segment 0, and the formula of B refers to it.
  EXPECT_THROW(shape->RemoveParameter(letters[0]), InvalidOperationException);
  // Segments count from 0, so 2 is the last of three.
  EXPECT_THROW(shape->GetSegment(3), ArgumentOutOfRangeException);
  EXPECT_THROW(shape->AddBendDefaultRadius(0, 2, RebarShapeBendAngle::Right), ArgumentOutOfRangeException);
  // A null id is told apart from a wrong one, and the exception carries the parameter's name as
  // the interface spells it.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { shape->AddParameter(nullptr, 1); }).get_ParamName(), "paramId");
}

TEST_F(Shapes, AreCopiedInAndOut) {
  const auto shape = hairpin();
  shape->AddConstraintParallelToSegment(2, letters[1], false, false);
  // Both shapes come from one draft and differ in the hook at end 0 alone, which the comparison
  // below has to overlook.
  const Ref<RebarShape> made = make(shape), hooked = make(shape, 90);
  EXPECT_TRUE(made->IsSameShapeIgnoringHooks(hooked));
  EXPECT_EQ(hooked->GetHookAngle(0), 90);
  EXPECT_THROW(hooked->GetHookAngle(2), ArgumentOutOfRangeException);
  const auto copy = as<RebarShapeDefinitionBySegments>(made->GetRebarShapeDefinition());
  const Ref<RebarShapeSegment> segment = copy->GetSegment(0);
  // One constraint is the fixed direction, the other the length along the segment.
  EXPECT_EQ(segment->GetConstraints().size(), 2u);
  // This takes away the fixed direction and keeps the length. The segment was fetched before the
  // change and still sees it, because it looks into its definition at each call and holds no copy.
  copy->SetSegmentVariableDirection(0);
  EXPECT_EQ(segment->GetConstraints().size(), 1u);
  // The definition is fetched anew from the shape. It is still complete, so the edit above reached
  // the copy and not the shape.
  EXPECT_TRUE(made->GetRebarShapeDefinition()->get_Complete());
  copy->Dispose();
  // The segment refers to its definition weakly, so disposing of the definition ends the segment
  // too.
  EXPECT_THROW(segment->GetConstraints(), InvalidObjectException);
  EXPECT_EQ(made->GetCurvesForBrowser().size(), 4u);  // the half turn is two arcs
  EXPECT_FALSE(made->GetMultiplanarDefinition());
}

TEST_F(Shapes, KeepTheirConstraintsInOrder) {
  const auto shape = New<RebarShapeDefinitionBySegments>(document, 1);
  // The constraints below may only name parameters that the draft has, so these are added first.
  for (int i = 0; i < 3; ++i) shape->AddParameter(letters[std::size_t(i)], 1);
  using enum RebarShapeSegmentEndReferenceType;
  const std::vector<Ref<RebarShapeConstraint>> given{
      New<RebarShapeConstraintProjectedSegmentLength>(letters[0], UV(0, 1), 1, Straight, Exterior),
      New<RebarShapeConstraintAngleFromFixedDir>(letters[1], -1, UV(1, 0)),
      New<RebarShapeConstraintSegmentLength>(letters[2], Exterior, Straight)};
  shape->GetSegment(0)->SetConstraints(given);
  const auto back = shape->GetSegment(0)->GetConstraints();
  ASSERT_EQ(back.size(), 3u);
  // End 1 is the second of the two references given above, Exterior; end 0 would be Straight.
  EXPECT_EQ(as<RebarShapeConstraintProjectedSegmentLength>(back[0])->GetSegmentEndReferenceType(1), Exterior);
  EXPECT_EQ(as<RebarShapeConstraintAngleFromFixedDir>(back[1])->get_Sign(), -1);
  EXPECT_EQ(as<RebarShapeConstraintSegmentLength>(back[2])->GetParamId(), letters[2]);
  EXPECT_EQ(given[0]->GetParamId(), letters[0]);  // they still belong to the add-in
  const auto radius = New<RebarShapeConstraintRadius>(letters[0], RebarShapeArcReferenceType::Internal);
  EXPECT_THROW(shape->GetSegment(0)->SetConstraints({radius}), ArgumentException);  // of an arc
  // A null inside the list is reported under the name of the whole list.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
              shape->GetSegment(0)->SetConstraints({given[0], nullptr});
            }).get_ParamName(),
            "constraints");
  // Both refused lists left the earlier three constraints in place, although the second one began
  // with a valid entry.
  EXPECT_EQ(shape->GetSegment(0)->GetConstraints().size(), 3u);
}

TEST_F(Shapes, AreMeasuredBySharedParameters) {
  using P = RebarShapeParameters;
  // The process id in the name keeps test processes that run side by side from sharing one file.
  const std::string path = testing::TempDir() + "lengths" + std::to_string(getpid()) + ".txt";
  // The unnamed stream creates an empty file and closes it at the end of the statement, before the
  // application opens it.
  std::ofstream(path) << "";
  application->set_SharedParametersFilename(path);
  const Ref<DefinitionFile> file = application->OpenSharedParameterFile();
  const auto definitions = file->get_Groups()->Create("Bars")->get_Definitions();
  const auto reach = as<ExternalDefinition>(definitions->Create("Reach", ParameterType::Length));
  const auto note = as<ExternalDefinition>(definitions->Create("Note", ParameterType::Text));
  EXPECT_TRUE(P::IsValidExternalDefinition(reach) && !P::IsValidExternalDefinition(note));
  // Looking up alone creates nothing: a definition the document does not know yet gives the
  // invalid id.
  EXPECT_EQ(P::GetElementIdForExternalDefinition(document, reach), ElementId());
  const auto getId = [&] { return P::GetOrCreateElementIdForExternalDefinition(document, reach); };
  const ElementId id = changed(getId);
  // This call stands outside of changed, so it would have to fail if it still needed to create
  // something.
  EXPECT_EQ(getId(), id);  // it is there: nothing changes
  EXPECT_EQ(P::GetElementIdForExternalDefinition(document, reach), id);
  EXPECT_EQ(P::GetAllRebarShapeParameters(document).size(), letters.size() + 1);
  EXPECT_EQ(P::GetExternalDefinitionForElementId(document, id, file)->get_Name(), String("Reach"));
  // The letters do not come from this file, so there is no definition to return, and the answer is
  // null rather than an exception.
  EXPECT_FALSE(P::GetExternalDefinitionForElementId(document, letters[0], file));
  EXPECT_THROW(changed([&] { P::GetOrCreateElementIdForExternalDefinition(document, note); }), ArgumentException);
  const auto nameOf = [](auto f) { return thrownBy<ArgumentNullException>(f).get_ParamName(); };
  EXPECT_EQ(nameOf([&] { P::GetElementIdForExternalDefinition(document, nullptr); }), "externalDefinition");
  EXPECT_EQ(nameOf([&] { P::GetExternalDefinitionForElementId(document, id, nullptr); }), "definitionFile");
  std::filesystem::remove(path);
}

// Each kind of round shape, and one in two planes, as bars in a wall.
TEST_F(Shapes, MakeBarsInSpace) {
  const auto spiral = New<RebarShapeDefinitionByArc>(document, 10, 0.5, 1, 1);
  spiral->AddParameter(letters[0], 1);
  spiral->AddConstraintRadius(letters[0], RebarShapeArcReferenceType::Centerline);
  EXPECT_TRUE(spiral->get_Complete());
  EXPECT_FALSE(spiral->get_IsPlanar());
  const Ref<Floor> slab = changed([&] { return newSlab(); });
  const Ref<RebarShape> made = make(spiral);
  // The box holds the outside of the bar: twice the centre line's radius of 1, and the thickness
  // of a half-inch bar in feet.
  const double wide = 2 + 0.5 / 12;
  const Ref<Rebar> bars = changed([&] {
    return Rebar::CreateFromRebarShape(document, made, bar, slab, {5, 5, -20}, {wide, 0, 0}, {0, wide, 0});
  });
  // A height of 10 at a pitch of 0.5 makes 20 turns, each the root of (2 pi)² + 0.5² long,
  // together 126.061. The two flat finishing turns add 4 pi, 12.566.
  EXPECT_NEAR(bars->get_Parameter(BuiltInParameter::REBAR_ELEM_LENGTH)->AsDouble(), 138.627, 1e-3);
  changed([&] { bars->set_Height(5); });
  EXPECT_EQ(bars->get_Height(), 5);
  EXPECT_THROW(changed([&] { bars->set_Pitch(0); }), ArgumentException);
  // The spiral was made without a definition for several planes, so it has no depth to set.
  EXPECT_THROW(changed([&] { bars->set_MultiplanarDepth(1); }), InvalidOperationException);

  const auto line = New<RebarShapeDefinitionBySegments>(document, 1);
  line->AddParameter(letters[0], 3);
  line->AddParameter(letters[1], 1);
  line->SetSegmentFixedDirection(0, 1, 0);
  line->AddConstraintParallelToSegment(0, letters[0], false, false);
  const auto planes = New<RebarShapeMultiplanarDefinition>(0.25);
  planes->set_DepthParamId(letters[1]);
  // The copy of the line is joined at the end only, so the bar runs along one line, across, and
  // back along the other.
  planes->SetPresenceOfSegments(true, false, true);
  const Ref<RebarShape> chair = changed([&] {
    return RebarShape::Create(document, line, planes, RebarStyle::Standard, StirrupTieAttachmentType::ExteriorFace, 0,
                              RebarHookOrientation::Left, 0, RebarHookOrientation::Left, 0);
  });
  EXPECT_TRUE(chair->GetMultiplanarDefinition()->get_IsDuplicateShapePresent());
  const Ref<Rebar> upright = changed([&] {
    return Rebar::CreateFromRebarShape(document, chair, bar, slab, {5, 5, -0.5}, {3, 0, 0}, {0, 1, 0});
  });
  // Three straight pieces and the two bends between them.
  EXPECT_EQ(upright->GetCenterlineCurves(false).size(), 5u);
  changed([&] { upright->set_MultiplanarDepth(2); });
  // Radius of the centre line in a bend: half the inner diameter of 0.25, and half the thickness
  // of the bar.
  const double round = 0.25 / 2 + 0.25 / 12;
  // Measured from corner to corner the bar would be 3 + 2 + 3. Each bend replaces two radii of
  // straight bar by a quarter circle and so saves (2 - pi / 2) radii; both together save about
  // 0.125.
  EXPECT_NEAR(ConcreteModel::lengthOf(upright), 3 + 2 + 3 - 2 * round * (2 - std::numbers::pi / 2), 1e-6);
}

}  // namespace
}  // namespace Vantrel::Tarsil::DB::Structure
