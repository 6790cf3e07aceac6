// The vocabulary of curtain walls.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// From where the distances of grid lines are measured. NoJustify cannot be set.
ENUM(CurtainGridAlignType, NoJustify, Beginning, Center, End)

}  // namespace Vantrel::Tarsil::DB
