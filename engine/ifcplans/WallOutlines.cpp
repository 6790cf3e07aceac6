#include "engine/ifcplans/WallOutlines.h"
#include <algorithm>
#include <span>
#include "engine/ifcfile/regions.h"
#include "engine/ifcplans/gaps.h"
#include "engine/walls/ranks.h"

namespace Vantrel::Engine {

using geo::Region, geo::Ring, geo::Vec, geo::Vec2;
using Regions = std::vector<Region>;

static Region rectangle(Vec2 low, Vec2 high) { return {{{low}, {{high.u, low.v}}, {high}, {{low.u, high.v}}}, {}}; }

// --- who stands where

std::size_t WallOutlines::add(Wall wall, const geo::Outline& box) {
  wall.place.id = ElementId(int(neighbours_.size()));
  grid_.insert(int(neighbours_.size()), box);
  neighbours_.push_back({wall.product, wall});
  return neighbours_.size() - 1;
}
void WallOutlines::findInserts() {
  if (std::exchange(hasInserts_, true)) return;
  for (const char* const entity : {"IfcDoor", "IfcWindow"})
    for (const IFCAnyHandle& product : from_.all(entity)) try {
        const geo::Outline box = from_.getBody(product).box();
        if (box.isEmpty()) continue;
        grid_.insert(int(neighbours_.size()), box);
        neighbours_.push_back({product});
      } catch (const ApplicationException&) {}  // whoever imports it says why it is left out
}
template<class F> void WallOutlines::eachNear(const Wall& wall, F f) const {
  const double more = wall.place.width;
  eachNear(wall, {wall.place.base - more, wall.place.top + more}, f);
}
template<class F> void WallOutlines::eachNear(const Wall& wall, const geo::Heights& heights, F f) const {
  geo::Outline box;
  for (const double u : {-wall.width, wall.length() + wall.width})  // who stops at its corners stands beyond them
    for (const double side : {-wall.width, wall.width})
      for (const double z : {heights.low, heights.high}) box.add(wall.plane.at({u, z}, side));
  grid_.eachNear(box, [&](int number) {
    if (neighbours_[std::size_t(number)].product != wall.product) f(std::size_t(number));
  });
}

// Where a plane cuts a wall, as if that stood alone. What stands beside a round one is cut along chords.
static void addStanding(Regions& all, const WallPlace& wall, const geo::Frame& plane) {
  constexpr double kSag = 0.02;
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
    const double more = line.bend.radius ? kSag : 0;
    if (isWithin && limits[i] - limits[i - 1] > geo::kShortCurve)
      all.push_back(rectangle({limits[i - 1] - more, wall.base}, {limits[i] + more, wall.top}));
  }
}

// How far a wall, of which others have left so much, reaches beside its line.
static double farthest(const WallPlace& wall, double width) {
  return width / 2 + std::abs(wall.left + wall.right()) / 2;
}

// Where two end in one point, or miss each other by a little, their joint takes a corner of both: the sharper, the
// longer.
static void addJoint(Regions& all, const WallPlace& own, double width, const WallPlace& other) {
  if (own.line.bend.radius || other.line.bend.radius) return;
  const Vec2 way = own.line.way(0), its = other.line.way(0);
  const double turn = std::abs(cross(way, its)), ahead = dot(way, its), length = own.line.length();
  if (turn < kAskew) return;
  for (const int end : {0, 1})
    for (const int there : {0, 1}) {
      const double apart = geo::length(own.line.end(end) - other.line.end(there));
      if (apart >= kMiss || own.free[std::size_t(end)] || other.free[std::size_t(there)]) continue;
      const auto reachOf = [&](double back) {
        return (apart + farthest(other, other.width) + farthest(own, width) * back) / turn;
      };
      const double most = reachOf(std::abs(ahead)),
                   reach = most < length / 2 ? most : reachOf(end == there ? ahead : -ahead);
      if (reach < length / 2)
        all.push_back(rectangle({end ? length - reach : 0, other.base}, {end ? length : reach, other.top}));
    }
}

// Where it ends at the side of another wall, it does so above that and below it, too.
static void addStop(Regions& all, const WallPlace& own, const WallPlace& other, const geo::Frame& plane) {
  const auto isThere = [&](int end) { return other.holds(own.line.end(end), kMiss); };
  if (own.line.bend.radius || isThere(0) == isThere(1)) return;
  const int end = isThere(1);
  if (own.free[std::size_t(end)]) return;
  const Vec2 its = other.line.way(other.line.unrolled(own.line.end(end)).v);
  if (std::abs(cross(own.line.way(0), its)) < kAskew) return;
  Regions there;
  addStanding(there, other, plane);
  const double low = own.base - own.width, high = own.top + own.width, length = own.line.length();
  Region taken;
  for (const Region& r : united(there, there)) {  // a round one may be there twice: the nearest counts
    Interval along;
    for (const geo::Side& s : r.outer) along.add(s.at.u);
    const Region stop = end ? rectangle({along.from, low}, {length, high}) : rectangle({0, low}, {along.to, high});
    if (taken.outer.empty() || area(stop) < area(taken)) taken = stop;
  }
  if (!taken.outer.empty()) all.push_back(taken);
}

WallOutlines::Besides WallOutlines::besides(const Wall& wall) {
  constexpr double kFrame = 0.1;  // a door is a little smaller than its hole
  findInserts();
  const IFCAnyHandle storey = from_.getStorey(wall.product);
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
  eachNear(wall, [&](std::size_t number) {
    const Neighbour& n = neighbours_[number];
    attempt([&] {
      if (!n.wall) return addBox(n.product);
      Regions there = from_.getSection(n.product, wall.plane);
      if (keeps(n.wall->place, wall.place)) {  // it takes all that it would fill alone
        addStanding(there, n.wall->place, wall.plane);
        found.first.insert(found.first.end(), there.begin(), there.end());
      }
      Regions joint;
      addJoint(joint, wall.place, wall.width, n.wall->place);
      if (from_.getStorey(n.product) == storey) addStop(joint, wall.place, n.wall->place, wall.plane);
      found.first.insert(found.first.end(), joint.begin(), joint.end());
      all.insert(all.end(), joint.begin(), joint.end());
      all.insert(all.end(), there.begin(), there.end());
    });
  });
  return found;
}

WallOutlines::Section WallOutlines::sectionOf(const Wall& wall) {
  const double length = wall.length();
  const Regions body = from_.getSection(wall.product, wall.plane);
  if (body.empty()) return {};
  Besides others = besides(wall);
  Regions own = united(body, beyond(body, length));
  own = united(own, gapsIn(own, others.all, length));
  const Regions strip{rectangle({0, -geo::kLongest}, {length, geo::kLongest})};
  return {common(body, strip), common(own, strip), std::move(others.first)};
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

constexpr double kNothing = 0.02;  // square feet
static bool isWithin(const Regions& inner, const Regions& outer) {
  double beyond = 0;
  for (const Region& r : combined(inner, outer, [](bool isIn, bool isOut) { return isIn && !isOut; }))
    beyond += area(r);
  return beyond < kNothing;
}

// What remains of a convex outline on the left of a line.
static Ring cutBy(const Ring& ring, Vec2 from, Vec2 way) {
  Ring left;
  for (const auto& [a, b] : sidesOf(ring)) {
    const double before = cross(way, a - from), after = cross(way, b - from);
    if (before >= 0) left.push_back({a});
    if ((before < 0) != (after < 0)) left.push_back({a + (b - a) * (before / (before - after))});
  }
  return left;
}

// Others may have taken its top or its foot, and of a gable the point. So those sides go on that are its own, until
// they meet, or else as high as any of it is. None: that is not all of it.
static std::optional<Region> simplest(const WallPlace& place, double foot, const Regions& body, const Regions& own,
                                      const Regions& first, bool untilTheyMeet) {
  constexpr double kLeastSide = 0.5;  // where several meet, they leave slivers
  const auto isTaken = [&](Vec2 at) {
    return std::ranges::any_of(first, [&](const Region& r) { return contains(r, at); });
  };
  const bool isFootKnown = !untilTheyMeet || foot < place.base;
  const double low = isFootKnown ? foot : foot - place.width, high = place.top + (untilTheyMeet ? place.width : 0);
  Region whole = rectangle({0, low}, {place.line.length(), high});
  for (const Region& piece : own)
    for (const auto& [a, b] : sidesOf(piece.outer)) {
      if (length(b - a) < kLeastSide) continue;
      const Vec2 way = unit(b - a);
      if (!isTaken((a + b) * 0.5 - aside(way) * kNarrow)) whole.outer = cutBy(whole.outer, a, way);
    }
  const auto isOpen = [&](const geo::Side& s) {
    return (!isFootKnown && s.at.v == low) || (untilTheyMeet && s.at.v == high);
  };
  const bool isKnown = whole.outer.size() > 2 && std::ranges::none_of(whole.outer, isOpen) && isWithin(body, {whole});
  return isKnown ? std::optional(whole) : std::nullopt;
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
  const auto isFree = [&](const Region& whole) {  // it takes nothing that is nobody's
    return std::ranges::all_of(sections, [&](const Section& s) {
      Regions known = s.own;
      known.insert(known.end(), s.first.begin(), s.first.end());
      return isWithin({whole}, known);
    });
  };
  for (const bool untilTheyMeet : {true, false}) {
    for (const Section& s : sections) {  // others may have taken all but a slice of it
      const auto whole = simplest(wall.place, footOf(wall), s.body, s.own, s.first, untilTheyMeet);
      const bool isMore = whole && (!found.isWhole || area(whole->outer) > area(found.pieces[0].outer) + kNothing);
      if (isMore && isFree(*whole)) found = {{*whole}, true};
    }
    if (found.isWhole) break;
  }
  // A roof that slopes across the wall cuts it lower on one side. That holds: so nothing sticks out.
  if (!found.isWhole) found.pieces = common(common(sections[0].own, sections[1].own), sections[2].own);
  for (Region& piece : found.pieces)  // a niche leads nowhere
    std::erase_if(piece.holes, [&](const Ring& hole) {
      const Vec2 inside = geo::pointIn({hole, {}});
      return std::ranges::any_of(sections, [&](const Section& s) {
        return std::ranges::any_of(s.own, [&](const Region& r) { return contains(r, inside); });
      });
    });
  eachRing(found.pieces, [&](Ring& ring) { tidy(ring, wall.length()); });
  constexpr double kLeast = 0.1;  // square feet: what is smaller is no wall
  std::erase_if(found.pieces, [](const Region& r) { return area(r.outer) < kLeast; });
  return neighbours_[number].found.emplace(std::move(found));
}

bool WallOutlines::isHidden(const Wall& wall, double from, double to) const {
  return std::ranges::all_of(planesOf(wall), [&](const geo::Frame& plane) {
    Regions first;
    eachNear(wall, {from, to}, [&](std::size_t number) {
      const std::optional<Wall>& other = neighbours_[number].wall;
      if (other && keeps(other->place, wall.place)) addStanding(first, other->place, plane);
    });
    return isWithin({rectangle({0, from}, {wall.length(), to})}, first);
  });
}

double WallOutlines::footOf(const Wall& wall) const {
  const double seen = wall.place.base;
  return wall.foot < seen - kNarrow && isHidden(wall, wall.foot, seen) ? wall.foot : seen;
}

bool WallOutlines::leadsAt(std::size_t number, int end) const {
  constexpr double kSlip = 0.05;
  const Wall& wall = *neighbours_[number].wall;
  const End& own = wall.ends[std::size_t(end)];
  if (wall.place.free[std::size_t(end)]) return false;
  const IFCAnyHandle storey = from_.getStorey(wall.product);
  const auto awayFrom = [](const WallLine& line, int from) {
    return line.way(from ? line.length() : 0) * (from ? -1 : 1);
  };
  const Vec2 away = awayFrom(wall.place.line, end);
  const auto isAlong = [&](const WallPlace& other, int there) {  // it stands on this one, or in it: no corner is theirs
    const Vec2 its = awayFrom(other.line, there);
    return dot(away, its) > 0 && std::abs(cross(away, its)) < kAskew;
  };
  // So far a body goes on beyond the middle of the other one: its axis may lie at any of its faces, or miss the other.
  const auto beyond = [&](const End& e, const WallPlace& of, int at, const WallPlace& other, int there) {
    const Vec2 out = awayFrom(of.line, at) * -1, left = aside(other.line.way(there ? other.line.length() : 0));
    const double across = dot(left, out), aside = dot(left, of.line.end(at) - other.line.end(there)),
                 middle = std::abs(across) > kAskew ? ((other.left + other.right()) / 2 - aside) / across : 0;
    return e.low - middle;
  };
  bool isMitred = false, stopsOther = false, runsOn = false, goesThrough = false;
  std::vector<std::pair<const Wall*, int>> around, meeting{{&wall, end}};
  eachNear(wall, [&](std::size_t other) {
    const std::optional<Wall>& its = neighbours_[other].wall;
    if (its && from_.getStorey(its->product) == storey)  // the corner above is another one
      for (const int there : {0, 1})
        if (!its->place.free[std::size_t(there)]) around.emplace_back(&*its, there);
  });
  constexpr std::size_t kMostEnds = 200;  // nobody draws a corner among more; a damaged file may have thousands
  if (around.size() > kMostEnds) return false;
  for (std::size_t i = 0; i < meeting.size(); ++i)  // one may meet another through a third
    for (const auto& [its, there] : around)
      if (std::ranges::find(meeting, std::pair(its, there)) == meeting.end() &&
          endTogether(meeting[i].first->place, meeting[i].second, its->place, there))
        meeting.emplace_back(its, there);
  for (const auto& [its, there] : std::span(meeting).subspan(1)) {
    const End& e = its->ends[std::size_t(there)];
    const double apart = length(own.at - e.at);
    if (isAlong(its->place, there)) continue;
    goesThrough |= beyond(own, wall.place, end, its->place, there) > kSlip;
    const double reach = beyond(e, its->place, there, wall.place, end);
    if (its->place.line.bend.radius) isMitred |= apart < kSlip && !(own.middle > kSlip);
    else if (reach > kSlip) isMitred = true;  // a third one may stop at both
    else if (reach < -kSlip && reach > -2 * wall.width) stopsOther = true;
    else runsOn |= apart < kSlip;
  }
  return goesThrough && !isMitred && (stopsOther || !runsOn);
}

geo::Heights WallOutlines::heightsOf(std::size_t number) {
  const Wall wall = *neighbours_[number].wall;
  const WallPlace& own = wall.place;
  if (own.line.bend.radius) return {own.base, own.top};
  geo::Heights all{footOf(wall), own.top};
  struct Joined {
    std::size_t number;
    int end;  // of this wall
    bool isHigher;
  };
  std::vector<Joined> joined;
  eachNear(wall, [&](std::size_t other) {
    const std::optional<Wall>& its = neighbours_[other].wall;
    if (!its || its->place.line.bend.radius) return;
    const WallPlace& place = its->place;
    const bool isAlong = std::abs(cross(place.line.way(0), own.line.way(0))) < kAskew,
               isHigher = !isAlong && (place.top > own.top + kNarrow || place.base < own.base - kNarrow);
    for (const int end : {0, 1}) {  // another one of its stack is at both, wherever its own line ends
      const auto isHere = [&](int there) {
        return length(own.line.end(end) - place.line.end(there)) < kMiss && !own.free[std::size_t(end)] &&
               !place.free[std::size_t(there)];
      };
      if (isHere(0) || isHere(1) || (isAlong && place.holds(own.line.end(end), kMiss)))
        joined.push_back({other, end, isHigher});
    }
  });
  if (std::ranges::none_of(joined, &Joined::isHigher)) return all;
  const IFCAnyHandle storey = from_.getStorey(wall.product);
  std::erase_if(joined, [&](const Joined& j) { return from_.getStorey(neighbours_[j.number].product) != storey; });
  for (const Joined& j : joined) {
    if (!j.isHigher) continue;
    const Wall its = *neighbours_[j.number].wall;
    const auto goesOn = [&](double from, double to) {
      // One that is seen itself may just be higher, and this one end where the next storey begins.
      constexpr double kRoom = 6;
      const double seen = own.top - own.base;
      if (its.isUpright && seen > kRoom && to - from > seen / 2) return false;
      const bool isMet = std::ranges::any_of(joined, [&](const Joined& o) {  // then it is cut along that one
        const WallPlace& place = neighbours_[o.number].wall->place;
        return o.number != j.number && o.end == j.end && place.base < to - kNarrow && place.top > from + kNarrow;
      });
      return !isMet && isHidden(wall, from, to);
    };
    try {
      if (!its.isUpright && !outlineOf(j.number).isWhole) continue;
    } catch (const ApplicationException&) { continue; }  // whoever imports it says why it is left out
    if (its.place.top > all.high + kNarrow && goesOn(own.top, its.place.top)) all.high = its.place.top;
    if (its.place.base < all.low - kNarrow && goesOn(its.place.base, own.base)) all.low = its.place.base;
  }
  return all;
}

}  // namespace Vantrel::Engine
