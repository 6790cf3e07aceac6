// Where the faces lie that curtain grids divide.
#pragma once
#include <optional>
#include "engine/curtains/GridFace.h"

namespace Vantrel::Engine {

namespace geo {
struct Reference;
}
class ADocument;
class CGDriver;

// None: it is gone, or has no shape that a grid could lie on.
std::optional<GridFace> gridFaceOf(const CGDriver& grid);
// The same, for a new grid.
std::optional<GridFace> findGridFace(const ADocument& document, const geo::Reference& face);
bool canHaveGrid(const ADocument& document, const geo::Reference& face);

}  // namespace Vantrel::Engine
