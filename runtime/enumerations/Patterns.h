// The vocabularies of fill and line patterns.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(FillPatternTarget, Drafting, Model, None)
ENUM(FillPatternHostOrientation, ToView, AsText, ToHost)
ENUM(LinePatternSegmentType, Dash, Space, Dot, Invalid)

}  // namespace Vantrel::Tarsil::DB
