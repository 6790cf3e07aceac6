/*
 * Declares a mesh of triangles and the object for one of them, which get_Triangle hands out and
 * which finds its corners through the mesh.
 */
#pragma once
#include <vector>
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class Mesh;
class Transform;

class MeshTriangle : public APIObject {
  Ref<const Mesh> mesh_;
  int number_;
public:
  // Checks nothing itself; get_Triangle has made sure that number is in range.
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
