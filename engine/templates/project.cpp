/*
 * Fills an empty document with all that a new project starts from: phases, a level with its views,
 * materials, types, tags, settings and styles. Most of it comes from small tables, whose rows give
 * each length in inches and in millimetres, and RoundLengths picks one of the two and writes it
 * into the type's name. Rows refer to materials by name and to wall types by position, so the
 * order of calls in addProjectContent matters: materials come before what is made of them, and
 * category styles before the lines that change them.
 */
#include "engine/templates/project.h"
#include "engine/categories/Category.h"
#include "engine/circuits/content.h"
#include "engine/datums/Level.h"
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/document/ADocument.h"
#include "engine/edges/SweepHost.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/exchange/options.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/footings/ContFooting.h"
#include "engine/framing/StructuralSettings.h"
#include "engine/loads/LoadTypes.h"
#include "engine/loads/orders.h"
#include "engine/materials/MaterialElem.h"
#include "engine/networks/content.h"
#include "engine/panelSchedules/content.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/project/ProjectInfo.h"
#include "engine/results/AnalysisDisplayStyle.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/content.h"
#include "engine/site/BasePoint.h"
#include "engine/slabs/Floor.h"
#include "engine/sun/SunAndShadowSettings.h"
#include "engine/templates/RoundLengths.h"
#include "engine/texts/Text3dElem.h"
#include "engine/texts/TextElement.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/DBView.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/WallSweep.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using Tarsil::DB::DisplayUnit;

// The two widths are round measures of their own, not conversions of each other: 4 in stands
// beside 115 mm in one row and 75 in another.
struct LayerRow {
  RoundLength width;
  const char* material;
};
struct WallTypeRow {
  const char* name;
  // Counted from 0 at the outer side: 2 in the outer wall is its blockwork.
  int core;                                // which of them bears
  std::initializer_list<LayerRow> layers;  // from the outer side to the inner
};
// The stacks refer to these rows by position, so a new row belongs at the end unless their numbers
// are changed too.
static const WallTypeRow wallTypes[] = {
    {"Outer wall", 2, {{{4, 115}, "Facing brick"}, {{4, 100}, "Mineral wool"}, {{6, 150}, "Blockwork"}}},
    {"Inner wall", 1, {{{0.5, 12.5}, "Gypsum plaster"}, {{4, 75}, "Timber studs"}, {{0.5, 12.5}, "Gypsum plaster"}}},
    {"Plain wall", 0, {{{8, 200}, "Blockwork"}}},
    {"Stud wall", 1, {{{1, 25}, "Timber cladding"}, {{6, 150}, "Timber studs"}, {{0.5, 12.5}, "Gypsum plaster"}}},
    {"Concrete wall", 0, {{{8, 200}, "Cast concrete"}}},
};
struct StackRow {
  const char* name;
  int base, above;     // by their rows
  RoundLength height;  // of the base
};
// Row 0 is the outer wall and row 3 the stud wall.
static const StackRow stacks[] = {{"Brick base, studs above", 0, 3, {36, 900}}};

// Paper has the same size in both systems of units, so these lengths do not pass through
// RoundLengths.
struct PaperRow {
  const char* name;
  double width, height;
};
static constexpr PaperRow papers[] = {
    {"A3", 420 * mm, 297 * mm}, {"A2", 594 * mm, 420 * mm}, {"A1", 841 * mm, 594 * mm}};

struct TagRow {
  const char* name;
  BuiltInCategory category;
  BuiltInParameter says;
};
// Doors, windows and walls show the mark of the single element, the type tag the name of its type.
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
// The symbol is handed back open, so that callers can set sizes or tag notes on it.
static Edit<FamilySymbol> addType(ADocument& document, ElementId familyId, const char* name) {
  const auto symbol = document.add<FamilySymbol>();
  symbol->familyId = familyId;
  symbol->name = name;
  return symbol;
}

static void addSite(ADocument& document) {
  const auto site = document.add<GeoSite>();
  site->name = "Site";
  // Latitude and longitude in radians, the latter counted eastwards through the full circle:
  // 0.7106 is 40.71 degrees north, and 4.9915 is 285.99 degrees, or 74.01 west.
  site->setPlace(0.7106, 4.9915);  // New York
  document.add<GeoLocation>()->typeId = site->id();
  // Two base points are made, first the one that is not shared, then the shared one.
  for (const bool shared : {false, true}) document.add<BasePoint>()->shared = shared;
}

static void addSized(ADocument& document, ElementId familyId, const char* name, double width, double height) {
  const auto symbol = addType(document, familyId, name);
  symbol->width = width;
  symbol->height = height;
}

// What runs along walls and edges has a profile: so wide, out of them, and so high.
struct Sweeps {
  ADocument& document;
  const RoundLengths& measures;
  // Made along with the object, from the document declared above it, so that member must stay
  // first. Each Sweeps object adds a family of its own, and all profiles added through it share
  // that one.
  const ElementId familyId = addFamily(document, "Rectangular profile", BuiltInCategory::OST_ProfileFamilies);

  template<class T>
  Edit<T> add(const char* what, RoundLength width, RoundLength height, const char* material = nullptr) const {
    // Profile and type get the same name, such as "Gutter 5 x 5 in" or "Gutter 125 x 125 mm".
    const std::string name = measures.name(what, {measures(width), measures(height)});
    const auto profile = addType(document, familyId, name.c_str());
    profile->width = measures(width);
    profile->height = measures(height);
    const auto type = document.add<T>();
    type->name = name;
    type->profileId = profile->id();
    // Without a material the type keeps its unset one; a name that is given must belong to a
    // material already made.
    if (material) type->materialId = MaterialElem::find(document, material)->id();
    return type;
  }
  void addAll() const {
    add<WallSweepAttr>("Moulding", {2, 50}, {4, 100}, "Cast concrete");
    // A groove takes away from the wall, so it names no material, and its kind is changed on the
    // type that add returns.
    add<WallSweepAttr>("Groove", {1, 25}, {1, 25})->kind = WallSweepType::Reveal;
    add<FasciaAttr>("Fascia", {1, 25}, {8, 200}, "Timber cladding");
    add<GutterAttr>("Gutter", {5, 125}, {5, 125}, "Sheet metal");
    add<EdgeSlabAttr>("Slab edge", {12, 300}, {24, 600}, "Cast concrete");
  }
};

// Makes the layered types first and keeps their ids in row order, because the stacked types are
// put together from them.
static void addWallTypes(ADocument& document, const RoundLengths& measures) {
  std::vector<ElementId> made;
  for (const WallTypeRow& row : wallTypes) {
    const auto type = document.add<WallType>();
    double whole = 0;
    for (const LayerRow& l : row.layers) {
      type->layers.appendOne({measures(l.width), MaterialElem::find(document, l.material)->id()});
      whole += measures(l.width);
    }
    // The number of layers outside the bearing one, and the number inside it. The outer wall has
    // {2, 0} and the inner wall {1, 1}, so exactly one layer bears in each row.
    type->core = {row.core, type->layers.size() - 1 - row.core};
    // The name tells the whole thickness: 115 + 100 + 150 makes "Outer wall 365 mm", and 4 + 4 + 6
    // makes 14 in.
    type->name = measures.name(row.name, {whole});
    made.push_back(type->id());
  }
  for (const StackRow& row : stacks) {
    const auto type = document.add<StackedWallType>();
    type->name = row.name;
    // Only the lower tier has a height, 36 in or 900 mm. The upper one, at index 1, is the one
    // that grows.
    type->tiers = {{made[std::size_t(row.base)], measures(row.height)}, {made[std::size_t(row.above)]}};
    type->growing = 1;
    // The tiers differ in thickness, 365 mm below and 187.5 above. Lined up at the inner face,
    // they leave the step on the outside.
    type->alignment = Tarsil::DB::WallLocationLine::FinishFaceInterior;
  }
}
template<class T>
static Edit<T> addLayered(ADocument& document, const RoundLengths& measures, const char* what, const LayerRow& layer) {
  const auto type = document.add<T>();
  type->name = measures.name(what, {measures(layer.width)});
  type->layers.appendOne({measures(layer.width), MaterialElem::find(document, layer.material)->id()});
  return type;
}
// All but the strip footing have a single layer, whose width is also the size in the name, as in
// "Floor 300 mm".
static void addSlabTypes(ADocument& document, const RoundLengths& measures) {
  addLayered<FloorAttributes>(document, measures, "Floor", {{12, 300}, "Cast concrete"});
  // A foundation slab is a floor type too; this flag alone sets its kind apart.
  addLayered<FloorAttributes>(document, measures, "Foundation slab", {{8, 200}, "Cast concrete"})->isFooting = true;
  addLayered<RoofAttributesBase>(document, measures, "Roof", {{10, 250}, "Roof tiles"});
  addLayered<CeilingAttributes>(document, measures, "Ceiling", {{1, 25}, "Gypsum plaster"});
  const auto footing = document.add<ContFootingType>();
  footing->footingWidth = measures({24, 600});
  footing->thickness = measures({12, 300});
  footing->materialId = MaterialElem::find(document, "Cast concrete")->id();
  // Width comes before thickness, read back from the fields just set: "Strip footing 24 x 12 in".
  footing->name = measures.name("Strip footing", {footing->footingWidth, footing->thickness});
}

// Those that are made when somebody first needs them; here users find them before.
static void addUsualTypes(ADocument& document, const RoundLengths& measures) {
  using enum DimensionStyleType;
  GridAttributes::getOrCreateDefault(document);
  const auto letters = document.edit(document.at<TextNoteAttributes>(TextNoteAttributes::getOrCreateDefault(document)));
  const auto solid = document.edit(document.at<Text3dAttrSymbol>(Text3dAttrSymbol::getOrCreateDefault(document)));
  // The defaults stay as they are for inches. In metric units size and name are changed together,
  // so that the name keeps telling the size.
  if (measures.isMetric()) {
    letters->textSize = 2.5 * kMillimetre;
    letters->name = "2.5 mm DejaVu Sans";
    solid->textSize = 150 * kMillimetre;
    solid->name = "150 mm DejaVu Sans";
  }
  for (const DimensionStyleType style : {Linear, Angular, Radial, ArcLength})
    DimensionStyle::getOrCreateDefault(document, style);
  for (const DimensionStyleType style : {SpotElevation, SpotCoordinate})
    SpotElevationStyle::getOrCreateDefault(document, style);
}

// Expects a document without this content, since it adds its elements without looking for earlier
// ones.
void addProjectContent(ADocument& document, DisplayUnit system) {
  const RoundLengths measures{system};
  setAUnits(document, {system, {}});
  AllProjectPhases::add(document, "Existing");
  AllProjectPhases::add(document, "New construction");
  const ElementId ground = Level::create(document, 0);
  DBViewPlan::create(document, "Level 1", ground, false);
  const auto space = document.edit(document.at<DBView3d>(DBView3d::create(document, {-0.9, 1.5, -1.1})));
  space->name = "{3D}";
  space->shaded = true;
  SunAndShadowSettings::create(document, {});  // those of the document
  // Walls, slabs and sweeps find their materials by name, so this has to come before them.
  addProjectMaterials(document);
  addWallTypes(document, measures);
  const ElementId door = addFamily(document, "Single door", BuiltInCategory::OST_Doors);
  for (const auto& [width, height] :
       {std::pair(RoundLength{30, 750}, RoundLength{84, 2100}), {{36, 900}, {84, 2100}}}) {
    // The sizes serve twice, as the symbol's width and height and as its whole name: "36 x 84 in",
    // stored as 3 by 7 feet.
    const double wide = measures(width), high = measures(height);
    addSized(document, door, measures.name("", {wide, high}).c_str(), wide, high);
  }
  const ElementId titleBlock = addFamily(document, "Title block", BuiltInCategory::OST_TitleBlocks);
  for (const PaperRow& row : papers) addSized(document, titleBlock, row.name, row.width, row.height);
  addSlabTypes(document, measures);
  // The temporary object makes the profile family, then adds the five sweep types that use it.
  Sweeps{document, measures}.addAll();
  addCurtainTypes(document, measures);
  // Each tag has a family of its own, with one type of the same name whose note shows the row's
  // parameter.
  for (const TagRow& row : tags)
    addType(document, addFamily(document, row.name, row.category), row.name)->setTagNotes({{row.says}});
  addRoomContent(document);
  addCircuitContent(document, system);
  addPanelScheduleContent(document);
  addNetworkContent(document);
  addLoadOrders(document);
  addLoadTypes(document);
  addReinforcement(document, measures);
  addUsualTypes(document, measures);
  AnalysisDisplayStyle::addDefaults(document);
  EnergyDataSettings::add(document);
  // Labels of title blocks and symbols turn to this element for what the sheet itself does not
  // tell.
  document.add<ProjectInfo>();
  document.add<DocumentPreviewSettings>();
  document.add<InitialViewSettings>();
  document.add<StructuralSettings>();
  addSite(document);
  ExportSetup::addStandard(document);
  // Must stay before addProjectLines, which writes line patterns and materials into the styles of
  // categories.
  addCategoryStyles(document);
  addProjectLines(document);
}

}  // namespace Vantrel::Engine
