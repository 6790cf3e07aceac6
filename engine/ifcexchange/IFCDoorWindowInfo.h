// What exporters want to know of a door or a window: how it stands in its host. Measures are feet.
#pragma once
#include "engine/ifcexchange/ExporterIFC.h"

namespace Vantrel::Engine {

class FamilyInstance;
class FamilySymbol;

// How a door opens, as its type says in words of the schema: "Single swing left". Mirrored ones open to the other side.
IFCDoorStyleOperation operationOf(const FamilySymbol& type, bool isMirrored);

// From the axes of a door or a window to those of its placement. Its swing is told as seen along y, which has to lead
// to where it opens. That is its front, and so it is turned by half; the shape of a mirrored one opens to its back.
geo::Trf turnToOpening(bool isMirrored);

struct IFCDoorWindowInfo {
  WeakPointer<ExporterIFC> exporter{};
  ElementId hostId{}, insertId{}, levelId{};
  bool isDoor = false, flippedX = false, flippedY = false, isSymbolFlipped = false, needsOpening = false;
  double openingHeight = 0, openingWidth = 0;
  IFCDoorStyleOperation operation = IFCDoorStyleOperation::NotDefined;
  IFCAnyHandle placement{}, instance{};

  static IFCDoorWindowInfo create(ExporterIFC& exporter, const FamilyInstance& e, const FamilySymbol& type,
                                  const Element* host, ElementId overrideLevelId, const geo::Trf& trf, bool isDoor);
  IFCAnyHandle getOpening() const;  // none: it has not been written
  // The door was written before its opening: it will fill that. False: it stands in no host.
  bool setDelayedInstance(const IFCAnyHandle& made, const IFCAnyHandle& at, ElementId onLevelId);
};

}  // namespace Vantrel::Engine
