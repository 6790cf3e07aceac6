/*
 * Helpers that live for a stretch of an export: they place an element relative to its storey,
 * shift the exporter's coordinates for a while, and gather the products written. They hold the
 * exporter weakly and look it up at each use. Placements and shifts compensate each other, so
 * geometry moved one way is placed back the other way. Gathered products go up to a parent wrapper
 * on destruction, while their relations to storeys are made at once.
 */
#include "engine/ifcexchange/scopes.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/RoomElem.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Trf;

// For calls that can't do without the exporter: they throw once it is gone.
static ExporterIFC& runningExport(const WeakPointer<ExporterIFC>& exporter) {
  if (!exporter) throw InvalidObjectException("The export is over.");
  return *exporter.ptr();
}

// --- placements

IFCAPIPlacementSetter::IFCAPIPlacementSetter(ExporterIFC& exporter, const Element& e, const Trf* offset,
                                             const Trf* orientation, ElementId overrideLevelId)
    : exporter_(&exporter),
      levelId_(exporter.findLevel(overrideLevelId) ? overrideLevelId : exporter.getLevelOf(e)) {
  // An override that the exporter doesn't know has already given way to the element's own level.
  // Without any level the elevation is 0.
  const IFCLevelInfo* level = exporter.findLevel(levelId_);
  const double elevation = elevationOf(level);
  // The storey's placement already holds the elevation, so it is taken off: an offset to 12 ft on
  // a storey at 10 ft leaves 2. The orientation acts first, then the offset.
  Trf place = Trf::move({0, 0, -elevation});
  if (offset) place = place * *offset;
  if (orientation) place = place * *orientation;
  placement_ = exporter.place(exporter.getPlacementOf(levelId_), place);
  offset_ = exporter.toFile(elevation);
  const geo::Extent box = e.getExtent();
  // Negative for what reaches below its storey: a bottom at 9.5 ft on a storey at 10 gives -0.5
  // ft, in file units.
  if (!box.isEmpty()) baseOffset_ = exporter.toFile(box.min.z - elevation);
}
ExporterIFC& IFCAPIPlacementSetter::exporter() const { return runningExport(exporter_); }

// Finds the room of the last phase around the middle of the element's box. Without one, or if it
// has no handle in the file, the id is empty and the placement stays as it was.
ElementId IFCAPIPlacementSetter::updateRoomRelativeCoordinates(const Element& e, IFCAnyHandle& placement) const {
  const geo::Extent box = e.getExtent();
  ExporterIFC& running = exporter();
  const RoomElem* room = box.isEmpty() ? nullptr
                                       : findRoomAt(running.document(), box.middle(), RoomKind::Room,
                                                    AllProjectPhases::getLastPhaseId(running.document()));
  const IFCAnyHandle space = room ? running.findSpatialElementHandle(room->id()) : IFCAnyHandle();
  if (!space.hasValue()) return {};
  const IFCAnyHandle in = space.file().getHandle(space, "ObjectPlacement");
  const double feet = 1 / running.getLinearScale();
  // Undoing the room's total leaves the element where it was: with the room at x = 4 and the
  // element at 6, the new placement says 2.
  placement = running.place(in, *totalTrfOf(in, feet).inverse() * totalTrfOf(placement_, feet));
  return room->id();
}

// --- transforms

void IFCAPITmpTrfSetter::end() {
  // Puts back the whole saved shift, so nested setters must end in reverse order. A second call
  // does nothing.
  if (exporter_) exporter_.ptr()->shift = before_;
  exporter_ = {};
}
void IFCAPITmpTrfSetter::initialize(ExporterIFC& exporter, const Trf& trf) {
  // Ends its own earlier shift first, or that would be saved as the one to restore.
  end();
  exporter_ = WeakPointer(&exporter);
  before_ = exporter.shift;
  exporter.shift = trf * before_;
}
void IFCAPITmpTrfSetter::initializeFromBoundingBox(ExporterIFC& exporter, const geo::Outline& box,
                                                   IFCExportBodyParams& body) {
  if (box.isEmpty()) return;
  // The box's lowest corner becomes the origin and the placement takes up the move, so both must
  // change together.
  initialize(exporter, Trf::move(-box.min));
  body.placement = exporter.placeAlike(body.placement, Trf::move(box.min));
}

// --- products

IFCAPIProductWrapper::~IFCAPIProductWrapper() {
  if (!parent_) return;
  // Only the objects go up: relating them again would double what the add methods did.
  for (const auto& [object, params] : objects_) parent_.ptr()->addObject(object, params ? &*params : nullptr);
}
std::vector<IFCAnyHandle> IFCAPIProductWrapper::getAllObjects() const {
  std::vector<IFCAnyHandle> all;
  for (const auto& [object, params] : objects_) all.push_back(object);
  return all;
}
const IFCExportBodyParams* IFCAPIProductWrapper::findParams(const IFCAnyHandle& element) const {
  const auto found = objects_.find(element);
  return found == objects_.end() || !found->second ? nullptr : &*found->second;
}
void IFCAPIProductWrapper::addObject(const IFCAnyHandle& object, const IFCExportBodyParams* params) {
  auto& known = objects_[object];
  // Adding an object again without params keeps those it had, also when a child wrapper hands it
  // up.
  if (params) known = *params;
}
void IFCAPIProductWrapper::addSpace(const IFCAnyHandle& space, const IFCLevelInfo& level,
                                    const IFCExportBodyParams* params, bool relate) {
  addObject(space, params);
  // A room is made a part of its storey, whereas elements and notes are related as its contents.
  if (relate && relatesToLevels_) runningExport(exporter_).relations.addPart(level.handle, space);
}
void IFCAPIProductWrapper::addElement(const IFCAnyHandle& element, const IFCAPIPlacementSetter& setter,
                                      const IFCExportBodyParams* params, bool relate) {
  addObject(element, params);
  if (relate && relatesToLevels_) runningExport(exporter_).relateToLevel(element, setter.getLevelId());
}
void IFCAPIProductWrapper::addAnnotation(const IFCAnyHandle& note, const IFCLevelInfo* level, bool relate) {
  addObject(note);
  // Asked for even if nothing is to be related, so a note always needs a running export. Without a
  // level it goes to the building.
  ExporterIFC& exporter = runningExport(exporter_);
  if (relate && relatesToLevels_) exporter.relations.contain(level ? level->handle : exporter.getBuilding(), note);
}

}  // namespace Vantrel::Engine
