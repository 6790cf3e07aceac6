/*
 * Gives isWithin one row of inclusive bounds per Limit; even the infinite first row refuses NaN,
 * which fails both comparisons.
 */
#include "engine/elements/Limit.h"
#include <limits>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

using Numbers = std::numeric_limits<double>;
constinit const Limits limitsOf[]{
    {-Numbers::infinity(), Numbers::infinity()},
    {geo::kShortCurve, geo::kFarthest},
    {-geo::kFarthest, geo::kFarthest},
    {1 / geo::kFarthest, geo::kFarthest},
    {0.01, 1.56},
};

}  // namespace Vantrel::Engine
