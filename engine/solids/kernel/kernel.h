// What the files of this folder share. No others include the solid kernel's headers.
#pragma once
#include <Geom_Curve.hxx>
#include <gp_Ax2.hxx>
#include <gp_Ax3.hxx>
#include <mutex>
#include <NCollection_DataMap.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_ShapeMapHasher.hxx>

#include "engine/solids/profile.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo::kernel {

inline gp_Pnt pnt(Vec v) { return {v.x, v.y, v.z}; }
inline gp_Vec vec(Vec v) { return {v.x, v.y, v.z}; }
inline gp_Dir dir(Vec v) { return {v.x, v.y, v.z}; }
inline Vec from(const gp_XYZ& p) { return {p.X(), p.Y(), p.Z()}; }
inline Vec from(const gp_Pnt& p) { return from(p.XYZ()); }
inline Vec from(const gp_Vec& v) { return from(v.XYZ()); }
inline Vec from(const gp_Dir& d) { return from(d.XYZ()); }
inline gp_Ax2 ax2(const Frame& f) { return {pnt(f.origin), dir(f.z()), dir(f.x)}; }
inline Frame from(const gp_Ax3& a) { return {from(a.Location()), from(a.XDirection()), from(a.YDirection())}; }

// Every call into the kernel runs in here, so that its exceptions leave as ours.
template<class F> auto guarded(const F& body) {
  try {
    return body();
  } catch (const Standard_Failure& e) {
    throw GeometryError(std::string("the solid kernel failed: ") + e.GetMessageString());
  }
}

// ---- names: what history says about faces

using Names = NCollection_DataMap<TopoDS_Shape, std::vector<Origin>, TopTools_ShapeMapHasher>;
void give(Names&, const TopoDS_Shape& face, const Origin&);  // a further name, unless the face has it

// ---- curves and what is made of them

// The kernel wants an ellipse's longer radius first: the same curve, its parameter a quarter turn behind.
Curve longFirst(const Curve&);
// And what goes round begins in its first turn. A round that is revolved from elsewhere, the kernel cuts wrongly.
Curve inFirstTurn(const Curve&);
Handle(Geom_Curve) toKernel(const Curve&);
Curve fromKernel(const Handle(Geom_Curve) &, double first, double last);

struct Wire {
  TopoDS_Wire wire;
  std::vector<TopoDS_Edge> edges;
};
Wire wireOf(const CurveLoop&);

struct FaceOf {
  TopoDS_Face face;
  std::vector<std::pair<TopoDS_Edge, Origin>> sources;
  Origin start, end;
};
FaceOf faceOf(const Profile&);

// ---- solids

// Our form of a shape: planar where all faces are plane and all edges straight, else the kernel's.
SolidPtr wrap(const TopoDS_Shape&, const Names&);
// A solid as the kernel wants it, with the names of its faces.
TopoDS_Shape unwrap(const Solid&, Names&);

class KernelSolid final : public Solid {
public:
  KernelSolid(const TopoDS_Shape& shape, const Names&);
  TopoDS_Shape shape;
  std::vector<TopoDS_Face> parts;  // of each face
  std::vector<TopoDS_Edge> sides;  // of each edge

  // What takes milliseconds is worked out once. Copies have the same shape, and share it; any thread may ask.
  struct Measured {
    std::mutex lock;
    std::optional<Mass> mass;
    std::optional<Outline> outline;
    bool isMeshed = false;  // its shape has the triangles that everybody sees
    struct {
      double sag = 0;
      std::vector<Mesh> faces{};
    } other;  // triangles for whoever has asked last for closer ones
    // Of a solid that was placed elsewhere: whose mass it has, and the way from there.
    std::shared_ptr<Measured> first;
    TopoDS_Shape firstShape;
    Trf since;
    template<class T, class F> T kept(std::optional<T> Measured::*place, const F& measure) {
      const std::lock_guard guard(lock);
      std::optional<T>& known = this->*place;
      if (!known) known = guarded(measure);
      return *known;
    }
  };
  std::shared_ptr<Measured> measured = std::make_shared<Measured>();

  const TopoDS_Face& part(int face) const { return parts[face]; }
  bool turned(int face) const { return part(face).Orientation() == TopAbs_REVERSED; }
  // Our planes have their normal outside; the kernel turns the face instead. Only v differs, by this factor.
  double sense(int face) const { return turned(face) && std::holds_alternative<Plane>(surface(face)) ? -1 : 1; }
  Vec2 native(int face, Vec2 uv) const { return {uv.u, uv.v * sense(face)}; }

  // The kernel's parameters of a surface point, on that turn of a closed surface where the face lies.
  Vec2 onFace(int face, double u, double v) const;
  Surface classify(int face) const;

  Surface surface(int face) const override;
  Curve curve(int edge) const override;
  SurfacePoint at(int face, Vec2 uv) const override;
  std::optional<Vec2> project(int face, Vec point) const override;
  Place where(int face, Vec2 uv) const override;
  std::vector<Hit> hits(int face, const Curve&) const override;
  std::array<Vec2, 2> envelope(int face) const override;
  std::optional<double> period(int face, int parameter) const override;
  Vec twist(int face, Vec2 uv) const override;
  double area(int face) const override;
  Mass mass() const override;
  Outline outline() const override;
  Mesh mesh(int face, double sag) const override;
  SolidPtr transformed(const Trf&) const override;
  std::shared_ptr<Solid> copy() const override { return std::make_shared<KernelSolid>(*this); }
};

}  // namespace Vantrel::Engine::geo::kernel
