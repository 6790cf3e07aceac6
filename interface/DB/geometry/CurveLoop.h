#pragma once
#include <vector>
#include "interface/core/Held.h"

namespace Vantrel::Engine::geo {
struct CurveLoop;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class Plane;

// A chain of curves, each beginning where the last one ends. It holds copies.
class CurveLoop : public Owning<Vantrel::Engine::geo::CurveLoop> {
public:
  using Owning::Owning;
  CurveLoop();
  static Ref<CurveLoop> Create(const std::vector<Ref<Curve>>& curves);
  static Ref<CurveLoop> CreateViaCopy(const Ref<CurveLoop>& original);
  static Ref<CurveLoop> CreateViaThicken(const Ref<Curve>& pCurve, double thickness, const XYZ& normal);
  void Append(const Ref<Curve>& curve);
  void Flip();

  bool IsOpen() const;
  bool IsCounterclockwise(const XYZ& normal) const;
  Ref<Plane> GetPlane() const;
  double GetExactLength() const;
  bool IsRectangular(const Ref<Plane>& plane) const;
  double GetRectangularWidth(const Ref<Plane>& plane) const;  // of the sides that run closer to the plane's x
  double GetRectangularHeight(const Ref<Plane>& plane) const;
};

}  // namespace Vantrel::Tarsil::DB
