// Draws a plan of every model that is saved under a new name, beside it: house.tarsil.svg.
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <algorithm>
#include <fstream>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

static void draw(const Ref<Document>& document) {
  std::ofstream plan(document->get_PathName() + ".svg");
  plan << "<svg xmlns='http://www.w3.org/2000/svg' viewBox='-2 -22 34 24'>\n";
  const auto line = [&](const XYZ& from, const XYZ& to, double width, const char* colour) {
    plan << "<line x1='" << from.get_X() << "' y1='" << -from.get_Y() << "' x2='" << to.get_X() << "' y2='"
         << -to.get_Y() << "' stroke-width='" << width << "' stroke='" << colour << "'/>\n";
  };
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Wall>()) {
    const Ref<Curve> curve = as<LocationCurve>(e->get_Location())->get_Curve();
    line(curve->get_EndPoint(0), curve->get_EndPoint(1), as<Wall>(e)->get_Width(), "dimgray");
  }
  for (const Ref<Element>& e :
       New<FilteredElementCollector>(document)->OfClass<FamilyInstance>()->OfCategory(BuiltInCategory::OST_Doors)) {
    const XYZ middle = as<LocationPoint>(e->get_Location())->get_Point();
    const XYZ half = as<FamilyInstance>(e)->get_HandOrientation() * 1.5;
    line(middle - half, middle + half, 0.4, "orange");
  }
  plan << "</svg>\n";
}

class DrawPlan : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentSavedAs(
        [](auto&, const Ref<Events::DocumentSavedAsEventArgs>& saved) { draw(saved->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(DrawPlan, "Draw plan", "5a0c2e9b-7d41-4f36-a8b2-91c3e7f60d14", "Tarsil examples")
