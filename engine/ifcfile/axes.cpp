// The axes of grids.
#include <algorithm>
#include "engine/ifcfile/IFCSource.h"

namespace Vantrel::Engine {

using geo::Curve;

// Pieces that go straight on, or round one middle, are one line.
static void joinPieces(std::vector<Curve>& pieces) {
  std::vector<Curve> joined;
  for (const Curve& next : pieces) {
    const Curve* last = joined.empty() ? nullptr : &joined.back();
    const auto* before = last ? std::get_if<geo::Ellipse>(&last->shape()) : nullptr;
    const auto* circle = std::get_if<geo::Ellipse>(&next.shape());
    // A gap, or a change between straight and round, starts a new piece; past this test both are
    // of one kind.
    if (!last || !near(last->to(), next.from(), geo::kShortCurve) || !before != !circle) {
      joined.push_back(next);
    } else if (!circle) {
      // That the ends meet is not enough: a line from 0 to 5 and one from 5 back to 3 point
      // opposite ways, and stay two.
      const bool goesOn = near(unit(last->to() - last->from()), unit(next.to() - next.from()), geo::kNear);
      if (goesOn) joined.back() = Curve::line(last->from(), next.to());
      else joined.push_back(next);
    } else {
      const bool goesOn = near(before->frame.origin, circle->frame.origin, geo::kShortCurve) &&
                          dot(before->frame.z(), circle->frame.z()) > 0;
      // Spans are added, as each arc counts angles in its own frame: two quarters, each from 0 to
      // 90 degrees there, become one arc from 0 to 180.
      const double turn = last->end() - last->start() + next.end() - next.start();
      if (goesOn && turn < 2 * geo::kPi + geo::kNear)
        joined.back() = last->bound(last->start(), last->start() + std::min(turn, 2 * geo::kPi));
      else joined.push_back(next);
    }
  }
  pieces = joined;
}

std::vector<IFCSource::Axis> IFCSource::getAxes(const IFCAnyHandle& grid) {
  beginShape(0);
  const geo::Trf place = getPlace(grid);
  // A grid that lies upside down passes too: the cross product is zero there as well.
  if (length(cross(place.z, {0, 0, 1})) > geo::kNear) throw InvalidOperationException("It does not lie level.");
  std::vector<Axis> axes;
  int direction = 0;
  for (const char* const list : {"UAxes", "VAxes", "WAxes"}) {
    for (const IFCAnyHandle& axis : file.getHandles(grid, list)) {
      Axis& found = axes.emplace_back(direction, textOf(axis, "AxisTag"), curvesOf(need(axis, "AxisCurve")));
      // Order and sense are both turned: A-B, B-C becomes C-B, B-A, which still runs from end to
      // start, as joinPieces needs.
      if (file.read(axis, "SameSense") == ".F.") {
        std::ranges::reverse(found.pieces);
        for (Curve& c : found.pieces) c = c.reversed();
      }
      for (Curve& c : found.pieces) {
        c = c.transformed(place);
        c = c.transformed(geo::Trf::move({0, 0, -c.from().z}));
      }
      joinPieces(found.pieces);
    }
    // Counts on past an empty list: V axes are 1 even where there are no U axes.
    ++direction;
  }
  return axes;
}

}  // namespace Vantrel::Engine
