// A curve through reference points, which it follows: a line through two, a spline through more, a ring when the last
// one stands where the first one does. Where all of them stand on one face, it can run along that.
#pragma once
#include "engine/points/ReferencePoint.h"
#include "engine/sketches/CurveElem.h"

namespace Vantrel::Engine {

using Tarsil::DB::CurveProjectionType;

class CurveByPoints : public ElementClass<CurveByPoints, CurveElem> {
public:
  FIELD(Arr<ElementId>, pointIds, {}, Link::Uses);  // in their order, each once; without two of them it goes
  FIELD(bool, isReferenceLine, {}, BuiltInParameter::CURVE_IS_REFERENCE_LINE);
  FIELD(bool, isVisible, true, BuiltInParameter::IS_VISIBLE_PARAM);
  FIELD(bool, isOnSurface);
  FIELD(CurveProjectionType, projection, {}, BuiltInParameter::CURVE_BY_POINTS_PROJECTION_TYPE);

  static ElementId create(ADocument& document, const Arr<ElementId>& pointIds);
  // So that a curve through them goes no detours. False: some of them are one.
  static bool sortPoints(std::vector<const ReferencePoint*>& points);

  std::vector<const ReferencePoint*> getPoints() const;
  std::optional<geo::Reference> getHostFace() const;  // on which all points stand
  ElementId getCategoryId() const override;
  geo::RepPtr getGeometry() const override;
  std::vector<ElementId> getMemberIds() const override;  // its points: who moves the curve moves them
  bool allowsCurve(const geo::Curve&) const override { return false; }
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;
  void regenerate(ADocument& document) const override;
private:
  geo::Curve makeCurve() const;
};

}  // namespace Vantrel::Engine
