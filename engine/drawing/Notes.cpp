/*
 * Draws notes as lines, filled areas and texts on the paper. A Script holds pen and letters
 * together: scriptOf() makes it from the category and the type's style, and the writing methods
 * take it from there. Apart from curve(), which starts from a curve of the model, the methods work
 * in places on paper. Grid heads and dimensions are put together from the simpler methods.
 */
#include "engine/drawing/Notes.h"
#include <algorithm>
#include "engine/drawing/NoteStyle.h"
#include "engine/fonts/Font.h"
#include "engine/paper/border.h"

namespace Vantrel::Engine {

using geo::Vec2;

double Script::widthOf(const std::string& text) const {
  return Font::find(letters.font, letters.isBold).widthOf(text) * letters.height * letters.stretch;
}
// Only ever shrinks. Width grows evenly with height, so one step is exact: a text 3 wide in a room
// of 2 gets 2 / 3 of its height.
void Script::fit(const std::string& text, double room) {
  if (const double wide = widthOf(text); wide > room) letters.height *= room / wide;
}

Script Notes::scriptOf(Tarsil::DB::ElementId category, const NoteStyle* type) const {
  Script script{penOf(category)};
  if (type) type->applyStyleTo(script);
  // Has to follow the style: the letters take the colour of the pen, and so the one the type may
  // just have set.
  script.letters.color = script.pen.color;
  script.letters.category = category;
  return script;
}

void Notes::write(const Script& script, Vec2 at, const std::string& text, double align, double angle) {
  Text written = script.letters;
  written.at = at, written.text = text, written.align = align, written.angle = angle;
  paper.write(std::move(written));
}

// Brings the angle above -90 and up to 90 degrees: 135 becomes -45, 180 becomes 0 and -90 becomes
// 90, with a little room for rounding.
static double readableAngle(Vec2 way) {  // from below or from the right
  double angle = std::atan2(way.v, way.u);
  if (angle > geo::kPi / 2 + 1e-6) angle -= geo::kPi;
  if (angle <= -geo::kPi / 2 + 1e-6) angle += geo::kPi;
  return angle;
}

void Notes::writeAlong(const Script& script, Vec2 from, Vec2 to, const std::string& text) {
  const double angle = readableAngle(to - from);
  const Vec2 reading{std::cos(angle), std::sin(angle)}, up{-reading.v, reading.u};
  // The text lies over the line whichever way that runs: read towards the end it stops there, read
  // away from the end it starts there.
  write(script, to + up * (0.8 * kMillimetre), text, dot(to - from, reading) > 0 ? 1 : 0, angle);
}

void Notes::curve(const Pen& pen, const geo::Curve& c) {
  std::vector<Vec2> path;
  // Allows a fiftieth of a millimetre on paper, scaled up to the model: at 1 to 100 that is 2
  // millimetres there.
  for (const geo::Vec p : c.tessellate(kMillimetre / 50 * look.scale)) path.push_back(at(p));
  paper.line(pen, path);
}

void Notes::pointAt(Vec2 tip) {
  const double border = look.margin - 1e-6;
  // Once set, the mark stays for later tips. Without a margin nothing counts as lost.
  isLost |= look.margin > 0 &&
            (tip.u < border || tip.v < border || tip.u > paper.width - border || tip.v > paper.height - border);
}
void Notes::leader(const Pen& pen, const std::vector<Vec2>& path) {
  if (path.size() < 2) return;
  pointAt(path.back());
  arrow(pen, path);
}
void Notes::arrow(const Pen& pen, const std::vector<Vec2>& path) {
  if (path.size() < 2) return;
  paper.line(pen, path);
  constexpr double size = 2.2 * kMillimetre, half = size * 0.2;
  const Vec2 tip = path.back();
  // Goes back to the first point at least a head's length from the tip, and lays the head along
  // the straight way between them. A path that bends back or ends too soon keeps its line without
  // a head.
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
  // 48 steps of 7.5 degrees; the last point repeats the first, so the circle closes.
  for (int i = 0; i <= 48; ++i)
    path.push_back(middle + Vec2{std::cos(i % 48 * geo::kPi / 24), std::sin(i % 48 * geo::kPi / 24)} * radius);
  path.back() = path.front();
  paper.line(pen, path);
}

bool Notes::clip(Vec2& from, Vec2& to, double border) const { return clipToPaper(paper, from, to, border); }

void Notes::clippedLine(const Pen& pen, Vec2 from, Vec2 to) {
  if (clip(from, to, 0)) paper.line(pen, {from, to});
}

void Notes::datum(Script script, Vec2 from, Vec2 to, const std::string& name) {
  const double radius = 1.4 * script.letters.height;
  // Shortens the line by the size of the head as well, which is then set beyond its end and still
  // has to fit on the paper.
  if (!clip(from, to, 2 * radius + kMillimetre)) return;
  const Vec2 way = to - from;
  const Vec2 middle = to + way * (radius / std::max(length(way), 1e-9));
  paper.line(script.pen, {to, from});  // so that a dash touches the head
  script.pen.dashes.clear();
  circle(script.pen, middle, radius);
  // The circle is 2.8 letter heights wide and leaves the name 2.38. Fitting comes before writing,
  // since the name is centred by the height it has left.
  script.fit(name, 1.7 * radius);
  write(script, {middle.u, middle.v - script.letters.height / 2}, name);
}

void Notes::tick(const Pen& pen, Vec2 at, Vec2 way) {
  constexpr double half = 1.2 * kMillimetre;
  Pen thick = pen;
  thick.width = 3 * pen.width;
  // Expects a way of length 1. Added to its perpendicular it has length 1.4142, so the factor
  // makes each half 1.2 millimetres, at 45 degrees to the line.
  const Vec2 slant = (way + Vec2{-way.v, way.u}) * (half * 0.7071);
  paper.line(thick, {at - slant, at + slant});
}

// Takes the first row with room, in the order 1, -1, 2, -2: above the line, below it, then further
// out. With 0 to 4 taken in row 1, 3 to 6 goes to row -1, while 4 to 8 only touches and stays in
// row 1.
int Notes::Rows::take(double from, double to) {
  for (std::size_t row = 0;; ++row) {
    if (row == taken_.size()) taken_.emplace_back();
    const auto isInTheWay = [&](const std::array<double, 2>& other) { return other[0] < to && from < other[1]; };
    if (std::ranges::any_of(taken_[row], isInTheWay)) continue;
    taken_[row].push_back({from, to});
    const int away = int(row) / 2 + 1;
    return row % 2 ? -away : away;
  }
}

void Notes::dimension(const Script& script, Vec2 from, Vec2 to, const std::string& text, Aside aside, Rows& rows) {
  constexpr double beyond = 1.5 * kMillimetre, gap = 0.8 * kMillimetre;
  const double l = length(to - from), wide = script.widthOf(text);
  if (l < 1e-9) return;
  const Vec2 way = (to - from) * (1 / l), out{-way.v, way.u};
  const double angle = readableAngle(way);
  const Vec2 up{-std::sin(angle), std::cos(angle)};
  Vec2 middle = (from + to) * 0.5, first = from - way * beyond, last = to + way * beyond;
  double rise = gap;
  // A text that fits between the ends stays in the middle. Otherwise it moves beyond one end, with
  // the line drawn out under it, or into a row of its own.
  if (wide + gap > l) switch (aside) {
      case Aside::Before:
        middle = first - way * (wide / 2), first = first - way * wide;
        break;
      case Aside::After:
        middle = last + way * (wide / 2), last = last + way * wide;
        break;
      case Aside::InRows:
        // Places are measured along the reading direction, so dimensions that share the rows and
        // run alike can be compared, even if drawn from opposite ends.
        const double at = dot(middle, {std::cos(angle), std::sin(angle)}), half = (wide + gap) / 2;
        const int row = rows.take(at - half, at + half);
        // With a gap of 0.8 and letters 2 high, row 1 rises 3.6 and row -1 sinks 2.8. Row 0 does
        // not occur.
        rise = row * (gap + script.letters.height) + (row > 0 ? gap : 0);
    }
  for (const Vec2 end : {from, to}) {
    paper.line(script.pen, {end, end + out * beyond});
    tick(script.pen, end, way);
  }
  paper.line(script.pen, {first, last});
  write(script, middle + up * rise, text, 0.5, angle);
}

}  // namespace Vantrel::Engine
