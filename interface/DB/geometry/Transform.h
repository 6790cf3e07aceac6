// How something lies in space: transforms, frames and planes.
#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine::geo {
struct Frame;
struct Trf;
}
namespace Vantrel::Tarsil::DB {

class Plane;

// Maps points and vectors: where the three unit vectors and the origin go. Operations give new transforms.
class Transform : public Owning<Vantrel::Engine::geo::Trf, APIObject> {
public:
  using Owning::Owning;
  Transform();
  explicit Transform(const Ref<Transform>& source);
  static Ref<Transform> get_Identity();
  static Ref<Transform> Translation(const XYZ& vec);
  static Ref<Transform> Rotation(const XYZ& origin, const XYZ& axis, double angle);  // counterclockwise
  static Ref<Transform> Reflection(const Ref<Plane>& plane);

  XYZ get_Origin() const;
  void set_Origin(const XYZ& origin);
  XYZ get_BasisX() const;
  void set_BasisX(const XYZ& basis);
  XYZ get_BasisY() const;
  void set_BasisY(const XYZ& basis);
  XYZ get_BasisZ() const;
  void set_BasisZ(const XYZ& basis);
  XYZ get_Basis(int idx) const;  // 0, 1, 2: x, y, z
  void set_Basis(int idx, const XYZ& basis);

  XYZ OfPoint(const XYZ& point) const;
  XYZ OfVector(const XYZ& vec) const;  // the origin has no part in it

  bool get_IsIdentity() const;
  bool get_IsTranslation() const;
  bool get_IsConformal() const;  // it keeps angles, and so has a scale
  double get_Scale() const;      // refused where it keeps no angles
  bool get_HasReflection() const;
  double get_Determinant() const;
  bool AlmostEqual(const Ref<Transform>& right) const;

  Ref<Transform> get_Inverse() const;                          // refused where it makes all flat
  Ref<Transform> Multiply(const Ref<Transform>& right) const;  // first right, then this
  Ref<Transform> ScaleBasis(double scale) const;
  Ref<Transform> ScaleBasisAndOrigin(double scale) const;
};
Ref<Transform> operator*(const Ref<Transform>& left, const Ref<Transform>& right);

class Frame : public Owning<Vantrel::Engine::geo::Trf> {  // an origin with three vectors, whatever their lengths
public:
  using Owning::Owning;
  Frame();
  Frame(const XYZ& origin, const XYZ& vec1, const XYZ& vec2, const XYZ& vec3);
  XYZ get_Origin() const;
  void set_Origin(const XYZ& basePoint);
  XYZ get_BasisX() const;
  void set_BasisX(const XYZ& firstBaseVector);
  XYZ get_BasisY() const;
  void set_BasisY(const XYZ& secondBaseVector);
  XYZ get_BasisZ() const;
  void set_BasisZ(const XYZ& thirdBaseVector);
  void Transform(const Ref<DB::Transform>& trf);
  bool IsOrthogonal() const;
  bool IsOrthonormal() const;
  bool IsRightHanded() const;
};

class Plane : public Owning<Vantrel::Engine::geo::Frame, APIObject> {  // with directions of its own, of unit length
public:
  using Owning::Owning;
  Plane(const XYZ& norm, const XYZ& origin);
  Plane(const XYZ& xVec, const XYZ& yVec, const XYZ& origin);  // directions at right angles
  XYZ get_Origin() const;
  XYZ get_XVec() const;
  XYZ get_YVec() const;
  XYZ get_Normal() const;  // x cross y
};

}  // namespace Vantrel::Tarsil::DB
