#include "engine/drawing/Notes.h"

namespace Vantrel::Engine {

using geo::Vec2;

void Notes::curve(const Pen& pen, const geo::Curve& c) {
  std::vector<Vec2> path;
  for (const geo::Vec p : c.tessellate(kMillimetre / 50 * look.scale)) path.push_back(at(p));
  paper.line(pen, path);
}

void Notes::leader(const Pen& pen, const std::vector<Vec2>& path) {
  if (path.size() < 2) return;
  paper.line(pen, path);
  constexpr double size = 2.2 * kMillimetre, half = size * 0.2;
  const Vec2 tip = path.back();
  std::size_t before = path.size() - 1;  // a curve bends within the arrow
  while (before > 0 && length(tip - path[before]) < size) --before;
  const double reach = length(tip - path[before]);
  if (reach < size) return;
  const Vec2 way = (tip - path[before]) * (1 / reach), aside{-way.v, way.u};
  const geo::Region arrow{{{tip}, {tip - way * size + aside * half}, {tip - way * size - aside * half}}, {}};
  paper.area({.color = pen.color, .category = pen.category}, {&arrow, 1});
}

void Notes::circle(const Pen& pen, Vec2 middle, double radius) {
  std::vector<Vec2> path;
  for (int i = 0; i <= 48; ++i)
    path.push_back(middle + Vec2{std::cos(i % 48 * geo::kPi / 24), std::sin(i % 48 * geo::kPi / 24)} * radius);
  path.back() = path.front();
  paper.line(pen, path);
}

bool Notes::clip(Vec2& from, Vec2& to, double border) const {
  const Vec2 a = from, way = to - from;
  double first = 0, last = 1;
  const auto limit = [&](double at, double step, double end) {
    const double low = (border - at) / step, high = (end - border - at) / step;
    if (step == 0) return at >= border && at <= end - border;
    first = std::max(first, std::min(low, high)), last = std::min(last, std::max(low, high));
    return first < last;
  };
  if (!limit(a.u, way.u, paper.width) || !limit(a.v, way.v, paper.height)) return false;
  from = a + way * first, to = a + way * last;
  return true;
}

void Notes::clippedLine(const Pen& pen, Vec2 from, Vec2 to) {
  if (clip(from, to, 0)) paper.line(pen, {from, to});
}

void Notes::datum(const Pen& pen, Vec2 from, Vec2 to, const std::string& name) {
  constexpr double radius = 4.5 * kMillimetre, height = 3.2 * kMillimetre;
  if (!clip(from, to, 2 * radius + kMillimetre)) return;
  const Vec2 way = to - from;
  const Vec2 middle = to + way * (radius / std::max(length(way), 1e-9));
  paper.line(pen, {from, to});
  Pen solid = pen;
  solid.dashes.clear();
  circle(solid, middle, radius);
  paper.write({{middle.u, middle.v - height / 2}, name, height, 0, 0.5, pen.color, pen.category});
}

void Notes::dimension(const Pen& pen, Vec2 from, Vec2 to, double aside, const std::string& text) {
  constexpr double gap = 1 * kMillimetre, beyond = 1.5 * kMillimetre, tick = 1.2 * kMillimetre;
  const double l = length(to - from);
  if (l < 1e-9) return;
  const Vec2 way = (to - from) * (1 / l), out = Vec2{-way.v, way.u} * (aside < 0 ? -1 : 1);
  const double far = std::abs(aside);
  Pen thick = pen;
  thick.width = 3 * pen.width;
  for (const Vec2 p : {from, to}) {
    const Vec2 end = p + out * far, slant = (way + Vec2{-way.v, way.u}) * (tick * 0.7071);
    paper.line(pen, {p + out * std::min(gap, far), end + out * beyond});
    paper.line(thick, {end - slant, end + slant});
  }
  paper.line(pen, {from + out * far - way * beyond, to + out * far + way * beyond});
  double angle = std::atan2(way.v, way.u);  // readable from below or from the right
  if (angle > geo::kPi / 2 + 1e-6) angle -= geo::kPi;
  if (angle <= -geo::kPi / 2 + 1e-6) angle += geo::kPi;
  const Vec2 up{-std::sin(angle), std::cos(angle)};
  paper.write({(from + to) * 0.5 + out * far + up * (0.8 * kMillimetre), text, kTextHeight, angle, 0.5, pen.color,
               pen.category});
}

}  // namespace Vantrel::Engine
