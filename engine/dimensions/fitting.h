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
struct Stretch {  // of a line that grows or shrinks at one end
  CurveEnd end;
  geo::Vec way;
  double to;                     // how far along the way it ends then
  std::vector<CurveEnd> joined;  // others that end there, too
};
using Stretches = std::vector<Stretch>;
struct Fitting {
  Moves moves;
  Stretches stretches;
  std::vector<Conflict> conflicts;                  // then the moves mean nothing
  std::vector<ElementId> impossible;                // dimensions that cannot hold, whatever moves: others do
  std::vector<std::pair<ElementId, double>> radii;  // of arcs that grow or shrink about their middles
};
bool fits(const Dimension& d);
Fitting fit(const std::vector<const Dimension*>& dimensions);  // the eldest first

// Who made a part of an element: the line of its sketch, what stands in a hole; as a rule the element itself.
const Element& getMaker(const Element& e, const geo::Reference& part);

// What must move for a part of an element to go along an axis, or to turn about it.
struct Mover {
  const Element* element;  // who made it; for an end that leans on another element, that one
  int end;                 // of its line, which grows or shrinks there; -1: all of it goes
  geo::Vec axis;           // of its own way: square to the line on which an end leans
};
Mover getMover(const Element& e, const geo::Reference& part, const Way& way);
std::optional<Mover> getMover(const Dimension& d, int witness);  // none: it is gone

bool isEndOfLine(const Element& e, const geo::Reference& part);
// Where a line ends whose end face leans, or is filled by others. None: the part is no such face.
std::optional<double> getEndOfLine(const Element& e, const geo::Reference& part, const geo::Vec& axis);

// Where that stands which a witness measures, or the end of its line that is meant, or how far it is turned. Who has
// left it was moved by a user.
double placeOf(const Dimension& d, int witness);

// Who ends there, too, goes along. False: nothing would be left of it.
bool stretch(const Element& e, int end, const geo::Vec& by);
bool stretchEach(const ADocument& document, const Stretches& all);  // after others were moved for the same reason
bool setRadius(const Element& e, double radius);                    // false: it allows no such arc

}  // namespace Vantrel::Engine
