#include "runtime/Enum.h"
#include <algorithm>
#include "runtime/BuiltIn.h"
#include "runtime/Energy.h"
#include "runtime/Units.h"

namespace Vantrel {

static Arr<EnumInfo::Member> parse(std::string_view rest) {  // "Unknown = -1, Basic"
  Arr<EnumInfo::Member> members;
  for (int next = 0; !rest.empty();) {
    const std::size_t comma = std::min(rest.find(','), rest.size());
    const std::string_view item = rest.substr(0, comma);
    const std::size_t begin = item.find_first_not_of(' '), equals = item.find('=');
    if (equals != item.npos) next = std::stoi(std::string(item.substr(equals + 1)), nullptr, 0);
    if (begin != item.npos) members.appendOne({next++, item.substr(begin, item.find_first_of(" =", begin) - begin)});
    rest.remove_prefix(std::min(comma + 1, rest.size()));
  }
  return members;
}

EnumInfo::EnumInfo(const char* list) : EnumInfo(parse(list)) {}
EnumInfo::EnumInfo(Arr<Member> members) : members_(std::move(members)) {
  std::stable_sort(members_.begin(), members_.end(), [](auto& a, auto& b) { return a.value < b.value; });
}
const EnumInfo::Member* EnumInfo::find(int value) const {
  const Member* at = std::lower_bound(members_.begin(), members_.end(), value,
                                      [](const Member& m, int v) { return m.value < v; });
  return at != members_.end() && at->value == value ? at : nullptr;
}

}  // namespace Vantrel

#define ROW(name, value, ...) {value, #name},
namespace Vantrel::Tarsil::DB {

using Members = Arr<EnumInfo::Member>;

const EnumInfo& enumInfo(BuiltInParameter) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/parameters.inc"
  });
  return info;
}
const EnumInfo& enumInfo(BuiltInParameterGroup) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/parameterGroups.inc"
  });
  return info;
}
const EnumInfo& enumInfo(BuiltInCategory) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/categories.inc"
  });
  return info;
}
const EnumInfo& enumInfo(ParameterType) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/parameterTypes.inc"
  });
  return info;
}
const EnumInfo& enumInfo(UnitType) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/unitTypes.inc"
  });
  return info;
}
const EnumInfo& enumInfo(DisplayUnitType) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/displayUnits.inc"
  });
  return info;
}
const EnumInfo& enumInfo(UnitSymbolType) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/unitSymbols.inc"
  });
  return info;
}
const EnumInfo& Analysis::enumInfo(gbXMLBuildingType) {
  static const EnumInfo info(Members{
#include "runtime/vocabulary/buildingTypes.inc"
  });
  return info;
}

}  // namespace Vantrel::Tarsil::DB
