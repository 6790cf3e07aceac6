/*
 * Fills in the project information and the geographic place of the document from the projects,
 * buildings and sites of an IFC file. importProject runs the naming step and then the placing
 * step, each in its own attempt of the ledger, and tells under the file's path if one yields no
 * id. Both steps read from the source and write to the document of the same IFCImport. What the
 * file leaves empty does not overwrite what the document has.
 */
#include <algorithm>
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/store/stepText.h"
#include "engine/ifcimport/subjects.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/site/cycles.h"
#include "engine/site/GeoLocation.h"

namespace Vantrel::Engine {

static double toRadians(const std::vector<double>& angle) {  // degrees, minutes, seconds and their millionths
  double degrees = 0, unit = 1;
  // The index moves on before the next unit is chosen, so the divisors are 1, 60, 3600 and 3.6e9:
  // 52, 30, 36 gives 52.51 degrees. Missing parts count as zero.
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
    // A building lends its name only if no project has a long name, which would otherwise be
    // overwritten here.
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
    // Two zeros count as not told, since an absent latitude or longitude also reads as zero.
    if (const auto* place = document.find<GeoSite>(location->typeId);
        place && (north != 0 || east != 0) && std::abs(north) < geo::kPi / 2 && std::abs(east) <= kTurn)
      document.edit(*place)->setPlace(north, putInRange(east, kTurn));
  }
  const double north = from.getNorth().value_or(0);  // shared coordinates count from there
  // The origin is turned about the vertical axis by the same north that is added to the angle;
  // changing one without the other would pull the two apart.
  document.edit(*location)->setPosition(
      {}, {geo::Trf::turn({}, {0, 0, 1}, north).point(from.origin()), north + from.turn()});
}

void importProject(IFCImport& in, const std::string& path) {
  for (const auto step : {nameProject, placeProject}) {
    const ElementId made = in.ledger.attempt([&] {
      step(in);
      // The project information stands for the success of either step, so without it both are
      // reported as left out.
      const auto* info = in.document.only<ProjectInfo>();
      return info ? info->id() : ElementId();
    });
    if (made == ElementId()) in.ledger.tell(path, "What it says of the project and its place is left out.");
  }
}

}  // namespace Vantrel::Engine
