// How parallel lines are spread: the grid lines of curtain walls, and those on divided surfaces.
#pragma once
#include <optional>
#include <vector>
#include "runtime/enumerations/DividedSurfaces.h"

namespace Vantrel::Engine {

using Tarsil::DB::SpacingRuleJustification, Tarsil::DB::SpacingRuleLayout;

struct Spacing {
  SpacingRuleLayout layout = SpacingRuleLayout::FixedNumber;
  double distance = 5;  // from line to line; the greatest or smallest one allowed
  int number = 10;      // of the parts into which they divide what lies between the borders
  SpacingRuleJustification justification = SpacingRuleJustification::Center;  // where fixed distances are measured from
  double offset = 0;                                                          // by which all of them are moved

  bool hasDistance() const { return layout != SpacingRuleLayout::None && layout != SpacingRuleLayout::FixedNumber; }
  bool isPossible() const;
  double getParts(double length) const;  // into which that is divided; a fixed distance divides nothing

  // A line keeps its number as long as the place keeps its meaning: it counts from where the lines are laid out.
  struct Line {
    int number;
    double at;
  };
  // From the last one before the lower border to the first one behind the upper one, borders included. None: they would
  // make more parts than that, which nobody can have meant.
  std::optional<std::vector<Line>> lay(double low, double high, int mostParts) const;
};

}  // namespace Vantrel::Engine
