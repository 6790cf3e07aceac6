// What is drawn beside a building: it stands in one view, as large as on paper.
#include "library/Draft.h"

using namespace library;

static constexpr double mm = 1 / 304.8;  // paper has the same sizes everywhere

// A needle in a circle, with an N over its tip.
static void drawNorth(Draft& d) {
  const double radius = 8 * mm, wide = 3 * mm, letter = 10 * mm, high = 4 * mm, half = 1.5 * mm;
  for (const int side : {-1, 1})
    d.line(Creation::Application().NewArc({0, -radius, 0}, {0, radius, 0}, {side * radius, 0, 0}));
  d.outline({{0, radius, 0}, {-wide, -radius / 2, 0}, {0, -radius / 4, 0}, {wide, -radius / 2, 0}});
  const XYZ strokes[] = {{-half, letter, 0}, {-half, letter + high, 0}, {half, letter, 0}, {half, letter + high, 0}};
  for (int i = 0; i < 3; ++i) d.line(Line::get_Bound(strokes[i], strokes[i + 1]));
  d.types({}, {{{}, {}, "North arrow"}});
}

// Two zigzag lines between which something is left out.
static void drawBreak(Draft& d) {
  const double half = d.size(12, 300), tooth = d.size(1.5, 40), apart = d.size(1.5, 40);
  for (const double y : {-apart / 2, apart / 2}) {
    const XYZ way[] = {{-half, y, 0}, {-tooth, y, 0}, {-tooth / 2, y + tooth, 0}, {tooth / 2, y - tooth, 0},
                       {tooth, y, 0}, {half, y, 0}};
    for (std::size_t i = 1; i < std::size(way); ++i) d.line(Line::get_Bound(way[i - 1], way[i]));
  }
  d.types({}, {{{}, {}, "Break line"}});
}

extern const Programs Symbols{{"North arrow", "Generic annotation", drawNorth},
                              {"Break line", "Detail component", drawBreak}};
