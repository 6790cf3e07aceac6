// Filled areas that lie in the model, as imported drawings have them.
#pragma once
#include "engine/drawing/Scene.h"

namespace Vantrel::Engine {

// Only where the view looks straight at them: there they lie below all else.
void drawAreas(Drawing& out, const Scene& scene);

// As far as the view reaches, and on paper. A ring within another one is a hole.
std::vector<geo::Region> areaOnPaper(std::vector<geo::Ring> rings, const Look& look);

}  // namespace Vantrel::Engine
