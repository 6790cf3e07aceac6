// How the end of a wall is cut where others meet it.
#pragma once
#include "engine/walls/ranks.h"

namespace Vantrel::Engine {

// The first of these ends, which meet at a point, perhaps beside a wall that goes on.
EndCut cutEnd(std::span<const JoinedEnd> ends, const WallPlace* passing, Vec2 at);

}  // namespace Vantrel::Engine
