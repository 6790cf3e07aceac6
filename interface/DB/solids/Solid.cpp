/*
 * Answers questions about solids, their edges and meshes from the engine's data. Edge e has two
 * halves, 2e and 2e + 1, one for each side; faces are found through these halves, and the loops of
 * a face lead through them back to edges. Edge geometry mostly starts with curveOf, maps the
 * parameter from 0 to 1 to the curve's own range and turns engine points into XYZ or UV. Meshes
 * are lists of points with triangles that hold numbers into them.
 */
#include "interface/DB/solids/Solid.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::ArgumentOutOfRangeException;

static geo::Curve curveOf(const geo::Extract& edge) { return edge.solid().curve(edge.edge); }

// The side of the edge that the face lies on; -1 when it is no face of this edge.
static int halfOn(const geo::Extract& edge, const geo::Extract& face) {
  // Face numbers count only within one solid, so both must refer to the same solid object; a face
  // of an equal solid held elsewhere gives -1.
  if (&edge.solid() != &face.solid()) return -1;
  // Edge 5 has the halves 10 and 11. If both lie on this face, the even one is returned.
  for (const int half : {2 * edge.edge, 2 * edge.edge + 1})
    if (edge.solid().halves[half].face == face.face) return half;
  return -1;
}

// The raw parameter; what is given runs from 0 to 1.
static double raw(const geo::Curve& c, double param) {
  // The negated form also refuses NaN, for which both comparisons are false.
  if (!(param >= 0 && param <= 1)) throw ArgumentOutOfRangeException("", "");
  // On a curve that runs from 2 to 6, 0.25 becomes 2 + 0.25 * 4 = 3.
  return c.start() + param * (c.end() - c.start());
}

Ref<DB::Face> Edge::get_Face(int idx) const {
  return call([&] {
    requireEnd(idx, "idx");
    const geo::Extract& own = engine(this);
    // With idx 1, edge 5 reads the face of half 11.
    return as<DB::Face>(GeometryObject::of(own.ofFace(own.solid().halves[2 * own.edge + idx].face)));
  });
}

Ref<DB::Reference> Edge::get_EndPointReference(int index) const {
  return call([&]() -> Ref<DB::Reference> {
    requireEnd(index, "index");
    const Ref<DB::Reference> whole = reference();
    // A null reference is passed on as it is. Otherwise the tip narrows the reference from the
    // whole edge to one end.
    if (whole) whole->native().tip = geo::tipOf(engine(this).solid(), engine(this).edge, index);
    return whole;
  });
}

double Edge::get_ApproximateLength() const {
  return call([&] { return curveOf(engine(this)).length(); });
}

XYZ Edge::Evaluate(double param) const {
  return call([&] {
    const geo::Curve c = curveOf(engine(this));
    return geo::toXYZ(c.at(raw(c, param)).point);
  });
}

static UV onFace(const geo::Solid& solid, int face, geo::Vec point) {
  const auto uv = solid.project(face, point);
  // A point for which the face yields no parameters ends the whole call, also in the middle of
  // TessellateOnFace.
  if (!uv) throw Exceptions::InvalidOperationException("");
  return {uv->u, uv->v};
}

UV Edge::EvaluateOnFace(double param, const Ref<DB::Face>& face) const {
  return call(
      [&](const geo::Extract& f) {
        const geo::Curve c = curveOf(engine(this));
        const geo::Vec point = c.at(raw(c, param)).point;
        if (halfOn(engine(this), f) < 0) throw ArgumentOutOfRangeException("", "");
        return onFace(f.solid(), f.face, point);
      },
      ARG(face));
}

Ref<Transform> Edge::ComputeDerivatives(double parameter) const {
  return call([&] {
    // Only NaN and infinity are refused. Unlike in Evaluate, a value outside 0 to 1 goes on to the
    // curve.
    requireFinite(parameter, "Value is not a finite number.", "parameter");
    const geo::Curve c = curveOf(engine(this));
    const double range = c.end() - c.start();  // derivatives by the parameter from 0 to 1
    const geo::Curve::Jet jet = c.at(c.start() + parameter * range);
    // By the chain rule the first derivative grows by the range and the second by its square: with
    // a range of 4, by 4 and 16.
    const geo::Vec first = jet.d1 * range, second = jet.d2 * (range * range);
    // The vectors keep their lengths and need not be perpendicular. Where the second derivative is
    // zero, as on a line, the product is zero too, so don't count on being able to invert this
    // transform.
    return copyOut<Transform>({first, second, cross(first, second), jet.point});
  });
}

std::vector<XYZ> Edge::Tessellate() const {
  return call([&] {
    std::vector<XYZ> all;
    for (const geo::Vec p : curveOf(engine(this)).tessellate()) all.push_back(geo::toXYZ(p));
    return all;
  });
}
std::optional<std::vector<UV>> Edge::TessellateOnFace(const Ref<DB::Face>& face) const {
  return call(
      [&](const geo::Extract& f) -> std::optional<std::vector<UV>> {
        // A face of others gives no list here, while EvaluateOnFace and AsCurveFollowingFace throw
        // for it.
        if (halfOn(engine(this), f) < 0) return {};
        std::vector<UV> all;
        // These are the same points in the same order as in Tessellate, so the two lists match one
        // to one.
        for (const geo::Vec p : curveOf(engine(this)).tessellate()) all.push_back(onFace(f.solid(), f.face, p));
        return all;
      },
      ARG(face));
}

Ref<Curve> Edge::AsCurve() const {
  return call([&] { return as<Curve>(GeometryObject::of(geo::Extract::own({curveOf(engine(this))}))); });
}
Ref<Curve> Edge::AsCurveFollowingFace(const Ref<DB::Face>& faceForDir) const {
  return call(
      [&](const geo::Extract& f) {
        const int half = halfOn(engine(this), f);
        if (half < 0) throw Exceptions::ArgumentException("This is not one of the faces for this edge", "faceForDir");
        // The curve is taken from the half, not from the edge, so its direction depends on which
        // side the face lies.
        return as<Curve>(GeometryObject::of(geo::Extract::own({f.solid().curveAlong(half)})));
      },
      ARG(faceForDir));
}

// --- Solid

Ref<FaceArray> Solid::get_Faces() const {
  return call([&] {
    const auto all = New<FaceArray>();
    for (int f = 0; f < engine(this).solid().faces(); ++f)
      all->Append(as<Face>(GeometryObject::of(engine(this).ofFace(f))));
    // This has to wait until the loop is done, as the array must still accept Append there.
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}
Ref<EdgeArray> Solid::get_Edges() const {
  return call([&] {
    const auto all = New<EdgeArray>();
    const geo::Solid& solid = engine(this).solid();
    // The walk meets an edge by each of its halves, and only the even one adds it: of 10 and 11,
    // 10 adds edge 5. The order is that of faces and loops, not of edge numbers.
    for (int f = 0; f < solid.faces(); ++f)
      for (const int first : solid.loops(f))
        for (const int half : solid.loop(first))
          if (half % 2 == 0) all->Append(copyOut<Edge>(engine(this).ofEdge(half / 2)));
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}
double Solid::get_SurfaceArea() const {
  return call([&] { return engine(this).solid().totalArea(); });
}
double Solid::get_Volume() const {
  return call([&] { return engine(this).solid().mass().volume; });
}
XYZ Solid::ComputeCentroid() const {
  return call([&] {
    const geo::Mass mass = engine(this).solid().mass();
    // Negative volumes and NaN fail this test as well as zero.
    if (!(mass.volume > 0))
      throw Exceptions::InternalException("Unable to complete the centroid calculation successfully.");
    return geo::toXYZ(mass.centroid);
  });
}

// --- Mesh

static const geo::Mesh& meshOf(const GeometryObject* mesh) {
  // The shape is a shared pointer to a const mesh; callers get a reference into it, not a copy.
  return *engine(mesh).as<std::shared_ptr<const geo::Mesh>>();
}
static void requireIndex(int idx, std::size_t end) {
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
  // get_Index checks the corner, so a wrong idx throws before any point is read.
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
    geo::Node copy = *engine(this).node;
    // The mesh is const and shared, so a new one is built instead of moving its points in place.
    copy.shape = std::make_shared<const geo::Mesh>(transformed(meshOf(this), engine(transform)));
    return copyOut<Mesh>(geo::Extract::own(std::move(copy)));
  });
}

}  // namespace Vantrel::Tarsil::DB
