// Implemented by what lies along an edge of its neighbour, as a side of a mesh does in a wall. Both may be repeated
// together, and still the edge lies elsewhere in each place: a wall is as high as the storey there.
#pragma once
#include "engine/placement/BesideOthers.h"

namespace Vantrel::Engine {

class AtEdge : public BesideOthers {
public:
  static const AtEdge* find(const Element& e) { return dynamic_cast<const AtEdge*>(&e); }  // or null
  static bool is(const Element& e) {  // now: somebody may have moved it away from there
    const AtEdge* side = find(e);
    return side && side->getNeighbour() != ElementId();
  }
protected:
  ~AtEdge() = default;
};

}  // namespace Vantrel::Engine
