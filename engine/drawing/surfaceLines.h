// The pattern on a surface, such as the courses of a brick wall.
#pragma once
#include "engine/drawing/Scene.h"

namespace Vantrel::Engine {

// Lines lie in the model, each dash on its own. They go on from one face to the next in the same plane. Curved faces
// have none.
void eachSurfaceLine(const Scene::Body& body, int face, const Fill& pattern,
                     FunctionRef<void(geo::Vec from, geo::Vec to)> draw);

}  // namespace Vantrel::Engine
