// Shapes that run along a line, with other ends: moved and cut where others stop them.
#pragma once
#include <array>
#include "engine/memberEnds/BeamPlan.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

struct TrimmedEnd {  // in the shape's own axes
  geo::Vec at, out;
  BeamEndCut cut;
  double width;  // across, at most
};
// Faces keep their names, and the shape is not drawn anew.
geo::RepPtr trimmed(const geo::Rep& whole, const std::array<TrimmedEnd, 2>& ends);

}  // namespace Vantrel::Engine
