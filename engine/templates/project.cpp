#include "engine/templates/project.h"
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/edges/SweepHost.h"
#include "engine/exchange/options.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/footings/ContFooting.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/DBView.h"
#include "engine/walls/WallSweep.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

static constexpr double inch = 1.0 / 12;

struct WallTypeRow {
  const char* name;
  std::initializer_list<double> layers;  // thicknesses, from the outer side to the inner
};
static const WallTypeRow wallTypes[] = {
    {"Outer wall 14 in", {4 * inch, 4 * inch, 6 * inch}},
    {"Inner wall 5 in", {0.5 * inch, 4 * inch, 0.5 * inch}},
    {"Plain wall 8 in", {8 * inch}},
};

struct DoorRow {
  const char* name;
  double width, height;
};
static const DoorRow doors[] = {
    {"30 x 84 in", 30 * inch, 84 * inch},
    {"36 x 84 in", 36 * inch, 84 * inch},
};

// What runs along walls and edges has a profile: so wide, out of them, and so high.
template<class T>
static Edit<T> addSweepType(ADocument& document, ElementId familyId, const char* name, double width, double height) {
  const auto profile = document.add<FamilySymbol>();
  profile->name = name;
  profile->familyId = familyId;
  profile->width = width;
  profile->height = height;
  const auto type = document.add<T>();
  type->name = name;
  type->profileId = profile->id();
  return type;
}

static void addSweepTypes(ADocument& document) {
  const auto family = document.add<Family>();
  family->name = "Rectangular profile";
  family->category = BuiltInCategory::OST_ProfileFamilies;
  const ElementId id = family->id();
  addSweepType<WallSweepAttr>(document, id, "Moulding 2 x 4 in", 2 * inch, 4 * inch);
  addSweepType<WallSweepAttr>(document, id, "Groove 1 x 1 in", inch, inch)->kind = WallSweepType::Reveal;
  addSweepType<FasciaAttr>(document, id, "Fascia 1 x 8 in", inch, 8 * inch);
  addSweepType<GutterAttr>(document, id, "Gutter 5 x 5 in", 5 * inch, 5 * inch);
  addSweepType<EdgeSlabAttr>(document, id, "Slab edge 12 x 24 in", 12 * inch, 24 * inch);
}

template<class T> static Edit<T> addLayered(ADocument& document, const char* name, double width) {
  const auto type = document.add<T>();
  type->name = name;
  type->layers.appendOne({width, {}});
  return type;
}

void addProjectContent(ADocument& document) {
  AllProjectPhases::add(document, "Existing");
  AllProjectPhases::add(document, "New construction");
  Level::create(document, 0);
  document.add<DBView>()->name = "Level 1";
  document.add<DBView3d>()->name = "{3D}";
  for (const WallTypeRow& row : wallTypes) {
    const auto type = document.add<WallType>();
    type->name = row.name;
    for (double width : row.layers) type->layers.appendOne({width, {}});
  }
  addLayered<FloorAttributes>(document, "Floor 12 in", 12 * inch);
  addLayered<FloorAttributes>(document, "Foundation slab 8 in", 8 * inch)->isFooting = true;
  addLayered<RoofAttributesBase>(document, "Roof 10 in", 10 * inch);
  document.add<ContFootingType>()->name = "Strip footing 24 x 12 in";
  const auto family = document.add<Family>();
  family->name = "Single door";
  family->category = BuiltInCategory::OST_Doors;
  for (const DoorRow& row : doors) {
    const auto symbol = document.add<FamilySymbol>();
    symbol->name = row.name;
    symbol->familyId = family->id();
    symbol->width = row.width;
    symbol->height = row.height;
  }
  addSweepTypes(document);
  ExportSetup::addStandard(document);
  addCategoryStyles(document);
  setAUnits(document, {});
}

}  // namespace Vantrel::Engine
