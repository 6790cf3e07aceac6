/*
 * Implements the small objects that go with an analytical model: the selector that callers make to
 * name a part of it, and the supports, swept profile and sketch components that it hands out. Each
 * reaches its engine counterpart through engine(this), and most methods read one field or pass one
 * call on. Supports and profiles are only read here, while a selector and a component can also be
 * changed.
 */
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "engine/analytical/AnalyticalModel.h"
#include "engine/analytical/SketchLine.h"
#include "engine/analytical/Sweep.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::DB::Structure {

// The engine's default selection decides which part is meant when the caller names none.
AnalyticalModelSelector::AnalyticalModelSelector() : Owning(make<eng::AnalyticalSelection>()) {}
AnalyticalModelSelector::AnalyticalModelSelector(AnalyticalCurveSelector inCurveSelector)
    : Owning(make<eng::AnalyticalSelection>(ARG(inCurveSelector))) {}
AnalyticalModelSelector::AnalyticalModelSelector(const Ref<DB::Curve>& curve)
    : Owning(make<eng::AnalyticalSelection>(ARG(curve))) {}
AnalyticalModelSelector::AnalyticalModelSelector(const Ref<DB::Curve>& curve, AnalyticalCurveSelector inCurveSelector)
    : Owning(make<eng::AnalyticalSelection>(ARG(curve), ARG(inCurveSelector))) {}
AnalyticalCurveSelector AnalyticalModelSelector::get_CurveSelector() const {
  return get<&eng::AnalyticalSelection::part>(this);
}
void AnalyticalModelSelector::set_CurveSelector(AnalyticalCurveSelector curveSelector) {
  call([&] {
    // An enumeration can carry a number that names none of its members. The check comes before the
    // assignment, so a refused value leaves the selection as it was; stored, it could later serve
    // as an end's index in GetRigidLink.
    requireMember(curveSelector, "curveSelector");
    engine(this).part = curveSelector;
  });
}

AnalyticalSupportType AnalyticalModelSupport::GetSupportType() const {
  return get<&eng::AnalyticalSupport::type>(this);
}
AnalyticalSupportPriority AnalyticalModelSupport::GetPriority() const {
  return get<&eng::AnalyticalSupport::priority>(this);
}
ElementId AnalyticalModelSupport::GetSupportingElement() const { return get<&eng::AnalyticalSupport::elementId>(this); }
Ref<DB::Curve> AnalyticalModelSupport::GetCurve() const {
  // Not every support has a curve; the test keeps an empty optional from being read and gives
  // null.
  return call([&] { return engine(this).curve ? DB::Curve::of(*engine(this).curve) : nullptr; });
}
XYZ AnalyticalModelSupport::GetPoint() const { return get<&eng::AnalyticalSupport::point>(this); }
Ref<DB::Face> AnalyticalModelSupport::GetFace() const {
  // The return type is spelled out because one path returns nullptr and the other a Ref, from
  // which a lambda cannot deduce a common type.
  return call([&]() -> Ref<DB::Face> {
    const std::optional<geo::Pick>& face = engine(this).face;
    // Null has two causes: the support has no face, or the face's document can no longer be
    // reached. The order matters, as the document may only be read from a face that is there.
    if (!face || !face->document.ptr()) return nullptr;
    // The face is looked up in the document that its own pick names, and the result is then taken
    // as a Face.
    return as<DB::Face>(DB::Reference::of(*face, *face->document.ptr())->presentIn(*face->document.ptr()));
  });
}

double AnalyticalModelSweptProfile::get_StartSetBack() const { return get<&eng::AnalyticalSweep::startSetBack>(this); }
double AnalyticalModelSweptProfile::get_EndSetBack() const { return get<&eng::AnalyticalSweep::endSetBack>(this); }
Ref<DB::Curve> AnalyticalModelSweptProfile::GetDrivingCurve() const {
  return call([&] { return DB::Curve::of(engine(this).drivingCurve); });
}
Ref<DB::Profile> AnalyticalModelSweptProfile::GetSweptProfile() const {
  // The outline becomes the one curve of a fresh extract, from which the Profile is copied out.
  return call([&] { return copyOut<DB::Profile>(geo::Extract::own({geo::PolyCurve{engine(this).profile, true}})); });
}

using Line = eng::AnalyticalSketchLine;
using Component = AnalyticalModelSketchComponent;

bool Component::IsAutoDetectEnabled() const { return get<&Line::looks>(this); }
// Takes no flag, unlike EnableAutoDetect of the whole model: this call only switches detection on.
void Component::EnableAutoDetect() { set<&Line::look>(this); }
AnalyticalAlignmentMethod Component::GetAnalyticalAlignmentMethod() const { return get<&Line::getAlignment>(this); }
AnalyticalProjectionType Component::GetAnalyticalProjectionType() const { return get<&Line::getProjection>(this); }
ElementId Component::GetAnalyticalProjectionDatumPlane() const { return get<&Line::getDatum>(this); }
bool Component::IsValidAnalyticalAlignmentMethod(AnalyticalAlignmentMethod alignmentMethod) const {
  // Validity is asked of this one line, so the answer need not hold for another component of the
  // same model.
  return call([&] { return engine(this).isAlignmentValid(alignmentMethod); });
}
bool Component::IsValidAnalyticalProjectionType(AnalyticalProjectionType projectionType) const {
  return call([&] { return engine(this).isProjectionValid(projectionType); });
}
bool Component::IsValidDatumPlaneForProjection(ElementId datumPlaneId) const {
  return call([&](ElementId id) { return engine(this).isDatumValid(id); }, ARG(datumPlaneId));
}
void Component::SetAnalyticalAlignmentMethod(AnalyticalAlignmentMethod alignmentMethod) {
  set<&Line::setAlignment>(this, ARG(alignmentMethod));
}
void Component::SetAnalyticalProjectionType(AnalyticalProjectionType projectionType) {
  set<&Line::setProjection>(this, ARG(projectionType));
}
void Component::SetAnalyticalProjectionDatumPlane(ElementId datumPlaneId) {
  set<&Line::setDatum>(this, ARG(datumPlaneId));
}
std::vector<ElementId> Component::GetAutoDetectMatchedElements() const { return get<&Line::getFound>(this); }
ElementId Component::GetComponentElementId() const { return get<&Line::getElementId>(this); }

}  // namespace Vantrel::Tarsil::DB::Structure
