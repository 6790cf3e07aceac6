// What a new project is built of, and how that looks: a colour in space, a hatch where it is cut.
#include "engine/categories/Category.h"
#include "engine/materials/MaterialElem.h"
#include "engine/paper/Drawing.h"
#include "engine/patterns/PatternElements.h"
#include "engine/templates/project.h"

namespace Vantrel::Engine {

static constexpr double mm = kMillimetre, quarter = geo::kPi / 4;

// Weight and stiffness may be left out of a row and are then 0, as in every row but that of the
// concrete.
struct MaterialRow {
  const char* name;
  std::array<std::uint8_t, 3> color, ink;  // red, green, blue; the ink is that of the hatch
  double spacing;                          // of the hatch's lines on paper, in mm; 0: it has none
  std::initializer_list<double> angles;
  const char* appearance;            // in renderings: see engine/materials/assets.inc
  double weight = 0, stiffness = 0;  // in kN/m3 and GPa, of what bears
};
// The names are keys: the walls, slabs, sweeps and usual materials look them up and use what they
// find without a check. Whoever renames a row must change those tables and calls as well.
static const MaterialRow materials[] = {
    {"Facing brick", {196, 122, 92}, {60, 60, 60}, 1.2, {quarter}, "brick-red"},
    {"Mineral wool", {240, 214, 120}, {170, 170, 170}, 1.8, {quarter, -quarter}, ""},
    {"Blockwork", {236, 233, 226}, {90, 90, 90}, 2, {-quarter}, "concrete"},
    {"Gypsum plaster", {244, 242, 236}, {0, 0, 0}, 0, {}, "plaster"},
    {"Earth", {150, 132, 104}, {120, 100, 70}, 1.6, {quarter}, "earth"},
    {"Timber cladding", {214, 196, 160}, {120, 100, 70}, 1.4, {quarter}, "pine"},
    {"Timber studs", {244, 242, 236}, {120, 120, 120}, 0.9, {quarter}, "pine"},
    {"Cast concrete", {206, 204, 198}, {90, 90, 90}, 1.5, {quarter, -quarter}, "concrete", 24, 30},
    {"Roof tiles", {158, 92, 74}, {60, 60, 60}, 1.2, {-quarter}, "roof-tile"},
    {"Sheet metal", {158, 163, 168}, {0, 0, 0}, 0, {}, "steel"},
};

// Red goes into the lowest byte, then green, then blue. Facing brick, 196, 122, 92, becomes
// 0x5C7AC4.
static std::uint32_t wordOf(const std::array<std::uint8_t, 3>& color) {
  return color[0] | std::uint32_t(color[1]) << 8 | std::uint32_t(color[2]) << 16;
}

// Has to run before anything that finds its material by name, such as the wall types.
void addProjectMaterials(ADocument& document) {
  for (const MaterialRow& row : materials) {
    const auto made = document.edit(document.at<MaterialElem>(MaterialElem::create(document, row.name)));
    made->color = wordOf(row.color);
    made->cutPatternColor = wordOf(row.ink);
    made->renderingAsset = row.appearance;
    // Lengths count in feet while kilogram and second stay. A newton holds one metre and the
    // volume takes three away, so two factors of kFoot remain: 24 kN/m3 is stored as 24000 * kFoot
    // * kFoot.
    made->unitWeight = row.weight * 1e3 * kFoot * kFoot;
    // A pressure is a force over an area, which leaves one factor of kFoot.
    made->youngModulus1 = row.stiffness * 1e9 * kFoot;
    made->spread();
    // Plaster and sheet metal stop here, and their cut pattern id stays unset.
    if (row.spacing == 0) continue;
    FillPattern pattern(std::string(row.name), FillPatternTarget::Drafting, FillPatternHostOrientation::ToView);
    Arr<FillGrid> grids;
    // Each angle gives one set of parallel lines, so a quarter and its negative cross at right
    // angles, as in mineral wool.
    for (const double angle : row.angles) grids.appendOne(FillGrid(angle, row.spacing * mm));
    pattern.setFillGrids(grids);
    made->cutPatternId = FillPatternElement::create(document, pattern);
  }
}

// A pattern, and the categories whose projection lines are drawn with it.
struct LineRow {
  LinePattern pattern;
  std::vector<BuiltInCategory> drawn;
};
static std::vector<LineRow> lines() {
  using enum LinePatternSegmentType;
  using enum BuiltInCategory;
  // The dot has no length of its own, so the centre line repeats after 7 + 1.5 + 0 + 1.5 = 10 mm.
  return {{{"Centre line", {{Dash, 7 * mm}, {Space, 1.5 * mm}, {Dot, 0}, {Space, 1.5 * mm}}},
           {OST_Grids, OST_CenterLines, OST_DuctCurvesCenterLine, OST_FlexDuctCurvesCenterLine,
            OST_PipeCurvesCenterLine, OST_FlexPipeCurvesCenterLine, OST_CableTrayCenterLine, OST_ConduitCenterLine}},
          {{"Hidden line", {{Dash, 2 * mm}, {Space, 1 * mm}}}, {OST_HiddenLines, OST_CLines, OST_DuctLinings}},
          {{"Overhead line", {{Dash, 4 * mm}, {Space, 1.5 * mm}}}, {OST_OverheadLines, OST_DemolishedLines}}};
}

// Writes into the graphics styles of categories, which must exist by now, since neither the
// category nor its style is checked. The materials must be there too, for the second half.
void addProjectLines(ADocument& document) {
  for (const LineRow& row : lines()) {
    const ElementId pattern = LinePatternElement::create(document, row.pattern);
    for (const BuiltInCategory category : row.drawn)
      document.edit(*Category::find(document, category)->getGStyle(GraphicsStyleType::Projection))->linePatternId =
          pattern;
  }
  // What such elements are of, unless they say so.
  static constexpr std::pair<BuiltInCategory, const char*> usual[]{
      {BuiltInCategory::OST_Topography, "Earth"},
      {BuiltInCategory::OST_StructuralFoundation, "Cast concrete"},
      {BuiltInCategory::OST_EdgeSlab, "Cast concrete"}};
  // The material is set on the category's style, not on any element.
  for (const auto& [category, material] : usual)
    document.edit(*Category::find(document, category)->getGStyle(GraphicsStyleType::Projection))->materialId =
        MaterialElem::find(document, material)->id();
}

}  // namespace Vantrel::Engine
