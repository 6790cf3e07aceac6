// What circuits serve, and the panels that feed them. Plans show signs in place of things that are no larger than a
// hand.
#include "library/services.h"
#include "library/wires.h"

using namespace library;
using Electrical::ElectricalSystemType;

static void circle(Draft& d, const XYZ& middle, double radius) {
  const XYZ x(radius, 0, 0), y(0, radius, 0);
  Creation::Application create;
  d.symbol(create.NewArc(middle + x, middle - x, middle + y));
  d.symbol(create.NewArc(middle - x, middle + x, middle - y));
}
static void strokes(Draft& d, std::initializer_list<std::pair<XYZ, XYZ>> all) {
  for (const auto& [from, to] : all) d.symbol(Line::get_Bound(from, to));
}

// Hangs from where it is placed.
static void drawCeilingLamp(Draft& d) {
  fits(d, FamilyHostingBehavior::Ceiling);
  const double half = d.size(8, 200), high = d.size(3, 75), r = half / std::sqrt(2.0);
  const auto body = d.block({-half, -half, -high}, {half, half, 0});
  d.hideInPlans(body);
  circle(d, {}, half);
  strokes(d, {{{-r, -r, 0}, {r, r, 0}}, {{-r, r, 0}, {r, -r, 0}}});
  serve(d, body, {0, 0, 1}, ElectricalSystemType::PowerCircuit, "Lighting",
        {{{"Of 60 VA", 60, 120, 1, 3600}, {"Of 100 VA", 100, 120, 1, 6000}},
         {{"Of 60 VA", 60, 230, 1, 3600}, {"Of 100 VA", 100, 230, 1, 6000}}});
}

// What hangs on a wall has its back at y = 0, and stands as high as it is placed.
static Ref<Extrusion> drawPlate(Draft& d, double wide, double deep, double high) {
  fits(d, FamilyHostingBehavior::Wall);
  const auto plate = d.block({-wide / 2, -deep, -high / 2}, {wide / 2, 0, high / 2});
  d.hideInPlans(plate);
  return plate;
}
static const Needs kNothing{{{"Usual", 0, 120}}, {{"Usual", 0, 230}}};

static void drawWallLamp(Draft& d) {
  const double r = d.size(4, 100);
  const auto body = drawPlate(d, d.size(6, 150), d.size(5, 125), d.size(10, 250));
  circle(d, {0, -2 * r, 0}, r);
  strokes(d, {{{0, 0, 0}, {0, -r, 0}}});
  serve(d, body, {0, 1, 0}, ElectricalSystemType::PowerCircuit, "Lighting",
        {{{"Of 40 VA", 40, 120, 1, 2400}}, {{"Of 40 VA", 40, 230, 1, 2400}}});
}
static void drawSwitch(Draft& d) {
  const double r = d.size(2, 50);
  const auto plate = drawPlate(d, d.size(3, 80), d.size(0.5, 12), d.size(4.5, 80));
  circle(d, {0, -r, 0}, r);
  strokes(d, {{{0, -2 * r, 0}, {2 * r, -6 * r, 0}}, {{2 * r, -6 * r, 0}, {3 * r, -5.5 * r, 0}}});
  serve(d, plate, {0, 1, 0}, ElectricalSystemType::PowerCircuit, "Lighting", kNothing);
}
static void drawSocket(Draft& d) {
  const double r = d.size(4, 100);
  const auto plate = drawPlate(d, d.size(3, 80), d.size(0.5, 12), d.size(4.5, 80));
  circle(d, {0, -r, 0}, r);
  strokes(d, {{{-r / 3, 0, 0}, {-r / 3, -2.4 * r, 0}}, {{r / 3, 0, 0}, {r / 3, -2.4 * r, 0}}});
  serve(d, plate, {0, 1, 0}, ElectricalSystemType::PowerCircuit, "Receptacle",
        {{{"Of 180 VA", 180, 120}}, {{"Of 200 VA", 200, 230}}});
}
static void drawDataOutlet(Draft& d) {
  const double r = d.size(4, 100);
  const auto plate = drawPlate(d, d.size(3, 80), d.size(0.5, 12), d.size(4.5, 80));
  strokes(d, {{{-r, 0, 0}, {0, -2 * r, 0}}, {{0, -2 * r, 0}, {r, 0, 0}}, {{r, 0, 0}, {-r, 0, 0}}});
  serve(d, plate, {0, 1, 0}, ElectricalSystemType::Data, nullptr, kNothing);
}
static void drawSmokeDetector(Draft& d) {
  fits(d, FamilyHostingBehavior::Ceiling);
  const double half = d.size(2.5, 60), r = 1.6 * half;
  const auto body = d.block({-half, -half, -d.size(2, 50)}, {half, half, 0});
  d.hideInPlans(body);
  d.symbol(Line::get_Bound({-r, -r, 0}, {r, -r, 0}));
  strokes(d, {{{r, -r, 0}, {r, r, 0}}, {{r, r, 0}, {-r, r, 0}}, {{-r, r, 0}, {-r, -r, 0}}});
  strokes(d, {{{-r / 2, -r / 2, 0}, {r / 2, r / 2, 0}}});
  serve(d, body, {0, 0, 1}, ElectricalSystemType::FireAlarm, nullptr, kNothing);
}

// Boards stand at a wall with their backs.
static const Needs kFed{{{"Three phases, 120/208 V", 0, 208, 3},
                         {"Three phases, 277/480 V", 0, 480, 3},
                         {"Single phase, 120/240 V", 0, 240, 2}},
                        {{"Three phases, 230/400 V", 0, 400, 3}, {"Single phase, 230 V", 0, 230, 1}}};
static Ref<Extrusion> drawCabinet(Draft& d, PartType part, const XYZ& from, const XYZ& to) {
  const auto body = d.block(from, to);
  is(d, part);
  fits(d, FamilyHostingBehavior::Wall);
  d.material("Material", "Steel", {body});
  const double left = from.get_X(), right = to.get_X(), front = from.get_Y(), back = to.get_Y();
  strokes(d, {{{left, front, 0}, {right, back, 0}}});
  return body;
}
static void drawBoard(Draft& d, PartType part, const XYZ& from, const XYZ& to) {
  serve(d, drawCabinet(d, part, from, to), {0, 0, 1}, ElectricalSystemType::PowerCircuit, nullptr, kFed);
}
static void drawPanelBoard(Draft& d) {
  drawBoard(d, PartType::PanelBoard, {-d.size(10, 250), -d.size(6, 150), d.size(36, 900)},
            {d.size(10, 250), 0, d.size(72, 1800)});
}
static void drawSwitchboard(Draft& d) {
  drawBoard(d, PartType::SwitchBoard, {-d.size(18, 450), -d.size(24, 600), 0}, {d.size(18, 450), 0, d.size(90, 2250)});
}
static void drawTransformer(Draft& d) {
  const auto body = drawCabinet(d, PartType::Transformer, {-d.size(15, 375), -d.size(20, 500), 0},
                                {d.size(15, 375), 0, d.size(40, 1000)});
  transform(d, body, {0, 1, 0}, {0, 0, 1},
            {{{"From 480 V to 120/208 V", 480, 208},
              {"From 480 V to 120/240 V", 480, 240, 2},
              {"From 13.8 kV to 277/480 V", 13'800, 480}},
             {{"From 400 V to 230/400 V", 400, 400}, {"From 10 kV to 230/400 V", 10'000, 400}}});
}

extern const Programs Circuits{{"Ceiling lamp", "Lighting fixture", drawCeilingLamp},
                               {"Wall lamp", "Lighting fixture", drawWallLamp},
                               {"Switch", "Lighting device", drawSwitch},
                               {"Socket", "Electrical fixture", drawSocket},
                               {"Data outlet", "Data device", drawDataOutlet},
                               {"Smoke detector", "Fire alarm device", drawSmokeDetector},
                               {"Panel board", "Electrical equipment", drawPanelBoard},
                               {"Switchboard", "Electrical equipment", drawSwitchboard},
                               {"Transformer", "Electrical equipment", drawTransformer}};
