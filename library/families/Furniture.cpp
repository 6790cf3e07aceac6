// What people sit at, sit on and sleep in.
#include "library/Draft.h"

using namespace library;

// A board on four legs, one below each corner. Returns the front of its back legs.
static Draft::Plane drawBoard(Draft& d, double height, double thickness, double legs, const char* material) {
  const Draft::Corners edges{d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")};
  const auto top = d.level(edges, 0, 1);
  d.drive(top, BuiltInParameter::EXTRUSION_END_PARAM, d.length("Height", height));
  d.length("Thickness", thickness);
  const auto below = d.formula("Height of the legs", ParameterType::Length, "Height - Thickness");
  d.drive(top, BuiltInParameter::EXTRUSION_START_PARAM, below);

  const auto width = d.length("Width of the legs", legs);
  const Draft::Plane left = d.plane("Left legs", edges[0], width), right = d.plane("Right legs", edges[1], width, -1);
  const Draft::Plane front = d.plane("Front legs", edges[2], width), back = d.plane("Back legs", edges[3], width, -1);
  std::vector<Ref<Element>> all;
  for (const auto& [from, to] : {std::pair(edges[0], left), {right, edges[1]}})
    for (const auto& [near, far] : {std::pair(edges[2], front), {back, edges[3]}}) {
      all.push_back(d.level({from, to, near, far}, 0, 1));
      d.drive(all.back(), BuiltInParameter::EXTRUSION_END_PARAM, below);
    }
  d.material("Top material", material, {top});
  d.material("Leg material", "Steel", all);
  return back;
}
static void drawTable(Draft& d) { drawBoard(d, d.size(29.5, 740), d.size(1.25, 30), d.size(2, 50), "Oak"); }
static void drawDining(Draft& d) {
  drawTable(d);
  d.types({d.parameter("Width"), d.parameter("Depth")},
          {{{48, 32}, {1200, 800}}, {{72, 36}, {1800, 900}}, {{96, 40}, {2400, 1000}}});
}

// With drawers below its right side.
static void drawDesk(Draft& d) {
  drawTable(d);
  const auto width = d.length("Width of the drawers", 16, 400), inset = d.length("Inset", 2.5, 60);
  const Draft::Plane right = d.plane("Drawers right", d.plane("Right"), inset, -1);
  const auto drawers = d.level(
      {d.plane("Drawers left", right, width, -1), right, d.plane("Drawers front", d.plane("Front"), inset),
       d.plane("Drawers back", d.plane("Back"), inset, -1)},
      d.size(2, 50), d.size(28, 700));
  d.material("Drawer material", "White paint", {drawers});
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{60, 30}, {1600, 800}}, {{72, 30}, {1800, 800}}});
}

static void drawChair(Draft& d) {
  const double seat = d.size(18, 450);
  const Draft::Plane front = drawBoard(d, seat, d.size(2, 50), d.size(1.25, 30), "Upholstery");
  const auto back = d.level({d.plane("Left"), d.plane("Right"), front, d.plane("Back")}, seat, seat + 1);
  d.drive(back, BuiltInParameter::EXTRUSION_START_PARAM, d.parameter("Height"));
  d.drive(back, BuiltInParameter::EXTRUSION_END_PARAM, d.length("Height of the back", d.size(33, 830)));
  d.material("Back material", "Upholstery", {back});
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{18, 20}, {450, 500}}, {{22, 22}, {550, 550}}});
}

// For two: a mattress with a pillow for each, on a plinth.
static void drawBed(Draft& d) {
  const Draft::Corners edges{d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")};
  const double top = d.size(20, 500);
  const auto frame = d.level(edges, d.size(4, 100), d.size(12, 300)), mattress = d.level(edges, d.size(12, 300), top);
  const auto inset = d.length("Inset", 4, 100), deep = d.length("Depth of the pillows", 16, 400);
  const Draft::Plane middle = d.plane("Center (Left/Right)"), head = d.plane("Pillow back", edges[3], inset, -1);
  const Draft::Plane foot = d.plane("Pillow front", head, deep, -1);
  std::vector<Ref<Element>> soft{mattress};
  for (const int side : {-1, 1}) {
    const char* names[][2] = {{"Left pillow", "Left pillow end"}, {"Right pillow", "Right pillow end"}};
    const auto& [outer, inner] = names[side > 0];
    const Draft::Plane out = d.plane(outer, edges[side > 0], inset, -side), in = d.plane(inner, middle, inset, side);
    soft.push_back(d.level({side < 0 ? out : in, side < 0 ? in : out, foot, head}, top, top + d.size(4, 100)));
  }
  const auto plinth = d.level(
      {d.plane("Left pillow"), d.plane("Right pillow"), d.plane("Plinth front", edges[2], inset), head}, 0,
      d.size(4, 100));
  d.material("Frame material", "Oak", {plinth, frame});
  d.material("Cloth", "White paint", soft);
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{60, 80}, {1600, 2000}}, {{72, 80}, {1800, 2000}}});
}

// As many boards as stand about a foot apart, the lowest and the highest among them.
static void drawBookcase(Draft& d) {
  const Draft::Plane left = d.plane("Left"), right = d.plane("Right"), front = d.plane("Front"), back = d.plane("Back");
  const auto height = d.length("Height", 72, 1800), thickness = d.length("Thickness", 0.75, 20);
  const Draft::Plane inLeft = d.plane("Left side", left, thickness),
                     inRight = d.plane("Right side", right, thickness, -1);
  const Draft::Plane top = d.plane("Top", d.floor("Floor"), height),
                     last = d.plane("Highest board", top, thickness, -1);
  const auto board = d.level({inLeft, inRight, front, back}, 0, 1);
  d.drive(board, BuiltInParameter::EXTRUSION_END_PARAM, thickness);
  const auto apart = d.length("Distance of the boards", 12, 300);
  d.row(board, last, d.formula("Boards", ParameterType::Integer, "max(2, Height / Distance of the boards + 1)"));
  std::vector<Ref<Element>> wood{board};
  for (const auto& [from, to] : {std::pair(left, inLeft), {inRight, right}}) {
    wood.push_back(d.level({from, to, front, back}, 0, 1));
    d.drive(wood.back(), BuiltInParameter::EXTRUSION_END_PARAM, height);
  }
  d.material("Material", "Oak", wood);
  d.types({d.parameter("Width"), d.parameter("Depth"), height},
          {{{32, 12, 36}, {800, 300, 900}}, {{32, 12, 72}, {800, 300, 1800}}, {{40, 12, 84}, {1000, 300, 2100}}});
}

extern const Programs Furniture{{"Table", "Furniture", drawDining},
                                {"Desk", "Furniture", drawDesk},
                                {"Chair", "Furniture", drawChair},
                                {"Bed", "Furniture", drawBed},
                                {"Bookcase", "Furniture", drawBookcase}};
