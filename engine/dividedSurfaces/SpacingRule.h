// How the lines of a divided surface are spread in one direction.
#pragma once
#include <tuple>
#include <vector>
#include "runtime/enumerations/DividedSurfaces.h"

namespace Vantrel::Engine {

using Tarsil::DB::SpacingRuleJustification, Tarsil::DB::SpacingRuleLayout;

class DividedSurface;

struct SpacingRule {
  SpacingRuleLayout layout = SpacingRuleLayout::FixedNumber;
  double distance = 5;  // from line to line; the greatest or smallest one allowed
  int number = 10;      // of the parts into which they divide the surface
  SpacingRuleJustification justification = SpacingRuleJustification::Center;  // where fixed distances are measured from
  double rotation = 0, offset = 0;
  double belt = 0.5;  // where lengths are measured: a share, from 0 to 1, of the surface's other direction
  static constexpr auto members() {
    return std::tuple(&SpacingRule::layout, &SpacingRule::distance, &SpacingRule::number, &SpacingRule::justification,
                      &SpacingRule::rotation, &SpacingRule::offset, &SpacingRule::belt);
  }
  static const SpacingRule* find(const DividedSurface& surface, int direction);  // 0: along u, 1: along v
  bool isPossible() const;
  bool hasDistance() const { return layout != SpacingRuleLayout::None && layout != SpacingRuleLayout::FixedNumber; }

  // A line keeps its number as long as the place keeps its meaning: it counts from where the lines are laid out.
  struct Line {
    int number;
    double at;
  };
  // From the last one before the surface to the first one behind it, borders included. Refuses what nobody can have
  // meant.
  std::vector<Line> lay(double low, double high) const;
};

}  // namespace Vantrel::Engine
