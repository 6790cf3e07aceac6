#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/store/stepText.h"
#include "engine/ifcimport/subjects.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/site/cycles.h"
#include "engine/site/GeoLocation.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

static double toRadians(const std::vector<double>& angle) {  // degrees, minutes, seconds and their millionths
  double degrees = 0, unit = 1;
  for (std::size_t i = 0; i < angle.size() && i < 4; unit *= i < 3 ? 60 : 1e6) degrees += angle[i++] / unit;
  return degrees * geo::kPi / 180;
}

static void nameProject(IFCImport& in) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  using enum BuiltInParameter;
  IFCFileOwner& file = from.file;
  const auto* info = document.only<ProjectInfo>();
  const auto tell = [&](BuiltInParameter id, const std::string& text) {
    if (info && !text.empty()) setParameterValue(*info, id, text);
  };
  for (const IFCAnyHandle& project : from.all("IfcProject")) {
    tell(PROJECT_NUMBER, from.textOf(project, "Name"));
    tell(PROJECT_NAME, from.textOf(project, "LongName"));
    tell(PROJECT_STATUS, from.textOf(project, "Phase"));
  }
  for (const IFCAnyHandle& building : from.all("IfcBuilding")) {
    const auto hasName = [&](const IFCAnyHandle& project) { return !from.textOf(project, "LongName").empty(); };
    const std::string name = from.textOf(building, "Name");
    if (name != kNamelessBuilding && std::ranges::none_of(from.all("IfcProject"), hasName)) tell(PROJECT_NAME, name);
    if (const IFCAnyHandle address = file.getHandle(building, "BuildingAddress"); address.hasValue())
      if (const std::string_view lines = file.read(address, "AddressLines"); lines[0] == '(')
        tell(PROJECT_ADDRESS, fromStepText(StepValues(lines).next()));
  }
}

static void placeProject(IFCImport& in) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  IFCFileOwner& file = from.file;
  const GeoLocation* location = GeoLocation::getActive(document);
  if (!location) return;
  for (const IFCAnyHandle& site : from.all("IfcSite")) {
    const double north = toRadians(file.getNumbers(site, "RefLatitude")),
                 east = toRadians(file.getNumbers(site, "RefLongitude"));
    if (const auto* place = document.find<GeoSite>(location->typeId);
        place && (north != 0 || east != 0) && std::abs(north) < geo::kPi / 2 && std::abs(east) <= kTurn)
      document.edit(*place)->setPlace(north, putInRange(east, kTurn));
  }
  const double north = from.getNorth().value_or(0);  // shared coordinates count from there
  document.edit(*location)->setPosition(
      {}, {geo::Trf::turn({}, {0, 0, 1}, north).point(from.origin()), north + from.turn()});
}

void importProject(IFCImport& in, const std::string& path) {
  for (const auto step : {nameProject, placeProject}) {
    const ElementId made = in.ledger.attempt([&] {
      step(in);
      const auto* info = in.document.only<ProjectInfo>();
      return info ? info->id() : ElementId();
    });
    if (made == ElementId()) in.ledger.tell(path, "What it says of the project and its place is left out.");
  }
}

void importStoreys(IFCImport& in) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  std::vector<std::pair<double, IFCAnyHandle>> storeys;
  for (const IFCAnyHandle& storey : from.all("IfcBuildingStorey")) {
    const double told = from.lengthOf(storey, "Elevation").value_or(0);
    double height = 0;
    try {
      height = from.getPlace(storey).origin.z;
    } catch (const ApplicationException&) {}  // it is lost
    if (height == 0 && std::abs(told - from.origin().z) > geo::kShortCurve)
      height = told;  // else it is that of the site
    if (std::abs(height) < geo::kLongest) storeys.emplace_back(height, storey);
    else in.ledger.refuse(storey, "It is too high or too low.");
  }
  if (storeys.empty()) return;
  std::ranges::stable_sort(storeys, {}, &std::pair<double, IFCAnyHandle>::first);
  std::vector<const Level*> levels;
  document.elements().each(classOf<Level>(),
                           [&](const Element& e) { levels.push_back(static_cast<const Level*>(&e)); });
  std::ranges::stable_sort(levels, {}, &Level::elevation);
  for (std::size_t i = storeys.size(); i < levels.size(); ++i) document.remove({levels[i]->id()});
  levels.resize(std::min(levels.size(), storeys.size()));
  std::set<bool> kinds{false};  // of plans that each storey has
  document.elements().each(classOf<DBViewPlan>(), [&](const Element& plan) {
    if (!static_cast<const DBViewPlan&>(plan).isTemplate)
      kinds.insert(static_cast<const DBViewPlan&>(plan).isCeilingPlan);
  });
  const auto callIt = [&](const Level& level, const std::string& name) {  // and its plans
    document.edit(level)->name = name;
    for (const DBViewPlan* plan : document.users<&DBViewPlan::genLevelId>(level.id()))
      document.edit(*plan)->name = name;
  };
  const auto addStorey = [&](std::size_t i) {
    const auto& [height, storey] = storeys[i];
    const bool isNew = i >= levels.size();
    const Level& level = isNew ? document.at<Level>(Level::create(document, height)) : *levels[i];
    document.edit(level)->elevation = height;
    if (const std::string name = trimmed(from.textOf(storey, "Name")); !name.empty() && !hasProhibitedChars(name)) {
      for (std::size_t later = i + 1; later < levels.size(); ++later)  // which gets another one itself
        if (levels[later]->getName() == name) callIt(*levels[later], level.getName());
      callIt(level, name);
      makeNameUnique(level);
    }
    if (isNew)
      for (const bool isCeilingPlan : kinds) DBViewPlan::create(document, level.getName(), level.id(), isCeilingPlan);
    else
      for (const DBViewPlan* plan : document.users<&DBViewPlan::genLevelId>(level.id())) {
        document.edit(*plan)->name = level.getName();
        makeNameUnique(*plan);
      }
    return level.id();
  };
  for (std::size_t i = 0; i < storeys.size(); ++i) {
    const IFCAnyHandle storey = storeys[i].second;
    in.ledger.take(storey, [&] { return addStorey(i); });
  }
}

}  // namespace Vantrel::Engine
