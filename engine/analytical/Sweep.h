// A member as a profile that is drawn along its line.
#pragma once
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

class FamilyInstance;

struct AnalyticalSweep {
  geo::Curve drivingCurve{};
  std::vector<geo::Curve> profile{};        // where the curve starts
  double startSetBack = 0, endSetBack = 0;  // what is built ends so much before the curve does
};
std::optional<AnalyticalSweep> sweepOf(const FamilyInstance& member);  // none: its section changes, or it is bent

}  // namespace Vantrel::Engine
