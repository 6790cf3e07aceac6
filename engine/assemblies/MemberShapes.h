// What the comparison of assemblies looks at.
#pragma once
#include <compare>
#include "engine/elements/Element.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

class AssemblyInstance;

// What two members have in common that may stand for each other, wherever they stand.
struct MemberKind {
  ElementId category{}, type{};
  std::vector<std::pair<ElementId, ParameterValue>> parameters{};
  std::array<std::int64_t, 5> shape{};  // volume, area, faces, edges and corners
};

class MemberShapes {
public:
  explicit MemberShapes(const AssemblyInstance& assembly);
  // Where something of a member lies: a corner, the middle of an edge, or what its body alone does not tell.
  struct Point {
    geo::Vec at;
    int mark = 0;  // of what: a material, or one of these
    static constexpr int kOuterSide = -2, kSwing = -3;
  };
  struct Member {
    ElementId id;
    MemberKind kind;
    std::vector<Point> points;
  };
  std::vector<Member> members;  // those of one kind side by side; assemblies that are alike have the same order
  // Whether one is the other, moved and turned about the vertical. Their members are of the same kinds.
  bool standsLike(const MemberShapes& other) const;
  std::size_t hash() const;  // the same for assemblies that are alike, nearly always; see Likeness
};

}  // namespace Vantrel::Engine
