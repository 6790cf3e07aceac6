// A drawn curve: of a sketch from which something is made, or on its own, as a line of the model, of a view, of a
// family's symbol, or between rooms.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"
#include "engine/placement/GroundBelow.h"
#include "engine/styles/FamElemVisibility.h"
#include "runtime/enumerations/Elements.h"

namespace Vantrel::Engine {

class GStyleElem;
class SketchPlane;
using Tarsil::DB::CurveElementType, Tarsil::DB::ReferenceType, Tarsil::DB::TrussCurveType;

class CurveElem : public ElementClass<CurveElem, Element> {
public:
  FIELD(CurvePtr, curve);  // a whole circle or ellipse is unbound
  FIELD(ElementId, sketchId, {}, Link::Shapes);
  FIELD(int, tag);  // its number in the sketch, which names the faces that it makes
  // On which it is drawn, if it belongs to no sketch.
  FIELD(ElementId, planeId, {}, {Link::DiesWith, Concerns::Nobody});
  // It was moved, perhaps together with the axes on which it is drawn.
  FIELD(bool, wasCarried, {}, {Concerns::Nobody, Own::InEachPlace});
  FIELD(CurveElementType, kind, CurveElementType::ModelCurve);
  FIELD(ElementId, areaSchemeId, {}, Link::DiesWith);  // whose areas it bounds, if any
  FIELD(ElementId, styleId, {}, Link::Uses);           // how it is drawn; invalid: as its category is
  // In families
  FIELD(FamElemVisibility, visibility);
  FIELD(TrussCurveType, trussRole);
  FIELD(ReferenceType, referenceType);
  FIELD(bool, inForeground);

  // On its own. One of a view belongs to that. Refuses a curve that does not lie in the plane.
  static ElementId create(const SketchPlane& plane, const geo::Curve& curve, CurveElementType kind,
                          ElementId viewId = {});

  // How it is drawn
  bool hasNotes() const override { return false; }
  ElementId getCategoryId() const override;  // follows from what it is for
  const GStyleElem* getGStyle() const;
  std::vector<ElementId> getPossibleStyles() const;  // by ascending ids; none: it is always drawn as its category is
  Err setGStyleId(ElementId id);
  geo::RepPtr getGeometry() const override;

  // Where it is drawn
  const SketchPlane* getSketchPlane() const;      // null: it belongs to a path in space
  void setSketchPlane(const SketchPlane& plane);  // it goes there by the shortest way
  bool hasOwnPlace() const override { return true; }
  void eachCompanion(FunctionRef<void(ElementId)> f) const override { f(planeId); }
  bool allowsCurve(const geo::Curve& curve) const override;
  Joint getJoint(int end) const override;  // with curves of the same sketch, or of the same kind
  std::span<const Check> getChecks() const override;
  void transform(const geo::Trf& by) override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<CurveElem>& p);
private:
  void followLevel() const;
  mutable GroundBelow ground_;  // of a line between rooms
};

}  // namespace Vantrel::Engine
