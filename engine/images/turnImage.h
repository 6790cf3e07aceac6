// Pictures that do not stand upright.
#pragma once
#include "engine/geometry/image.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

// As it looks when its right side and its upper side point there: two directions at a right angle, also in a mirror.
// Its points keep their size, so the picture grows; beside them it is seen through.
geo::Image turnImage(const geo::Image& image, geo::Vec2 right, geo::Vec2 up);

}  // namespace Vantrel::Engine
