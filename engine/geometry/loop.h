// Closed rows of curves, and the open ones that they are made from.
#pragma once
#include <span>

#include "engine/geometry/curve.h"
#include "engine/geometry/name.h"

namespace Vantrel::Engine::geo {

// A chain of curves, and the origins that the faces made from them shall carry (see Profile for those without).
struct CurveLoop {
  std::vector<Curve> curves{};
  std::vector<Origin> origins{};

  void append(const Curve&);  // must begin where the chain ends; an unbound circle is a loop of its own
  bool isOpen() const;
  bool isStraight() const;  // lines only
  double length() const;
  std::optional<Frame> plane() const;  // it runs counterclockwise about its normal; none: there is no one plane
  CurveLoop reversed() const;
  CurveLoop transformed(const Trf&) const;

  struct Rectangle {
    double width = 0, height = 0;  // width: of the sides that run closer to the plane's x
  };
  std::optional<Rectangle> rectangle(const Frame& plane) const;  // none: it is none, or stands askew to the plane

  static CurveLoop polygon(std::span<const Vec> corners, ElementId source = {});
  // Around a curve, half the thickness to each side, counterclockwise about the normal.
  static CurveLoop thicken(const Curve&, double thickness, Vec normal);
};

// Square to a flat outline and as long as its area is large, on the side from which it runs counterclockwise.
Vec areaVector(const CurveLoop&);
Vec areaVector(std::span<const Vec> corners);

}  // namespace Vantrel::Engine::geo
