// Where elements must go so that the dimensions that hold them fit again.
#pragma once
#include "engine/dimensions/Dimension.h"
#include "engine/elements/Joint.h"
#include "engine/placement/ElementTransformUtils.h"

namespace Vantrel::Engine {

struct Conflict {
  std::vector<ElementId> dimensions;  // that contradict each other, the youngest last
  std::vector<ElementId> fixed;       // elements that they would have to move
};
struct Fitting {
  Moves moves;
  std::vector<std::pair<CurveEnd, geo::Vec>> stretches;  // of lines that grow or shrink at one end
  std::vector<Conflict> conflicts;                       // then the moves mean nothing
  std::vector<ElementId> impossible;                     // dimensions that cannot hold, whatever moves: others do
  std::vector<std::pair<ElementId, double>> radii;       // of arcs that grow or shrink about their middles
};
bool fits(const Dimension& d);
Fitting fit(const std::vector<const Dimension*>& dimensions);  // the eldest first

// Who must move for a part of an element to move: the line that made it, as for the side of a floor; as a rule the
// element itself.
const Element& getMover(const Element& e, const geo::Reference& part);
const Element* getMover(const Dimension& d, int witness);  // null: it is gone

// Where the mover of a witness stands, or the end of its line that is meant, or how far it is turned.
double placeOf(const Dimension& d, int witness);

// The end of an element's line that a part of it stands for, if it can go along the axis by itself. -1: all must go.
int getFreeEnd(const Element& e, const geo::Reference& part, const geo::Vec& axis);
void stretch(const Element& e, int end, const geo::Vec& by);
bool setRadius(const Element& e, double radius);  // false: it allows no such arc

}  // namespace Vantrel::Engine
