// What a reference point stands on, and where there: a plain value.
#pragma once
#include <optional>
#include "engine/geometry/name.h"
#include "engine/points/PointLocationOnCurve.h"

namespace Vantrel::Engine {

class ADocument;

struct PointHost {
  enum Kind : int {
    Nothing,
    OnPlane,
    OnCurve,  // also on an edge
    OnFace,
    CurveAndFace,  // where these cross; of several places, the nearest
    TwoCurves,
    FromPoint,  // it keeps its distance to another point, in u, v and offset: those are then x, y and z
  };
  Kind kind = Nothing;
  geo::Reference on{}, other{};  // a plane: of the element that has it
  double u = 0, v = 0, offset = 0;
  PointLocationOnCurve location{};
  bool orientWithEdge = false;  // where a curve and a face cross: the point's z runs along the curve
  static constexpr auto members() {
    using H = PointHost;
    return std::tuple(&H::kind, &H::on, &H::other, &H::u, &H::v, &H::offset, &H::location, &H::orientWithEdge);
  }

  // How a point lies there that is near this place now: z is the normal of planes and faces, and the way of curves.
  // None: the host is gone, or has no such place.
  std::optional<geo::Frame> getFrame(const ADocument& document, const geo::Vec& near) const;
  // The place that is the nearest to a point. A crossing is where it is.
  PointHost movedTo(const ADocument& document, const geo::Vec& point) const;
};

}  // namespace Vantrel::Engine
