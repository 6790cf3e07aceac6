/*
 * Reads a triangle mesh held by the engine. Triangles hold corner numbers, and these pick points
 * from the mesh's one list, so a MeshTriangle keeps no coordinates, only its mesh and its number.
 */
#include "interface/DB/solids/Mesh.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

static const geo::Mesh& meshOf(const GeometryObject* mesh) {
  return *engine(mesh).as<std::shared_ptr<const geo::Mesh>>();
}
static void requireIndex(int idx, std::size_t end) {
  // Valid values run from 0 to end - 1: with end 3, 2 passes while 3 and -1 throw. A mesh without
  // triangles has end 0 and refuses every index.
  if (idx < 0 || std::size_t(idx) >= end)
    throw Exceptions::ArgumentOutOfRangeException("idx", "Value is out of range.");
}

int MeshTriangle::get_Index(int idx) const {
  return call([&] {
    requireIndex(idx, 3);
    return meshOf(mesh_.ptr()).triangles[std::size_t(number_)][std::size_t(idx)];
  });
}
XYZ MeshTriangle::get_Vertex(int idx) const {
  return call([&] { return geo::toXYZ(meshOf(mesh_.ptr()).points[std::size_t(get_Index(idx))]); });
}

int Mesh::get_NumTriangles() const {
  return call([&] { return int(meshOf(this).triangles.size()); });
}
Ref<MeshTriangle> Mesh::get_Triangle(int idx) const {
  return call([&] {
    requireIndex(idx, meshOf(this).triangles.size());
    return New<MeshTriangle>(Ref(this), idx);
  });
}
std::vector<XYZ> Mesh::get_Vertices() const {
  return call([&] {
    std::vector<XYZ> all;
    for (const geo::Vec p : meshOf(this).points) all.push_back(geo::toXYZ(p));
    return all;
  });
}
ElementId Mesh::get_MaterialElementId() const {
  return call([&] { return engine(this).node->material; });
}
Ref<Mesh> Mesh::get_Transformed(const Ref<Transform>& transform) const {
  return call([&] {
    if (!transform) throw Exceptions::ArgumentNullException("");
    // The node is copied before its shape is replaced, so this mesh keeps its points and the new
    // one takes over the rest, such as the material.
    geo::Node copy = *engine(this).node;
    copy.shape = std::make_shared<const geo::Mesh>(transformed(meshOf(this), engine(transform)));
    return copyOut<Mesh>(geo::Extract::own(std::move(copy)));
  });
}

}  // namespace Vantrel::Tarsil::DB
