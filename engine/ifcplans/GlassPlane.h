// Panels that lie in one plane, as in a glazed roof, and the bars around them.
#pragma once
#include "engine/ifcplans/CurtainPlan.h"

namespace Vantrel::Engine {

struct GlassPlane {
  geo::Vec out, middle;  // of one of them
  CurtainPlan::Parts panels{}, bars{};
  double distanceTo(const IFCBody& body) const;                                 // from its middle
  static std::vector<GlassPlane> among(const std::vector<CurtainPart>& parts);  // without their bars
  // With them. Where hands or openings have left no glass, bars that run two ways in one plane show it.
  static std::vector<GlassPlane> withBars(const std::vector<CurtainPart>& parts);
};

}  // namespace Vantrel::Engine
