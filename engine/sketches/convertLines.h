// Lines of the model become lines of a view, or of a family's symbol, and back.
#pragma once
#include "engine/sketches/CurveElem.h"

namespace Vantrel::Engine {

class DBView;

// Whether lines can be drawn in the plane of the view at all.
bool canConvertLineInDBView(const DBView& view);
// Whether these lines of views can be drawn in that one: they belong to one view, which looks the same way.
bool isSelectionConvertible(const DBView& view, const std::vector<ElementId>& ids);

struct ConvertedLines {
  std::vector<ElementId> made;        // in the order of the old ones, whose places they take
  std::vector<ElementId> tooShort;    // seen from the view, they are hardly more than a point
  std::vector<ElementId> impossible;  // curves that stand askew to the view, and those of sketches
};
// Draws each of them anew in the plane of the view, as it is seen there. Unless all can be, nothing changes.
ConvertedLines convertLines(const DBView& view, const std::vector<ElementId>& ids, CurveElementType kind);

}  // namespace Vantrel::Engine
