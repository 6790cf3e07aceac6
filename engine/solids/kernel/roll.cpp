// Flat solids, rolled up about an axis: curved walls with their openings.
#include <algorithm>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepLib.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include "engine/solids/kernel/kernel.h"
#include "engine/solids/roll.h"

namespace Vantrel::Engine::geo::kernel {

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
      const bool isArc = (isRound(2 * e) || isRound(2 * e + 1)) && std::abs(corner(a).z - corner(b).z) < kNear;
      double start = 0, end = 0;
      if (isArc) {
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
    TopoDS_Solid solid;
    make.MakeSolid(solid);
    make.Add(solid, shell);
    return wrap(solid, names);
  });
}

}  // namespace Vantrel::Engine::geo::kernel
