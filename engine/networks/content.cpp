/*
 * Fills a project with the types, sizes, systems and settings that its networks start from.
 * addNetworkContent runs the steps, and their order matters: units have to be chosen beforehand,
 * because roundings and nominal pipe sizes depend on them, and fluids have to exist before the
 * systems that refer to one. The helpers return an open edit or an id, so that callers can set
 * further fields or link the new elements.
 */
#include "engine/networks/content.h"
#include "engine/networks/insulation.h"
#include "engine/networks/systems.h"
#include "engine/runs/classifications.h"
#include "engine/runs/fluids.h"
#include "engine/runs/pipeSettings.h"
#include "engine/runs/PipeSizes.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

template<class T> static Edit<T> addCurveType(ADocument& document, const char* name, ConnectorProfileType shape) {
  const auto type = document.add<T>();
  type->name = name;
  type->shape = shape;
  return type;
}

// Lets several pipes share one material, connection or schedule by name. The whole kind is walked,
// so of several elements with the same name the last one met is taken.
static ElementId namedOrNew(ADocument& document, const ARuntimeClass& kind, const char* name) {
  ElementId found;
  document.elements().each(kind, [&](const Element& e) {
    if (e.getName() == name) found = e.id();
  });
  if (!(found == ElementId())) return found;
  const auto made = document.add(kind);
  static_cast<ElementType&>(*made).name = name;
  return made->id();
}

static void addPipes(ADocument& document) {
  struct Row {  // a pipe, or one of its sizes
    const char *name, *material = nullptr, *connection = nullptr, *schedule = nullptr;
    double roughness = 0, inches = 0, millimetres = 0, inner = 0, outer = 0;
  };
  static constexpr Row rows[]{
#define PIPE(name, material, connection, schedule, roughness) {name, material, connection, schedule, roughness},
#define SIZE(inches, millimetres, inner, outer) \
  {nullptr, nullptr, nullptr, nullptr, 0, inches, millimetres, inner, outer},
#include "engine/networks/pipeSizes.inc"
#undef PIPE
#undef SIZE
  };
  const bool isMetric = getAUnits(document).system == Tarsil::DB::DisplayUnit::METRIC;
  const auto sizes = document.add<QynPipeSizesElem>();
  const QynPipeType* pipe = nullptr;
  // Rows depend on their order: a named row makes a pipe type, and the size rows after it belong
  // to that type until the next name. The table therefore has to begin with a named row, or pipe
  // would still be null.
  for (const Row& r : rows)
    if (r.name) {
      const auto type = addCurveType<QynPipeType>(document, r.name, ConnectorProfileType::RoundProfile);
      type->materialId = namedOrNew(document, classOf<QynPipeMaterialType>(), r.material);
      type->connectionTypeId = namedOrNew(document, classOf<QynPipeConnectionType>(), r.connection);
      type->scheduleId = namedOrNew(document, classOf<QynPipeScheduleType>(), r.schedule);
      // Roughness is kept on the material, so if two pipes share one, the later row decides.
      document.edit(document.at<QynPipeMaterialType>(type->materialId))->roughness.height = r.roughness;
      pipe = &*type;
    } else {
      // Only the nominal size follows the unit system; inner and outer diameters come from inches
      // in both. A nominal 6 inches is stored as 0.5 feet.
      const double nominal = isMetric ? r.millimetres * kMillimetre : r.inches / 12;
      sizes->add(pipe->materialId, pipe->connectionTypeId, pipe->scheduleId, {nominal, r.inner / 12, r.outer / 12});
    }
}

static void addSystems(ADocument& document) {
  // Asks for the project's only fluid type, so addFluids has to run first and leave just one.
  const ElementId water = document.only<QynFluidType>()->id();
  for (const ClassificationInfo& c : getClassifications()) {
    const ARuntimeClass& kind = c.domain == Domain::DomainHvac ? classOf<QynHvacSystemType>()
                                                               : classOf<QynPipingSystemType>();
    const auto& type = document.at<QynSystemType>(QynSystemType::create(document, kind, c.id, c.name));
    if (const auto* piping = cast<QynPipingSystemType>(&type)) document.edit(*piping)->fluidTypeId = water;
    const ElementId made = createSystem(document, type, std::string("Default ") + c.name);
    // The check for open ends passes over runs in default systems, so this mark keeps them from
    // being warned of.
    document.edit(document.at<QynSystem>(made))->isDefault = true;
  }
}

// As ducts are made and fans are chosen; else each unit has its own digits.
static void addRoundings(ADocument& document) {
  using enum UnitType;
  static constexpr struct {
    UnitType type;
    double imperial, metric;
  } rows[]{{UT_HVAC_DuctSize, 1, 1},
           {UT_HVAC_Airflow, 1, 0.1},
           {UT_HVAC_Velocity, 1, 0.1},
           {UT_HVAC_Roughness, 0.0001, 0.01},
           {UT_Piping_Roughness, 0.000001, 0.0001}};
  // Changes a copy of the units and writes it back as a whole, so units without a row here keep
  // their format.
  AUnits units = getAUnits(document);
  for (const auto& [type, imperial, metric] : rows) {
    FormatOptions how = units.getFormatOptions(type);
    how.accuracy = units.system == Tarsil::DB::DisplayUnit::METRIC ? metric : imperial;
    units.chosen[type] = how;
  }
  setAUnits(document, units);
}

void addNetworkContent(ADocument& document) {
  addRoundings(document);
  using enum ConnectorProfileType;
  addCurveType<AbsDuctType>(document, "Round duct", RoundProfile);
  addCurveType<AbsDuctType>(document, "Rectangular duct", RectProfile);
  addCurveType<AbsDuctType>(document, "Oval duct", OvalProfile);
  addCurveType<AbsFlexDuctType>(document, "Flexible duct", RoundProfile)->roughness.height = 0.003;
  addFluids(document);
  addPipes(document);
  addCurveType<QynFlexPipeType>(document, "Flexible pipe", RoundProfile);
  addCurveType<CableTrayType>(document, "Ladder tray", RectProfile);
  addCurveType<CableTrayType>(document, "Channel tray", RectProfile)->shapeType = CableTrayShape::Channel;
  addCurveType<ConduitType>(document, "Conduit", RoundProfile);
  addSystems(document);
  document.add<QynDuctInsulationType>()->name = "Mineral wool";
  document.add<QynDuctLiningType>()->name = "Mineral wool";
  document.add<QynPipeInsulationType>()->name = "Mineral wool";
  const auto settings = document.add<QynPipeSettingsElem>();
  // Slopes are stored as ratios, not percent: 0.5 becomes 0.005.
  for (const double percent : {0.0, 0.5, 1.0, 2.0, 4.0}) settings->slopes.appendOne(percent / 100);
}

}  // namespace Vantrel::Engine
