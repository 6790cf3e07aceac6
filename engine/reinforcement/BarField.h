// Where bars that run side by side have room in an area with holes: as long as they can be, and nowhere nearer to a
// side than its cover. A bar is cut off square: seen from above, its end is a stroke as long as the bar is thick.
#pragma once
#include <functional>
#include <span>
#include <vector>
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

class BarField {
public:
  // Cover: of a side, by its label.
  BarField(std::span<const geo::Region> area, geo::Vec2 along, const std::function<double(int label)>& cover);

  struct Lines {  // to the left of the origin, as seen along the bars
    double first = 0, step = 0;
    int count = 1;
  };
  struct Bar {
    int line;
    double from, to;  // along the line
  };
  std::vector<Bar> lay(const Lines& lines, double diameter) const;  // by lines, each from its start
  // The first and the last line on which a bar may lie; nothing is left where they are the other way round.
  std::array<double, 2> getReach(double diameter) const;
  geo::Vec2 at(double along, double line) const { return along_ * along + geo::Vec2{-along_.v, along_.u} * line; }

private:
  struct Side {
    geo::Vec2 a, b;  // along the bars, and to the left of them
    double cover;
    double beside = 0;  // a bar that passes a: the cover of the side there that runs more along the bars
  };
  geo::Vec2 along_;
  std::vector<Side> sides_;
};

}  // namespace Vantrel::Engine
