// What can be done to lines, in the model and on drawings.
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/styles/GraphicsStyle.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// The plane is horizontal, with its normal pointing up, so height is simply its z.
static Ref<SketchPlane> planeAt(Doer& d, double height) {
  return d.create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, height)));
}

// Lays down one model line and one detail line, each 9 long and 5 apart in y. They give the deeds
// below a ModelCurve and a CurveElement to ask for.
static void addSketches(Doer& d) {
  const XYZ at = d.plot();
  d.create()->NewModelCurve(Line::get_Bound(at, at + XYZ(9, 0, 0)), planeAt(d, 0));
  d.create()->NewDetailCurve(d.one<ViewPlan>(), Line::get_Bound(at + XYZ(0, 5, 0), at + XYZ(9, 5, 0)));
}

// Each entry pairs the name of a call with a lambda that performs it once, with arguments obtained
// from the Doer.
static const Deed toSketches[] = {
    {"NewSketchPlane", [](Doer& d) { planeAt(d, d.number(0, 9)); }},
    {"NewModelCurve",
     [](Doer& d) {
       // The plane is made in a statement of its own because C++ leaves the order of evaluating
       // arguments open. Written inside the call, it could come before or after d.line().
       const auto plane = planeAt(d, 0);
       d.create()->NewModelCurve(d.line(), plane);
     }},
    {"NewModelCurveArray",
     [](Doer& d) {
       const auto plane = planeAt(d, 0);
       d.create()->NewModelCurveArray(d.rectangle(), plane);
     }},
    {"NewDetailCurve",
     [](Doer& d) {
       // The view is fetched first for the same reason, so the Doer is asked in a set order.
       const auto view = d.one<ViewPlan>();
       d.create()->NewDetailCurve(view, d.line());
     }},
    {"NewDetailCurveArray",
     [](Doer& d) {
       const auto view = d.one<ViewPlan>();
       d.create()->NewDetailCurveArray(view, d.rectangle());
     }},
    SETS(CurveElement, GeometryCurve, d.line()),
    {"CurveElement.SketchPlane",
     [](Doer& d) {
       const auto line = d.one<ModelCurve>();
       line->set_SketchPlane(planeAt(d, d.number(0, 9)));
     }},
    {"CurveElement.LineStyle",
     [](Doer& d) {
       // Only a curve that offers line styles will do, since the list is used straight away. The
       // index is picked from the size of that curve's own list.
       const auto line = d.one<CurveElement>([](const Ref<CurveElement>& c) { return bool(c->get_LineStyles()); });
       const auto styles = line->get_LineStyles();
       line->set_LineStyle(styles->get_Item(d.pick(styles->get_Size())));
     }},
    {"Document.ConvertModelToDetailCurves",
     [](Doer& d) {
       const auto lines = New<ModelCurveArray>();
       const auto view = d.one<ViewPlan>();
       lines->Append(d.one<ModelCurve>());
       d.document->ConvertModelToDetailCurves(view, lines);
     }},
};
static const Subject sketches("Sketches", addSketches, toSketches);
