// What a file of a floor plan has besides all that the plan lists: the rest of the storey, as lamps, ducts and high
// windows above the cut, and the slab under a finish.
#pragma once
#include "engine/geometry/heights.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

class StoreyOfPlan {
  const DBView* plan_ = nullptr;  // null: another kind of view
  double level_ = 0, cut_ = 0;
  geo::Heights heights_;  // up to the next level. What lies below the lowest one belongs to that
public:
  explicit StoreyOfPlan(const DBView* view);
  bool holds(const Element& e) const;  // unless the plan hides it, or crops it away
};

}  // namespace Vantrel::Engine
