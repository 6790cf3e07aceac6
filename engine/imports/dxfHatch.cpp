// Hatches of DXF files: borders, each as corners or as lines and arcs, and then the lines of a pattern.
#include "engine/imports/dxfThing.h"
#include "engine/paper/hatch.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec, geo::Vec2;

namespace {

// Walks once through the values in the order of the file, with at_ as the shared position. Looking
// codes up would not do, because they repeat and change their meaning: 72 says whether corners
// have bulges in one kind of border and what a side is in the other. Reading in another order than
// the file's loses the place.
class HatchReader {
  const std::vector<DxfThing::Value>& values_;
  const Trf plane_;
  std::size_t at_ = 0;

  bool comes(int code) const { return at_ < values_.size() && values_[at_].code == code; }
  // Moves on only when the code is the expected one; otherwise it gives 0 and stays, so values
  // that are left out do no harm to those after them.
  double next(int code) { return comes(code) ? toNumber(values_[at_++].text) : 0; }
  void skipTo(int code) {
    while (at_ < values_.size() && !comes(code)) ++at_;
  }
  Vec corner(int code) {
    const double x = next(code);
    return {x, next(code + 10), 0};
  }

  void readCorners(std::vector<Curve>& border) {
    const bool bulges = next(72) != 0;
    next(73);
    std::vector<std::pair<Vec, double>> corners;
    // The number of corners is taken but not used: corners are read as long as a 10 follows.
    for (next(93); comes(10);) {
      const Vec p = corner(10);
      corners.push_back({p, bulges ? next(42) : 0});
    }
    for (const Curve& c : sidesOf(corners, true, plane_)) border.push_back(c);
  }
  void readSide(std::vector<Curve>& border) {
    enum { Line = 1, Arc, Ellipse, Spline };
    const int kind = toInteger(next(72));
    // The start of a line, but the centre of an arc or ellipse. A spline has other values first,
    // so nothing is taken here and its points are found below.
    const Vec from = corner(10);
    if (kind == Line) {
      const Vec to = corner(11);
      if (geo::distance(from, to) > 1e-9) border.push_back(lineBetween(plane_.point(from), plane_.point(to)));
    } else if (kind == Arc || kind == Ellipse) {
      const Vec axis = kind == Ellipse ? corner(11) : Vec{next(40), 0, 0};
      const double rx = geo::length(axis), ry = kind == Ellipse ? rx * next(40) : rx;
      double start = next(50) * geo::kPi / 180, end = next(51) * geo::kPi / 180;
      const bool isLeft = next(73) != 0;
      // From 10 to 80 clockwise becomes -80 to -10. The curve is built that way and reversed
      // below, so it runs from -10 to -80 and still joins its neighbours.
      if (!isLeft) start = -std::exchange(end, -start);  // angles are counted the other way round
      if (end <= start) end += 2 * geo::kPi;
      // Stands after the last value of the side is taken; an earlier return would leave the
      // position inside it, and read() would find no 72 for the next side.
      if (rx < 1e-9 || ry < 1e-9) return;
      const Vec x = axis / rx;
      const geo::Frame frame{plane_.point(from), plane_.vector(x), plane_.vector({-x.y, x.x, 0})};
      const Curve curve = kind == Arc ? Curve::arc(frame, rx, start, end) : Curve::ellipse(frame, rx, ry, start, end);
      border.push_back(isLeft ? curve : curve.reversed());
    } else if (kind == Spline) {  // drawn along its points
      skipTo(10);
      std::vector<std::pair<Vec, double>> points;
      while (comes(10)) points.push_back({corner(10), 0}), next(42);
      for (const Curve& c : sidesOf(points, false, plane_)) border.push_back(c);
    }
  }

  // The border as the drawing routines know an area: one path for each ring.
  Drawing outlineOf(const std::vector<Curve>& border) const {
    Drawing outline;
    const Trf toPlane = *plane_.inverse();
    Vec last;
    for (const Curve& side : border) {
      // A side that does not begin where the last one ended starts a new ring. Two separate
      // squares give the ends 4 and 8, each one past the last point of its ring.
      if (!outline.points.empty() && geo::distance(side.from(), last) > 1e-6)
        outline.ends.push_back(int(outline.points.size()));
      last = side.to();
      const std::vector<Vec> path = side.tessellate(std::max(side.length() / 500, 1e-9));
      // The last point is left out, as the next side begins with it or the ring closes there.
      for (std::size_t i = 0; i + 1 < path.size(); ++i) {
        const Vec p = toPlane.point(path[i]);
        outline.points.push_back({p.x, p.y});
      }
    }
    outline.ends.push_back(int(outline.points.size()));
    return outline;
  }
  void readPattern(const std::vector<Curve>& border, std::vector<Curve>& lines, std::size_t most) {
    const Drawing outline = outlineOf(border);
    const Drawing::Item whole{Drawing::Kind::Area, 0, 0, int(outline.ends.size()) - 1};
    geo::Outline around;
    for (const Vec2 p : outline.points) around.add({p.u, p.v, 0});
    skipTo(78);
    for (next(78); comes(53);) {
      FillGrid grid(next(53) * geo::kPi / 180, 1);
      const Vec origin = {next(43), next(44), 0}, step = {next(45), next(46), 0};
      grid.origin = {origin.x, origin.y};
      // The step from one line to the next is split into its part across the lines and its part
      // along them, which shifts the dashes.
      grid.offset = dot(Vec2{step.x, step.y}, grid.getHatchingDirection());
      grid.shift = dot(Vec2{step.x, step.y}, grid.getSegmentDirection());
      Arr<double> dashes;  // and spaces, which the file has below zero
      double cycle = 0;
      for (next(79); comes(49);) {
        const double length = next(49);
        // Dashes stand at even places and spaces at odd ones, so a 0 fills the gap when two of a
        // kind follow each other: -2, 3 becomes 0, 2, 3.
        if ((length < 0) != (dashes.size() % 2 == 1)) dashes.appendOne(0);
        dashes.appendOne(std::abs(length));
        cycle += std::abs(length);
      }
      const double size = around.isEmpty() ? 0 : geo::length(around.max - around.min);
      double crossings = 0;  // of the border with the lines
      for (std::size_t i = 1; i < outline.points.size(); ++i)
        crossings += std::abs(dot(outline.points[i] - outline.points[i - 1], grid.getHatchingDirection()) /
                              grid.offset);
      constexpr double kMostPieces = 100'000;
      // Written with a negation so that an offset of 0 ends here, too: the crossings are then
      // infinite or no number, and the comparison fails for both.
      if (!(size > 0 && crossings < kMostPieces)) continue;  // nobody could tell its lines apart
      // With 40 crossings, a size of 14, a cycle of 0.01 and 2 dashes this comes to 112,000, so
      // the dashes are dropped and the lines stay.
      if (cycle > 0 && crossings * size / cycle * dashes.size() > kMostPieces) dashes = {};  // nor its dashes
      eachHatchLine(outline, whole, grid, 1, [&](Vec2 from, Vec2 to, double phase) {
        if (length(to - from) < 1e-9) return;
        eachDash(dashes, 1, from, to, phase, [&](Vec2 a, Vec2 b) {
          if (length(b - a) > 1e-9 && lines.size() < most)
            lines.push_back(lineBetween(plane_.point({a.u, a.v, 0}), plane_.point({b.u, b.v, 0})));
        });
      });
    }
  }

public:
  // The height is applied within the plane, so it lifts the hatch along the normal.
  explicit HatchReader(const DxfThing& t) : values_(t.values), plane_(planeOf(t) * Trf::move({0, 0, t.number(30)})) {}
  DxfHatch read(bool isSolid, std::size_t mostLines) {
    DxfHatch hatch{isSolid, {}, {}};
    skipTo(91);
    for (int borders = toInteger(next(91)); borders > 0 && at_ < values_.size(); --borders) {
      constexpr int kCorners = 2;
      skipTo(92);
      if (toInteger(next(92)) & kCorners) {
        readCorners(hatch.border);
        continue;
      }
      for (int sides = toInteger(next(93)); sides > 0 && comes(72); --sides) readSide(hatch.border);
    }
    // The border has to be read before, since the lines are cut to it and their values come after
    // it.
    if (!isSolid) readPattern(hatch.border, hatch.lines, mostLines);
    return hatch;
  }
};

}  // namespace

DxfHatch readDxfHatch(const DxfThing& t, std::size_t mostLines) {
  return HatchReader(t).read(toInteger(t.number(70)) != 0, mostLines);
}

}  // namespace Vantrel::Engine
