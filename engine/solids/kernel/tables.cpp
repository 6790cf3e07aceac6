// The tables of the kernel's solids: corners, edges, and the loops around faces.
#include <algorithm>
#include <BRep_Tool.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "engine/solids/kernel/kernel.h"

namespace Vantrel::Engine::geo::kernel {
namespace {

// Fills the tables of a KernelSolid from a shape. The constructor numbers faces, edges and
// vertices by indexed maps, and rings walks the wires of each face in those numbers. Every step
// along a ring becomes a Use that knows the next one, and link gets them once all faces are done.
// sides is sized from halves, so it has to come after link.
struct FaceUse {
  int edge, from;
  bool up;
};

// The edges around a face, outer wire first, seen from outside.
template<class Index>
std::vector<std::vector<FaceUse>> rings(const TopoDS_Face& face, const Index& edges, const Index& corners) {
  std::vector<std::vector<FaceUse>> out;
  // The walk is on the forward face, and the turning of the face is applied by hand below, so that
  // it counts once.
  const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  const TopoDS_Wire outer = BRepTools::OuterWire(forward);
  const bool turned = face.Orientation() == TopAbs_REVERSED;
  for (TopExp_Explorer w(forward, TopAbs_WIRE); w.More(); w.Next()) {
    std::vector<FaceUse> ring;
    for (BRepTools_WireExplorer e(TopoDS::Wire(w.Current()), forward); e.More(); e.Next()) {
      // The pole of a sphere is an edge without length in space. It borders nothing, and a ring of
      // such edges alone is dropped.
      if (BRep_Tool::Degenerated(e.Current())) continue;
      const bool up = (e.Current().Orientation() == TopAbs_FORWARD) != turned;
      const TopoDS_Vertex v = up ? TopExp::FirstVertex(e.Current()) : TopExp::LastVertex(e.Current());
      ring.push_back({edges.FindIndex(e.Current()) - 1, corners.FindIndex(v) - 1, up});
    }
    // On a turned face each edge runs the other way, so their order must turn too, or the end of
    // one would not meet the start of the next.
    if (turned) std::reverse(ring.begin(), ring.end());
    if (ring.empty()) continue;
    out.push_back(std::move(ring));
    if (w.Current().IsSame(outer)) std::swap(out.front(), out.back());
  }
  return out;
}

}  // namespace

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
    if (list.empty()) throw GeometryError("A face without an origin.");
    // Sorted, so that the main origin doesn't hang on the order in which names were given.
    std::sort(list.begin(), list.end());
    origins.push_back(list[0]);
    for (std::size_t k = 1; k < list.size(); ++k) merged.push_back({i - 1, list[k]});
    for (const auto& ring : rings(face, edgeMap, cornerMap)) {
      const int begin = int(uses.size()), end = begin + int(ring.size());
      for (const FaceUse& u : ring) {
        const int at = int(uses.size());
        // The last use of a ring leads back to its first: uses 4, 5 and 6 go on to 5, 6 and 4.
        uses.push_back({u.edge, u.from, i - 1, at + 1 == end ? begin : at + 1, u.up});
      }
      loopHalves.push_back(begin);
    }
    // The count of loops so far is where those of the next face begin.
    firstLoop.push_back(int(loopHalves.size()));
  }
  const std::vector<int> half = link(uses);
  sides.resize(halves.size() / 2);
  // Both uses of an edge write the same entry. It is kept forward, so its direction is the edge's
  // own and not that of a face.
  for (std::size_t i = 0; i < uses.size(); ++i)
    sides[half[i] / 2] = TopoDS::Edge(edgeMap(int(uses[i].edge) + 1).Oriented(TopAbs_FORWARD));
}

}  // namespace Vantrel::Engine::geo::kernel
