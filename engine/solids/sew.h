// Solids that are given as the plane patches of their skin: roofs, folded slabs.
#pragma once
#include "engine/geometry/region.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

// A plane piece of a solid's skin, drawn in its own frame (z points out). Labels are not read.
struct Patch {
  Origin origin;
  Frame frame;
  Region region;
  std::vector<Origin> others{};  // that the face comes from as well
};

Patch seenFromBehind(Patch);

// The solid that patches enclose. Each may have corners on its neighbours' sides; it throws when a gap is left.
SolidPtr sew(std::span<const Patch>);

}  // namespace Vantrel::Engine::geo
