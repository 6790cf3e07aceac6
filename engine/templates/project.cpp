#include "engine/templates/project.h"
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/edges/SweepHost.h"
#include "engine/exchange/options.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/footings/ContFooting.h"
#include "engine/materials/MaterialElem.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/project/ProjectInfo.h"
#include "engine/roofs/Roof.h"
#include "engine/site/BasePoint.h"
#include "engine/slabs/Floor.h"
#include "engine/sun/SunAndShadowSettings.h"
#include "engine/texts/TextElement.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/DBView.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/WallSweep.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

static constexpr double inch = 1.0 / 12;

struct LayerRow {
  double width;
  const char* material;
};
struct WallTypeRow {
  const char* name;
  std::initializer_list<LayerRow> layers;  // from the outer side to the inner
};
static const WallTypeRow wallTypes[] = {
    {"Outer wall 14 in", {{4 * inch, "Facing brick"}, {4 * inch, "Mineral wool"}, {6 * inch, "Blockwork"}}},
    {"Inner wall 5 in", {{0.5 * inch, "Gypsum plaster"}, {4 * inch, "Timber studs"}, {0.5 * inch, "Gypsum plaster"}}},
    {"Plain wall 8 in", {{8 * inch, "Blockwork"}}},
};

struct SymbolRow {
  const char* name;
  double width, height;
};
struct FamilyRow {
  const char* name;
  BuiltInCategory category;
  std::initializer_list<SymbolRow> types;
};
static const FamilyRow families[] = {
    {"Single door",
     BuiltInCategory::OST_Doors,
     {{"30 x 84 in", 30 * inch, 84 * inch}, {"36 x 84 in", 36 * inch, 84 * inch}}},
    {"Title block",
     BuiltInCategory::OST_TitleBlocks,
     {{"A3", 420 * mm, 297 * mm}, {"A2", 594 * mm, 420 * mm}, {"A1", 841 * mm, 594 * mm}}},
};

struct TagRow {
  const char* name;
  BuiltInCategory category;
  BuiltInParameter says;
};
static const TagRow tags[] = {
    {"Door tag", BuiltInCategory::OST_DoorTags, BuiltInParameter::ALL_MODEL_MARK},
    {"Window tag", BuiltInCategory::OST_WindowTags, BuiltInParameter::ALL_MODEL_MARK},
    {"Wall tag", BuiltInCategory::OST_WallTags, BuiltInParameter::ALL_MODEL_MARK},
    {"Type tag", BuiltInCategory::OST_MultiCategoryTags, BuiltInParameter::ALL_MODEL_TYPE_NAME},
    {"Material tag", BuiltInCategory::OST_MaterialTags, BuiltInParameter::MATERIAL_NAME},
};

static ElementId addFamily(ADocument& document, const char* name, BuiltInCategory category) {
  const auto family = document.add<Family>();
  family->name = name;
  family->category = category;
  return family->id();
}
static Edit<FamilySymbol> addType(ADocument& document, ElementId familyId, const char* name) {
  const auto symbol = document.add<FamilySymbol>();
  symbol->familyId = familyId;
  symbol->name = name;
  return symbol;
}

static void addSite(ADocument& document) {
  const auto site = document.add<GeoSite>();
  site->name = "Site";
  site->setPlace(0.7106, 4.9915);  // New York
  document.add<GeoLocation>()->typeId = site->id();
  for (const bool shared : {false, true}) document.add<BasePoint>()->shared = shared;
}

// What runs along walls and edges has a profile: so wide, out of them, and so high.
template<class T>
static Edit<T> addSweepType(ADocument& document, ElementId familyId, const char* name, double width, double height) {
  const auto profile = addType(document, familyId, name);
  profile->width = width;
  profile->height = height;
  const auto type = document.add<T>();
  type->name = name;
  type->profileId = profile->id();
  return type;
}

static void addSweepTypes(ADocument& document) {
  const ElementId id = addFamily(document, "Rectangular profile", BuiltInCategory::OST_ProfileFamilies);
  addSweepType<WallSweepAttr>(document, id, "Moulding 2 x 4 in", 2 * inch, 4 * inch);
  addSweepType<WallSweepAttr>(document, id, "Groove 1 x 1 in", inch, inch)->kind = WallSweepType::Reveal;
  addSweepType<FasciaAttr>(document, id, "Fascia 1 x 8 in", inch, 8 * inch);
  addSweepType<GutterAttr>(document, id, "Gutter 5 x 5 in", 5 * inch, 5 * inch);
  addSweepType<EdgeSlabAttr>(document, id, "Slab edge 12 x 24 in", 12 * inch, 24 * inch);
}

template<class T> static Edit<T> addLayered(ADocument& document, const char* name, const LayerRow& layer) {
  const auto type = document.add<T>();
  type->name = name;
  type->layers.appendOne({layer.width, MaterialElem::find(document, layer.material)->id()});
  return type;
}

void addProjectContent(ADocument& document) {
  AllProjectPhases::add(document, "Existing");
  AllProjectPhases::add(document, "New construction");
  const ElementId ground = Level::create(document, 0);
  DBViewPlan::create(document, "Level 1", ground, false);
  const auto space = document.edit(document.at<DBView3d>(DBView3d::create(document, {-0.9, 1.5, -1.1})));
  space->name = "{3D}";
  space->shaded = true;
  SunAndShadowSettings::create(document, {});  // those of the document
  addProjectMaterials(document);
  for (const WallTypeRow& row : wallTypes) {
    const auto type = document.add<WallType>();
    type->name = row.name;
    for (const LayerRow& l : row.layers)
      type->layers.appendOne({l.width, MaterialElem::find(document, l.material)->id()});
  }
  for (const FamilyRow& row : families) {
    const ElementId family = addFamily(document, row.name, row.category);
    for (const SymbolRow& type : row.types) {
      const auto symbol = addType(document, family, type.name);
      symbol->width = type.width;
      symbol->height = type.height;
    }
  }
  addLayered<FloorAttributes>(document, "Floor 12 in", {12 * inch, "Cast concrete"});
  addLayered<FloorAttributes>(document, "Foundation slab 8 in", {8 * inch, "Cast concrete"})->isFooting = true;
  addLayered<RoofAttributesBase>(document, "Roof 10 in", {10 * inch, "Roof tiles"});
  document.add<ContFootingType>()->name = "Strip footing 24 x 12 in";
  addSweepTypes(document);
  addCurtainTypes(document);
  for (const TagRow& row : tags)
    addType(document, addFamily(document, row.name, row.category), row.name)->setTagNotes({{row.says}});
  TextNoteAttributes::getOrCreateDefault(document);
  document.add<ProjectInfo>();
  document.add<DocumentPreviewSettings>();
  document.add<InitialViewSettings>();
  addSite(document);
  ExportSetup::addStandard(document);
  addCategoryStyles(document);
  addProjectLines(document);
  setAUnits(document, {});
}

}  // namespace Vantrel::Engine
