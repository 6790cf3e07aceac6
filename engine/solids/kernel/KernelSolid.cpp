// What the kernel answers about the faces and edges of its solids, and about the whole.
#include <algorithm>
#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepGProp.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRepTools.hxx>
#include <Geom_Surface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAPI_IntCS.hxx>
#include <GeomLProp_SLProps.hxx>
#include <GProp_GProps.hxx>
#include <Poly_Triangulation.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "engine/solids/kernel/kernel.h"

namespace Vantrel::Engine::geo::kernel {

// The nearest whole number of periods is taken off, so the result lies within half a period of the
// middle of the face's range. With u from 3 to 5, a period of 6.283 and u = -2.5, the quotient
// -1.03 rounds to -1 and u becomes 3.783. Only then does native translate it; the other methods
// use native for the opposite way too, from the caller's parameters to the kernel's.
Vec2 KernelSolid::onFace(int face, double u, double v) const {
  const Handle(Geom_Surface) s = BRep_Tool::Surface(part(face));
  double u0, u1, v0, v1;
  BRepTools::UVBounds(part(face), u0, u1, v0, v1);
  if (s->IsUPeriodic()) u -= s->UPeriod() * std::round((u - (u0 + u1) / 2) / s->UPeriod());
  if (s->IsVPeriodic()) v -= s->VPeriod() * std::round((v - (v0 + v1) / 2) / s->VPeriod());
  return native(face, {u, v});
}

Curve KernelSolid::curve(int edge) const {
  return guarded([&] {
    double first, last;
    const Handle(Geom_Curve) c = BRep_Tool::Curve(sides[edge], first, last);
    return fromKernel(c, first, last);
  });
}

SurfacePoint KernelSolid::at(int face, Vec2 uv) const {
  return guarded([&] {
    const Vec2 k = native(face, uv);
    const Handle(Geom_Surface) s = BRep_Tool::Surface(part(face));
    // Both start at the same place, so where the normal is defined, beside answers for the point
    // itself.
    GeomLProp_SLProps p(s, k.u, k.v, 1, 1e-9), beside = p;
    if (!p.IsNormalDefined()) {  // at the tip of a cone, the pole of a dome: as it is just beside, within the face
      double u0, u1, v0, v1;
      BRepTools::UVBounds(part(face), u0, u1, v0, v1);
      // A millionth of the way to the middle: with v from 0 to 10 and k.v = 0 it looks at
      // 0.000005. If v is already in the middle or the step doesn't help, u is tried instead, from
      // the old v.
      beside.SetParameters(k.u, k.v + ((v0 + v1) / 2 - k.v) * 1e-6);
      if (!beside.IsNormalDefined()) beside.SetParameters(k.u + ((u0 + u1) / 2 - k.u) * 1e-6, k.v);
      if (!beside.IsNormalDefined()) throw GeometryError("A surface without a normal there.");
    }
    const double out = turned(face) ? -1 : 1;
    // Point and derivatives stay those of the exact place; only the normal may come from beside
    // it. The derivative along v takes the sign of sense, as native may turn v round, and the
    // normal is reversed on a turned face.
    return SurfacePoint{from(p.Value()), from(p.D1U()), from(p.D1V()) * sense(face), from(beside.Normal()) * out};
  });
}

// The nearest point is sought on the surface under the face, so the result may lie beyond the
// face's borders; where tells whether it does.
std::optional<Vec2> KernelSolid::project(int face, Vec p) const {
  return guarded([&]() -> std::optional<Vec2> {
    const gp_Pnt2d uv = ShapeAnalysis_Surface(BRep_Tool::Surface(part(face))).ValueOfUV(pnt(p), kNear);
    return onFace(face, uv.X(), uv.Y());
  });
}

// Outside, the Place is a default one. On the border, the edge is the one whose curve comes
// nearest to the point in space; of equally near ones the first found stays.
Place KernelSolid::where(int face, Vec2 uv) const {
  return guarded([&]() -> Place {
    const Vec2 k = native(face, uv);
    const TopAbs_State state = BRepClass_FaceClassifier(part(face), gp_Pnt2d(k.u, k.v), kNear).State();
    if (state == TopAbs_IN) return {Place::inside};
    if (state != TopAbs_ON) return {};
    const Vec p = at(face, uv).point;
    Place place{Place::border, -1};
    double nearest = 1e300;
    // Loops consist of half edges, two to an edge: 6 and 7 both belong to edge 3.
    for (const int first : loops(face))
      for (const int h : loop(first))
        if (const double d = curve(h / 2).closest(p).distance; d < nearest) nearest = d, place.edge = h / 2;
    return place;
  });
}

// The surface is met without regard to the face's borders, so hits beyond them are returned too.
std::vector<Hit> KernelSolid::hits(int face, const Curve& curve) const {
  return guarded([&] {
    const Curve c = longFirst(curve);
    Handle(Geom_Curve) g = toKernel(c);
    if (c.isBound()) g = new Geom_TrimmedCurve(g, c.start(), c.end());
    GeomAPI_IntCS search(g, BRep_Tool::Surface(part(face)));
    if (!search.IsDone()) throw GeometryError("Unable to calculate intersection.");
    std::vector<Hit> out;
    for (int i = 1; i <= search.NbPoints(); ++i) {
      double u, v, t;
      search.Parameters(i, u, v, t);
      // longFirst may have shifted the parameter by a quarter turn. The difference of the two
      // starts brings it back to the caller's curve: a start of 1.571 that became 0 turns t = 1
      // into 2.571.
      out.push_back({t - c.start() + curve.start(), onFace(face, u, v), from(search.Point(i))});
    }
    return out;
  });
}

std::array<Vec2, 2> KernelSolid::envelope(int face) const {
  return guarded([&] {
    double u0, u1, v0, v1;
    BRepTools::UVBounds(part(face), u0, u1, v0, v1);
    const Vec2 a = native(face, {u0, v0}), b = native(face, {u1, v1});
    // If native turns v round, the corners come back with v in the wrong order, hence min and max;
    // u is taken as it comes.
    return std::array{Vec2{a.u, std::min(a.v, b.v)}, Vec2{b.u, std::max(a.v, b.v)}};
  });
}

// Parameter 0 asks for u, any other value for v; empty means that the surface doesn't repeat that
// way.
std::optional<double> KernelSolid::period(int face, int parameter) const {
  const Handle(Geom_Surface) s = BRep_Tool::Surface(part(face));
  if (parameter ? s->IsVPeriodic() : s->IsUPeriodic()) return parameter ? s->VPeriod() : s->UPeriod();
  return {};
}

// The mixed second derivative contains v once, so it takes the sign of sense once, like the
// derivative along v in at.
Vec KernelSolid::twist(int face, Vec2 uv) const {
  return guarded([&] {
    const Vec2 k = native(face, uv);
    return from(BRep_Tool::Surface(part(face))->DN(k.u, k.v, 1, 1)) * sense(face);
  });
}

double KernelSolid::area(int face) const {
  return guarded([&] {
    GProp_GProps p;
    // Where rounds cross each other, only steps that grow finer see the narrow places; on drawn curves they stop too
    // soon.
    const bool isDrawn = BRepAdaptor_Surface(part(face), false).GetType() >= GeomAbs_BezierSurface;
    // The comparison above relies on the order of the kernel's enum: Bézier surfaces and all kinds
    // listed after them count as drawn. With a tolerance the kernel refines its steps, without one
    // it uses a fixed scheme.
    if (isDrawn) BRepGProp::SurfaceProperties(part(face), p);
    else BRepGProp::SurfaceProperties(part(face), p, 1e-7);
    return p.Mass();
  });
}

// Of a spline that was drawn out, the kernel misses whole bends, unless its surface is a spline itself.
static bool isDrawnOut(const TopoDS_Face& face) {
  const BRepAdaptor_Surface on(face, false);
  const bool isSwept = on.GetType() == GeomAbs_SurfaceOfExtrusion || on.GetType() == GeomAbs_SurfaceOfRevolution;
  // BasisCurve throws on surfaces that aren't swept, so isSwept has to be tested first.
  return isSwept && on.BasisCurve()->GetType() >= GeomAbs_BezierCurve;
}
static Mass massOf(const TopoDS_Shape& shape) {
  bool any = false;
  for (TopExp_Explorer f(shape, TopAbs_FACE); f.More() && !any; f.Next()) any = isDrawnOut(TopoDS::Face(f.Current()));
  GProp_GProps p;
  // A single drawn-out face is enough to have the whole shape converted to splines before it is
  // measured.
  BRepGProp::VolumeProperties(any ? BRepBuilderAPI_NurbsConvert(shape).Shape() : shape, p, 1e-7);  // see area
  return {p.Mass(), from(p.CentreOfMass())};
}
Mass KernelSolid::mass() const {
  return measured->kept(&Measured::mass, [&] {
    const Measured& m = *measured;
    if (!m.first) return massOf(shape);
    const Mass there = m.first->kept(&Measured::mass, [&] { return massOf(m.firstShape); });
    // A moved solid derives its mass from the first one. The determinant is negative after
    // mirroring, so its absolute value counts: mirrored and doubled in size gives -8, and eight
    // times the volume.
    return Mass{there.volume * std::abs(m.since.determinant()), m.since.point(there.centroid)};
  });
}

Outline KernelSolid::outline() const {
  return measured->kept(&Measured::outline, [&] {
    Bnd_Box box;
    // The two flags leave out triangles and tolerances, so the box doesn't depend on whether mesh
    // has run before.
    BRepBndLib::AddOptimal(shape, box, false, false);
    double a, b, c, d, e, f;
    box.Get(a, b, c, d, e, f);
    return Outline{{a, b, c}, {d, e, f}};
  });
}

// The face must have been meshed already; this only reads the triangles out.
static Mesh trianglesOf(const TopoDS_Face& face) {
  Mesh m;
  TopLoc_Location place;
  const Handle(Poly_Triangulation) t = BRep_Tool::Triangulation(face, place);
  if (t.IsNull()) throw GeometryError("A face that cannot be triangulated.");
  for (int i = 1; i <= t->NbNodes(); ++i) m.points.push_back(from(t->Node(i).Transformed(place)));
  for (int i = 1; i <= t->NbTriangles(); ++i) {
    int a, b, c;
    t->Triangle(i).Get(a, b, c);
    // A reversed face needs its triangles wound the other way. The kernel counts from 1, so 1, 2,
    // 3 becomes 0, 2, 1 here.
    if (face.Orientation() == TopAbs_REVERSED) std::swap(b, c);
    m.triangles.push_back({a - 1, b - 1, c - 1});
  }
  return m;
}

// What one sees must not depend on who has looked more closely before. So the shape keeps the usual triangles, which
// its copies share; others are those of a copy.
Mesh KernelSolid::mesh(int face, double sag) const {
  static std::mutex oneAtATime;  // drawings may share the shape, and solids the faces that cuts have left as they were
  const std::lock_guard lock(oneAtATime);
  return guarded([&] {
    if (sag == kSag) {
      // The flag is set only once meshing has returned, so after an exception the next call tries
      // again.
      if (!measured->isMeshed) BRepMesh_IncrementalMesh(shape, sag), measured->isMeshed = true;  // for all faces
      return trianglesOf(part(face));
    }
    auto& other = measured->other;
    // Only one other sag is remembered at a time; asking for two in turn meshes anew on every
    // change.
    if (other.sag != sag) {
      // The copy has its own topology but shares the geometry, and leaves the existing triangles
      // behind.
      BRepBuilderAPI_Copy copy(shape, false, false);
      BRepMesh_IncrementalMesh(copy.Shape(), sag);
      std::vector<Mesh> faces;
      for (const TopoDS_Face& f : parts)  // the copy forgets which way a face looks
        faces.push_back(trianglesOf(TopoDS::Face(copy.ModifiedShape(f).Oriented(f.Orientation()))));
      // Stored only when every face has succeeded, in the order of parts, so that the face number
      // finds its mesh.
      other = {sag, std::move(faces)};
    }
    return other.faces[std::size_t(face)];
  });
}

}  // namespace Vantrel::Engine::geo::kernel
