// Pictures that do not stand upright.
#pragma once
#include "engine/geometry/image.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

// As it looks when its right side and its upper side point there: two directions at a right angle, also in a mirror.
// The picture grows; beside its points it is seen through. Of a long strip that lies askew, they become coarser.
geo::Image turnImage(const geo::Image& image, geo::Vec2 right, geo::Vec2 up);

}  // namespace Vantrel::Engine
