// Solids from one plan above the other, which may differ: a wall over a lower one, a door in a corner.
#pragma once
#include "engine/solids/draw.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine::geo {

struct Tier {
  double from, to;  // above the ground; each begins where the one before ends
  std::vector<Region> plan;
};

// Labels of the plans' sides are indexes into `sides`, whose frames stand upright. A side may go on through
// several tiers: it is one face. Level faces, where a tier is larger than the next one, say what they are when asked.
using LevelSkin = FunctionRef<Skin(double height, bool looksUp, Vec2 within)>;
SolidPtr stack(std::span<const Tier> tiers, const Frame& ground, std::span<const Skin> sides, LevelSkin level);

}  // namespace Vantrel::Engine::geo
