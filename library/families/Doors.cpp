// Doors: leaves in a frame. Walls face outwards, and doors open into the building. So whoever goes in has the right end
// of the drawing on his left. Plans show them open, with the way that they take.
#include "library/Draft.h"

using namespace library;

namespace {
// What all doors have: a frame of three sides, as deep as its wall.
struct DoorFrame {
  Draft::Plane left, right, head, face;  // its inner sides, and where it ends towards the room into which leaves open
  Ref<Extrusion> form;
};
}  // namespace

static DoorFrame drawFrame(Draft& d) {
  const Draft::Plane left = d.plane("Left"), right = d.plane("Right"), head = d.plane("Head");
  const auto width = d.length("Frame width", 2, 50);
  d.hostThickness("Frame depth");
  const auto half = d.ownFormula("Back of the frame", "Frame depth / 2");
  DoorFrame f{d.plane("Frame left", right, width, -1),
              d.plane("Frame right", left, width),
              d.plane("Frame head", head, width, -1),
              d.plane("Frame front", d.plane("Center (Front/Back)"), half, -1),
              {}};
  const double top = z(head), inner = z(f.head), deep = d.size(2.5, 62.5);
  f.form = d.upright({{x(left), 0, 0},
                      {x(f.right), 0, 0},
                      {x(f.right), 0, inner},
                      {x(f.left), 0, inner},
                      {x(f.left), 0, 0},
                      {x(right), 0, 0},
                      {x(right), 0, top},
                      {x(left), 0, top}},
                     -deep, deep);
  d.drive(f.form, BuiltInParameter::EXTRUSION_END_PARAM, half);
  d.drive(f.form, BuiltInParameter::EXTRUSION_START_PARAM, d.ownFormula("Front of the frame", "-Frame depth / 2"));
  d.material("Frame material", "White paint", {f.form});
  return f;
}

// An open leaf at its hinge, and the quarter of a circle in which it turns. The arc ends in corners of lines that stay
// in planes: so it grows with them.
static void drawSwing(Draft& d, const DoorFrame& f, const Draft::Plane& hinge, const Draft::Plane& edge,
                      const Draft::Plane& shut, const Draft::Plane& open) {
  const double from = x(hinge), inner = x(edge), to = x(shut), side = to > from ? 1 : -1;
  const double start = y(f.face), far = y(open);
  const auto draw = [&](const XYZ& a, const XYZ& b) { d.symbol(Line::get_Bound(a, b), "Panel projection"); };
  draw({from, start, 0}, {from, far, 0});
  draw({from, far, 0}, {inner, far, 0});
  draw({inner, far, 0}, {inner, start, 0});
  draw({inner, start, 0}, {from, start, 0});
  d.guide(Line::get_Bound({to, start, 0}, {to, 0, 0}));
  d.guide(Line::get_Bound({to, start, 0}, {to + side * d.size(0.5, 12), start, 0}));
  const double radius = std::abs(to - from), half = std::sqrt(0.5) * radius;
  d.symbol(Creation::Application().NewArc({to, start, 0}, {from, far, 0}, {from + half * side, start - half, 0}),
           "Opening projection");
}

// A leaf lies in the front of its frame.
static void driveLeaf(Draft& d, const std::vector<Ref<Element>>& leaves) {
  const auto back = d.ownFormula("Back of the leaf", "Thickness - Frame depth / 2");
  for (const Ref<Element>& leaf : leaves) {
    d.drive(leaf, BuiltInParameter::EXTRUSION_START_PARAM, d.parameter("Front of the frame"));
    d.drive(leaf, BuiltInParameter::EXTRUSION_END_PARAM, back);
  }
}

static void drawSingle(Draft& d) {
  const DoorFrame f = drawFrame(d);
  const auto thickness = d.thickness(1.75, 45);
  const auto leaf = d.upright({f.right, f.left, d.plane("Foot"), f.head}, -d.size(2.5, 62.5), -d.size(0.75, 17.5));
  d.hideInPlans(leaf);
  driveLeaf(d, {leaf});
  d.material("Leaf material", "Oak", {leaf});
  const auto width = d.formula("Leaf width", ParameterType::Length, "Width - 2 * Frame width");
  drawSwing(d, f, f.left, d.plane("Leaf edge", f.left, thickness, -1), f.right, d.plane("Open", f.face, width, -1));
  d.types({d.width(), d.height()},
          {{{30, 84}, {750, 2100}}, {{32, 84}, {800, 2100}}, {{36, 84}, {900, 2100}}, {{42, 84}, {1000, 2100}}});
  d.opens("Single swing left");
}

static void drawDouble(Draft& d) {
  const DoorFrame f = drawFrame(d);
  const Draft::Plane middle = d.plane("Center (Left/Right)"), foot = d.plane("Foot");
  const auto front = -d.size(2.5, 62.5), back = -d.size(0.75, 17.5);
  const auto left = d.upright({middle, f.left, foot, f.head}, front, back);
  const auto right = d.upright({f.right, middle, foot, f.head}, front, back);
  for (const auto& leaf : {left, right}) d.hideInPlans(leaf);
  const auto thickness = d.thickness(1.75, 45);
  driveLeaf(d, {left, right});
  d.material("Leaf material", "Oak", {left, right});
  const auto width = d.formula("Leaf width", ParameterType::Length, "Width / 2 - Frame width");
  const auto open = d.plane("Open", f.face, width, -1);
  drawSwing(d, f, f.left, d.plane("Left leaf", f.left, thickness, -1), middle, open);
  drawSwing(d, f, f.right, d.plane("Right leaf", f.right, thickness), middle, open);
  d.types({d.width(), d.height()}, {{{60, 84}, {1500, 2100}}, {{72, 84}, {1800, 2100}}});
  d.opens("Double door single swing");
}

// One leaf stands, the other slides behind it. Plans cut them as they are.
static void drawSliding(Draft& d) {
  const DoorFrame f = drawFrame(d);
  const Draft::Plane middle = d.plane("Center (Left/Right)"), foot = d.plane("Foot");
  const auto overlap = d.length("Overlap", 2, 50);
  const auto still = d.upright({d.plane("End of the left leaf", middle, overlap, -1), f.left, foot, f.head},
                               -d.size(1.75, 40), -d.size(0.25, 5));
  const auto sliding = d.upright({f.right, d.plane("End of the right leaf", middle, overlap), foot, f.head},
                                 d.size(0.25, 5), d.size(1.75, 40));
  d.thickness(1.5, 35);
  const auto gap = d.length("Gap", 0.25, 5), before = d.formula("Before the gap", ParameterType::Length, "-Gap");
  d.drive(still, BuiltInParameter::EXTRUSION_END_PARAM, before);
  d.drive(still, BuiltInParameter::EXTRUSION_START_PARAM,
          d.formula("Front of the left leaf", ParameterType::Length, "-Gap - Thickness"));
  d.drive(sliding, BuiltInParameter::EXTRUSION_START_PARAM, gap);
  d.drive(sliding, BuiltInParameter::EXTRUSION_END_PARAM,
          d.formula("Back of the right leaf", ParameterType::Length, "Gap + Thickness"));
  d.material("Leaf material", "Glass", {still, sliding});
  d.types({d.width(), d.height()}, {{{72, 84}, {1800, 2100}}, {{96, 84}, {2400, 2100}}});
  d.opens("Sliding to left");
}

extern const Programs Doors{
    {"Single door", "Door", drawSingle}, {"Double door", "Door", drawDouble}, {"Sliding door", "Door", drawSliding}};
