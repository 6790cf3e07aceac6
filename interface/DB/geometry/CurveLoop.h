// What points and curves make together: loops, profiles and polylines.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Engine::geo {
struct CurveLoop;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class CurveArray;
class Outline;
class Plane;
class Transform;

// A chain of curves, each beginning where the last one ends. It holds copies.
class CurveLoop : public Owning<Vantrel::Engine::geo::CurveLoop> {
public:
  using Owning::Owning;
  CurveLoop();
  static Ref<CurveLoop> Create(const std::vector<Ref<Curve>>& curves);
  static Ref<CurveLoop> CreateViaCopy(const Ref<CurveLoop>& original);
  // Around the curve: half of the thickness on each side, across the normal.
  static Ref<CurveLoop> CreateViaThicken(const Ref<Curve>& pCurve, double thickness, const XYZ& normal);
  void Append(const Ref<Curve>& curve);
  void Flip();

  bool IsOpen() const;
  bool IsCounterclockwise(const XYZ& normal) const;
  Ref<Plane> GetPlane() const;  // refused where it lies in none
  double GetExactLength() const;
  bool IsRectangular(const Ref<Plane>& plane) const;
  double GetRectangularWidth(const Ref<Plane>& plane) const;  // of the sides that run closer to the plane's x
  double GetRectangularHeight(const Ref<Plane>& plane) const;
};

class Profile : public GeometryObject {  // curves, and perhaps the area that they enclose
public:
  using GeometryObject::GeometryObject;
  bool get_Filled() const;
  void set_Filled(bool filled);
  Ref<CurveArray> get_Curves() const;
  Ref<Profile> get_Transformed(const Ref<DB::Transform>& transform) const;
  Ref<Profile> Clone() const;
};

class PolyLine : public GeometryObject {  // straight from point to point
public:
  using GeometryObject::GeometryObject;
  static Ref<PolyLine> Create(const std::vector<XYZ>& coordinates);
  int get_NumberOfCoordinates() const;
  XYZ GetCoordinate(int index) const;
  std::vector<XYZ> GetCoordinates() const;
  XYZ Evaluate(double param) const;  // at a share, from 0 to 1, of its length
  Ref<Outline> GetOutline() const;
  Ref<PolyLine> GetTransformed(const Ref<Transform>& transform) const;
  Ref<PolyLine> Clone() const;
};

class Point : public GeometryObject {
public:
  using GeometryObject::GeometryObject;
  XYZ get_Coord() const;
  Ref<DB::Reference> get_Reference() const { return reference(); }
};

}  // namespace Vantrel::Tarsil::DB
