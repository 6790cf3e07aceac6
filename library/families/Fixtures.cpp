// What stands in bathrooms and kitchens, with its back at a wall.
#include "library/services.h"

using namespace library;

static Draft::Corners edgesOf(Draft& d) {
  return {d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")};
}

// A bowl with a rim around it, from a height up to another.
static std::vector<Ref<Element>> drawBowl(Draft& d, const Draft::Parameter& rim, double from, double to) {
  const Draft::Corners edges = edgesOf(d);
  const Draft::Corners inner{d.plane("Inner left", edges[0], rim), d.plane("Inner right", edges[1], rim, -1),
                             d.plane("Inner front", edges[2], rim), d.plane("Inner back", edges[3], rim, -1)};
  const double bottom = from + d.size(1.5, 40);
  return {d.rim(edges, inner, bottom, to), d.level(edges, from, bottom)};
}

// Where water comes and goes, below its middle.
struct Drain {  // how wide it is
  double inches = 1.5, millimetres = 40;
};
static void joinWater(Draft& d, double height, double hot, double cold, double waste, Drain drain = {}) {
  using enum Plumbing::PipeSystemType;
  const XYZ down(0, 0, -1);
  const double aside = d.size(3, 75);
  const auto in = FlowDirectionType::In, out = FlowDirectionType::Out;
  if (hot > 0) join(d, {-aside, 0, height}, down, Water{DomesticHotWater, in, 0, hot}, 0.5, 15);
  join(d, {aside, 0, height}, down, Water{DomesticColdWater, in, 0, cold}, 0.5, 15);
  join(d, {0, 0, height}, down, Water{Sanitary, out, 0, waste}, drain.inches, drain.millimetres);
}

static void drawBath(Draft& d) {
  d.material("Material", "Ceramics", drawBowl(d, d.length("Rim", 3, 75), 0, d.size(22, 560)));
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{60, 30}, {1700, 750}}, {{72, 32}, {1800, 800}}});
  joinWater(d, 0, 1, 1, 2);
}
static void drawBasin(Draft& d) {
  d.material("Material", "Ceramics", drawBowl(d, d.length("Rim", 2, 50), d.size(28, 700), d.size(34, 850)));
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{20, 18}, {500, 450}}, {{24, 20}, {600, 500}}});
  joinWater(d, d.size(28, 700), 0.5, 0.5, 1);
}

// A round bowl before its tank.
static void drawToilet(Draft& d) {
  const Draft::Corners edges = edgesOf(d);
  const auto depth = d.length("Depth of the tank", 8, 200);
  const Draft::Plane between = d.plane("Front of the tank", edges[3], depth, -1);
  const auto tank = d.level({edges[0], edges[1], between, edges[3]}, d.size(16, 400), d.size(32, 800));
  const auto bowl = d.level({edges[0], edges[1], edges[2], between}, 0, d.size(16, 400));
  const auto height = d.length("Height of the seat", 16, 400);
  d.drive(bowl, BuiltInParameter::EXTRUSION_END_PARAM, height);
  d.drive(tank, BuiltInParameter::EXTRUSION_START_PARAM, height);
  d.material("Material", "Ceramics", {tank, bowl});
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{15, 26}, {380, 660}}});
  joinWater(d, 0, 0, 2.2, 4, {3, 80});
}

// A cupboard below a worktop, with a bowl in that or without.
static void drawCupboard(Draft& d, bool hasBowl) {
  const Draft::Corners edges = edgesOf(d);
  const double below = d.size(34.5, 870), top = d.size(36, 910);
  d.material("Cupboard material", "White paint", {d.level(edges, 0, below)});
  if (!hasBowl) d.material("Worktop", "Oak", {d.level(edges, below, top)});
  else d.material("Worktop", "Steel", drawBowl(d, d.length("Rim", 3, 75), below - d.size(1.5, 40), top));
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{24, 24}, {600, 600}}, {{36, 24}, {900, 600}}});
}
static void drawUnit(Draft& d) { drawCupboard(d, false); }
static void drawSink(Draft& d) {
  drawCupboard(d, true);
  joinWater(d, 0, 1, 1, 2);
}

extern const Programs Fixtures{{"Bath", "Plumbing fixture", drawBath},
                               {"Wash basin", "Plumbing fixture", drawBasin},
                               {"Toilet", "Plumbing fixture", drawToilet},
                               {"Kitchen unit", "Casework", drawUnit},
                               {"Sink unit", "Plumbing fixture", drawSink}};
