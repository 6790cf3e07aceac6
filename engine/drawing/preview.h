// A small picture of a shape, as lists of types show it.
#pragma once
#include <optional>
#include "engine/geometry/image.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

// Solids are seen from the front, the right and above, in shades of grey on white; what consists of lines, as those
// lines. None: there is neither.
std::optional<geo::Image> drawPreview(const geo::Rep& shape, int width, int height);

}  // namespace Vantrel::Engine
