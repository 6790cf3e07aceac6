// A curve that runs along an edge or another line, as the path of a sweep does.
#pragma once
#include "engine/geometry/name.h"
#include "engine/sketches/CurveElem.h"

namespace Vantrel::Engine {

class FollowingCurve : public ElementClass<FollowingCurve, CurveElem> {
public:
  FIELD(geo::Reference, source, {}, Link::Uses);  // when that goes, the curve stays where it is
  void regenerate(ADocument& document) const override;
};

// Whether nobody could tell one from the other; splines that were made apart are never equal.
bool areAlike(const geo::Curve& a, const geo::Curve& b);

// The edge, line or axis that a reference names, as it is now. None: it is gone, or is no curve.
std::optional<geo::Curve> curveAt(const ADocument& document, const geo::Reference& reference);

}  // namespace Vantrel::Engine
