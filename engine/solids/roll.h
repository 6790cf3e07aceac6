// A flat solid, rolled up about an upright axis: a curved wall with its openings.
#pragma once
#include "engine/solids/solid.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine::geo {

// In the flat solid x runs along the wall, y to its left, z up. Where y is 0, lengths stay as they are.
struct Roll {
  Frame about;    // the axis; its x leads to where x is 0, its y along from there
  double radius;  // below 0: the axis lies on the right
  double angle(Vec flat) const { return flat.x / std::abs(radius); }
  double radiusAt(Vec flat) const { return std::abs(radius - flat.y); }
  Vec place(Vec flat) const {
    const double a = angle(flat);
    return about.origin + Vec{0, 0, flat.z} + (about.x * std::cos(a) + about.y * std::sin(a)) * radiusAt(flat);
  }
};

namespace kernel {
// Faces that another solid has, too, lie on the same surfaces; all others are plane. Level edges of round faces become
// arcs.
SolidPtr rolled(const Solid& flat, const Roll& roll, const Solid& whole, FunctionRef<Frame(const Origin&)> planeOf);
}  // namespace kernel

}  // namespace Vantrel::Engine::geo
