// A face of a solid. Its class follows from its surface; a point on it has parameters u and v.
#pragma once
#include <vector>
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class BoundingBoxUV;
class Curve;
class DoubleArray;
class EdgeArrayArray;
class IntersectionResult;
class IntersectionResultArray;
class Material;
class Mesh;
class Transform;

class Face : public GeometryObject {
public:
  using GeometryObject::GeometryObject;
  bool get_HasRegions() const { return !GetRegions().empty(); }
  std::vector<Ref<Face>> GetRegions() const;  // into which the face was split
  Ref<EdgeArrayArray> get_EdgeLoops() const;  // the outer one first
  ElementId get_MaterialElementId() const;
  Ref<Material> get_MaterialElement() const;  // null when it has none
  virtual bool get_IsTwoSided() const { return false; }
  Ref<DB::Reference> get_Reference() const { return reference(); }

  double get_Area() const;
  Ref<Mesh> Triangulate() const;
  Ref<BoundingBoxUV> GetBoundingBox() const;
  bool get_IsCyclic(int paramIdx) const;
  double get_Period(int paramIdx) const;

  XYZ Evaluate(const UV& params) const;
  XYZ ComputeNormal(const UV& point) const;                               // of unit length, out of the solid
  Ref<Transform> ComputeDerivatives(const UV& point) const;               // along u, along v, and the normal
  bool IsInside(const UV& point) const;                                   // also on the border
  bool IsInside(const UV& point, Ref<IntersectionResult>& result) const;  // null, or where on the border
  SetComparisonResult Intersect(const Ref<Curve>& curve) const;
  SetComparisonResult Intersect(const Ref<Curve>& curve, Ref<IntersectionResultArray>& results) const;
  Ref<IntersectionResult> Project(const XYZ& point) const;  // null when it falls beside the face
};

class PlanarFace : public Face {
public:
  using Face::Face;
  XYZ get_Origin() const;
  XYZ get_Normal() const;
  XYZ get_Vector(int index) const;  // the directions of u and v
};

class CylindricalFace : public Face {
public:
  using Face::Face;
  XYZ get_Origin() const;
  XYZ get_Axis() const;
  XYZ get_Radius(int index) const;  // from the axis to the surface, two at right angles
};

class ConicalFace : public Face {
public:
  using Face::Face;
  XYZ get_Origin() const;
  XYZ get_Axis() const;
  double get_HalfAngle() const;
  XYZ get_Radius(int index) const;  // at the origin
};

class RevolvedFace : public Face {
public:
  using Face::Face;
  XYZ get_Origin() const;
  XYZ get_Axis() const;
  XYZ get_Radius(int index) const;
  Ref<DB::Curve> get_Curve() const;  // the profile, in the coordinates of origin, radii and axis
};

class RuledFace : public Face {  // of lines from one profile to the other
public:
  using Face::Face;
  Ref<DB::Curve> get_Curve(int index) const;  // null when that profile is a point
  XYZ get_Point(int index) const;
};

class HermiteFace : public Face {  // given by its points and derivatives on a grid
public:
  using Face::Face;
  Ref<DoubleArray> get_Params(int index) const;
  std::vector<XYZ> get_Points() const;  // u runs fastest
  std::vector<XYZ> get_Tangents(int index) const;
  std::vector<XYZ> get_MixedDerivs() const;
};

}  // namespace Vantrel::Tarsil::DB
