#include "engine/geometry/PlanGrid.h"
#include <algorithm>
#include <bit>

namespace Vantrel::Engine::geo {

// The exponents of numbers say it without a logarithm: these two are asked for each wall that comes or goes.
constexpr int kBias = 1023, kFraction = 52;

int PlanGrid::levelOf(const Box2& box) {
  const double size = std::max(box.max.u - box.min.u, box.max.v - box.min.v) / kSmallest;
  if (size <= 1) return 0;
  const auto bits = std::bit_cast<std::uint64_t>(size);
  const bool isBetween = bits << (64 - kFraction) != 0;  // two powers of two
  return std::min(int(bits >> kFraction) - kBias + isBetween, kLevels - 1);
}

// What lies beyond all reason shares the outermost squares; of the largest there are but a few, for a box may be
// endless.
PlanGrid::Squares PlanGrid::squaresOf(const Box2& box, int level) {
  const double perFoot = std::bit_cast<double>(std::uint64_t(kBias - level) << kFraction) / kSmallest;
  const double most = level == kLevels - 1 ? 1 : 1e9;
  const auto square = [&](double x) {
    const double at = std::max(-most, std::min(most, x * perFoot));
    return int(at) - (at < int(at));
  };
  return {square(box.min.u), square(box.max.u), square(box.min.v), square(box.max.v)};
}

void PlanGrid::grow() {
  heads_.assign(2 * heads_.size(), -1);
  for (std::size_t i = 0; i < entries_.size(); ++i)
    if (Entry& e = entries_[i]; e.level >= 0) {
      std::int32_t& head = heads_[bucket(e.level, e.x, e.y)];
      e.next = std::exchange(head, std::int32_t(i));
    }
}

void PlanGrid::insert(int number, const Box2& box) {
  const int level = levelOf(box);
  const Squares s = squaresOf(box, level);
  for (int x = s.left; x <= s.right; ++x)
    for (int y = s.low; y <= s.high; ++y) {
      if (free_ < 0 && entries_.size() >= heads_.size()) grow();
      std::int32_t& head = heads_[bucket(level, x, y)];
      const Entry e{number, head, x, y, std::int8_t(level), x == s.left, y == s.low};
      if (free_ >= 0) {
        head = free_;
        free_ = entries_[free_].next;
        entries_[head] = e;
      } else {
        head = std::int32_t(entries_.size());
        entries_.push_back(e);
      }
      ++counts_[level];
    }
}

void PlanGrid::erase(int number, const Box2& box) {
  const int level = levelOf(box);
  const Squares s = squaresOf(box, level);
  for (int x = s.left; x <= s.right; ++x)
    for (int y = s.low; y <= s.high; ++y)
      for (std::int32_t* i = &heads_[bucket(level, x, y)]; *i >= 0; i = &entries_[*i].next) {
        Entry& e = entries_[*i];
        if (e.number != number || e.x != x || e.y != y || e.level != level) continue;
        const std::int32_t gone = std::exchange(*i, e.next);
        e = {-1, free_, 0, 0, -1, false, false};
        free_ = gone;
        --counts_[level];
        break;
      }
}

// What goes a little way stays in its squares, as a rule.
void PlanGrid::move(int number, const Box2& from, const Box2& to) {
  const int level = levelOf(from);
  if (level == levelOf(to) && squaresOf(from, level) == squaresOf(to, level)) return;
  erase(number, from);
  insert(number, to);
}

}  // namespace Vantrel::Engine::geo
