// Free forms through profiles, and sheets: surfaces as solids of no thickness.
#include <BRep_Builder.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <map>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "engine/solids/kernel/kernel.h"
#include "engine/solids/loft.h"

namespace Vantrel::Engine::geo::kernel {

// Names come from the first section alone: the face grown from edge i of the first wire takes the
// origin of curve i. So `first` must be the loop that wires[0] was made from. `cap` is used just
// where isSolid asks for end faces.
static TopoDS_Shape thruSections(std::span<const Wire> wires, bool isSolid, Names& names, const CurveLoop& first,
                                 Origin cap) {
  // Two sections are joined by straight lines, three or more by a smooth surface.
  BRepOffsetAPI_ThruSections op(isSolid, wires.size() == 2);
  // With this check on, the kernel may rework the wires to fit each other. With it off, sections
  // must already agree in their number of edges and in where they begin.
  op.CheckCompatibility(false);
  for (const Wire& w : wires) op.AddWire(w.wire);
  op.Build();
  if (!op.IsDone()) throw GeometryError("There is no form through these profiles.");
  for (std::size_t i = 0; i < wires[0].edges.size(); ++i)
    give(names, op.GeneratedFace(wires[0].edges[i]), withRole(first.origins[i], Role::side));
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

// The first body gives the outside, the others are bored through it. Cores lose their end faces,
// whose outlines become holes in the first body's caps. So the outer body must come first, and
// cores must end in its planes.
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
          // A core's side faces out of the core, which is where the bored solid has its material,
          // so it is turned round.
          const TopoDS_Shape side = isCore ? f.Current().Reversed() : f.Current();
          make.Add(shell, side);
          name(side);
          continue;
        }
        // The copy has the surface but no wires yet. It can be named already, since names go by
        // the identity of the face, which later wires leave as it is.
        if (!isCore) name(caps[role] = TopoDS::Face(f.Current().EmptyCopied()));
        for (TopExp_Explorer w(f.Current(), TopAbs_WIRE); w.More(); w.Next())
          make.Add(caps.at(role), isCore ? w.Current().Reversed() : w.Current());
      }
    }
    // Caps go in last: once a shape is part of another, the kernel refuses to add anything more to
    // it.
    for (const auto& [role, cap] : caps) make.Add(shell, cap);
    shell.Closed(true);
    TopoDS_Solid solid;
    make.MakeSolid(solid);
    make.Add(solid, shell);
    return wrap(solid, names);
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
    TopoDS_Face behind = TopoDS::Face(front.EmptyCopied());
    for (TopExp_Explorer w(front, TopAbs_WIRE); w.More(); w.Next()) make.Add(behind, w.Current());
    // Turned only after its wires are in. Adding stores a wire relative to the face's orientation,
    // so on a face turned earlier they would run the wrong way round.
    behind.Reverse();
    make.Add(shell, front);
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
    // An angle of 1.5 pi gives two parts of 0.75 pi, the second from a row that is first turned by
    // 0.75 pi. Half a turn stays in one part.
    const int parts = angle > kPi + kParallel ? 2 : 1;
    BRepBuilderAPI_Sewing sewing(kNear);
    Names apart, names;
    for (int part = 0; part < parts; ++part) {
      const Wire w = wireOf(row.transformed(Trf::turn(at, axis, angle / parts * part)));
      BRepPrimAPI_MakeRevol op(w.wire, gp_Ax1(pnt(at), dir(axis)), angle / parts);
      for (std::size_t i = 0; i < w.edges.size(); ++i) {
        Origin o = withRole(row.origins[i], Role::side);
        // Keeps the halves apart: a side with part 0 is 0 in the first and 2 in the second.
        o.part += 2 * part;
        for (const TopoDS_Shape& f : op.Generated(w.edges[i]))
          if (f.ShapeType() == TopAbs_FACE) give(apart, f, o), sewing.Add(f);
      }
    }
    // Sewing makes the halves share the edges where they meet, and may replace faces for that.
    // Names are therefore collected under the old faces and moved to what became of them.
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
    // The front is the end cap. Its back gets the same name with the role of the start, so both
    // sides are told apart as on an extruded solid.
    give(names, f.face, f.end);
    return backed(f.face, names, Role::start);
  });
}

}  // namespace Vantrel::Engine::geo::kernel
