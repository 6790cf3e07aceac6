/*
 * Fills a document with the electrical types that it starts with: voltages and distribution
 * systems, wires with their table of sizes, and kinds of loads with their demand factors. The data
 * stands in constant tables, and rows or columns are chosen by the display unit. Elements refer to
 * each other by id, so what is referred to is created first. The wire tables share two indices,
 * material and temperature rating, and their order must agree everywhere.
 */
#include "engine/circuits/content.h"
#include <cmath>
#include "engine/circuits/DistributionSys.h"
#include "engine/circuits/QynWireType.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/units/volt.h"
#include "foundation/digits.h"

namespace Vantrel::Engine {

using Tarsil::DB::DisplayUnit;

// --- voltages

struct VoltageRow {
  DisplayUnit system;
  const char* name;
  // In volts; addVoltages multiplies by kVolt when it stores them.
  double actual, least, most;
};
static constexpr VoltageRow voltages[]{
    {DisplayUnit::IMPERIAL, "120", 120, 110, 130}, {DisplayUnit::IMPERIAL, "208", 208, 200, 220},
    {DisplayUnit::IMPERIAL, "240", 240, 220, 250}, {DisplayUnit::IMPERIAL, "277", 277, 260, 280},
    {DisplayUnit::IMPERIAL, "480", 480, 460, 490}, {DisplayUnit::METRIC, "230", 230, 207, 253},
    {DisplayUnit::METRIC, "400", 400, 360, 440}};
struct DistributionRow {
  DisplayUnit system;
  const char* name;
  ElectricalPhase phase;
  int wires;
  // Names of rows in voltages of the same system, letter for letter: a name that is not there
  // would silently yield an empty id. Null where there is no voltage between lines.
  const char *lineToLine, *lineToGround;
};
static constexpr DistributionRow distributions[]{
    {DisplayUnit::IMPERIAL, "120/208 Wye", ElectricalPhase::ThreePhase, 4, "208", "120"},
    {DisplayUnit::IMPERIAL, "277/480 Wye", ElectricalPhase::ThreePhase, 4, "480", "277"},
    {DisplayUnit::IMPERIAL, "120/240 Single", ElectricalPhase::SinglePhase, 3, "240", "120"},
    {DisplayUnit::METRIC, "230/400 Wye", ElectricalPhase::ThreePhase, 4, "400", "230"},
    {DisplayUnit::METRIC, "230 Single", ElectricalPhase::SinglePhase, 2, nullptr, "230"}};

static void addVoltages(ADocument& document, DisplayUnit system) {
  std::map<std::string, ElementId> byName;
  // Comes before the distribution systems, which look up their voltages in byName.
  for (const VoltageRow& row : voltages) {
    if (row.system != system) continue;
    const auto type = document.add<QynVoltageType>();
    type->name = row.name;
    type->voltage = {row.actual * kVolt, row.least * kVolt, row.most * kVolt};
    byName[row.name] = type->id();
  }
  for (const DistributionRow& row : distributions) {
    if (row.system != system) continue;
    const auto type = document.add<QynDistributionSysType>();
    type->name = row.name;
    type->phase = row.phase;
    // A single-phase system keeps the default configuration.
    if (row.phase == ElectricalPhase::ThreePhase) type->configuration = ElectricalPhaseConfiguration::Wye;
    type->numWires = row.wires;
    if (row.lineToLine) type->lineToLineId = byName[row.lineToLine];
    type->lineToGroundId = byName[row.lineToGround];
  }
}

// --- wires

constexpr int kRatings = 3, kMaterials = 2;
struct SizeRow {
  DisplayUnit system;
  const char* size;
  // By material, then by rating, as in wireMaterials and ratings. 0 means that there is no such
  // wire, and addWires leaves it out.
  double ampacity[kMaterials][kRatings];
};
static constexpr SizeRow sizes[]{
// The included file is a list of calls to these two macros: a to c are the ampacities of the first
// material at the three ratings, d to f those of the second.
#define IMPERIAL(size, a, b, c, d, e, f) {DisplayUnit::IMPERIAL, size, {{a, b, c}, {d, e, f}}},
#define METRIC(size, a, b, c, d, e, f) {DisplayUnit::METRIC, size, {{a, b, c}, {d, e, f}}},
#include "engine/circuits/wireSizes.inc"
};

// In feet. Gauges up to 4/0 are spaced evenly, above they are areas in thousands of circular mils.
static double diameterOf(DisplayUnit system, const std::string& size) {
  constexpr double inch = 1.0 / 12;
  const double number = numberIn(size);
  // Metric sizes are areas in square millimetres, so the diameter is that of a circle: 10 gives
  // the root of 12.73, about 3.57 mm.
  if (system == DisplayUnit::METRIC) return std::sqrt(number * 4 / geo::kPi) * kMillimetre;
  // A circular mil is the square of a diameter in mils: 250 stands for 250,000, whose root is 500
  // mils, or 0.5 inch.
  if (number >= 250) return std::sqrt(number / 1000) * inch;
  // The sizes with "/0" continue the gauges below 1: 1/0 counts as 0, 2/0 as -1 and 4/0 as -3.
  const double gauge = size.ends_with("/0") ? 1 - number : number;
  // Gauge 36 is 0.005 inch, and 39 steps make it 92 times as thick: 4/0 gives (36 + 3) / 39 = 1,
  // so 0.46 inch.
  return 0.005 * std::pow(92, (36 - gauge) / 39) * inch;
}

struct RatingRow {
  const char* name;
  std::initializer_list<const char*> imperial, metric;  // insulations
};
// The order is that of the columns in sizes and heats. The first insulation in a list becomes that
// of the wire types made below.
static const RatingRow ratings[kRatings]{{"60", {"TW", "UF"}, {"Rubber"}},
                                         {"75", {"THWN", "THW", "RHW", "XHHW", "USE"}, {"PVC"}},
                                         {"90", {"THHN", "THWN-2", "XHHW-2", "RHW-2"}, {"XLPE", "EPR"}}};
struct HeatRow {
  int celsius;              // up to which it holds
  double factor[kRatings];  // 0: such a wire must not lie there
};
// In ascending order of temperature. A column ends where its zeros begin: the 60 degree wires get
// no entry above 55.
static constexpr HeatRow heats[]{
    {10, {1.29, 1.2, 1.15}},  {15, {1.22, 1.15, 1.12}}, {20, {1.15, 1.11, 1.08}}, {25, {1.08, 1.05, 1.04}},
    {30, {1, 1, 1}},          {35, {0.91, 0.94, 0.96}}, {40, {0.82, 0.88, 0.91}}, {45, {0.71, 0.82, 0.87}},
    {50, {0.58, 0.75, 0.82}}, {55, {0.41, 0.67, 0.76}}, {60, {0, 0.58, 0.71}},    {65, {0, 0.47, 0.65}},
    {70, {0, 0.33, 0.58}},    {75, {0, 0, 0.5}},        {80, {0, 0, 0.41}},       {85, {0, 0, 0.29}}};
struct GroundRow {
  double ampacity;
  const char* size[kMaterials];
};
// Must ascend, because chooseWires takes the first entry that reaches the rating: copper for a
// breaker of 70 passes 60 and takes "8" from the row for 100.
static constexpr GroundRow imperialGrounds[]{{15, {"14", "12"}},     {20, {"12", "10"}},     {60, {"10", "8"}},
                                             {100, {"8", "6"}},      {200, {"6", "4"}},      {300, {"4", "2"}},
                                             {400, {"3", "1"}},      {500, {"2", "1/0"}},    {600, {"1", "2/0"}},
                                             {800, {"1/0", "3/0"}},  {1000, {"2/0", "4/0"}}, {1200, {"3/0", "250"}},
                                             {1600, {"4/0", "350"}}, {2000, {"250", "400"}}, {2500, {"350", "600"}},
                                             {4000, {"500", "750"}}, {5000, {"700", "1250"}}};
static constexpr GroundRow metricGrounds[]{
    {16, {"1.5", "2.5"}},  {20, {"2.5", "4"}},    {32, {"4", "6"}},     {40, {"6", "10"}},   {50, {"10", "16"}},
    {125, {"16", "25"}},   {160, {"25", "35"}},   {200, {"35", "50"}},  {250, {"50", "70"}}, {315, {"70", "95"}},
    {400, {"120", "185"}}, {630, {"185", "300"}}, {800, {"240", "400"}}};

struct WireMaterial {
  const char *name, *type;
  double resistivity;
  // Compared as text with the sizes in the table, so it has to be spelled as it is there.
  const char *largestImperial, *largestMetric;  // that its wires have before there are several side by side
};
static constexpr WireMaterial wireMaterials[kMaterials]{{"Copper", "Copper wire", 1.724e-8, "500", "300"},
                                                        {"Aluminium", "Aluminium wire", 2.82e-8, "750", "400"}};
static constexpr const char* conduits[]{"Steel conduit", "Plastic conduit"};

template<class T> static ElementId addType(ADocument& document, const char* name) {
  const Edit<T> made = document.add<T>();
  made->name = name;
  return made->id();
}

static void addWires(ADocument& document, DisplayUnit system) {
  const bool isMetric = system == DisplayUnit::METRIC;
  WireTemperatureRatingInfo rows[kMaterials][kRatings];
  ElementId ratingIds[kRatings];
  for (int r = 0; r < kRatings; ++r) {
    ratingIds[r] = addType<QynWireTemperatureRatingType>(document, ratings[r].name);
    // Insulations and corrections do not depend on the material, so they are made once, for the
    // first, and shared by copying.
    WireTemperatureRatingInfo& first = rows[0][r];
    for (const char* insulation : isMetric ? ratings[r].metric : ratings[r].imperial)
      first.insulations.appendOne(addType<QynWireInsulationType>(document, insulation));
    // Stored in kelvin: 30 degrees becomes 303.15. Zero factors are left out.
    for (const HeatRow& heat : heats)
      if (heat.factor[r] > 0) first.corrections.appendOne({heat.celsius + 273.15, heat.factor[r]});
    // The copy must come before the sizes are added; after that, the second material would hold
    // the sizes of the first as well as its own.
    for (int m = 1; m < kMaterials; ++m) rows[m][r] = first;
    // Keeps the order of the table, on which the search for the thinnest wire relies.
    for (const SizeRow& row : sizes)
      for (int m = 0; m < kMaterials && row.system == system; ++m)
        if (row.ampacity[m][r] > 0)
          rows[m][r].sizes.appendOne({row.size, row.ampacity[m][r], diameterOf(system, row.size), true});
  }
  const Edit<QynWireSizesElem> table = document.add<QynWireSizesElem>();
  for (const char* conduit : conduits) table->conduits.appendOne(conduit);
  constexpr int usual = 1;  // 75 °C
  for (int m = 0; m < kMaterials; ++m) {
    const WireMaterial& row = wireMaterials[m];
    const ElementId material = addType<QynWireMaterialType>(document, row.name);
    document.edit(document.at<QynWireMaterialType>(material))->resistivity = row.resistivity;
    WireMaterialInfo info;
    for (int r = 0; r < kRatings; ++r) info.ratings[ratingIds[r]] = rows[m][r];
    // The span gives both branches one type, as the two arrays differ in length.
    for (const GroundRow& ground : isMetric ? std::span<const GroundRow>(metricGrounds) : imperialGrounds)
      info.grounds.appendOne({ground.ampacity, ground.size[m]});
    table->materials[material] = info;
    const Edit<QynWireType> type = document.add<QynWireType>();
    type->name = row.type;
    // Written directly and not through the setters, which would choose a rating themselves. So the
    // ids must fit the rows just stored: rating and insulation both come from the index usual.
    type->materialId = material;
    type->temperatureRatingId = ratingIds[usual];
    type->insulationId = rows[m][usual].insulations[0];
    type->maxConductorSize = isMetric ? row.largestMetric : row.largestImperial;
    type->conduitType = conduits[0];
  }
}

// --- kinds of loads

struct LoadRow {
  const char* name;
  ElectricalLoadClassificationSpace space;
  bool isMotor;
};
// addLoads picks out "Receptacle" by its name; under another name that row would get the plain
// factor.
static constexpr LoadRow loads[]{
    {"Lighting", ElectricalLoadClassificationSpace::Lighting, false},
    {"Receptacle", ElectricalLoadClassificationSpace::Power, false},
    {"Power", ElectricalLoadClassificationSpace::Power, false},
    {"HVAC", ElectricalLoadClassificationSpace::None, false},
    {"Motor", ElectricalLoadClassificationSpace::Power, true},
    {ElectricalLoadClassification::kOther, ElectricalLoadClassificationSpace::None, false}};

// All is needed, but of sockets only the first 10 kVA, and half of the rest.
static void addLoads(ADocument& document) {
  for (const LoadRow& row : loads) {
    // Each kind has a factor of its own under the same name, made first because the kind stores
    // its id.
    const Edit<ElectricalDemandFactorDefinition> factor = document.add<ElectricalDemandFactorDefinition>();
    factor->name = row.name;
    if (std::string_view(row.name) == "Receptacle") {
      // Where the two portions meet. A load of 30 kVA counts as 10 + 20 * 0.5 = 20 kVA.
      constexpr double full = 10'000 * kVolt;
      factor->ruleType = ElectricalDemandFactorRule::LoadTablePerPortion;
      factor->addValue({0, full, 1});
      factor->addValue({full, ElectricalDemandFactorValue::unlimited, 0.5});
    } else factor->addValue({});
    const Edit<ElectricalLoadClassification> kind = document.add<ElectricalLoadClassification>();
    kind->name = row.name;
    kind->spaceLoadClass = row.space;
    kind->motor = row.isMotor;
    kind->demandFactorId = factor->id();
  }
}

// The kinds of loads are the same in both systems, so addLoads does not ask for one.
void addCircuitContent(ADocument& document, DisplayUnit system) {
  addVoltages(document, system);
  addWires(document, system);
  addLoads(document);
}

}  // namespace Vantrel::Engine
