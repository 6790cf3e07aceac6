// The vocabularies of fill and line patterns.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// Where its measures hold: on paper, whatever the scale (Drafting), or on the building (Model).
ENUM(FillPatternTarget, Drafting, Model, None)
ENUM(FillPatternHostOrientation, ToView, AsText, ToHost)
ENUM(LinePatternSegmentType, Dash, Space, Dot, Invalid)

}  // namespace Vantrel::Tarsil::DB
