#include "engine/drawing/DrawnLines.h"
#include <algorithm>

namespace Vantrel::Engine {

using geo::Vec2;

// Feet: lines that lie closer are one, and shorter pieces are none.
static constexpr double kOne = 1e-4;

// In which direction a line runs, from 0 for level to 1 for upright: thousands that cross in one place have little to
// do with each other. What lies along a line of this length, or along which that lies, may run a little askew.
static geo::Heights directionsOf(Vec2 way, double length) {
  constexpr double kPiece = geo::HeightPieces::kFeet, kPieces = 512 * kPiece;  // level lines lie in midst of one
  const double u = std::abs(way.u), v = std::abs(way.v), askew = 4 * kOne / length * kPieces;
  const double at = v / (u + v) * kPieces + kPiece / 2;
  return {at - askew, at + askew};
}

// A long line has a large box when it runs askew. So it is looked for, and noted, step by step.
template<class F> void DrawnLines::eachStep(const Line& line, F f) const {
  constexpr double kSquare = 8;  // of the grid, which is made for walls
  const double square = 10 * kMillimetre * scale_, fine = kSquare / square;
  const Vec2 way = line.to - line.from;
  const double length = geo::length(way);
  constexpr double kMost = 500;  // no paper is ten metres long: what a forged file leads there lies in one place
  const double steps = length / (2 * square);
  const int count = steps >= 1 && steps <= kMost ? int(steps) : 1;
  const geo::Heights directions = directionsOf(way, length / count);
  Vec2 a = line.from;
  for (int i = 1; i <= count; ++i) {
    const Vec2 b = i == count ? line.to : line.from + way * (double(i) / count);
    const geo::Box2 box{{std::min(a.u, b.u), std::min(a.v, b.v)}, {std::max(a.u, b.u), std::max(a.v, b.v)}};
    const geo::Box2 grown = box.grown(kOne);
    f(a, b, over({grown.min * fine, grown.max * fine}, directions));
    a = b;
  }
}

void DrawnLines::note(const Line& line) {
  eachStep(line, [&](Vec2 a, Vec2 b, const geo::Outline& box) {
    grid_.insert(int(lines_.size()), box);
    lines_.push_back({a, b, line.category});
  });
}

// How far others go along this one: of two lines, the shorter one lies on the longer.
void DrawnLines::findTaken(const Line& line) {
  const Vec2 way = line.to - line.from;
  const double length = geo::length(way);
  const auto lies = [](Vec2 a, Vec2 b, Vec2 on, Vec2 along, double l) {
    return std::abs(cross(along, a - on)) <= kOne * l && std::abs(cross(along, b - on)) <= kOne * l;
  };
  taken_.clear();
  const auto compare = [&](int number) {
    const Line& other = lines_[std::size_t(number)];
    if (!(other.category == line.category)) return;
    const Vec2 otherWay = other.to - other.from;
    const double otherLength = geo::length(otherWay);
    if (!(length < otherLength ? lies(line.from, line.to, other.from, otherWay, otherLength)
                               : lies(other.from, other.to, line.from, way, length)))
      return;
    const double a = dot(other.from - line.from, way) / (length * length),
                 b = dot(other.to - line.from, way) / (length * length);
    taken_.push_back({std::min(a, b), std::max(a, b)});
  };
  eachStep(line, [&](Vec2, Vec2, const geo::Outline& box) { grid_.eachNear(box, compare); });
  std::ranges::sort(taken_, {}, &geo::Interval::from);
}

void DrawnLines::draw(Drawing& out, const Pen& pen, std::span<const Vec2> path) {
  for (std::size_t i = 1; i < path.size(); ++i) {
    const Line line{path[i - 1] * scale_, path[i] * scale_, pen.category};
    const double length = geo::length(line.to - line.from);
    if (length < kOne) {  // too short to say where it leads
      out.line(pen, path.subspan(i - 1, 2));
      continue;
    }
    findTaken(line);
    const Vec2 way = path[i] - path[i - 1];
    const auto at = [&](double t) { return t <= 0 ? path[i - 1] : t >= 1 ? path[i] : path[i - 1] + way * t; };
    double open = 0;
    const auto drawUpTo = [&](double end) {
      if ((end - open) * length <= kOne) return;
      out.line(pen, {at(open), at(end)});
      note({at(open) * scale_, at(end) * scale_, pen.category});
    };
    for (const geo::Interval& s : taken_) {
      drawUpTo(std::min(s.from, 1.0));
      open = std::max(open, s.to);
    }
    drawUpTo(1);
  }
}

void DrawnLines::draw(Drawing& out, const Pen& pen, const std::vector<geo::Region>& regions, int unseen) {
  eachRing(regions, [&](const geo::Ring& ring) {
    std::vector<Vec2> path;
    for (const auto& [from, to, label] : labelledSidesOf(ring)) {
      if (label == unseen) {
        draw(out, pen, path);
        path.clear();
        continue;
      }
      if (path.empty()) path.push_back(from);
      path.push_back(to);
    }
    draw(out, pen, path);
  });
}

}  // namespace Vantrel::Engine
