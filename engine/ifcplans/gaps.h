// What joints have cut out of the outline of a wall: x along its axis, y up.
#pragma once
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

constexpr double kNarrow = 0.006;  // 2 mm: gaps and steps below that are slips of the program that wrote the file

// The gaps that others fill: between two pieces of the wall, and between a piece and the end of its axis.
std::vector<geo::Region> gapsIn(const std::vector<geo::Region>& own, const std::vector<geo::Region>& others,
                                double length);
// Where a joint has cut the body off before the axis ends, it goes on as it comes: a gable under its slope.
std::vector<geo::Region> beyond(const std::vector<geo::Region>& own, double length);
void tidy(geo::Ring& ring, double length);  // without the slips of files

}  // namespace Vantrel::Engine
