// Curves in space, bound or not, and where they meet.
#pragma once
#include <optional>
#include <vector>
#include "interface/DB/geometry/GeometryObject.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Engine::geo {
class Curve;
}
namespace Vantrel::Tarsil::DB {

class Edge;
class IntersectionResultArray;
class Transform;

// Where two shapes meet, or where a point falls on one. Which of its values there are depends on who made it; reading
// one that is missing throws.
class IntersectionResult : public APIObject {
  XYZ point_ = nullptr;
  UV uv_ = nullptr;
  std::optional<double> parameter_, distance_, edgeParameter_;
  std::optional<Ref<Edge>> edge_;
public:
  XYZ get_XYZPoint() const;
  void set_XYZPoint(const XYZ& point);
  UV get_UVPoint() const;  // on a face; of two curves, the parameters on the first and on the second
  void set_UVPoint(const UV& point);
  double get_Parameter() const;
  void set_Parameter(double parameter);
  double get_Distance() const;
  void set_Distance(double distance);
  Ref<Edge> get_EdgeObject() const;
  void set_EdgeObject(const Ref<Edge>& edge);
  double get_EdgeParameter() const;
  void set_EdgeParameter(double parameter);
};

// A line, arc, ellipse or spline: all of it, or the piece between two bounds. Parameters are raw (feet along a line,
// radians on arcs and ellipses, knots on splines), or normalized from 0 to 1 between the bounds. Curves of elements are
// read-only; Clone gives one that can be changed.
class Curve : public GeometryObject {
public:
  using Engine = Vantrel::Engine::geo::Curve;
  using GeometryObject::GeometryObject;
  static Ref<Curve> of(const Engine& curve);  // an add-in's own; its class follows from its kind
  static Ref<GeometryObject> of(const Vantrel::Engine::geo::Extract& shape);
  const Engine& native() const;
  Ref<DB::Reference> get_Reference() const { return reference(); }

  bool get_IsBound() const;
  void MakeBound(double startParameter, double endParameter);
  void MakeUnbound();
  XYZ get_EndPoint(int index) const;                          // 0: where it starts, 1: where it ends
  Ref<DB::Reference> get_EndPointReference(int index) const;  // null: the shape was taken without references
  double get_EndParameter(int index) const;
  void set_EndParameter(int index, double parameter);
  bool get_IsCyclic() const;
  double get_Period() const;  // after which it runs over itself; refused where it does not

  XYZ Evaluate(double param, bool normalized) const;
  Ref<Transform> ComputeDerivatives(double parameter, bool normalized) const;  // the first, the second, their product
  double ComputeNormalizedParameter(double rawParameter) const;
  double ComputeRawParameter(double normalizedParameter) const;
  bool IsInside(double parameter) const;
  bool IsInside(double parameter, int& end) const;  // end: 0 or 1 when it lies there, else -1

  double get_ApproximateLength() const;
  double get_Length() const;
  double Distance(const XYZ& point) const;
  Ref<IntersectionResult> Project(const XYZ& point) const;  // its point, parameter and distance
  SetComparisonResult Intersect(const Ref<Curve>& curve) const;
  SetComparisonResult Intersect(const Ref<Curve>& curve, Ref<IntersectionResultArray>& resultArray) const;
  std::vector<XYZ> Tessellate() const;  // as chords that are good to draw

  Ref<Curve> Clone() const;
  Ref<Curve> get_Transformed(const Ref<Transform>& transform) const;

protected:
  void replace(const Engine& curve, const char* refusal);
};

}  // namespace Vantrel::Tarsil::DB
