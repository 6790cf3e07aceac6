/*
 * Gives points their numbers through a hash table of cells, chained by index. A point is entered
 * in its own cell only, so a search looks into each cell that the tolerance around it reaches.
 */
#include "engine/geometry/PointIndex.h"
#include "foundation/hash.h"

namespace Vantrel::Engine::geo {

std::size_t PointIndex::bucket(std::int64_t x, std::int64_t y, std::int64_t z) const {
  const std::uint64_t hash = mixed(mixed(mixed(0, std::uint64_t(x)), std::uint64_t(y)), std::uint64_t(z));
  return std::size_t(hash & (heads_.size() - 1));
}

int PointIndex::find(Vec p) const {
  const auto from = [&](double at) { return cell(at - tolerance_); };
  // A cell is four tolerances wide and the search reaches over two, so it meets at most two cells
  // along an axis.
  const auto to = [&](double at) { return cell(at + tolerance_); };
  for (std::int64_t x = from(p.x); x <= to(p.x); ++x)
    for (std::int64_t y = from(p.y); y <= to(p.y); ++y)
      for (std::int64_t z = from(p.z); z <= to(p.z); ++z)
        for (int i = heads_[bucket(x, y, z)]; i >= 0; i = next_[std::size_t(i)])
          if (near(points_[std::size_t(i)], p, tolerance_)) return i;
  return -1;
}

int PointIndex::numberOf(Vec p) {
  if (const int known = find(p); known >= 0) return known;
  points_.push_back(p);
  next_.push_back(-1);
  if (points_.size() <= heads_.size()) enter(size() - 1);
  else {
    // Times four keeps the count a power of two, which the mask in bucket needs: the 17th point
    // turns 16 heads into 64.
    heads_.assign(4 * heads_.size(), -1);
    for (int i = 0; i < size(); ++i) enter(i);
  }
  return size() - 1;
}

void PointIndex::enter(int number) {
  const Vec p = points_[std::size_t(number)];
  int& head = heads_[bucket(cell(p.x), cell(p.y), cell(p.z))];
  next_[std::size_t(number)] = head;
  head = number;
}

}  // namespace Vantrel::Engine::geo
