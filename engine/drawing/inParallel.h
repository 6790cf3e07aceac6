// Work that many cores share, with the same outcome each time.
#pragma once
#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>
#include "engine/drawing/cores.h"

namespace Vantrel::Engine {

// Does all numbers below n on all cores; each thread takes a worker of its own. What a worker leaves in place i does
// not depend on who did it, so a drawing is the same each time.
template<class F> void inParallel(std::size_t n, F makeWorker, std::size_t share = 32) {
  const std::size_t threads = std::min(coresHere(), 1 + n / (2 * share));
  std::atomic<std::size_t> next = 0;
  const auto run = [&] {
    auto work = makeWorker();
    for (std::size_t i; (i = next.fetch_add(share)) < n;)
      for (std::size_t k = i; k < std::min(n, i + share); ++k) work(k);
  };
  std::vector<std::jthread> helpers;
  for (std::size_t t = 1; t < threads; ++t) helpers.emplace_back(run);
  run();
}

}  // namespace Vantrel::Engine
