// How much tests with random input try. ROUNDS=20 in the environment makes it twenty times as much, for a night.
// Sanitized builds, which look at each access in another way and take long, try a third.
#pragma once
#include <algorithm>
#include <cstdlib>

namespace Vantrel {

inline int rounds(int usual) {
  const char* times = std::getenv("ROUNDS");
  return times ? std::max(1, int(usual * std::atof(times))) : usual;
}

}  // namespace Vantrel
