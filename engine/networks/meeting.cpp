/*
 * Tells from the directions and places of connectors and runs whether their lines come together in
 * one point, and where. Lines that are nearly parallel are sorted out first in each test, because
 * the gap is measured along their cross product, which vanishes there.
 */
#include "engine/networks/meeting.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;

static constexpr double kLeastAngle = 0.01, kGreatestBend = geo::kPi - 0.05;

static double gapBetween(const Frame& a, const Frame& b) {  // of the lines that leave them
  const Vec square = cross(a.z(), b.z());
  return std::abs(dot(b.origin - a.origin, unit(square)));
}
static Meeting howTheyMeet(const Frame& a, const Frame& b) {
  const double turn = std::atan2(length(cross(a.z(), b.z())), dot(a.z(), b.z()));  // 0: side by side, π: in line
  if (turn < kLeastAngle || turn > geo::kPi - kLeastAngle) return Meeting::Meets;
  const double gap = gapBetween(a, b);
  if (gap > geo::kShortCurve) return Meeting::Passes;
  if (gap > geo::kNear) return Meeting::Nearly;
  // The turn lies between the ways out, so a straight passage is π and the bend is what is missing
  // to that: a turn of 0.03 is a bend of 3.11, above the limit of 3.09.
  return geo::kPi - turn > kGreatestBend ? Meeting::BadAngle : Meeting::Meets;
}
Meeting howTheyMeet(const std::vector<ConnectorAt>& ends) {
  for (std::size_t i = 0; i < ends.size(); ++i)
    for (std::size_t j = i + 1; j < ends.size(); ++j)
      if (const Meeting how = howTheyMeet(ends[i].place(), ends[j].place()); how != Meeting::Meets) return how;
  return Meeting::Meets;
}

std::optional<Vec> crossingOf(const Run& a, const Run& b) {
  const Vec from = a.getEnd(0), way = unit(a.getEnd(1) - from), other = unit(b.getEnd(1) - b.getEnd(0));
  const Vec square = cross(way, other), gap = b.getEnd(0) - from;
  if (length(square) < 0.01 || std::abs(dot(gap, unit(square))) > geo::kShortCurve) return {};
  return from + way * (dot(cross(gap, other), square) / dot(square, square));
}

bool meetsSide(const ConnectorAt& branch, const Run& main) {
  const Frame at = branch.place();
  const Vec way = unit(main.getEnd(1) - main.getEnd(0)), square = cross(at.z(), way);
  if (length(square) < 0.3) return false;  // too acute
  if (std::abs(dot(main.getEnd(0) - at.origin, unit(square))) > geo::kShortCurve) return false;
  const Vec toLine = at.origin - main.getEnd(0);
  // The distance from the start of the main to the crossing: a branch over the middle of a main 10
  // long gives 5, which is between its ends.
  const double along = dot(cross(toLine, at.z()), cross(way, at.z())) / dot(square, square);
  return along > geo::kShortCurve && along < main.line->length() - geo::kShortCurve;
}

}  // namespace Vantrel::Engine
