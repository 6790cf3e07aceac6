/*
 * Sorts boxes by their height into sizes, and within a size into one plan grid for each piece of
 * height. Erasing and moving work out size and pieces anew from the old box, so it must be the
 * very one that was put in.
 */
#include "engine/geometry/SpaceGrid.h"
#include <cmath>

namespace Vantrel::Engine::geo {

// What has no end would fill more squares than there is memory.
Box2 SpaceGrid::planOf(const Outline& box) {
  const auto within = [](double x) { return std::clamp(x, -kFarthest, kFarthest); };
  return {{within(box.min.x), within(box.min.y)}, {within(box.max.x), within(box.max.y)}};
}

std::size_t SpaceGrid::sizeOf(const Outline& box) {
  const double height = std::min(box.max.z, kFarthest) - std::max(box.min.z, -kFarthest);
  std::size_t size = 0;
  // The first piece height that is not below the box's own: three times kFeet gives size 2, with
  // pieces of four times kFeet.
  for (double feet = HeightPieces::kFeet; feet < height; feet *= 2) ++size;
  return size;
}

void SpaceGrid::insert(int number, const Outline& box) {
  if (box.isEmpty()) return;
  const std::size_t size = sizeOf(box);
  if (sizes_.size() <= size) sizes_.resize(size + 1);
  const HeightPieces in = piecesOf(box, size);
  if (lowest_.size() <= std::size_t(number)) lowest_.resize(std::size_t(number) + 1);
  lowest_[std::size_t(number)] = in.low;
  for (int i = in.low; i <= in.high; ++i) sizes_[size][i].insert(number, planOf(box));
}

void SpaceGrid::erase(int number, const Outline& box) {
  if (box.isEmpty()) return;
  const std::size_t size = sizeOf(box);
  const HeightPieces in = piecesOf(box, size);
  for (int i = in.low; i <= in.high; ++i) sizes_[size][i].erase(number, planOf(box));
}

void SpaceGrid::move(int number, const Outline& from, const Outline& to) {
  const std::size_t size = from.isEmpty() ? 0 : sizeOf(from);
  // The short way below leaves the lowest piece as it is, so it is open only to boxes that keep
  // both size and pieces. An empty box has neither: erase or insert then returns at once.
  if (from.isEmpty() || to.isEmpty() || size != sizeOf(to) || !(piecesOf(from, size) == piecesOf(to, size))) {
    erase(number, from);
    return insert(number, to);
  }
  const HeightPieces in = piecesOf(from, size);
  for (int i = in.low; i <= in.high; ++i) sizes_[size][i].move(number, planOf(from), planOf(to));
}

}  // namespace Vantrel::Engine::geo
