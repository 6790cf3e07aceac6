// What drawings take of surfaces that are made of triangles, such as the ground.
#pragma once
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

geo::Mesh cutOff(const geo::Mesh& mesh, const geo::BoundedSpace& box);  // what lies in the box
// Lines of equal height, at all multiples of a round number that gives a few dozen of them.
void eachHeightLine(const geo::Mesh& mesh, FunctionRef<void(geo::Vec from, geo::Vec to)> draw);

}  // namespace Vantrel::Engine
