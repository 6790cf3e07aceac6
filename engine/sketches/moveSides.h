// Sides of an outline that go elsewhere with what they were drawn along, as a beam or an edge.
#pragma once
#include <map>
#include "engine/sketches/Sketch.h"

namespace Vantrel::Engine {

// The lines on which they lie then, by their tags. Corners stand where neighbours meet, so the others grow or shrink.
// False: no outline would be left, and all stay.
bool moveSides(const Sketch& sketch, const std::map<int, geo::Curve>& lines);

}  // namespace Vantrel::Engine
