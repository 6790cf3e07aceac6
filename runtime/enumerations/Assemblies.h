// How an assembly is cut for a drawing of it.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(AssemblyDetailViewOrientation, HorizontalDetail, DetailSectionA, DetailSectionB)

}
