// How warm a house is, and how its air moves: a hundred thousand temperatures on its floor and walls, arrows in a
// section and marks on the plan, all in one PDF. It adds them to every new project; let Bungalow build a house there
// first:
//
//   tarsil --add-in Bungalow.so --add-in Temperatures.so new save-as bungalow.tarsil close
#include <tarsil/DB.h>
#include <tarsil/DB/Analysis.h>
#include <tarsil/DB/Events.h>
#include <cmath>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;
using namespace Vantrel::Tarsil::DB::Events;

// In place of a simulation: a stove in the living room, and cold windows in the north.
static double temperatureAt(const XYZ& p) {
  // Height is measured from 3 feet and counts half, so the warmth reaches further upward than
  // sideways.
  const double fromStove = std::hypot(p.get_X() - 12, p.get_Y() - 6) + std::abs(p.get_Z() - 3) / 2;
  // 17 degrees, a quarter more per foot of height, up to 9 from the stove, and 3 less at y = 26.
  // At the stove, (12, 6, 3), this gives 17 + 0.75 + 9 - 0.02, or 26.7; at (12, 26, 3) it gives
  // 15.5.
  return 17 + 0.25 * p.get_Z() + 9 * std::exp(-fromStove / 8) - 3 * std::exp((p.get_Y() - 26) / 4);
}
static XYZ airAt(const XYZ& p) {  // it rises above the stove and comes down along the outer walls
  // Both are shares: x is 0 at the stove and 1 at x = 40, z is 1 at 10 feet. Near the floor the
  // first component points to the stove from both sides, near the ceiling away from it. The last
  // one is 1 above the stove at half the height and below zero near x = 40.
  const double x = (p.get_X() - 12) / 28, z = p.get_Z() / 10;
  return {0.6 * std::cos(3.14 * z) * std::sin(3.14 * std::abs(x)) * (x < 0 ? 1 : -1), 0,
          std::cos(4 * x) * std::sin(3.14 * z)};
}

class Results {
  // Must stay before result_, whose initialiser registers the schema with it.
  const Ref<SpatialFieldManager> manager_;
  const int result_;
public:
  Results(const Ref<View>& view, const char* name, const char* units, const char* style)
      : manager_(SpatialFieldManager::CreateSpatialFieldManager(view, 1)),
        result_([&] {
          const auto schema = New<AnalysisResultSchema>(name, "at noon");
          schema->SetUnits({units}, {1});
          schema->set_AnalysisDisplayStyleId(AnalysisDisplayStyle::FindByName(view->get_Document(), style));
          return manager_->RegisterResult(schema);
        }()) {}

  // A value for each square of that size.
  int cover(const Ref<Face>& face, double step) const {
    const Ref<BoundingBoxUV> box = face->GetBoundingBox();
    std::vector<UV> places;
    std::vector<Ref<ValueAtPoint>> values;
    // Starting half a step in puts each point in the middle of its square: a flat face of 10 by 8
    // feet with a step of 0.5 gets 20 times 16, or 320 values. Places and values are filled
    // together, because they are matched by position.
    for (double u = box->get_Min().get_U() + step / 2; u < box->get_Max().get_U(); u += step)
      for (double v = box->get_Min().get_V() + step / 2; v < box->get_Max().get_V(); v += step) {
        places.push_back({u, v});
        values.push_back(New<ValueAtPoint>(std::vector{temperatureAt(face->Evaluate(places.back()))}));
      }
    manager_->UpdateSpatialFieldPrimitive(manager_->AddSpatialFieldPrimitive(face->get_Reference()),
                                          New<FieldDomainPointsByUV>(places), New<FieldValues>(values), result_);
    return int(places.size());
  }
  // At has to suit what valueAt returns: ValueAtPoint for numbers, VectorAtPoint for arrows. The
  // primitive gets no face here, so the points stand freely in space.
  template<class At, class F> void fill(const std::vector<XYZ>& places, F valueAt) const {
    std::vector<Ref<At>> values;
    for (const XYZ& p : places) values.push_back(New<At>(std::vector{valueAt(p)}));
    manager_->UpdateSpatialFieldPrimitive(manager_->AddSpatialFieldPrimitive(), New<FieldDomainPointsByXYZ>(places),
                                          New<FieldValues>(values), result_);
  }
};

// Both ends belong to the grid, so equal coordinates give one layer: from (2, 13, 1) to (38, 13,
// 9) with step 2 there are 19 times 1 times 5, or 95 places.
static std::vector<XYZ> grid(const XYZ& from, const XYZ& to, double step) {
  std::vector<XYZ> places;
  for (double x = from.get_X(); x <= to.get_X(); x += step)
    for (double y = from.get_Y(); y <= to.get_Y(); y += step)
      for (double z = from.get_Z(); z <= to.get_Z(); z += step) places.push_back({x, y, z});
  return places;
}
static std::vector<Ref<Face>> facesOf(const Ref<Element>& element) {
  const auto options = New<Options>();
  // Without this the faces have no reference, and cover needs one to attach its values.
  options->set_ComputeReferences(true);
  std::vector<Ref<Face>> faces;
  const Ref<GeometryElement> whole = element->get_Geometry(options);
  if (!whole) return faces;  // it consists of others
  for (const Ref<GeometryObject>& shape : *whole->get_Objects())
    if (const auto solid = as<Solid>(shape))
      for (const Ref<Face>& face : solid->get_Faces()) faces.push_back(face);
  return faces;
}

static void measure(const Ref<Document>& document) {
  Transaction transaction(document, "Show temperatures");
  transaction.Start();
  int count = 0;
  for (const Ref<View3D>& view : all<View3D>(document)) {
    const Results heat(view, "Temperature", "°C", "Colours");
    // Upper sides of floors get a hundred values per square foot. Of walls, upright faces above 20
    // square feet get four per square foot, which leaves out narrow ends and the sides of
    // openings.
    for (const Ref<Floor>& floor : all<Floor>(document))
      for (const Ref<Face>& face : facesOf(floor))
        if (face->ComputeNormal({}).get_Z() > 0.9) count += heat.cover(face, 0.1);
    for (const Ref<Wall>& wall : all<Wall>(document))
      for (const Ref<Face>& face : facesOf(wall))
        if (std::abs(face->ComputeNormal({}).get_Z()) < 0.1 && face->get_Area() > 20) count += heat.cover(face, 0.5);
    const auto box = New<BoundingBoxXYZ>();  // the roof comes off
    box->set_Min({-3, -3, -2});
    box->set_Max({43, 29, 8});
    view->set_SectionBox(box);
    view->set_Scale(50);
  }
  for (const Ref<ViewSection>& view : all<ViewSection>(document))
    Results(view, "Air", "ft/s", "Arrows").fill<VectorAtPoint>(grid({2, 13, 1}, {38, 13, 9}, 2), airAt);
  // The name alone would not do, since a ceiling plan can be called Level 1 too.
  for (const Ref<ViewPlan>& view : all<ViewPlan>(document))
    if (view->get_Name() == String("Level 1") && view->get_ViewType() == ViewType::FloorPlan)
      Results(view, "Temperature", "°C", "Marks").fill<ValueAtPoint>(grid({3, 3, 3}, {38, 24, 3}, 5), temperatureAt);
  transaction.Commit();
  std::printf("%d temperatures\n", count);
}

static void print(const Ref<Document>& document) {
  const auto views = New<ViewSet>();
  // A view without results has no manager, so this picks those that measure has filled.
  for (const Ref<View>& view : all<View>(document))
    if (SpatialFieldManager::GetSpatialFieldManager(view)) views->Insert(view);
  const Ref<PrintManager> printer = document->get_PrintManager();
  // This comes first, because the set of views belongs to the range Select.
  printer->set_PrintRange(PrintRange::Select);
  printer->get_ViewSheetSetting()->get_CurrentViewSheetSet()->set_Views(views);
  printer->set_CombinedFile(true);
  printer->set_PrintToFileName("temperatures.pdf");
  printer->SubmitPrint();
}

class Temperatures : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentCreated([](auto&, const Ref<DocumentCreatedEventArgs>& args) {
      if (!args->get_Document()->get_IsFamilyDocument()) measure(args->get_Document());
    });
    application->add_DocumentSavedAs(
        [](auto&, const Ref<DocumentSavedAsEventArgs>& args) { print(args->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(Temperatures, "Temperatures", "8b1f6f0e-94c7-4f35-9d02-6c1e7a3d5b28", "Tarsil examples")
