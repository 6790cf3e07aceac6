/*
 * Builds a constant table of system classifications from the rows of classifications.inc and
 * searches it by id from the front.
 */
#include "engine/runs/classifications.h"
#include <algorithm>

namespace Vantrel::Engine {

// Swaps the outer two bytes and leaves green in place: 0xFF8000 becomes 0x0080FF.
static constexpr std::uint32_t redFirst(std::uint32_t rgb) { return (rgb >> 16) | (rgb & 0xff00) | (rgb & 0xff) << 16; }

std::span<const ClassificationInfo> getClassifications() {
  using enum MEPSystemClassification;
  using enum Domain;
  using enum FlowDirectionType;
  // A row names its color before its name, the struct the other way round, so ROW reorders them.
  static constexpr ClassificationInfo all[]{
#define ROW(id, domain, toMembers, abbreviation, color, name) \
  {id, domain, toMembers, abbreviation, name, redFirst(color)},
#include "engine/runs/classifications.inc"
#undef ROW
  };
  return all;
}

const ClassificationInfo* find(MEPSystemClassification id) {
  const std::span<const ClassificationInfo> all = getClassifications();
  const auto found = std::find_if(all.begin(), all.end(), [&](auto& c) { return c.id == id; });
  return found == all.end() ? nullptr : &*found;
}

}  // namespace Vantrel::Engine
