// Columns, for architects and for engineers, and beams, whose upper side stands at their level.
#include "library/Draft.h"

using namespace library;

static void drawRectangular(Draft& d) {
  const auto column = d.level({d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")}, 0, 1);
  d.drive(column, BuiltInParameter::EXTRUSION_END_PARAM, d.reach());
  d.material("Material", "Cast concrete", {column});
  d.bears(Structure::StructuralMaterialType::Concrete);
  d.types({d.parameter("Width"), d.parameter("Depth")},
          {{{12, 12}, {300, 300}}, {{18, 18}, {450, 450}}, {{12, 24}, {300, 600}}});
}

static void drawRound(Draft& d) {
  const auto diameter = d.length("Diameter", 12, 300);
  const auto radius = d.formula("Radius", ParameterType::Length, "Diameter / 2");
  const Draft::Plane edge = d.plane("Edge", d.plane("Center (Left/Right)"), radius), foot = d.floor("Foot");
  const auto column = d.round(edge, foot, d.plane("Top", foot, d.reach()));
  d.material("Material", "Cast concrete", {column});
  d.bears(Structure::StructuralMaterialType::Concrete);
  d.types({diameter}, {{{12}, {300}}, {{18}, {450}}, {{24}, {600}}});
}

static void drawBeamOf(Draft& d, const char* material, std::initializer_list<Draft::Size> sizes) {
  const auto width = d.length("Width", 6, 150), height = d.length("Height", 12, 300);
  const auto [front, back] = d.beside("Front", "Back", d.plane("Center (Front/Back)"), width);
  const Draft::Plane top = d.floor("Top");
  const auto beam = d.beam({front, back, d.plane("Bottom", top, height, -1), top});
  d.material("Material", material, {beam});
  d.types({width, height}, sizes);
}
static void drawBeam(Draft& d) {
  drawBeamOf(d, "Oak", {{{4, 8}, {100, 200}}, {{6, 12}, {150, 300}}});
  d.bears(Structure::StructuralMaterialType::Wood);
}
static void drawConcreteBeam(Draft& d) {
  drawBeamOf(d, "Cast concrete", {{{12, 18}, {300, 450}}, {{12, 24}, {300, 600}}, {{16, 32}, {400, 800}}});
  d.bears(Structure::StructuralMaterialType::Concrete);
}

extern const Programs Columns{{"Rectangular column", "Column", drawRectangular},
                              {"Round column", "Column", drawRound},
                              {"Rectangular concrete column", "Structural column", drawRectangular},
                              {"Round concrete column", "Structural column", drawRound},
                              {"Timber beam", "Structural framing", drawBeam},
                              {"Concrete beam", "Structural framing", drawConcreteBeam}};
