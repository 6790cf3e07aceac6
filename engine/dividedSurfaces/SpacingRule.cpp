/*
 * Narrows what the base accepts, limits included: a belt of 0 or 1 passes, 10001 divisions do not.
 */
#include "engine/dividedSurfaces/SpacingRule.h"
#include <cmath>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

bool SpacingRule::isPossible() const {
  return Spacing::isPossible() && distance <= geo::kFarthest && number <= kMostDivisions &&
         std::abs(rotation) <= 1000 && belt >= 0 && belt <= 1;
}

}  // namespace Vantrel::Engine
