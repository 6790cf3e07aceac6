// A solid between levels: how large each floor in it is, and what lies above that.
#pragma once
#include <span>
#include <vector>
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

struct Slice {
  double area = 0, perimeter = 0;  // of the floor
  double surface = 0, volume = 0;  // of the solid from there up to the next height
};
// For ascending heights, in one pass over the solid's triangles. A floor lies just above its height: so there is one
// under a solid that stands on a level, and none on its top.
std::vector<Slice> slices(const Solid& solid, std::span<const double> heights);

}  // namespace Vantrel::Engine::geo
