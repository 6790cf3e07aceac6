// What the type of a curtain wall says of the lines that run one way. Each grid adds where they are measured from.
#pragma once
#include <tuple>
#include "engine/spacing/Spacing.h"
#include "runtime/enumerations/Curtains.h"

namespace Vantrel::Engine {

using Tarsil::DB::CurtainGridAlignType;

struct LineLayout {
  static constexpr int kMostLines = 1000;  // in one direction: a slip of the pen must not fill the memory
  SpacingRuleLayout spacing = SpacingRuleLayout::None;
  double distance = 5;  // from line to line; the greatest or smallest one allowed
  int number = 4;       // of lines
  static constexpr auto members() {
    return std::tuple(&LineLayout::spacing, &LineLayout::distance, &LineLayout::number);
  }
  bool isPossible() const;
  // Those between the borders, ascending. Numbers count from where the lines are laid out, below zero on the other side
  // of a centre. Refuses more lines than a grid can have.
  std::vector<Spacing::Line> lay(double low, double high, CurtainGridAlignType from, double offset) const;
};

}  // namespace Vantrel::Engine
