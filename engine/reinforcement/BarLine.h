// The middle of a bar in its plane: where its straight pieces would meet, and how far around it is bent there.
#pragma once
#include <array>
#include <optional>
#include <vector>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

// A hook is a bend at an end, and a straight piece behind it.
struct BarHook {
  double turn = 0;  // to the left, as seen along the bar from its start; 0: there is no hook
  double length = 0;
  double radius = 0;  // of the bar's middle
};
struct BarSize {
  double diameter = 0;
  double radius = 0;  // of the middle in usual bends
  std::array<BarHook, 2> hooks{};
};

struct BarLine {
  struct Corner {
    geo::Vec2 at;
    double radius = 0;  // of the middle; 0 at the ends
  };
  std::vector<Corner> corners;
  std::array<int, 2> hooks{};  // so many corners at the start and at the end belong to hooks

  int segments() const { return int(corners.size()) - 1 - hooks[0] - hooks[1]; }
  int cornerOf(int segment) const { return hooks[0] + segment; }  // where it starts
  geo::Vec2 directionFrom(int corner) const;                      // of the piece that begins there
  double turnAt(int corner) const;                                // to the left; 0 at the ends
  BarLine withoutHooks() const;
  BarLine withHooks(const BarSize& size) const;
  bool isNear(const BarLine& other) const;  // where both start at the same point
};

inline geo::Vec2 turned(geo::Vec2 v, double angle) {
  const double c = std::cos(angle), s = std::sin(angle);
  return {v.u * c - v.v * s, v.u * s + v.v * c};
}
inline double angleBetween(geo::Vec2 from, geo::Vec2 to) { return std::atan2(cross(from, to), dot(from, to)); }

}  // namespace Vantrel::Engine
