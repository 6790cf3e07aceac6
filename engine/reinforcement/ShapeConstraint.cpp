/*
 * Tests one constraint by itself, and keeps parameter values as a plain list searched from the
 * front. A list built by set alone holds each parameter once, since a value already there is
 * overwritten.
 */
#include "engine/reinforcement/ShapeConstraint.h"

namespace Vantrel::Engine {

bool ShapeConstraint::isPossible() const {
  const double l = length(direction);
  // A direction with NaN in it fails both comparisons of its length.
  return kind >= FixedDirection && kind <= SagittaLength && l > 1e-6 && l < geo::kFarthest && sign >= -1 && sign <= 1 &&
         isMember(side) && isMember(start) && isMember(end);
}

const double* find(const ShapeValues& values, ElementId parameter) {
  for (const ShapeValue& v : values)
    if (v.parameter == parameter) return &v.value;
  return nullptr;
}

void set(ShapeValues& values, ElementId parameter, double value) {
  for (ShapeValue& v : values)
    if (v.parameter == parameter) {
      v.value = value;
      return;
    }
  values.appendOne({parameter, value});
}

}  // namespace Vantrel::Engine
