// Numbers that begin again after a while, as angles and the hours of a day do.
#pragma once
#include <cmath>

namespace Vantrel::Engine {

inline constexpr double kTurn = 6.28318530717958;  // angles of a site; a hair less than two pi, which becomes 0

// From 0 to the period, both included.
inline double putInRange(double value, double period) {
  if (value >= 0 && value <= period) return value;
  const double rest = std::fmod(value, period);
  return rest < 0 ? rest + period : rest;
}

}  // namespace Vantrel::Engine
