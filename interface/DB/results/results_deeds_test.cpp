// What can be done to results in views, and to how they look.
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/results/AnalysisDisplayStyle.h"
#include "interface/DB/results/AnalysisResultSchema.h"
#include "interface/DB/results/FieldDomainPoints.h"
#include "interface/DB/results/FieldValues.h"
#include "interface/DB/results/SpatialFieldManager.h"
#include "interface/DB/styles/Color.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;

// Puts three places with one value each on the primitive. One value per place suits a manager with
// one measurement, such as the one addResults makes.
static void fill(Doer& d, const Ref<SpatialFieldManager>& manager, int primitive) {
  std::vector<XYZ> places;
  std::vector<Ref<ValueAtPoint>> values;
  for (int i = 0; i < 3; ++i) {
    places.push_back(d.point());
    values.push_back(New<ValueAtPoint>(std::vector{d.number(0, 30)}));
  }
  // No result is named, so the first one is filled. The two lists are built in step, since the
  // numbers of places and values must agree.
  manager->UpdateSpatialFieldPrimitive(primitive, New<FieldDomainPointsByXYZ>(places), New<FieldValues>(values));
}
// The schema belongs to no manager yet: the caller registers it or puts it in the place of
// another. Its style is picked from those in the model, so there has to be one.
static Ref<AnalysisResultSchema> newSchema(Doer& d) {
  const auto schema = New<AnalysisResultSchema>(d.newName(), "as calculated");
  schema->set_Scale(d.number(1, 3));
  schema->set_AnalysisDisplayStyleId(d.one<AnalysisDisplayStyle>()->get_Id());
  return schema;
}
// Picks from the numbers that the manager itself reports instead of assuming that they run from 0.
// With at, a place outside the list throws and nothing is read past its end.
static int someResult(Doer& d, const Ref<SpatialFieldManager>& manager) {
  const std::vector<int> all = manager->GetRegisteredResults();
  return all.at(std::size_t(d.pick(int(all.size()))));
}
// Only red varies. The casts are needed because pick gives an int and the colour is made from
// bytes, whose range 256 covers.
static Ref<Color> someColor(Doer& d) {
  return New<Color>(std::uint8_t(d.pick(256)), std::uint8_t(9), std::uint8_t(99));
}

// The model that the deeds start from. It has a wall for those that need a face, and a view with a
// manager, a registered result and a filled primitive for the rest.
static void addResults(Doer& d) {
  const XYZ at = d.plot();
  d.create()->NewWall(Line::get_Bound(at, at + XYZ(9, 0, 0)), d.one<Level>(), false);
  const auto view = d.create()->NewView3D(XYZ(0, 1, 0));
  const auto manager = SpatialFieldManager::CreateSpatialFieldManager(view, 1);
  manager->RegisterResult(newSchema(d));
  // The primitive is tied to nothing, which fits the places that fill gives it: they are points in
  // the model, not on a face.
  fill(d, manager, manager->AddSpatialFieldPrimitive());
}

// Each entry has a name and something to do. The entries share no variables and pick their
// elements from the model as they find it, so none may count on another having run before.
static const Deed toResults[] = {
    {"CreateSpatialFieldManager",
     [](Doer& d) { SpatialFieldManager::CreateSpatialFieldManager(d.one<View>(), 1 + d.pick(3)); }},
    {"AddSpatialFieldPrimitive",
     [](Doer& d) {
       // The manager is picked once and kept. A number for a primitive means something only to the
       // manager that gave it, and a second pick could be another one.
       const auto manager = d.one<SpatialFieldManager>();
       fill(d, manager, manager->AddSpatialFieldPrimitive());
     }},
    {"AddSpatialFieldPrimitive, on a face",
     [](Doer& d) {
       const auto manager = d.one<SpatialFieldManager>();
       const auto face = d.faceOf(d.one<Wall>());
       // Places on a face are in its own u and v. The least corner of its bounding box is within
       // that range whatever the size of the wall, so no length has to be known here.
       const auto places = New<FieldDomainPointsByUV>(std::vector{face->GetBoundingBox()->get_Min()});
       manager->UpdateSpatialFieldPrimitive(
           manager->AddSpatialFieldPrimitive(face->get_Reference()), places,
           New<FieldValues>(std::vector{New<ValueAtPoint>(std::vector{d.number(0, 30)})}));
     }},
    {"AddSpatialFieldPrimitive, on a curve",
     [](Doer& d) { d.one<SpatialFieldManager>()->AddSpatialFieldPrimitive(d.line(), nullptr); }},
    {"UpdateSpatialFieldPrimitive", [](Doer& d) { fill(d, d.one<SpatialFieldManager>(), d.pick(3)); }},
    {"RemoveSpatialFieldPrimitive",
     [](Doer& d) { d.one<SpatialFieldManager>()->RemoveSpatialFieldPrimitive(d.pick(3)); }},
    {"SpatialFieldManager.Clear", [](Doer& d) { d.one<SpatialFieldManager>()->Clear(); }},
    {"RegisterResult", [](Doer& d) { d.one<SpatialFieldManager>()->RegisterResult(newSchema(d)); }},
    {"SetResultSchema",
     [](Doer& d) {
       const auto manager = d.one<SpatialFieldManager>();
       // The number and the schema it replaces must come from the same manager, which is why it is
       // held in a variable.
       manager->SetResultSchema(someResult(d, manager), newSchema(d));
     }},
    {"SpatialFieldManager.SetMeasurementNames",
     [](Doer& d) { d.one<SpatialFieldManager>()->SetMeasurementNames({d.name()}); }},
    {"SpatialFieldManager.SetUnits",
     [](Doer& d) {
       // Two names need two multipliers, or SetUnits refuses them.
       d.one<SpatialFieldManager>()->SetUnits({"W", "kW"}, {1, d.number(0.001, 1)});
     }},
    SETS(SpatialFieldManager, UseRangeForAllResults, d.perhaps()),
    SETS(SpatialFieldManager, ResultsVisibleInView, d.perhaps()),
    SETS(SpatialFieldManager, LegendPosition, d.point()),
    SETS(SpatialFieldManager, LegendShowDescription, d.perhaps()),
    SETS(AnalysisDisplayLegend, Width, d.number(0.1, 1)),
    SETS(AnalysisDisplayLegend, Height, d.number(0.1, 1)),
    {"CreateAnalysisDisplayStyle",
     [](Doer& d) {
       AnalysisDisplayStyle::CreateAnalysisDisplayStyle(d.document, d.newName(), New<AnalysisDisplayVectorSettings>(),
                                                        nullptr, nullptr);
     }},
    {"AnalysisDisplayStyle.SetColorSettings",
     [](Doer& d) {
       const auto style = d.one<AnalysisDisplayStyle>();
       // These settings are a copy, so the new colour reaches the style only with
       // SetColorSettings.
       const auto colors = style->GetColorSettings();
       colors->set_MinColor(someColor(d));
       style->SetColorSettings(colors);
     }},
    {"AnalysisDisplayStyle.SetLegendSettings",
     [](Doer& d) {
       const auto style = d.one<AnalysisDisplayStyle>();
       const auto legend = style->GetLegendSettings();
       // Starts at 2 to keep clear of 0, which is refused as a number of steps.
       legend->set_NumberOfSteps(2 + d.pick(5));
       style->SetLegendSettings(legend);
     }},
    {"AnalysisDisplayStyle.SetMarkersAndTextSettings",
     [](Doer& d) {
       // Starts from new settings. Asking a style for settings of a kind that it is not can throw,
       // as GetDiagramSettings does for a vector style.
       const auto marks = New<AnalysisDisplayMarkersAndTextSettings>();
       marks->set_MarkerSize(d.number(1, 9));
       d.one<AnalysisDisplayStyle>()->SetMarkersAndTextSettings(marks);
     }},
    {"View.AnalysisDisplayStyleId",
     [](Doer& d) {
       const auto view = d.one<View>();
       view->set_AnalysisDisplayStyleId(d.one<AnalysisDisplayStyle>()->get_Id());
     }},
};
// Ties the starting model and the table together under one name. Nothing else here refers to it:
// making the object is all that is needed.
static const Subject results("Results", addResults, toResults);
