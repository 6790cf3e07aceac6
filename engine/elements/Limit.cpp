#include "engine/elements/Limit.h"
#include <limits>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

using Numbers = std::numeric_limits<double>;
constinit const Limits limitsOf[]{
    {-Numbers::infinity(), Numbers::infinity()},
    {geo::kShortCurve, geo::kFarthest},
    {-geo::kFarthest, geo::kFarthest},
    {Numbers::denorm_min(), Numbers::max()},
    {0.01, 1.56},
};

}  // namespace Vantrel::Engine
