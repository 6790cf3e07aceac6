/*
 * Makes straight and round pieces from a bar's corners, and measures them, turns them into curves
 * and cuts them with planes. piecesOf shortens the straight pieces at a corner by the tangents of
 * its bend, after narrow has reduced bends that lack room. The functions that read pieces share
 * one convention: a share from 0 to 1 runs from a piece's start to its end, and a radius of 0
 * marks a straight one.
 */
#include "engine/reinforcement/BarPiece.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec, geo::kPi;

Vec BarPiece::pointAt(double share) const {
  if (isStraight()) return at + x * (size * share);
  const double angle = size * share;
  return at + (x * std::cos(angle) + y * std::sin(angle)) * radius + cross(x, y) * (rise * share);
}
// Unrolled, a spiral is the long side of a right triangle: 4 around and 3 up make 5.
double BarPiece::getLength() const { return isStraight() ? size : std::hypot(size * radius, rise); }
BarPiece BarPiece::moved(Vec by) const {
  BarPiece piece = *this;
  piece.at += by;
  return piece;
}

// Needs a corner on both sides of i. The angle has no sign, from 0 to half a turn; the plane of
// the bend follows from the directions.
static double turnAt(const std::vector<BarCorner>& corners, std::size_t i) {
  const Vec in = corners[i].at - corners[i - 1].at, out = corners[i + 1].at - corners[i].at;
  return std::atan2(length(cross(in, out)), dot(in, out));
}

// Each straight piece is either nothing at all, between two bends that go over into each other, or as long as a curve
// must be.
static bool narrow(std::vector<BarCorner>& corners, std::vector<double>& tangents) {
  bool isTight = false;
  // A piece that two bends use up exactly may become a short straight one when a neighbour's
  // tangent shrinks. So the pass repeats until nothing changes, eight times at most.
  for (int round = 0; round < 8; ++round) {
    bool changes = false;
    for (std::size_t i = 0; i + 1 < corners.size(); ++i) {
      const double room = distance(corners[i].at, corners[i + 1].at), taken = tangents[i] + tangents[i + 1];
      if (taken <= room - geo::kShortCurve || std::abs(taken - room) < geo::kNear || taken <= 0) continue;
      // Both bends give way by the same share, leaving a straight piece just longer than the test
      // above asks. Where there is not even room for that, the tangents become 0 and the corner
      // stays sharp.
      const double share = std::max(0.0, room - geo::kShortCurve * 1.01) / taken;
      tangents[i] *= share;
      tangents[i + 1] *= share;
      changes = true;
    }
    if (!changes) break;
    isTight = true;
  }
  return isTight;
}

BarPieces piecesOf(std::vector<BarCorner> corners, bool* isTight) {
  BarPieces pieces;
  if (corners.size() < 2) return pieces;
  std::vector<double> turns(corners.size()), tangents(corners.size());
  for (std::size_t i = 1; i + 1 < corners.size(); ++i) {
    turns[i] = turnAt(corners, i);
    // The distance from the corner at which the bend begins: a right angle with radius 2 takes 2
    // from each side. The ends keep 0.
    tangents[i] = corners[i].radius * std::tan(turns[i] / 2);
  }
  if (const bool tight = narrow(corners, tangents); isTight) *isTight = tight;
  for (std::size_t i = 0; i + 1 < corners.size(); ++i) {
    const Vec way = corners[i + 1].at - corners[i].at;
    const double room = length(way) - tangents[i] - tangents[i + 1];
    const Vec along = unit(way);
    if (room > geo::kNear) pieces.push_back({corners[i].at + along * tangents[i], along, {}, 0, room, 0});
    if (i + 2 == corners.size() || tangents[i + 1] < geo::kNear) continue;
    const Vec next = unit(corners[i + 2].at - corners[i + 1].at);
    const Vec inwards = unit(next - along * dot(next, along));
    // Worked back from the tangent, which narrow may have reduced: a right angle left with 1.5 is
    // bent with radius 1.5.
    const double radius = tangents[i + 1] / std::tan(turns[i + 1] / 2);
    pieces.push_back(
        {corners[i + 1].at - along * tangents[i + 1] + inwards * radius, -inwards, along, radius, turns[i + 1], 0});
  }
  return pieces;
}

double lengthOf(std::span<const BarPiece> pieces) {
  double sum = 0;
  for (const BarPiece& p : pieces) sum += p.getLength();
  return sum;
}

double reachOf(std::span<const BarPiece> pieces, double diameter, Vec direction) {
  double furthest = -1e300;
  const auto add = [&](Vec at, Vec along) {
    const double share = dot(along, direction);
    // The bar's cross section is a disc. It adds half the diameter where the bar runs across the
    // direction, and nothing where it runs along it. Rounding could make the difference negative,
    // hence the 0.
    const double thickness = std::sqrt(std::max(0.0, dot(direction, direction) - share * share)) * diameter / 2;
    furthest = std::max(furthest, dot(at, direction) + thickness);
  };
  for (const BarPiece& p : pieces) {
    if (p.isStraight()) {
      add(p.at, p.x);
      add(p.pointAt(1), p.x);
      continue;
    }
    const auto alongAt = [&](double angle) { return p.y * std::cos(angle) - p.x * std::sin(angle); };
    add(p.pointAt(0), alongAt(0));
    add(p.pointAt(1), alongAt(p.size));
    // Its outermost point, once in each turn; of a spiral, about.
    const double outermost = std::atan2(dot(p.y, direction), dot(p.x, direction));
    for (double angle = outermost < 0 ? outermost + 2 * kPi : outermost; angle < p.size; angle += 2 * kPi)
      add(p.pointAt(angle / p.size), alongAt(angle));
  }
  return furthest;
}

static void addSpiral(const BarPiece& p, std::vector<Curve>& curves) {  // a curve for each turn
  // The small amount keeps one full turn from counting as two through rounding. One and a half
  // turns become two curves of three quarters each.
  const int turns = std::max(1, int(std::ceil(p.size / (2 * kPi) - 1e-9)));
  constexpr int kSteps = 32;
  const Vec axis = cross(p.x, p.y);
  const auto tangentAt = [&](double share) {
    const double angle = p.size * share;
    // The derivative of pointAt by share: the way around and the rise, each for the whole piece.
    return unit((p.y * std::cos(angle) - p.x * std::sin(angle)) * (p.radius * p.size) + axis * p.rise);
  };
  for (int i = 0; i < turns; ++i) {
    std::vector<Vec> through;
    for (int k = 0; k <= kSteps; ++k) through.push_back(p.pointAt((i + double(k) / kSteps) / turns));
    curves.push_back(Curve::hermite(through, false, tangentAt(double(i) / turns), tangentAt(double(i + 1) / turns)));
  }
}

std::vector<Curve> curvesOf(std::span<const BarPiece> pieces) {
  std::vector<Curve> curves;
  for (const BarPiece& p : pieces) {
    if (p.isStraight()) curves.push_back(Curve::line(p.at, p.pointAt(1)));
    else if (p.rise != 0) addSpiral(p, curves);
    else
      for (double from = 0; from < p.size - 1e-9;) {  // a curve turns once at most
        // A full circle is split into two halves; with a full turn or more to go, half a turn is
        // taken at a time.
        const double to = p.size - from > 2 * kPi - 1e-9 ? from + kPi : p.size;
        curves.push_back(Curve::arc({p.at, p.x, p.y}, p.radius, from, to));
        from = to;
      }
  }
  return curves;
}

void eachCut(std::span<const BarPiece> pieces, const geo::Frame& plane, FunctionRef<void(const BarCut&)> f) {
  const Vec normal = plane.z();
  for (const BarPiece& p : pieces) {
    const auto alongAt = [&](double share) {
      const double angle = p.size * share;
      return p.isStraight() ? p.x : p.y * std::cos(angle) - p.x * std::sin(angle);
    };
    // In steps that turn so little that it passes the plane once in each.
    const int steps = p.isStraight() ? 1 : std::max(4, int(p.size / 0.4));
    double before = plane.height(p.pointAt(0));
    for (int i = 0; i < steps; ++i) {
      double low = double(i) / steps, high = double(i + 1) / steps;
      const double after = plane.height(p.pointAt(high));
      // A height of 0 counts as above, so a crossing exactly between two steps is told once.
      if ((before < 0) != (after < 0)) {
        double a = before, b = after;
        for (int k = 0; k < 40 && std::abs(b - a) > 1e-9; ++k) {
          // On a straight piece the heights give the place directly: -1 and 3 put it at a quarter.
          // On a round one the step is halved until the height is small enough.
          const double middle = p.isStraight() ? low + (high - low) * a / (a - b) : (low + high) / 2;
          const double h = plane.height(p.pointAt(middle));
          if ((h < 0) == (a < 0)) low = middle, a = h;
          else high = middle, b = h;
          if (std::abs(h) < 1e-9) {
            low = high = middle;
            break;
          }
        }
        // Where the bar runs almost within the plane, there is no clear cut to tell of.
        if (std::abs(dot(alongAt(low), normal)) > 1e-3) f({p.pointAt((low + high) / 2), alongAt((low + high) / 2)});
      }
      before = after;
    }
  }
}

}  // namespace Vantrel::Engine
