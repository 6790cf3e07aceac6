/*
 * Works out where the lines of a text stand in the plane of its place. write asks the font for the
 * lines, sets the box around the origin by the two alignments, and puts each line on its base
 * line; the methods of Writing then measure that result or bring it into the model.
 */
#include "engine/texts/Writing.h"

namespace Vantrel::Engine {

double shareBefore(HorizontalAlign align) {
  return align == HorizontalAlign::Left ? 0 : align == HorizontalAlign::Right ? 1 : 0.5;
}
HorizontalAlign mirrored(HorizontalAlign align) {
  return align == HorizontalAlign::Left    ? HorizontalAlign::Right
         : align == HorizontalAlign::Right ? HorizontalAlign::Left
                                           : align;
}
TextAlignFlags mirrored(TextAlignFlags align) {
  using enum TextAlignFlags;
  return align == TEF_ALIGN_TOP ? TEF_ALIGN_BOTTOM : align == TEF_ALIGN_BOTTOM ? TEF_ALIGN_TOP : align;
}
static double shareBelow(TextAlignFlags align) {
  return align == TextAlignFlags::TEF_ALIGN_TOP ? 1 : align == TextAlignFlags::TEF_ALIGN_BOTTOM ? 0 : 0.5;
}

Writing write(const geo::Frame& place, const Lettering& letters, std::string_view text, double width,
              HorizontalAlign across, TextAlignFlags up) {
  const double size = letters.size, wide = size * letters.stretch, before = shareBefore(across);
  // The font measures in units of its letter size, so the width is divided by size and stretch
  // here, and line widths are multiplied by them below.
  const std::vector<Font::Line> lines = letters.font->linesOf(text, width / wide);
  if (!(width > 0))
    for (const Font::Line& line : lines) width = std::max(width, line.width * wide);
  const double step = letters.font->lineHeight() * size, height = step * double(lines.size());
  // The origin falls on the aligned point: for a box 4 wide and 2 high, centred and aligned to the
  // top, min is (-2, -2) and max is (2, 0).
  Writing made{place, letters, {}, {-width * before, -height * shareBelow(up)}, {}};
  made.max = made.min + geo::Vec2{width, height};
  double base = made.max.v - letters.font->ascent() * size;
  for (const Font::Line& line : lines) {
    const double own = line.width * wide;
    // The room left beside a line is shared out by the alignment: a centred line of 3 in a box of
    // 4 starts 0.5 after the left side.
    made.lines.push_back({line.text, {made.min.u + (width - own) * before, base}, own});
    base -= step;
  }
  return made;
}

std::pair<double, double> Writing::getSides() const {
  if (lines.empty()) return {min.u, max.u};
  // Starts from the wrong ends, so that the first line sets both. A line wider than the box gives
  // sides beyond it, which is how getWriting notices words that do not fit.
  double left = max.u, right = min.u;
  for (const Line& line : lines) left = std::min(left, line.at.u), right = std::max(right, line.at.u + line.width);
  return {left, right};
}

geo::Outline Writing::outline() const {
  geo::Outline around;
  for (const geo::Vec2 corner : {min, max, geo::Vec2{min.u, max.v}, geo::Vec2{max.u, min.v}})
    around.add(place.at(corner));
  return around;
}

std::vector<geo::Region> Writing::outlineOf(const Line& line) const {
  std::vector<geo::Region> all = letters.font->outlineOf(line.text);
  const auto put = [&](geo::Ring& ring) {
    // The stretch acts on u alone, then the size on both, and last comes the start of the line.
    // Holes need the same steps as the outer ring.
    for (geo::Side& s : ring) s.at = line.at + geo::Vec2{s.at.u * letters.stretch, s.at.v} * letters.size;
  };
  for (geo::Region& piece : all) {
    put(piece.outer);
    for (geo::Ring& hole : piece.holes) put(hole);
  }
  return all;
}

}  // namespace Vantrel::Engine
