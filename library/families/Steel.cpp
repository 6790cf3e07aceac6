// What halls are built of: steel beams and tubes, the trusses that they make, and footings.
#include "library/Draft.h"

using namespace library;

// Its upper side stands at its level.
static void drawBeam(Draft& d) {
  const auto width = d.length("Width", 6, 150), height = d.length("Height", 12, 300),
             flange = d.length("Flange thickness", 0.5, 11), web = d.length("Web thickness", 0.25, 7);
  // The level is the top, so the height and the upper flange are measured down from it, with -1. A
  // higher beam grows downwards.
  const Draft::Plane middle = d.plane("Center (Front/Back)"), top = d.floor("Top");
  const auto [front, back] = d.beside("Front", "Back", middle, width);
  const auto [near, far] = d.beside("Web front", "Web back", middle, web);
  // "Upper" is the underside of the upper flange and "lower" the upper side of the lower one. For
  // 12 in with flanges of 0.5 in, the planes stand at -12, -11.5, -0.5 and 0.
  const Draft::Plane bottom = d.plane("Bottom", top, height, -1), upper = d.plane("Upper flange", top, flange, -1),
                     lower = d.plane("Lower flange", bottom, flange);
  // Numbered from front to back and from bottom to top. That order holds while the web is thinner
  // than the width and two flanges are thinner than the height; otherwise the outline below would
  // cross itself.
  const double y0 = y(front), y1 = y(near), y2 = y(far), y3 = y(back), z0 = z(bottom), z1 = z(lower), z2 = z(upper),
               z3 = z(top);
  // Twelve corners of an I, all at x = 0, in one turn: along the bottom, up the back of the web,
  // across the top and down the front. Neighbours differ in one coordinate only, so each side is
  // level or upright.
  const auto beam = d.beam({{{0, y0, z0},
                             {0, y3, z0},
                             {0, y3, z1},
                             {0, y2, z1},
                             {0, y2, z2},
                             {0, y3, z2},
                             {0, y3, z3},
                             {0, y0, z3},
                             {0, y0, z2},
                             {0, y1, z2},
                             {0, y1, z1},
                             {0, y0, z1}}});
  d.material("Material", "Steel", {beam});
  d.bears(Structure::StructuralMaterialType::Steel);
  // Values stand in the order of the parameters, first in inches, then in millimetres. The two are
  // sizes of their own, not conversions: 8 x 16 in stands beside 180 x 400 mm.
  d.types({width, height, flange, web}, {{{4, 8, 0.25, 0.25}, {100, 200, 9, 6}, d.name("4 x 8 in", "100 x 200 mm")},
                                         {{6, 12, 0.5, 0.25}, {150, 300, 11, 7}, d.name("6 x 12 in", "150 x 300 mm")},
                                         {{8, 16, 0.5, 0.5}, {180, 400, 14, 9}, d.name("8 x 16 in", "180 x 400 mm")}});
}

// About its line, as braces and the members of trusses lie.
static void drawTube(Draft& d) {
  const auto size = d.length("Size", 4, 100), wall = d.length("Wall thickness", 0.25, 6);
  // The formula knows its parameters by their names, so a name changed above must change here too.
  // A size of 4 in with walls of 0.25 in leaves 3.5 in; the wall must stay under half the size.
  const auto inner = d.formula("Inner size", ParameterType::Length, "Size - 2 * Wall thickness");
  const Draft::Plane middle = d.plane("Center (Front/Back)"), axis = d.floor("Axis");
  const auto [front, back] = d.beside("Front", "Back", middle, size);
  const auto [near, far] = d.beside("Inner front", "Inner back", middle, inner);
  // Bottom and top lie evenly about the axis, unlike those of the beam, which hangs below its
  // level.
  const auto [bottom, top] = d.beside("Bottom", "Top", axis, size);
  const auto [low, high] = d.beside("Inner bottom", "Inner top", axis, inner);
  const auto around = [](double y0, double y1, double z0, double z1) {
    return Draft::Outline{{0, y0, z0}, {0, y1, z0}, {0, y1, z1}, {0, y0, z1}};
  };
  // The first loop is the outside and the second lies within it, which leaves the tube hollow.
  const auto tube = d.beam({around(y(front), y(back), z(bottom), z(top)), around(y(near), y(far), z(low), z(high))});
  d.material("Material", "Steel", {tube});
  d.bears(Structure::StructuralMaterialType::Steel);
  d.types({size, wall}, {{{3, 0.25}, {80, 5}, d.name("3 in", "80 mm")},
                         {{4, 0.25}, {100, 6}, d.name("4 in", "100 mm")},
                         {{6, 0.25}, {150, 8}, d.name("6 in", "150 mm")}});
}

static void drawTubeColumn(Draft& d) {
  const auto wall = d.length("Wall thickness", 0.25, 8);
  // Width and Depth are used by name and not made here; only the wall is new. For 6 in with walls
  // of 0.25 in both inner sizes are 5.5 in.
  const auto innerWidth = d.formula("Inner width", ParameterType::Length, "Width - 2 * Wall thickness"),
             innerDepth = d.formula("Inner depth", ParameterType::Length, "Depth - 2 * Wall thickness");
  // The inner planes are laid out evenly about the centre planes, so the walls stay equally thick
  // when Width, Depth or the wall changes.
  const auto [left, right] = d.beside("Inner left", "Inner right", d.plane("Center (Left/Right)"), innerWidth);
  const auto [front, back] = d.beside("Inner front", "Inner back", d.plane("Center (Front/Back)"), innerDepth);
  // Outer and inner corners come in the same order: left, right, front, back. The height of 1 is
  // only a start, as the next line ties the end to the reach of the column.
  const auto column = d.rim({d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")},
                            {left, right, front, back}, 0, 1);
  d.drive(column, BuiltInParameter::EXTRUSION_END_PARAM, d.reach());
  d.material("Material", "Steel", {column});
  d.bears(Structure::StructuralMaterialType::Steel);
  d.types({d.parameter("Width"), d.parameter("Depth"), wall},
          {{{6, 6, 0.25}, {150, 150, 8}, d.name("6 in", "150 mm")},
           {{8, 8, 0.5}, {200, 200, 10}, d.name("8 in", "200 mm")},
           {{10, 10, 0.5}, {250, 250, 10}, d.name("10 in", "250 mm")}});
}

// Under the column that stands on its level.
static void drawFooting(Draft& d) {
  const auto thickness = d.length("Thickness", 18, 450);
  // The top stays at 0, where the column stands. The depth drawn here equals the first value of
  // Thickness, so the drawing and the formula below agree from the start.
  const auto footing = d.level({d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")}, -d.size(18, 450),
                               0);
  // The start of the extrusion is driven and its end is not, so a thicker footing grows downwards:
  // 24 in gives a foot at -24. The minus sign needs a formula of its own.
  d.drive(footing, BuiltInParameter::EXTRUSION_START_PARAM, d.formula("Foot", ParameterType::Length, "-Thickness"));
  d.material("Material", "Cast concrete", {footing});
  d.bears(Structure::StructuralMaterialType::Concrete);
  d.types({d.parameter("Width"), d.parameter("Depth"), thickness},
          {{{48, 48, 18}, {1200, 1200, 450}}, {{72, 72, 24}, {1800, 1800, 600}}});
}

// Six fields with a diagonal each. It is stretched to the length of its base.
static void drawFlatTruss(Draft& d) {
  constexpr int kFields = 6;
  // Six fields of 48 in make a base of 288 in, or 7200 mm from 1200.
  const double field = d.size(48, 1200), height = d.size(36, 900);
  // Nodes are numbered from 0 to kFields along x, each with a lower and an upper point.
  const auto node = [&](int i, bool isTop) { return XYZ(i * field, 0, isTop ? height : 0); };
  d.truss(node(0, false), node(kFields, false), TrussCurveType::BottomChord);
  d.truss(node(0, true), node(kFields, true), TrussCurveType::TopChord);
  // One more post than fields, since both ends have one: seven in all.
  for (int i = 0; i <= kFields; ++i) d.truss(node(i, false), node(i, true), TrussCurveType::Web);
  for (int i = 0; i < kFields; ++i) {  // each falls towards the middle
    // Field 0 runs from the top of node 0 to the foot of node 1, and field 3 from the foot of node
    // 3 to the top of node 4. The count must be even for the halves to mirror each other.
    const bool rises = i >= kFields / 2;
    d.truss(node(i, !rises), node(i + 1, rises), TrussCurveType::Web);
  }
  // There are no parameters to vary, so the lists of values are empty and only the name counts.
  d.types({}, {{{}, {}, "Flat truss"}});
}

extern const Programs Steel{{"Steel beam", "Structural framing", drawBeam},
                            {"Steel tube", "Structural framing", drawTube},
                            {"Steel tube column", "Structural column", drawTubeColumn},
                            {"Isolated footing", "Structural foundation", drawFooting},
                            {"Flat truss", "Structural truss", drawFlatTruss}};
