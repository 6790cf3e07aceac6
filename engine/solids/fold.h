// Solids between outlines whose corners lie in no one plane: their ends are folded, as a pane is that hangs by four
// points of a bent facade.
#pragma once
#include "engine/solids/loft.h"

namespace Vantrel::Engine::geo {

// Triangles between the corners, as triangulate() gives them. None is as narrow as a line: where a corner lies on the
// way between two others, they meet there.
std::vector<std::array<int, 3>> foldsOf(std::span<const Vec2> corners, std::vector<std::vector<int>> rings);

bool isFolded(const Section& profile);  // of straight lines, but not plane
// Both profiles have the same loops and corners, in the same order. Both ends are folded along the same lines.
SolidPtr foldedBetween(const Section& first, const Section& second);

}  // namespace Vantrel::Engine::geo
