// What is sawn off the ends of beams, braces and columns, whoever stands there.
#pragma once
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilyInstance;

// In the axes of the shape. Members that are alike share what is left.
geo::RepPtr withoutNotches(const FamilyInstance& member, const geo::RepPtr& whole);

}  // namespace Vantrel::Engine
