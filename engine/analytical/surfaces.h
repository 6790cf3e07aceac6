// Walls and slabs as surfaces: their outlines, where the bone says that they lie.
#pragma once
#include "engine/analytical/Bone.h"

namespace Vantrel::Engine {

std::vector<geo::CurveLoop> outlineOf(const Element& e, const Bone& bone);
std::vector<geo::CurveLoop> holesIn(const Element& e, const Bone& bone);  // that were cut into a slab after that

struct Surface {
  std::vector<geo::CurveLoop> drawn, holes;
  std::vector<geo::CurveLoop> getOutline() const;  // of what is left
  // The same, curve by curve. What was drawn keeps its numbers, whatever was cut out of it: loads know a side by these.
  std::vector<geo::Curve> getSides() const;
};
double areaWithin(std::span<const geo::CurveLoop> loops);  // holes are none of it
// Whether a point lies within, seen from above.
bool covers(std::span<const geo::CurveLoop> loops, geo::Vec at);

}  // namespace Vantrel::Engine
