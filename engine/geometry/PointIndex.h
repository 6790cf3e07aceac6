// Numbers points in space. Those that lie closer together than the tolerance are one.
#pragma once
#include <cstdint>
#include <vector>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

class PointIndex {
public:
  explicit PointIndex(double tolerance = kNear) : tolerance_(tolerance) {}
  int find(Vec p) const;  // -1: there is none
  int numberOf(Vec p);    // a new one where there is none
  int size() const { return int(points_.size()); }
  Vec operator[](int number) const { return points_[std::size_t(number)]; }

private:
  std::int64_t cell(double x) const {  // round numbers lie in its middle, so that one cell is all there is to look into
    const double number = std::floor(x / (4 * tolerance_) + 0.5);
    return std::abs(number) < 1e18 ? std::int64_t(number) : 0;  // whatever a file may hold
  }
  std::size_t bucket(std::int64_t x, std::int64_t y, std::int64_t z) const;
  void enter(int number);

  double tolerance_;
  std::vector<Vec> points_;
  std::vector<int> heads_ = std::vector<int>(16, -1), next_;  // in each bucket, the latest first
};

}  // namespace Vantrel::Engine::geo
