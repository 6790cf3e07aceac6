// Where two faces of a solid meet. Its parameter runs from 0 to 1.
#pragma once
#include <optional>
#include <vector>
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class Curve;
class Face;
class Transform;

class Edge : public GeometryObject {
public:
  using GeometryObject::GeometryObject;
  Ref<DB::Face> get_Face(int idx) const;
  Ref<DB::Reference> get_Reference() const { return reference(); }
  Ref<DB::Reference> get_EndPointReference(int index) const;
  double get_ApproximateLength() const;

  XYZ Evaluate(double param) const;
  UV EvaluateOnFace(double param, const Ref<DB::Face>& face) const;
  Ref<Transform> ComputeDerivatives(double parameter) const;  // the first, the second, and their product
  std::vector<XYZ> Tessellate() const;
  std::optional<std::vector<UV>> TessellateOnFace(const Ref<DB::Face>& face) const;  // none for a face of others
  Ref<Curve> AsCurve() const;
  Ref<Curve> AsCurveFollowingFace(
      const Ref<DB::Face>& faceForDir) const;  // the face lies on its left, seen from outside
};

}  // namespace Vantrel::Tarsil::DB
