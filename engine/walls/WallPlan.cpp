/*
 * Works out who meets whom at the ends of walls, and what is left of a wall once its neighbours
 * have had their share. around() gathers what lies near an end, meetingAt() follows that from end
 * to end until the joint is complete, and feetOf() slices a wall at the heights of those it meets
 * and has cutEnd() cut both ends of each slice. fit() turns the slices into courses and marks in
 * them what walls that come before it fill. These methods read the plan and leave it as it is, and
 * ties are settled by ids, not by numbers in the plan. join() runs it all over a list of walls.
 */
#include "engine/walls/WallPlan.h"
#include "engine/walls/cutEnd.h"

namespace Vantrel::Engine {

using namespace geo;

// The walls of a stack, or others that stand on each other in one line: whoever meets them meets one wall.
static bool areStacked(const WallPlace& a, const WallPlace& b) {
  // Parts of one stacked wall share their whole, so neither place nor height is asked of them.
  if (a.whole == b.whole) return true;
  // Those that overlap in height stand beside each other: 0 to 6 and 6 to 10 pass here, 0 to 6 and
  // 5 to 10 do not. Round walls count as stacked by their whole alone.
  if (a.line.bend.radius || b.line.bend.radius || (a.base < b.top - kNear && b.base < a.top - kNear)) return false;
  constexpr double kSlip = 1e-4;  // of their directions
  // Only the size of the cross product counts, so they may run in opposite directions. Widths of
  // 0.5 and 0.3 allow lines less than 0.4 apart.
  return std::abs(cross(a.line.way(0), b.line.way(0))) < kSlip &&
         std::abs(a.line.unrolled(b.line.from).u) < (a.width + b.width) / 2;
}

Heights WallPlan::heightsAround(const WallPlace& wall) const {
  Heights all = wall.heights();
  all.add(walls_->heightsOn(wall.level));
  return all;
}
bool WallPlan::standTogether(const WallPlace& a, const WallPlace& b) const {
  // Spans that overlap by no more than kNear count as apart, so a wall that stands exactly on
  // another never gets to the question of time.
  if (a.base >= b.top - kNear || b.base >= a.top - kNear) return false;  // one may stand on the other
  return a.stay == b.stay || !coexist_ || coexist_(a.stay, b.stay);
}

// Upper walls often reach a little down beside lower ones, to cover the edge of the slab between them.
bool WallPlan::meets(const WallPlace& a, const WallPlace& b) const {
  constexpr double kMost = 0.55;  // of the height of the lower one
  if (!standTogether(a, b)) return false;
  // One from 9 to 20 shares 1 with one from 0 to 10, less than 0.55 * 10, and does not meet it;
  // one from 3 to 13 shares 7 and does. On a common level any overlap will do.
  const double shared = std::min(a.top, b.top) - std::max(a.base, b.base);
  return a.level == b.level || shared > kMost * std::min(a.top - a.base, b.top - b.base);
}

// --- who meets

Vec2 WallPlan::awayFrom(WallEnd e) const {
  const WallLine& line = (*this)[e.wall].line;
  // At its far end the line points out of the wall, so it is turned round there: either end gives
  // the way into the wall.
  return line.way(e.end ? line.length() : 0) * (e.end ? -1 : 1);
}

// Each of two may end in the other, a little before that does: then the one that comes out farther goes on, and the
// other one stops at it. Else neither would fill their corner. Beyond: how far out it comes.
static bool goesThrough(const WallPlace& own, int end, const WallPlace& other, double beyond) {
  // The last one is this end as the other wall sees it: u across, growing to its left, and v
  // along.
  const Vec2 at = own.line.end(end), inside = own.line.way(end ? own.line.length() : 0) * (end ? -1 : 1),
             there = other.line.unrolled(at);
  // While the end lies on the side from which its wall comes, both factors have one sign, and the
  // other's line is not crossed yet.
  if (beyond <= kNear || there.u * cross(other.line.way(there.v), inside) >= 0) return false;  // it ends before it
  for (const int its : {0, 1}) {
    const Vec2 p = own.line.unrolled(other.line.end(its));
    const double out = std::max({p.u - own.left, own.right() - p.u, 0.0});
    if (other.free[std::size_t(its)] || out > kMiss || p.v <= kShortCurve || p.v >= own.line.length() - kShortCurve)
      continue;
    if (geo::length(other.line.end(its) - at) > own.width + other.width) continue;  // that is its other end
    // An overshoot of 0.25 against 0 goes through. If both come out equally far, comesFirst() has
    // to pick one.
    if (std::abs(beyond - out) > kNear ? beyond > out : comesFirst(own, other)) return true;
  }
  return false;
}

WallPlan::Surroundings WallPlan::around(WallEnd of) const {
  Surroundings all;
  const WallPlace& own = (*this)[of.wall];
  const Vec2 at = pointOf(of);
  walls_->eachNear(over({at, at}, own.heights()), [&](int wall) {
    // Once crowded, nothing more is gathered; meetingAt() gives up the joint anyway.
    if (all.isCrowded()) return;
    const WallPlace& other = (*this)[wall];
    if (wall == of.wall || !other.reach().touches({at, at}) || !meets(own, other)) return;
    bool ends = false;
    for (const int end : {0, 1}) {
      const double distance = geo::length(other.line.end(end) - at);
      const bool isNear = !other.free[std::size_t(end)] && endTogether(own, of.end, other, end);
      if (isNear) all.ends.push_back({{wall, end}, distance});
      // A free end joins nobody, but if it lies in this very point its wall still ends here and
      // must not be taken for one that passes.
      ends |= distance <= kShortCurve || (isNear && mayJoin(of, {wall, end}));
    }
    if (ends) return;
    const Vec2 p = other.line.unrolled(at);
    // 0 within the other's thickness, else the distance to the nearer face.
    const double beyond = std::max({p.u - other.left, other.right() - p.u, 0.0});
    if (beyond > kMiss || p.v <= kShortCurve || p.v >= other.line.length() - kShortCurve) return;
    if (std::abs(cross(awayFrom(of), other.line.way(p.v))) < kAskew) return;  // it runs in it or beside it
    // If this wall goes on past the other one, that one stops here instead and is not listed. Gaps
    // up to kNear are stored as 0, which meetingAt() reads as touching.
    if (!goesThrough(own, of.end, other, beyond)) all.bodies.push_back({beyond > kNear ? beyond : 0, wall});
  });
  return all;
}

// Two leaves of a double wall end side by side, and do not meet; nor do the two ends of a short piece.
bool WallPlan::mayJoin(WallEnd a, WallEnd b) const {
  const double distance = geo::length(pointOf(a) - pointOf(b));
  const WallPlace &one = (*this)[a.wall], &other = (*this)[b.wall];
  // Twice the gap has to fit into the shorter wall: a piece 0.4 long joins nothing farther off
  // than 0.2, which rules out its own other end.
  if (2 * distance > std::min(one.line.length(), other.line.length())) return false;
  const Vec2 way = awayFrom(a), its = awayFrom(b);
  if (std::abs(cross(way, its)) >= kAskew) return true;
  // Nearly parallel ones join only if one continues the other: they lead away in opposite
  // directions, with less than half of both widths between their lines.
  return dot(way, its) < 0 && std::abs(cross(way, pointOf(b) - pointOf(a))) < (one.width + other.width) / 2 - kNear;
}
bool WallPlan::isSettled(WallEnd e) const {
  const Surroundings others = around(e);
  return std::any_of(others.ends.begin(), others.ends.end(), [](const Near& n) { return n.distance <= kShortCurve; });
}

// The end that one was meant to meet which meets none: another such one, or else a joint where no wall goes on.
std::optional<WallEnd> WallPlan::aimOf(WallEnd e, const Surroundings& around) const {
  const Near *lone = nullptr, *joint = nullptr;
  const auto isNearer = [&](const Near& n, const Near* best) {
    // Id and end settle equal distances, so the order in which the search finds them has no say.
    const auto rank = [&](const Near& x) { return std::tuple(x.distance, (*this)[x.end.wall].id, x.end.end); };
    return !best || rank(n) < rank(*best);
  };
  for (const Near& n : around.ends) {
    if (n.distance <= kShortCurve) return {};
    if (!mayJoin(e, n.end)) continue;
    // A reference to the pointer, so that one comparison serves both kinds.
    const Near*& best = isSettled(n.end) ? joint : lone;
    if (isNearer(n, best)) best = &n;
  }
  if (lone) return lone->end;
  // A lone end wins even over a nearer joint. With a wall to stop at, a joint is not aimed at.
  return joint && around.bodies.empty() ? std::optional(joint->end) : std::nullopt;
}

WallPlan::Meeting WallPlan::meetingAt(WallEnd first) const {
  Meeting m{{first}, {}, pointOf(first)};
  if ((*this)[first.wall].free[std::size_t(first.end)]) return m;
  std::vector<std::pair<double, int>> bodies;
  bool isSharp = false;  // some end in the very same point
  ElementId eldest;
  // The list grows while it is walked, so each end that joins brings in its own neighbours. Hence
  // the index, and the copy of the end: push_back may move what the vector holds.
  for (std::size_t i = 0; i < m.ends.size(); ++i) {
    const WallEnd e = m.ends[i];
    const Surroundings others = around(e);
    if (others.isCrowded()) return {{first}, {}, pointOf(first), true};
    // The outer one tells whether aimOf() was asked yet, the inner one is its answer, which may be
    // none. It looks around the neighbours too, so it is asked once per end at most.
    std::optional<std::optional<WallEnd>> aim;
    bool shares = false;
    for (const Near& n : others.ends) {
      const bool here = n.distance <= kShortCurve;
      shares |= here;
      if (std::find(m.ends.begin(), m.ends.end(), n.end) != m.ends.end()) continue;
      if (!here && !aim) aim = aimOf(e, others);
      // In by lying here, by being aimed at, or by aiming here. Asking both ways lets a pair find
      // each other from either side.
      if (here || *aim == n.end || aimOf(n.end, around(n.end)) == e) m.ends.push_back(n.end);
    }
    bodies.insert(bodies.end(), others.bodies.begin(), others.bodies.end());
    const ElementId id = (*this)[e.wall].id;
    // The eldest end gives the point, but one that shares its point with another goes before any
    // that lies alone: of three ends, two of which coincide, the joint is where those two are.
    if (i == 0 || shares > isSharp || (shares == isSharp && id < eldest))
      m.at = pointOf(e), eldest = id, isSharp = shares;
  }
  const auto inOrder = [&](WallEnd a, WallEnd b) {  // however the plan came about
    return std::pair((*this)[a.wall].id, a.end) < std::pair((*this)[b.wall].id, b.end);
  };
  // The first stays in front, as feetOf() and isPlain() take it for the wall's own.
  std::sort(m.ends.begin() + 1, m.ends.end(), inOrder);
  std::sort(bodies.begin(), bodies.end(), [&](const auto& a, const auto& b) {
    return std::pair(a.first, (*this)[a.second].id) < std::pair(b.first, (*this)[b.second].id);
  });
  for (const auto& [beyond, wall] : bodies) {
    const bool ends = std::any_of(m.ends.begin(), m.ends.end(), [&](WallEnd e) { return e.wall == wall; });
    const bool isListed = std::find(m.passing.begin(), m.passing.end(), wall) != m.passing.end();
    const bool isFirst = m.passing.empty() || areStacked((*this)[m.passing[0]], (*this)[wall]);
    // A wall that is touched passes here. One beyond a gap does so only if a single end looks for
    // something to stop at, and no second one then, unless it is stacked with the first.
    if (!ends && !isListed && (beyond == 0 || (m.ends.size() == 1 && isFirst))) m.passing.push_back(wall);
  }
  return m;
}
WallPlan::Meeting WallPlan::meetingAt(ElementId wall, int end) const {
  const int number = walls_->numberOf(wall);
  return number < 0 ? Meeting() : meetingAt({number, end});
}

// --- what they leave of each other

// Between neighbours at sharp angles, the cuts of a short wall may cross within it. Then the lesser is its start and
// the greater its end, at each offset: what others fill of that is left to them.
static void untangle(std::array<EndCut, 2>& ends) {
  std::vector<double> offsets;
  for (const EndCut& cut : ends)
    for (const Vec2 p : cut.line) offsets.push_back(p.u);
  // From left to right, as the cuts run, so a - b below is not negative.
  std::ranges::sort(offsets, std::greater());
  offsets.erase(std::ranges::unique(offsets, [](double a, double b) { return a - b < kNear; }).begin(), offsets.end());
  const auto lengthAt = [&](double u) { return ends[1].at(u) - ends[0].at(u); };
  // In order at each offset, or equal within kNear: nothing crosses, and the cuts stay as they
  // came.
  if (std::ranges::all_of(offsets, [&](double u) { return lengthAt(u) > -kNear; })) return;
  std::array<EndCut, 2> sorted;
  const auto add = [&](double u) {
    const auto [start, end] = std::minmax({ends[0].at(u), ends[1].at(u)});
    sorted[0].line.push_back({u, start}), sorted[1].line.push_back({u, end});
  };
  for (std::size_t i = 0; i < offsets.size(); ++i) {
    const double here = lengthAt(offsets[i]), before = i ? lengthAt(offsets[i - 1]) : here;
    if (here * before < 0) {
      // Where the length passes zero, taken as changing evenly: 1 at offset 0.25 and -1 at -0.25
      // give 0.25 - 0.5 * 1 / 2 = 0. Without a point there, the sorted cuts would run straight
      // past the crossing.
      const double at = offsets[i - 1] + (offsets[i] - offsets[i - 1]) * before / (before - here);
      if (offsets[i - 1] - at > kNear && at - offsets[i] > kNear) add(at);
    }
    add(offsets[i]);
  }
  ends = std::move(sorted);
}

std::vector<WallPlan::Foot> WallPlan::feetOf(int wall) const {
  return feetOf(wall, {meetingAt({wall, 0}), meetingAt({wall, 1})});
}
std::vector<WallPlan::Foot> WallPlan::feetOf(int wall, const std::array<Meeting, 2>& meetings) const {
  const WallPlace& own = (*this)[wall];
  // Where the set of neighbours may change: a wall from 0 to 10 that meets one from 0 to 6 gets a
  // foot from 0 to 6 and one from 6 to 10.
  std::vector<double> heights;
  const auto add = [&](double z) {
    if (z > own.base + kShortCurve && z < own.top - kShortCurve) heights.push_back(z);
  };
  for (const Meeting& m : meetings) {
    for (const WallEnd e : m.ends) add((*this)[e.wall].base), add((*this)[e.wall].top);
    for (const int w : m.passing) add((*this)[w].base), add((*this)[w].top);
  }
  std::sort(heights.begin(), heights.end());
  heights.erase(std::unique(heights.begin(), heights.end(), [](double a, double b) { return b - a < kShortCurve; }),
                heights.end());
  heights.insert(heights.begin(), own.base);  // however low it is
  heights.push_back(own.top);
  const auto cut = [&](int end, double from, double to) {
    const Meeting& m = meetings[std::size_t(end)];
    const auto stands = [&](const WallPlace& w) {
      // The wall itself stands in each of its feet, so the list of those there is never empty.
      return w.id == own.id || (w.base < to - kShortCurve && w.top > from + kShortCurve);
    };
    // Of a stacked wall, the part that stands there, or the one next to that.
    const auto isCloser = [&](const WallPlace& w, const WallPlace& than) {
      // For a foot from 6 to 10, a part from 3 to 6 is 4 away and one from 0 to 3 is 7.
      const auto away = [&](const WallPlace& p) { return std::max({p.base - from, to - p.top, 0.0}); };
      return areStacked(w, than) && !stands(than) && (stands(w) || away(w) < away(than));
    };
    std::vector<JoinedEnd> all, there;
    for (const WallEnd e : m.ends) {
      const WallPlace& w = (*this)[e.wall];
      const JoinedEnd joined{&w, e.end, w.leads[std::size_t(e.end)]};
      // Parts of one stack count as one end. The start of one part and the end of another of the
      // same whole stay two.
      const auto same = std::find_if(all.begin(), all.end(), [&](const JoinedEnd& other) {
        return areStacked(*other.wall, w) && (other.wall->whole != w.whole || other.end == e.end);
      });
      // The wall's own end comes first and keeps its place, since isCloser() replaces none that
      // stands in the foot.
      if (same == all.end()) all.push_back(joined);
      else if (isCloser(w, *same->wall)) *same = joined;
    }
    for (const JoinedEnd& e : all)
      if (stands(*e.wall)) there.push_back(e);
    const WallPlace* passing = m.passing.empty() ? nullptr : &(*this)[m.passing[0]];
    for (const int w : m.passing)
      if (isCloser((*this)[w], *passing)) passing = &(*this)[w];
    // The cut as if all stood here. It also holds where the wall is alone in the foot but has a
    // passing wall or a joint of three or more: above them it goes no farther than beside them.
    const EndCut whole = cutEnd(all, passing, m.at);
    if (there.size() == all.size() || (there.size() == 1 && (passing || all.size() > 2)))
      return std::pair(whole, ElementId());
    EndCut part;
    // Somebody is missing here, and it is not the wall itself, so there is a second one.
    ElementId beside = all[1].wall->id;
    if (there.size() == 1) {  // above the other one of a corner it goes through
      // The wall is made to lead: one 10 long reaches 10.25 above a lower neighbour that is 0.5
      // wide.
      all[0].leads = true, all[1].leads = false;
      part = cutEnd(all, nullptr, m.at);
    } else {
      for (const JoinedEnd& e : all)
        if (!stands(*e.wall)) beside = e.wall->id;
      part = cutEnd(there, passing && stands(*passing) ? passing : nullptr, m.at);
    }
    // If the missing wall changes nothing, the foot gets no name, and fit() may take its ends for
    // those of the whole shape.
    const bool isSame = std::equal(part.line.begin(), part.line.end(), whole.line.begin(), whole.line.end(),
                                   [](Vec2 a, Vec2 b) { return geo::length(a - b) < kNear; });
    return std::pair(part, isSame ? ElementId() : beside);
  };
  std::vector<Foot> feet;
  for (std::size_t i = 1; i < heights.size(); ++i) {
    Foot foot{heights[i - 1], heights[i], {}, {}};
    for (const int end : {0, 1})
      std::tie(foot.ends[std::size_t(end)], foot.named[std::size_t(end)]) = cut(end, foot.from, foot.to);
    untangle(foot.ends);
    feet.push_back(std::move(foot));
  }
  return feet;
}

// What a wall covers; round sides in pieces, each as long as the sag allows.
constexpr double kCoarse = 1e-4;  // of the radius: enough to tell whether two walls overlap
static Ring outlineOf(const WallPlace& w, const std::array<EndCut, 2>& ends, double sag = 0) {
  // A chord over an angle t lies r * t * t / 8 off its arc, hence the root. The coarse value gives
  // about 0.0283, so a quarter circle is drawn in 56 pieces.
  const double radius = std::abs(w.line.bend.radius), turn = std::sqrt(8 * (sag > 0 ? sag / radius : kCoarse));
  Ring ring;
  const auto cut = [&](int end, bool toLeft) {
    const std::vector<Vec2>& line = ends[std::size_t(end)].line;
    for (std::size_t i = 0; i < line.size(); ++i) {
      const Vec2 p = line[toLeft ? line.size() - 1 - i : i];
      // Counted from the wall's left, or from its right if mirrored, whichever way the cut is
      // walked, so faces keep their names in a mirror. At the last point the count may wrap below
      // zero; side() overwrites that label.
      const bool second = (toLeft != w.mirrored ? line.size() - 2 - i : i) % 2;  // two of one name would be an arc
      ring.push_back({w.line.plan(p.v, p.u), end      ? second ? kSecondEndFace : kEndFace
                                             : second ? kSecondStartFace
                                                      : kStartFace});
    }
  };
  const auto side = [&](double from, double to, double offset, int face) {
    const int parts = radius ? 1 + int(std::abs(to - from) / radius / turn) : 1;
    // A label names the side that starts at its point, so the last point of a cut belongs to the
    // long side that follows.
    ring.back().label = face;
    for (int i = 1; i < parts; ++i) ring.push_back({w.line.plan(from + (to - from) * i / parts, offset), face});
  };
  // Counterclockwise, with the wall to the left of each side: areApart() relies on that.
  cut(0, false);
  side(ends[0].line.back().v, ends[1].line.back().v, w.right(), w.mirrored ? kFront : kBack);
  cut(1, true);
  side(ends[1].line.front().v, ends[0].line.front().v, w.left, w.mirrored ? kBack : kFront);
  return ring;
}

// Whether a line separates them. For hollow outlines it may miss one.
static bool areApart(const Ring& a, const Ring& b) {
  for (const auto* ring : {&a, &b}) {
    const auto& other = ring == &a ? b : a;
    for (const auto& [from, to] : sidesOf(*ring)) {
      const Vec2 way = to - from;
      // The cross product is a distance times the length of the side, so this allows ten kNear of
      // distance. Sides without length are skipped.
      const double slack = 10 * kNear * geo::length(way);
      if (slack > 0 &&
          std::all_of(other.begin(), other.end(), [&](const Side& s) { return cross(way, s.at - from) < slack; }) &&
          std::all_of(ring->begin(), ring->end(), [&](const Side& s) { return cross(way, s.at - from) > -slack; }))
        return true;
    }
  }
  // Not proven apart; fit() then measures the area they share.
  return false;
}
static double commonArea(const Ring& a, const Ring& b) {
  Arrangement plan;
  plan.add(a, Arrangement::first);
  plan.add(b, Arrangement::second);
  double sum = 0;
  for (const Region& r : plan.regions([](int inA, int inB) { return inA > 0 && inB > 0; })) sum += area(r);
  return sum;
}

// Long straight walls of one height that meet at clear angles, as nearly all do: their cuts leave nothing to both.
bool WallPlan::isPlain(const Meeting& m) const {
  // A false answer costs only time: fit() then compares the walls of this joint like any others.
  const WallPlace& own = (*this)[m.ends[0].wall];
  const auto isLike = [&](const WallPlace& w) {
    // The length keeps the cuts of both ends away from each other: between walls 0.5 wide, more
    // than 4 is needed.
    return !w.line.bend.radius && w.base == own.base && w.top == own.top && w.line.length() > 4 * (w.width + own.width);
  };
  const auto isClear = [](Vec2 a, Vec2 b) {
    const double turn = std::abs(cross(a, b));
    // The sine is 0.5 at 30 degrees; the second case is a wall that goes straight on.
    return turn >= 0.5 || (turn < kNear && dot(a, b) < 0);
  };
  if (!m.passing.empty()) return false;
  const auto isMiddled = [&](WallEnd e) {
    const WallPlace& w = (*this)[e.wall];
    return std::abs(w.width - own.width) < kNear && std::abs(w.left - w.width / 2) < kNear;
  };
  const auto goesOn = [&](WallEnd e) {  // as all do in a cross
    return std::ranges::any_of(m.ends, [&](WallEnd o) { return dot(awayFrom(e), awayFrom(o)) < kNear - 1; });
  };
  // Two may differ in width and offset. Three or more must be alike and drawn in their middle, and
  // from four on each needs one opposite.
  if (m.ends.size() > 2 && !std::ranges::all_of(m.ends, isMiddled)) return false;
  if (m.ends.size() > 3 && !std::ranges::all_of(m.ends, goesOn)) return false;
  for (std::size_t i = 0; i < m.ends.size(); ++i) {
    if (!isLike((*this)[m.ends[i].wall]) || geo::length(pointOf(m.ends[i]) - m.at) > kNear) return false;
    for (std::size_t k = 0; k < i; ++k)
      if (!isClear(awayFrom(m.ends[i]), awayFrom(m.ends[k]))) return false;
  }
  return true;
}

bool WallPlan::isJoined(int wall, int to) const {
  // This looks from the ends of the one wall only. A wall that passes does not find those that end
  // at its side, so fit() asks both ways round.
  for (const int end : {0, 1}) {
    const Meeting m = meetingAt({wall, end});
    if (std::find(m.passing.begin(), m.passing.end(), to) != m.passing.end() ||
        std::any_of(m.ends.begin(), m.ends.end(), [&](WallEnd e) { return e.wall == to; }))
      return true;
  }
  return false;
}

// Outlines of round walls are too coarse to tell who keeps what of those that are cut along each other.
void WallPlan::fit(WallShape& shape) const {
  constexpr double kNothing = 1e-5;  // square feet
  // The wall must be in the plan, and the shape come with courses and ends cleared, as join()
  // does: courses are appended, and old ends would be kept where no foot supplies new ones.
  const int wall = walls_->numberOf(shape.id);
  const WallPlace& own = (*this)[wall];
  const std::array meetings{meetingAt({wall, 0}), meetingAt({wall, 1})};
  const std::vector<Foot> feet = feetOf(wall, meetings);
  for (const Foot& foot : feet) {
    shape.courses.push_back({foot.from - own.base, foot.to - own.base, foot.ends, foot.named});
    // Here no missing neighbour has changed a cut. Of several such feet the last one counts; if
    // there is none, the lowest foot stands in below.
    if (foot.named == std::array<ElementId, 2>{}) shape.ends = foot.ends;
  }
  if (shape.ends[0].line.empty()) shape.ends = feet[0].ends;
  if (meetings[0].isCrowded || meetings[1].isCrowded) return shape.courses.clear();
  bool isWhole = true;
  Box2 box = own.line.box();
  for (const Foot& foot : feet)
    for (const auto& [p, face] : outlineOf(own, foot.ends)) {
      box.min = {std::min(box.min.u, p.u), std::min(box.min.v, p.v)};
      box.max = {std::max(box.max.u, p.u), std::max(box.max.v, p.v)};
    }
  std::vector<std::pair<ElementId, int>> others;  // in an order that says nothing of how the plan came about
  walls_->eachNear(over(box, own.heights()), [&](int number) { others.push_back({(*this)[number].id, number}); });
  for (const Meeting& m : meetings)
    if (isPlain(m))
      std::erase_if(others, [&](const auto& other) {
        return std::any_of(m.ends.begin(), m.ends.end(), [&](WallEnd e) { return e.wall == other.second; });
      });
  std::sort(others.begin(), others.end());
  const auto leaveTo = [&](int number) {
    const WallPlace& other = (*this)[number];
    if (!keeps(other, own) || !other.reach().grown(other.width).touches(box) || !standTogether(own, other)) return;
    if ((own.line.bend.radius || other.line.bend.radius) && (isJoined(wall, number) || isJoined(number, wall))) return;
    for (const Foot& its : feetOf(number)) {
      const Ring outline = outlineOf(other, its.ends);
      for (std::size_t i = 0; i < shape.courses.size(); ++i) {
        WallCourse& course = shape.courses[i];
        // Courses are measured from the wall's own base, feet are not.
        const double from = std::max(its.from - own.base, course.from), to = std::min(its.to - own.base, course.to);
        if (to - from < kShortCurve) continue;
        const Ring mine = outlineOf(own, course.ends);
        if (areApart(mine, outline) || commonArea(mine, outline) < kNothing) continue;
        isWhole = false;
        // A copy, as the course itself is about to be erased. If another wall fills 4 to 6 of a
        // course from 0 to 10, it becomes 0 to 4, 4 to 6 with that outline in it, and 6 to 10.
        const WallCourse whole = course;  // below, within and above the other one
        std::vector<WallCourse> parts;
        const auto add = [&](double a, double b) {
          if (b - a < kShortCurve) return;
          parts.push_back(whole);
          parts.back().from = a, parts.back().to = b;
        };
        add(whole.from, from);
        const std::size_t within = parts.size();
        // Remainders below kShortCurve make no course of their own but go to the filled one, so
        // that the courses follow on each other without a gap.
        add(parts.empty() ? whole.from : from, whole.to - to < kShortCurve ? whole.to : to);
        parts[within].filled.push_back({other.id, outline});
        add(to, whole.to);
        shape.courses.erase(shape.courses.begin() + std::ptrdiff_t(i));
        shape.courses.insert(shape.courses.begin() + std::ptrdiff_t(i), parts.begin(), parts.end());
        // On to the filled part; the loop then moves to the one above, which this foot no longer
        // reaches.
        i += within;
      }
    }
  };
  for (const auto& [id, number] : others) leaveTo(number);
  const bool isPlainCut = std::ranges::all_of(shape.ends, [](const EndCut& cut) { return cut.line.size() <= 3; });
  // The ends alone tell it all: nothing is filled, there is one foot, and no cut has more than two
  // sides.
  if (isWhole && feet.size() == 1 && isPlainCut) shape.courses.clear();
}

std::optional<Outline> WallPlan::boxOf(ElementId id) const {
  const int wall = walls_->numberOf(id);
  const WallPlace& own = (*this)[wall];
  if (own.line.bend.radius) return {};
  Outline box;
  for (const Foot& foot : feetOf(wall))
    for (const EndCut& cut : foot.ends) {
      // Corners bound a shape only while its sides are straight.
      if (cut.along.radius) return {};
      for (const Vec2 p : cut.line) {
        const Vec2 at = own.line.plan(p.v, p.u);
        box.add({at.u, at.v, foot.from});
        box.add({at.u, at.v, foot.to});
      }
    }
  return box;
}

Ring WallPlan::coveredAt(ElementId id, double height, double sag) const {
  const int wall = walls_->numberOf(id);
  if (wall < 0 || (*this)[wall].base > height || (*this)[wall].top <= height) return {};
  // A foot holds its base but not its top: at 6, feet from 0 to 6 and from 6 to 10 give the
  // second.
  for (const Foot& foot : feetOf(wall))
    if (height < foot.to) return outlineOf((*this)[wall], foot.ends, sag);
  return {};
}

// Round ones about the same middle, where the middle of one lies between the ends of the other.
static bool overlapRound(const WallPlace& a, const WallPlace& b) {
  const double apart = std::abs(std::abs(a.line.bend.radius) - std::abs(b.line.bend.radius));
  if (geo::length(a.line.bend.center - b.line.bend.center) > kShortCurve) return false;
  if (apart >= (a.width + b.width) / 2 - kShortCurve) return false;
  const auto covers = [](const WallPlace& w, const WallPlace& other) {
    const double v = w.line.unrolled(other.line.plan(other.line.length() / 2, 0)).v;
    return v > kMiss && v < w.line.length() - kMiss;
  };
  return covers(a, b) || covers(b, a);
}

std::vector<ElementId> WallPlan::overlapping(const WallPlace& own) const {
  std::vector<ElementId> found;
  if (own.line.bend.radius) {
    eachNear(over(own.line.box(), own.heights()), [&](const WallPlace& other) {
      if (other.id != own.id && other.line.bend.radius && standTogether(own, other) && overlapRound(own, other))
        found.push_back(other.id);
    });
    return found;
  }
  const double length = own.line.length();
  const Box2 box = own.line.box();
  eachNear(over(box, own.heights()), [&](const WallPlace& other) {
    if (other.id == own.id || other.line.bend.radius) return;
    if (!other.line.box().grown((own.width + other.width) / 2).touches(box) || !standTogether(own, other)) return;
    if (std::abs(cross(own.line.way(0), other.line.way(0))) >= kAskew) return;
    Vec2 a = own.line.unrolled(other.line.from), b = own.line.unrolled(other.line.to);
    // The other one may run the opposite way; after this, v grows from a to b.
    if (a.v > b.v) std::swap(a, b);
    const double from = std::max(a.v, 0.0), to = std::min(b.v, length);
    if (to - from <= kMiss) return;
    // The other's offset along the shared stretch. That stretch is longer than kMiss, so a.v and
    // b.v differ.
    const auto offset = [&](double v) { return a.u + (b.u - a.u) * (v - a.v) / (b.v - a.v); };
    const double apart = std::min(std::abs(offset(from)), std::abs(offset(to)));
    if (apart < (own.width + other.width) / 2 - kShortCurve) found.push_back(other.id);
  });
  return found;
}

void join(std::span<WallShape> walls) {
  WallPlan plan;
  for (const WallShape& w : walls) {
    const double base = w.from.z;
    // With no level and no stay given, all are of one level and one time, so any overlap in height
    // lets them meet.
    WallPlace place{w.id, {}, {}, w.line(), w.left, w.width(), base, base + w.height, w.free, w.leads, w.mirrored};
    place.isOutlined = !w.profile.empty();
    plan.put(place);
  }
  // Only now, as fit() looks for neighbours in the plan and needs all of them there. It changes
  // nothing in the plan, so the order of fitting does not matter.
  for (WallShape& w : walls) {
    w.courses.clear(), w.ends = {};
    plan.fit(w);
  }
}

}  // namespace Vantrel::Engine
