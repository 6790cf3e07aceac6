/*
 * Keeps the energy settings of a project, checks what they may be and works out what follows from
 * them. Reading goes through in(), which falls back on the class's prototype, so callers get
 * values even where a document has no settings. Ids that lead nowhere are not errors: the getters
 * put a level, a phase or a catalogue type in their place. addEnergyParameters offers many of the
 * fields as parameters of ProjectInfo, where each write passes canBe before the document is
 * edited.
 */
#include "engine/energy/EnergyDataSettings.h"
#include <cmath>
#include "engine/datums/Level.h"
#include "engine/elements/Properties.h"
#include "engine/energy/ConceptualConstructionType.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/project/ProjectInfo.h"
#include "engine/rooms/ConstructionSet.h"

namespace Vantrel::Engine {

using Settings = EnergyDataSettings;

const Settings& Settings::in(const ADocument& document) {
  const Settings* own = of(document);
  return own ? *own : static_cast<const Settings&>(*classOf<Settings>().prototype);
}
void Settings::add(ADocument& document) {
  // The phases must be there before this is called, or neither the settings nor the catalogue are
  // added. Calling it again does no harm, as both steps look for what exists.
  if (AllProjectPhases::of(document).empty()) return;  // it is a family
  if (!of(document)) document.add<Settings>();
  ConceptualConstructionType::addCatalogue(document);
}

// --- what values they can have

bool Settings::isInRange(double Settings::*field, double value) {
  // About 0.0026. The ranges include their ends, so the one for skylightWidth begins at the next
  // double above this, which shuts out the bound itself.
  constexpr double kNarrowest = 1.0 / 32 / 12;  // a skylight is wider than that
  static const struct {
    double Settings::*field;
    double least, most;
  } ranges[]{{&Settings::percentageGlazing, 0, 0.95},
             {&Settings::percentageSkylights, 0, 0.95},
             {&Settings::sillHeight, 0, 1000},
             {&Settings::shadeDepth, 0, 1000},
             {&Settings::skylightWidth, std::nextafter(kNarrowest, 1), 1000},
             {&Settings::massZoneCoreOffset, 0, 1000},
             {&Settings::sliverSpaceTolerance, 0, 10}};
  // Fields are told apart by their member pointers. NaN fails both comparisons and is refused here
  // as well as below.
  for (const auto& range : ranges)
    if (range.field == field) return value >= range.least && value <= range.most;
  // A field without a row above, such as outsideAirPerArea, may have any finite value from 0 up.
  return value >= 0 && std::isfinite(value);
}
bool Settings::isExportCategory(ElementId id) {
  return id == ElementId(BuiltInCategory::OST_MEPSpaces) || id == ElementId(BuiltInCategory::OST_Rooms);
}
bool Settings::isGroundPlane(ElementId id) const { return document().find<Level>(id); }
bool Settings::isProjectPhase(ElementId id) const { return document().find<ProjectPhase>(id); }
bool Settings::isConstructionSet(ElementId id) const { return document().find<ConstructionSetBase>(id); }

// --- what follows from them

ElementId Settings::getGroundPlane() const {
  // The stored id is looked up anew at each call, so one that no longer leads to a level counts as
  // not set.
  if (isGroundPlane(groundPlane)) return groundPlane;
  const Level* nearest = findNearestLevel(document(), 0);  // cellars have levels, too
  return nearest ? nearest->id() : ElementId();
}
ElementId Settings::getProjectPhase() const {
  return isProjectPhase(projectPhase) ? projectPhase : AllProjectPhases::getLastPhaseId(document());
}

using enum analysis::gbXMLExportComplexity;
bool Settings::exportsShades() const {
  // The level with mullions includes the shades, too.
  return exportComplexity == SimpleWithShadingSurfaces || exportComplexity == ComplexWithShadingSurfaces ||
         exportsMullions();
}
bool Settings::exportsSimpleCurtains() const {
  return exportComplexity == Simple || exportComplexity == SimpleWithShadingSurfaces;
}
bool Settings::exportsMullions() const { return exportComplexity == ComplexWithMullionsAndShadingSurfaces; }

ElementId Settings::getConstructionId(int part) const {
  const MassPart& known = MassPart::all()[std::size_t(part)];
  // The array may be shorter than the list of parts, so the index is tested before it is used.
  // With nothing stored for part 3, the roof, the answer is the catalogue's type for row 12. The
  // part itself must be an index into MassPart::all(), from 0 to 9.
  const auto* own = part < constructionIds.size() ? document().find<ConceptualConstructionType>(constructionIds[part])
                                                  : nullptr;
  return own ? own->id() : ConceptualConstructionType::find(document(), known.construction);
}
void Settings::setConstructionId(int part, ElementId to) {
  const auto* type = document().find<ConceptualConstructionType>(to);
  // The type must exist and its row must have the bit of this part; both are settled before the
  // array grows, so a refused call changes nothing.
  if (!type || !type->fits(MassPart::all()[std::size_t(part)].subcategory))
    throw ArgumentException("Such parts of masses cannot have this construction.", "defaultConstructionTypeId");
  while (constructionIds.size() <= part) constructionIds.appendOne(ElementId());
  // The array has been filled up with invalid ids as far as this place: setting part 4 in an empty
  // one makes five entries, and the four before it still mean the catalogue's choice.
  constructionIds[part] = to;
}

// --- parameters of the project

static const Settings& settingsOf(const ProjectInfo& info) { return Settings::in(info.document()); }
// Here get is a field or a getter without arguments; std::invoke takes both, and T is the plain
// type of what comes back.
template<auto get> static auto readSetting(const ProjectInfo& info) {
  using T = std::remove_cvref_t<std::invoke_result_t<decltype(get), const Settings&>>;
  // Without settings of its own a document shows no value, rather than that of the prototype which
  // settingsOf would give.
  return Settings::of(info.document()) ? std::optional<T>(std::invoke(get, settingsOf(info))) : std::nullopt;
}
template<auto field>
static void writeSetting(ProjectInfo& info, std::remove_cvref_t<decltype(std::declval<Settings&>().*field)> value) {
  const Settings& settings = settingsOf(info);
  // The check comes before edit, so a refused value leaves the document untouched.
  if (!settings.canBe<field>(value)) throw ArgumentOutOfRangeException("value", "The setting cannot have this value.");
  (*info.document().edit(settings)).*field = value;
}

void addEnergyParameters() {
  using enum BuiltInParameter;
  std::vector<Property>& all = classOf<ProjectInfo>().properties;
  // The list belongs to the class, not to a document, so it must be filled only once. This one
  // parameter stands for the whole set: if it is there, all have been added.
  if (std::ranges::any_of(all, [](const Property& p) { return p.id == ENERGY_ANALYSIS_PERCENTAGE_GLAZING; })) return;
  Properties<ProjectInfo> p(all);
// Reads and writes the same field. The ground plane and the phase, added after these, read through
// their getters instead, and so show the level or phase in effect even if none is stored.
#define SETTING(field, id) p.add<&readSetting<&Settings::field>, &writeSetting<&Settings::field>>(id);
  SETTING(createAnalyticalModel, ENERGY_ANALYSIS_CREATE_ANALYTICAL_MODEL)
  SETTING(massZoneCoreOffset, ENERGY_ANALYSIS_MASSZONE_COREOFFSET)
  SETTING(massZoneDividePerimeter, ENERGY_ANALYSIS_MASSZONE_DIVIDEPERIMETER)
  SETTING(percentageGlazing, ENERGY_ANALYSIS_PERCENTAGE_GLAZING)
  SETTING(percentageSkylights, ENERGY_ANALYSIS_PERCENTAGE_SKYLIGHTS)
  SETTING(sillHeight, ENERGY_ANALYSIS_SILL_HEIGHT)
  SETTING(skylightWidth, ENERGY_ANALYSIS_SKYLIGHT_WIDTH)
  SETTING(isGlazingShaded, ENERGY_ANALYSIS_GLAZING_IS_SHADED)
  SETTING(shadeDepth, ENERGY_ANALYSIS_SHADE_DEPTH)
  SETTING(buildingOperatingSchedule, ENERGY_ANALYSIS_BUILDING_OPERATING_SCHEDULE)
  SETTING(buildingHVACSystem, ENERGY_ANALYSIS_HVAC_SYSTEM)
  SETTING(buildingType, PROJECT_BUILDING_TYPE)
  SETTING(serviceType, QYN_SERVICE_TYPE_PARAM)
  SETTING(projectReportType, QYN_PROJECT_REPORTTYPE_PARAM)
  SETTING(exportComplexity, QYN_ENERGY_ANALYSIS_EXPORT_COMPLEXITY_PARAM)
  SETTING(exportDefaults, QYN_ENERGY_ANALYSIS_EXPORT_GBXML_DEFAULTS_PARAM)
  SETTING(exportCategory, QYN_ENERGY_ANALYSIS_EXPORT_CATEGORY_PARAM)
  SETTING(sliverSpaceTolerance, QYN_ENERGY_ANALYSIS_SLIVER_SPACE_TOLERANCE)
#undef SETTING
  p.add<&readSetting<&Settings::getGroundPlane>, &writeSetting<&Settings::groundPlane>>(
      QYN_ENERGY_ANALYSIS_GROUND_PLANE_PARAM);
  // An id that is not a phase is refused on writing; the fallback to the last phase works only on
  // reading.
  p.add<&readSetting<&Settings::getProjectPhase>, &writeSetting<&Settings::projectPhase>>(
      QYN_ENERGY_ANALYSIS_PROJECT_PHASE_PARAM);
}

}  // namespace Vantrel::Engine
