// Where elements must go so that the dimensions that hold them fit again.
#pragma once
#include "engine/dimensions/Dimension.h"
#include "engine/placement/ElementTransformUtils.h"

namespace Vantrel::Engine {

struct Conflict {
  std::vector<ElementId> dimensions;  // that contradict each other, the youngest last
  std::vector<ElementId> fixed;       // elements that they would have to move
};
struct Fitting {
  Moves moves;
  std::vector<Conflict> conflicts;  // then the moves mean nothing
};
bool fits(const Dimension& d);
Fitting fit(const std::vector<const Dimension*>& dimensions);  // the eldest first

// Where an element stands along an axis, or how far it is turned about one.
double placeOf(const Element& e, const Way& way);

}  // namespace Vantrel::Engine
