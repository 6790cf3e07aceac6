// The lines of a hatch, each cut off where its area ends.
#pragma once
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

// Phase: how far into its dashes a line begins.
using DrawHatchLine = FunctionRef<void(geo::Vec2 from, geo::Vec2 to, double phase)>;
// Takes time by the lines and corners that there are, however many pieces the area has.
void eachHatchLine(const Drawing& drawing, const Drawing::Item& area, const FillGrid& grid, double size,
                   DrawHatchLine draw);

// The drawn parts of such a line. Dots have no length.
void eachDash(const Arr<double>& dashes, double size, geo::Vec2 from, geo::Vec2 to, double phase,
              FunctionRef<void(geo::Vec2 from, geo::Vec2 to)> draw);

}  // namespace Vantrel::Engine
