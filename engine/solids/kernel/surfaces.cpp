// Which kind of surface a face of the kernel lies on.
#include <BRep_Tool.hxx>
#include <BRepTools.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Precision.hxx>

#include "engine/solids/kernel/kernel.h"

namespace Vantrel::Engine::geo::kernel {

// Tells which kind of Surface a face of the kernel lies on, by trying one down-cast after another
// on its Geom_Surface. A trimmed surface is first replaced by its basis, which the casts would
// otherwise miss. Planes, cylinders and cones keep their measures, spheres and tori are told as
// Revolved, and what is straight in one direction as Ruled. Other splines become Hermite if not
// rational, and what is left is Freeform.
Surface KernelSolid::surface(int face) const {
  return guarded([&]() -> Surface { return classify(face); });
}

Surface KernelSolid::classify(int face) const {
  Handle(Geom_Surface) s = BRep_Tool::Surface(part(face));
  if (const auto t = Handle(Geom_RectangularTrimmedSurface)::DownCast(s)) s = t->BasisSurface();
  if (const auto p = Handle(Geom_Plane)::DownCast(s)) {
    Frame f = from(p->Position());
    // With y turned round, x cross y turns round as well: x (1, 0, 0) and y (0, 1, 0) face up,
    // with y (0, -1, 0) they face down.
    if (turned(face)) f.y = -f.y;
    return Plane{f};
  }
  if (const auto c = Handle(Geom_CylindricalSurface)::DownCast(s)) return Cylinder{from(c->Position()), c->Radius()};
  if (const auto c = Handle(Geom_ConicalSurface)::DownCast(s))
    return Cone{from(c->Position()), c->RefRadius(), c->SemiAngle()};
  const auto revolved = [&](const gp_Ax3& at, const Handle(Geom_Curve) & g) {
    double a = g->FirstParameter(), b = g->LastParameter();
    // A line as basis curve has no ends, so a stretch of it from 0 to 1 stands for it.
    if (Precision::IsInfinite(a) || Precision::IsInfinite(b)) a = 0, b = 1;
    return Revolved{from(at), fromKernel(g, a, b)};
  };
  if (const auto r = Handle(Geom_SurfaceOfRevolution)::DownCast(s))
    return revolved(gp_Ax3(r->Location(), r->Direction()), r->BasisCurve());
  if (const auto r = Handle(Geom_SphericalSurface)::DownCast(s)) return revolved(r->Position(), r->UIso(0));
  if (const auto r = Handle(Geom_ToroidalSurface)::DownCast(s)) return revolved(r->Position(), r->UIso(0));
  double u0, u1, v0, v1;
  // The bounds are those of the face. An extrusion itself has no end in v, so its two rims must be
  // taken where the face stops.
  BRepTools::UVBounds(part(face), u0, u1, v0, v1);
  if (const auto e = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(s))
    return Ruled{{fromKernel(e->VIso(v0), u0, u1), fromKernel(e->VIso(v1), u0, u1)},
                 {from(e->Value(u0, v0)), from(e->Value(u0, v1))}};
  const auto b = Handle(Geom_BSplineSurface)::DownCast(s);
  if (b.IsNull()) return Freeform{};
  // Degree 1 with two poles means a single straight step between two rims.
  const bool acrossV = b->VDegree() == 1 && b->NbVPoles() == 2, acrossU = b->UDegree() == 1 && b->NbUPoles() == 2;
  if (acrossV || acrossU) {
    Ruled r{{}, {from(b->Value(u0, v0)), from(b->Value(acrossV ? u0 : u1, acrossV ? v1 : v0))}};
    for (const int end : {0, 1}) {
      const Curve c = acrossV ? fromKernel(b->VIso(end ? v1 : v0), u0, u1) : fromKernel(b->UIso(end ? u1 : u0), v0, v1);
      // A rim shrunk to a point, as at the tip, keeps no curve; the point set above stands for it.
      if (c.length() > kNear) r.curves[end] = c;
    }
    return r;
  }
  if (!b->IsURational() && !b->IsVRational()) {  // its points and tangents at the knots define it, as far as users see
    Hermite h;
    // Knots count from 1, and each value comes once, however often it is repeated in the spline.
    for (int i = 1; i <= b->NbUKnots(); ++i) h.params[0].push_back(b->UKnot(i));
    for (int i = 1; i <= b->NbVKnots(); ++i) h.params[1].push_back(b->VKnot(i));
    return h;
  }
  return Freeform{};
}

}  // namespace Vantrel::Engine::geo::kernel
