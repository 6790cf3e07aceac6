// How many threads a piece of work takes.
#pragma once
#include <algorithm>
#include <thread>

namespace Vantrel {

// All cores; but one of several that are drawn side by side, as pages are, takes only its own.
inline thread_local bool isDrawnBesideOthers = false;
inline std::size_t coresHere() { return isDrawnBesideOthers ? 1 : std::max(1u, std::thread::hardware_concurrency()); }

}  // namespace Vantrel
