// How the lines of a divided surface are spread in one direction.
#pragma once
#include <tuple>
#include "engine/spacing/Spacing.h"

namespace Vantrel::Engine {

class DividedSurface;

struct SpacingRule : Spacing {
  static constexpr int kMostDivisions = 10000;  // in one direction: a slip of the pen must not fill the memory
  double rotation = 0;
  double belt = 0.5;  // where lengths are measured: a share, from 0 to 1, of the surface's other direction
  static constexpr auto members() {
    return std::tuple(&SpacingRule::layout, &SpacingRule::distance, &SpacingRule::number, &SpacingRule::justification,
                      &SpacingRule::rotation, &SpacingRule::offset, &SpacingRule::belt);
  }
  static const SpacingRule* find(const DividedSurface& surface, int direction);  // 0: along u, 1: along v
  bool isPossible() const;
};

}  // namespace Vantrel::Engine
