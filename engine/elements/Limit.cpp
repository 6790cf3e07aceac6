#include "engine/elements/Limit.h"
#include <cmath>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

bool isWithin(Limit limit, double value) {
  switch (limit) {
    case Limit::None:
      return true;
    case Limit::Size:
      return value >= geo::kShortCurve && value <= geo::kFarthest;
    case Limit::Offset:
      return std::abs(value) <= geo::kFarthest;
    case Limit::Factor:
      return value > 0 && std::isfinite(value);
    case Limit::Slope:
      return value >= 0.01 && value <= 1.56;
  }
  return false;
}

}  // namespace Vantrel::Engine
