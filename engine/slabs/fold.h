// Slabs whose points are lifted one by one, as shapes of their own, without a document.
#pragma once
#include "engine/geometry/Triangulation.h"
#include "engine/solids/sew.h"

namespace Vantrel::Engine::geo {

struct FoldPoint {
  int tag = 0;  // lasts; names the faces around it
  Vec2 at;
  double offset = 0;  // how far it is lifted
};

// A side of the plan, in pieces from point to point.
struct Border {
  int from, to, side;
};
std::vector<Border> borderOf(std::span<const Region> plan, std::span<const FoldPoint> points);

// Where several triangles would do, as between the corners of a square, the tags of the points decide: so they are the
// same wherever the slab stands, and in a mirror.
struct FoldMesh {
  std::vector<int> order;  // of each of its points, the number among those that were given
  Triangulation triangulation;
};
FoldMesh meshOf(std::span<const FoldPoint> points, std::vector<std::array<int, 2>> lines);

// A slab that is folded along the lines between its points: between them its faces are plane. Labels of the plan's
// sides are indexes into `sides`. Points stand at all corners of the plan, others within or on its border; `creases`
// are pairs of points. The faces are {0, start} and {0, end} while the slab is plane, then those of a piece are named
// by three of its points. Its underside is folded alike, or stays level.
enum class Underside { Folded, Level };
SolidPtr folded(std::span<const Region> plan, std::span<const Origin> sides, std::span<const FoldPoint> points,
                std::span<const std::array<int, 2>> creases, double top, double thickness,
                Underside underside = Underside::Folded);

}  // namespace Vantrel::Engine::geo
