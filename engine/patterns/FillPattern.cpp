/*
 * Describes fill patterns as families of parallel lines and measures how densely they cover an
 * area. A grid steps from line to line by its offset, and along a line dashes at even places
 * alternate with spaces; an empty list means an unbroken line. The pattern's comparison, sums and
 * dot expansion go through its grids and build on their methods.
 */
#include "engine/patterns/FillPattern.h"
#include <cmath>

namespace Vantrel::Engine {

using geo::Vec2;

static constexpr double kDot = 1.0 / 12 / 64;  // feet: how long a dot is drawn

static bool near(double a, double b) { return std::abs(a - b) <= geo::kEqual; }

// --- one family of lines

FillGrid::FillGrid(double lineAngle, double spacing) : angle(lineAngle), offset(spacing) {
  if (!std::isfinite(lineAngle)) throw ArgumentException("The angle must be a finite number.", "angle");
  if (!std::isfinite(spacing)) throw ArgumentException("The spacing must be a finite number.", "spacing");
}

void FillGrid::setSegments(Arr<double> lengths) {
  double all = 0;
  for (const double length : lengths) {
    // Negated so that NaN fails too. Zero is allowed: it is a dot, which expandDots() can
    // lengthen.
    if (!(length >= 0) || !std::isfinite(length))
      throw ArgumentException("The lengths of dashes and spaces must not be negative.", "segArr");
    all += length;
  }
  // A repeat without length would not advance along the line.
  if (!lengths.empty() && all <= geo::kEqual)
    throw ArgumentException("Dashes and spaces cannot all be without a length.", "segArr");
  segments_ = std::move(lengths);
}

bool FillGrid::isEqual(const FillGrid& o) const {
  return near(angle, o.angle) && near(offset, o.offset) && near(shift, o.shift) && near(origin.u, o.origin.u) &&
         near(origin.v, o.origin.v) &&
         std::equal(segments_.begin(), segments_.end(), o.segments_.begin(), o.segments_.end(), near);
}

double FillGrid::drawnShare() const {
  double drawn = 0, all = 0;
  for (int i = 0; i < segments_.size(); ++i) {
    all += segments_[i];
    if (i % 2 == 0) drawn += segments_[i];
  }
  // Lengths {3, 1} give 3 / 4, and an unbroken line gives 1.
  return all > 0 ? drawn / all : 1;
}
// Offset 0 means a single line, which has no density; a negative offset counts like a positive
// one.
double FillGrid::calculateLinesPerLength() const { return offset == 0 ? 0 : 1 / std::abs(offset); }
double FillGrid::calculateLengthPerArea() const { return calculateLinesPerLength() * drawnShare(); }
double FillGrid::calculateStrokesPerArea() const {
  double all = 0;
  for (const double length : segments_) all += length;
  // Rounding up counts the dashes of an odd list: three lengths hold two. {3, 1, 0, 1} at offset
  // 0.5 gives 2 * 2 / 5 = 0.8.
  return all > 0 ? calculateLinesPerLength() * ((segments_.size() + 1) / 2) / all : 0;
}

Vec2 FillGrid::getSegmentDirection() const { return {std::cos(angle), std::sin(angle)}; }
Vec2 FillGrid::getHatchingDirection() const { return {-std::sin(angle), std::cos(angle)}; }

int FillGrid::getPointLineZone(Vec2 point, Vec2* nearest) const {
  const Vec2 across = getHatchingDirection();
  const double height = dot(point - origin, across);
  const double line = offset == 0 ? 0 : std::clamp(std::round(height / offset), -2e9, 2e9);
  if (nearest) *nearest = point + across * (line * offset - height);
  return int(line);
}

bool FillGrid::expandDots() {
  bool any = false;
  for (int i = 0; i < segments_.size(); i += 2) {
    if (segments_[i] > 0) continue;
    any = true;
    double* space = i + 1 < segments_.size() ? &segments_[i + 1] : nullptr;  // it makes room, so that nothing moves
    // At most half the space is taken, so a narrow one does not vanish: of 0.001 the dot gets
    // 0.0005.
    segments_[i] = space ? std::min(kDot, *space / 2) : kDot;
    if (space) *space -= segments_[i];
  }
  return any;
}

// --- the pattern

FillPattern::FillPattern(std::string patternName, FillPatternTarget on, FillPatternHostOrientation orientation)
    : name(std::move(patternName)),
      target(on),
      hostOrientation(orientation) {
  if (!isMember(on)) throw ArgumentOutOfRangeException("target", "");
  if (!isMember(orientation)) throw ArgumentOutOfRangeException("orientation", "");
}

static void requireIndex(const FillPattern& pattern, int gridIdx) {
  if (gridIdx < 0 || gridIdx >= pattern.getNumGrids())
    throw ArgumentOutOfRangeException("gridIdx", "The pattern has no such grid.");
}
const FillGrid& FillPattern::getFillGrid(int gridIdx) const {
  requireIndex(*this, gridIdx);
  return grids_[gridIdx];
}
void FillPattern::setFillGrid(int gridIdx, const FillGrid& grid) {
  requireIndex(*this, gridIdx);
  grids_[gridIdx] = grid;
}

bool FillPattern::isEqual(const FillPattern& o) const {
  return name == o.name && target == o.target && hostOrientation == o.hostOrientation &&
         std::equal(grids_.begin(), grids_.end(), o.grids_.begin(), o.grids_.end(),
                    [](const FillGrid& a, const FillGrid& b) { return a.isEqual(b); });
}
double FillPattern::sum(double (FillGrid::*measure)() const) const {
  double all = 0;
  for (const FillGrid& grid : grids_) all += (grid.*measure)();
  return all;
}
bool FillPattern::expandDots() {
  bool any = false;
  // The |= calls each grid, where a short-circuiting || would stop after the first with a dot.
  for (FillGrid& grid : grids_) any |= grid.expandDots();
  return any;
}

FillPattern FillPattern::turned(double angle) const {
  FillPattern made = *this;
  const double c = std::cos(angle), s = std::sin(angle);
  for (FillGrid& grid : made.grids_) {
    grid.angle += angle;
    // The origin turns about (0, 0): by a quarter turn, (1, 0) becomes (0, 1). offset stays, as it
    // is measured along getHatchingDirection(), which follows the angle.
    grid.origin = {grid.origin.u * c - grid.origin.v * s, grid.origin.u * s + grid.origin.v * c};
  }
  return made;
}

}  // namespace Vantrel::Engine
