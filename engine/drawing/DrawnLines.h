// Which lines a drawing has. Of what is cut and of what lies below, many run along each other: on paper nobody sees it,
// but who goes on drawing in a file would find them twice.
#pragma once
#include "engine/geometry/Interval.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

class DrawnLines {
  struct Line {  // in feet of the model
    geo::Vec2 from, to;
    Tarsil::DB::ElementId category;
  };
  const double scale_;
  std::vector<Line> lines_;
  geo::SpaceGrid grid_;               // of squares on paper; upwards, the direction of lines
  std::vector<geo::Interval> taken_;  // 0 to 1 along a line
  template<class F> void eachStep(const Line& line, F f) const;
  void findTaken(const Line& line);
  void note(const Line& line);
public:
  explicit DrawnLines(double scale) : scale_(scale) {}
  // Draws what no other line of that category covers yet.
  void draw(Drawing& out, const Pen& pen, std::span<const geo::Vec2> path);
  void draw(Drawing& out, const Pen& pen, const std::vector<geo::Region>& regions, int unseen);  // without these sides
};

}  // namespace Vantrel::Engine
