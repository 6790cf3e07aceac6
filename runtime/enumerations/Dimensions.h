// The vocabulary of dimensions.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(DimensionShape, Linear, Angular, Radial, ArcLength, Spot, Unknown)
ENUM(DimensionStyleType, Linear, Angular, Radial, ArcLength, SpotElevation, SpotCoordinate, LinearFixed = 7, SpotSlope)

}  // namespace Vantrel::Tarsil::DB
