// For tables in memory. What files keep has sums of its own, which must never change.
#pragma once
#include <cstdint>

namespace Vantrel {

// A hash that depends on this number, too, in all its bits.
constexpr std::uint64_t mixed(std::uint64_t hash, std::uint64_t number) {
  hash = (hash ^ number) * 0x9E3779B97F4A7C15u;
  return hash ^ hash >> 32;
}

}  // namespace Vantrel
