// The only file that includes the solid kernel's headers.
#include <algorithm>
#include <Bnd_Box.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp.hxx>
#include <BRepLib.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAPI_IntCS.hxx>
#include <GeomConvert.hxx>
#include <GeomLProp_SLProps.hxx>
#include <GProp_GProps.hxx>
#include <map>
#include <mutex>
#include <NCollection_DataMap.hxx>
#include <numeric>
#include <Poly_Triangulation.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>

#include "engine/solids/loft.h"
#include "engine/solids/roll.h"

namespace Vantrel::Engine::geo::kernel {
namespace {

// These conversions carry vectors to the kernel's types and back. dir makes a gp_Dir, which
// normalises its argument and throws on one without length, so a caller must pass a vector between
// distinct points. A Frame read back from a gp_Ax3 takes the x and y directions as they are and
// leaves the main direction out, so for a left-handed system its z points the other way.
gp_Pnt pnt(Vec v) { return {v.x, v.y, v.z}; }
gp_Vec vec(Vec v) { return {v.x, v.y, v.z}; }
gp_Dir dir(Vec v) { return {v.x, v.y, v.z}; }
Vec from(const gp_XYZ& p) { return {p.X(), p.Y(), p.Z()}; }
Vec from(const gp_Pnt& p) { return from(p.XYZ()); }
Vec from(const gp_Vec& v) { return from(v.XYZ()); }
Vec from(const gp_Dir& d) { return from(d.XYZ()); }
gp_Ax2 ax2(const Frame& f) { return {pnt(f.origin), dir(f.z()), dir(f.x)}; }
Frame from(const gp_Ax3& a) { return {from(a.Location()), from(a.XDirection()), from(a.YDirection())}; }

// Every call into the kernel runs in here, so that its exceptions leave as ours.
template<class F> auto guarded(const F& body) {
  // Only Standard_Failure is translated; a GeometryError thrown inside the body passes through
  // with its own message. Calls may therefore be nested, as when where calls at and curve. The
  // result is returned by value, since auto drops references.
  try {
    return body();
  } catch (const Standard_Failure& e) {
    throw GeometryError(std::string("the solid kernel failed: ") + e.GetMessageString());
  }
}

// ---- curves

// The kernel wants an ellipse's longer radius first: the same curve, its parameter a quarter turn behind.
Curve longFirst(const Curve& c) {
  const auto* e = std::get_if<Ellipse>(&c.shape());
  // Circles have equal radii and leave here unchanged, as do lines and splines. For rx = 1, ry = 2
  // the frame's y becomes the new x, and the old x, reversed, the new y. The point at parameter 0
  // is then found at -pi/2: 2 cos(-pi/2) along the old y is nothing, and 1 sin(-pi/2) along the
  // reversed x is one unit along the old x.
  if (!e || e->rx >= e->ry) return c;
  const Curve turned = Curve::ellipse({e->frame.origin, e->frame.y, -e->frame.x}, e->ry, e->rx, c.start() - kPi / 2,
                                      c.end() - kPi / 2);
  // The turned ellipse is built with a range, so a curve that had none must lose it again.
  return c.isBound() ? turned : turned.unbound();
}

// Gives the geometry without the curve's range: callers set that themselves, hits with a trimmed
// curve and wireOf on the edge. An ellipse must have been through longFirst, as Geom_Ellipse
// refuses a major radius below the minor one. Whatever is neither line nor ellipse is taken for a
// spline.
Handle(Geom_Curve) toKernel(const Curve& c) {
  if (const auto* l = std::get_if<Line>(&c.shape())) return new Geom_Line(pnt(l->origin), dir(l->direction));
  if (const auto* e = std::get_if<Ellipse>(&c.shape())) {
    if (c.kind() == Curve::Kind::arc) return new Geom_Circle(ax2(e->frame), e->rx);
    return new Geom_Ellipse(ax2(e->frame), e->rx, e->ry);
  }
  // A spline's Bézier pieces make one B-spline, which then becomes as smooth as it really is.
  // A part of a closed one may lead past the point where it closes, into the next turn.
  const Spline* s = c.spline();
  const int d = s->degree, own = int(s->breaks.size()) - 1;
  const double turn = c.period().value_or(0);
  const auto turnsTo = [&](double t) { return turn > 0 ? (t - s->breaks.front()) / turn : 0; };
  // Counts the turns that the range touches. With breaks from 0 to 4, a period of 4 and a range
  // from 3 to 5, the ends lie at 0.75 and 1.25 turns, so first is 0, last is 2 and the pieces are
  // laid out twice. The tolerance keeps an end that misses the seam by a rounding error from
  // adding a whole turn. An open spline has turn 0 and gets exactly one round.
  const int first = int(std::floor(turnsTo(c.start()) + kParallel)),
            last = std::max(first + 1, int(std::ceil(turnsTo(c.end()) - kParallel))), pieces = own * (last - first);
  TColgp_Array1OfPnt poles(1, pieces * d + 1);
  TColStd_Array1OfReal weights(1, pieces * d + 1), knots(1, pieces + 1);
  TColStd_Array1OfInteger mults(1, pieces + 1);
  for (int i = 0; i <= pieces; ++i) {
    // The last knot needs its own case: i % own would wrap round to the first break, which for an
    // open spline with breaks 0, 1, 3 would give 0 instead of 3.
    knots(i + 1) = i < pieces ? s->breaks[i % own] + (first + i / own) * turn : s->breaks[own] + (last - 1) * turn;
    // An end knot counts d + 1 times, so that the curve reaches its end pole, and an inner one d
    // times, so that it passes through the shared pole. The sum fits what the kernel checks: for
    // two cubic pieces 4 + 3 + 4 = 11, which is 7 poles plus degree plus 1.
    mults(i + 1) = i == 0 || i == pieces ? d + 1 : d;
    // Each piece stores d + 1 points of its own, but its first point is the last of the piece
    // before, so later pieces start at k = 1. Two cubic pieces turn 8 stored points into 7 poles.
    for (int k = i ? 1 : 0; i < pieces && k <= d; ++k) {
      const Weighted& w = s->points[i % own * (d + 1) + k];
      poles(i * d + k + 1) = pnt(w.p);
      weights(i * d + k + 1) = w.w;
    }
  }
  Handle(Geom_BSplineCurve) b = new Geom_BSplineCurve(poles, weights, knots, mults, d);
  // Lowers each inner knot's multiplicity step by step while the curve stays within 1e-9 of
  // itself; RemoveKnot returns false at the first step that would move it further, which ends the
  // inner loop. Since m stops at 1, no knot disappears, and the end knots are left alone.
  for (int k = b->NbKnots() - 1; k > 1; --k)
    for (int m = b->Multiplicity(k) - 1; m >= 1 && b->RemoveKnot(k, m, 1e-9); --m) {}
  return b;
}

// Lines, circles and ellipses keep their exact form, and everything else ends as a spline. The
// range is given in the parameters of g, and the result keeps those parameters.
Curve fromKernel(const Handle(Geom_Curve) & g, double first, double last) {
  if (const auto l = Handle(Geom_Line)::DownCast(g))
    return Curve::unboundLine(from(l->Position().Location()), from(l->Position().Direction())).bound(first, last);
  const auto frame = [](const gp_Ax2& a) {
    return Frame{from(a.Location()), from(a.XDirection()), from(a.YDirection())};
  };
  if (const auto c = Handle(Geom_Circle)::DownCast(g))
    return Curve::arc(frame(c->Position()), c->Radius(), first, last);
  if (const auto e = Handle(Geom_Ellipse)::DownCast(g))
    return Curve::ellipse(frame(e->Position()), e->MajorRadius(), e->MinorRadius(), first, last);
  Handle(Geom_BSplineCurve) b = Handle(Geom_BSplineCurve)::DownCast(g);
  // Kinds of curve that have no counterpart of ours are converted, and only over the range asked
  // for, so first and last must be finite here.
  if (b.IsNull()) b = GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(g, first, last));
  if (b->IsPeriodic()) {
    // The handle may point at the very curve that an edge of the shape holds. SetNotPeriodic
    // changes its object, so it works on a copy.
    b = Handle(Geom_BSplineCurve)::DownCast(b->Copy());
    b->SetNotPeriodic();
  }
  std::vector<double> knots;
  // The kernel keeps each knot once with its multiplicity; nurbs gets them written out. Knots 0
  // and 1 of multiplicity 4 become 0, 0, 0, 0, 1, 1, 1, 1.
  for (int i = 1; i <= b->NbKnots(); ++i) knots.insert(knots.end(), std::size_t(b->Multiplicity(i)), b->Knot(i));
  std::vector<Weighted> control;
  for (int i = 1; i <= b->NbPoles(); ++i) control.push_back({b->Weight(i), from(b->Pole(i))});
  return Curve::nurbs(b->Degree(), std::move(knots), std::move(control)).bound(first, last);
}

// ---- names: what history says about faces

using Names = NCollection_DataMap<TopoDS_Shape, std::vector<Origin>, TopTools_ShapeMapHasher>;

// The map's hasher compares shapes by IsSame, which ignores orientation: a face and its reversed
// twin are one key, while an EmptyCopied face is a new one. A face can collect several names, and
// one that it already has is not added twice.
void give(Names& names, const TopoDS_Shape& face, const Origin& o) {
  if (!names.IsBound(face)) names.Bind(face, {});
  std::vector<Origin>& list = names.ChangeFind(face);
  if (std::find(list.begin(), list.end(), o) == list.end()) list.push_back(o);
}

// Hands the names of the faces that went into an operation on to the faces that came out of it.
template<class Operation> void pass(const Names& before, Operation& op, Names& after) {
  // An operation needs only IsDeleted and Modified, so a boolean and the history adapter in
  // combine both fit. An empty list from Modified means that the face came through unchanged and
  // keeps its names under its own key. A face cut in two gives its names to both pieces, and faces
  // that became one pool their names there.
  for (Names::Iterator i(before); i.More(); i.Next()) {
    if (op.IsDeleted(i.Key())) continue;
    const TopTools_ListOfShape& now = op.Modified(i.Key());
    for (const Origin& o : i.Value()) {
      if (now.IsEmpty()) give(after, i.Key(), o);
      for (const TopoDS_Shape& f : now) give(after, f, o);
    }
  }
}

// ---- solids

class KernelSolid final : public Solid {
public:
  // Keeps the kernel's shape beside the numbering of the base class. A face has its index from the
  // order in which the kernel lists faces, but an edge has the number that link gives it, so sides
  // must be used to get from our edge to the kernel's.
  KernelSolid(const TopoDS_Shape& shape, const Names&);
  TopoDS_Shape shape;
  std::vector<TopoDS_Face> parts;  // of each face
  std::vector<TopoDS_Edge> sides;  // of each edge

  // What takes milliseconds is worked out once. Copies have the same shape, and share it; any thread may ask.
  struct Measured {
    std::mutex lock;
    std::optional<Mass> mass;
    std::optional<Outline> outline;
    double sag = 1e300;  // of the triangles that it has
  };
  std::shared_ptr<Measured> measured = std::make_shared<Measured>();
  template<class T, class F> T kept(std::optional<T> Measured::*place, const F& measure) const {
    // The lock is held while measuring, so a second thread waits and then finds the value instead
    // of computing it again. It is not recursive: a measure function must not ask for another kept
    // value of the same solid. If measuring throws, nothing is stored and the next call tries
    // again.
    const std::lock_guard lock(measured->lock);
    std::optional<T>& known = (*measured).*place;
    if (!known) known = guarded(measure);
    return *known;
  }

  const TopoDS_Face& part(int face) const { return parts[face]; }
  bool turned(int face) const { return part(face).Orientation() == TopAbs_REVERSED; }
  // Our planes have their normal outside; the kernel turns the face instead. Only v differs, by this factor.
  double sense(int face) const { return turned(face) && std::holds_alternative<Plane>(surface(face)) ? -1 : 1; }
  // The factor is 1 or -1, so the same function converts in both directions: on a turned plane (2,
  // 3) becomes (2, -3) and back. Whatever goes to the kernel, and whatever comes from it, passes
  // through here once.
  Vec2 native(int face, Vec2 uv) const { return {uv.u, uv.v * sense(face)}; }

  // The kernel's parameters of a surface point, on that turn of a closed surface where the face lies.
  Vec2 onFace(int face, double u, double v) const {
    const Handle(Geom_Surface) s = BRep_Tool::Surface(part(face));
    double u0, u1, v0, v1;
    BRepTools::UVBounds(part(face), u0, u1, v0, v1);
    // Shifts by whole periods to the turn nearest the middle of the face's range. For a face from
    // u = 5 to 7 and a period of 6.283, u = 0.2 lies -0.92 periods from the middle, is rounded to
    // -1 and becomes 6.483, which is on the face.
    if (s->IsUPeriodic()) u -= s->UPeriod() * std::round((u - (u0 + u1) / 2) / s->UPeriod());
    if (s->IsVPeriodic()) v -= s->VPeriod() * std::round((v - (v0 + v1) / 2) / s->VPeriod());
    return native(face, {u, v});
  }

  Surface surface(int face) const override {
    return guarded([&]() -> Surface { return classify(face); });
  }
  Surface classify(int face) const;
  Curve curve(int edge) const override {
    return guarded([&] {
      double first, last;
      const Handle(Geom_Curve) c = BRep_Tool::Curve(sides[edge], first, last);
      return fromKernel(c, first, last);
    });
  }
  SurfacePoint at(int face, Vec2 uv) const override {
    return guarded([&] {
      const Vec2 k = native(face, uv);
      GeomLProp_SLProps p(BRep_Tool::Surface(part(face)), k.u, k.v, 1, 1e-9);
      // The normal comes from the first derivatives, and where one of them vanishes, as at the
      // apex of a cone, there may be none.
      if (!p.IsNormalDefined()) throw GeometryError("A surface without a normal there.");
      // The kernel's normal follows the surface, so it is negated on turned faces to point out of
      // the solid. On a turned plane the v derivative changes sign with it, and the two still
      // agree. On a turned curved face the derivatives stay, so their cross product points
      // inwards, against the normal returned.
      const double out = turned(face) ? -1 : 1;
      return SurfacePoint{from(p.Value()), from(p.D1U()), from(p.D1V()) * sense(face), from(p.Normal()) * out};
    });
  }
  std::optional<Vec2> project(int face, Vec p) const override {
    return guarded([&]() -> std::optional<Vec2> {
      // Projects onto the face's whole underlying surface, so a point beyond the border gets
      // parameters too. Whether they lie on the face is for where to tell.
      const gp_Pnt2d uv = ShapeAnalysis_Surface(BRep_Tool::Surface(part(face))).ValueOfUV(pnt(p), kNear);
      return onFace(face, uv.X(), uv.Y());
    });
  }
  Place where(int face, Vec2 uv) const override {
    return guarded([&]() -> Place {
      const Vec2 k = native(face, uv);
      const TopAbs_State state = BRepClass_FaceClassifier(part(face), gp_Pnt2d(k.u, k.v), kNear).State();
      if (state == TopAbs_IN) return {Place::inside};
      if (state != TopAbs_ON) return {};
      // The classifier says that the point is on the border but not on which edge, so the nearest
      // curve of the face's loops is searched. Half h belongs to edge h / 2, and on equal
      // distances the first edge found stays. The edge remains -1 if the face has no loops.
      const Vec p = at(face, uv).point;
      Place place{Place::border, -1};
      double nearest = 1e300;
      for (const int first : loops(face))
        for (const int h : loop(first))
          if (const double d = curve(h / 2).closest(p).distance; d < nearest) nearest = d, place.edge = h / 2;
      return place;
    });
  }
  std::vector<Hit> hits(int face, const Curve& curve) const override {
    return guarded([&] {
      const Curve c = longFirst(curve);
      Handle(Geom_Curve) g = toKernel(c);
      if (c.isBound()) g = new Geom_TrimmedCurve(g, c.start(), c.end());
      // The surface is not cut to the face's border, so a hit may lie outside the face; its uv can
      // be passed to where to find out.
      GeomAPI_IntCS search(g, BRep_Tool::Surface(part(face)));
      if (!search.IsDone()) throw GeometryError("Unable to calculate intersection.");
      std::vector<Hit> out;
      for (int i = 1; i <= search.NbPoints(); ++i) {
        double u, v, t;
        search.Parameters(i, u, v, t);
        // longFirst may have shifted the parameter, and this shifts it back: if the given arc
        // starts at 0 and c at -pi/2, a hit at -pi/2 + 0.3 is reported at 0.3. For other curves
        // both starts are equal and t stays as it is.
        out.push_back({t - c.start() + curve.start(), onFace(face, u, v), from(search.Point(i))});
      }
      return out;
    });
  }
  std::array<Vec2, 2> envelope(int face) const override {
    return guarded([&] {
      double u0, u1, v0, v1;
      BRepTools::UVBounds(part(face), u0, u1, v0, v1);
      const Vec2 a = native(face, {u0, v0}), b = native(face, {u1, v1});
      // On a turned plane v changes sign, and with it the order of the bounds: 1 to 4 becomes -1
      // to -4. Taking min and max again gives -4 to -1.
      return std::array{Vec2{a.u, std::min(a.v, b.v)}, Vec2{b.u, std::max(a.v, b.v)}};
    });
  }
  std::optional<double> period(int face, int parameter) const override {
    const Handle(Geom_Surface) s = BRep_Tool::Surface(part(face));
    // Parameter 0 asks for u and any other value for v. A surface that does not repeat in that
    // direction gives an empty result.
    if (parameter ? s->IsVPeriodic() : s->IsUPeriodic()) return parameter ? s->VPeriod() : s->UPeriod();
    return {};
  }
  Vec twist(int face, Vec2 uv) const override {
    return guarded([&] {
      const Vec2 k = native(face, uv);
      // The mixed derivative is taken once in v, so it changes sign together with v.
      return from(BRep_Tool::Surface(part(face))->DN(k.u, k.v, 1, 1)) * sense(face);
    });
  }
  double area(int face) const override {
    return guarded([&] {
      GProp_GProps p;
      // Where rounds cross each other, only steps that grow finer see the narrow places; on drawn curves they stop too
      // soon.
      const bool isDrawn = BRepAdaptor_Surface(part(face), false).GetType() >= GeomAbs_BezierSurface;
      if (isDrawn) BRepGProp::SurfaceProperties(part(face), p);
      else BRepGProp::SurfaceProperties(part(face), p, 1e-7);
      return p.Mass();
    });
  }
  Mass mass() const override {
    return kept(&Measured::mass, [&] {
      GProp_GProps p;
      BRepGProp::VolumeProperties(shape, p, 1e-7);  // see area
      // With no density given, the kernel's mass is the volume.
      return Mass{p.Mass(), from(p.CentreOfMass())};
    });
  }
  Outline outline() const override {
    return kept(&Measured::outline, [&] {
      Bnd_Box box;
      // The two flags keep triangles and tolerances out of the box, so the result does not depend
      // on whether mesh ran before, or how finely.
      BRepBndLib::AddOptimal(shape, box, false, false);
      double a, b, c, d, e, f;
      box.Get(a, b, c, d, e, f);
      return Outline{{a, b, c}, {d, e, f}};
    });
  }
  Mesh mesh(int face, double sag) const override {
    static std::mutex oneAtATime;  // the triangles are kept in the shape, which several drawings may share
    const std::lock_guard lock(oneAtATime);
    return guarded([&] {
      // Triangles are made again only for a finer sag than before: after 0.1 a request for 0.5
      // gets the existing ones, while 0.01 makes new ones. The field is written under the lock
      // above, not under that of Measured, so it must not be touched elsewhere without it.
      if (sag < measured->sag) BRepMesh_IncrementalMesh(shape, measured->sag = sag);  // once for all faces
      Mesh m;
      TopLoc_Location place;
      const Handle(Poly_Triangulation) t = BRep_Tool::Triangulation(part(face), place);
      if (t.IsNull()) throw GeometryError("A face that cannot be triangulated.");
      // The nodes are stored relative to the face's location and must be moved to where the face
      // lies. Each face brings its own list, so points on a shared edge occur in the meshes of
      // both faces.
      for (int i = 1; i <= t->NbNodes(); ++i) m.points.push_back(from(t->Node(i).Transformed(place)));
      for (int i = 1; i <= t->NbTriangles(); ++i) {
        int a, b, c;
        t->Triangle(i).Get(a, b, c);
        // The kernel orders the corners by the surface's normal. Swapping two of them on turned
        // faces makes each triangle run the same way round when seen from outside. The kernel also
        // counts from 1, hence the subtraction on the next line.
        if (turned(face)) std::swap(b, c);
        m.triangles.push_back({a - 1, b - 1, c - 1});
      }
      return m;
    });
  }
  SolidPtr transformed(const Trf&) const override;
  // The copy refers to the same kernel shape and the same Measured, so values worked out for one
  // serve the other.
  std::shared_ptr<Solid> copy() const override { return std::make_shared<KernelSolid>(*this); }
};

// One step around a face: the edge and the corner where the step begins, both counted from 0 in
// the order of the kernel's maps, and whether the step follows the edge's own direction.
struct FaceUse {
  int edge, from;
  bool up;
};

// The edges around a face, outer wire first, seen from outside.
template<class Index>
std::vector<std::vector<FaceUse>> rings(const TopoDS_Face& face, const Index& edges, const Index& corners) {
  std::vector<std::vector<FaceUse>> out;
  // The walk is done on the forward face, so that the edges' orientations are relative to the
  // surface. A turned face is corrected afterwards: each direction is flipped here, and the order
  // of the whole ring is reversed once it is complete.
  const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  const TopoDS_Wire outer = BRepTools::OuterWire(forward);
  const bool turned = face.Orientation() == TopAbs_REVERSED;
  for (TopExp_Explorer w(forward, TopAbs_WIRE); w.More(); w.Next()) {
    std::vector<FaceUse> ring;
    for (BRepTools_WireExplorer e(TopoDS::Wire(w.Current()), forward); e.More(); e.Next()) {
      // Degenerated edges, such as that at the pole of a sphere, are a single point in space and
      // have no curve. A ring made of nothing else is dropped below.
      if (BRep_Tool::Degenerated(e.Current())) continue;
      const bool up = (e.Current().Orientation() == TopAbs_FORWARD) != turned;
      const TopoDS_Vertex v = up ? TopExp::FirstVertex(e.Current()) : TopExp::LastVertex(e.Current());
      ring.push_back({edges.FindIndex(e.Current()) - 1, corners.FindIndex(v) - 1, up});
    }
    if (turned) std::reverse(ring.begin(), ring.end());
    if (ring.empty()) continue;
    out.push_back(std::move(ring));
    // Brings the outer wire to the front by exchanging it with whatever stood there. With the
    // inner rings A and B already listed and C as the outer one, the order becomes C, B, A.
    if (w.Current().IsSame(outer)) std::swap(out.front(), out.back());
  }
  return out;
}

// Translates the kernel's topology into the index arrays of the base class. The maps hold each
// shape once, however many faces share it, and count from 1, whereas our numbers count from 0.
KernelSolid::KernelSolid(const TopoDS_Shape& s, const Names& names) : shape(s) {
  TopTools_IndexedMapOfShape faceMap, edgeMap, cornerMap;
  TopExp::MapShapes(shape, TopAbs_FACE, faceMap);
  TopExp::MapShapes(shape, TopAbs_EDGE, edgeMap);
  TopExp::MapShapes(shape, TopAbs_VERTEX, cornerMap);
  for (int i = 1; i <= cornerMap.Extent(); ++i) corners.push_back(from(BRep_Tool::Pnt(TopoDS::Vertex(cornerMap(i)))));
  std::vector<Use> uses;
  for (int i = 1; i <= faceMap.Extent(); ++i) {
    const TopoDS_Face face = TopoDS::Face(faceMap(i));
    parts.push_back(face);
    std::vector<Origin> list = names.IsBound(face) ? names.Find(face) : std::vector<Origin>{};
    // This makes naming a duty of every operation: whoever calls wrap must have given a name to
    // each face of the result. Names of shapes that are not in the result do no harm, as they are
    // not looked up.
    if (list.empty()) throw GeometryError("A face without an origin.");
    // Sorting makes the main origin independent of the order in which names were collected. The
    // smallest becomes the face's origin, and the others go to merged with the face's index.
    std::sort(list.begin(), list.end());
    origins.push_back(list[0]);
    for (std::size_t k = 1; k < list.size(); ++k) merged.push_back({i - 1, list[k]});
    for (const auto& ring : rings(face, edgeMap, cornerMap)) {
      const int begin = int(uses.size()), end = begin + int(ring.size());
      for (const FaceUse& u : ring) {
        const int at = int(uses.size());
        // The next use wraps round at the end of the ring: a ring of three that begins at 5 gets
        // 6, 7 and 5.
        uses.push_back({u.edge, u.from, i - 1, at + 1 == end ? begin : at + 1, u.up});
      }
      loopHalves.push_back(begin);
    }
    firstLoop.push_back(int(loopHalves.size()));
  }
  // link must run before sides is sized, as the number of halves is known only then. It tells for
  // each use which half it became, and the loop below uses this to find the kernel edge again. One
  // kernel edge can serve several of ours, as in a sheet, where fronts and backs share it.
  const std::vector<int> half = link(uses);
  sides.resize(halves.size() / 2);
  for (std::size_t i = 0; i < uses.size(); ++i)
    sides[half[i] / 2] = TopoDS::Edge(edgeMap(int(uses[i].edge) + 1).Oriented(TopAbs_FORWARD));
}

Surface KernelSolid::classify(int face) const {
  Handle(Geom_Surface) s = BRep_Tool::Surface(part(face));
  // A trimmed surface hides the kind of the one beneath, so it is taken off before the casts.
  // Their order matters from here on: special forms are tried first, and Freeform is what remains.
  if (const auto t = Handle(Geom_RectangularTrimmedSurface)::DownCast(s)) s = t->BasisSurface();
  if (const auto p = Handle(Geom_Plane)::DownCast(s)) {
    Frame f = from(p->Position());
    if (turned(face)) f.y = -f.y;
    return Plane{f};
  }
  if (const auto c = Handle(Geom_CylindricalSurface)::DownCast(s)) return Cylinder{from(c->Position()), c->Radius()};
  if (const auto c = Handle(Geom_ConicalSurface)::DownCast(s))
    return Cone{from(c->Position()), c->RefRadius(), c->SemiAngle()};
  const auto revolved = [&](const gp_Ax3& at, const Handle(Geom_Curve) & g) {
    double a = g->FirstParameter(), b = g->LastParameter();
    // A straight meridian has no ends of its own. Any finite piece describes it, so one unit of
    // its parameter is taken.
    if (Precision::IsInfinite(a) || Precision::IsInfinite(b)) a = 0, b = 1;
    return Revolved{from(at), fromKernel(g, a, b)};
  };
  if (const auto r = Handle(Geom_SurfaceOfRevolution)::DownCast(s))
    return revolved(gp_Ax3(r->Location(), r->Direction()), r->BasisCurve());
  if (const auto r = Handle(Geom_SphericalSurface)::DownCast(s)) return revolved(r->Position(), r->UIso(0));
  if (const auto r = Handle(Geom_ToroidalSurface)::DownCast(s)) return revolved(r->Position(), r->UIso(0));
  double u0, u1, v0, v1;
  // An extruded surface has no end along its direction, so the ends of the ruling are taken from
  // the face's own range.
  BRepTools::UVBounds(part(face), u0, u1, v0, v1);
  if (const auto e = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(s))
    return Ruled{{fromKernel(e->VIso(v0), u0, u1), fromKernel(e->VIso(v1), u0, u1)},
                 {from(e->Value(u0, v0)), from(e->Value(u0, v1))}};
  const auto b = Handle(Geom_BSplineSurface)::DownCast(s);
  if (b.IsNull()) return Freeform{};
  // Degree 1 with two poles means straight lines from one border to the opposite one. If both
  // directions qualify, acrossV wins, and the curves run along u.
  const bool acrossV = b->VDegree() == 1 && b->NbVPoles() == 2, acrossU = b->UDegree() == 1 && b->NbUPoles() == 2;
  if (acrossV || acrossU) {
    Ruled r{{}, {from(b->Value(u0, v0)), from(b->Value(acrossV ? u0 : u1, acrossV ? v1 : v0))}};
    for (const int end : {0, 1}) {
      const Curve c = acrossV ? fromKernel(b->VIso(end ? v1 : v0), u0, u1) : fromKernel(b->UIso(end ? u1 : u0), v0, v1);
      // An end that shrinks to a point, as at the tip of a three-sided patch, gets no curve. The
      // point stored for that end still tells where it is.
      if (c.length() > kNear) r.curves[end] = c;
    }
    return r;
  }
  if (!b->IsURational() && !b->IsVRational()) {  // its points and tangents at the knots define it, as far as users see
    Hermite h;
    for (int i = 1; i <= b->NbUKnots(); ++i) h.params[0].push_back(b->UKnot(i));
    for (int i = 1; i <= b->NbVKnots(); ++i) h.params[1].push_back(b->VKnot(i));
    return h;
  }
  return Freeform{};
}

// Our form of a shape: planar where all faces are plane and all edges straight, else the kernel's.
SolidPtr wrap(const TopoDS_Shape& shape, const Names& names) {
  // A shape without faces is an error here. combine, for which an empty result is normal, has to
  // look for that before it calls wrap.
  if (shape.IsNull()) throw GeometryError("The solid kernel gave no shape.");
  auto solid = std::make_shared<KernelSolid>(shape, names);
  if (solid->faces() == 0) throw GeometryError("Nothing is left of the solid.");
  TopTools_IndexedMapOfShape shells, solids;
  TopExp::MapShapes(shape, TopAbs_SHELL, shells);
  TopExp::MapShapes(shape, TopAbs_SOLID, solids);
  // A block with a void inside has two shells in one solid and stays as it is. Two separate blocks
  // have two of each and may go on.
  if (shells.Extent() != solids.Extent()) return solid;  // cavities stay with the kernel
  std::vector<Frame> frames;
  for (int f = 0; f < solid->faces(); ++f) {
    const Surface s = solid->surface(f);
    if (!std::holds_alternative<Plane>(s)) return solid;
    frames.push_back(std::get<Plane>(s).frame);
  }
  // Plane faces alone are not enough: a sheet with a round rim has two of them, but its border is
  // an arc.
  for (int e = 0; e < solid->edges(); ++e)
    if (solid->curve(e).kind() != Curve::Kind::line) return solid;
  return planarSolid(*solid, std::move(frames));
}

// A solid as the kernel wants it, with the names of its faces.
TopoDS_Shape unwrap(const Solid& solid, Names& names) {
  // Hands over the main origin together with the merged ones, so that no name is lost between two
  // operations.
  const auto name = [&](int face, const TopoDS_Shape& part) {
    give(names, part, solid.origin(face));
    for (const auto& [f, o] : solid.merged)
      if (f == face) give(names, part, o);
  };
  // A kernel solid goes back as the same shape, not a copy. Its names are keyed by its own faces,
  // which is what an operation's history will be asked about.
  if (const auto* k = dynamic_cast<const KernelSolid*>(&solid)) {
    for (int f = 0; f < k->faces(); ++f) name(f, k->part(f));
    return k->shape;
  }
  // Vertices and edges are made once and then used by all faces around them. The builder checks
  // nothing, so this sharing, the ranges and the Closed flags have to be right as given.
  BRep_Builder make;
  std::vector<TopoDS_Vertex> vertices(solid.corners.size());
  for (std::size_t i = 0; i < vertices.size(); ++i)
    make.MakeVertex(vertices[i], pnt(solid.corners[i]), Precision::Confusion());
  std::vector<TopoDS_Edge> edges(std::size_t(solid.edges()));
  for (std::size_t e = 0; e < edges.size(); ++e) {
    const int a = solid.halves[2 * e].from, b = solid.halves[2 * e + 1].from;
    const Vec p = solid.corners[a], q = solid.corners[b];
    // Half 2e starts at a and half 2e + 1 at b, so the edge runs from a to b. The direction has
    // length 1, which makes the parameter a distance: the edge covers 0 to the distance between
    // the corners, which must not coincide.
    make.MakeEdge(edges[e], new Geom_Line(pnt(p), dir(q - p)), Precision::Confusion());
    make.Add(edges[e], vertices[a].Oriented(TopAbs_FORWARD));
    make.Add(edges[e], vertices[b].Oriented(TopAbs_REVERSED));
    make.Range(edges[e], 0, distance(p, q));
  }
  std::vector<TopoDS_Face> faces;
  for (int f = 0; f < solid.faces(); ++f) {
    TopoDS_Face face;
    // The frame's z points out of the solid, so the faces are left forward. An odd half runs
    // against its edge, which is why its edge is added reversed below.
    make.MakeFace(face, new Geom_Plane(gp_Ax3(ax2(std::get<Plane>(solid.surface(f)).frame))), Precision::Confusion());
    for (const int first : solid.loops(f)) {
      TopoDS_Wire wire;
      make.MakeWire(wire);
      for (const int h : solid.loop(first))
        make.Add(wire, edges[h / 2].Oriented(h & 1 ? TopAbs_REVERSED : TopAbs_FORWARD));
      wire.Closed(true);
      make.Add(face, wire);
    }
    name(f, face);
    faces.push_back(face);
  }
  // A shell for every lump.
  std::vector<int> lump(faces.size(), -1);
  TopoDS_Compound all;
  make.MakeCompound(all);
  TopoDS_Solid last;
  int lumps = 0;
  for (std::size_t seed = 0; seed < faces.size(); ++seed) {
    // Spreads from each face that has no lump yet across its edges: h ^ 1 is the other half of the
    // same edge, and its face belongs to the same lump. A face is marked when it is put on the
    // list, not when it is taken off, so it cannot enter the shell twice.
    if (lump[seed] >= 0) continue;
    TopoDS_Shell shell;
    make.MakeShell(shell);
    std::vector<int> todo{int(seed)};
    lump[seed] = lumps;
    while (!todo.empty()) {
      const int f = todo.back();
      todo.pop_back();
      make.Add(shell, faces[f]);
      for (const int first : solid.loops(f))
        for (const int h : solid.loop(first)) {
          const int g = solid.halves[h ^ 1].face;
          if (lump[g] < 0) lump[g] = lumps, todo.push_back(g);
        }
    }
    shell.Closed(true);
    make.MakeSolid(last);
    make.Add(last, shell);
    make.Add(all, last);
    ++lumps;
  }
  // A single lump is returned as a plain solid; several come as a compound of solids with one
  // shell each, which matches the count of shells and solids in wrap.
  if (lumps == 1) return last;
  return all;
}

SolidPtr KernelSolid::transformed(const Trf& t) const {
  return guarded([&] {
    gp_Trsf g;
    // SetValues takes the matrix row by row, so each group of four holds one coordinate of the
    // three axes and of the origin. A gp_Trsf can hold turns, shifts, mirrorings and one scale for
    // all directions, so t must not stretch or shear.
    g.SetValues(t.x.x, t.y.x, t.z.x, t.origin.x, t.x.y, t.y.y, t.z.y, t.origin.y, t.x.z, t.y.z, t.z.z, t.origin.z);
    BRepBuilderAPI_Transform op(shape, g);
    Names before, after;
    // Called for the names alone. The result is a new solid with its own Measured, so nothing
    // measured before the move is reused.
    unwrap(*this, before);
    for (Names::Iterator i(before); i.More(); i.Next())
      for (const Origin& o : i.Value()) give(after, op.ModifiedShape(i.Key()), o);
    return wrap(op.Shape(), after);
  });
}

// ---- making

struct Wire {
  // The edges are kept in the order of the loop's curves, so that edge i can be matched with
  // origin i after an operation.
  TopoDS_Wire wire;
  std::vector<TopoDS_Edge> edges;
};

Wire wireOf(const CurveLoop& loop) {
  BRep_Builder make;
  Wire w;
  make.MakeWire(w.wire);
  const std::size_t n = loop.curves.size();
  const bool open = loop.isOpen();
  // A closed loop of n curves has n corners, and the last curve returns to the first through the
  // remainder below; an open one needs one more for its far end. A single closed curve gets the
  // same vertex at both ends. The vertices' tolerance is kNear, so neighbouring curves need to
  // meet only that closely.
  std::vector<TopoDS_Vertex> corners(open ? n + 1 : n);
  for (std::size_t i = 0; i < corners.size(); ++i)
    make.MakeVertex(corners[i], pnt(i < n ? loop.curves[i].from() : loop.curves.back().to()), kNear);
  for (std::size_t i = 0; i < n; ++i) {
    const Curve c = longFirst(loop.curves[i]);
    TopoDS_Edge e;
    make.MakeEdge(e, toKernel(c), Precision::Confusion());
    make.Add(e, corners[i].Oriented(TopAbs_FORWARD));
    make.Add(e, corners[(i + 1) % corners.size()].Oriented(TopAbs_REVERSED));
    // The range is that of c, not of the loop's curve, as longFirst may have shifted it. The
    // direction is unchanged, so the corners still fit.
    make.Range(e, c.start(), c.end());
    make.Add(w.wire, e);
    w.edges.push_back(e);
  }
  w.wire.Closed(!open);
  return w;
}

struct FaceOf {
  TopoDS_Face face;
  std::vector<std::pair<TopoDS_Edge, Origin>> sources;
  Origin start, end;
};

FaceOf faceOf(const Profile& p) {
  BRep_Builder make;
  FaceOf out;
  make.MakeFace(out.face, new Geom_Plane(gp_Ax3(ax2(p.plane))), Precision::Confusion());
  out.start = p.cap(Role::start), out.end = p.cap(Role::end);
  for (const CurveLoop& loop : p.loops) {
    const Wire w = wireOf(loop);
    // The loops are added as they run and none is turned round, so an outline and its holes must
    // already run in opposite directions.
    make.Add(out.face, w.wire);
    for (std::size_t i = 0; i < w.edges.size(); ++i) {
      Origin o = loop.origins[i];
      o.role = Role::side;
      out.sources.push_back({w.edges[i], o});
    }
  }
  return out;
}

// Names the result by asking the operation what each profile edge has generated, so the edges must
// be the very ones from which the operation was built. Part 1 adds 2 to the part of each origin,
// caps included, which keeps the pieces of one body apart and leaves odd and even as they were.
template<class Maker> SolidPtr swept(Maker& op, const FaceOf& profile, int part) {
  Names names;
  const auto named = [&](const TopoDS_Shape& face, Origin o) {
    o.part += 2 * part;
    give(names, face, o);
  };  // odd: second halves
  for (const auto& [edge, origin] : profile.sources)
    for (const TopoDS_Shape& f : op.Generated(edge))
      if (f.ShapeType() == TopAbs_FACE) named(f, origin);
  named(op.FirstShape(), profile.start);
  named(op.LastShape(), profile.end);
  return wrap(op.Shape(), names);
}

}  // namespace

SolidPtr extrude(const Profile& p, Vec by) {
  return guarded([&] {
    const FaceOf f = faceOf(p);
    BRepPrimAPI_MakePrism op(f.face, vec(by));
    return swept(op, f, 0);
  });
}

SolidPtr revolve(const Profile& p, Vec at, Vec axis, double angle, int part) {
  return guarded([&] {
    const FaceOf f = faceOf(p);
    BRepPrimAPI_MakeRevol op(f.face, gp_Ax1(pnt(at), dir(axis)), angle);
    return swept(op, f, part);
  });
}

// Sweeps the first loop of the profile only. MakeSolid must follow Build, as it closes the ends
// whose faces are named as caps afterwards.
SolidPtr sweep(const CurveLoop& path, const Profile& p) {
  return guarded([&] {
    BRepOffsetAPI_MakePipeShell op(wireOf(path).wire);
    op.SetTransitionMode(BRepBuilderAPI_RightCorner);
    const Wire w = wireOf(p.loops[0]);
    op.Add(w.wire);
    op.Build();
    if (!op.IsDone() || !op.MakeSolid()) throw GeometryError("The profile cannot be swept along the path.");
    Names names;
    for (std::size_t i = 0; i < w.edges.size(); ++i) {
      Origin o = p.loops[0].origins[i];
      o.role = Role::side;
      // One profile edge gives a face for each piece of the path it is led along, and they are
      // told apart by their part: from 0 the numbers are 0, 2, 4.
      for (const TopoDS_Shape& f : op.Generated(w.edges[i])) give(names, f, o), o.part += 2;
    }
    give(names, op.FirstShape(), p.cap(Role::start));
    give(names, op.LastShape(), p.cap(Role::end));
    return wrap(op.Shape(), names);
  });
}

SolidPtr blend(const CurveLoop& first, const CurveLoop& second, Origin cap) {
  return guarded([&] {
    const Wire a = wireOf(first), b = wireOf(second);
    BRepOffsetAPI_ThruSections op(true, true);
    // The kernel may otherwise rearrange the wires to suit each other, and edges would no longer
    // match by position. In return both loops must have the same number of curves, in
    // corresponding order.
    op.CheckCompatibility(false);
    op.AddWire(a.wire);
    op.AddWire(b.wire);
    op.Build();
    if (!op.IsDone()) throw GeometryError("The profiles cannot be blended.");
    Names names;
    for (std::size_t i = 0; i < a.edges.size(); ++i) {
      Origin o = first.origins[i];
      o.role = Role::side;
      give(names, op.GeneratedFace(a.edges[i]), o);
    }
    give(names, op.FirstShape(), cap);
    // The parameter is a copy and is reused: the first cap gets it as it came in, the last one
    // with the end role.
    cap.role = Role::end;
    give(names, op.LastShape(), cap);
    return wrap(op.Shape(), names);
  });
}

// Its sides are told by the curve of the first profile that lies on them.
SolidPtr loft(std::span<const CurveLoop> ways, std::span<const CurveLoop> profiles, Origin cap) {
  // Strings all ways into one spine and puts the profiles at the joints. There is one profile more
  // than there are ways, since the last sits at the end of the spine.
  return guarded([&] {
    CurveLoop spine;
    std::vector<std::size_t> starts;  // the number of each way's first curve
    for (const CurveLoop& w : ways) {
      starts.push_back(spine.curves.size());
      spine.curves.insert(spine.curves.end(), w.curves.begin(), w.curves.end());
    }
    const Wire way = wireOf(spine);
    BRepOffsetAPI_MakePipeShell op(way.wire);
    std::vector<Wire> wires;
    for (std::size_t i = 0; i < profiles.size(); ++i) {
      wires.push_back(wireOf(profiles[i]));
      const bool last = i + 1 == profiles.size();
      // With ways of 2 and 3 curves, starts is 0 and 2: the first profile goes to the start of
      // edge 0, the second to that of edge 2, and the third to the far end of edge 4.
      op.Add(wires[i].wire, last ? TopExp::LastVertex(way.edges.back()) : TopExp::FirstVertex(way.edges[starts[i]]));
    }
    op.Build();
    if (!op.IsDone() || !op.MakeSolid()) throw GeometryError("The profiles cannot be blended along the path.");
    Names names;
    give(names, op.FirstShape(), cap);
    cap.role = Role::end;
    give(names, op.LastShape(), cap);
    std::vector<int> parts(profiles[0].curves.size());
    for (TopExp_Explorer f(op.Shape(), TopAbs_FACE); f.More(); f.Next()) {
      // The caps already have their names, so what remains are the sides.
      if (names.IsBound(f.Current())) continue;
      std::size_t nearest = 0;
      double least = 1e300;
      for (std::size_t i = 0; i < parts.size(); ++i) {
        const Curve& c = profiles[0].curves[i];
        // The middle of a curve is used because its ends lie on the neighbouring sides as well.
        // Faces further along the path do not touch the first profile; they go to the nearest
        // curve, and the counter in parts gives them different numbers.
        const TopoDS_Vertex middle = BRepBuilderAPI_MakeVertex(pnt(c.at((c.start() + c.end()) / 2).point));
        const double d = BRepExtrema_DistShapeShape(middle, f.Current()).Value();
        if (d < least) least = d, nearest = i;
      }
      Origin o = profiles[0].origins[nearest];
      o.role = Role::side;
      o.part += 2 * parts[nearest]++;
      give(names, f.Current(), o);
    }
    return wrap(op.Shape(), names);
  });
}

// Puts the solids into one compound without cutting or joining anything, so they must not overlap.
// The faces keep their identity, and so the names collected by unwrap fit the compound directly.
SolidPtr beside(std::span<const SolidPtr> solids) {
  return guarded([&] {
    BRep_Builder make;
    TopoDS_Compound all;
    make.MakeCompound(all);
    Names names;
    for (const SolidPtr& s : solids) make.Add(all, unwrap(*s, names));
    return wrap(all, names);
  });
}

// --- rolled up

// An edge of the flat solid runs along the wall exactly where it borders on a round face and stays level: it becomes an
// arc. Parameters on round faces follow from those of one corner, so that they go on beyond any turn.
SolidPtr rolled(const Solid& flat, const Roll& roll, const Solid& whole, FunctionRef<Frame(const Origin&)> planeOf) {
  return guarded([&] {
    const auto* like = dynamic_cast<const KernelSolid*>(&whole);
    if (!like) throw GeometryError("There is no round solid to follow.");
    struct Side {
      Handle(Geom_Surface) surface;
      Handle(Geom_CylindricalSurface) round;  // null: it is plane
      bool turned = false;
      double u = 0, v = 0, sense = 1, up = 1;  // the parameters where x and z are 0, and which way they grow
    };
    std::vector<Side> sides;
    for (int f = 0; f < flat.faces(); ++f) {
      Side side;
      // A face of the flat solid lies on the surface of the face of whole that has the same main
      // origin. One that whole does not have, such as a new cut, gets its plane from planeOf.
      const auto known = std::find(like->origins.begin(), like->origins.end(), flat.origin(f));
      if (known == like->origins.end()) side.surface = new Geom_Plane(gp_Ax3(ax2(planeOf(flat.origin(f)))));
      else {
        const int number = int(known - like->origins.begin());
        side.surface = BRep_Tool::Surface(like->part(number));
        side.turned = like->turned(number);
        side.round = Handle(Geom_CylindricalSurface)::DownCast(side.surface);
        if (side.round.IsNull() && Handle(Geom_Plane)::DownCast(side.surface).IsNull())
          throw GeometryError("A face is neither plane nor round.");
      }
      if (!side.round.IsNull()) {
        const gp_Ax3 axes = side.round->Position();
        const Vec x = from(axes.XDirection()), y = from(axes.YDirection()), z = from(axes.Direction());
        // Relates the cylinder's own parameters to the roll's. If about.x points along the
        // cylinder's y, u starts at pi/2, and a corner at angle 0.5 lies at u = pi/2 + 0.5 when
        // sense is 1. If the cylinder's axis points down and v is 4 at the roll's origin, a corner
        // at z = 3 lies at v = 4 - 3 = 1.
        side.u = std::atan2(dot(roll.about.x, y), dot(roll.about.x, x));
        side.sense = dot(cross(x, y), roll.about.z()) < 0 ? -1 : 1;
        side.up = dot(z, Vec{0, 0, 1}) < 0 ? -1 : 1;
        side.v = dot(roll.about.origin - from(axes.Location()), z);
      }
      sides.push_back(side);
    }

    BRep_Builder make;
    std::vector<TopoDS_Vertex> vertices(flat.corners.size());
    for (std::size_t i = 0; i < vertices.size(); ++i)
      make.MakeVertex(vertices[i], pnt(roll.place(flat.corners[i])), kNear);
    std::vector<TopoDS_Edge> edges(std::size_t(flat.edges()));
    std::vector<bool> isReversed(edges.size());
    for (std::size_t e = 0; e < edges.size(); ++e) {
      int a = flat.halves[2 * e].from, b = flat.halves[2 * e + 1].from;
      const auto corner = [&](int i) { return flat.corners[std::size_t(i)]; };
      const auto isRound = [&](std::size_t half) { return !sides[std::size_t(flat.halves[half].face)].round.IsNull(); };
      // An edge of a round face that is not level is taken to run parallel to the axis, and so
      // becomes a straight line.
      const bool isArc = (isRound(2 * e) || isRound(2 * e + 1)) && std::abs(corner(a).z - corner(b).z) < kNear;
      double start = 0, end = 0;
      if (isArc) {
        // An edge's range must rise, so an arc is made to run towards growing x, along which the
        // angle grows. isReversed remembers the exchange, because the halves still refer to the
        // old direction when the wires are made.
        if (corner(a).x > corner(b).x) std::swap(a, b), isReversed[e] = true;
        start = roll.angle(corner(a)), end = roll.angle(corner(b));
        const Frame level{roll.about.origin + Vec{0, 0, corner(a).z}, roll.about.x, roll.about.y};
        make.MakeEdge(edges[e], new Geom_Circle(ax2(level), roll.radiusAt(corner(a))), Precision::Confusion());
      } else {
        const Vec p = roll.place(corner(a)), q = roll.place(corner(b));
        end = distance(p, q);
        make.MakeEdge(edges[e], new Geom_Line(pnt(p), dir(q - p)), Precision::Confusion());
      }
      make.Add(edges[e], vertices[std::size_t(a)].Oriented(TopAbs_FORWARD));
      make.Add(edges[e], vertices[std::size_t(b)].Oriented(TopAbs_REVERSED));
      make.Range(edges[e], start, end);
      for (const std::size_t half : {2 * e, 2 * e + 1}) {
        if (!isRound(half)) continue;
        const Side& side = sides[std::size_t(flat.halves[half].face)];
        const Vec p = corner(a), way = corner(b) - p;
        const double u = side.u + side.sense * roll.angle(p), v = side.v + side.up * p.z;
        const gp_Dir2d along = isArc ? gp_Dir2d(side.sense, 0) : gp_Dir2d(0, way.z * side.up < 0 ? -1 : 1);
        // The curve in the surface's parameters must reach each point at the same parameter as the
        // one in space. An arc begins at start, not at 0, so its line is set back: with sense 1,
        // start = 1 and u = 5 it begins at 4 and is at 5 when the parameter is 1.
        make.UpdateEdge(edges[e], new Geom2d_Line(gp_Pnt2d(isArc ? u - side.sense * start : u, v), along), side.surface,
                        TopLoc_Location(), Precision::Confusion());
      }
    }

    TopoDS_Shell shell;
    make.MakeShell(shell);
    Names names;
    for (int f = 0; f < flat.faces(); ++f) {
      const Side& side = sides[std::size_t(f)];
      TopoDS_Face face;
      make.MakeFace(face, side.surface, Precision::Confusion());
      for (const int first : flat.loops(f)) {
        TopoDS_Wire wire;
        make.MakeWire(wire);
        for (const int h : flat.loop(first)) {
          // An odd half runs against its edge, and an exchanged edge turns that round again. The
          // wire is laid on the unturned surface; on a turned side each edge is flipped in
          // advance, because Reverse below flips the whole face.
          const bool back = ((h & 1) != 0) != isReversed[std::size_t(h / 2)];
          make.Add(wire, edges[std::size_t(h / 2)].Oriented(back != side.turned ? TopAbs_REVERSED : TopAbs_FORWARD));
        }
        wire.Closed(true);
        make.Add(face, wire);
      }
      if (side.round.IsNull())  // the kernel finds its way without these, but takes ten times as long to measure
        for (const int first : flat.loops(f))
          for (const int h : flat.loop(first)) BRepLib::BuildPCurveForEdgeOnPlane(edges[std::size_t(h / 2)], face);
      if (side.turned) face.Reverse();
      make.Add(shell, face);
      give(names, face, flat.origin(f));
    }
    shell.Closed(true);
    // All faces go into one shell, so the flat solid must be a single connected lump.
    TopoDS_Solid solid;
    make.MakeSolid(solid);
    make.Add(solid, shell);
    return wrap(solid, names);
  });
}

// --- free forms

static TopoDS_Shape thruSections(std::span<const Wire> wires, bool isSolid, Names& names, const CurveLoop& first,
                                 Origin cap) {
  // Between two wires the sides are ruled; through more of them they are smooth. Sides are named
  // by the edges of the first wire, so each of the others needs the same number of edges in the
  // same order.
  BRepOffsetAPI_ThruSections op(isSolid, wires.size() == 2);
  op.CheckCompatibility(false);
  for (const Wire& w : wires) op.AddWire(w.wire);
  op.Build();
  if (!op.IsDone()) throw GeometryError("There is no form through these profiles.");
  for (std::size_t i = 0; i < wires[0].edges.size(); ++i)
    give(names, op.GeneratedFace(wires[0].edges[i]), withRole(first.origins[i], Role::side));
  // An open form has no end faces to name, so cap is ignored then.
  if (isSolid) {
    give(names, op.FirstShape(), cap);
    give(names, op.LastShape(), withRole(cap, Role::end));
  }
  return op.Shape();
}
static std::vector<Wire> wiresOf(std::span<const CurveLoop> loops) {
  std::vector<Wire> wires;
  for (const CurveLoop& l : loops) wires.push_back(wireOf(l));
  return wires;
}

SolidPtr through(std::span<const CurveLoop> profiles, Origin cap) {
  return guarded([&] {
    Names names;
    const TopoDS_Shape shape = thruSections(wiresOf(profiles), true, names, profiles[0], cap);
    return wrap(shape, names);
  });
}

// A surface as a solid of no thickness: each face gets a back, which has the same edges. Backs come after all fronts,
// so that edges between two faces are shared by their fronts, and by their backs.
static SolidPtr backed(const TopoDS_Shape& surface, const Names& fronts, Role back) {
  BRep_Builder make;
  TopoDS_Shell shell;
  make.MakeShell(shell);
  Names names;
  std::vector<TopoDS_Face> backs;
  for (TopExp_Explorer f(surface, TopAbs_FACE); f.More(); f.Next()) {
    const TopoDS_Face& front = TopoDS::Face(f.Current());
    // The empty copy has the same surface but is a shape of its own, which lets the names of front
    // and back differ. Sharing the wires is what closes the shell without any thickness.
    TopoDS_Face behind = TopoDS::Face(front.EmptyCopied());
    for (TopExp_Explorer w(front, TopAbs_WIRE); w.More(); w.Next()) make.Add(behind, w.Current());
    behind.Reverse();
    make.Add(shell, front);
    // Find throws if a front has no name, so fronts must cover each face of the surface.
    for (const Origin& o : fronts.Find(front)) give(names, front, o), give(names, behind, withRole(o, back));
    backs.push_back(behind);
  }
  for (const TopoDS_Face& f : backs) make.Add(shell, f);
  shell.Closed(true);
  TopoDS_Solid sheet;
  make.MakeSolid(sheet);
  make.Add(sheet, shell);
  return wrap(sheet, names);
}
// Makes a hollow body without a boolean operation. The first solid is the outer one and the others
// are cores; their sides are turned to face the hole, and their end faces become openings in the
// caps of the first. The end faces of the cores must therefore lie in the same planes as those of
// the first.
SolidPtr bored(std::span<const SolidPtr> bodies) {
  return guarded([&] {
    BRep_Builder make;
    TopoDS_Shell shell;
    make.MakeShell(shell);
    Names names;
    std::map<Role, TopoDS_Face> caps;
    for (const SolidPtr& body : bodies) {
      Names own;
      const TopoDS_Shape shape = unwrap(*body, own);
      const bool isCore = body != bodies[0];
      for (TopExp_Explorer f(shape, TopAbs_FACE); f.More(); f.Next()) {
        const std::vector<Origin>& origins = own.Find(f.Current());
        const auto name = [&](const TopoDS_Shape& face) {
          for (const Origin& o : origins) give(names, face, o);
        };
        const Role role = origins[0].role;
        if (role != Role::start && role != Role::end) {
          const TopoDS_Shape side = isCore ? f.Current().Reversed() : f.Current();
          make.Add(shell, side);
          name(side);
          continue;
        }
        // The first body makes the caps, so it must come first and have both: at throws for a core
        // whose cap is missing. The copy starts without wires, takes the outer ones, and then
        // those of each core reversed, which makes them holes. The names of the cores' own caps
        // are not carried on.
        if (!isCore) name(caps[role] = TopoDS::Face(f.Current().EmptyCopied()));
        for (TopExp_Explorer w(f.Current(), TopAbs_WIRE); w.More(); w.Next())
          make.Add(caps.at(role), isCore ? w.Current().Reversed() : w.Current());
      }
    }
    for (const auto& [role, cap] : caps) make.Add(shell, cap);
    shell.Closed(true);
    TopoDS_Solid solid;
    make.MakeSolid(solid);
    make.Add(solid, shell);
    return wrap(solid, names);
  });
}
SolidPtr surface(std::span<const CurveLoop> rows) {
  return guarded([&] {
    Names names;
    const TopoDS_Shape shape = thruSections(wiresOf(rows), false, names, rows[0], {});
    return backed(shape, names, Role::back);
  });
}
// In two halves beyond half a turn, so that no face closes on itself.
SolidPtr turnedRow(const CurveLoop& row, Vec at, Vec axis, double angle) {
  return guarded([&] {
    // The tolerance keeps an exact half turn in one piece. For 270 degrees there are two parts of
    // 135 each, and the second starts from the row already turned by 135.
    const int parts = angle > kPi + kParallel ? 2 : 1;
    BRepBuilderAPI_Sewing sewing(kNear);
    Names apart, names;
    for (int part = 0; part < parts; ++part) {
      const Wire w = wireOf(row.transformed(Trf::turn(at, axis, angle / parts * part)));
      BRepPrimAPI_MakeRevol op(w.wire, gp_Ax1(pnt(at), dir(axis)), angle / parts);
      for (std::size_t i = 0; i < w.edges.size(); ++i) {
        Origin o = withRole(row.origins[i], Role::side);
        o.part += 2 * part;
        for (const TopoDS_Shape& f : op.Generated(w.edges[i]))
          if (f.ShapeType() == TopAbs_FACE) give(apart, f, o), sewing.Add(f);
      }
    }
    // The halves are made apart and each has its own edges where they meet; sewing makes these
    // one. Sewing may replace faces, so the names are moved from apart to the faces that Modified
    // returns.
    sewing.Perform();
    for (Names::Iterator i(apart); i.More(); i.Next())
      for (const Origin& o : i.Value()) give(names, sewing.Modified(i.Key()), o);
    return backed(sewing.SewedShape(), names, Role::back);
  });
}
SolidPtr sheet(const Profile& p) {
  return guarded([&] {
    Names names;
    const FaceOf f = faceOf(p);
    // The front, which looks along the profile plane's normal, is named as the end cap, and its
    // back gets the same origin with the start role.
    give(names, f.face, f.end);
    return backed(f.face, names, Role::start);
  });
}

SolidPtr combine(const Solid& solid, std::span<const SolidPtr> tools, Combine how) {
  return guarded([&] {
    // The names of the solid and of all tools go into one map, so that after the operation each
    // face can be traced to whichever body it came from.
    Names before, after;
    TopTools_ListOfShape arguments, others;
    arguments.Append(unwrap(solid, before));
    for (const SolidPtr& t : tools) others.Append(unwrap(*t, before));
    BRepAlgoAPI_BooleanOperation op;
    op.SetArguments(arguments);
    op.SetTools(others);
    op.SetOperation(how == Combine::unite ? BOPAlgo_FUSE : how == Combine::subtract ? BOPAlgo_CUT : BOPAlgo_COMMON);
    op.SetNonDestructive(true);  // the solids that came in never change
    op.Build();
    if (op.HasErrors()) throw GeometryError("The solids cannot be combined.");
    // An empty result, as from subtracting a larger solid, is no error: the caller gets a null
    // pointer and must check for it.
    if (!TopExp_Explorer(op.Shape(), TopAbs_FACE).More()) return SolidPtr();
    pass(before, op, after);
    if (how != Combine::unite) return wrap(op.Shape(), after);
    // Plane faces that now lie side by side become one; curved ones stay as they are, closed faces would come back.
    ShapeUpgrade_UnifySameDomain unify(op.Shape(), true, true, false);
    TopTools_IndexedDataMapOfShapeListOfShape around;
    TopExp::MapShapesAndAncestors(op.Shape(), TopAbs_EDGE, TopAbs_FACE, around);
    // Keeping the edges around a curved face stops the kernel from merging across them. Edges
    // between plane faces are free to vanish.
    for (int i = 1; i <= around.Extent(); ++i)
      for (const TopoDS_Shape& f : around(i))
        if (BRepAdaptor_Surface(TopoDS::Face(f)).GetType() != GeomAbs_Plane) unify.KeepShape(around.FindKey(i));
    unify.Build();
    Names unified;
    // Gives the kernel's history the two functions that pass expects. It holds only a reference,
    // so unify must outlive it.
    struct {
      const Handle(BRepTools_History) & h;
      bool IsDeleted(const TopoDS_Shape& s) { return h->IsRemoved(s); }
      const TopTools_ListOfShape& Modified(const TopoDS_Shape& s) { return h->Modified(s); }
    } history{unify.History()};
    // Where two blocks were joined and their tops became one face, that face receives both names
    // here. The constructor then makes the smaller one its origin and lists the other as merged.
    pass(after, history, unified);
    return wrap(unify.Shape(), unified);
  });
}

}  // namespace Vantrel::Engine::geo::kernel
