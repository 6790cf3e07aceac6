// Solids with their edges, and meshes.
#pragma once
#include <optional>
#include <vector>
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class Curve;
class EdgeArray;
class Face;
class FaceArray;
class Mesh;
class Transform;

// Where two faces of a solid meet. Its parameter runs from 0 to 1.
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

class Solid : public GeometryObject {
public:
  using GeometryObject::GeometryObject;
  Ref<FaceArray> get_Faces() const;
  Ref<EdgeArray> get_Edges() const;  // each once
  double get_SurfaceArea() const;
  double get_Volume() const;
  XYZ ComputeCentroid() const;  // refused where it has no volume
};

class MeshTriangle : public APIObject {
  Ref<const Mesh> mesh_;
  int number_;
public:
  MeshTriangle(Ref<const Mesh> mesh, int number) : mesh_(std::move(mesh)), number_(number) {}
  int get_Index(int idx) const;  // of a corner, in the mesh's vertices
  XYZ get_Vertex(int idx) const;
};

class Mesh : public GeometryObject {
public:
  using GeometryObject::GeometryObject;
  int get_NumTriangles() const;
  Ref<MeshTriangle> get_Triangle(int idx) const;
  std::vector<XYZ> get_Vertices() const;
  ElementId get_MaterialElementId() const;
  Ref<Mesh> get_Transformed(const Ref<Transform>& transform) const;
};

}  // namespace Vantrel::Tarsil::DB
