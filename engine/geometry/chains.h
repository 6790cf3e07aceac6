// Puts curves in rows that were drawn in any order and direction.
#pragma once
#include <span>
#include "engine/geometry/curve.h"

namespace Vantrel::Engine::geo {

struct Step {
  int curve;
  bool back;  // it is walked from its end to its start
};
struct Chain {
  std::vector<Step> steps;
  bool closed = false;
};
struct Chains {
  std::vector<Chain> all;  // in the order of their first curves
  bool forked = false;     // more than two curves meet in a point: they could be walked in several ways
};
Chains chainsOf(std::span<const Curve> curves);

}  // namespace Vantrel::Engine::geo
