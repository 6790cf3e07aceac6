// How much tests with random input try. ROUNDS=20 in the environment makes it twenty times as much, for a night.
#pragma once
#include <cstdlib>

namespace Vantrel {

inline int rounds(int usual) {
  const char* times = std::getenv("ROUNDS");
  return times ? int(usual * std::atof(times)) : usual;
}

}  // namespace Vantrel
