/*
 * Works out how walls meet, which openings cut them and what solid comes of it, and keeps the
 * solids until something near them changes. A change is only noted at first; the next question
 * reads the notes and brings two plans up to date, one of walls with a width and one of curtain
 * walls. What changed there leaves spots, and the solids of the walls around these are dropped
 * before a solid is looked up. A solid that is not known is made from a joined shape with its
 * openings, and kept under its layer and what is absent at the time asked for.
 */
#include "engine/walls/WallJoints.h"
#include "engine/geometry/Interval.h"
#include "engine/hosts/Insert.h"
#include "engine/parameters/parameters.h"
#include "engine/walls/closedOpenings.h"
#include "engine/walls/WallSweep.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

// Needs an axis, which it dereferences at once. Heights are absolute: an axis at z = 10 with a
// base offset of -2 and a height of 20 stands from 8 to 28. Left side and width keep their
// defaults until placeOf sets them; for glass they stay so.
static WallPlace standingOf(const VWall& w) {
  const double base = w.axis->from().z + w.baseOffset;
  WallPlace place{w.id(), w.levelId, Stay::of(w)};
  place.line = w.getLine();
  place.base = base, place.top = base + w.height;
  place.free = {!w.joinsAt(0), !w.joinsAt(1)}, place.leads = {w.leadsAt(0), w.leadsAt(1)};
  place.mirrored = w.mirrored;
  place.isOutlined = !w.profile.empty();
  place.whole = w.getWholeId();
  return place;
}
static std::optional<WallPlace> placeOf(const VWall& w) {  // none: it takes no room, or does not stand
  const double width = w.getWidth();
  // Put as "not greater than zero", the tests also turn away a width or length that is not a
  // number. A stacked wall is left out because its parts, walls themselves, take the room.
  if (!w.axis || !(width > 0) || !(w.axis->length() > 0) || w.getLean() || w.isStacked()) return {};
  WallPlace place = standingOf(w);
  place.left = w.getLeft(), place.width = width;
  return place;
}
static std::optional<WallPlace> placeOfGlass(const VWall& w) {  // none: it is no curtain wall, or does not stand
  const auto* type = w.document().find<WallType>(w.typeId);
  if (!type || type->getKind() != WallKind::Curtain || !w.axis || !(w.axis->length() > 0) || w.getLean()) return {};
  WallPlace place = standingOf(w);
  const ParameterValue cuts = getParameterValue(*type, BuiltInParameter::ALLOW_AUTO_EMBED);
  // A value with index 0 holds nothing to convert and counts as no. Glass that does not cut stays
  // on its plan for the joints, but opens no wall.
  place.cuts = cuts.index() && fromParameter<bool>(cuts);
  return place;
}

// Notes the walls that the document already has and leaves both plans empty; the first question
// fills them. The predicates hold a reference to the document, which therefore has to outlive this
// object.
WallJoints::WallJoints(const ADocument& document)
    : Overview(classOf<VWall>()),
      document_(document),
      plan_([&document](const Stay& a, const Stay& b) { return coexist(document, a, b); }),
      glass_([&document](const Stay& a, const Stay& b) { return coexist(document, a, b); }) {
  document.each<VWall>([&](const VWall& e) { changed(e); });
  plan_.reserve(notes_.size());
}

// --- what is kept

void WallJoints::forget(ElementId wall) {
  // Both generations have to let go of it: a solid left in the older one would be found there and
  // copied back among the recent ones.
  recent_.erase(wall.get_IntegerValue());
  older_.erase(wall.get_IntegerValue());
}
// The spots serve only to drop solids, so they can go once none is left. What is to be told to
// listeners stays.
void WallJoints::forgetAll() { recent_.clear(), older_.clear(), renewed_.clear(); }
// Most changes are followed by others before anybody asks where walls meet. Who changes many again does so in the same
// order.
void WallJoints::note(const Element& e) {
  // Compares with the note after the last match and with the first one. If 5, 8 and 9 are noted
  // and change again in that order, 5 matches at the start, 8 and 9 follow, and the list does not
  // grow.
  for (const std::size_t i : {nextNote_, std::size_t(0)})
    if (i < notes_.size() && notes_[i] == e.id()) {
      nextNote_ = i + 1;
      return;
    }
  notes_.push_back(e.id());
  nextNote_ = notes_.size();
  if (notes_.size() < mostNotes_) return;
  // Sorting may leave nextNote_ at or past the end, which the test against the size above allows
  // for. The new limit grows with what remains: 60 different walls give 8 * 60 + 1000 = 1480, so
  // sorting stays rare.
  std::sort(notes_.begin(), notes_.end());
  notes_.erase(std::unique(notes_.begin(), notes_.end()), notes_.end());
  mostNotes_ = 8 * notes_.size() + 1000;
}
void WallJoints::readNotes() {
  // The latest shape may rest on any of the walls noted, so it goes whichever they are.
  if (!notes_.empty()) latest_ = {};
  // The list is taken out before the loop, so that the loop does not run over a list that may
  // grow. An id that finds no wall any more leaves both plans.
  for (const ElementId id : std::exchange(notes_, {}))
    if (const VWall* wall = document_.find<VWall>(id)) put(*wall), putGlass(*wall);
    else takeOut(id), takeOutGlass(id);
}

// What stood or stands there is another one now.
void WallJoints::concern(const WallPlace& changed) {
  noteReshaped(changed);
  // The spot covers the one place passed in. A wall that moves therefore has to be given as it was
  // and as it is.
  renewed_.emplace_back(plan_, changed);
  if (renewed_.size() > recent_.size() + older_.size()) forgetAll();  // as good as looking for each
}
void WallJoints::putGlass(const VWall& wall) {
  const std::optional<WallPlace> place = placeOfGlass(wall);
  const WallPlace* known = glass_.find(wall.id());
  if (!place) return takeOutGlass(wall.id());
  // The place tells only whether there is an outline, not which. A wall with one is therefore
  // taken as changed even if its place is the same.
  if (known && *known == *place && wall.profile.empty()) return;
  if (known && known->cuts) concern(*known);
  if (place->cuts) concern(*place);
  glass_.put(*place);
}
void WallJoints::takeOutGlass(ElementId wall) {
  const WallPlace* known = glass_.find(wall);
  if (!known) return;
  if (known->cuts) concern(*known);
  glass_.remove(wall);
}

void WallJoints::put(const VWall& wall) {
  const std::optional<WallPlace> place = placeOf(wall);
  if (!place) return takeOut(wall.id());
  const WallPlace* known = plan_.find(wall.id());
  // Walls whose courses this one fills were listed by makeShape. They are dropped even if the
  // place below turns out unchanged, and the list is emptied, to be filled again when their shapes
  // are next made.
  if (const auto beside = beside_.find(wall.id().get_IntegerValue()); beside != beside_.end())
    for (const ElementId id : std::exchange(beside->second, {}))
      if (const WallPlace* other = plan_.find(id)) forget(id), noteReshaped(*other);
  const bool anyKept = !recent_.empty() || !older_.empty();
  // Comes before the comparison of places: the wall's own solid may change, by its layers or
  // openings say, while its neighbours have nothing to notice.
  if (anyKept) forget(wall.id());
  if (known && *known == *place) return;
  if (known) noteReshaped(*known);
  noteReshaped(*place);
  // With no solid kept there is none to drop, so no spots are gathered, as when a large model is
  // first read.
  if (anyKept) {
    if (known) renewed_.emplace_back(plan_, *known);
    renewed_.emplace_back(plan_, *place);
    if (renewed_.size() > recent_.size() + older_.size()) forgetAll();  // as good as looking for each
  }
  if (std::ranges::find(stays_, place->stay) == stays_.end()) stays_.push_back(place->stay);
  plan_.put(*place);
}
void WallJoints::takeOut(ElementId wall) {
  const WallPlace* known = plan_.find(wall);
  if (!known) return;
  forget(wall);
  // Has to come before the removal, as it reads the entry that is about to go.
  concern(*known);
  plan_.remove(wall);
}

// Changes concern the neighbours, and the walls in which these stand: each is named once, and has its own neighbours
// looked for once, however many changes lie on one another.
void WallJoints::eachAround(const std::vector<Spot>& changed, FunctionRef<void(ElementId)> f) const {
  // Two sets, because a wall may first be named as the neighbour of a neighbour and later turn out
  // to lie at a change itself. It is not named again then, but its own surroundings still have to
  // be searched.
  std::unordered_set<int> neighbours, named;
  const auto name = [&](ElementId id) {
    if (named.insert(id.get_IntegerValue()).second) f(id);
  };
  for (const Spot& spot : changed)
    plan_.eachNear(spot.around, [&](const WallPlace& near) {
      if (!spot.concerns(near)) return;  // a long one shares its square with half the site
      if (!neighbours.insert(near.id.get_IntegerValue()).second) return;
      name(near.id);
      const Spot around(plan_, near);
      plan_.eachNear(around.around, [&](const WallPlace& next) {
        if (around.concerns(next)) name(next.id);
      });
    });
}
void WallJoints::settle() {
  // Reading the notes is what adds spots, so it has to come before they are looked at.
  readNotes();
  if (!renewed_.empty()) eachAround(std::exchange(renewed_, {}), [&](ElementId id) { forget(id); });
}

void WallJoints::noteReshaped(const WallPlace& changed) {
  constexpr std::size_t kMost = 1 << 16;  // then it is as good to name all
  // While this is off nothing is collected, and the next question names all walls. It is turned
  // off when the list grows too long, and on again by eachReshaped.
  if (!tellsReshaped_) return;
  reshaped_.emplace_back(plan_, changed);
  if (reshaped_.size() > kMost) tellsReshaped_ = false, reshaped_ = {};
}
void WallJoints::eachReshaped(FunctionRef<void(ElementId)> f) {
  readNotes();
  const std::vector<Spot> changed = std::exchange(reshaped_, {});
  // The switch goes on whatever it was, so that collecting starts anew from this question.
  if (!std::exchange(tellsReshaped_, true)) return document_.each<VWall>([&](const VWall& e) { f(e.id()); });
  eachAround(changed, [&](ElementId id) {
    f(id);
    // The id comes from the plan, so it is found there. Listeners may know only the stacked wall
    // and not the part that changed, hence both are named.
    if (const ElementId whole = plan_.find(id)->whole; whole != id) f(whole);
  });
}

geo::SolidPtr WallJoints::getSolid(const VWall& wall, int layer, const Standpoint& when) {
  if (!(wall.getWidth() > 0) || wall.isStacked()) return nullptr;  // it may be on the plan as it was before it failed
  settle();
  const int id = wall.id().get_IntegerValue();
  const auto ofWallIn = [&](Solids& all) {
    const auto known = all.find(id);
    return known == all.end() ? nullptr : &known->second;
  };
  const OfWall *recent = ofWallIn(recent_), *old = ofWallIn(older_);
  // A steady solid is the same at all times. It is looked up under an empty key, which saves
  // working out who is absent.
  const bool isSteady = (recent && recent->isSteady) || (old && old->isSteady);
  const Absent absent = isSteady ? Absent() : absentFor(wall, when);
  const auto knownIn = [&](const OfWall* all) -> const geo::SolidPtr* {
    if (all)
      for (const Made& made : all->all)
        if (made.layer == layer && made.absent == absent) return &made.solid;
    return nullptr;
  };
  if (const geo::SolidPtr* known = knownIn(recent)) return *known;
  const geo::SolidPtr* const kept = knownIn(old);
  // Copies the pointer to the solid now, since the exchange of generations below may destroy the
  // entry to which kept points.
  Made made{layer, absent, kept ? *kept : nullptr};
  bool isSteadyNow = isSteady;
  if (!kept) {
    const Shaped& shaped = shapeOf(wall, absent);
    // For a steady shape this is the empty key, the same that a later call looks for. A missing
    // solid is kept too, so that a failure is not worked out again at each question.
    made.absent = shaped.absent, isSteadyNow = shaped.isSteady;
    if (shaped.shape) made.solid = makeSolid(wall, layer, *shaped.shape);
  }
  // The limit counts walls, not solids. When it is reached, the recent ones become the older and
  // the former older ones go; a wall asked for in between has been copied over and stays.
  if (recent_.size() >= kKept) older_ = std::exchange(recent_, {});
  OfWall& now = recent_[id];
  now.isSteady = isSteadyNow;
  now.all.push_back(made);
  return made.solid;
}

// Those that end in the wall, or nearly so, and those that cross it.
void WallJoints::eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const {
  const VWall* wall = cast<VWall>(&state);
  if (!wall || !document_.find(wall->typeId)) return;
  // The plan knows only the walls that are in the document now. Any other state of a wall has its
  // place worked out from its own values.
  const WallPlace* place = document_.find(wall->id()) == wall ? planOf(*wall).find(wall->id()) : nullptr;
  std::optional<WallPlace> earlier;
  if (!place) {
    // A stacked wall has no place of its own, so its parts are asked one by one.
    if (wall->isStacked())
      for (const VWall* part : wall->getParts()) eachRenewedBy(*part, f);
    if (!(earlier = placeOf(*wall)) && !(earlier = placeOfGlass(*wall))) return;
    place = &*earlier;
  }
  const geo::Box2 reach = place->reach();
  // The box is a cheap first test. Then the end is taken as a distance across the line (u) and
  // along it (v): across, it has to lie within the width, give or take kMiss; along, it may run
  // past either end by half the width, or by kMiss if that is more.
  const auto endsIn = [&](const WallPlace& other) {
    return std::ranges::any_of(std::array{0, 1}, [&](int end) {
      const Vec2 at = other.line.end(end);
      if (!reach.touches({at, at})) return false;
      const Vec2 p = place->line.unrolled(at);
      const double beyond = std::max(kMiss, place->width / 2);  // lines may run on past each other
      return p.u <= place->left + kMiss && p.u >= place->right() - kMiss && p.v >= -beyond &&
             p.v <= place->line.length() + beyond;
    });
  };
  // The ends lie on opposite sides of the other line if the product is negative. That line counts
  // as endless here, so a crossing needs the test both ways: a wall along x from 10 to 20 is not
  // crossed by one that runs along y at x = 0.
  const auto isCut = [](const WallPlace& a, const WallPlace& by) {
    return by.line.unrolled(a.line.end(0)).u * by.line.unrolled(a.line.end(1)).u < 0;
  };
  eachPlan([&](const WallPlan& plan) {
    plan.eachNear(place->space(), [&](const WallPlace& other) {
      if (other.id == place->id || !other.line.box().touches(reach) || !plan.standTogether(*place, other)) return;
      if (!endsIn(other) && !(isCut(other, *place) && isCut(*place, other))) return;
      f(other.id);
      if (!(other.whole == other.id)) f(other.whole);
    });
  });
}

// --- shapes

// What stands in a stacked wall may reach into several of its walls; and each has a part of the outline of the whole.
static void addOpeningsOfStack(const VWall& wall, WallShape& shape) {
  const ADocument& document = wall.document();
  const VWall& stack = document.at<VWall>(wall.getWholeId());
  // How far the foot of this part lies above that of the stack. With a rise of 3, an opening from
  // 0 to 7 in the stack lies from -3 to 4 in the part.
  const double rise = wall.baseOffset - stack.baseOffset;
  for (const Insert* i : document.users<&Insert::hostId>(stack.id()))
    for (HostOpening& opening : i->getOpenings()) {
      for (Vec2& p : opening.boundary) p.v -= rise;
      const auto reaches = [&](double way) {  // over the foot or under the top
        return std::any_of(opening.boundary.begin(), opening.boundary.end(),
                           [&](Vec2 p) { return way > 0 ? p.v > geo::kNear : p.v < shape.height - geo::kNear; });
      };
      // It needs a point above the foot and one below the top, which also holds for an opening
      // that goes past both. One that only touches the foot or the top is left out.
      if (reaches(1) && reaches(-1)) shape.openings.push_back(std::move(opening));
    }
  // An upright rectangle already ends at the height of the part. An outline is that of the whole
  // stack and has to be cut down to the part.
  if (shape.profile.empty()) return;
  constexpr double kBeyond = 100;  // all that joints may add to the wall
  const auto cutOff = [&](double from, double to, int form) {
    const double start = -kBeyond, end = shape.length() + kBeyond;
    if (to - from > geo::kNear)
      shape.openings.push_back({stack.id(), {{start, from}, {end, from}, {end, to}, {start, to}}, form});
  };
  // Each cut goes 1 beyond the stack. In a stack 10 high, a part 4 high with a rise of 3 is cut
  // from -4 to 0 and, as 7 of the stack lie above its foot, from 4 to 8.
  if (rise > geo::kNear) cutOff(-rise - 1, 0, 0);
  if (const double above = stack.height - rise; above > shape.height + geo::kNear) cutOff(shape.height, above + 1, 1);
}

// It stands in the wall, not beside or on it, and leaves something of that.
static std::optional<HostOpening> openingFor(const WallPlace& glass, const VWall& wall, const WallPlace& host) {
  const double height = glass.top - glass.base, length = glass.line.length();
  std::vector<Vec2> outline{{0, 0}, {length, 0}, {length, height}, {0, height}};
  if (!wall.profile.empty()) {
    outline.clear();
    // Neighbouring curves share an end, so a point that repeats the one before is skipped, and
    // after the loop the last one if it closes the ring.
    for (const CurvePtr& c : wall.profile)
      for (const geo::Vec p : c->tessellate())
        if (outline.empty() || geo::length(outline.back() - Vec2{p.x, p.y}) > geo::kNear) outline.push_back({p.x, p.y});
    if (geo::length(outline.back() - outline.front()) <= geo::kNear) outline.pop_back();
  }
  HostOpening opening{glass.id, {}};
  geo::Interval along;
  for (const Vec2 p : outline) {
    const Vec2 at = host.line.unrolled(glass.line.plan(p.u, 0));
    const bool isInside = at.u < host.left - geo::kShortCurve && at.u > host.right() + geo::kShortCurve &&
                          at.v > -geo::kNear && at.v < host.line.length() + geo::kNear;
    // A single point outside the thickness or past the ends rules the opening out; it is not
    // trimmed to fit.
    if (!isInside) return {};
    along.add(at.v);
    // From heights above the foot of the glass to heights above that of the host: with feet at 3
    // and 1, a point at 0 comes to 2.
    opening.boundary.push_back({at.v, p.v + glass.base - host.base});
  }
  const bool takesAll = along.size() > host.line.length() - geo::kShortCurve &&
                        glass.base < host.base + geo::kShortCurve && glass.top > host.top - geo::kShortCurve;
  if (takesAll) return {};
  if (host.line.bend.radius) {  // it goes straight across, seen from its middle
    const double middle = along.middle();
    // The length over the radius is the angle. Near half a turn the straight line across no longer
    // tells the points apart, so with a radius of 10 an opening longer than about 28.3 is refused.
    if (along.size() / std::abs(host.line.bend.radius) > 0.9 * geo::kPi) return {};
    // Projects each point onto the direction at the middle. With a radius of 10, an opening from 0
    // to 10 along the arc spans 0.5 radians each way and becomes 5 - 4.79 to 5 + 4.79.
    for (Vec2& p : opening.boundary)
      p.u = middle + dot(host.line.plan(p.u, 0) - host.line.plan(middle, 0), host.line.way(middle));
  }
  geo::Ring ring;
  for (const Vec2 p : opening.boundary) ring.push_back({p});
  // Glass that runs against its host gives a clockwise ring; turned round, all these openings run
  // the same way.
  if (geo::area(ring) < 0) std::reverse(opening.boundary.begin(), opening.boundary.end());
  return opening;
}

std::vector<HostOpening> WallJoints::getGlass(const VWall& wall) const {
  std::vector<HostOpening> all;
  // Asking through plan() has the notes read, so that glass_ is up to date as well when it is
  // searched next.
  const WallPlace* host = plan().find(wall.id());
  if (!host) return all;
  glass_.eachNear(host->space(), [&](const WallPlace& glass) {
    if (!glass.cuts || !plan_.standTogether(glass, *host)) return;
    if (auto opening = openingFor(glass, document_.at<VWall>(glass.id), *host)) all.push_back(std::move(*opening));
  });
  // Makes the order of the openings independent of that in which the search finds them.
  std::sort(all.begin(), all.end(), [](const HostOpening& a, const HostOpening& b) { return a.id < b.id; });
  return all;
}

// The reverse of getGlass, with the same test for an opening, so that both agree on which wall
// hosts the glass. A stacked wall is named for each of its parts that is opened.
std::vector<ElementId> WallJoints::getHostsOfGlass(const VWall& wall) const {
  std::vector<ElementId> hosts;
  const WallPlace* glass = planOf(wall).find(wall.id());
  if (!glass || !glass->cuts) return hosts;
  plan_.eachNear(glass->space(), [&](const WallPlace& host) {
    if (plan_.standTogether(*glass, host) && openingFor(*glass, wall, host)) hosts.push_back(host.whole);
  });
  return hosts;
}

// --- what is there at one time

void WallJoints::eachCutting(const VWall& wall, FunctionRef<void(const Element&)> f) const {
  for (const Insert* i : document_.users<&Insert::hostId>(wall.id())) f(*i);
  if (!(wall.getWholeId() == wall.id()))
    for (const Insert* i : document_.users<&Insert::hostId>(wall.getWholeId())) f(*i);
  for (const HostOpening& glass : getGlass(wall)) f(*document_.find(glass.id));
}

std::vector<Stay> WallJoints::absentBeside(const Stay& own, const Standpoint& when) const {
  plan();  // it may have to read notes
  // Follows the order of stays_, to which new ones are only appended. Standpoints from which the
  // same ones are absent thus give equal lists and can share a solid.
  std::vector<Stay> absent;
  for (const Stay& stay : stays_)
    if (!isThereBeside(document_, stay, own, when)) absent.push_back(stay);
  return absent;
}
WallJoints::Absent WallJoints::absentFor(const VWall& wall, const Standpoint& when) const {
  const Stay own = Stay::of(wall);
  Absent absent{{}, absentBeside(own, when)};
  eachCutting(wall, [&](const Element& e) {
    if (!isThereBeside(document_, Stay::of(e), own, when)) absent.holes.push_back(e.id());
  });
  // Sorted for the comparison of keys and for the binary search in makeShape.
  std::sort(absent.holes.begin(), absent.holes.end());
  return absent;
}
static bool areThere(const std::vector<Stay>& absent, const Stay& a, const Stay& b) {
  return std::ranges::none_of(absent, [&](const Stay& stay) { return stay == a || stay == b; });
}
static WallPlan without(const std::vector<Stay>& absent, const WallPlan& plan) {  // these have to outlive it
  return plan.when([&absent](const Stay& a, const Stay& b) { return areThere(absent, a, b); });
}

std::optional<WallShape> WallJoints::makeShape(const VWall& wall, const Absent& absent, bool& isSteady) const {
  if (!plan().find(wall.id())) return {};
  WallShape shape = wall.getShape();
  // Stays true if nothing depends on the time: no pair with different stays had to be judged, and
  // what cuts the wall stays just as long as the wall. Such a solid serves for any standpoint.
  isSteady = true;
  const auto meet = [&](const Stay& a, const Stay& b) {  // asked of those alone that do not stand for the same time
    isSteady = false;
    return areThere(absent.stays, a, b);
  };
  plan_.when(meet).fit(shape);
  for (const WallCourse& course : shape.courses)
    for (const WallCourse::Filled& filled : course.filled) {
      // Noted under the wall that does the filling, for put to read: when that one changes, this
      // wall has to be shaped again even if the plan shows no change of place.
      std::vector<ElementId>& known = beside_[filled.by.get_IntegerValue()];
      if (std::ranges::find(known, wall.id()) == known.end()) known.push_back(wall.id());
    }
  closeOpenings(document_, plan_, shape);
  eachCutting(wall, [&, own = Stay::of(wall)](const Element& e) { isSteady &= Stay::of(e) == own; });
  for (const Insert* i : document_.users<&Insert::hostId>(wall.id()))
    for (HostOpening& opening : i->getOpenings()) shape.openings.push_back(std::move(opening));
  if (!(wall.getWholeId() == wall.id())) addOpeningsOfStack(wall, shape);
  for (HostOpening& opening : getGlass(wall)) shape.openings.push_back(std::move(opening));
  // Absent inserts are taken out at the end and by id, so one pass covers openings of the wall, of
  // its stack and of glass.
  if (!absent.holes.empty())
    std::erase_if(shape.openings, [&](const HostOpening& o) {
      return std::binary_search(absent.holes.begin(), absent.holes.end(), o.id);
    });
  return shape;
}
std::optional<WallShape> WallJoints::getShape(const VWall& wall, const Standpoint& when) const {
  bool isSteady;
  return makeShape(wall, absentFor(wall, when), isSteady);
}

geo::Ring WallJoints::getCoveredAt(const VWall& wall, double height, double sag, const Standpoint& when) const {
  // This also has the notes read, so plan_ can be used directly afterwards. The list has to live
  // as long as the plan made from it, which refers to it.
  const std::vector<Stay> absent = absentBeside(Stay::of(wall), when);
  return without(absent, plan_).coveredAt(wall.id(), height, sag);
}

const WallJoints::Shaped& WallJoints::shapeOf(const VWall& wall, const Absent& absent) {
  // One shape is remembered, which helps when the layers of a wall are asked for one after
  // another. The reference returned holds only until the next call, which may overwrite it.
  if (latest_.wall == wall.id() && (latest_.isSteady || latest_.absent == absent)) return latest_;
  // Set beforehand, as makeShape leaves it alone when the wall is not on the plan.
  bool isSteady = false;
  std::optional<WallShape> shape = makeShape(wall, absent, isSteady);
  latest_ = {wall.id(), isSteady ? Absent() : absent,
             shape ? std::make_shared<const WallShape>(std::move(*shape)) : nullptr, isSteady};
  return latest_;
}

geo::SolidPtr WallJoints::makeSolid(const VWall& wall, int layer, const WallShape& joined) {
  const auto solidOf = [&](const WallShape& shape) -> geo::SolidPtr {
    const WallType& type = document_.at<WallType>(wall.typeId);
    const auto extended = [&](const geo::SolidPtr& solid, int number) {
      const bool any = wall.footExtension != 0 || wall.topExtension != 0;
      return any ? withExtensions(solid, shape, type.getCompoundStructure(), number, wall.footExtension,
                                  wall.topExtension)
                 : solid;
    };
    if (type.section.regions.isEmpty()) return round_.get(wall, shape, layer);
    // Layer 0 is the whole wall, for which withExtensions gets -1 in place of a number.
    if (!layer) return extended(round_.get(wall, shape, layer), -1);
    const auto known = std::find_if(type.layers.begin(), type.layers.end(),
                                    [&](const Layer& l) { return l.id == layer; });
    // From here on a layer goes by its position in the type, from 0, and no longer by its id.
    const int number = int(known - type.layers.begin());
    const geo::SolidPtr solid = changingLayerSolid(shape, type.getCompoundStructure(), number);
    return solid ? withoutGrooves(wall, shape, extended(solid, number)) : solid;
  };
  try {
    return solidOf(joined);
  } catch (const geo::GeometryError&) {}
  // The shape passed in is shared with latest_ and must not change, so the second attempt works on
  // a copy.
  WallShape alone = joined;
  alone.standAlone();
  try {
    return solidOf(alone);
  } catch (const geo::GeometryError&) { return nullptr; }  // one wall must not end a search through all
}

std::optional<geo::Outline> WallJoints::getOutline(const VWall& wall) const {
  // An empty outline says that the wall is not on the plan. None says that it has an outline of
  // its own, which the box from the plan would not show.
  if (!plan().find(wall.id())) return geo::Outline();
  if (!wall.profile.empty()) return {};
  const std::vector<Stay> absent = absentBeside(Stay::of(wall), {});
  return without(absent, plan_).boxOf(wall.id());
}

// --- who meets

static bool runsAlong(const WallPlace& a, const WallPlace& b) {  // as a shop front in its wall
  // Compares the directions at both starts. Walls that run opposite ways count as along each other
  // too, since only the size of the cross product matters.
  return std::abs(cross(a.line.way(0), b.line.way(0))) < kAskew;
}

Joint WallJoints::meetingAt(const VWall& wall, int end) const {
  Joint joint;
  // Several parts of a stacked wall may meet here, and all are named by the id of the whole; this
  // keeps such an id from being listed twice.
  const auto add = [](auto& list, const auto& item) {
    if (std::find(list.begin(), list.end(), item) == list.end()) list.push_back(item);
  };
  for (const VWall* part : wall.getParts()) {
    const WallPlan& plan = planOf(*part);
    const WallPlace* own = plan.find(part->id());
    if (!own || own->free[std::size_t(end)]) continue;
    const WallPlan::Meeting meeting = plan.meetingAt(part->id(), end);
    for (const WallEnd e : meeting.ends)
      if (const WallPlace& other = plan[e.wall]; &other != own && plan.meets(*own, other))
        add(joint.ends, CurveEnd{other.whole, e.end});
    for (const int w : meeting.passing) add(joint.passing, plan[w].whole);
    // Neither cuts the ends of the other ones, but they stay together.
    const WallPlan& others = &plan == &plan_ ? glass_ : plan_;
    const Vec2 at = own->line.end(end);
    // The search covers just the point of the end, over the full height of this part.
    others.eachNear(over({at, at}, own->heights()), [&](const WallPlace& other) {
      if (!other.reach().touches({at, at}) || !plan.meets(*own, other)) return;
      bool ends = false;
      for (const int its : {0, 1})
        if (!other.free[std::size_t(its)] && geo::length(other.line.end(its) - at) <= kMiss)
          add(joint.beside, CurveEnd{other.whole, its}), ends = true;
      // A wall with an end here is not named as passing as well, and one that runs along this wall
      // does not pass it.
      if (!ends && other.holds(at, kMiss) && !runsAlong(*own, other)) add(joint.passingBeside, other.whole);
    });
  }
  return joint;
}

std::vector<CurveEnd> WallJoints::endingIn(const VWall& wall) const {
  std::vector<CurveEnd> found;
  for (const VWall* part : wall.getParts()) {
    const WallPlan& own = planOf(*part);
    const WallPlace* place = own.find(part->id());
    if (!place) continue;
    const geo::Box2 reach = place->reach();
    const auto passesFor = [&](const WallPlan& plan, const WallPlace& other, int end) {
      // On another plan there is no common meeting to look up, so direction and meets() decide. On
      // the same plan the meeting at that end has to list this wall among those that pass.
      if (&plan != &own) return !runsAlong(other, *place) && own.meets(*place, other);
      const std::vector<int> passing = plan.meetingAt(other.id, end).passing;
      return std::ranges::any_of(passing, [&](int w) { return plan[w].id == place->id; });
    };
    eachPlan([&](const WallPlan& plan) {
      plan.eachNear(plan.concernedBy(*place), [&](const WallPlace& other) {
        for (const int end : {0, 1}) {
          if (other.id == place->id || other.free[std::size_t(end)]) continue;
          const Vec2 at = other.line.end(end);
          if (!reach.touches({at, at}) || !place->holds(at, kMiss)) continue;  // as most do not
          if (passesFor(plan, other, end)) found.push_back({other.whole, end});
        }
      });
    });
  }
  // The plans and the parts may yield the same end of a stacked wall more than once. Sorting
  // brings equal ones together for unique and gives a fixed order.
  std::sort(found.begin(), found.end(), [](const CurveEnd& a, const CurveEnd& b) {
    return std::pair(a.elementId, a.number) < std::pair(b.elementId, b.number);
  });
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

}  // namespace Vantrel::Engine
