#include "engine/ifcimport/WallOutlines.h"
#include <algorithm>
#include <span>
#include "engine/ifcimport/regions.h"
#include "engine/walls/ranks.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Region, geo::Ring, geo::Vec, geo::Vec2;
using Regions = std::vector<Region>;

constexpr double kNarrow = 0.006;  // 2 mm: gaps and steps below that are slips of the program that wrote the file

static Region rectangle(Vec2 low, Vec2 high) { return {{{low}, {{high.u, low.v}}, {high}, {{low.u, high.v}}}, {}}; }
// --- bands: between two heights at which no side begins, ends or crosses another

namespace {

struct Upright {  // a side that is not level
  Vec2 low, high;
  int turn;  // 1: the region begins there, seen from the left
  bool isOwn;
  double at(double v) const { return low.u + (high.u - low.u) * (v - low.v) / (high.v - low.v); }
};

void addSides(std::vector<Upright>& sides, const Regions& regions, bool isOwn) {
  eachRing(regions, [&](const Ring& ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Vec2 a = ring[i].at, b = ring[(i + 1) % ring.size()].at;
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
      if ((before < 0) != (after < 0)) heights.push_back(from + (to - from) * before / (before - after));
    }
  }
  std::ranges::sort(heights);
  return heights;
}

// Whether those between two places leave nothing open.
bool fill(std::span<const Upright* const> others, double height, double from, double to) {
  int depth = 0;
  for (const Upright* side : others) {
    const double u = side->at(height);
    if (depth <= 0 && std::min(u, to) > from + kNarrow) return false;
    depth += side->turn;
    if (depth > 0) continue;
    from = std::max(from, u);
    if (from >= to - kNarrow) return true;
  }
  return from >= to - kNarrow;
}

}  // namespace

// The gaps that others fill: between two pieces of the wall, and between a piece and an end of its axis.
static Regions gapsIn(const Regions& own, const Regions& others, double length) {
  constexpr std::size_t kMost = 2000;  // sides; each is compared with all others
  std::vector<Upright> sides;
  addSides(sides, own, true);
  addSides(sides, others, false);
  if (sides.size() > kMost) return {};
  const std::vector<double> heights = heightsOf(sides);
  const Upright start{{0, -geo::kLongest}, {0, geo::kLongest}, -1, true},
      end{{length, -geo::kLongest}, {length, geo::kLongest}, 1, true};
  constexpr double kSteepest = 0.5;  // how far the side of a joint leans
  const auto isRoof = [](const Upright& side) {
    return std::abs(side.high.u - side.low.u) > kSteepest * (side.high.v - side.low.v);
  };
  Regions gaps;
  for (std::size_t i = 1; i < heights.size(); ++i) {
    const double low = heights[i - 1], high = heights[i], middle = (low + high) / 2;
    if (high - low < geo::kNear) continue;
    std::vector<const Upright*> here, there;
    for (const Upright& s : sides)
      if (s.low.v < middle && middle < s.high.v) (s.isOwn ? here : there).push_back(&s);
    if (here.empty()) continue;
    const auto byPlace = [&](const Upright* s) { return s->at(middle); };
    std::ranges::sort(here, {}, byPlace);
    std::ranges::sort(there, {}, byPlace);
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

// Where a joint has cut the body off before the axis ends, it goes on as it comes: a gable under its slope.
static Regions beyond(const Regions& own, double length) {
  constexpr double kFarthest = 3;  // a wall is hardly ever thicker
  constexpr double kEdge = 0.01;   // so far from its end, the body is whole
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
      for (std::size_t i = 0; i < ring.size(); ++i) {
        const Vec2 a = ring[i].at, b = ring[(i + 1) % ring.size()].at;
        if ((a.u < inside) == (b.u < inside)) continue;
        const double slope = (b.v - a.v) / (b.u - a.u);
        lines.push_back({a.v + slope * (inside - a.u), slope});
      }
    });
    std::ranges::sort(lines, {}, &Line::at);
    for (std::size_t i = 0; i + 1 < lines.size(); i += 2) {
      const auto heightAt = [&](const Line& line, double u) { return line.at + line.slope * (u - inside); };
      const double left = std::min(inside, to), right = std::max(inside, to);
      const double corners[]{heightAt(lines[i], left), heightAt(lines[i], right), heightAt(lines[i + 1], right),
                             heightAt(lines[i + 1], left)};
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
      const double off = apart > geo::kNear ? std::abs(cross(after - before, here - before)) / apart
                                            : length(here - before);
      if (off > kNarrow) continue;
      ring.erase(ring.begin() + std::ptrdiff_t(i));
      any = true;
    }
  }
}

// Files round their numbers: what is meant to be upright or level shall be so, or nothing meets at that end.
static void straighten(Ring& ring, double length) {
  for (geo::Side& s : ring)
    for (const double end : {0.0, length})
      if (std::abs(s.at.u - end) < kNarrow) s.at.u = end;
  const auto align = [&](double Vec2::*way) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      double &a = ring[i].at.*way, &b = ring[(i + 1) % ring.size()].at.*way;
      const bool isFixed = way == &Vec2::u && (b == 0 || b == length);
      if (std::abs(a - b) < kNarrow) (isFixed ? a : b) = isFixed ? b : a;
    }
  };
  align(&Vec2::u);
  align(&Vec2::v);
}

// --- who stands where

void WallOutlines::add(Wall wall, const geo::Outline& box) {
  walls_[wall.product] = neighbours_.size();
  wall.place.id = ElementId(int(neighbours_.size()));
  grid_.insert(int(neighbours_.size()), box);
  neighbours_.push_back({wall.product, box, wall});
}
void WallOutlines::findInserts() {
  if (std::exchange(hasInserts_, true)) return;
  for (const char* const entity : {"IfcDoor", "IfcWindow"})
    for (const IFCAnyHandle& product : from_.all(entity)) try {
        geo::Outline box;
        for (const Vec p : from_.getBody(product).points) box.add(p);
        if (box.isEmpty()) continue;
        grid_.insert(int(neighbours_.size()), box);
        neighbours_.push_back({product, box});
      } catch (const ApplicationException&) {}  // whoever imports it says why it is left out
}
std::vector<std::size_t> WallOutlines::findNear(const Wall& wall, const geo::Heights& at) const {
  geo::Outline box;
  for (const double u : {0.0, wall.length()})
    for (const double side : {-wall.width, wall.width}) box.add(wall.plane.at({u, 0}, side));
  std::vector<std::size_t> found;
  grid_.eachNear(geo::over({{box.min.x, box.min.y}, {box.max.x, box.max.y}}, at), [&](int number) {
    if (neighbours_[std::size_t(number)].product != wall.product) found.push_back(std::size_t(number));
  });
  std::ranges::sort(found);
  return found;
}

// Where a plane cuts a wall, as if that stood alone.
static void addStanding(Regions& all, const WallPlace& wall, const geo::Frame& plane) {
  const WallLine& line = wall.line;
  const Vec2 start = flat(plane.origin), way = flat(plane.x);
  std::vector<double> limits;  // where it may begin or end
  const auto addLine = [&](Vec2 at, Vec2 along) {
    const double turn = cross(way, along);
    if (std::abs(turn) > geo::kNear) limits.push_back(cross(at - start, along) / turn);
  };
  for (const double end : {0.0, line.length()}) addLine(line.plan(end, 0), aside(line.way(end)));
  for (const double side : {wall.left, wall.right()}) {
    if (!line.bend.radius) {
      addLine(line.plan(0, side), line.way(0));
      continue;
    }
    const double radius = length(line.plan(0, side) - line.bend.center), middle = dot(line.bend.center - start, way),
                 away = length(start + way * middle - line.bend.center);
    if (away < radius)
      for (const double half : {-1, 1}) limits.push_back(middle + half * std::sqrt(radius * radius - away * away));
  }
  std::ranges::sort(limits);
  for (std::size_t i = 1; i < limits.size(); ++i) {
    const Vec2 p = line.unrolled(start + way * ((limits[i - 1] + limits[i]) / 2));
    const bool isWithin = p.u < wall.left + geo::kShortCurve && p.u > wall.right() - geo::kShortCurve && p.v > 0 &&
                          p.v < line.length();
    if (isWithin && limits[i] - limits[i - 1] > geo::kShortCurve)
      all.push_back(rectangle({limits[i - 1], wall.base}, {limits[i], wall.top}));
  }
}

WallOutlines::Besides WallOutlines::besides(const Wall& wall) {
  constexpr double kFrame = 0.1;  // a door is a little smaller than its hole
  findInserts();
  Besides found;
  Regions& all = found.all;
  int lost = 0;
  const auto attempt = [&](auto add) {  // a neighbour that is damaged is no reason to leave out this wall; many are
    constexpr int kMostLost = 20;
    try {
      add();
    } catch (const ApplicationException&) {
      if (++lost > kMostLost) throw;
    }
  };
  const auto addBox = [&](const IFCAnyHandle& product) {  // what closes a hole is cut out of the whole thickness
    Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    double nearest = INFINITY, farthest = -INFINITY;
    for (const Vec p : from_.getBody(product).points) {
      const Vec2 at = wall.plane.in(p);
      low = {std::min(low.u, at.u), std::min(low.v, at.v)};
      high = {std::max(high.u, at.u), std::max(high.v, at.v)};
      nearest = std::min(nearest, wall.plane.height(p));
      farthest = std::max(farthest, wall.plane.height(p));
    }
    if (nearest < wall.width && farthest > -wall.width)
      all.push_back(rectangle(low - Vec2{kFrame, kFrame}, high + Vec2{kFrame, kFrame}));
  };
  for (const IFCAnyHandle& opening : from_.getOpenings(wall.product)) attempt([&] { addBox(opening); });
  for (const std::size_t number : findNear(wall, {wall.place.base, wall.place.top})) {
    const Neighbour& n = neighbours_[number];
    attempt([&] {
      if (!n.wall) return addBox(n.product);
      Regions there = from_.getSection(n.product, wall.plane);
      if (comesFirst(n.wall->place, wall.place)) {  // it takes all that it would fill alone
        addStanding(there, n.wall->place, wall.plane);
        found.first.insert(found.first.end(), there.begin(), there.end());
      }
      all.insert(all.end(), there.begin(), there.end());
    });
  }
  return found;
}

WallOutlines::Section WallOutlines::sectionOf(const Wall& wall) {
  const double length = wall.length();
  Regions own = from_.getSection(wall.product, wall.plane);
  if (own.empty()) return {};
  Besides others = besides(wall);
  own = united(own, beyond(own, length));
  own = united(own, gapsIn(own, others.all, length));
  return {common(own, {rectangle({0, -geo::kLongest}, {length, geo::kLongest})}), std::move(others.first)};
}

// Through its middle, and near both faces: two layers may meet in the middle itself.
std::array<geo::Frame, 3> WallOutlines::planesOf(const Wall& wall) {
  constexpr double kBeside = 1e-5;
  const double side = wall.width / 2 - std::min(1e-4, wall.width / 8);
  std::array<geo::Frame, 3> planes{wall.plane, wall.plane, wall.plane};
  for (const std::size_t i : {0, 1, 2}) planes[i].origin = wall.plane.at({}, i == 0 ? kBeside : i == 1 ? -side : side);
  return planes;
}

// --- what is a wall's own

static bool isWithin(const Regions& inner, const Regions& outer) {
  constexpr double kNothing = 0.02;  // square feet
  double beyond = 0;
  for (const Region& r : combined(inner, outer, [](bool isIn, bool isOut) { return isIn && !isOut; }))
    beyond += area(r);
  return beyond < kNothing;
}

// What remains of a convex outline on the left of a line.
static Ring cutBy(const Ring& ring, Vec2 from, Vec2 way) {
  Ring left;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const Vec2 a = ring[i].at, b = ring[(i + 1) % ring.size()].at;
    const double before = cross(way, a - from), after = cross(way, b - from);
    if (before >= 0) left.push_back({a});
    if ((before < 0) != (after < 0)) left.push_back({a + (b - a) * (before / (before - after))});
  }
  return left;
}

// Others may have taken its top or its foot, and of a gable the point. So it is as high as any of it, and those sides
// go on that are its own. None: that would fill what nobody else does.
static std::optional<Region> simplest(const WallPlace& place, const Regions& own, const Regions& first) {
  const auto isTaken = [&](Vec2 at) {
    return std::ranges::any_of(first, [&](const Region& r) { return contains(r, at); });
  };
  Region whole = rectangle({0, place.base}, {place.line.length(), place.top});
  for (const Region& piece : own)
    for (std::size_t i = 0; i < piece.outer.size(); ++i) {
      const Vec2 a = piece.outer[i].at, b = piece.outer[(i + 1) % piece.outer.size()].at;
      if (length(b - a) < kNarrow) continue;
      const Vec2 way = unit(b - a);
      if (!isTaken((a + b) * 0.5 - aside(way) * kNarrow)) whole.outer = cutBy(whole.outer, a, way);
    }
  return whole.outer.size() > 2 && isWithin(own, {whole}) ? std::optional(whole) : std::nullopt;
}

const WallOutlines::Found& WallOutlines::outlineOf(std::size_t number) {
  if (neighbours_[number].found) return *neighbours_[number].found;
  const Wall wall = *neighbours_[number].wall;
  std::vector<Section> sections;
  for (const geo::Frame& plane : planesOf(wall)) {
    Wall there = wall;
    there.plane = plane;
    sections.push_back(sectionOf(there));
  }
  Found found;
  const std::optional<Region> whole = simplest(wall.place, sections[0].own, sections[0].first);
  found.isWhole = whole && std::ranges::all_of(sections, [&](const Section& s) {
                    Regions known = s.own;
                    known.insert(known.end(), s.first.begin(), s.first.end());
                    return isWithin({*whole}, known);
                  });
  // A roof that slopes across the wall cuts it lower on one side. That holds: so nothing sticks out.
  found.pieces = found.isWhole ? Regions{*whole} : common(common(sections[0].own, sections[1].own), sections[2].own);
  eachRing(found.pieces, [&](Ring& ring) {
    smooth(ring);
    straighten(ring, wall.length());
  });
  constexpr double kLeast = 0.1;  // square feet: what is smaller is no wall
  std::erase_if(found.pieces, [](const Region& r) { return area(r.outer) < kLeast; });
  return neighbours_[number].found.emplace(std::move(found));
}

bool WallOutlines::isHidden(const Wall& wall, double from, double to) const {
  return std::ranges::all_of(planesOf(wall), [&](const geo::Frame& plane) {
    Regions first;
    for (const std::size_t number : findNear(wall, {from, to})) {
      const std::optional<Wall>& other = neighbours_[number].wall;
      if (other && comesFirst(other->place, wall.place)) addStanding(first, other->place, plane);
    }
    return isWithin({rectangle({0, from}, {wall.length(), to})}, first);
  });
}

geo::Heights WallOutlines::heightsOf(const IFCAnyHandle& product) {
  const std::size_t number = walls_.at(product);
  const Wall wall = *neighbours_[number].wall;
  const WallPlace& own = wall.place;
  geo::Heights all{own.base, own.top};
  if (own.line.bend.radius) return all;
  std::vector<std::size_t> joined;
  const auto isJoined = [&](const WallPlace& place) {
    for (const int end : {0, 1})
      for (const int there : {0, 1})
        if (length(own.line.end(end) - place.line.end(there)) < kMiss) return true;
    return false;
  };
  for (const std::size_t other : findNear(wall, all)) {
    const std::optional<Wall>& its = neighbours_[other].wall;
    if (!its || its->place.line.bend.radius) continue;
    const WallPlace& place = its->place;
    if (place.top < own.top + kNarrow && place.base > own.base - kNarrow) continue;
    if (place.base > own.top + kNarrow || place.top < own.base - kNarrow) continue;
    if (std::abs(cross(place.line.way(0), own.line.way(0))) >= kAskew && isJoined(place)) joined.push_back(other);
  }
  const IFCAnyHandle storey = joined.empty() ? IFCAnyHandle() : from_.getStorey(product);
  for (const std::size_t other : joined) {
    const Wall its = *neighbours_[other].wall;
    if (from_.getStorey(its.product) != storey) continue;
    // One that is seen itself may just be higher, and this one end where the next storey begins.
    const double most = its.isUpright ? (own.top - own.base) / 2 : INFINITY;
    try {
      if (!its.isUpright && !outlineOf(other).isWhole) continue;
    } catch (const ApplicationException&) { continue; }  // whoever imports it says why it is left out
    if (its.place.top > all.high + kNarrow && its.place.top - own.top < most && isHidden(wall, own.top, its.place.top))
      all.high = its.place.top;
    if (its.place.base < all.low - kNarrow && own.base - its.place.base < most &&
        isHidden(wall, its.place.base, own.base))
      all.low = its.place.base;
  }
  return all;
}

}  // namespace Vantrel::Engine
