// What add-ins get of an element when they name a view.
#pragma once
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class DBView;

struct ShapeFor {
  geo::RepPtr rep;    // null: the element has none
  bool isOwn = true;  // else the view alone has it: a bar as a solid, a beam as a line, a wall as it stood
};
// As the view shows it, if it does; its own shape otherwise, and without a view.
ShapeFor shapeFor(const Element& e, const DBView* view);

}  // namespace Vantrel::Engine
