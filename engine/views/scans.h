// The points of scans that a view shows, as a picture.
#pragma once
#include "engine/drawing/Scene.h"
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class DBView;

struct PlacedScan {
  const ADocument* model;  // this one, or one that is linked
  ElementId id;            // of the instance there
  geo::Trf placed;         // from that model into this one
};

// Asks the engines of add-ins, which may change the model meanwhile: so this comes last. What cannot be read is left
// out, and the journal says so.
void addScans(const DBView& view, std::span<const PlacedScan> scans, Scene& scene);

}  // namespace Vantrel::Engine
