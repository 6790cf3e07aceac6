// Draws a plan beside every model that is saved under a new name: house.tarsil.svg. The README begins with it.
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <fstream>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Turns the walls and doors of a model into an SVG drawing, written as text to the document's path
// with .svg added. Startup only registers the handler; drawPlan runs after each save under a new
// name, when the document has that path.
static void drawPlan(const Ref<Document>& document) {
  std::ofstream plan(document->get_PathName() + ".svg");
  // SVG counts y downwards, so the group mirrors it: a wall at y 20 lands at -20. The view box
  // thus covers x from -2 to 32 and y from -2 to 22 of the model.
  plan << "<svg xmlns='http://www.w3.org/2000/svg' viewBox='-2 -22 34 24'>\n"
          "<g transform='scale(1 -1)' fill='none' stroke-linecap='square'>\n";
  for (const Ref<Element>& wall : New<FilteredElementCollector>(document)->OfClass<Wall>()) {
    plan << "<polyline stroke='dimgray' stroke-width='" << as<Wall>(wall)->get_Width() << "' points='";
    for (const XYZ& point : as<LocationCurve>(wall->get_Location())->get_Curve()->Tessellate())
      plan << point.get_X() << ',' << point.get_Y() << ' ';
    plan << "'/>\n";
  }
  // Doors follow the walls because SVG paints later shapes over earlier ones.
  const auto instances = New<FilteredElementCollector>(document)->OfClass<FamilyInstance>();
  for (const Ref<Element>& door : instances->OfCategory(BuiltInCategory::OST_Doors)) {
    const XYZ middle = as<LocationPoint>(door->get_Location())->get_Point();
    plan << "<circle fill='orange' r='1' cx='" << middle.get_X() << "' cy='" << middle.get_Y() << "'/>\n";
  }
  plan << "</g>\n</svg>\n";
}

class DrawPlan : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentSavedAs(
        [](auto&, const Ref<Events::DocumentSavedAsEventArgs>& saved) { drawPlan(saved->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(DrawPlan, "Draw plan", "5a0c2e9b-7d41-4f36-a8b2-91c3e7f60d14", "Your company")
