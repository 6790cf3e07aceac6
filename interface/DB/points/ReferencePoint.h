// A point to draw from in a family: free, or standing on a plane, curve or face, which it follows.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Points.h"

namespace Vantrel::Engine {
class ReferencePoint;
}
namespace Vantrel::Tarsil::DB {

class CurveByPointsArray;
class FamilyElementVisibility;
class PointElementReference;
class Reference;
class Transform;

class ReferencePoint : public Element {
public:
  using Engine = Vantrel::Engine::ReferencePoint;
  using Element::Element;

  Ref<PointElementReference> GetPointElementReference() const;                             // null: it is free
  void SetPointElementReference(const Ref<PointElementReference>& pointElementReference);  // null: it stays where it is
  // What stands on something goes to the nearest place there, and turns about its z axis only.
  XYZ get_Position() const;
  void set_Position(const XYZ& xyz);
  Ref<Transform> GetCoordinateSystem() const;
  void SetCoordinateSystem(const Ref<Transform>& coordinateSystem);  // unit axes, square to each other
  Ref<Reference> GetCoordinatePlaneReferenceYZ() const;              // to draw on, or to place something
  Ref<Reference> GetCoordinatePlaneReferenceXZ() const;
  Ref<Reference> GetCoordinatePlaneReferenceXY() const;
  Ref<CurveByPointsArray> GetInterpolatingCurves() const;  // that run through it

  bool get_Visible() const;
  void set_Visible(bool visible);
  Ref<FamilyElementVisibility> GetVisibility() const;
  void SetVisibility(const Ref<FamilyElementVisibility>& visibility);
  DB::CoordinatePlaneVisibility get_CoordinatePlaneVisibility() const;
  void set_CoordinatePlaneVisibility(DB::CoordinatePlaneVisibility visibility);
  bool get_ShowNormalReferencePlaneOnly() const;
  void set_ShowNormalReferencePlaneOnly(bool value);
  ElementId GetHubId() const;  // of the structural hub that stands in it; invalid: there is none
};

}  // namespace Vantrel::Tarsil::DB
