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
namespace {

// What a face of the flat solid lies on when it is rolled up.
struct RolledFace {
  Handle(Geom_Surface) surface;
  Handle(Geom_CylindricalSurface) round{};  // null: it is plane
  bool turned = false;
  // Of a round one: its parameters where x and z are 0, and which way they grow.
  double u = 0, v = 0, sense = 1, up = 1;
};

RolledFace sideLike(const KernelSolid& like, int face, const Roll& roll) {
  RolledFace side{BRep_Tool::Surface(like.part(face))};
  side.turned = like.turned(face);
  side.round = Handle(Geom_CylindricalSurface)::DownCast(side.surface);
  if (side.round.IsNull()) {
    if (Handle(Geom_Plane)::DownCast(side.surface).IsNull()) throw GeometryError("A face is neither plane nor round.");
    return side;
  }
  const gp_Ax3 axes = side.round->Position();
  const Vec x = from(axes.XDirection()), y = from(axes.YDirection()), z = from(axes.Direction());
  side.u = std::atan2(dot(roll.about.x, y), dot(roll.about.x, x));
  side.sense = dot(cross(x, y), roll.about.z()) < 0 ? -1 : 1;
  side.up = dot(z, Vec{0, 0, 1}) < 0 ? -1 : 1;
  side.v = dot(roll.about.origin - from(axes.Location()), z);
  return side;
}

// Builds the rolled solid: an edge for each of the flat one, then a face for each.
class Rolling {
  const Solid& flat_;
  const Roll& roll_;
  const std::vector<RolledFace> sides_;  // of each face
  BRep_Builder make_;
  std::vector<TopoDS_Vertex> vertices_;
  std::vector<TopoDS_Edge> edges_;
  std::vector<bool> isReversed_;  // edges that run against their first half

  const RolledFace& sideOf(std::size_t half) const { return sides_[std::size_t(flat_.halves[half].face)]; }
  Vec corner(int i) const { return flat_.corners[std::size_t(i)]; }

  // One that borders on a round face and stays level becomes an arc.
  void addEdge(std::size_t e) {
    const std::array halves{2 * e, 2 * e + 1};
    int a = flat_.halves[halves[0]].from, b = flat_.halves[halves[1]].from;
    const bool isRound = !sideOf(halves[0]).round.IsNull() || !sideOf(halves[1]).round.IsNull();
    const bool isArc = isRound && std::abs(corner(a).z - corner(b).z) < kNear;
    TopoDS_Edge& edge = edges_[e];
    double start = 0, end = 0;
    if (isArc) {
      if (corner(a).x > corner(b).x) std::swap(a, b), isReversed_[e] = true;
      start = roll_.angle(corner(a)), end = roll_.angle(corner(b));
      const Frame level{roll_.about.origin + Vec{0, 0, corner(a).z}, roll_.about.x, roll_.about.y};
      make_.MakeEdge(edge, new Geom_Circle(ax2(level), roll_.radiusAt(corner(a))), Precision::Confusion());
    } else {
      const Vec p = roll_.place(corner(a)), q = roll_.place(corner(b));
      end = distance(p, q);
      make_.MakeEdge(edge, new Geom_Line(pnt(p), dir(q - p)), Precision::Confusion());
    }
    make_.Add(edge, vertices_[std::size_t(a)].Oriented(TopAbs_FORWARD));
    make_.Add(edge, vertices_[std::size_t(b)].Oriented(TopAbs_REVERSED));
    make_.Range(edge, start, end);
    for (const std::size_t half : halves)
      if (const RolledFace& side = sideOf(half); !side.round.IsNull()) drawOn(side, edge, corner(a), corner(b), isArc);
  }

  // The edge as a line between the parameters of a round face. They follow from those of one corner, so that they go on
  // beyond any turn.
  void drawOn(const RolledFace& side, const TopoDS_Edge& edge, Vec a, Vec b, bool isArc) const {
    const double u = side.u + side.sense * roll_.angle(a), v = side.v + side.up * a.z;
    const gp_Dir2d along = isArc ? gp_Dir2d(side.sense, 0) : gp_Dir2d(0, (b.z - a.z) * side.up < 0 ? -1 : 1);
    const gp_Pnt2d zero(isArc ? u - side.sense * roll_.angle(a) : u, v);  // where the edge's own parameter is 0
    make_.UpdateEdge(edge, new Geom2d_Line(zero, along), side.surface, TopLoc_Location(), Precision::Confusion());
  }

  TopoDS_Face faceOf(int f) const {
    const RolledFace& side = sides_[std::size_t(f)];
    TopoDS_Face face;
    make_.MakeFace(face, side.surface, Precision::Confusion());
    for (const int first : flat_.loops(f)) {
      TopoDS_Wire wire;
      make_.MakeWire(wire);
      for (const int h : flat_.loop(first)) {
        const bool back = ((h & 1) != 0) != isReversed_[std::size_t(h / 2)];
        make_.Add(wire, edges_[std::size_t(h / 2)].Oriented(back != side.turned ? TopAbs_REVERSED : TopAbs_FORWARD));
      }
      wire.Closed(true);
      make_.Add(face, wire);
    }
    if (side.round.IsNull())  // the kernel finds its way without these, but takes ten times as long to measure
      for (const int first : flat_.loops(f))
        for (const int h : flat_.loop(first)) BRepLib::BuildPCurveForEdgeOnPlane(edges_[std::size_t(h / 2)], face);
    if (side.turned) face.Reverse();
    return face;
  }

public:
  Rolling(const Solid& flat, const Roll& roll, std::vector<RolledFace> sides)
      : flat_(flat),
        roll_(roll),
        sides_(std::move(sides)),
        vertices_(flat.corners.size()),
        edges_(std::size_t(flat.edges())),
        isReversed_(edges_.size()) {
    for (std::size_t i = 0; i < vertices_.size(); ++i)
      make_.MakeVertex(vertices_[i], pnt(roll.place(flat.corners[i])), kNear);
    for (std::size_t e = 0; e < edges_.size(); ++e) addEdge(e);
  }
  SolidPtr solid() const {
    TopoDS_Shell shell;
    make_.MakeShell(shell);
    Names names;
    for (int f = 0; f < flat_.faces(); ++f) {
      const TopoDS_Face face = faceOf(f);
      make_.Add(shell, face);
      give(names, face, flat_.origin(f));
    }
    shell.Closed(true);
    TopoDS_Solid solid;
    make_.MakeSolid(solid);
    make_.Add(solid, shell);
    return wrap(solid, names);
  }
};

}  // namespace

SolidPtr rolled(const Solid& flat, const Roll& roll, const Solid& whole, FunctionRef<Frame(const Origin&)> planeOf) {
  return guarded([&] {
    const auto* like = dynamic_cast<const KernelSolid*>(&whole);
    if (!like) throw GeometryError("There is no round solid to follow.");
    std::vector<RolledFace> sides;
    for (int f = 0; f < flat.faces(); ++f) {
      const auto known = std::find(like->origins.begin(), like->origins.end(), flat.origin(f));
      if (known != like->origins.end()) sides.push_back(sideLike(*like, int(known - like->origins.begin()), roll));
      else sides.push_back({new Geom_Plane(gp_Ax3(ax2(planeOf(flat.origin(f)))))});
    }
    return Rolling(flat, roll, std::move(sides)).solid();
  });
}

}  // namespace Vantrel::Engine::geo::kernel
