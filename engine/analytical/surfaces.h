// Walls and slabs as surfaces: their outlines, where the bone says that they lie.
#pragma once
#include "engine/analytical/Bone.h"

namespace Vantrel::Engine {

std::vector<geo::CurveLoop> outlineOf(const Element& e, const Bone& bone);
void addHoles(const Element& e, std::vector<geo::CurveLoop>& loops);  // that were cut into a slab after it was drawn
double areaWithin(std::span<const geo::CurveLoop> loops);             // holes are none of it
// Whether a point lies within, seen from above.
bool covers(std::span<const geo::CurveLoop> loops, geo::Vec at);

}  // namespace Vantrel::Engine
