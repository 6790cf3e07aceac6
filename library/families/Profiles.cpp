// Profiles of what runs along walls and edges: out of them to the right, and up.
#include "library/Draft.h"

using namespace library;

namespace {
struct Sides {
  Draft::Plane back, front, foot, top;
  Draft::Parameter width, height;
};
}  // namespace

static Sides drawSides(Draft& d) {
  const auto width = d.length("Width", 5, 125), height = d.length("Height", 5, 125);
  const Draft::Plane back = d.plane("Center (Left/Right)"), foot = d.plane("Center (Front/Back)");
  return {back, d.plane("Front", back, width), foot, d.plane("Top", foot, height), width, height};
}

static void drawGutter(Draft& d) {
  const Sides s = drawSides(d);
  const auto thickness = d.length("Thickness", 0.25, 5);
  const double left = x(d.plane("Inner back", s.back, thickness)),
               right = x(d.plane("Inner front", s.front, thickness, -1));
  const double floor = y(d.plane("Inner foot", s.foot, thickness)), wide = x(s.front), high = y(s.top);
  d.outline({{0, 0, 0},
             {wide, 0, 0},
             {wide, high, 0},
             {right, high, 0},
             {right, floor, 0},
             {left, floor, 0},
             {left, high, 0},
             {0, high, 0}});
  d.types({s.width, s.height}, {{{5, 5}, {125, 125}}, {{6, 6}, {150, 150}}});
}

// It leans out of the wall, from an edge at its foot to one at its top.
static void drawCornice(Draft& d) {
  const Sides s = drawSides(d);
  const auto edge = d.length("Edge", 0.75, 20);
  const double thin = x(d.plane("Foot edge", s.back, edge)), below = y(d.plane("Top edge", s.top, edge, -1));
  const double wide = x(s.front), high = y(s.top);
  d.outline({{0, 0, 0}, {thin, 0, 0}, {wide, below, 0}, {wide, high, 0}, {0, high, 0}});
  d.types({s.width, s.height}, {{{3, 4}, {75, 100}}, {{4, 6}, {100, 150}}});
}

extern const Programs Profiles{{"Gutter profile", "Profile", drawGutter}, {"Cornice profile", "Profile", drawCornice}};
