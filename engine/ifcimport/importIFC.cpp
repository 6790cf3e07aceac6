#include "engine/ifcimport/importIFC.h"
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/library.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/ifcexchange/store/stepText.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/networks/Followers.h"
#include "engine/parameters/parameters.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/project/ProjectInfo.h"
#include "engine/site/GeoLocation.h"
#include "engine/templates/project.h"
#include "engine/views/ViewKinds.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

using geo::Vec;

// --- what importers share

static constexpr std::string_view kOtherShape = "No element of its kind can have the shape that the file shows.",
                                  kOtherKind = "Things of this kind are not read.";

ElementId IFCImporter::attempt(FunctionRef<ElementId()> make) {
  // Thousands of rooms in one place, say. All others take a hundredth of it.
  const std::int64_t most = 300'000'000 + 10'000LL * from.file.count();
  if (geo::effort - effortBefore_ > most) {
    why_ = "The file asks for too much work.";
    return {};
  }
  SubTransaction whole(document);
  whole.start();
  ElementId made;
  why_ = kOtherShape;
  try {
    made = make();
    if (document.regenerate() != Err::None) made = {}, why_ = "It cannot stand there.";
  } catch (const geo::GeometryError&) {  // which speaks of curves and profiles
    made = {};
    why_ = "Its shape is too small, does not close or crosses itself.";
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
  if (made != ElementId()) return note(product, made);
  const auto [known, isFirst] = reasons_.try_emplace(product, why_);
  if (!isFirst && known->second == kOtherShape) known->second = why_;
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

void IFCImporter::tell(const std::string& path, const std::string& what) const {
  document.application().writeJournal(path + ": " + what);
}
void IFCImporter::tellLosses(const std::string& path) const {
  for (const std::string& loss : from.file.losses()) tell(path, loss);
  if (const std::size_t more = from.file.lossCount() - from.file.losses().size(); more > 0)
    tell(path, "And " + std::to_string(more) + " more.");
}

// "Desk" (2O2Fr$t4X7Zf8NOew3FNr2)
static std::string shownAs(const IFCSource& from, const IFCAnyHandle& product) {
  constexpr std::size_t kLong = 60;
  std::string name = usableName(from.textOf(product, "Name")), id = from.textOf(product, "GlobalId").substr(0, kLong);
  if (name.size() > kLong) {
    name.resize(kLong);
    while (!name.empty() && !isUtf8(name)) name.pop_back();
    name += "…";
  }
  if (name.empty()) return id.empty() ? "one without a name" : id;
  return "\"" + name + "\"" + (id.empty() ? "" : " (" + id + ")");
}

void IFCImporter::tellOmissions(const std::string& path) const {
  constexpr int kNamed = 5;
  struct Omission {
    int count = 0;
    std::string named{};
  };
  std::map<std::pair<std::string_view, std::string>, Omission> omissions;  // by entities and reasons
  for (const IFCAnyHandle& product : from.all("IfcProduct")) {
    const IFCAnyHandle whole = from.getWhole(product);
    const bool isPlace = from.file.isA(whole, "IfcSpatialStructureElement");  // a storey does not bring its rooms
    const bool cameWithIt = isMade(whole) && !isPlace && !findMade<IFCWhole>(whole);
    if (isMade(product) || cameWithIt || from.file.isA(product, "IfcPort")) continue;
    if (from.file.isA(product, "IfcSpatialStructureElement") && !isTried(product)) continue;  // that holds others
    const bool isCut = from.file.isA(product, "IfcFeatureElement");  // out of something, or together with what fills it
    if (isCut && !isTried(product)) continue;
    if (std::ranges::any_of(from.getParts(product), [&](const IFCAnyHandle& part) { return isMade(part); })) continue;
    const auto reason = reasons_.find(product);
    const bool hasShape = from.file.getHandle(product, "Representation").hasValue();
    Omission& all = omissions[{from.file.entityOf(product).name, reason != reasons_.end() ? reason->second
                                                                 : hasShape               ? std::string(kOtherKind)
                                                                                          : kNoShape}];
    if (++all.count <= kNamed) all.named += (all.count > 1 ? ", " : " ") + shownAs(from, product);
  }
  for (const auto& [what, all] : omissions)
    tell(path, std::to_string(all.count) + " " + std::string(what.first) + " left out. " + what.second + all.named +
                   (all.count > kNamed ? " and " + std::to_string(all.count - kNamed) + " more." : "."));
  for (const IFCAnyHandle& group : from.all("IfcSystem"))
    if (const auto reason = reasons_.find(group); reason != reasons_.end())
      tell(path, "System left out. " + reason->second + " " + shownAs(from, group) + ".");
  if (openJoints_ > 0) tell(path, std::to_string(openJoints_) + " joints of ducts, pipes or cables left out.");
  if (kindsOfProperties_ > 0)
    tell(path, std::to_string(kindsOfProperties_) + " kinds of properties left out. There are too many.");
  if (withoutProperties_ > 0)
    tell(path, "Properties of " + std::to_string(withoutProperties_) + " elements left out. There are too many.");
}

// --- the project and its site

static double toRadians(const std::vector<double>& angle) {  // degrees, minutes, seconds and their millionths
  double degrees = 0, unit = 1;
  for (std::size_t i = 0; i < angle.size() && i < 4; unit *= i < 3 ? 60 : 1e6) degrees += angle[i++] / unit;
  return degrees * geo::kPi / 180;
}

void IFCImporter::importProject() {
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

void IFCImporter::importLocation() {
  IFCFileOwner& file = from.file;
  const GeoLocation* location = GeoLocation::getActive(document);
  if (!location) return;
  for (const IFCAnyHandle& site : from.all("IfcSite")) {
    if (file.getHandle(site, "Representation").hasValue()) refuse(site, "The ground that it shows is not read.");
    const double north = toRadians(file.getNumbers(site, "RefLatitude")),
                 east = toRadians(file.getNumbers(site, "RefLongitude"));
    if (const auto* place = document.find<GeoSite>(location->typeId);
        place && (north != 0 || east != 0) && std::abs(north) < geo::kPi / 2 && std::abs(east) <= geo::kPi)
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
    const double told = from.lengthOf(storey, "Elevation").value_or(0);
    double height = 0;
    try {
      height = from.getPlace(storey).origin.z;
    } catch (const ApplicationException&) {}  // it is lost
    if (height == 0) height = told;
    if (std::abs(height) < geo::kLongest) storeys.emplace_back(height, storey);
    else refuse(storey, "It is too high or too low.");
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
    take(storey, [&] { return addStorey(i); });
    if (const Level* made = findMade<Level>(storey)) storeys_[storey] = made->id();
  }
}

// --- all of it

static void begin(ADocument& document, bool isInFeet) {
  const std::string usual = findFile(isInFeet ? "imperial/Default" : "metric/Default", kProjectTemplates);
  if (!usual.empty()) return DocumentFile::openTemplate(document, usual);
  Transaction first(document, "New document");
  first.start();
  addProjectContent(document, isInFeet ? Tarsil::DB::DisplayUnit::IMPERIAL : Tarsil::DB::DisplayUnit::METRIC);
  first.commit();
}

Err importIFC(ADocument& document, const std::string& path) {
  IFCFileOwner file;
  if (!file.load(path)) return Err::Unfit;
  IFCImporter importer(document, file);
  begin(document, importer.from.isInFeet());
  Transaction building(document, "Open IFC");
  building.start();
  importer.tellLosses(path);
  for (const auto step : {&IFCImporter::importProject, &IFCImporter::importLocation}) {
    const ElementId made = importer.attempt([&] {
      (importer.*step)();
      return document.only<ProjectInfo>() ? document.only<ProjectInfo>()->id() : ElementId();
    });
    if (made == ElementId()) importer.tell(path, "What it says of the project and its place is left out.");
  }
  importer.importStoreys();
  importer.importGrids();
  importer.ports.read(importer.from);
  importer.importWalls();
  importer.importSlabs();
  importer.importColumns();
  importer.importGround();
  importer.importCurtainSystems();
  importer.importWallsLeft();
  importer.importMembers();
  importer.importRuns();
  importer.importInsulations();
  importer.importFittings();
  importer.importFurniture();
  const Followers::Rest all(document);
  importer.importJoints();
  importer.importSystems();
  importer.importWholes();
  importer.importRooms();
  importer.importColors();
  importer.importProperties();
  importer.importMarks();
  importer.importKinds();
  importer.importIds();
  importer.tellOmissions(path);
  return building.commit() == TransactionStatus::Committed ? Err::None : Err::Failed;
}

}  // namespace Vantrel::Engine
