// Segments in a plane, in stretches between the points where they touch or cross.
#pragma once
#include <cstdint>
#include <vector>

#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

// Points closer than the tolerance are one point.
class MergedPoints {
public:
  MergedPoints(double tolerance, std::size_t expected);
  int find(Vec2 p);  // its number, which is new where there was none
  double tolerance() const { return tolerance_; }
  std::vector<Vec2> at;

private:
  std::size_t bucket(std::int64_t u, std::int64_t v) const;
  double tolerance_;
  std::vector<int> heads_, next_;  // the first point of each bucket, and the next one after each point
};

struct Stretch {
  int a, b;  // points
  int segment;
};
// Cuts stretches at the points they share. True when a cut moved one, so that new meetings are possible.
bool cutWhereTheyMeet(std::vector<Stretch>& stretches, MergedPoints& points);

}  // namespace Vantrel::Engine::geo
