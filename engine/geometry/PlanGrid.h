// Finds what lies near, seen from above: boxes of any size, listed in squares that fit them.
#pragma once
#include <array>
#include <cstdint>
#include <vector>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

struct Box2 {
  Vec2 min, max;
  Box2 grown(double by) const { return {min - Vec2{by, by}, max + Vec2{by, by}}; }
  bool touches(const Box2& o) const {
    return min.u <= o.max.u && o.min.u <= max.u && min.v <= o.max.v && o.min.v <= max.v;
  }
};

// Each size has squares of its own, twice as large as those before. So a box lies in four of them at most, and whoever
// asks looks into one or a few of each size.
class PlanGrid {
public:
  void insert(int number, const Box2& box);
  void erase(int number, const Box2& box);  // the one that it was put in with
  void move(int number, const Box2& from, const Box2& to);
  template<class F> void eachNear(const Box2& box, F f) const {  // f(number), once for each
    for (int level = 0; level < kLevels; ++level) {
      if (counts_[level] == 0) continue;
      const Squares s = squaresOf(box, level);
      const auto tell = [&](const Entry& e) {
        if (e.level == level && s.tells(e)) f(e.number);
      };
      if (s.count() > double(entries_.size())) {
        for (const Entry& e : entries_) tell(e);
        continue;
      }
      for (int x = s.left; x <= s.right; ++x)
        for (int y = s.low; y <= s.high; ++y)
          for (int i = heads_[bucket(level, x, y)]; i >= 0; i = entries_[i].next)
            if (entries_[i].x == x && entries_[i].y == y) tell(entries_[i]);
    }
  }

private:
  static constexpr int kLevels = 32;
  static constexpr double kSmallest = 8;  // feet
  struct Entry {
    std::int32_t number, next, x, y;
    std::int8_t level;   // none: it is free
    bool isLeft, isLow;  // among the squares of its box
  };
  struct Squares {
    int left, right, low, high;
    bool operator==(const Squares&) const = default;
    double count() const { return (double(right) - left + 1) * (double(high) - low + 1); }
    bool tells(const Entry& e) const {  // the first square that both boxes share
      return e.x >= left && e.x <= right && e.y >= low && e.y <= high && (e.isLeft || e.x == left) &&
             (e.isLow || e.y == low);
    }
  };
  static int levelOf(const Box2& box);
  static Squares squaresOf(const Box2& box, int level);
  // The heads of four by four neighbours lie side by side: whoever asks for one asks for the next one soon.
  std::size_t bucket(int level, int x, int y) const {
    std::uint64_t h = std::uint64_t(std::uint32_t(x >> 2)) << 32 | std::uint32_t(y >> 2);
    h = (h ^ std::uint64_t(level) << 58) * 0x9e3779b97f4a7c15;
    const auto within = std::uint64_t((x & 3) << 2 | (y & 3)) ^ h >> 60;
    return std::size_t(((h ^ h >> 31) << 4 | within) & (heads_.size() - 1));
  }
  void grow();

  std::vector<Entry> entries_;
  std::vector<std::int32_t> heads_ = std::vector<std::int32_t>(64, -1);
  std::int32_t free_ = -1;
  std::array<int, kLevels> counts_{};
};

}  // namespace Vantrel::Engine::geo
