// The curtain walls of a new project, and what they are made of.
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/families/Family.h"
#include "engine/materials/MaterialElem.h"
#include "engine/templates/project.h"
#include "engine/templates/RoundLengths.h"

namespace Vantrel::Engine {

// An existing material of that name is returned as it stands, so colour, transparency and
// appearance count only when it is made here. The colour word has red in its lowest byte, as
// wordOf packs it for the other materials: 0xE6D8B4 is red 180, green 216, blue 230.
static ElementId materialNamed(ADocument& document, const char* name, std::uint32_t color, float transparency,
                               const char* appearance) {
  if (const MaterialElem* known = MaterialElem::find(document, name)) return known->id();
  const auto made = document.edit(document.at<MaterialElem>(MaterialElem::create(document, name)));
  made->color = color;
  made->transparency = transparency;
  made->renderingAsset = appearance;
  return made->id();
}

// Makes a family with one symbol in it. The symbol comes back still open for editing, so that the
// caller can add sizes and material.
template<class Symbol> static Edit<Symbol> addSymbol(ADocument& document, const char* family, BuiltInCategory category,
                                                     const std::string& name) {
  const auto owner = document.add<Family>();
  owner->name = family;
  owner->category = category;
  const auto symbol = document.add<Symbol>();
  symbol->familyId = owner->id();
  symbol->name = name;
  return symbol;
}

template<class Type> static void addType(ADocument& document, const std::string& name, const CurtainRules& rules) {
  const auto type = document.add<Type>();
  type->name = name;
  type->rules = rules;
}

// Glass without lines, and a front that divides itself.
void addCurtainTypes(ADocument& document, const RoundLengths& measures) {
  using enum BuiltInCategory;
  // The results are in feet for inches: a pane of 1 in becomes 1/12.
  const double pane = measures({1, 25}), wide = measures({2.5, 60}), deep = measures({5, 125});
  const auto glass = addSymbol<SysPanelFamSym>(document, "System panel", OST_CurtainWallPanels,
                                               measures.name("Glazed", {pane}));
  glass->thickness = pane;
  glass->materialId = materialNamed(document, "Glass", 0xE6D8B4, 0.6f, "glass-clear");
  // With an empty first word the name starts at the first size, as in "60 x 125 mm".
  const auto bar = addSymbol<SysMullionFamSym>(document, "Rectangular mullion", OST_CurtainWallMullions,
                                               measures.name("", {wide, deep}));
  // The width is split evenly about the grid line: 60 mm gives 30 before and 30 behind.
  bar->before = bar->behind = wide / 2;
  bar->thickness = deep;
  bar->materialId = materialNamed(document, "Aluminium", 0xB4AFAA, 0, "aluminium");
  CurtainRules plain;
  plain.furniture.panel = glass->id();
  // Copied only after the panel is set, so that the divided front is glazed too.
  CurtainRules front = plain;
  const double high = measures({96, 2400}), apart = measures({60, 1500});
  front.u = {SpacingRuleLayout::FixedDistance, high, 4};
  front.v = {SpacingRuleLayout::MaximumSpacing, apart, 4};
  front.furniture.u = front.furniture.v = {bar->id(), bar->id(), bar->id()};
  addType<CurtainWallType>(document, "Curtain wall", plain);
  addType<CurtainWallType>(document, "Shop front", front);
  addType<CurtainRoofAttributes>(document, "Sloped glazing", front);
  addType<CurtaSystemAttr>(document, "Curtain system", plain);
  // The name gives the spacing along v first, then that along u: "Curtain system 1500 x 2400 mm".
  addType<CurtaSystemAttr>(document, measures.name("Curtain system", {apart, high}), front);
}

}  // namespace Vantrel::Engine
