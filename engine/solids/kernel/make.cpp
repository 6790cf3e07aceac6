// Solids from profiles: extruded, revolved, swept, blended.
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>

#include "engine/solids/kernel/kernel.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo::kernel {

// Works for makers that are finished on construction and remember what each edge of the profile
// became. Names must be read from the same edges that went into op, which is why the profile comes
// along.
template<class Maker> static SolidPtr swept(Maker& op, const FaceOf& profile, int part) {
  Names names;
  const auto named = [&](const TopoDS_Shape& face, Origin o) {
    // With part 1, origins of part 0 and 1 become 2 and 3, so two solids made of one profile keep
    // different names.
    o.part += 2 * part;  // odd: second halves
    give(names, face, o);
  };
  for (const auto& [edge, origin] : profile.sources)
    for (const TopoDS_Shape& f : op.Generated(edge))
      if (f.ShapeType() == TopAbs_FACE) named(f, origin);
  named(op.FirstShape(), profile.start);
  named(op.LastShape(), profile.end);
  return wrap(op.Shape(), names);
}

SolidPtr extrude(const Profile& p, Vec by) {
  return guarded([&] {
    const FaceOf f = faceOf(p);
    BRepPrimAPI_MakePrism op(f.face, vec(by));
    return swept(op, f, 0);
  });
}

SolidPtr revolve(const Profile& p, Vec at, Vec axis, double angle, int part) {
  return guarded([&] {
    // A copy, because its curves are replaced before the face is built. The origins stay as they
    // are.
    Profile own = p;
    for (CurveLoop& loop : own.loops)
      for (Curve& c : loop.curves) c = inFirstTurn(c);
    const FaceOf f = faceOf(own);
    BRepPrimAPI_MakeRevol op(f.face, gp_Ax1(pnt(at), dir(axis)), angle);
    return swept(op, f, part);
  });
}

SolidPtr sweep(const CurveLoop& path, const Profile& p) {
  return guarded([&] {
    BRepOffsetAPI_MakePipeShell op(wireOf(path).wire);
    // At a corner of the path the neighbouring legs are extended until they meet, so it stays
    // sharp.
    op.SetTransitionMode(BRepBuilderAPI_RightCorner);
    const Wire w = wireOf(p.loops[0]);
    op.Add(w.wire);
    op.Build();
    // MakeSolid closes the ends, so it has to follow a successful Build and come before the end
    // faces are asked for.
    if (!op.IsDone() || !op.MakeSolid()) throw GeometryError("The profile cannot be swept along the path.");
    Names names;
    for (std::size_t i = 0; i < w.edges.size(); ++i) {
      Origin o = p.loops[0].origins[i];
      o.role = Role::side;
      // One edge leaves a face along each leg of the path. From part 0 they become 0, 2, 4 and so
      // on, in the kernel's order.
      for (const TopoDS_Shape& f : op.Generated(w.edges[i])) give(names, f, o), o.part += 2;
    }
    give(names, op.FirstShape(), p.cap(Role::start));
    give(names, op.LastShape(), p.cap(Role::end));
    return wrap(op.Shape(), names);
  });
}

// Straight lines join the two loops, edge i to edge i. Nothing evens out their edges here, so both
// need the same number, in matching order.
SolidPtr blend(const CurveLoop& first, const CurveLoop& second, Origin cap) {
  return guarded([&] {
    const Wire a = wireOf(first), b = wireOf(second);
    BRepOffsetAPI_ThruSections op(true, true);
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
    // `cap` is our own copy and serves twice, so its role changes only after the first end has
    // been named.
    cap.role = Role::end;
    give(names, op.LastShape(), cap);
    return wrap(op.Shape(), names);
  });
}

// Its sides are told by the curve of the first profile that lies on them.
SolidPtr loft(std::span<const CurveLoop> ways, std::span<const CurveLoop> profiles, Origin cap) {
  return guarded([&] {
    CurveLoop spine;
    std::vector<std::size_t> starts;  // the number of each way's first curve
    for (const CurveLoop& w : ways) {
      // Ways of three and two curves start at 0 and 3 in the joined spine.
      starts.push_back(spine.curves.size());
      spine.curves.insert(spine.curves.end(), w.curves.begin(), w.curves.end());
    }
    const Wire way = wireOf(spine);
    BRepOffsetAPI_MakePipeShell op(way.wire);
    std::vector<Wire> wires;
    for (std::size_t i = 0; i < profiles.size(); ++i) {
      wires.push_back(wireOf(profiles[i]));
      const bool last = i + 1 == profiles.size();
      // Profile i stands where way i begins, and the last one where the whole path ends. That
      // takes one profile more than there are ways.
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
      // The ends have their names already and must not be taken for sides.
      if (names.IsBound(f.Current())) continue;
      std::size_t nearest = 0;
      double least = 1e300;
      for (std::size_t i = 0; i < parts.size(); ++i) {
        const Curve& c = profiles[0].curves[i];
        // The middle of a curve is measured, not an end, because an end also touches the side next
        // to it.
        const TopoDS_Vertex middle = BRepBuilderAPI_MakeVertex(pnt(c.at((c.start() + c.end()) / 2).point));
        const double d = BRepExtrema_DistShapeShape(middle, f.Current()).Value();
        if (d < least) least = d, nearest = i;
      }
      Origin o = profiles[0].origins[nearest];
      o.role = Role::side;
      // Several faces may be nearest to one curve, such as those further along the path. Counting
      // them gives parts 0, 2, 4, so no two share a name.
      o.part += 2 * parts[nearest]++;
      give(names, f.Current(), o);
    }
    return wrap(op.Shape(), names);
  });
}

}  // namespace Vantrel::Engine::geo::kernel
