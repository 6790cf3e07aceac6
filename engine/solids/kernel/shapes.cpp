// Solids as the kernel's shapes, and back. Their faces keep their names.
#include <algorithm>
#include <BRep_Builder.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "engine/solids/kernel/kernel.h"

namespace Vantrel::Engine::geo::kernel {

// Turns a Solid into a TopoDS shape and back, with the Names map carrying the origins of faces
// across. wrap lets KernelSolid read its tables from a shape, then goes over to planarSolid where
// all faces are plane and all edges straight. unwrap returns the shape a KernelSolid holds or
// builds one, and names its faces in the same pass. transformed uses both: names from unwrap, the
// moved shape into wrap. Each face needs an origin by the time wrap runs, as KernelSolid throws
// without one. A face may gather several origins, but none twice.
void give(Names& names, const TopoDS_Shape& face, const Origin& o) {
  if (!names.IsBound(face)) names.Bind(face, {});
  std::vector<Origin>& list = names.ChangeFind(face);
  if (std::find(list.begin(), list.end(), o) == list.end()) list.push_back(o);
}

SolidPtr wrap(const TopoDS_Shape& shape, const Names& names) {
  if (shape.IsNull()) throw GeometryError("The solid kernel gave no shape.");
  auto solid = std::make_shared<KernelSolid>(shape, names);
  if (solid->faces() == 0) throw GeometryError("Nothing is left of the solid.");
  TopTools_IndexedMapOfShape shells, solids;
  TopExp::MapShapes(shape, TopAbs_SHELL, shells);
  TopExp::MapShapes(shape, TopAbs_SOLID, solids);
  // A solid with one cavity has two shells, so 2 against 1 ends here. So does an open sheet, with
  // 1 shell and no solid.
  if (shells.Extent() != solids.Extent()) return solid;  // cavities stay with the kernel
  std::vector<Frame> frames;
  for (int f = 0; f < solid->faces(); ++f) {
    const Surface s = solid->surface(f);
    if (!std::holds_alternative<Plane>(s)) return solid;
    frames.push_back(std::get<Plane>(s).frame);
  }
  // Plane faces may still be bounded by arcs, as the lid of a cylinder is, so the edges are looked
  // at too.
  for (int e = 0; e < solid->edges(); ++e)
    if (solid->curve(e).kind() != Curve::Kind::line) return solid;
  return planarSolid(*solid, std::move(frames));
}

TopoDS_Shape unwrap(const Solid& solid, Names& names) {
  const auto name = [&](int face, const TopoDS_Shape& part) {
    give(names, part, solid.origin(face));
    // A face made of several holds its first origin in the table and the others in merged; without
    // this loop the others would be lost on the next wrap.
    for (const auto& [f, o] : solid.merged)
      if (f == face) give(names, part, o);
  };
  if (const auto* k = dynamic_cast<const KernelSolid*>(&solid)) {
    for (int f = 0; f < k->faces(); ++f) name(f, k->part(f));
    return k->shape;
  }
  BRep_Builder make;
  std::vector<TopoDS_Vertex> vertices(solid.corners.size());
  for (std::size_t i = 0; i < vertices.size(); ++i)
    make.MakeVertex(vertices[i], pnt(solid.corners[i]), Precision::Confusion());
  // Halves 2e and 2e + 1 are the two sides of edge e. Both faces beside it must use the one
  // TopoDS_Edge, or the shell would not hang together.
  std::vector<TopoDS_Edge> edges(std::size_t(solid.edges()));
  for (std::size_t e = 0; e < edges.size(); ++e) {
    const int a = solid.halves[2 * e].from, b = solid.halves[2 * e + 1].from;
    const Vec p = solid.corners[a], q = solid.corners[b];
    // The direction has unit length, so the line's parameter is the distance from p: from (0, 0,
    // 0) to (3, 4, 0) the range is 0 to 5.
    make.MakeEdge(edges[e], new Geom_Line(pnt(p), dir(q - p)), Precision::Confusion());
    make.Add(edges[e], vertices[a].Oriented(TopAbs_FORWARD));
    make.Add(edges[e], vertices[b].Oriented(TopAbs_REVERSED));
    make.Range(edges[e], 0, distance(p, q));
  }
  std::vector<TopoDS_Face> faces;
  for (int f = 0; f < solid.faces(); ++f) {
    TopoDS_Face face;
    make.MakeFace(face, new Geom_Plane(gp_Ax3(ax2(std::get<Plane>(solid.surface(f)).frame))), Precision::Confusion());
    for (const int first : solid.loops(f)) {
      TopoDS_Wire wire;
      make.MakeWire(wire);
      // An odd half runs against its edge: half 7 is edge 3, reversed.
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
    if (lump[seed] >= 0) continue;
    TopoDS_Shell shell;
    make.MakeShell(shell);
    std::vector<int> todo{int(seed)};
    // Marked when queued and not when taken, so that a face reached over several edges enters the
    // shell once.
    lump[seed] = lumps;
    while (!todo.empty()) {
      const int f = todo.back();
      todo.pop_back();
      make.Add(shell, faces[f]);
      for (const int first : solid.loops(f))
        for (const int h : solid.loop(first)) {
          // The other half of the same edge belongs to the face across it. Two cubes apart have 12
          // faces: seed 0 reaches the first 6, and a later seed starts the second shell.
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
  if (lumps == 1) return last;
  return all;
}

SolidPtr KernelSolid::transformed(const Trf& t) const {
  return guarded([&] {
    gp_Trsf g;
    // SetValues takes the matrix row by row, while x, y and z of t are its columns.
    g.SetValues(t.x.x, t.y.x, t.z.x, t.origin.x, t.x.y, t.y.y, t.z.y, t.origin.y, t.x.z, t.y.z, t.z.z, t.origin.z);
    BRepBuilderAPI_Transform op(shape, g);
    Names before, after;
    unwrap(*this, before);
    for (Names::Iterator i(before); i.More(); i.Next())
      for (const Origin& o : i.Value()) give(after, op.ModifiedShape(i.Key()), o);
    const SolidPtr moved = wrap(op.Shape(), after);
    // wrap may have given a planar solid, which has no such record to hand on.
    if (const auto* there = dynamic_cast<const KernelSolid*>(moved.get())) {
      Measured& m = *there->measured;
      // The record points to the first solid measured, not to the one before, so moves don't form
      // a chain: after A and then B, since is B * A from the first.
      if (measured->first) m.first = measured->first, m.firstShape = measured->firstShape;
      else m.first = measured, m.firstShape = shape;
      m.since = t * measured->since;
    }
    return moved;
  });
}

}  // namespace Vantrel::Engine::geo::kernel
