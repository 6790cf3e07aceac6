// Where the paper ends.
#pragma once
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

// So far inside of the paper; false: nothing is left.
bool clipToPaper(const Drawing& paper, geo::Vec2& from, geo::Vec2& to, double border = 0);
// Ends all that is drawn there. False: a text is not wholly on the paper, and nobody could read it.
bool cutAtBorder(Drawing& drawing);

}  // namespace Vantrel::Engine
