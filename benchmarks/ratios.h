// Figures as ratios: our way against the plainest way to do the same work, measured alternately in one run. Those that
// are promised have a limit; a ratio beyond it is marked and counted.
#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>
#include "foundation/FunctionRef.h"

using Vantrel::FunctionRef;

template<class T> void keep(const T& value) { asm volatile("" : : "r,m"(value) : "memory"); }

inline double once(FunctionRef<void()> f) {  // milliseconds
  const auto begin = std::chrono::steady_clock::now();
  f();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

inline int beyond = 0;
constexpr double kNone = 1e9;

inline void compareTimes(const char* what, double limit, int runs, FunctionRef<double()> ours,
                         FunctionRef<double()> plain) {
  std::vector<double> a, b;
  for (int i = 0; i < runs; ++i) {
    a.push_back(ours());
    b.push_back(plain());
  }
  std::sort(a.begin(), a.end());
  std::sort(b.begin(), b.end());
  const double x = a[runs / 2], y = b[runs / 2];
  std::printf("%-64s %9.2f ms %9.2f ms   ratio %5.2f", what, x, y, x / y);
  if (limit != kNone) std::printf(x / y > limit ? "   BEYOND %.2f" : "   of %.2f", limit);
  std::printf("\n");
  beyond += x / y > limit;
}
inline void compare(const char* what, double limit, int runs, FunctionRef<void()> ours, FunctionRef<void()> plain) {
  compareTimes(
      what, limit, runs, [&] { return once(ours); }, [&] { return once(plain); });
}
