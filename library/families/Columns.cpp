// Columns, for architects and for engineers. They reach from level to level.
#include "library/Draft.h"

using namespace library;

static void drawRectangular(Draft& d) {
  const auto column = d.level({d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")}, 0, 1);
  d.drive(column, BuiltInParameter::EXTRUSION_END_PARAM, d.reach());
  d.material("Material", "Concrete", {column});
  d.types({d.parameter("Width"), d.parameter("Depth")},
          {{{12, 12}, {300, 300}}, {{18, 18}, {450, 450}}, {{12, 24}, {300, 600}}});
}

static void drawRound(Draft& d) {
  const auto diameter = d.length("Diameter", 12, 300);
  const auto radius = d.formula("Radius", ParameterType::Length, "Diameter / 2");
  const Draft::Plane edge = d.plane("Edge", d.plane("Center (Left/Right)"), radius), foot = d.floor("Foot");
  const auto column = d.round(edge, foot, d.plane("Top", foot, d.reach()));
  d.material("Material", "Concrete", {column});
  d.types({diameter}, {{{12}, {300}}, {{18}, {450}}, {{24}, {600}}});
}

extern const Programs Columns{{"Rectangular column", "Column", drawRectangular},
                              {"Round column", "Column", drawRound},
                              {"Rectangular concrete column", "Structural column", drawRectangular},
                              {"Round concrete column", "Structural column", drawRound}};
