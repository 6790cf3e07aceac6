/*
 * Writes a document as an IFC file and holds what one export shares: its storeys, the handles used
 * by many items, the element being written and what was left out. exportIFC() brings the document
 * up to date, creates the exporter and passes it through the registry to the registered writer, or
 * else to the standard one. After the writer, finish() must follow, as it adds the collected
 * relations; then the file is put in its place.
 */
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/document/wholes.h"
#include "engine/filters/filters.h"
#include "engine/hosts/Insert.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/materials/MaterialElem.h"
#include "engine/options/isBuilt.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/RoomElem.h"
#include "engine/solids/extent.h"
#include "engine/types/ElementType.h"
#include "engine/views/activeView.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

static IFCAnyHandle findIn(const std::map<ElementId, IFCAnyHandle>& all, ElementId id) {
  const auto found = all.find(id);
  return found == all.end() ? IFCAnyHandle() : found->second;
}

// --- what was asked for

std::vector<ElementId> ExporterIFC::getViewIdsToExport() const {
  return filterView_ ? std::vector{filterView_->id()} : std::vector<ElementId>();
}

bool ExporterIFC::includes(const Element& e) const {
  if (filterView_) {                                                   // it shows parts of what is divided
    const bool isThere = cast<DatumPlane>(&e) ? filterView_->shows(e)  // grids and levels go on for ever
                                              : VisibleInViewFilter(filterView_->id()).passes(e) || storey_.holds(e);
    return isThere && isBuilt(e, when_.phase, when_.option);
  }
  if (e.getCategoryId() == ElementId(BuiltInCategory::OST_Parts)) return false;  // else that itself
  // Without a view, the state of the last phase is exported; a room counts if it belongs to that
  // phase itself.
  const ElementId last = AllProjectPhases::getLastPhaseId(document_);
  const auto* room = cast<RoomElem>(&e);  // of each phase on its own
  return isBuilt(e, last) && (!room || room->phaseId == last);
}

// --- storeys

IFCLevelInfo* ExporterIFC::findLevel(ElementId id) {
  const auto found = levels_.find(id);
  return found == levels_.end() ? nullptr : &found->second;
}
// The element's own level comes first, then its host's, then one found below its lowest point,
// each if it is among the exported storeys. Failing these, the default id leads getPlacementOf()
// and relateToLevel() to the building.
ElementId ExporterIFC::getLevelOf(const Element& e) const {
  if (const ElementId own = getLevelIdOf(e); levels_.contains(own)) return own;
  const auto* insert = cast<Insert>(&e);
  const Element* host = insert ? document_.find(insert->hostId) : nullptr;
  if (host && host != &e && levels_.contains(host->levelId)) return host->levelId;
  const Level* below = findLevelBelow(document_, e.getExtent().min.z,
                                      [&](const Level& level) { return levels_.contains(level.id()); });
  return below ? below->id() : ElementId();
}
IFCAnyHandle ExporterIFC::getPlacementOf(ElementId levelId) const {
  const auto found = levels_.find(levelId);
  return found == levels_.end() ? buildingPlacement_ : found->second.placement;
}
void ExporterIFC::relateToLevel(const IFCAnyHandle& element, ElementId levelId) {
  const IFCLevelInfo* level = findLevel(levelId);
  relations.contain(level ? level->handle : building_, element);
}

// --- what is written once for many

IFCAnyHandle ExporterIFC::common(const char* entity, const Arr<double>& numbers) {
  // A reference into the map: the first request for an entity with these numbers fills the entry,
  // later ones get the same handle.
  IFCAnyHandle& known = common_[{entity, {numbers.begin(), numbers.end()}}];
  if (!known.hasValue()) known = file_.create(entity, {numbers});
  return known;
}
IFCAnyHandle ExporterIFC::findMaterialHandle(ElementId id) const { return findIn(materials_, id); }
IFCAnyHandle ExporterIFC::acquireMaterial(ElementId id) {
  const auto* material = document_.find<MaterialElem>(id);
  IFCAnyHandle found = findMaterialHandle(id);
  // An id without a material creates nothing, so the result may be an empty handle.
  if (material && !found.hasValue()) materials_[id] = found = file_.create("IfcMaterial", {material->name});
  return found;
}

IFCAnyHandle ExporterIFC::createStyle(const IFCAnyHandle& item, ElementId materialId) {
  const auto* material = document_.find<MaterialElem>(materialId);
  if (!material || !item.hasValue()) return {};
  // One style serves all items of a material, while each item gets its own IfcStyledItem.
  IFCAnyHandle& style = styles_[materialId];
  if (!style.hasValue()) {
    // Red is in the lowest byte, then come green and blue: 0x0000FF becomes 1, 0, 0.
    const auto share = [&](int shift) { return rounded((material->color >> shift & 255) / 255.0); };
    const auto color = file_.create("IfcColourRgb", {kUnset, share(0), share(8), share(16)});
    const auto looks = file_.create("IfcSurfaceStyleRendering",
                                    {color, rounded(double(material->transparency)), std::string("NOTDEFINED")},
                                    "SurfaceColour Transparency ReflectanceMethod");
    const auto surface = file_.create("IfcSurfaceStyle", {material->name, std::string("BOTH"), IFCHandles{looks}});
    style = file_.create("IfcPresentationStyleAssignment", {IFCHandles{surface}});
  }
  return file_.create("IfcStyledItem", {item, IFCHandles{style}});
}

IFCAnyHandle ExporterIFC::findSpatialElementHandle(ElementId id) const { return findIn(spatialElements_, id); }
void ExporterIFC::registerSpaceBoundingElementHandle(const IFCAnyHandle& h, ElementId id, ElementId levelId) {
  bounding_[id].push_back({levelId, h});
}
IFCAnyHandle ExporterIFC::findSpaceBoundingElementHandle(ElementId id) const {
  const auto found = bounding_.find(id);
  if (found == bounding_.end()) return {};
  // An element may have handles on several storeys; the one on the lowest is taken. A level that
  // is not exported counts as infinitely high, so it loses to a known one.
  const auto height = [&](const Bounding& b) {
    const auto level = levels_.find(b.levelId);
    return level == levels_.end() ? INFINITY : level->second.elevation;
  };
  return std::ranges::min_element(found->second, {}, height)->handle;
}
IFCTypeInfo ExporterIFC::findType(ElementId id, bool flipped) const {
  const auto found = types_.find({id, flipped});
  return found == types_.end() ? IFCTypeInfo() : found->second;
}

// --- the element that is being written

void ExporterIFC::pushExportState(const Element& e) {
  const auto* type = document_.find<ElementType>(e.typeId);
  // Each push needs its popExportState(); setMaterialId() writes to the topmost state, which
  // starts with a default id.
  states_.push_back({getElementName(e), type ? type->getFamilyName() : "", {}});
}
void ExporterIFC::popExportState() {
  if (states_.empty()) throw InvalidOperationException("No element is being exported.");
  states_.pop_back();
}
void ExporterIFC::setMaterialId(ElementId id) {
  if (states_.empty()) throw InvalidOperationException("No element is being exported.");
  states_.back().materialId = id;
}

// --- the end

std::string ExporterIFC::newGuid(ElementId element, const std::string& role) {
  const std::string name = std::to_string(element.get_IntegerValue()) + role;
  // Counts the calls for the same element and role: the first uses the role as it is, the third
  // adds 2 to it. So the ids depend on the order of the calls.
  const int others = relationsNamed_[std::hash<std::string>()(name)]++;
  return ifcGuidOf(document_, element, others > 0 ? role + std::to_string(others) : role);
}
std::string ExporterIFC::relationGuid(std::string_view role, const IFCAnyHandle& first) {
  // No element is named here, so the default id is used and the GlobalId of the first object tells
  // the relations apart.
  return newGuid({}, std::string(role) + std::string(file_.read(first, "GlobalId")));
}

void ExporterIFC::omit(const Element& e, const std::string& why) {
  // Each reason keeps its count and its first element; from three omissions finish() makes one
  // line, with the first and "2 more".
  auto& [count, first] = omissions_[why];
  if (++count == 1) first = describeElement(document_, e.id());
}

void ExporterIFC::finish() {
  // Comes before findGaps(), so that values the relations lack are reported, too.
  relations.write(*this);
  for (const auto& [why, omitted] : omissions_) {
    const auto& [count, first] = omitted;
    document_.application().writeJournal("The IFC file is without " + first +
                                         (count > 1 ? " and " + std::to_string(count - 1) + " more" : "") + ": " + why);
  }
  for (const std::string& gap : file_.findGaps())
    document_.application().writeJournal("The IFC file lacks a value that other programs expect: " + gap);
}

// --- exporters

void ExporterIFCRegistry::registerIFCExporter(const RefPtr<IExporterIFC>& exporter) {
  exporter_ = exporter;
  addIn_ = TarsilApplication::getApplication_()->activeAddIn();
}

void ExporterIFCRegistry::exportIFC(ADocument& document, ExporterIFC& exporter, const DBView* view,
                                    const DBView* filterView) const {
  const RefPtr<IExporterIFC> writer = exporter_ ? exporter_ : makeStandardExporter();  // it may register another one
  // Kept for an export that starts within another: running() must name the outer one again
  // afterwards, also when the writer throws.
  const WeakPointer<ExporterIFC> outer = running_;
  running_ = WeakPointer(&exporter);
  try {
    writer->exportIFC(document, exporter, view, filterView);
  } catch (...) {
    running_ = outer;
    throw;
  }
  running_ = outer;
}
ExporterIFC& ExporterIFCRegistry::running() const {
  if (!running_) throw InvalidOperationException("No export is running.");
  return *running_.ptr();
}

void ExporterIFCRegistry::dismiss(const AddIn& addIn) {
  // Another add-in's exporter stays; without one, exportIFC() falls back to the standard one.
  if (addIn_ == &addIn) exporter_ = nullptr;
}

void exportIFC(ADocument& document, const std::string& path, const IFCExportOptions& options) {
  if (options.fileVersion == IFCVersion::IFC2x2)
    throw InvalidOperationException("Files of the version IFC2x2 cannot be written. Choose IFC2x3.");
  // Done before views and elements are read, so that the export sees their current state.
  document.regenerate();
  const DBView* active = getActiveView(document);
  const DBView* filter = document.find<DBView>(options.filterViewId);
  // A given filter view wins over currentViewOnly, and an id that finds no view is an error
  // instead of an export without a filter.
  if (!filter && options.filterViewId != ElementId())
    throw InvalidOperationException("The view that says what is exported is not in the document.");
  if (!filter && options.currentViewOnly) filter = active;
  ExporterIFC exporter(document, options, filter);
  ExporterIFCRegistry::get().exportIFC(document, exporter, active, filter);
  exporter.finish();
  // The path is used for the first time here, so an exception before leaves a file there as it
  // was.
  replaceFile(path, [&](const std::string& fresh) { exporter.file().write(fresh, headerOf(document)); });
}

}  // namespace Vantrel::Engine
