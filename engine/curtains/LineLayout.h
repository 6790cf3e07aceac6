// How the lines of a curtain grid are spread over its face.
#pragma once
#include <cmath>
#include <tuple>
#include <vector>
#include "engine/geometry/vec.h"
#include "runtime/enumerations/Curtains.h"

namespace Vantrel::Engine {

using Tarsil::DB::CurtainGridAlignType;

ENUM(LineSpacing, None, FixedDistance, FixedNumber, MaximumSpacing, MinimumSpacing = 5)

struct LineLayout {
  static constexpr int kMostLines = 1000;  // in one direction: a slip of the pen must not fill the memory
  LineSpacing spacing = LineSpacing::None;
  double distance = 5;  // from line to line; the greatest or smallest one allowed
  int number = 4;       // of lines
  static constexpr auto members() {
    return std::tuple(&LineLayout::spacing, &LineLayout::distance, &LineLayout::number);
  }
  bool isPossible() const { return distance >= geo::kShortCurve && std::isfinite(distance) && number >= 0; }

  // A line keeps its number as long as the place keeps its meaning: it counts from where the lines are laid out, below
  // zero on the other side of a centre.
  struct Mark {
    int number;
    double at;
  };
  // Ascending. Refuses more lines than a grid can have.
  std::vector<Mark> marks(double length, CurtainGridAlignType from, double offset) const;
};

}  // namespace Vantrel::Engine
