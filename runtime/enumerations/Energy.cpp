#include "runtime/enumerations/Energy.h"

namespace Vantrel::Tarsil::DB::Analysis {

using Member = EnumInfo::Member;

#define ROW(name, value, ...) {value, #name},
const EnumInfo& enumInfo(gbXMLBuildingType) {
  static constexpr Member members[]{
#include "runtime/vocabulary/buildingTypes.inc"
  };
  static const EnumInfo info(members);
  return info;
}

const EnumInfo& enumInfo(gbXMLSpaceType) {
  static constexpr Member members[]{
      {-1, "NoSpaceType"},
#include "runtime/vocabulary/spaceTypes.inc"
  };
  static const EnumInfo info(members);
  return info;
}
#undef ROW

}  // namespace Vantrel::Tarsil::DB::Analysis
