// The area that solids are drawn out, turned and swept from.
#pragma once
#include "engine/geometry/loop.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine::geo {

// Loops checked and put in order: in one plane, the outer loop first and counterclockwise, then its holes, clockwise.
// Curves that brought no origin are numbered through.
struct Profile {
  Frame plane;
  std::vector<CurveLoop> loops;
  Profile(std::span<const CurveLoop> loops, Vec up);  // the plane's normal points to the side of `up`
  bool isStraight() const;
  Region region() const;  // in its plane; labels number the curves in order. Arcs enter as chords
  Origin cap(Role role, int part = 0) const { return {loops[0].origins[0].source, 0, part, role}; }
};

inline Origin withRole(Origin o, Role role) {
  o.role = role;
  return o;
}
inline Frame backOf(const Frame& f) { return {f.origin, f.x, -f.y}; }

}  // namespace Vantrel::Engine::geo
