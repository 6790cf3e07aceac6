#include "engine/templates/project.h"
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/exchange/options.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/project/ProjectInfo.h"
#include "engine/site/BasePoint.h"
#include "engine/texts/TextElement.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/DBView.h"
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

static Edit<FamilySymbol> addFamily(ADocument& document, const char* name, BuiltInCategory category) {
  const auto family = document.add<Family>();
  family->name = name;
  family->category = category;
  const auto symbol = document.add<FamilySymbol>();
  symbol->familyId = family->id();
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
  ExportSetup::addStandard(document);
  for (const TagRow& row : tags) addFamily(document, row.name, row.category)->setTagNotes({{row.says}});
  TextNoteAttributes::getOrCreateDefault(document);
  document.add<ProjectInfo>();
  document.add<DocumentPreviewSettings>();
  document.add<InitialViewSettings>();
  addSite(document);
  addCategoryStyles(document);
  setAUnits(document, {});
}

}  // namespace Vantrel::Engine
