/*
 * Builds constant tables from the rows in runtime/vocabulary and looks members up in them. Each
 * included list consists of ROW calls, and ROW is defined anew before each include to pick the
 * columns that its table needs. find() searches a table by halves, which works only while ids
 * ascend, so the order is checked at compile time. The infoOf() overloads choose the table by the
 * type of the id.
 */
#include "runtime/terms/Vocabulary.h"
#include <algorithm>

namespace Vantrel::Tarsil::DB {

using P = ParameterType;
using G = BuiltInParameterGroup;
using C = BuiltInCategory;
using K = CategoryKind;
using Q = Quantity;

// Columns fill the fields by position, so their order must match ParameterInfo. The value column
// is left out, as the enumerator already carries it.
static constexpr ParameterInfo parameters[] = {
#define ROW(name, value, type, group, label) {BuiltInParameter::name, P::type, G::group, label},
#include "runtime/vocabulary/parameters.inc"
#undef ROW
};
static constexpr ParameterGroupInfo groups[] = {
#define ROW(name, value, label) {G::name, label},
#include "runtime/vocabulary/parameterGroups.inc"
#undef ROW
};
static constexpr ParameterTypeInfo parameterTypes[] = {
#define ROW(name, value, label) {P::name, label},
#include "runtime/vocabulary/parameterTypes.inc"
#undef ROW
};
static constexpr BuildingTypeInfo buildingTypes[] = {
#define ROW(name, value, label) {Analysis::gbXMLBuildingType::name, label},
#include "runtime/vocabulary/buildingTypes.inc"
#undef ROW
};
// The parent is pasted behind C::, so a category without one has to name INVALID there.
static constexpr CategoryInfo categories[] = {
#define ROW(name, value, kind, parent, allows, label) {C::name, K::kind, C::parent, allows, label},
#include "runtime/vocabulary/categories.inc"
#undef ROW
};
static constexpr UnitTypeInfo unitTypes[] = {
#define ROW(name, value, group, quantity, imperial, metric, label) {name, group, Q::quantity, imperial, metric, label},
#include "runtime/vocabulary/unitTypes.inc"
#undef ROW
};
static constexpr DisplayUnitInfo displayUnits[] = {
#define ROW(name, value, quantity, size, rounding, shape, label) {name, Q::quantity, size, rounding, shape, label},
#include "runtime/vocabulary/displayUnits.inc"
#undef ROW
};
// No column for the unit: UnitSymbolInfo::unit() works it out from the id.
static constexpr UnitSymbolInfo unitSymbols[] = {
#define ROW(name, value, shape) {name, shape},
#include "runtime/vocabulary/unitSymbols.inc"
#undef ROW
};

// The table is a template argument, so each one gets its own search and its own check.
template<auto& rows> static auto find(auto id) {
  using Info = std::remove_extent_t<std::remove_reference_t<decltype(rows)>>;
  // Equal ids would pass this check, and the search would then give the first of them.
  static_assert(std::ranges::is_sorted(rows, {}, &Info::id),
                "A row of this table stands in a wrong place: values ascend.");
  const Info* at = std::ranges::lower_bound(rows, id, {}, &Info::id);
  // For an id above the last one the search ends behind the table, so this is tested before the
  // row is read.
  return at != std::end(rows) && at->id == id ? at : nullptr;
}
// The results point into the static tables, so they stay valid and nobody has to free them.
const ParameterInfo* infoOf(BuiltInParameter id) { return find<parameters>(id); }
const ParameterGroupInfo* infoOf(BuiltInParameterGroup id) { return find<groups>(id); }
const ParameterTypeInfo* infoOf(ParameterType id) { return find<parameterTypes>(id); }
const BuildingTypeInfo* infoOf(Analysis::gbXMLBuildingType id) { return find<buildingTypes>(id); }
const CategoryInfo* infoOf(BuiltInCategory id) { return find<categories>(id); }
const UnitTypeInfo* infoOf(UnitType id) { return find<unitTypes>(id); }
const DisplayUnitInfo* infoOf(DisplayUnitType id) { return find<displayUnits>(id); }
const UnitSymbolInfo* infoOf(UnitSymbolType id) { return find<unitSymbols>(id); }

// Views of whole tables, without a copy, in the ascending order that find() demands.
Rows<CategoryInfo> allCategories() { return {std::begin(categories), std::end(categories)}; }
Rows<UnitTypeInfo> allUnitTypes() { return {std::begin(unitTypes), std::end(unitTypes)}; }
Rows<DisplayUnitInfo> allDisplayUnits() { return {std::begin(displayUnits), std::end(displayUnits)}; }
Rows<UnitSymbolInfo> allUnitSymbols() { return {std::begin(unitSymbols), std::end(unitSymbols)}; }

}  // namespace Vantrel::Tarsil::DB
