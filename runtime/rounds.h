// How much tests with random input try. ROUNDS=20 in the environment makes it twenty times as much, for a night.
// Sanitized builds, which look at each access in another way and take long, try a fifth.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace Vantrel {

inline int rounds(int usual) {
  const char* times = std::getenv("ROUNDS");
  return times ? std::max(1, int(usual * std::atof(times))) : usual;
}

// Of many cases in a row that differ little, a short run tries some, and always the first.
inline bool isTried(int number) {
  const char* times = std::getenv("ROUNDS");
  const double share = times ? std::min(1.0, std::atof(times)) : 1;
  return std::ceil((number + 1) * share) > std::ceil(number * share);
}

}  // namespace Vantrel
