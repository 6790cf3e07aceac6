// The vocabularies of energy models.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB::Analysis {

enum class gbXMLBuildingType : int {
#define ROW(name, value, ...) name = value,
#include "runtime/vocabulary/buildingTypes.inc"
#undef ROW
};
const EnumInfo& enumInfo(gbXMLBuildingType);

}  // namespace Vantrel::Tarsil::DB::Analysis
