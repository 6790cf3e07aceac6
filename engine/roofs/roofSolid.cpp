#include "engine/roofs/roofSolid.h"
#include "engine/solids/profile.h"

#include <array>
#include <limits>
#include <utility>

namespace Vantrel::Engine::geo {
namespace {

constexpr double kNever = std::numeric_limits<double>::infinity();
constexpr double kOneLine = 1e-6;  // sine of a turn below which two sides are one line
constexpr double kSlight = 1e-5;   // heights and slopes that differ by less are the same: files have no more digits

// An eave as a line that moves inwards while the height grows. Where its plane is upright, it stands still.
struct Front {
  Vec2 from, along, in;
  double start, run = 0, sine = 1;  // where it sets out; its way for each foot of height

  explicit Front(const Eave& e)
      : from(e.from),
        along((e.to - e.from) * (1 / length(e.to - e.from))),
        in{-along.v, along.u},
        start(e.height) {
    if (e.slope) run = 1 / std::tan(*e.slope), sine = std::sin(*e.slope);
  }
  // What only rounding tells apart sets out together, and runs side by side.
  void goWith(std::span<const Front> others) {
    const auto like = [&](double Front::*measure) {
      const auto isSame = [&](const Front& f) { return std::abs(f.*measure - this->*measure) < kSlight; };
      const auto found = std::ranges::find_if(others, isSame);
      return found == others.end() ? *this : *found;
    };
    const Front together = like(&Front::start), beside = like(&Front::run);
    start = together.start, run = beside.run, sine = beside.sine;
  }
  double speed(double height) const { return height < start ? 0 : run; }
  double way(double height) const { return std::max(0.0, height - start) * run; }

  // The upright plane below the start and under gables, or the sloped one. Both have u along the eave.
  Frame plane(bool upright) const {
    const double cosine = upright ? 0 : run * sine;
    return {{from.u, from.v, upright ? 0 : start},
            {along.u, along.v, 0},
            {in.u * cosine, in.v * cosine, upright ? 1 : sine}};
  }
  Vec2 on(bool upright, Vec2 p, double height) const {
    return {dot(p - from, along), upright ? height : (height - start) / sine};
  }
};

// The outline of a plan at a growing height. It shrinks, parts and vanishes; its sides leave the roof's faces behind.
class Wave {
public:
  Wave(std::span<const Region> plan, std::span<const Eave> eaves) : regions_(plan.begin(), plan.end()) {
    for (const Eave& e : eaves) fronts_.emplace_back(e).goWith(fronts_);
  }
  void rise(double height, double soffit);

  struct Level {
    Region region;
    double height;
  };
  std::vector<Level> unclosed;   // what no plane closes
  std::vector<Region> atSoffit;  // the outline there; what lies below is left out

  const Front& front(int eave) const { return fronts_[std::size_t(eave)]; }
  void cover(Arrangement& plane, int eave, bool upright, Arrangement::Shape) const;  // with what it left there

private:
  struct Corner {
    Vec2 at, way;  // its way for each foot of height
    int eave;      // of the side that leaves it
    std::size_t before, after;
  };
  struct Sweep {  // what a side covers of its plane between two heights
    int eave;
    std::array<Vec2, 4> at;  // its ends below, then above
    double low, high;
  };

  std::vector<Corner> cornersOf(const Region&, double height) const;
  double nextMeeting(const std::vector<Corner>&, double height) const;
  std::vector<Region> advance(const std::vector<Corner>&, double height, double end);
  void leave(const Sweep&);

  std::vector<Region> regions_;
  std::vector<Front> fronts_;
  std::vector<Sweep> sweeps_;
  std::vector<std::size_t> latest_, next_;  // those that reach up to the outline, and up to the one to come
};

void Wave::rise(double height, double soffit) {
  for (std::size_t steps = 0; !regions_.empty() || height <= soffit; ++steps) {
    if (steps > 50 + 20 * fronts_.size()) throw GeometryError("The planes of this roof do not close.");
    if (height == soffit) sweeps_.clear(), latest_.clear(), unclosed.clear(), atSoffit = regions_;
    std::vector<std::vector<Corner>> all;
    double end = soffit > height ? soffit : kNever;
    for (const Region& r : regions_) {
      all.push_back(cornersOf(r, height));
      end = std::min(end, nextMeeting(all.back(), height));
    }
    std::vector<Region> next;
    if (end == kNever)
      for (Region& r : regions_) unclosed.push_back({std::move(r), height});
    else
      for (const auto& corners : all)
        for (Region& r : advance(corners, height, end)) next.push_back(std::move(r));
    regions_ = std::move(next);
    latest_ = std::exchange(next_, {});
    height = end;
  }
}

std::vector<Wave::Corner> Wave::cornersOf(const Region& region, double height) const {
  std::vector<Corner> all;
  const auto add = [&](Ring ring) {
    // Of two sides in one line, the flatter plane is the lower one from here on. A plane that comes from below goes on
    // where another side sets out in it.
    const auto overtakes = [&](const Side& a, const Side& b) {
      const Front &f = front(a.label), &g = front(b.label);
      if (std::abs(cross(f.along, g.along)) > kOneLine || dot(f.along, g.along) < 0) return false;
      const double own = f.speed(height), other = g.speed(height);
      const bool setsOut = g.start >= height - kSlight, isUnderway = f.start < height - kSlight;
      return own > other || (own > 0 && own == other && isUnderway && setsOut);
    };
    for (bool again = true; again;) {
      again = false;
      for (std::size_t i = 0; i < ring.size(); ++i) {
        Side &a = ring[i], &b = ring[(i + 1) % ring.size()];
        if (overtakes(a, b)) b.label = a.label, again = true;
        else if (overtakes(b, a)) a.label = b.label, again = true;
      }
    }
    for (std::size_t i = 0; i < ring.size() && ring.size() > 2;)
      if (ring[i].label != ring[(i + ring.size() - 1) % ring.size()].label) ++i;
      else ring.erase(ring.begin() + std::ptrdiff_t(i));
    const std::size_t first = all.size(), n = ring.size();
    for (std::size_t i = 0; i < n; ++i)
      all.push_back({ring[i].at, {}, ring[i].label, first + (i + n - 1) % n, first + (i + 1) % n});
  };
  eachRing(region, add);
  for (Corner& c : all) {
    const Front &a = front(all[c.before].eave), &b = front(c.eave);
    const double turn = cross(a.along, b.along), sa = a.speed(height), sb = b.speed(height);
    c.way = std::abs(turn) <= kParallel ? a.in * sa : (b.along * sa - a.along * sb) * (1 / turn);
  }
  return all;
}

// The height at which a front sets out, a side shrinks to nothing, or a corner runs into a side.
double Wave::nextMeeting(const std::vector<Corner>& all, double height) const {
  double end = kNever;
  for (std::size_t i = 0; i < all.size(); ++i) {
    const Corner &c = all[i], &next = all[c.after];
    const Front& f = front(c.eave);
    if (f.start > height) end = std::min(end, f.start);
    const double shrinks = -dot(next.way - c.way, f.along);
    if (shrinks > 0) end = std::min(end, height + dot(next.at - c.at, f.along) / shrinks);
    if (cross(front(all[c.before].eave).along, f.along) >= 0) continue;  // only inner corners run into sides
    for (const Corner& side : all) {
      if (&side == &c || side.after == i) continue;
      const Front& g = front(side.eave);
      const double gap = dot(c.at - side.at, g.in), closing = g.speed(height) - dot(c.way, g.in);
      if (gap <= kNear || closing <= 0 || height + gap / closing >= end) continue;
      const double time = gap / closing;
      const Vec2 at = c.at + c.way * time;
      const Corner& to = all[side.after];
      if (dot(at - side.at - side.way * time, g.along) >= -kNear && dot(at - to.at - to.way * time, g.along) <= kNear)
        end = height + time;
    }
  }
  return end;
}

// Whatever has met by then, the arrangement sorts out: sides that met cancel, what hangs on a point comes apart.
std::vector<Region> Wave::advance(const std::vector<Corner>& all, double height, double end) {
  std::vector<Vec2> now;
  for (const Corner& c : all) {
    const Front &a = front(all[c.before].eave), &b = front(c.eave);
    const double turn = cross(a.along, b.along);
    Vec2 at = c.at + c.way * (end - height);
    if (std::abs(turn) > 0.01) {  // back onto both lines, so that errors do not add up
      const double da = a.way(end) - dot(at - a.from, a.in), db = b.way(end) - dot(at - b.from, b.in);
      at = at + (b.along * da - a.along * db) * (1 / turn);
    }
    now.push_back(at);
  }
  Arrangement plan;
  for (std::size_t i = 0; i < all.size(); ++i) {
    const std::size_t next = all[i].after;
    leave({all[i].eave, {all[i].at, all[next].at, now[next], now[i]}, height, end});
    plan.add(now[i], now[next], all[i].eave, Arrangement::first);
  }
  return plan.regions([](int inside, int) { return inside > 0; });
}

// Most sides go on as before when others meet: then the sweep that is there grows.
void Wave::leave(const Sweep& s) {
  const auto goesOn = [&](const Sweep& before, std::size_t below, std::size_t above) {
    const double part = (s.low - before.low) / (s.high - before.low);
    const Vec2 straight = before.at[below] + (s.at[above] - before.at[below]) * part;
    return length(before.at[above] - s.at[below]) <= kNear / 10 && length(straight - s.at[below]) <= kNear / 10;
  };
  for (const std::size_t i : latest_) {
    Sweep& before = sweeps_[i];
    if (before.eave != s.eave || s.low == front(s.eave).start || !goesOn(before, 0, 3) || !goesOn(before, 1, 2))
      continue;
    before.at[2] = s.at[2], before.at[3] = s.at[3], before.high = s.high;
    next_.push_back(i);
    return;
  }
  next_.push_back(sweeps_.size());
  sweeps_.push_back(s);
}

void Wave::cover(Arrangement& plane, int eave, bool upright, Arrangement::Shape shape) const {
  const Front& f = front(eave);
  for (const Sweep& s : sweeps_) {
    if (s.eave != eave || upright != (f.run == 0 || s.high <= f.start)) continue;
    Ring ring;
    for (std::size_t k = 0; k < 4; ++k) ring.push_back({f.on(upright, s.at[k], k < 2 ? s.low : s.high), 0});
    plane.add(ring, shape);
  }
}

}  // namespace

SolidPtr roofSolid(std::span<const Region> plan, std::span<const Eave> eaves, const RoofBody& body) {
  const bool isFlat = std::none_of(eaves.begin(), eaves.end(), [](const Eave& e) { return e.slope.has_value(); });
  const auto lifted = [&](double by) {
    std::vector<Eave> all(eaves.begin(), eaves.end());
    for (Eave& e : all) e.height += e.slope ? by / std::cos(*e.slope) : isFlat ? by : 0;
    return all;
  };
  Wave under(plan, lifted(body.low)), over(plan, lifted(body.high));
  double ground = kNever;
  for (std::size_t i = 0; i < eaves.size(); ++i) ground = std::min(ground, under.front(int(i)).start);
  const double soffit = body.soffit && *body.soffit > ground ? *body.soffit : -kNever;
  under.rise(ground, soffit);
  over.rise(ground, soffit);

  std::vector<Patch> patches;
  const auto add = [&](const Origin& origin, const Frame& frame, std::vector<Region> regions, bool behind) {
    for (Region& r : regions) {
      Patch p{origin, frame, std::move(r)};
      patches.push_back(behind ? seenFromBehind(std::move(p)) : std::move(p));
    }
  };
  const auto inFirst = [](int first, int second) { return first > 0 && second <= 0; };
  const auto inSecond = [](int first, int second) { return first <= 0 && second > 0; };
  for (int i = 0; i < int(eaves.size()); ++i) {
    const Origin& origin = eaves[std::size_t(i)].origin;
    Arrangement upright, above, below;
    over.cover(upright, i, true, Arrangement::first);
    under.cover(upright, i, true, Arrangement::second);
    const Frame wall = over.front(i).plane(true);
    add(withRole(origin, Role::side), wall, upright.regions(inFirst), false);
    Origin back = withRole(origin, Role::side);
    back.part = -1 - back.part;
    add(back, wall, upright.regions(inSecond), true);
    over.cover(above, i, false, Arrangement::first);
    under.cover(below, i, false, Arrangement::first);
    add(withRole(origin, Role::end), over.front(i).plane(false), above.regions(inFirst), false);
    add(withRole(origin, Role::start), under.front(i).plane(false), below.regions(inFirst), true);
  }

  const auto level = [](double height) { return Frame{{0, 0, height}, {1, 0, 0}, {0, 1, 0}}; };
  for (const Region& r : over.atSoffit) add({{}, 0, 0, Role::start}, level(soffit), subtract(r, under.atSoffit), true);
  for (const Wave* wave : {&under, &over})
    for (const Wave::Level& l : wave->unclosed) {
      Origin first = eaves[std::size_t(l.region.outer[0].label)].origin;
      for (const Side& s : l.region.outer) first = std::min(first, eaves[std::size_t(s.label)].origin);
      add(withRole(isFlat ? Origin() : first, wave == &over ? Role::end : Role::start), level(l.height), {l.region},
          wave == &under);
    }
  return sew(patches);
}

}  // namespace Vantrel::Engine::geo
