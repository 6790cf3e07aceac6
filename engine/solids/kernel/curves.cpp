// Curves as the kernel's, and back; wires and faces made of them.
#include <algorithm>
#include <BRep_Builder.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomConvert.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include "engine/solids/kernel/kernel.h"

namespace Vantrel::Engine::geo::kernel {

// The kernel's ellipse wants its longer radius first. The frame is turned by a quarter and the
// parameter goes back by as much, so each point keeps its place: with radii 2 and 5, the point at
// 1.571 lies 5 along the old y, which is the new x at 0. Circles pass unchanged.
Curve longFirst(const Curve& c) {
  const auto* e = std::get_if<Ellipse>(&c.shape());
  if (!e || e->rx >= e->ry) return c;
  const Curve turned = Curve::ellipse({e->frame.origin, e->frame.y, -e->frame.x}, e->ry, e->rx, c.start() - kPi / 2,
                                      c.end() - kPi / 2);
  return c.isBound() ? turned : turned.unbound();
}

// Moves the start of an arc into the first turn, and the end with it: 7 to 8 becomes 0.717 to
// 1.717, and a start of -1 becomes 5.283. Thanks to kParallel, a start a hair below a full turn
// counts as the next turn and lands near 0.
Curve inFirstTurn(const Curve& curve) {
  const Curve c = longFirst(curve);
  if (!c.isBound() || !std::holds_alternative<Ellipse>(c.shape())) return c;
  const double turns = std::floor(c.start() / (2 * kPi) + kParallel) * 2 * kPi;
  return turns == 0 ? c : c.bound(c.start() - turns, c.end() - turns);
}

// Lines and ellipses come back whole, without their ends, so callers must set the range
// themselves. An ellipse must have been through longFirst before, as in hits and wireOf.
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
  // Whole turns are laid out from the one holding the start to the one holding the end. With
  // breaks from 0 to 4 in four pieces, a part from 3 to 5 gives first = 0, last = 2 and eight
  // pieces. An open spline has turn 0 and gets its own pieces once.
  const int first = int(std::floor(turnsTo(c.start()) + kParallel)),
            last = std::max(first + 1, int(std::ceil(turnsTo(c.end()) - kParallel))), pieces = own * (last - first);
  // Neighbouring pieces share a pole: two cubic pieces need 7, with multiplicities 4, 3, 4, whose
  // sum 11 is poles plus degree plus one, as a B-spline demands.
  TColgp_Array1OfPnt poles(1, pieces * d + 1);
  TColStd_Array1OfReal weights(1, pieces * d + 1), knots(1, pieces + 1);
  TColStd_Array1OfInteger mults(1, pieces + 1);
  for (int i = 0; i <= pieces; ++i) {
    // The last knot is taken from the final break, since i % own would wrap round to the first
    // one.
    knots(i + 1) = i < pieces ? s->breaks[i % own] + (first + i / own) * turn : s->breaks[own] + (last - 1) * turn;
    mults(i + 1) = i == 0 || i == pieces ? d + 1 : d;
    // From the second piece on, pole 0 is skipped, being the last of the piece before; at i ==
    // pieces only the knot is left to set.
    for (int k = i ? 1 : 0; i < pieces && k <= d; ++k) {
      const Weighted& w = s->points[i % own * (d + 1) + k];
      poles(i * d + k + 1) = pnt(w.p);
      weights(i * d + k + 1) = w.w;
    }
  }
  Handle(Geom_BSplineCurve) b = new Geom_BSplineCurve(poles, weights, knots, mults, d);
  // Lowers each inner knot's multiplicity as long as the curve stays within 1e-9, but never below
  // 1, so the breaks themselves remain.
  for (int k = b->NbKnots() - 1; k > 1; --k)
    for (int m = b->Multiplicity(k) - 1; m >= 1 && b->RemoveKnot(k, m, 1e-9); --m) {}
  return b;
}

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
  // Curves of other kinds are cut to the range first, then converted.
  if (b.IsNull()) b = GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(g, first, last));
  if (b->IsPeriodic()) {
    // Works on a copy, since the handle may belong to a shape that others still use.
    b = Handle(Geom_BSplineCurve)::DownCast(b->Copy());
    b->SetNotPeriodic();
  }
  std::vector<double> knots;
  // The kernel keeps each knot once with its multiplicity; nurbs gets them repeated, so 4, 3, 4
  // gives eleven entries.
  for (int i = 1; i <= b->NbKnots(); ++i) knots.insert(knots.end(), std::size_t(b->Multiplicity(i)), b->Knot(i));
  std::vector<Weighted> control;
  for (int i = 1; i <= b->NbPoles(); ++i) control.push_back({b->Weight(i), from(b->Pole(i))});
  return Curve::nurbs(b->Degree(), std::move(knots), std::move(control)).bound(first, last);
}

Wire wireOf(const CurveLoop& loop) {
  BRep_Builder make;
  Wire w;
  make.MakeWire(w.wire);
  const std::size_t n = loop.curves.size();
  const bool open = loop.isOpen();
  // Neighbouring edges share a vertex, which is what joins them. Three curves have three corners
  // when closed, and the last edge ends at corner 0; open, they have four.
  std::vector<TopoDS_Vertex> corners(open ? n + 1 : n);
  for (std::size_t i = 0; i < corners.size(); ++i)
    make.MakeVertex(corners[i], pnt(i < n ? loop.curves[i].from() : loop.curves.back().to()), kNear);
  for (std::size_t i = 0; i < n; ++i) {
    const Curve c = longFirst(loop.curves[i]);
    TopoDS_Edge e;
    make.MakeEdge(e, toKernel(c), Precision::Confusion());
    make.Add(e, corners[i].Oriented(TopAbs_FORWARD));
    make.Add(e, corners[(i + 1) % corners.size()].Oriented(TopAbs_REVERSED));
    // The edge holds the whole line or ellipse, so this range is what limits it to its part.
    make.Range(e, c.start(), c.end());
    make.Add(w.wire, e);
    w.edges.push_back(e);
  }
  w.wire.Closed(!open);
  return w;
}

FaceOf faceOf(const Profile& p) {
  BRep_Builder make;
  FaceOf out;
  make.MakeFace(out.face, new Geom_Plane(gp_Ax3(ax2(p.plane))), Precision::Confusion());
  out.start = p.cap(Role::start), out.end = p.cap(Role::end);
  for (const CurveLoop& loop : p.loops) {
    const Wire w = wireOf(loop);
    make.Add(out.face, w.wire);
    // Edges come in the order of the loop's curves, so the same index finds the origin; each is
    // copied before it gets its role.
    for (std::size_t i = 0; i < w.edges.size(); ++i) {
      Origin o = loop.origins[i];
      o.role = Role::side;
      out.sources.push_back({w.edges[i], o});
    }
  }
  return out;
}

}  // namespace Vantrel::Engine::geo::kernel
