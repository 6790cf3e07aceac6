// The sides of a closed line, as of a polygon: for (const auto& [a, b] : sidesOf(corners)) …
#pragma once
#include <iterator>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

template<class Corner> struct SideBetween { const Corner &from, &to; };
struct BetweenCorners {
  template<class Corner> SideBetween<Corner> operator()(const Corner& from, const Corner& to) const {
    return {from, to};
  }
};

template<class Corners, class Between> class SideWalk {  // between(corner, next corner) gives a side
  const Corners& corners_;
  const std::size_t count_ = std::size(corners_);
public:
  explicit SideWalk(const Corners& corners) : corners_(corners) {}
  struct Iterator {
    const SideWalk& all;
    std::size_t number;
    auto operator*() const {
      return Between()(all.corners_[number], all.corners_[number + 1 < all.count_ ? number + 1 : 0]);
    }
    Iterator& operator++() { return ++number, *this; }
    bool operator!=(const Iterator& end) const { return number != end.number; }
  };
  Iterator begin() const { return {*this, 0}; }
  Iterator end() const { return {*this, count_}; }
};
template<class Corners> SideWalk<Corners, BetweenCorners> sidesOf(const Corners& c) {
  return SideWalk<Corners, BetweenCorners>(c);
}
template<class Corners> void sidesOf(const Corners&&) = delete;  // which would be gone before the first side is seen

template<class Corners> double lengthAround(const Corners& corners) {
  double sum = 0;
  for (const auto& [from, to] : sidesOf(corners)) sum += length(to - from);
  return sum;
}

}  // namespace Vantrel::Engine::geo
