#include "engine/ifcimport/importIFC.h"
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/library.h"
#include "engine/ifcexchange/store/stepText.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/parameters/parameters.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/project/ProjectInfo.h"
#include "engine/rooms/placing.h"
#include "engine/site/GeoLocation.h"
#include "engine/templates/project.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

using geo::Vec;

// --- what importers share

ElementId IFCImporter::attempt(FunctionRef<ElementId()> make) {
  SubTransaction whole(document);
  whole.start();
  ElementId made;
  why_ = "Nothing here is like it.";
  try {
    made = make();
    if (document.regenerate() != Err::None) made = {}, why_ = "It cannot stand there.";
  } catch (const std::exception& x) {
    made = {};
    why_ = x.what();
  }
  if (made == ElementId()) whole.rollBack();
  else whole.commit();
  return made;
}
void IFCImporter::take(const IFCAnyHandle& product, FunctionRef<ElementId()> make) {
  const ElementId made = attempt(make);
  if (made == ElementId()) reasons_.try_emplace(product, why_);
  else note(product, made);
}
void IFCImporter::each(std::string_view entity, FunctionRef<ElementId(const IFCAnyHandle&)> make) {
  for (const IFCAnyHandle& product : from.all(entity))
    if (!isMade(product)) take(product, [&] { return make(product); });
}

const Level& IFCImporter::levelOf(const IFCAnyHandle& product, double foot) const {
  const auto own = storeys_.find(from.getStorey(product));
  if (own != storeys_.end()) return document.at<Level>(own->second);
  const Level *below = nullptr, *lowest = nullptr;
  document.elements().each(classOf<Level>(), [&](const Element& e) {
    const auto& level = static_cast<const Level&>(e);
    if (!lowest || level.elevation < lowest->elevation) lowest = &level;
    if (level.elevation <= foot + geo::kShortCurve && (!below || level.elevation > below->elevation)) below = &level;
  });
  return *(below ? below : lowest);
}

void IFCImporter::tellOmissions(const std::string& path) const {
  std::map<std::string_view, std::pair<int, std::string>> omissions;  // how many, and why the first
  for (const IFCAnyHandle& product : from.all("IfcElement")) {
    if (isMade(product) || isMade(from.getWhole(product))) continue;
    const bool isCut = from.file.isA(product, "IfcFeatureElement");  // out of something, or together with what fills it
    if (isCut && !reasons_.contains(product)) continue;
    if (std::ranges::any_of(from.getParts(product), [&](const IFCAnyHandle& part) { return isMade(part); })) continue;
    const auto reason = reasons_.find(product);
    ++omissions.try_emplace(from.file.entityOf(product).name, 0, reason == reasons_.end() ? "" : " " + reason->second)
          .first->second.first;
  }
  for (const auto& [entity, omission] : omissions)
    document.application().writeJournal(path + ": " + std::to_string(omission.first) + " " + std::string(entity) +
                                        " left out." + omission.second);
}

// --- the project and its site

static double toRadians(const std::vector<double>& angle) {  // degrees, minutes, seconds and their millionths
  double degrees = 0, unit = 1;
  for (std::size_t i = 0; i < angle.size() && i < 4; unit *= i < 3 ? 60 : 1e6) degrees += angle[i++] / unit;
  return degrees * geo::kPi / 180;
}

void IFCImporter::importSite() {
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
  for (const IFCAnyHandle& building : from.all("IfcBuilding"))
    if (const IFCAnyHandle address = file.getHandle(building, "BuildingAddress"); address.hasValue())
      if (const std::string_view lines = file.read(address, "AddressLines"); lines[0] == '(')
        tell(PROJECT_ADDRESS, fromStepText(StepValues(lines).next()));

  const GeoLocation* location = GeoLocation::getActive(document);
  if (!location) return;
  for (const IFCAnyHandle& site : from.all("IfcSite")) {
    const double north = toRadians(file.getNumbers(site, "RefLatitude")),
                 east = toRadians(file.getNumbers(site, "RefLongitude"));
    if (const auto* place = document.find<GeoSite>(location->typeId);
        place && (north != 0 || east != 0) && std::abs(north) < geo::kPi / 2)
      document.edit(*place)->setPlace(north, east);
  }
  double angle = 0;
  for (const IFCAnyHandle& context : from.all("IfcGeometricRepresentationContext"))
    if (const IFCAnyHandle north = file.getHandle(context, "TrueNorth"); north.hasValue())
      if (const std::vector<double> way = file.getNumbers(north, "DirectionRatios"); way.size() > 1)
        angle = std::atan2(way[0], way[1]);
  document.edit(*location)->setPosition({}, {from.origin(), angle});
}

// The levels of the template become storeys, with their plans.
void IFCImporter::importStoreys() {
  std::vector<std::pair<double, IFCAnyHandle>> storeys;
  for (const IFCAnyHandle& storey : from.all("IfcBuildingStorey")) {
    const double height = from.getPlace(storey).origin.z;
    storeys.emplace_back(height != 0 ? height : from.lengthOf(storey, "Elevation").value_or(0), storey);
  }
  if (storeys.empty()) return;
  std::ranges::stable_sort(storeys, {}, &std::pair<double, IFCAnyHandle>::first);
  std::vector<const Level*> levels;
  document.elements().each(classOf<Level>(),
                           [&](const Element& e) { levels.push_back(static_cast<const Level*>(&e)); });
  std::ranges::stable_sort(levels, {}, &Level::elevation);
  for (std::size_t i = storeys.size(); i < levels.size(); ++i) document.remove({levels[i]->id()});
  levels.resize(std::min(levels.size(), storeys.size()));
  for (std::size_t i = 0; i < storeys.size(); ++i) {
    const auto& [height, storey] = storeys[i];
    const bool isNew = i == levels.size();
    if (isNew) levels.push_back(&document.at<Level>(Level::create(document, height)));
    const Level& level = *levels[i];
    document.edit(level)->elevation = height;
    if (const std::string name = trimmed(from.textOf(storey, "Name")); !name.empty() && !hasProhibitedChars(name)) {
      document.edit(level)->name = name;
      makeNameUnique(level);
    }
    if (isNew) DBViewPlan::create(document, level.getName(), level.id(), false);
    else
      for (const DBViewPlan* plan : document.users<&DBViewPlan::genLevelId>(level.id())) {
        document.edit(*plan)->name = level.getName();
        makeNameUnique(*plan);
      }
    storeys_[storey] = level.id();
  }
}

// --- rooms

// In the middle of the widest piece of a line through the outline.
static std::optional<geo::Vec2> pointWithin(const std::vector<geo::Curve>& outline) {
  std::vector<Vec> corners;
  double low = INFINITY, high = -INFINITY;
  for (const geo::Curve& c : outline)
    for (const Vec p : c.tessellate()) corners.push_back(p), low = std::min(low, p.y), high = std::max(high, p.y);
  const double y = low + (high - low) * 0.4871;  // seldom through a corner
  std::vector<double> crossings;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const Vec a = corners[i], b = corners[(i + 1) % corners.size()];
    if ((a.y > y) != (b.y > y)) crossings.push_back(a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y));
  }
  std::ranges::sort(crossings);
  std::optional<geo::Vec2> best;
  double widest = 0;
  for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
    if (const double width = crossings[i + 1] - crossings[i]; width > widest)
      widest = width, best = {crossings[i] + width / 2, y};
  return best;
}

void IFCImporter::importRooms() {
  const ElementId phase = AllProjectPhases::getLastPhaseId(document);
  each("IfcSpace", [&](const IFCAnyHandle& space) -> ElementId {
    const IFCBody body = from.getBody(space);
    const auto at = body.foot.empty() ? std::nullopt : pointWithin(body.foot[0]);
    if (!at) return {};
    const Level& level = levelOf(space, body.points[0].z);
    const ElementId made = addRoom(document, {.kind = RoomKind::Room, .phaseId = phase}, level.id(), *at);
    const std::string number = from.textOf(space, "Name"), name = from.textOf(space, "LongName");
    const auto room = document.edit(document.at<RoomElem>(made));
    if (!number.empty()) room->number = number;
    if (!name.empty()) room->name = name;
    return made;
  });
}

// --- all of it

static void begin(ADocument& document) {
  const std::string usual = findFile("metric/Default", kProjectTemplates);
  if (!usual.empty()) return DocumentFile::openTemplate(document, usual);
  Transaction first(document, "New document");
  first.start();
  addProjectContent(document, Tarsil::DB::DisplayUnit::METRIC);
  first.commit();
}

Err importIFC(ADocument& document, const std::string& path) {
  IFCFileOwner file;
  if (!file.load(path)) return Err::Unfit;
  begin(document);
  Transaction building(document, "Open IFC");
  building.start();
  IFCImporter importer(document, file);
  importer.importSite();
  importer.importStoreys();
  importer.importWalls();
  importer.importSlabs();
  importer.importColumns();
  importer.importFurniture();
  importer.importRooms();
  importer.importColors();
  importer.tellOmissions(path);
  return building.commit() == TransactionStatus::Committed ? Err::None : Err::Failed;
}

}  // namespace Vantrel::Engine
