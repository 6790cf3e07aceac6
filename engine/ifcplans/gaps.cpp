/*
 * Works out which pieces are missing from the outline of a wall, and cleans the corners of rings.
 * For gaps that others fill, the sides of both outlines are cut into level bands; within a band
 * the order of the sides stays the same, so one look at its middle tells what is open and whether
 * it is covered. Each such gap becomes a region of four corners per band, and neighbouring bands
 * are not joined. The continuation past the ends needs the wall's own outline alone, and follows
 * its slopes from a cut just inside. No state is kept between calls.
 */
#include "engine/ifcplans/gaps.h"
#include <algorithm>
#include <span>

namespace Vantrel::Engine {

using geo::Region, geo::Ring, geo::Vec2;
using Regions = std::vector<Region>;

// --- bands: between two heights at which no side begins, ends or crosses another

namespace {

struct Upright {  // a side that is not level
  Vec2 low, high;
  int turn;  // 1: the region begins there, seen from the left
  bool isOwn;
  // Level sides are left out by addSides, so the divisor is not zero. From (2, 0) to (4, 10), the
  // place at height 5 is 3.
  double at(double v) const { return low.u + (high.u - low.u) * (v - low.v) / (high.v - low.v); }
};

void addSides(std::vector<Upright>& sides, const Regions& regions, bool isOwn) {
  eachRing(regions, [&](const Ring& ring) {
    for (const auto& [a, b] : sidesOf(ring)) {
      // This relies on outer rings that run counterclockwise and holes that run clockwise. In a
      // square, the right side then rises and ends the region, and the left one falls and begins
      // it.
      if (a.v < b.v) sides.push_back({a, b, -1, isOwn});
      if (a.v > b.v) sides.push_back({b, a, 1, isOwn});
    }
  });
}

std::vector<double> heightsOf(const std::vector<Upright>& sides) {
  std::vector<double> heights;
  for (std::size_t i = 0; i < sides.size(); ++i) {
    const Upright& a = sides[i];
    heights.insert(heights.end(), {a.low.v, a.high.v});
    for (std::size_t j = 0; j < i; ++j) {
      const Upright& b = sides[j];
      const double from = std::max(a.low.v, b.low.v), to = std::min(a.high.v, b.high.v);
      if (!(from < to)) continue;
      const double before = a.at(from) - b.at(from), after = a.at(to) - b.at(to);
      // The distance between the two sides is linear in height. With -1 at height 0 and 3 at
      // height 4, they cross at 0 + 4 * -1 / -4 = 1. The signs differ here, so the divisor is not
      // zero.
      if ((before < 0) != (after < 0)) heights.push_back(from + (to - from) * before / (before - after));
    }
  }
  std::ranges::sort(heights);
  return heights;
}

// Whether those between two places leave nothing open.
bool fill(std::span<const Upright* const> others, double height, double from, double to) {
  constexpr double kSag = 0.03;  // straight walls are cut off along chords of round ones
  // Counts how many of the others are open at the current place, while from moves right to where
  // cover has been found. To fill 2 to 5, pieces from 2.01 to 3 and from 3.02 to 5 are enough, as
  // both slits are below kSag.
  int depth = 0;
  for (const Upright* side : others) {
    const double u = side->at(height);
    if (depth <= 0 && std::min(u, to) > from + kSag) return false;
    depth += side->turn;
    if (depth > 0) continue;
    from = std::max(from, u);
    if (from >= to - kSag) return true;
  }
  return from >= to - kSag;
}

}  // namespace

Regions gapsIn(const Regions& own, const Regions& others, double length) {
  constexpr std::size_t kMost = 2000;  // sides; each is compared with all others
  std::vector<Upright> sides;
  addSides(sides, own, true);
  addSides(sides, others, false);
  // Too many sides give the same empty answer as a wall without gaps.
  if (sides.size() > kMost) return {};
  const std::vector<double> heights = heightsOf(sides);
  const Upright start{{0, -geo::kLongest}, {0, geo::kLongest}, -1, true},
      end{{length, -geo::kLongest}, {length, geo::kLongest}, 1, true};
  constexpr double kSteepest = 0.5;  // how far the side of a joint leans
  // A side that goes 3 aside over a height of 4 is a roof, since 3 > 0.5 * 4; one that goes 1
  // aside is not.
  const auto isRoof = [](const Upright& side) {
    return std::abs(side.high.u - side.low.u) > kSteepest * (side.high.v - side.low.v);
  };
  Regions gaps;
  for (std::size_t i = 1; i < heights.size(); ++i) {
    const double low = heights[i - 1], high = heights[i], middle = (low + high) / 2;
    // Heights may repeat, and such empty bands end here.
    if (high - low < geo::kNear) continue;
    std::vector<const Upright*> here, there;
    for (const Upright& s : sides)
      if (s.low.v < middle && middle < s.high.v) (s.isOwn ? here : there).push_back(&s);
    if (here.empty()) continue;
    const auto byPlace = [&](const Upright* s) { return s->at(middle); };
    std::ranges::sort(here, {}, byPlace);
    std::ranges::sort(there, {}, byPlace);
    // Own sides alternate between begin and end, as long as the pieces do not overlap. With a
    // length of 8 and pieces from 1 to 3 and 5 to 8, the start goes in and the side at 8 goes out.
    // That leaves 0, 1, 3, 5: the gaps 0 to 1 and 3 to 5.
    if (here.front()->at(middle) > 0) here.insert(here.begin(), &start);
    else here.erase(here.begin());
    if (here.back()->at(middle) < length) here.push_back(&end);
    else here.pop_back();
    for (std::size_t gap = 0; gap + 1 < here.size(); gap += 2) {
      const Upright &left = *here[gap], &right = *here[gap + 1];
      const double from = left.at(middle), to = right.at(middle);
      const bool isAtEnd = &left == &start || &right == &end;
      if (isAtEnd && (isRoof(left) || isRoof(right))) continue;  // a gable that ends low beside a higher wall
      if (to - from < geo::kNear || !fill(there, middle, from, to)) continue;
      gaps.push_back(
          {{{{left.at(low), low}}, {{right.at(low), low}}, {{right.at(high), high}}, {{left.at(high), high}}}, {}});
    }
  }
  return gaps;
}

// --- ends

Regions beyond(const Regions& own, double length) {
  constexpr double kFarthest = 3;  // a wall is hardly ever thicker
  constexpr double kEdge = 0.01;   // so far from its end, the body is whole
  // Without any ring these stay infinite, and goOn returns at once because the way to go is longer
  // than kFarthest.
  double first = INFINITY, last = -INFINITY;
  eachRing(own, [&](const Ring& ring) {
    for (const geo::Side& s : ring) first = std::min(first, s.at.u), last = std::max(last, s.at.u);
  });
  Regions all;
  const auto goOn = [&](double from, double to) {
    if (std::abs(to - from) > kFarthest) return;
    const double inside = from < to ? from - kEdge : from + kEdge;
    struct Line {
      double at, slope;
    };
    std::vector<Line> lines;
    eachRing(own, [&](const Ring& ring) {
      for (const auto& [a, b] : sidesOf(ring)) {
        // Upright sides fall out here as well, which keeps the slope below finite.
        if ((a.u < inside) == (b.u < inside)) continue;
        const double slope = (b.v - a.v) / (b.u - a.u);
        lines.push_back({a.v + slope * (inside - a.u), slope});
      }
    });
    std::ranges::sort(lines, {}, &Line::at);
    // Sorted by height, two lines in a row are the bottom and top of one piece. A top that falls
    // by 0.5 and is 2.005 high at 5.99 comes down to 1.5 at 7.
    for (std::size_t i = 0; i + 1 < lines.size(); i += 2) {
      const auto heightAt = [&](const Line& line, double u) { return line.at + line.slope * (u - inside); };
      const double left = std::min(inside, to), right = std::max(inside, to);
      const double corners[]{heightAt(lines[i], left), heightAt(lines[i], right), heightAt(lines[i + 1], right),
                             heightAt(lines[i + 1], left)};
      // Where top and bottom would meet before the axis ends, nothing is added.
      if (corners[3] >= corners[0] && corners[2] >= corners[1])
        all.push_back({{{{left, corners[0]}}, {{right, corners[1]}}, {{right, corners[2]}}, {{left, corners[3]}}}, {}});
    }
  };
  if (first > 0) goOn(first, 0);
  if (last < length) goOn(last, length);
  return all;
}

// Without corners that make no difference.
static void smooth(Ring& ring) {
  for (bool any = true; any && ring.size() > 3;) {
    any = false;
    for (std::size_t i = 0; i < ring.size() && ring.size() > 3; ++i) {
      const Vec2 before = ring[(i + ring.size() - 1) % ring.size()].at, here = ring[i].at,
                 after = ring[(i + 1) % ring.size()].at;
      const double apart = length(after - before);
      // The distance from the line through both neighbours: for (2, 0.003) between (0, 0) and (4,
      // 0) it is 0.012 / 4 = 0.003, so that corner goes. Neighbours in one place give no line, so
      // the length of the spike counts.
      const double off = apart > geo::kNear ? std::abs(cross(after - before, here - before)) / apart
                                            : length(here - before);
      if (off > kNarrow) continue;
      // The corner that moves up into this place is passed over now, and any brings another round
      // for it.
      ring.erase(ring.begin() + std::ptrdiff_t(i));
      any = true;
    }
  }
}

// Files round their numbers: what is meant to be upright or level shall be so, or nothing meets at that end.
static void straighten(Ring& ring, double length) {
  // This must come before align, which knows the ends of the axis by exact comparison.
  for (geo::Side& s : ring)
    for (const double end : {0.0, length})
      if (std::abs(s.at.u - end) < kNarrow) s.at.u = end;
  const auto align = [&](double Vec2::*way) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      double &a = ring[i].at.*way, &b = ring[(i + 1) % ring.size()].at.*way;
      // A corner takes over the value of the one before it, unless it lies on an end of the axis:
      // then the one before gives way, so that the ring still meets that end.
      const bool isFixed = way == &Vec2::u && (b == 0 || b == length);
      if (std::abs(a - b) < kNarrow) (isFixed ? a : b) = isFixed ? b : a;
    }
  };
  align(&Vec2::u);
  align(&Vec2::v);
}

void tidy(Ring& ring, double length) {
  smooth(ring);
  straighten(ring, length);
}

}  // namespace Vantrel::Engine
