/*
 * Reads and changes an engine point: what it stands on, its place and axes, and how it is drawn.
 * What it stands on is handed out as a new holder, built from the engine's host and rotation, and
 * comes back in through the holder's own apply. Changes run inside change, where edit gives the
 * engine point to write to, and arguments that need a check of their own are mostly checked before
 * it starts.
 */
#include "interface/DB/points/ReferencePoint.h"
#include "engine/points/CurveByPoints.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/given.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/PointLocationOnCurve.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using Point = eng::ReferencePoint;
using eng::PointHost;
static const char* const kPointNotRenewed = "Document regeneration failed";

// Makes a frame of a transform, or throws if it is skewed, mirrored or scaled by more than
// geo::kNear. What small error is left is taken out: x is brought to unit length first, then y
// loses its part along x, so y = (e, 1, 0) beside x = (1, 0, 0) becomes (0, 1, 0).
geo::Frame axesOf(const geo::Trf& system, const char* argName) {
  if (!system.isConformal() || system.mirrors() || std::abs(system.scale() - 1) > geo::kNear)
    throw ArgumentException("The axes must be of unit length, square to each other, and right-handed.", argName);
  const geo::Vec x = unit(system.x);
  return {system.origin, x, unit(system.y - x * dot(system.y, x))};
}

// --- what it stands on

Ref<PointElementReference> ReferencePoint::GetPointElementReference() const {
  return call([&]() -> Ref<PointElementReference> {
    const Point& point = engine(this);
    const PointHost& host = point.host;
    if (!point.isHosted()) return nullptr;
    const auto reference = [&](const geo::Reference& r) { return Reference::of(r, documentOf(this)); };
    switch (host.kind) {
      case PointHost::OnPlane:
        // The engine keeps the turn as an angle and the holder as a direction: 0 gives (1, 0), a
        // quarter turn (0, 1). The direction read back thus has length 1, whatever length was once
        // set.
        return New<PointOnPlane>(reference(host.on), UV(host.u, host.v),
                                 UV(std::cos(point.rotation), std::sin(point.rotation)), host.offset);
      case PointHost::OnCurve:
        return New<PointOnEdge>(reference(host.on), copyOut<PointLocationOnCurve>(host.location));
      case PointHost::OnFace:
        return New<PointOnFace>(reference(host.on), UV(host.u, host.v));
      case PointHost::CurveAndFace:
        return New<PointOnEdgeFaceIntersection>(reference(host.on), reference(host.other), host.orientWithEdge);
      case PointHost::TwoCurves:
        return New<PointOnEdgeEdgeIntersection>(reference(host.on), reference(host.other));
      default:
        return nullptr;
    }
  });
}
void ReferencePoint::SetPointElementReference(const Ref<PointElementReference>& pointElementReference) {
  call([&] {
    change(this, kPointNotRenewed, [&] {
      // Null gives the point an empty host. Otherwise the holder places the point itself, and its
      // false becomes the exception here.
      if (!pointElementReference) edit(this)->setHost({});
      else if (!pointElementReference->apply(documentOf(this), engine(this)))
        throw ArgumentException("Unable to compute point location", "pref");
    });
  });
}

// --- where it is

XYZ ReferencePoint::get_Position() const { return get<&Point::position>(this); }
void ReferencePoint::set_Position(const XYZ& to) {
  const XYZ xyz = to.IsNull() ? XYZ() : to;  // null is the origin
  change<&Point::setPosition>(this, kPointNotRenewed, ARG(xyz));
}

Ref<Transform> ReferencePoint::GetCoordinateSystem() const {
  return call([&] {
    const geo::Frame f = engine(this).getFrame();
    // Trf takes the origin last, Frame takes it first; the third axis is not stored but worked out
    // by z().
    return copyOut<Transform>(geo::Trf{f.x, f.y, f.z(), f.origin});
  });
}
void ReferencePoint::SetCoordinateSystem(const Ref<Transform>& coordinateSystem) {
  call(
      [&](const geo::Trf& system) {
        // Checked before change starts, so bad axes are refused with the point untouched.
        const geo::Frame axes = axesOf(system, "coordinateSystem");
        change(this, kPointNotRenewed, [&] { edit(this)->setFrame(axes); });
      },
      ARG(coordinateSystem));
}

// The reference is made from the point's id and the plane's name, not from coordinates, so it
// stays good when the point moves.
static Ref<Reference> planeOf(const ReferencePoint* point, Point::Plane plane) {
  return Reference::of(Point::planeOf(engine(point).id(), plane), documentOf(point));
}
Ref<Reference> ReferencePoint::GetCoordinatePlaneReferenceYZ() const {
  return call([&] { return planeOf(this, Point::YZ); });
}
Ref<Reference> ReferencePoint::GetCoordinatePlaneReferenceXZ() const {
  return call([&] { return planeOf(this, Point::XZ); });
}
Ref<Reference> ReferencePoint::GetCoordinatePlaneReferenceXY() const {
  return call([&] { return planeOf(this, Point::XY); });
}

Ref<CurveByPointsArray> ReferencePoint::GetInterpolatingCurves() const {
  return call([&] {
    const auto curves = New<CurveByPointsArray>();
    // The point keeps no list of its curves: the document is asked which of them have its id among
    // their pointIds. With none, the array comes back empty, not null.
    for (const auto* c : documentOf(this).users<&eng::CurveByPoints::pointIds>(engine(this).id()))
      curves->Append(wrap<CurveByPoints>(c));
    return curves;
  });
}

// --- how it is drawn

bool ReferencePoint::get_Visible() const { return get<&Point::isVisible>(this); }
void ReferencePoint::set_Visible(bool visible) { change<&Point::isVisible>(this, kPointNotRenewed, ARG(visible)); }

Ref<FamilyElementVisibility> ReferencePoint::GetVisibility() const {
  return call([&] { return copyOut<FamilyElementVisibility>(engine(this).visibility); });
}
void ReferencePoint::SetVisibility(const Ref<FamilyElementVisibility>& visibility) {
  change<&Point::visibility>(this, kPointNotRenewed, ARG(visibility));
}

DB::CoordinatePlaneVisibility ReferencePoint::get_CoordinatePlaneVisibility() const {
  return get<&Point::showPlanes>(this);
}
void ReferencePoint::set_CoordinatePlaneVisibility(DB::CoordinatePlaneVisibility visibility) {
  call([&] {
    // An enumeration can carry a number that is none of its members, so it is checked before
    // anything is changed.
    requireMember(visibility, "visibility");
    change(this, kPointNotRenewed, [&] { edit(this)->showPlanes = visibility; });
  });
}
bool ReferencePoint::get_ShowNormalReferencePlaneOnly() const { return get<&Point::showNormalPlaneOnly>(this); }
void ReferencePoint::set_ShowNormalReferencePlaneOnly(bool value) {
  change<&Point::showNormalPlaneOnly>(this, kPointNotRenewed, ARG(value));
}

ElementId ReferencePoint::GetHubId() const {
  return call([&] { return (engine(this), ElementId()); });
}

}  // namespace Vantrel::Tarsil::DB
