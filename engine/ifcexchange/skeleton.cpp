// What every IFC file begins with: who wrote it, its units, and the building down to its storeys.
#include <ctime>
#include "engine/datums/Level.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/site/GeoLocation.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/DBView.h"
#include "engine/views/viewPhase.h"

namespace Vantrel::Engine {

// Also the author in addOrigin, where the project names none.
static const std::string kProgram = "Tarsil";

// A missing ProjectInfo, a value that is not text and an empty text all lead to the fallback, so
// callers that give none can test for an empty string.
static std::string factOf(const ADocument& document, BuiltInParameter id, const std::string& otherwise = {}) {
  const ProjectInfo* info = document.only<ProjectInfo>();
  const ParameterValue value = info ? getParameterValue(*info, id) : ParameterValue();
  const auto* text = std::get_if<std::string>(&value);
  return text && !text->empty() ? *text : otherwise;
}
IFCFileOwner::Header headerOf(const ADocument& document) {
  return {document.getFileName(), factOf(document, BuiltInParameter::PROJECT_AUTHOR), "", kProgram};
}

ExporterIFC::ExporterIFC(ADocument& document, const IFCExportOptions& options, const DBView* filterView)
    : document_(document),
      options_(options),
      filterView_(filterView),
      storey_(filterView),
      when_(filterView ? standpointOf(*filterView) : Standpoint()),
      kinds_(document, options.familyMappingFile),
      scale_(linearScaleOf(document)) {
  // The order is fixed: addBuilding needs the owner history and the contexts from the first two,
  // and addStoreys hangs its storeys on the building and its placement.
  addOrigin();
  addContexts();
  addBuilding();
  addStoreys();
}

void ExporterIFC::addOrigin() {
  const std::string author = factOf(document_, BuiltInParameter::PROJECT_AUTHOR, kProgram);
  const auto firm = file_.create("IfcOrganization", {kProgram}, "Name");
  const auto person = file_.create("IfcPerson", {author}, "FamilyName");
  const auto user = file_.create("IfcPersonAndOrganization", {person, firm});
  const auto program = file_.create("IfcApplication", {firm, std::string("1"), kProgram, kProgram});
  // One owner history serves the project, site, building and storeys, which all refer to this
  // handle.
  ownerHistory_ = file_.create("IfcOwnerHistory", {user, program, std::string("NOCHANGE"), int(std::time(nullptr))},
                               "OwningUser OwningApplication ChangeAction CreationDate");
}

void ExporterIFC::addContexts() {
  const auto origin = file_.create("IfcCartesianPoint", {Arr<double>{0, 0, 0}});
  const auto axes = file_.create("IfcAxis2Placement3D", {origin});
  const auto north = file_.create("IfcDirection", {Arr<double>{0, 1}});  // the site is turned against it
  const auto context = [&](const char* type, int dimensions) {
    return file_.create("IfcGeometricRepresentationContext",
                        {kUnset, std::string(type), dimensions, 1e-5, axes, north});
  };
  model_ = context("Model", 3);
  plan_ = context("Plan", 2);
}

// Rounding once, on the total, lets carries run through all parts. 51.5 degrees gives 51, 30, 0,
// 0. Division cuts towards zero, so -0.5 gives 0, -30, 0, 0 and keeps its sign in the minutes.
static Arr<int> toDegrees(double radians) {  // with minutes, seconds and their millionths, all of one sign
  const auto total = std::llround(radians * 180 / geo::kPi * 3600e6);
  return {int(total / 3600000000), int(total / 60000000 % 60), int(total / 1000000 % 60), int(total % 1000000)};
}

// 1 leaves lengths in feet, kFoot turns them into metres. addBuilding reads a scale of exactly 1
// as the sign that the units of the file are feet.
double linearScaleOf(const ADocument& document) {
  return getAUnits(document).system == Tarsil::DB::DisplayUnit::IMPERIAL ? 1 : kFoot;
}

static IFCHandles addUnits(IFCFileOwner& file, bool isInFeet) {
  IFCHandles units;
  const auto add = [&](const char* kind, const char* name) {
    return file.create("IfcSIUnit", {std::string(kind), kUnset, std::string(name)});
  };
  const struct {
    const char *kind, *metric, *imperial, *measure;
  } lengths[]{{"LENGTHUNIT", "METRE", "FOOT", "IfcLengthMeasure"},
              {"AREAUNIT", "SQUARE_METRE", "SQUARE FOOT", "IfcAreaMeasure"},
              {"VOLUMEUNIT", "CUBIC_METRE", "CUBIC FOOT", "IfcVolumeMeasure"}};
  // Counts along with the rows, so length, area and volume must stay in this order: it is both the
  // exponent of the length and the power of kFoot. With 0.3048 metres to the foot, a square foot
  // is 0.0929 square metres.
  int dimensions = 0;
  for (const auto& [kind, metric, imperial, measure] : lengths) {
    ++dimensions;
    // In a file in feet the metric unit is still written, as what the converted one is measured
    // in.
    IFCAnyHandle unit = add(kind, metric);
    if (isInFeet) {
      const auto exponents = file.create("IfcDimensionalExponents", {dimensions, 0, 0, 0, 0, 0, 0});
      const auto size = file.create("IfcMeasureWithUnit", {IFCTyped{measure, std::pow(kFoot, dimensions)}, unit});
      unit = file.create("IfcConversionBasedUnit", {exponents, std::string(kind), std::string(imperial), size});
    }
    units.appendOne(unit);
  }
  // These are the same for both systems. The radian is what the angles of arcs in shapes.cpp count
  // in.
  const char* const others[][2] = {{"PLANEANGLEUNIT", "RADIAN"},
                                   {"ELECTRICCURRENTUNIT", "AMPERE"},
                                   {"ELECTRICVOLTAGEUNIT", "VOLT"},
                                   {"POWERUNIT", "WATT"}};
  for (const auto& [kind, name] : others) units.appendOne(add(kind, name));
  return units;
}

void ExporterIFC::addBuilding() {
  const IFCHandles units = addUnits(file_, scale_ == 1);
  project_ = file_.create(
      "IfcProject",
      {ifcGuidOf(document_, {}), ownerHistory_, factOf(document_, BuiltInParameter::PROJECT_NUMBER, "Project"),
       factOf(document_, BuiltInParameter::PROJECT_STATUS, "New"), IFCHandles{model_, plan_},
       file_.create("IfcUnitAssignment", {units})},
      "GlobalId OwnerHistory Name Phase RepresentationContexts UnitsInContext");
  if (const std::string name = factOf(document_, BuiltInParameter::PROJECT_NAME); !name.empty())
    file_.set(project_, "LongName", name);

  // Site and building have no element of their own and share the empty id, so the name of the
  // entity is passed along to tell their GUIDs apart.
  const auto spatial = [&](const char* entity, const std::string& name, const IFCAnyHandle& placement) {
    return file_.create(entity,
                        {ifcGuidOf(document_, {}, entity), ownerHistory_, name, placement, std::string("ELEMENT")},
                        "GlobalId OwnerHistory Name ObjectPlacement CompositionType");
  };
  const GeoLocation* location = GeoLocation::getActive(document_);
  // Placements form a chain: the site stands in the world, moved by the active location if there
  // is one, the building in the site, and each storey in the building.
  const IFCAnyHandle ground = place({}, location ? location->fromInternalTrf() : geo::Trf());
  const IFCIds* known = document_.only<IFCIds>();
  // A name kept in IFCIds wins, unless it is empty. For the building the next choice is the
  // project's name, then kNamelessBuilding.
  const auto nameOr = [&](std::string IFCIds::*own, const std::string& otherwise) {
    return known && !(known->*own).empty() ? known->*own : otherwise;
  };
  site_ = spatial("IfcSite", nameOr(&IFCIds::siteName, "Site"), ground);
  if (const auto* place = location ? document_.find<GeoSite>(location->typeId) : nullptr) {
    file_.set(site_, "RefLatitude", toDegrees(place->latitude));
    // The remainder brings the angle between -π and π: 350 degrees becomes -10.
    file_.set(site_, "RefLongitude", toDegrees(std::remainder(place->longitude, 2 * geo::kPi)));  // west is below zero
    if (!place->placeName.empty()) file_.set(site_, "LongName", place->placeName);
  }
  buildingPlacement_ = place(ground, {});
  const std::string name = factOf(document_, BuiltInParameter::PROJECT_NAME, kNamelessBuilding);
  building_ = spatial("IfcBuilding", nameOr(&IFCIds::buildingName, name), buildingPlacement_);
  if (const std::string address = factOf(document_, BuiltInParameter::PROJECT_ADDRESS); !address.empty())
    file_.set(building_, "BuildingAddress",
              file_.create("IfcPostalAddress", {Arr<std::string>{address}}, "AddressLines"));
  relations.addPart(project_, site_);
  relations.addPart(site_, building_);
}

void ExporterIFC::addStoreys() {
  std::vector<const Level*> levels;
  document_.each<Level>([&](const Level& level) {
    if (includes(level) || !filterView_) levels.push_back(&level);
  });
  if (levels.empty())  // a view may hide them
    document_.each<Level>([&](const Level& level) { levels.push_back(&level); });
  // The search for heights below relies on this order, and the lowest of several levels with one
  // GUID becomes the storey.
  std::ranges::stable_sort(levels, {}, &Level::elevation);
  std::map<std::string, ElementId> storeys;  // several levels may have come from one
  std::vector<const Level*> others;
  // A GlobalId may occur only once in a file, so just the first level with a GUID is written. The
  // others are set aside and get their entry at the end.
  std::erase_if(levels, [&](const Level* level) {
    const bool isFirst = storeys.emplace(ifcGuidOf(document_, level->id()), level->id()).second;
    if (!isFirst) others.push_back(level);
    return !isFirst;
  });
  for (std::size_t i = 0; i < levels.size(); ++i) {
    const Level& level = *levels[i];
    IFCLevelInfo& info = levels_[level.id()];
    info.elevation = level.elevation;
    // Looks for the next level that is really higher: with elevations 0, 0 and 10 both lower ones
    // get a height of 10. The topmost finds none.
    for (std::size_t next = i + 1; next < levels.size() && info.height == 0; ++next)
      info.height = levels[next]->elevation - level.elevation;
    info.placement = place(buildingPlacement_, geo::Trf::move({0, 0, level.elevation}));
    info.handle = file_.create("IfcBuildingStorey",
                               {ifcGuidOf(document_, level.id()), ownerHistory_, level.getName(), info.placement,
                                std::string("ELEMENT"), toFile(level.elevation)},
                               "GlobalId OwnerHistory Name ObjectPlacement CompositionType Elevation");
    relations.addPart(building_, info.handle);
  }
  // Must follow the loop, as it copies finished entries: a level that was set aside leads to the
  // same storey handle and placement as the one written for it.
  for (const Level* level : others) levels_[level->id()] = levels_.at(storeys.at(ifcGuidOf(document_, level->id())));
}

}  // namespace Vantrel::Engine
