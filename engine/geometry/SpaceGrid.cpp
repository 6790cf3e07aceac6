#include "engine/geometry/SpaceGrid.h"
#include <cmath>

namespace Vantrel::Engine::geo {

// What has no end would fill more squares than there is memory.
Box2 SpaceGrid::planOf(const Outline& box) {
  const auto within = [](double x) { return std::clamp(x, -kFarthest, kFarthest); };
  return {{within(box.min.x), within(box.min.y)}, {within(box.max.x), within(box.max.y)}};
}

void SpaceGrid::insert(int number, const Outline& box) {
  if (box.isEmpty()) return;
  const HeightPieces in = piecesOf(box);
  if (in.areMany()) return tall_.insert(number, planOf(box));
  if (lowest_.size() <= std::size_t(number)) lowest_.resize(std::size_t(number) + 1);
  lowest_[std::size_t(number)] = in.low;
  for (int i = in.low; i <= in.high; ++i) pieces_[i].insert(number, planOf(box));
}

void SpaceGrid::erase(int number, const Outline& box) {
  if (box.isEmpty()) return;
  const HeightPieces in = piecesOf(box);
  if (in.areMany()) return tall_.erase(number, planOf(box));
  for (int i = in.low; i <= in.high; ++i) pieces_[i].erase(number, planOf(box));
}

void SpaceGrid::move(int number, const Outline& from, const Outline& to) {
  const HeightPieces in = piecesOf(from);
  if (from.isEmpty() || to.isEmpty() || in.areMany() || !(in == piecesOf(to))) {
    erase(number, from);
    return insert(number, to);
  }
  for (int i = in.low; i <= in.high; ++i) pieces_[i].move(number, planOf(from), planOf(to));
}

}  // namespace Vantrel::Engine::geo
