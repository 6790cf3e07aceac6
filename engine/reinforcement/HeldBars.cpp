#include "engine/reinforcement/HeldBars.h"
#include <map>
#include "engine/document/FailureMessage.h"
#include "engine/families/FamilyInstance.h"
#include "engine/hosts/HostObj.h"
#include "engine/placement/HostLine.h"
#include "engine/reinforcement/Region.h"
#include "engine/repeats/Repeated.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Vec;

constexpr double kAtCover = 1e-7;
// Further in, nobody looks for bars at a face; further out, a bar leads on into what lies beside its host, as over a
// support or into the next storey.
constexpr double kDeepest = 0.5;

// --- one set

// Between which coordinates a face lies along an axis of the set.
static std::array<double, 2> spanOf(const HostFace& face, Vec axis) {
  std::array<double, 2> span{1e300, -1e300};
  for (const Vec& c : face.corners) {
    span[0] = std::min(span[0], dot(c, axis));
    span[1] = std::max(span[1], dot(c, axis));
  }
  return span;
}

SetInHost::Limit SetInHost::limitOf(const HostFace& face, int side) const {
  const Vec away = set_.getAway(side), middle = set_.getMiddle();
  const HostFace::Plane plane = face.planeAt(middle + away * (set_.getReach(away) - dot(middle, away)));
  const bool isInside = set_.shape->style == RebarStyle::StirrupTie && side < 4 &&
                        set_.shape->attachment == StirrupTieAttachmentType::InteriorFace;
  const double cover = face.cover + (isInside ? set_.size.diameter : 0);
  return {&face, plane.out, dot(plane.at, plane.out) - cover - set_.getReach(plane.out),
          dot(plane.at - middle, plane.out) > 0};
}

// The one face that a side of the set looks at, and may lie at: of those that have the set before them, that which
// looks back most squarely, and the nearest of such.
SetInHost::Look SetInHost::lookFrom(int side, From from) const {
  const Vec away = set_.getAway(side), middle = set_.getMiddle();
  const Vec outermost = middle + away * (set_.getReach(away) - dot(middle, away));
  const Vec eye = from == From::Middle ? middle : middle - away * (set_.getReach(-away) + dot(middle, away));
  Look best;
  double nearest = 1e300;
  for (const HostFace& face : faces_) {
    if (!face.isOwn) continue;
    const HostFace::Plane plane = face.planeAt(outermost);
    const double back = dot(plane.out, away), way = dot(plane.at - eye, plane.out);
    if (way <= 0 || back < best.back - 1e-6 || (back < best.back + 1e-6 && way > nearest)) continue;
    bool isBeside = true;
    for (int axis = 0; axis < 3 && isBeside && !face.isRound; ++axis) {
      if (axis == side / 2) continue;
      const Vec along = set_.getAway(2 * axis + 1);
      const auto [low, high] = spanOf(face, along);
      isBeside = low < set_.getReach(along) - geo::kNear && high > -set_.getReach(-along) + geo::kNear;
    }
    if (!isBeside) continue;
    best = {&face, std::max(best.back, back)};
    nearest = way;
  }
  return best;
}

// How far a side may go towards the face that it looks at. None, if another side looks at that face more squarely: two
// sides that hold one face, as a slanted end, would push the set to and fro.
SetInHost::Limit SetInHost::findLimit(int side, From from) const {
  const Look look = lookFrom(side, from);
  if (!look.face) return {};
  for (int other = 0; other < 6; ++other) {
    if (other / 2 == side / 2 || dot(look.face->plane.out, set_.getAway(other)) <= look.back) continue;
    if (lookFrom(other, from).face == look.face) return {};
  }
  return limitOf(*look.face, side);
}

static bool isNamed(const HostFace& face, const geo::Reference& name) {
  if (!name.name || !leadToSame(face.name.path, name.path)) return false;
  const geo::Origin &a = face.name.name->face, &b = name.name->face;
  // Neighbours of another height leave steps in the end of a wall.
  return a == b ||
         (a.role == b.role && a.source == b.source && (a.role == geo::Role::start || a.role == geo::Role::end));
}

SetInHost::Limit SetInHost::findLimit(const HeldSide& held) const {
  const Vec away = set_.getAway(held.side);
  Limit nearest;
  for (const HostFace& face : faces_) {
    if (!isNamed(face, held.face)) continue;
    const Limit limit = limitOf(face, held.side);
    if (dot(limit.out, away) > 0.1 && (!nearest.face || limit.room < nearest.room)) nearest = limit;
  }
  nearest.room -= nearest.within = held.within;
  nearest.pushed = held.pushed;
  return nearest;
}

// A host of another family has other faces: there it holds those that lie where the old ones did.
Arr<HeldSide> SetInHost::findAgain(Arr<HeldSide> held, const Arr<LeadingSide>& leading) const {
  for (int i = 0; i < held.size(); ++i) {
    HeldSide& h = held[i];
    const auto isOfSameForm = [&](const HostFace& f) { return f.name.name->face.source == h.face.name->face.source; };
    if (!h.face.name || std::ranges::any_of(faces_, isOfSameForm)) continue;
    const bool leads = std::ranges::find(leading, h.side, &LeadingSide::side) != leading.end();
    if (const Limit limit = findLimit(h.side, leads ? From::OtherEnd : From::Middle); limit.face)
      h.face = limit.face->name;
  }
  return held;
}

bool SetInHost::canGrow(int axis) const {
  BarSet tried = set_;
  const Vec away = set_.getAway(2 * axis + 1);
  const double low = -set_.getReach(-away), high = set_.getReach(away);
  return tried.stretch(axis, low, high + 0.01) || tried.stretch(axis, low, high - 0.01);
}

// Which ends of its concrete a row of bars holds. Its first and last bar may lie a little off them, no farther than
// bars lie apart, and do so wherever these ends go. A row that holds both becomes longer and shorter with the concrete
// if it has a spacing; else it holds neither.
std::array<bool, 2> SetInHost::endsOfRow(const std::array<Limit, 2>& ends) const {
  const double most = set_.layout.lay(set_.size.diameter).step;
  // Across a round column, it is chance which of the two sees a face of its own.
  const auto begins = [&](const Limit& l, const Limit& other) {
    return most > 0 && l.isWithin && l.room <= most && (other.face || !l.face->isRound);
  };
  const std::array all{begins(ends[0], ends[1]), begins(ends[1], ends[0])};
  const RebarLayoutRule rule = set_.layout.rule;
  const bool hasSpacing = rule == RebarLayoutRule::MaximumSpacing || rule == RebarLayoutRule::MinimumClearSpacing;
  return all[0] && all[1] && !(hasSpacing && canGrow(2)) ? std::array{false, false} : all;
}

// The sides at which bars lead on beyond their concrete, as starters in a footing do, or bars over a support. Most of
// such a bar may lie there.
Arr<LeadingSide> SetInHost::findLeading() const {
  Arr<LeadingSide> all;
  for (int side = 0; side < 4 && set_.shape->style == RebarStyle::Standard; ++side)
    if (const Limit limit = findLimit(side, From::OtherEnd); limit.face && limit.room < -kDeepest)
      all.appendOne({side, -limit.room});
  return all;
}

Arr<HeldSide> SetInHost::grasp(const Arr<HeldSide>& before, const Arr<LeadingSide>& leading, Layers layers) const {
  Arr<HeldSide> held;
  const auto reach = [&](int side) {  // the cover, or the bars there; whatever is nearer
    const auto leads = std::ranges::find(leading, side, &LeadingSide::side);
    Limit limit = findLimit(side, leads == leading.end() ? From::Middle : From::OtherEnd);
    if (leads != leading.end()) limit.within = -leads->by;
    else if (!limit.isWithin) return Limit();
    else if (limit.room > kAtCover && limit.room < kDeepest)
      layers(*limit.face, [&](double thickness) {
        if (std::abs(limit.room - thickness) < std::abs(limit.room - limit.within)) limit.within = thickness;
      });
    limit.room -= limit.within;
    return limit.room > set_.size.diameter / 2 + kAtCover ? Limit() : limit;
  };
  for (int axis = 0; axis < 3; ++axis) {
    std::array<Limit, 2> limits;
    for (int end = 0; end < 2; ++end) {
      Limit& limit = limits[std::size_t(end)];
      limit = reach(2 * axis + end);
      for (const HeldSide& h : before)  // where a host becomes shorter, they stick out of it for now
        if (h.side == 2 * axis + end && (!limit.face || limit.room < -kAtCover)) limit = findLimit(h);
    }
    if (axis == 2) {
      const std::array ends{findLimit(4), findLimit(5)};
      const std::array begins = endsOfRow(ends);
      for (std::size_t end : {0, 1})
        if (begins[end] && !limits[end].face) (limits[end] = ends[end]).within = ends[end].room;
    }
    if (limits[0].face && limits[1].face && !canGrow(axis)) {  // it moves with the nearer one
      const bool second = std::abs(limits[1].room) < std::abs(limits[0].room) - kAtCover;
      limits[second ? 0 : 1] = {};
    }
    for (int end = 0; end < 2; ++end)
      if (const Limit& limit = limits[std::size_t(end)]; limit.face)
        held.appendOne({2 * axis + end, limit.face->name, limit.within, limit.pushed});
  }
  return held;
}

// By how much each side of an axis may go further.
std::array<std::optional<double>, 2> SetInHost::findWays(const Arr<HeldSide>& held, int axis) const {
  std::array<std::optional<double>, 2> ways;
  std::array<double, 2> pushed{};
  for (const HeldSide& h : held)
    if (const Limit limit = h.side / 2 == axis ? findLimit(h) : Limit(); limit.face) {
      const std::size_t end = std::size_t(h.side % 2);
      ways[end] = limit.room / dot(limit.out, set_.getAway(h.side));
      pushed[end] = h.pushed;
    }
  for (const std::size_t end : {0, 1})
    if (pushed[end] > 0 && *ways[end] >= pushed[end]) {  // both go back to their own places
      ways[end] = pushed[end];
      if (pushed[1 - end] < 0) ways[1 - end] = pushed[1 - end];
    }
  return ways;
}

bool SetInHost::fit(Arr<HeldSide>& held) {
  for (int round = 0; round < 40; ++round) {
    double moved = 0;  // first all sides that are held go to their places
    for (int axis = 0; axis < 3; ++axis) {
      const std::array<std::optional<double>, 2> more = findWays(held, axis);
      const double back = more[0].value_or(0), on = more[1].value_or(0);
      if (std::max(std::abs(back), std::abs(on)) < kAtCover) continue;
      moved = std::max({moved, std::abs(back), std::abs(on)});
      const Vec away = set_.getAway(2 * axis + 1);
      if (more[0] && more[1]) {
        const double low = -set_.getReach(-away) - back, high = set_.getReach(away) + on;
        if (high - low < set_.size.diameter || !set_.stretch(axis, low, high)) return false;
      } else set_.move(away * (on - back));
      held.removeIf([&](HeldSide& h) {
        if (h.side / 2 != axis || h.pushed == 0) return false;
        h.pushed -= more[std::size_t(h.side % 2)].value_or(0);
        return h.pushed == 0;
      });
    }
    if (moved >= kAtCover) continue;
    bool isFree = true;  // then one that has come too near to another cover is held there for now, and all begins anew
    for (int side = 0; side < 6 && isFree; ++side) {
      if (std::any_of(held.begin(), held.end(), [&](const HeldSide& h) { return h.side == side; })) continue;
      const Limit limit = findLimit(side);
      const bool isHeldBehind = std::any_of(held.begin(), held.end(),
                                            [&](const HeldSide& h) { return h.side == (side ^ 1); });
      if (!limit.isWithin || limit.room >= -geo::kNear) continue;
      if (isHeldBehind && !canGrow(side / 2)) return false;
      double pushed = kAtCover;
      for (const HeldSide& h : held)  // which has pushed the whole set, and so this side as well
        if (h.side == (side ^ 1)) pushed -= h.pushed;
      held.appendOne({side, limit.face->name, 0, pushed});
      isFree = false;
    }
    if (isFree) return true;
  }
  return false;
}

bool SetInHost::keeps(const Arr<HeldSide>& held) const {
  return std::all_of(held.begin(), held.end(), [&](const HeldSide& h) {
    const Limit limit = findLimit(h);
    return !limit.face || std::abs(limit.room) < 10 * geo::kNear;
  });
}

bool SetInHost::isOutside() const {
  const Vec middle = set_.getMiddle();
  for (const HostFace& face : faces_) {
    if (!face.isOwn || face.isRound) continue;
    const HostFace::Plane plane = face.planeAt(middle);
    if (dot(plane.at, plane.out) >= set_.getReach(plane.out) - geo::kNear) continue;
    // It reaches beyond the plane of that face. Is the face itself there, where it does? Not where they only touch.
    bool isBeside = true;
    for (int axis = 0; axis < 3; ++axis) {
      const Vec along = set_.getAway(2 * axis + 1);
      if (std::abs(dot(along, plane.out)) > 0.7) continue;
      const auto [low, high] = spanOf(face, along);
      isBeside &= low < set_.getReach(along) - geo::kNear && high > -set_.getReach(-along) + geo::kNear;
    }
    if (isBeside) return true;
  }
  return false;
}

// --- all of them

void HeldBars::changed(const Element& e) {
  if (cast<Rebar>(&e)) sets_.insert(e.id());
  else if (cast<ReinforcementRegion>(&e)) regions_.insert(e.id()), drawn_.insert(e.id());
  else if (const auto* data = cast<RebarHostData>(&e)) addIn(data->hostId);
  else if (&e == CoverType::getUsual(document_))  // that of all hosts of which nobody has said anything
    document_.each<Rebar>([&](const Rebar& set) { sets_.insert(set.id()); });
  else if (cast<HostObj>(&e) || cast<FamilyInstance>(&e)) changed_.insert(e.id());
}

void HeldBars::gone(const Element& e) {
  if (const auto* set = cast<Rebar>(&e)) left_.insert(set->hostId);
  if (const auto* region = cast<ReinforcementRegion>(&e)) left_.insert(region->hostId);
  for (auto* ids : {&sets_, &drawn_, &settled_, &regions_}) ids->erase(e.id());
}

void HeldBars::addIn(ElementId hostId) {
  for (const Rebar* set : document_.users<&Rebar::hostId>(hostId)) sets_.insert(set->id());
}

// Whoever knows the neighbours of a host tells of them from when he is first asked.
void HeldBars::listenToNeighbours() {
  for (const ElementId id : sets_) {
    const Rebar* set = document_.find<Rebar>(id);
    const Element* host = set ? document_.find(set->hostId) : nullptr;
    if (const OverviewOf overview = host ? host->getOverview() : nullptr) overview(document_);
  }
  document_.tellReshaped();
}

// By which it is told whether hands have changed a set. Ids do not count: a copy lies where its original did.
static std::uint64_t printOf(const Rebar& set) {
  std::uint64_t print = 0xcbf29ce484222325;
  const auto add = [&](auto... numbers) {
    const auto one = [&](double number) {
      print = (print ^ std::bit_cast<std::uint64_t>(number + 0.0)) * 0x100000001b3;
      print ^= print >> 29;
    };
    (one(double(numbers)), ...);
  };
  for (const XYZ& v : {set.origin, set.xVec, set.yVec}) add(v.get_X(), v.get_Y(), v.get_Z());
  const BarLayout& l = set.layout;
  add(int(l.rule), l.number, l.spacing, l.length, l.onNormalSide, l.hasFirst, l.hasLast, set.isTurnedOver);
  add(set.spiral.height, set.spiral.pitch, set.spiral.baseTurns, set.spiral.topTurns);
  for (const auto& [id, value] : *set.boundParameters)
    if (const double* number = std::get_if<double>(&value)) add(*number);
  return print > Rebar::kPutThere ? print : Rebar::kPutThere + 1;
}

static bool isMoved(const Rebar& set, const BarSet& now) {
  const auto differ = [](double a, double b) { return std::abs(a - b) > 1e-9; };
  if (distance(geo::toVec(set.origin), now.plane.origin) > 1e-9 || differ(set.layout.length, now.layout.length) ||
      differ(set.spiral.height, now.spiral.height))
    return true;
  return std::any_of(now.values.begin(), now.values.end(), [&](const ShapeValue& v) {
    const auto own = set.boundParameters->find(v.parameter);
    const double* number = own == set.boundParameters->end() ? nullptr : std::get_if<double>(&own->second);
    return !number || differ(*number, v.value);
  });
}

// The first bar of a row, off the end of the concrete: others may lie beside it, as those of the other side of a wall.
static bool beginsLater(const HeldSide& held) { return held.side >= 4 && held.within > 0; }

// The bars at a face, within which others may lie.
static void eachLayer(const Rebar& rebar, const HostFace& face, FunctionRef<void(double thickness)> f) {
  for (const Rebar* other : rebar.document().users<&Rebar::hostId>(rebar.hostId))
    for (const HeldSide& h : other->held)
      if (other != &rebar && h.within >= 0 && !beginsLater(h) && isNamed(face, h.face))
        f(h.within + other->getDiameter());
}

// Bars right within others lie further in when these become thicker, and so do those within them.
static void moveLayers(const Rebar& rebar, const HeldSide& at, double thick, double by) {
  if (at.within < 0 || beginsLater(at)) return;
  for (const Rebar* inner : rebar.document().users<&Rebar::hostId>(rebar.hostId)) {
    if (inner == &rebar) continue;
    for (int i = 0; i < inner->held.size(); ++i) {
      const HeldSide h = inner->held[i];
      if (std::abs(h.within - at.within - thick) > kAtCover || !(h.face == at.face)) continue;
      moveLayers(*inner, h, inner->getDiameter(), by);
      inner->document().edit(*inner)->held[i].within += by;
    }
  }
}

static bool isRepeated(const Rebar& rebar) {
  bool is = false;
  rebar.document().overview<Repeated>().eachAround(rebar.id(), [&](const Element&) { is = true; });
  return is;
}

// Brings one set to the covers that it holds. If hands have changed it, it takes hold anew before that.
static void settle(const Rebar& rebar, const std::vector<HostFace>& faces, bool hostChanged) {
  BarSet set(rebar);
  if (!set.bar) return;
  const BarSet before = set;
  SetInHost inHost(faces, set);
  const Arr<HeldSide> known = inHost.findAgain(rebar.held, rebar.leading);
  const bool isSame = printOf(rebar) == rebar.settledAs;
  // Who moves bars together with their host has not laid them anew.
  const bool hasGoneAlong = hostChanged && rebar.settledAs != 0 && inHost.keeps(known);
  const bool byHand = !isSame && !hasGoneAlong;
  const auto layers = [&](const HostFace& face, FunctionRef<void(double)> f) { eachLayer(rebar, face, f); };
  // In a group it may be another place that has changed them.
  const bool isLaidHere = byHand && !isRepeated(rebar) && (rebar.settledAs == 0 ? rebar.leading.empty() : !hostChanged);
  const Arr<LeadingSide> leading = isLaidHere ? inHost.findLeading() : rebar.leading;
  Arr<HeldSide> heldBefore;
  if (hostChanged) heldBefore = known;
  else if (const HeldSide* end = rebar.settledAs == Rebar::kPutThere ? rebar.findEndOfRow() : nullptr)
    heldBefore.appendOne(*end);  // its group has said how far off that it lies
  Arr<HeldSide> held = byHand ? inHost.grasp(heldBefore, leading, layers) : known;
  if (!inHost.fit(held)) {  // there is no room: they stay as they were
    set = before;
    if (!byHand) held = rebar.held;
  }
  const bool sticksOut = inHost.isOutside();
  const double thick = rebar.getDiameter();
  if (isSame && !isMoved(rebar, set) && held == rebar.held && leading == rebar.leading &&
      sticksOut == rebar.sticksOut && thick == rebar.settledThick)
    return;
  if (rebar.settledThick > 0 && thick != rebar.settledThick)
    for (const HeldSide& h : rebar.held) moveLayers(rebar, h, rebar.settledThick, thick - rebar.settledThick);
  const Edit<Rebar> writable = rebar.document().edit(rebar);
  set.writeTo(*writable);
  writable->held = held;
  writable->leading = leading;
  writable->sticksOut = sticksOut;
  writable->settledThick = thick;
  writable->settledAs = printOf(rebar);
}

// Where a host stood says nothing to bars that are laid in it later, once all others are gone.
static void forgetPlace(const Element& host) {
  const ADocument& document = host.document();
  const RebarHostData* data = RebarHostData::of(host);
  if (data && data->stands && document.users<&Rebar::hostId>(host.id()).empty() &&
      document.users<&ReinforcementRegion::hostId>(host.id()).empty())
    RebarHostData::open(host)->stands = false;
}

// How the way of a host from where it stood takes its bars along, and which ends of its line have then still gone on.
struct HostWay {
  HostLine before, now;
  std::optional<geo::Trf> along;
  std::vector<StretchedEnd> ends;
};
static std::vector<StretchedEnd> stretched(const HostLine& before, const HostLine& now, const geo::Trf& along) {
  const auto flat = [](const Vec& v) { return Vec{v.x, v.y, 0}; };
  const Vec oldFrom = flat(along.point(before.from)), oldTo = flat(along.point(before.to));
  Vec from = flat(now.from), to = flat(now.to);
  if (distance(oldFrom, oldTo) < geo::kNear || distance(from, to) < geo::kNear) return {};
  if (dot(oldTo - oldFrom, to - from) < 0) std::swap(from, to);
  const Vec way = unit(to - from);
  std::vector<StretchedEnd> ends;
  for (const auto& [old, own] : {std::pair(oldFrom, from), std::pair(oldTo, to)})
    if (const double by = dot(own - old, way); std::abs(by) > geo::kNear) ends.push_back({old, way * by});
  return ends;
}
static HostWay followHost(const Element& host) {
  const RebarHostData* data = RebarHostData::of(host);
  const auto& curve = host.getCurve();
  const bool isUpright = !curve || cast<HostObj>(&host);
  Vec from = curve ? curve->from() : data ? geo::toVec(data->from) : Vec();
  Vec to = curve ? curve->to() : data ? geo::toVec(data->to) : Vec();
  if (isUpright) {
    const geo::Extent around = host.getExtent();
    if (around.isEmpty()) return {};
    from.z = around.min.z, to.z = around.max.z;
  }
  if (data && data->stands && geo::near(from, geo::toVec(data->from)) && geo::near(to, geo::toVec(data->to))) return {};
  const Edit<RebarHostData> known = RebarHostData::open(host);
  HostWay way;
  if (known->stands) {
    way.before = {geo::toVec(known->from), geo::toVec(known->to), known->isUpright}, way.now = {from, to, isUpright};
    way.along = way.before.wayTo(way.now);
    if (curve && curve->kind() == geo::Curve::Kind::line)
      way.ends = stretched(way.before, way.now, way.along.value_or(geo::Trf()));
  }
  known->from = geo::toXYZ(from), known->to = geo::toXYZ(to);
  known->isUpright = isUpright, known->stands = true;
  return way;
}

// Along with its host, which is no change by hand.
static void take(const Rebar& set, const geo::Trf& along) {
  const bool byHand = printOf(set) != set.settledAs;
  const Edit<Rebar> writable = set.document().edit(set);
  writable->transform(along);
  if (!byHand) writable->settledAs = printOf(*writable);
}

std::vector<ElementId> HeldBars::hold(bool) {
  listenToNeighbours();
  const kvx::set<ElementId> changed = std::exchange(changed_, {}), left = std::exchange(left_, {});
  if (!document_.isModifiable()) {
    sets_.clear(), drawn_.clear();
    return {};
  }
  for (const ElementId id : left)
    if (const Element* host = document_.find(id)) forgetPlace(*host);
  struct Held {
    std::vector<ElementId> sets, regions;
  };
  std::map<ElementId, Held> byHost;
  for (ElementId id : std::exchange(sets_, {}))
    if (const Rebar* set = document_.find<Rebar>(id)) byHost[set->hostId].sets.push_back(id);
  for (ElementId id : std::exchange(drawn_, {}))
    if (const auto* region = document_.find<ReinforcementRegion>(id)) byHost[region->hostId].regions.push_back(id);
  const auto isStirrup = [&](ElementId id) {
    const RebarShape* shape = document_.at<Rebar>(id).getShape();
    return shape && shape->style == RebarStyle::StirrupTie;
  };
  for (auto& [hostId, held] : byHost) {
    auto& [sets, regions] = held;
    const Element* host = document_.find(hostId);
    if (!host) continue;
    std::stable_partition(sets.begin(), sets.end(), isStirrup);  // others lie within them
    std::vector<HostFace> faces;
    try {
      faces = RebarHost(*host).getFaces();
    } catch (const std::exception&) { continue; }  // it has no shape just now: they stay where they are
    const HostWay way = followHost(*host);
    for (ElementId id : sets) {
      if (const Rebar& set = *document_.find<Rebar>(id); way.along && set.settledAs > Rebar::kPutThere)
        take(set, *way.before.wayTo(way.now, geo::toVec(set.origin)));
      settle(*document_.find<Rebar>(id), faces, changed.find(hostId) != changed.end());
      settled_.insert(id);
    }
    for (ElementId id : regions) {
      document_.find<ReinforcementRegion>(id)->follow(faces, way.along);
      document_.find<ReinforcementRegion>(id)->followEdges(faces, way.ends);
    }
  }
  return {};
}

// --- warnings

// Of the bars themselves, whatever they lie in.
static void checkBars(const Rebar& rebar, const BarSet& set, FunctionRef<void(const FailureDefinitionId&)> warn) {
  using Failures = BuiltInFailures::RebarFailures;
  const RebarBarType* type = rebar.getBarType();
  if (!type) return;
  const Rebar::Hooks hooks = rebar.getHooks();
  if (std::any_of(hooks.types.begin(), hooks.types.end(),
                  [&](const RebarHookType* hook) { return hook && !type->getHook(hook->id()).isAllowed; }))
    warn(Failures::BarTypeDoesNotAllowHooksOfCurrentShape);
  else if (!rebar.hasHooksOfShape()) warn(Failures::RebarHooksDontMatchShape);
  if (!set.shape->isAllowed(type->id())) warn(Failures::RebarIllegalBarType);
  if (set.bar->isTight || (set.bar->arc && set.bar->arc->radius > type->maximumBendRadius))
    warn(Failures::RebarBendRadiusTooBigWarn);
  const BarLayout::Row row = set.layout.lay(set.size.diameter);
  if (row.isTooMany()) warn(Failures::TooLargeNumberOfBars);
  else if (row.positions > 1 && row.step < set.size.diameter - geo::kNear) warn(Failures::RebarSpacingTooSmall);
  else if (rebar.getQuantity() == 0) warn(Failures::HideAllBarsInRebarSet);
}

void HeldBars::check(ADocument& document) {
  std::map<ElementId, std::vector<HostFace>> faces;
  for (const ElementId id : std::exchange(document.overview<HeldBars>().settled_, {})) {
    const Rebar* rebar = document.find<Rebar>(id);
    const Element* host = rebar ? document.find(rebar->hostId) : nullptr;
    if (!host) continue;
    const auto warn = [&](const FailureDefinitionId& what) {
      document.postFailure(FailureMessage(what).setFailingElement(id));
    };
    BarSet set(*rebar);
    if (!set.bar) {
      warn(BuiltInFailures::RebarFailures::IncompleteShape);
      continue;
    }
    checkBars(*rebar, set, warn);
    const auto [known, isNew] = faces.try_emplace(host->id());
    try {
      if (isNew) known->second = RebarHost(*host).getFaces();
    } catch (const std::exception&) { continue; }
    if (!SetInHost(known->second, set).keeps(rebar->held)) warn(BuiltInFailures::RebarFailures::CannotPlaceRebarWarn);
    else if (rebar->sticksOut) warn(BuiltInFailures::RebarFailures::OutSideOfHost);
  }
}

void HeldBars::checkRegions(ADocument& document) {
  for (const ElementId id : std::exchange(document.overview<HeldBars>().regions_, {}))
    if (const auto* region = document.find<ReinforcementRegion>(id)) region->warn();
}

}  // namespace Vantrel::Engine
