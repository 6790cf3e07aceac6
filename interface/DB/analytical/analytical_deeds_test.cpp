// What can be done to what is analysed, and to the loads and supports on it.
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/loads/BoundaryConditions.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/loads/LoadCase.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;

static Ref<AnalyticalModel> girder(Doer& d) {
  return d.one<AnalyticalModel>([](const Ref<AnalyticalModel>& model) { return model->IsSingleCurve(); });
}
static Ref<Reference> tipOf(const Ref<AnalyticalModel>& model) {
  return model->GetReference(New<AnalyticalModelSelector>(AnalyticalCurveSelector::EndPoint));
}

static void addAnalysed(Doer& d) {
  const XYZ at = d.plot();
  Ref<FamilySymbol> type;
  d.document->LoadFamilySymbol("Steel beam", "6 x 12 in", type);
  const auto beam = d.create()->NewFamilyInstance(Line::get_Bound(at, at + XYZ(20, 0, 0)), type, d.one<Level>(),
                                                  StructuralType::Beam);
  d.document->Regenerate();
  const auto tip = tipOf(beam->GetAnalyticalModel());
  d.create()->NewPointLoad(tip, {0, 0, -9}, {}, false, nullptr, nullptr);
  constexpr auto fixed = TranslationRotationValue::Fixed;
  d.create()->NewPointBoundaryConditions(tip, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0);
  d.create()->NewLoadCombination(d.newName(), 0, 0, {}, nullptr, nullptr, nullptr);
}

static const Deed toWhatIsAnalysed[] = {
    {"NewPointLoad",
     [](Doer& d) {
       const auto tip = tipOf(girder(d));
       d.create()->NewPointLoad(tip, {0, 0, d.number(-9, -1)}, {}, false, nullptr, nullptr);
     }},
    {"NewLineLoad",
     [](Doer& d) {
       const auto model = girder(d);
       d.create()->NewLineLoad(model, {XYZ(0, 0, d.number(-9, -1))}, {XYZ()}, true, false, false, nullptr, nullptr);
     }},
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
       model->SetAnalyticalProjectionType(AnalyticalDirection::Vertical,
                                          d.oneOf({AnalyticalProjectionType::Bottom, AnalyticalProjectionType::Top}));
     }},
    {"AnalyticalModel.SetAnalyticalProjectionDatumPlane",
     [](Doer& d) {
       const auto model = girder(d);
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
       model->SetOffset(AnalyticalElementSelector::EndOrTop, {0, 0, d.number(-1, 1)});
     }},
    {"BoundaryConditions.associateWithLoad",
     [](Doer& d) {
       const auto support = d.one<BoundaryConditions>();
       support->associateWithLoad(d.one<PointLoad>()->get_Id());
     }},
    SETS(LoadCombination, Name, d.newName()),
};
static const Subject analysed("Analysis", addAnalysed, toWhatIsAnalysed);
