// What can be done to reference points and the curves through them.
#include "engine/points/CurveByPoints.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

static ElementId newPoint(Doer& d, const XYZ& at) {
  return eng::ReferencePoint::create(d.document->native(), {eng::geo::toVec(at)});
}

// A rectangle in the middle of a face, which divides it.
static void newRegion(Doer& d, const Ref<Face>& face) {
  const auto box = face->GetBoundingBox();
  const auto at = [&](double share) {
    const UV place = box->get_Min() + (box->get_Max() - box->get_Min()) * share;
    const ElementId made = newPoint(d, face->Evaluate(place));
    const auto point = as<ReferencePoint>(d.document->get_Element(made));
    point->SetPointElementReference(New<PointOnFace>(face->get_Reference(), place));
    return point;
  };
  std::vector<ElementId> curves, corners;
  const auto from = at(0.3), to = at(0.7);
  CurveByPointsUtils::CreateRectangle(d.document, from, to, CurveProjectionType::FollowSurfaceUV, true, true, curves,
                                      corners);
  d.document->Regenerate();
  CurveByPointsUtils::AddCurvesToFaceRegion(d.document, curves);
}

static void addPoints(Doer& d) {
  const XYZ at = d.plot();
  const auto wall = d.create()->NewWall(Line::get_Bound(at + XYZ(0, 20, 0), at + XYZ(9, 20, 0)), d.one<Level>(), false);
  d.document->Regenerate();
  newRegion(d, d.faceOf(wall));
  const ElementId a = newPoint(d, at + XYZ(0, 0, 9)), b = newPoint(d, at + XYZ(9, 0, 9));
  newPoint(d, at + XYZ(9, 9, 9));
  eng::CurveByPoints::create(d.document->native(), {a, b});
  const auto ground = d.create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
  d.create()->NewModelCurve(Line::get_Bound(at, at + XYZ(9, 0, 0)), ground);
}

static const Deed toPoints[] = {
    SETS(ReferencePoint, Position, d.point()),
    {"ReferencePoint.SetCoordinateSystem",
     [](Doer& d) {
       const auto point = d.one<ReferencePoint>();
       const XYZ at = d.point();
       point->SetCoordinateSystem(Transform::Rotation(at, XYZ(0, 0, 1), d.number(0, 3)));
     }},
    {"ReferencePoint.SetPointElementReference",
     [](Doer& d) {
       const auto point = d.one<ReferencePoint>();
       const auto line = d.one<ModelCurve>();
       point->SetPointElementReference(New<PointOnEdge>(New<Reference>(line), d.number(0, 1)));
     }},
    {"ReferencePoint.SetPointElementReference, on a wall",
     [](Doer& d) {
       const auto point = d.one<ReferencePoint>();
       const auto edge = d.edgeOf(d.one<Wall>());
       point->SetPointElementReference(New<PointOnEdge>(edge->get_Reference(), d.number(0, 1)));
     }},
    SETS(ReferencePoint, Visible, d.perhaps()),
    {"ReferencePoint.SetVisibility",
     [](Doer& d) {
       const auto point = d.one<ReferencePoint>();
       const auto visibility = point->GetVisibility();
       visibility->set_IsShownInFine(d.perhaps());
       point->SetVisibility(visibility);
     }},
    SETS(ReferencePoint, CoordinatePlaneVisibility, CoordinatePlaneVisibility(d.pick(3))),
    SETS(ReferencePoint, ShowNormalReferencePlaneOnly, d.perhaps()),
    {"CurveByPoints.SetPoints",
     [](Doer& d) {
       const auto curve = d.one<CurveByPoints>();
       const auto points = New<ReferencePointArray>();
       for (const ElementId id : d.several<ReferencePoint>())
         points->Append(as<ReferencePoint>(d.document->get_Element(id)));
       curve->SetPoints(points);
     }},
    SETS(CurveByPoints, IsReferenceLine, d.perhaps()),
    SETS(CurveByPoints, ReferenceType, d.oneOf({ReferenceType::WeakReference, ReferenceType::StrongReference})),
    SETS(CurveByPoints, Visible, d.perhaps()),
    {"CurveByPointsUtils.SetProjectionType",
     [](Doer& d) {
       const auto curve = d.one<CurveByPoints>();
       CurveByPointsUtils::SetProjectionType(curve, CurveProjectionType(d.pick(3)));
     }},
    {"CurveByPointsUtils.SetSketchOnSurface",
     [](Doer& d) {
       const auto curve = d.one<CurveByPoints>();
       CurveByPointsUtils::SetSketchOnSurface(curve, d.perhaps());
     }},
};
static const Subject points("Points", addPoints, toPoints);
