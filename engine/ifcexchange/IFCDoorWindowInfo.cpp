/*
 * Works out how a door or window stands in its host. create() settles its host, storey, flips, the
 * size of its hole and, for a door, how it swings. The insert and its opening may be written in
 * either order, so they meet under the insert's id in the exporter's relations: getOpening() looks
 * there, and setDelayedInstance() enters the insert there. The link to the exporter is weak, so
 * both test it first.
 */
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include <algorithm>
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/operation.h"
#include "foundation/letters.h"

namespace Vantrel::Engine {

IFCDoorStyleOperation operationOf(const FamilySymbol& type, bool isMirrored) {
  std::string word = getOperation(type);
  if (word.empty()) return IFCDoorStyleOperation::NotDefined;
  // Only one word is swapped: "single swing left" becomes "single swing right", and the else keeps
  // that from being turned back.
  if (isMirrored) {
    if (const std::size_t at = word.find("left"); at != std::string::npos) word.replace(at, 4, "right");
    else if (const std::size_t at = word.find("right"); at != std::string::npos) word.replace(at, 5, "left");
  }
  // Counts up to the first number that is no member, so the values must follow each other without
  // gaps. A word that matches none is UserDefined; only an empty one is NotDefined.
  for (int i = 1; isMember(IFCDoorStyleOperation(i)); ++i)
    if (equalIgnoringCase(nameOf(IFCDoorStyleOperation(i)), word)) return IFCDoorStyleOperation(i);
  return IFCDoorStyleOperation::UserDefined;
}

geo::Trf turnToOpening(bool isMirrored) {
  return isMirrored ? geo::Trf() : geo::Trf{{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {}};
}

IFCDoorWindowInfo IFCDoorWindowInfo::create(ExporterIFC& exporter, const FamilyInstance& e, const FamilySymbol& type,
                                            const Element* host, ElementId overrideLevelId, const geo::Trf& trf,
                                            bool isDoor) {
  IFCDoorWindowInfo info{.exporter = WeakPointer(&exporter), .insertId = e.id(), .isDoor = isDoor};
  info.hostId = host ? host->id() : e.hostId;
  info.levelId = exporter.findLevel(overrideLevelId) ? overrideLevelId : exporter.getLevelOf(e);
  info.flippedX = e.flippedX, info.flippedY = e.flippedY;
  // Two mirrorings cancel out: a mirrored element under a mirroring trf counts as not flipped.
  info.isSymbolFlipped = e.isMirrored() != trf.mirrors();
  std::vector<geo::Vec2> around;
  for (const HostOpening& hole : e.getOpenings())
    around.insert(around.end(), hole.boundary.begin(), hole.boundary.end());
  // One box around all holes: u from 1 to 4 and v from 0 to 7 give a width of 3 and a height of 7.
  // Without any boundary both stay 0 and no opening is needed, even in a host.
  if (!around.empty()) {
    const auto [left, right] = std::ranges::minmax(around, {}, &geo::Vec2::u);
    const auto [low, high] = std::ranges::minmax(around, {}, &geo::Vec2::v);
    info.openingWidth = right.u - left.u, info.openingHeight = high.v - low.v;
    info.needsOpening = info.hostId != ElementId();
  }
  if (isDoor) info.operation = operationOf(type, info.isSymbolFlipped);
  return info;
}

IFCAnyHandle IFCDoorWindowInfo::getOpening() const {
  return exporter ? exporter.ptr()->relations.findOpening(insertId) : IFCAnyHandle();
}
bool IFCDoorWindowInfo::setDelayedInstance(const IFCAnyHandle& made, const IFCAnyHandle& at, ElementId onLevelId) {
  if (!needsOpening || !exporter) return false;
  instance = made, placement = at, levelId = onLevelId;
  exporter.ptr()->relations.addInsert(insertId, made);
  return true;
}

}  // namespace Vantrel::Engine
