// How a document measures its rooms.
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/Rooms.h"

namespace Vantrel::Engine {

using Tarsil::DB::Architecture::BoundaryLocationType;

// Holds how a document measures rooms: the line their boundaries follow and whether volumes are
// computed. The static readers look up the document's one instance and, while there is none,
// answer with the default boundary and no volumes. The writer is the counterpart that fills the
// instance they read.
class RoomSettings : public ElementClass<RoomSettings, InternalElement> {
public:
  FIELD(BoundaryLocationType, boundaryLocation, {}, Concerns::Nobody);
  FIELD(bool, computesVolumes, {}, Concerns::Nobody);
  Needed getNeeded() const override { return Needed::Always; }

  static BoundaryLocationType getBoundaryLocation(const ADocument& document) {
    const auto* own = document.only<RoomSettings>();
    return own ? own->boundaryLocation : BoundaryLocationType();
  }
  static bool doesComputeVolumes(const ADocument& document) {
    const auto* own = document.only<RoomSettings>();
    return own && own->computesVolumes;
  }
  static void set(ADocument& document, BoundaryLocationType boundary, bool volumes) {
    const auto* own = document.only<RoomSettings>();
    // Edits the existing instance, or adds one first, so callers need not create it.
    const Edit<RoomSettings> settings = own ? document.edit(*own) : document.add<RoomSettings>();
    settings->boundaryLocation = boundary;
    settings->computesVolumes = volumes;
  }
};

}  // namespace Vantrel::Engine
