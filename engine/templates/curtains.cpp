// The curtain walls of a new project, and what they are made of.
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/families/Family.h"
#include "engine/materials/MaterialElem.h"
#include "engine/templates/project.h"

namespace Vantrel::Engine {

static constexpr double kInch = 1.0 / 12;

static ElementId materialNamed(ADocument& document, const char* name, std::uint32_t color, float transparency) {
  if (const MaterialElem* known = MaterialElem::find(document, name)) return known->id();
  const auto made = document.edit(document.at<MaterialElem>(MaterialElem::create(document, name)));
  made->color = color;
  made->transparency = transparency;
  return made->id();
}

template<class Symbol>
static Edit<Symbol> addSymbol(ADocument& document, const char* family, BuiltInCategory category, const char* name) {
  const auto owner = document.add<Family>();
  owner->name = family;
  owner->category = category;
  const auto symbol = document.add<Symbol>();
  symbol->familyId = owner->id();
  symbol->name = name;
  return symbol;
}

template<class Type> static void addType(ADocument& document, const char* name, const CurtainRules& rules) {
  const auto type = document.add<Type>();
  type->name = name;
  type->rules = rules;
}

// Glass without lines, and a front that divides itself.
void addCurtainTypes(ADocument& document) {
  using enum BuiltInCategory;
  const auto glass = addSymbol<SysPanelFamSym>(document, "System panel", OST_CurtainWallPanels, "Glazed 1 in");
  glass->thickness = kInch;
  glass->materialId = materialNamed(document, "Glass", 0xE6D8B4, 0.6f);
  const auto bar = addSymbol<SysMullionFamSym>(document, "Rectangular mullion", OST_CurtainWallMullions, "2.5 x 5 in");
  bar->before = bar->behind = 1.25 * kInch;
  bar->thickness = 5 * kInch;
  bar->materialId = materialNamed(document, "Aluminium", 0xB4AFAA, 0);
  CurtainRules plain;
  plain.furniture.panel = glass->id();
  CurtainRules front = plain;
  front.u = {LineSpacing::FixedDistance, 8, 4};
  front.v = {LineSpacing::MaximumSpacing, 5, 4};
  front.furniture.u = front.furniture.v = {bar->id(), bar->id(), bar->id()};
  addType<CurtainWallType>(document, "Curtain wall", plain);
  addType<CurtainWallType>(document, "Shop front", front);
  addType<CurtainRoofAttributes>(document, "Sloped glazing", front);
  addType<CurtaSystemAttr>(document, "Curtain system", plain);
  addType<CurtaSystemAttr>(document, "Curtain system 5 x 8 ft", front);
}

}  // namespace Vantrel::Engine
