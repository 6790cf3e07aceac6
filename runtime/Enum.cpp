#include "runtime/Enum.h"
#include <algorithm>
#include "runtime/BuiltIn.h"
#include "runtime/Rooms.h"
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

EnumInfo::EnumInfo(const char* list) : members_(parse(list)) { sort(); }
EnumInfo::EnumInfo(const Member* members, int count) {
  members_.reserve(count);
  for (int i = 0; i < count; ++i) members_.appendOne(members[i]);
  sort();
}
void EnumInfo::sort() {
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

using Member = EnumInfo::Member;  // constant rows: the compiler writes them down, and no code runs for each

const EnumInfo& enumInfo(BuiltInParameter) {
  static constexpr Member members[]{
#include "runtime/vocabulary/parameters.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EnumInfo& enumInfo(BuiltInParameterGroup) {
  static constexpr Member members[]{
#include "runtime/vocabulary/parameterGroups.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EnumInfo& enumInfo(BuiltInCategory) {
  static constexpr Member members[]{
#include "runtime/vocabulary/categories.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EnumInfo& enumInfo(ParameterType) {
  static constexpr Member members[]{
#include "runtime/vocabulary/parameterTypes.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EnumInfo& enumInfo(UnitType) {
  static constexpr Member members[]{
#include "runtime/vocabulary/unitTypes.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EnumInfo& enumInfo(DisplayUnitType) {
  static constexpr Member members[]{
#include "runtime/vocabulary/displayUnits.inc"
  };
  static const EnumInfo info(members);
  return info;
}
const EnumInfo& enumInfo(UnitSymbolType) {
  static constexpr Member members[]{
#include "runtime/vocabulary/unitSymbols.inc"
  };
  static const EnumInfo info(members);
  return info;
}

#undef ROW
#define ROW(name, value) {value, "k" #name},
const EnumInfo& Mechanical::enumInfo(SpaceType) {
  static constexpr Member members[]{
      {-1, "NoSpaceType"},
#include "runtime/vocabulary/spaceTypes.inc"
  };
  static const EnumInfo info(members);
  return info;
}

}  // namespace Vantrel::Tarsil::DB
#undef ROW
