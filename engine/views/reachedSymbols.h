// Whether a view shows the symbols of what stands in it, as the way of a door.
#pragma once
#include "engine/drawing/Look.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

geo::Outline seeBox(const Look& look, const geo::Outline& box);  // in its picture

// Symbols lie on the picture, wherever they were drawn. So it has to be asked whether the view reaches what they stand
// for: it is not that of another storey, nor below a ceiling.
bool reachesSymbols(const Look& look, const geo::Rep& rep, const geo::Trf& placed);

inline constexpr double kSymbolReach = 10;  // beside what they stand for: no door leaf is wider

}  // namespace Vantrel::Engine
