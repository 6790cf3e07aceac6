/*
 * Tells, from one constant table with a row for each kind of bone, where an element can take a
 * rule and which projections fit there. axesOf cuts a row down to a set of axis bits, and
 * canBeProjected tests a projection against the same row for such a set. No state is kept; an
 * enumeration value that is no member yields an empty set or false.
 */
#include "engine/analytical/rules.h"

namespace Vantrel::Engine {

constexpr AxisSet kX = 0b001001, kY = 0b010010, kZ = 0b100100, kFirst = 0b000111, kSecond = 0b111000, kAll = 0b111111;

struct AxisRow {
  AxisSet axes;              // that it has at all
  std::uint16_t across, up;  // projections that it knows, a bit for each
};
constexpr std::uint16_t bits(std::initializer_list<AnalyticalProjectionType> types) {
  std::uint16_t all = 0;
  for (const AnalyticalProjectionType t : types) all |= std::uint16_t(1 << int(t));
  return all;
}

// The kind is the index, unchecked, so the rows have to stay in the order of BoneKind and a new
// kind needs its own.
static const AxisRow& rowOf(BoneKind kind) {
  using enum AnalyticalProjectionType;
  constexpr std::uint16_t sides = bits({AutoDetect, Center, SideOne, SideTwo, LocationLine, DatumPlane});
  constexpr std::uint16_t heights = bits({AutoDetect, Top, Center, Bottom, LocationLine, DatumPlane});
  constexpr std::uint16_t ends = bits({AutoDetect, LocationLine, DatumPlane});
  constexpr std::uint16_t core = bits({CenterOfCore});
  constexpr std::uint16_t levels = bits({AutoDetect, Top, Center, Bottom, DatumPlane});
  static constexpr AxisRow rows[]{{kY | kZ, sides, heights},                                // Beam
                                  {kY | kZ, sides, heights},                                // Brace
                                  {kAll, sides, ends},                                      // Column
                                  {(kY & kFirst) | kZ, std::uint16_t(sides | core), ends},  // Wall
                                  {kZ & kFirst, 0, std::uint16_t(levels | core)},           // Floor
                                  {kZ & kFirst, 0, std::uint16_t(levels | core)},           // FoundationSlab
                                  {kZ & kFirst, 0, levels},                                 // StripFooting
                                  {kZ & kFirst, 0, levels}};                                // Footing
  return rows[std::size_t(kind)];
}

// Three masks are intersected. A wall has 0b100110: with kZ & kSecond and kAll 0b100000 is left,
// its top; with kFirst instead nothing is.
AxisSet axesOf(BoneKind kind, AnalyticalElementSelector selector, AnalyticalDirection direction) {
  static constexpr AxisSet directions[]{
      kZ, kZ & kSecond, kZ & kFirst, kX | kY, (kX | kY) & kFirst, (kX | kY) & kSecond, kAll, kX, kY, kZ};
  static constexpr AxisSet selectors[]{kFirst, kSecond, kAll};
  if (!isMember(direction) || !isMember(selector)) return 0;
  return rowOf(kind).axes & directions[std::size_t(direction)] & selectors[std::size_t(selector)];
}

// One type has to suit the whole set: Top fits a beam's z, but not y and z together, as sides
// lacks it.
bool canBeProjected(BoneKind kind, AxisSet axes, AnalyticalProjectionType type) {
  if (!axes || !isMember(type)) return false;
  const AxisRow& row = rowOf(kind);
  const std::uint16_t bit = std::uint16_t(1 << int(type));
  return !((axes & (kX | kY)) && !(row.across & bit)) && !((axes & kZ) && !(row.up & bit));
}

}  // namespace Vantrel::Engine
