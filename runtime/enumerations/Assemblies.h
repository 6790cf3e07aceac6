// How an assembly is cut for a drawing of it.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// Each cuts the assembly through its middle: seen from above, from -Y (A) and from +X (B).
ENUM(AssemblyDetailViewOrientation, HorizontalDetail, DetailSectionA, DetailSectionB)

}
