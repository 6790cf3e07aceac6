// Roofs whose eaves are as round as they were drawn: cones rise from arcs, and meet the planes of the others.
#pragma once
#include <optional>
#include "engine/roofs/roofSolid.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine::geo {

struct RoundEave {
  Eave chord;                    // one of its curve's chords, or all of a line
  std::optional<Ellipse> arc{};  // none: it is a line
  double start = 0, end = 0;     // of the arc
};

// Its plan drawn up between two heights, less all above the lowest of these slopes, and less all below their
// undersides. The same roof on chords tells how high it is. Null: these slopes do not make it.
SolidPtr roundRoof(FunctionRef<SolidPtr(double foot, double head)> drawUp, std::span<const RoundEave> eaves,
                   const RoofBody& body, const Solid& onChords);

// The same with eaves that are cut across their slopes, from their upper edges down. Null: not the one on chords.
SolidPtr cutSquare(const Solid& roof, std::span<const RoundEave> eaves, double high, const Solid& onChords);

}  // namespace Vantrel::Engine::geo
