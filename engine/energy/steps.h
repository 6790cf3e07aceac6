// Floors and ceilings of a space that go up or down in parts, and the steps that close it between them.
#pragma once
#include <map>
#include "engine/energy/facets.h"

namespace Vantrel::Engine {

struct MovedPart {
  geo::Region plan;  // seen from above
  geo::Frame plane;  // in which it lies from now on
  geo::Origin slab;  // what the step beside it is built of
};
using Moves = std::map<std::size_t, std::vector<MovedPart>>;  // by the numbers of the faces
// Sides of the space grow and shrink with them; what is no side is a step.
void moveParts(std::vector<SpaceFace>& faces, const Moves& moves);
geo::Region planOf(const SpaceFace& face);  // seen from above

}  // namespace Vantrel::Engine
