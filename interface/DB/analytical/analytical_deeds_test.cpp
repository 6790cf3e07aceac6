// What can be done to what is analysed, and to the loads and supports on it.
#include "interface/DB/analytical/AnalyticalChecks.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/loads/BoundaryConditions.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/loads/LoadCase.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;

// Supports take their directions as pairs of a state and a number: six pairs for a point, four for
// a line, three for an area. The deeds below hold all of them fixed, with 0 as the number.
static constexpr auto fixed = TranslationRotationValue::Fixed;
// Lets through only models that are one curve, because callers go on to ask for an end point, or
// to set something at one end.
static Ref<AnalyticalModel> girder(Doer& d) {
  return d.one<AnalyticalModel>([](const Ref<AnalyticalModel>& model) { return model->IsSingleCurve(); });
}
// Having sketch lines is what tells a slab from a girder here. It also means that a caller who
// picks one of the lines has at least one to pick from.
static Ref<AnalyticalModel> slab(Doer& d) {
  return d.one<AnalyticalModel>(
      [](const Ref<AnalyticalModel>& model) { return !model->GetAnalyticalModelSketchComponents().empty(); });
}
// Refers to the end point of the model's curve, so the model has to have one: callers pass a
// girder, or a beam they have just made.
static Ref<Reference> tipOf(const Ref<AnalyticalModel>& model) {
  return model->GetReference(New<AnalyticalModelSelector>(AnalyticalCurveSelector::EndPoint));
}

// Gives the deeds something to find: four beams round a 20 by 9 rectangle, a floor with the same
// outline, and a load and a support on one beam's tip. The deeds look their targets up by type, so
// what they need first has to be made here.
static void addAnalysed(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  Ref<FamilySymbol> type;
  d.document->LoadFamilySymbol("Steel beam", "6 x 12 in", type);
  const XYZ corners[]{at, at + XYZ(20, 0, 0), at + XYZ(20, 9, 0), at + XYZ(0, 9, 0)};
  const auto outline = loopOf({corners[0], corners[1], corners[2], corners[3]});
  Ref<FamilyInstance> beam;
  // beam is overwritten on each pass, so after the loop it is the one on the last side. Its tip
  // carries the load and the support.
  for (const Ref<Curve>& side : *outline) beam = d.create()->NewFamilyInstance(side, type, level, StructuralType::Beam);
  d.create()->NewFloor(outline, nullptr, level, true);
  // The tip comes from the beam's analytical model, which follows from the beam, so the document
  // is brought up to date before it is asked for.
  d.document->Regenerate();
  const auto tip = tipOf(beam->GetAnalyticalModel());
  d.create()->NewPointLoad(tip, {0, 0, -9}, {}, false, nullptr, nullptr);
  d.create()->NewPointBoundaryConditions(tip, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0);
  // An empty combination, because NewLoadCombination below looks up an existing one to put into
  // its own.
  d.create()->NewLoadCombination(d.newName(), 0, 0, {}, nullptr, nullptr, nullptr);
}

static const Deed toWhatIsAnalysed[] = {
    {"NewPointLoad",
     [](Doer& d) {
       // Looked up before the call, not inside it: C++ leaves the order of a call's arguments
       // open, and both the tip and the force come from the Doer.
       const auto tip = tipOf(girder(d));
       d.create()->NewPointLoad(tip, {0, 0, d.number(-9, -1)}, {}, false, nullptr, nullptr);
     }},
    {"NewLineLoad",
     [](Doer& d) {
       const auto model = girder(d);
       // The range lies below zero, so the force points down. The two ends differ: with -3 the
       // line carries -3 at one end and -6 at the other. The moments stay zero.
       const XYZ down(0, 0, d.number(-9, -1)), none;
       d.create()->NewLineLoad(model, {down, down * 2}, {none, none}, d.perhaps(), false, false, nullptr, nullptr);
     }},
    {"NewAreaLoad",
     [](Doer& d) {
       const auto model = slab(d);
       d.create()->NewAreaLoad(model, {0, 0, d.number(-9, -1)}, false, nullptr);
     }},
    {"NewLoadCase",
     [](Doer& d) {
       const auto nature = d.one<LoadNature>();
       // The category is borrowed from a load case that is already there, so the new case lands
       // among its own kind.
       d.create()->NewLoadCase(d.name(), nature, d.one<LoadCase>()->get_Category());
     }},
    {"NewLoadNature", [](Doer& d) { d.create()->NewLoadNature(d.name()); }},
    {"NewLoadUsage", [](Doer& d) { d.create()->NewLoadUsage(d.name()); }},
    {"NewLoadCombination",
     [](Doer& d) {
       // Two factors for two members, one case and one combination. The other combination is
       // looked up before the new one is made, so the new one can't contain itself.
       const auto cases = New<LoadCaseArray>();
       cases->Append(d.one<LoadCase>());
       const auto others = New<LoadCombinationArray>();
       others->Append(d.one<LoadCombination>());
       d.create()->NewLoadCombination(d.name(), 0, 1, {1.2, 1.6}, cases, others, nullptr);
     }},
    {"NewPointBoundaryConditions",
     [](Doer& d) {
       const auto tip = tipOf(girder(d));
       d.create()->NewPointBoundaryConditions(tip, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0);
     }},
    {"NewLineBoundaryConditions",
     [](Doer& d) { d.create()->NewLineBoundaryConditions(girder(d), fixed, 0, fixed, 0, fixed, 0, fixed, 0); }},
    {"NewAreaBoundaryConditions",
     [](Doer& d) { d.create()->NewAreaBoundaryConditions(slab(d), fixed, 0, fixed, 0, fixed, 0); }},
    {"AnalyticalModel.Enable",
     [](Doer& d) {
       const auto model = d.one<AnalyticalModel>();
       model->Enable(d.perhaps());
     }},
    {"AnalyticalModel.RigidLinksOption",
     [](Doer& d) {
       const auto model = girder(d);
       model->set_RigidLinksOption(
           d.oneOf({AnalyticalRigidLinksOption::Enabled, AnalyticalRigidLinksOption::Disabled}));
     }},
    {"AnalyticalModel.SetAnalyticalProjectionType",
     [](Doer& d) {
       const auto model = girder(d);
       using enum AnalyticalProjectionType;
       // The side has to suit the direction: bottom or top goes with vertical, side one or two
       // with horizontal. So the direction is chosen first, and the side only from its own pair.
       if (d.perhaps()) model->SetAnalyticalProjectionType(AnalyticalDirection::Vertical, d.oneOf({Bottom, Top}));
       else model->SetAnalyticalProjectionType(AnalyticalDirection::Horizontal, d.oneOf({SideOne, SideTwo}));
     }},
    {"AnalyticalModel.SetAnalyticalProjectionDatumPlane",
     [](Doer& d) {
       const auto model = girder(d);
       // A level is a horizontal plane, so it is given for the vertical direction. It is handed
       // over by id.
       model->SetAnalyticalProjectionDatumPlane(AnalyticalDirection::Vertical, d.one<Level>()->get_Id());
     }},
    {"AnalyticalModel.EnableAutoDetect",
     [](Doer& d) {
       const auto model = girder(d);
       model->EnableAutoDetect(AnalyticalDirection::Horizontal, d.perhaps());
     }},
    {"AnalyticalModel.SetAlignmentMethod",
     [](Doer& d) {
       const auto model = girder(d);
       model->SetAlignmentMethod(AnalyticalElementSelector::Whole, AnalyticalDirection::Z,
                                 AnalyticalAlignmentMethod::Projection);
     }},
    {"AnalyticalModel.Disconnect", [](Doer& d) { girder(d)->Disconnect(AnalyticalElementSelector::StartOrBase); }},
    {"AnalyticalModel.SetAnalyzeAs",
     [](Doer& d) {
       const auto model = d.one<AnalyticalModel>();
       model->SetAnalyzeAs(d.oneOf({AnalyzeAs::Lateral, AnalyzeAs::Gravity}));
     }},
    {"AnalyticalModel.SetAnalyticalOffset",
     [](Doer& d) {
       const auto model = d.one<AnalyticalModel>();
       model->SetAnalyticalOffset({0, 0, d.number(-1, 1)});
     }},
    {"AnalyticalModel.SetOffset",
     [](Doer& d) {
       const auto model = girder(d);
       // Drawn one after the other, so along comes before up. The offset between them stays 0,
       // which keeps the end from moving sideways in y.
       const double along = d.number(-1, 1), up = d.number(-1, 1);
       model->SetOffset(AnalyticalElementSelector::EndOrTop, {along, 0, up});
     }},
    {"AnalyticalModel.ManuallyAdjust",
     [](Doer& d) {
       // Two separate lookups; nothing here demands that they find different girders.
       const auto model = girder(d), other = girder(d);
       model->ManuallyAdjust(tipOf(model), tipOf(other), d.perhaps());
     }},
    {"AnalyticalModelSketchComponent.SetAnalyticalProjectionType",
     [](Doer& d) {
       const auto lines = slab(d)->GetAnalyticalModelSketchComponents();
       // slab() promises at least one line, so pick has a range to choose from. The casts only
       // bridge int and size_t, and at() would throw for an index outside the list.
       lines.at(std::size_t(d.pick(int(lines.size()))))
           ->SetAnalyticalProjectionType(AnalyticalProjectionType::SketchCurve);
     }},
    {"BoundaryConditions.associateWithLoad",
     [](Doer& d) {
       const auto support = d.one<BoundaryConditions>();
       // Both exist from the start, on the same tip, because addAnalysed puts them there.
       support->associateWithLoad(d.one<PointLoad>()->get_Id());
     }},
    {"AnalyticalConsistencyChecking.CheckAnalyticalConsistency",
     [](Doer& d) { AnalyticalConsistencyChecking::CheckAnalyticalConsistency(d.document); }},
    SETS(LoadCombination, Name, d.name()),
};
// Ties the heading, the builder and the table of deeds together. It is a static object, so it is
// constructed without a call from here.
static const Subject analysed("Analysis", addAnalysed, toWhatIsAnalysed);
