// Points that were read from a cloud. Whoever walks over them keeps them.
#pragma once
#include <vector>
#include "engine/pointclouds/PointCloudFilter.h"

namespace Vantrel::Engine {

class PointIterator {  // stands before the first point until moveNext
  Shared<std::vector<CloudPoint>> points_;
  std::size_t passed_ = 0;  // and the one on which it stands
public:
  explicit PointIterator(Shared<std::vector<CloudPoint>> points) : points_(std::move(points)) {}
  bool moveNext() {
    if (passed_ <= points_->size()) ++passed_;
    return passed_ <= points_->size();
  }
  bool isDone() const { return points_->empty() || passed_ > points_->size(); }
  void reset() { passed_ = 0; }
  const CloudPoint& getPoint() const {
    if (passed_ == 0 || isDone()) throw InvalidOperationException("There is no current point.");
    return (*points_)[passed_ - 1];
  }
};

class PointCollection {
  Shared<std::vector<CloudPoint>> points_;
public:
  explicit PointCollection(std::vector<CloudPoint> points) : points_(std::move(points)) {}
  int getCount() const { return int(points_->size()); }
  const CloudPoint* getPointBufferPointer() const { return points_->data(); }
  PointIterator getPointIterator() const { return PointIterator(points_); }
};

}  // namespace Vantrel::Engine
