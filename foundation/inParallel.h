// Work that many cores share, with the same outcome each time.
#pragma once
#include <algorithm>
#include <atomic>
#include <exception>
#include <thread>
#include <vector>
#include "foundation/cores.h"
#include "foundation/Filled.h"

namespace Vantrel {

// Does all numbers below n on all cores; each thread takes a worker of its own. What a worker leaves in place i does
// not depend on who did it, so the outcome is the same each time. What one of them throws reaches the caller.
template<class F> void inParallel(std::size_t n, F makeWorker, std::size_t share = 32) {
  const std::size_t threads = std::min(coresHere(), 1 + n / (2 * share));
  std::atomic<std::size_t> next = 0;
  std::vector<std::exception_ptr> failures(threads);
  const auto run = [&](std::size_t t) {
    try {
      auto work = makeWorker();
      for (std::size_t i; (i = next.fetch_add(share)) < n;)
        for (std::size_t k = i; k < std::min(n, i + share); ++k) work(k);
    } catch (...) { failures[t] = std::current_exception(); }
  };
  {
    std::vector<std::jthread> helpers;
    for (std::size_t t = 1; t < threads; ++t) helpers.emplace_back(run, t);
    run(0);
  }
  for (const std::exception_ptr& failure : failures)
    if (failure) std::rethrow_exception(failure);
}

// One list of many, which go as they are copied.
template<class T> Filled<T> joined(std::vector<std::vector<T>> lists) {
  std::vector<std::size_t> first{0};
  for (const std::vector<T>& list : lists) first.push_back(first.back() + list.size());
  Filled<T> all(first.back());
  const auto copy = [&](std::size_t i) {
    std::uninitialized_copy(lists[i].begin(), lists[i].end(), all.data() + first[i]);
    lists[i] = {};
  };
  inParallel(lists.size(), [&] { return copy; });
  return all;
}

}  // namespace Vantrel
