// What is drawn beside a building: it stands in one view, as large as on paper.
#include "library/Draft.h"

using namespace library;

// Lengths are in feet, of 304.8 mm each, so 8 * mm is 8 mm on paper.
static constexpr double mm = 1 / 304.8;  // paper has the same sizes everywhere

// A needle in a circle, with an N over its tip.
static void drawNorth(Draft& d) {
  // The tip is at 8 mm, and the letter stands from 10 to 14 mm, clear of the circle.
  const double radius = 8 * mm, wide = 3 * mm, letter = 10 * mm, high = 4 * mm, half = 1.5 * mm;
  // An arc through three points cannot close on itself, so the circle is made of a left and a
  // right half. Both run from the lowest to the highest point, and side chooses which way round.
  for (const int side : {-1, 1})
    d.line(Creation::Application().NewArc({0, -radius, 0}, {0, radius, 0}, {side * radius, 0, 0}));
  // Tip, left corner, notch, right corner. The notch at -2 mm lies above the corners at -4 mm,
  // which gives the needle its tail.
  d.outline({{0, radius, 0}, {-wide, -radius / 2, 0}, {0, -radius / 4, 0}, {wide, -radius / 2, 0}});
  // The order matters: foot and head on the left, then foot and head on the right. Joining each to
  // the next gives the two uprights and the slanting stroke of the N.
  const XYZ strokes[] = {{-half, letter, 0}, {-half, letter + high, 0}, {half, letter, 0}, {half, letter + high, 0}};
  for (int i = 0; i < 3; ++i) d.line(Line::get_Bound(strokes[i], strokes[i + 1]));
  d.types({}, {{{}, {}, "North arrow"}});
}

// Two zigzag lines between which something is left out.
static void drawBreak(Draft& d) {
  // These sizes follow the units of the draft, not the millimetres of the paper.
  const double half = d.size(12, 300), tooth = d.size(1.5, 40), apart = d.size(1.5, 40);
  for (const double y : {-apart / 2, apart / 2}) {
    // For the line at y = 0.75 in the zigzag goes from 0.75 up to 2.25, down to -0.75 and back to
    // 0.75. The other line takes the same way 1.5 in lower, so the two never meet.
    const XYZ way[] = {{-half, y, 0}, {-tooth, y, 0}, {-tooth / 2, y + tooth, 0}, {tooth / 2, y - tooth, 0},
                       {tooth, y, 0}, {half, y, 0}};
    for (std::size_t i = 1; i < std::size(way); ++i) d.line(Line::get_Bound(way[i - 1], way[i]));
  }
  d.types({}, {{{}, {}, "Break line"}});
}

// --- for engineers: around the end of a member, or the foot of a support

static void path(Draft& d, const std::vector<XYZ>& points) {
  // Points are in millimetres and are scaled here. The path does not close itself: a closed shape
  // repeats its first point at the end. Neighbouring points must differ, as a line needs a length.
  for (std::size_t i = 1; i < points.size(); ++i) d.line(Line::get_Bound(points[i - 1] * mm, points[i] * mm));
}
// Middle and radius are in millimetres too, so callers must not scale them. Two halves again make
// the circle.
static void ring(Draft& d, const XYZ& middle, double radius) {
  for (const int side : {-1, 1})
    d.line(Creation::Application().NewArc((middle - XYZ(0, radius, 0)) * mm, (middle + XYZ(0, radius, 0)) * mm,
                                          (middle + XYZ(side * radius, 0, 0)) * mm));
}
static void drawBraceAbove(Draft& d) {
  path(d, {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}, {-1, -1, 0}});
  d.types({}, {{{}, {}, "Brace above"}});
}
static void drawBraceBelow(Draft& d) {
  // The triangle of the brace above, turned over: each y has changed its sign.
  path(d, {{-1, 1, 0}, {0, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
  d.types({}, {{{}, {}, "Brace below"}});
}
static void drawKicker(Draft& d) {
  // Two paths, since a single one would also join the ends of the crossing strokes.
  path(d, {{-1, -1, 0}, {1, 1, 0}});
  path(d, {{-1, 1, 0}, {1, -1, 0}});
  d.types({}, {{{}, {}, "Kicker brace"}});
}
static void drawFixed(Draft& d) {
  path(d, {{-2.5, 0, 0}, {2.5, 0, 0}});
  // Five strokes, 1 mm apart, each leaning to the left on its way down. The first starts at -1.5
  // and ends at -2.5, the last starts at 2.5, so they keep within the ends of the line above.
  for (int i = -2; i <= 2; ++i) path(d, {{i + 0.5, 0, 0}, {i - 0.5, -1.5, 0}});
  d.types({}, {{{}, {}, "Fixed support"}});
}
static void drawPinned(Draft& d) {
  // The tip is the origin, the point that is supported; the rest hangs below it.
  path(d, {{0, 0, 0}, {-2, -3, 0}, {2, -3, 0}, {0, 0, 0}});
  d.types({}, {{{}, {}, "Pinned support"}});
}
static void drawRoller(Draft& d) {
  path(d, {{0, 0, 0}, {-2, -3, 0}, {2, -3, 0}, {0, 0, 0}});
  // The ground lies 0.8 mm under the triangle, and this gap tells a roller from a pinned support.
  path(d, {{-2, -3.8, 0}, {2, -3.8, 0}});
  d.types({}, {{{}, {}, "Roller support"}});
}
static void drawOther(Draft& d) {
  path(d, {{0, 0, 0}, {0, -1, 0}});
  path(d, {{-1.5, -1, 0}, {1.5, -1, 0}, {1.5, -3, 0}, {-1.5, -3, 0}, {-1.5, -1, 0}});
  d.types({}, {{{}, {}, "Other support"}});
}
static void drawMoment(Draft& d) {
  // The upright side passes through the origin and the tip points along x.
  path(d, {{0, -1, 0}, {2, 0, 0}, {0, 1, 0}, {0, -1, 0}});
  d.types({}, {{{}, {}, "Moment connection"}});
}
static void drawShear(Draft& d) {
  // An empty point is the origin, so the ring of 1.6 mm lies around it.
  ring(d, {}, 0.8);
  d.types({}, {{{}, {}, "Shear connection"}});
}
static void drawBasePlate(Draft& d) {
  path(d, {{-1.5, -1.5, 0}, {1.5, -1.5, 0}, {1.5, 1.5, 0}, {-1.5, 1.5, 0}, {-1.5, -1.5, 0}});
  d.types({}, {{{}, {}, "Base plate"}});
}

// The categories differ within this table, as engineers' symbols are sorted by what they mark.
// With no sizes to choose from, each has one type, named like its row.
extern const Programs Symbols{{"North arrow", "Generic annotation", drawNorth},
                              {"Break line", "Detail component", drawBreak},
                              {"Brace above", "Brace in plans", drawBraceAbove},
                              {"Brace below", "Brace in plans", drawBraceBelow},
                              {"Kicker brace", "Brace in plans", drawKicker},
                              {"Fixed support", "Boundary condition", drawFixed},
                              {"Pinned support", "Boundary condition", drawPinned},
                              {"Roller support", "Boundary condition", drawRoller},
                              {"Other support", "Boundary condition", drawOther},
                              {"Moment connection", "Structural connection symbol", drawMoment},
                              {"Shear connection", "Structural connection symbol", drawShear},
                              {"Base plate", "Structural connection symbol", drawBasePlate}};
