#include "engine/reinforcement/BarLine.h"

namespace Vantrel::Engine {

using geo::Vec2, geo::kPi;

Vec2 BarLine::directionFrom(int corner) const {
  const Vec2 way = corners[std::size_t(corner) + 1].at - corners[std::size_t(corner)].at;
  const double l = length(way);
  return l > 0 ? way * (1 / l) : Vec2{1, 0};
}

double BarLine::turnAt(int corner) const {
  if (corner <= 0 || corner + 1 >= int(corners.size())) return 0;
  return angleBetween(directionFrom(corner - 1), directionFrom(corner));
}

BarLine BarLine::withoutHooks() const {
  BarLine bare{{corners.begin() + hooks[0], corners.end() - hooks[1]}};
  bare.corners.front().radius = bare.corners.back().radius = 0;
  return bare;
}

// What turns by more than a right angle has two corners: a half turn has no point where its sides meet.
BarLine BarLine::withHooks(const BarSize& size) const {
  BarLine line = *this;
  for (int end = 0; end < 2; ++end) {
    const BarHook& hook = size.hooks[std::size_t(end)];
    if (hook.turn == 0 || line.hooks[std::size_t(end)] > 0) continue;
    // Walked out of the bar, a hook on the left turns to the right at the start.
    const double side = (hook.turn > 0) == (end == 1) ? 1 : -1, turn = std::abs(hook.turn);
    const double first = std::min(turn, kPi / 2), second = turn - first;
    std::vector<Corner> tip;
    Corner last = end ? line.corners.back() : line.corners.front();
    last.radius = hook.radius;
    Vec2 way = turned(end ? line.directionFrom(int(line.corners.size()) - 2) : line.directionFrom(0) * -1,
                      side * first);
    double left = hook.radius * std::tan(first / 2);  // of the piece that begins there, its bends take so much
    tip.push_back(last);
    if (second > 0) {
      const double next = hook.radius * std::tan(second / 2);
      tip.push_back({tip.back().at + way * (left + next), hook.radius});
      way = turned(way, side * second);
      left = next;
    }
    tip.push_back({tip.back().at + way * (left + hook.length)});
    line.hooks[std::size_t(end)] = int(tip.size()) - 1;
    if (end) {
      line.corners.pop_back();
      line.corners.insert(line.corners.end(), tip.begin(), tip.end());
    } else {
      line.corners.erase(line.corners.begin());
      line.corners.insert(line.corners.begin(), tip.rbegin(), tip.rend());
    }
  }
  return line;
}

bool BarLine::isNear(const BarLine& other) const {
  if (corners.size() != other.corners.size() || hooks != other.hooks) return false;
  for (std::size_t i = 0; i < corners.size(); ++i)
    if (length(corners[i].at - other.corners[i].at) > geo::kNear ||
        std::abs(corners[i].radius - other.corners[i].radius) > geo::kNear)
      return false;
  return true;
}

}  // namespace Vantrel::Engine
