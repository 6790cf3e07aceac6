// Solids that were built on the chords of drawn curves, made round again.
#pragma once
#include "engine/solids/solid.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine::geo {

// The curve over which a face stands, in its plan; null: it is plane.
using DrawnAs = FunctionRef<const Curve*(const Origin&)>;

// All faces over one curve, on the same side of the solid, become one face, and so do the edges between the same two
// faces one edge. What stands on a curve's chords then runs along the curve itself; where faces meet, it stays as it
// is. Names lose their parts. Null: such a solid cannot be made.
namespace kernel {
SolidPtr rounded(const Solid& onChords, DrawnAs drawnAs);
}

}  // namespace Vantrel::Engine::geo
