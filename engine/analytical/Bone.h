// What an element is for the analysis, seen alone: a line, an upright or a lying surface, or a point.
#pragma once
#include <array>
#include "engine/geometry/curve.h"
#include "engine/geometry/Interval.h"
#include "engine/geometry/loop.h"

namespace Vantrel::Engine {

class Element;
class FamilyInstance;
class Floor;
class Sketch;
class VWall;

enum class BoneKind : std::uint8_t { Beam, Brace, Column, Wall, Floor, FoundationSlab, StripFooting, Footing };
constexpr bool isFraming(BoneKind kind) { return kind <= BoneKind::Column; }  // a line that others bear
constexpr bool isSurface(BoneKind kind) {
  return kind == BoneKind::Wall || kind == BoneKind::Floor || kind == BoneKind::FoundationSlab;
}

std::optional<BoneKind> boneKindOf(const Element& e);  // as which it could bear; none: it never does
bool bearsNow(const Element& e);                       // a wall, say, may be made to carry nothing

// Where a member's section lies beside its line, along two axes that are square to it: of a beam across and up, of a
// column those of its type.
struct MemberSection {
  std::array<geo::Vec, 2> axes;
  std::array<geo::Interval, 2> spans{geo::Interval{0, 0}, {0, 0}};
};

struct Bone {
  BoneKind kind{};
  // Of members, from end to end, of columns upwards; of a wall and a strip, its middle at its foot or upper side. Of a
  // slab or a footing, a line of no length at its middle.
  geo::Curve line{};
  double top = 0;        // how high a wall reaches
  double thickness = 0;  // of a wall or slab
  bool isVoid = false;   // what was said of its ends would leave no length: they stay where they are
  bool operator==(const Bone&) const = default;
  geo::Vec end(int number) const { return number ? line.to() : line.from(); }
};

std::optional<Bone> boneOf(const Element& e);
MemberSection sectionOf(const FamilyInstance& member);
geo::Curve lineOfWall(const VWall& wall, double aside);      // at its foot, so far to the left of its axis
std::vector<geo::CurveLoop> outlineOf(const Element& slab);  // of a floor or foundation slab, on its upper side
std::vector<geo::CurveLoop> laidOn(const Floor& slab, const Sketch& sketch);  // what was drawn in plan, on that side

// The curve from one point to another that is bent as this one.
geo::Curve stretched(const geo::Curve& curve, geo::Vec from, geo::Vec to);

}  // namespace Vantrel::Engine
