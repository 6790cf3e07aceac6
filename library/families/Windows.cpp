// Windows: glass in a frame. The wall below stands as high as each window's sill says.
#include "library/Draft.h"

using namespace library;

// Planes within others, each as far from its own as the parameter says.
static Draft::Corners within(Draft& d, const Draft::Corners& outer, const char* what, const Draft::Parameter& margin) {
  // The prefix keeps the planes of one set apart from those of another, such as the two sashes.
  const auto named = [&](const char* side) { return std::string(what) + side; };
  // Left, right, foot, head: users of Corners count on this order. Right and head are measured
  // back, with -1, so that a positive margin always leads inwards.
  return {d.plane(named(" left").c_str(), outer[0], margin), d.plane(named(" right").c_str(), outer[1], margin, -1),
          d.plane(named(" foot").c_str(), outer[2], margin), d.plane(named(" head").c_str(), outer[3], margin, -1)};
}

static Draft::Corners drawFrame(Draft& d) {
  const Draft::Corners hole{d.plane("Left"), d.plane("Right"), d.plane("Foot"), d.plane("Head")};
  const auto width = d.length("Frame width", 2, 50);
  // Has to come before the two formulas below, which name it.
  d.hostThickness("Frame depth");
  const Draft::Corners inner = within(d, hole, "Frame", width);
  const auto frame = d.frame(hole, inner, -d.size(2, 50), d.size(2, 50));
  // The frame reaches evenly to both sides of the middle of the wall: a depth of 8 in gives -4 to
  // 4. The depth it was drawn with serves only until then.
  d.drive(frame, BuiltInParameter::EXTRUSION_END_PARAM, d.ownFormula("Back of the frame", "Frame depth / 2"));
  d.drive(frame, BuiltInParameter::EXTRUSION_START_PARAM, d.ownFormula("Front of the frame", "-Frame depth / 2"));
  d.material("Frame material", "White paint", {frame});
  return inner;
}
static void drawGlass(Draft& d, const std::vector<Draft::Corners>& places) {
  d.thickness(1, 24);
  // One pair of formulas drives every pane, so all are equally thick. The panes are drawn at half
  // of the first thickness, 0.5 in or 12 mm to each side, and so fit the formulas from the start.
  const auto back = d.formula("Back of the glass", ParameterType::Length, "Thickness / 2"),
             front = d.formula("Front of the glass", ParameterType::Length, "-Thickness / 2");
  std::vector<Ref<Element>> panes;
  for (const Draft::Corners& between : places) {
    panes.push_back(d.upright(between, -d.size(0.5, 12), d.size(0.5, 12)));
    d.drive(panes.back(), BuiltInParameter::EXTRUSION_END_PARAM, back);
    d.drive(panes.back(), BuiltInParameter::EXTRUSION_START_PARAM, front);
  }
  d.material("Glass", "Glass", panes);
}

static void drawFixed(Draft& d) {
  // The frame is drawn first, being the argument, and its inner planes bound the one pane.
  drawGlass(d, {drawFrame(d)});
  d.types({d.width(), d.height()}, {{{24, 48}, {600, 1200}}, {{36, 48}, {900, 1200}}, {{60, 48}, {1500, 1200}}});
  d.opens("Fixed");
}

// Two sashes that meet in the middle.
static void drawCasement(Draft& d) {
  const Draft::Corners hole = drawFrame(d);
  const Draft::Plane middle = d.plane("Center (Left/Right)");
  const auto width = d.length("Sash width", 1.5, 40);
  std::vector<Draft::Corners> panes;
  std::vector<Ref<Element>> sashes;
  for (const bool right : {false, true}) {
    // Both halves share the middle plane, so the sashes meet there at any width. With sashes of
    // 1.5 in, 3 in of wood stand between the panes.
    const Draft::Corners half = right ? Draft::Corners{middle, hole[1], hole[2], hole[3]}
                                      : Draft::Corners{hole[0], middle, hole[2], hole[3]};
    // Returned planes bound the glass, which is drawn after both sashes so that one call can make
    // all panes.
    const Draft::Corners inner = within(d, half, right ? "Right sash" : "Left sash", width);
    sashes.push_back(d.frame(half, inner, -d.size(1, 25), d.size(1, 25)));
    panes.push_back(inner);
  }
  d.material("Sash material", "White paint", {sashes[0], sashes[1]});
  drawGlass(d, panes);
  d.types({d.width(), d.height()}, {{{48, 48}, {1200, 1200}}, {{60, 48}, {1500, 1200}}, {{72, 60}, {1800, 1500}}});
  d.opens("Casement");
}

extern const Programs Windows{{"Fixed window", "Window", drawFixed}, {"Casement window", "Window", drawCasement}};
