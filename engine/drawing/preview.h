// A small picture of a shape, as lists of types show it.
#pragma once
#include "engine/geometry/image.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

// Seen from the front, the right and above, in shades of grey on white.
geo::Image drawPreview(const geo::Rep& shape, int width, int height);

}  // namespace Vantrel::Engine
