/*
 * Keeps joined runs and fittings together after one of them has been moved, turned, resized or
 * given another type. Each reported change is compared with the place remembered for that element
 * and sorted into sets of what has moved, risen with its level, or changed its shape. hold()
 * empties these sets and works in a fixed order: levels, moves, idle and new transitions,
 * fittings, and last the ends of runs. While isMoving_ is set, remembered places are still brought
 * up to date, but nothing counts as a move of people. Ends that meet another shape wait in unlike_
 * until transactionEnds().
 */
#include "engine/networks/Followers.h"
#include "engine/connectors/joints.h"
#include "engine/datums/Level.h"
#include "engine/networks/sharedMoves.h"
#include "engine/networks/transitions.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

using geo::Vec;

static constexpr double kStill = 1e-6;  // moved by less, nothing has moved

// --- what people have moved

static bool isJoinedAnywhere(const Element& e) {
  const Run* run = cast<Run>(&e);
  const auto* instance = run ? nullptr : cast<FamilyInstance>(&e);
  if (!run && !instance) return false;
  const Arr<OwnConnector>& own = run ? run->ownConnectors : instance->ownConnectors;
  return std::any_of(own.begin(), own.end(), [](const OwnConnector& c) { return !c.joined.empty(); });
}

// Only for runs and family instances, as the last cast relies on that; callers ask
// isJoinedAnywhere() first. A run's type goes into runTypeId and leaves typeId empty, so a run of
// another type has not moved, while an instance of another type has.
Followers::Place Followers::placeOf(const Element& e) {
  const double ground = elevationOf(e.document().find<Level>(e.levelId));
  if (const Run* run = cast<Run>(&e)) {
    Place at{run->getEnd(0), run->getEnd(1), geo::toVec(run->up), {}, run->width, run->height, e.typeId, {}, ground};
    if (run->getDomain() != Domain::DomainHvac) return at;  // all others meet only what has their own shape
    // An end notes its neighbour only if that is no fitting and has another shape. An empty id
    // therefore means that no transition is wanted there.
    for (const int end : {0, 1})
      if (const auto other = joinedTo(e, end);
          other && !isFitting(*other->owner) && shapeOf(*other) != shapeOf({&e, end}))
        at.ends[std::size_t(end)] = other->owner->id();
    return at;
  }
  // The second point lies one unit along the instance's x axis, so turning it about its z axis
  // changes to - from even where the origin stays.
  const geo::Trf at = static_cast<const FamilyInstance&>(e).getTrf();
  return {at.origin, at.origin + at.x, at.z, e.typeId, 0, 0, {}, {}, ground};
}
// Size, run type, unlike ends and ground are left out: changed() compares or takes over these by
// itself.
bool Followers::Place::isNear(const Place& o) const {
  return near(from, o.from, kStill) && near(to, o.to, kStill) && near(up, o.up, kStill) && typeId == o.typeId;
}
// Tells a lift by the level from a move by hand. If the level goes from 10 to 12 and a run from 18
// to 20, the result is 2. If the run has also gone 1 sideways, the lifted place does not match,
// the result is 0, and all of it counts as a move.
double Followers::Place::riseFrom(const Place& before) const {
  Place risen = before;
  const double rise = ground - before.ground;
  risen.from.z += rise, risen.to.z += rise;
  return isNear(risen) ? rise : 0;
}

Followers::Followers(ADocument& document) : Holder(Turn::Followers), document_(document) {
  for (const ARuntimeClass* kind : {&classOf<Run>(), &classOf<FamilyInstance>()})
    document.elements().each(*kind, [&](const Element& e) {
      if (isJoinedAnywhere(e)) places_[e.id().get_IntegerValue()] = placeOf(e);
    });
  const auto joints = [](const ARuntimeClass& c) {
    return c.isKindOf(classOf<Run>()) ? c.bitOf(static_cast<Arr<OwnConnector> Run::*>(&Run::ownConnectors)) : 0;
  };
  // Without a remembered place such an element is new to changed(), which takes it for drawn and
  // not for moved.
  document.eachChanged(joints, [&](const Element& e, bool) {  // the first that were ever joined are new
    places_.erase(e.id().get_IntegerValue());
  });
}

void Followers::changed(const Element& e) {
  if (!isJoinedAnywhere(e)) {
    if (!places_.empty()) places_.erase(e.id().get_IntegerValue());
    return;
  }
  open_.insert(e.id());
  const Place now = placeOf(e);
  // For a new element the remembered place equals the present one, so none of the comparisons
  // below finds a difference.
  const auto [known, isNew] = places_.try_emplace(e.id().get_IntegerValue(), now);
  const auto isAsLarge = [&](const Place& o) { return o.width == now.width && o.height == now.height; };
  if (!isMoving_ && !isAsLarge(known->second)) resized_.insert(e.id());
  const bool isRetyped = !(known->second.runTypeId == now.runTypeId);
  if (!isMoving_ && (isNew || known->second.ends != now.ends)) drawn_.insert(e.id());
  if (!isMoving_ && isRetyped) {
    reshaped_.insert(e.id());
    retyped_.emplace_back(e.id(), known->second.runTypeId);
  }
  known->second.width = now.width, known->second.height = now.height;
  known->second.runTypeId = now.runTypeId, known->second.ends = now.ends;
  // The ground is taken over even when nothing has moved. Otherwise, had the level gone from 10 to
  // 12 without the element, a later lift of both by 1 would look like a rise of 3 that does not
  // match, and so like a move by hand.
  if (isNew || known->second.isNear(now)) {
    known->second.ground = now.ground;
    return;
  }
  const Place before = std::exchange(known->second, now);
  if (isMoving_) return;
  findRoom(e.id(), before, now);
  const int number = e.id().get_IntegerValue();
  const bool isHeld = held_.find(e.id()) != held_.end();
  // Rises add up until the next hold(): 2 and then 1 make 3. Once the element has been moved by
  // hand, they are dropped and no longer counted.
  if (const double rise = now.riseFrom(before); rise != 0 && !isHeld) {
    risen_[number] += rise;
    return;
  }
  risen_.erase(number);
  // Only the first move since the last hold() is noted, with the place before it. Followers then
  // make up for the whole way, not just for its last part.
  if (isHeld) return;
  held_.insert(e.id());
  moved_.emplace_back(e.id(), before);
  const bool isOther = !(before.typeId == now.typeId);  // it may be wider or narrower where runs end at it
  // A plain shift leaves both directions as they were. A run that has become longer does not pass
  // here, since to - from holds its length too.
  if (near(before.up, now.up, kStill) && near(before.to - before.from, now.to - now.from, kStill) && !isOther) return;
  turned_.insert(e.id());
  // Neighbours of an instance of another type are treated as resized, so that their transitions
  // are made anew. Those of something that ends a network and was merely turned are only reshaped.
  if (isOther || endsNetworks(e))
    for (const OwnConnector& own : ConnectorOwner::find(e)->ownConnectors)
      for (const ConnectorId& to : own.joined) (isOther ? resized_ : reshaped_).insert(to.ownerId);
}
Followers::Rest::Rest(ADocument& document) : document_(document) { document_.overview<Followers>().isMoving_ = true; }
// The remembered places are kept, because changed() has updated them meanwhile. Only the lists of
// what should follow are thrown away. The flag is simply set to false, so a Rest must not end
// while other work still relies on it.
Followers::Rest::~Rest() {
  auto& all = document_.overview<Followers>();
  all.isMoving_ = false;
  all.moved_ = {}, all.risen_ = {}, all.held_ = {}, all.turned_ = {}, all.open_ = {}, all.resized_ = {};
  all.drawn_ = {}, all.reshaped_ = {}, all.retyped_ = {};
}
// The id may remain in the other sets; whoever goes through them looks it up again and skips what
// is not found.
void Followers::gone(const Element& e) { places_.erase(e.id().get_IntegerValue()); }

// The run itself, or those that a transition joins.
static std::vector<const Run*> runsAt(const ADocument& document, ElementId id) {
  // Gives nothing for other fittings or for equipment: these have no end of their own to lead
  // over.
  const Element* e = document.find(id);
  if (const Run* run = e ? cast<Run>(e) : nullptr) return {run};
  std::vector<const Run*> runs;
  if (!e || !isTransition(*e)) return runs;
  for (const Connector& c : ConnectorOwner::find(*e)->getConnectors())
    for (const ConnectorId& joined : getJoined(*e, c.number))
      if (const Run* run = document.find<Run>(joined.ownerId)) runs.push_back(run);
  return runs;
}

// A run comes more than once when both it and a transition beside it are in the set, so f has to
// bear being repeated.
void Followers::eachEndOf(const kvx::set<ElementId>& ids, FunctionRef<void(const Run& run, int end)> f) const {
  for (const ElementId id : ids)
    for (const Run* run : runsAt(document_, id))
      for (const int end : {0, 1}) f(*run, end);
}

std::vector<ElementId> Followers::hold(bool again) {
  if (isMoving_) return {};  // what was tried is being taken back
  // The count goes on through calls with again set. After six rounds of work the next such call
  // only clears the lists, which ends changes that keep bringing about new ones.
  if (!again) rounds_ = 0;
  // Emptied before any early return, so that moves noted during an undo are not carried out by a
  // later call.
  const auto moved = std::exchange(moved_, {});
  const auto risen = std::exchange(risen_, {});
  const auto resized = std::exchange(resized_, {}), drawn = std::exchange(drawn_, {});
  const auto reshaped = std::exchange(reshaped_, {});
  const auto retyped = std::exchange(retyped_, {});
  constexpr int kMostRounds = 6;
  if (!document_.isModifiable() || rounds_ == kMostRounds) {  // after an undo all fits as it did before
    held_ = {}, turned_ = {}, open_ = {};
    if (!document_.hasOpenScope()) unlike_ = {};
    return {};
  }
  if (open_.empty()) return {};
  ++rounds_;
  const Moving now(*this);
  kvx::set<ElementId> settled;
  // Groups on a common rise share the settled set, so that each is shifted once, whichever of its
  // members comes first.
  for (const auto& [number, rise] : risen) settle(ElementId(number), risen, settled);
  for (std::size_t i = moved.size(); i-- > 0;)  // the latest first
    if (const Element* e = document_.find(moved[i].first)) follow(*e, moved[i].second);
  // Taken only now, because apply() adds all that has just gone along, and this has to be fitted
  // as well.
  const kvx::set<ElementId> open = std::exchange(open_, {});
  kvx::set<ElementId> near;
  for (const ElementId id : open) {
    const Element* e = document_.find(id);
    if (!e) continue;
    near.insert(id);
    for (const Connector& c : ConnectorOwner::find(*e)->getConnectors())
      for (const ConnectorId& other : getJoined(*e, c.number)) near.insert(other.ownerId);
  }
  // Idle transitions go first, so that leadOver() finds the bare ends. Ends in unlike_ are left
  // for the end of the transaction.
  eachEndOf(resized, [&](const Run& run, int end) {
    removeIdle(run, end);
    if (!unlike_.contains({run.id(), end})) leadOver(run, end);
  });
  for (const auto& [id, typeId] : retyped)
    if (const auto* before = document_.find<AbsCurveType>(typeId))
      if (const Run* run = document_.find<Run>(id)) renewFittings(*run, *before);
  for (const ElementId id : near) fit(id);
  // Needs held_ as it was filled by people's moves, hence it is cleared only after this. A run
  // that gave way in the first pass already meets its neighbour, and the held one finds no gap
  // left to close.
  for (const bool ofHeld : {false, true})  // what people have moved gives way last
    for (const ElementId id : near)
      if (const Run* run = document_.find<Run>(id); run && (held_.find(id) != held_.end()) == ofHeld) closeEnds(*run);
  // Now that all fittings have the shapes of their runs.
  eachEndOf(reshaped, [](const Run& run, int end) { removeIdleAtNeck(run, end); });
  for (const auto* ids : {&drawn, &reshaped})
    eachEndOf(*ids, [&](const Run& run, int end) {
      if (isUnlike(run, end)) unlike_.emplace(run.id(), end);
    });
  for (const ElementId id : near) forgetMoves(id);
  held_ = {}, turned_ = {};
  return {};
}

void Followers::transactionEnds() {
  const Moving now(*this);
  // The set is taken out first, since forgetMoves() may add to it through findRoom() while this
  // loop is running.
  for (const auto& [id, end] : std::exchange(unlike_, {})) {
    const Run* run = document_.find<Run>(id);
    if (!run) continue;
    leadOver(*run, end);
    if (const auto other = joinedTo(*run, end)) forgetMoves(other->owner->id());
  }
}

// A longer run may have room for a transition that it had not, or that gave way.
void Followers::findRoom(ElementId id, const Place& before, const Place& now) {
  // Only growth counts: from 3 to 5 feet the end is tried again, from 5 to 3 it is not.
  if (distance(now.from, now.to) <= distance(before.from, before.to) + kStill) return;
  for (const int end : {0, 1})
    if (!(now.ends[std::size_t(end)] == ElementId())) unlike_.emplace(id, end);
}

// What has moved here is no move of people.
void Followers::forgetMoves(ElementId id) {
  // Puts the present place in for the remembered one and hands both to findRoom(), so that a run
  // that has grown while being fitted gets its chance too.
  const auto rests = [&](const Element& e) {
    if (!isJoinedAnywhere(e)) return;
    const Place now = placeOf(e);
    findRoom(e.id(), std::exchange(places_[e.id().get_IntegerValue()], now), now);
  };
  const Element* e = document_.find(id);
  if (!e) return;
  rests(*e);
  // Refitting can shift the runs around a fitting, so their places are renewed as well, and behind
  // a transition also those of what lies beyond it.
  if (!isFitting(*e)) return;
  for (const Connector& c : ConnectorOwner::find(*e)->getConnectors())
    for (const ConnectorId& joined : getJoined(*e, c.number)) {
      const Element& other = *document_.find(joined.ownerId);
      rests(other);
      if (!isTransition(other)) continue;
      for (const Connector& far : ConnectorOwner::find(other)->getConnectors())
        for (const ConnectorId& beyond : getJoined(other, far.number)) rests(*document_.find(beyond.ownerId));
    }
}

// --- who goes along

struct Followers::Plan {
  std::unordered_map<int, Vec> ways;  // of fittings, and of runs aside
  std::vector<int> order;             // in which they were found
  void add(ElementId id, const Vec& by) {
    // The first way found for an element stands; later ones are ignored, and ways too short to
    // matter are not entered.
    if (length(by) > kStill && ways.try_emplace(id.get_IntegerValue(), by).second)
      order.push_back(id.get_IntegerValue());
  }
  void forgetFrom(std::size_t mark) {
    for (std::size_t i = mark; i < order.size(); ++i) ways.erase(order[i]);
    order.resize(mark);
  }
};

static bool isStraightRun(const Element& e) { return cast<Run>(&e) && !cast<QynFlexCurve>(&e); }
// A run along x that should go by (3, 2, 0) keeps (0, 2, 0): it becomes 3 longer or shorter and
// only has to shift by 2. The element must be a run.
static Vec without(const Element& run, Vec way) {  // what is left of it when the run's length has taken up its part
  const Run& r = static_cast<const Run&>(run);
  const Vec along = unit(r.getEnd(1) - r.getEnd(0));
  return way - along * dot(way, along);
}

// Whether what people have moved themselves will be met there when the other one goes that way.
static bool awaits(const Element& moved, int number, const Element& other, int otherNumber, Vec way) {
  if (cast<QynFlexCurve>(&moved)) return true;
  // Subtracting the way leaves the gap after the other one has gone. What lies along a straight
  // run is no obstacle, as its length can close it.
  Vec gap = gapAt({&moved, number, {other.id(), otherNumber}}) - way;
  for (const Element* run : {&moved, &other})
    if (isStraightRun(*run)) gap = without(*run, gap);
  return length(gap) <= 1e-5;
}

// The move that takes a corner along, and all that this asks of others. False: one of them cannot.
bool Followers::push(Plan& plan, ElementId first, int entrance, const Vec& by) const {
  // Goes from joint to joint with a stack. When it fails, the plan still holds what was found so
  // far, so the caller has to clear it before trying again.
  struct Step {
    ElementId id;
    int entrance;
    Vec by;
  };
  std::vector<Step> ahead{{first, entrance, by}};
  while (!ahead.empty()) {
    const Step step = ahead.back();
    ahead.pop_back();
    const Element& e = *document_.find(step.id);
    if (cast<QynFlexCurve>(&e)) continue;  // it bends
    const Run* run = cast<Run>(&e);
    const Vec way = run && step.entrance < 2 ? without(e, step.by) : step.by;
    // This has to come before the refusal below. A branch that slides along a main run arrives
    // here with nothing left of its way and is accepted; only a push across the run is refused. It
    // is also where a chain ends: a push by (3, 2, 0) shifts a run along x by (0, 2, 0), and a
    // following run along y takes that up in its length.
    if (length(way) <= kStill) continue;
    if (run && step.entrance > 1) return false;  // a run does not follow what branches off
    if (e.pinned || held_.find(step.id) != held_.end() || !(run || isFitting(e))) return false;
    const auto [known, isNew] = plan.ways.try_emplace(step.id.get_IntegerValue(), way);
    if (!isNew) {
      // In a loop an element can be reached from two sides. It can only go one way, so both must
      // ask the same of it.
      if (!near(known->second, way, kStill)) return false;
      continue;
    }
    plan.order.push_back(step.id.get_IntegerValue());
    for (const Connector& c : ConnectorOwner::find(e)->getConnectors())
      if (c.number != step.entrance)
        for (const ConnectorId& next : getJoined(e, c.number)) {
          // What people have moved is not pushed, but it must be met by the one that comes, or the
          // whole plan fails.
          if (held_.find(next.ownerId) != held_.end()) {
            if (!awaits(*document_.find(next.ownerId), next.number, e, c.number, way)) return false;
            continue;
          }
          // Along the side of a run that goes on, a branch can slide.
          const Run* main = next.number > 1 ? document_.find<Run>(next.ownerId) : nullptr;
          ahead.push_back({next.ownerId, next.number, main ? without(*main, way) : way});
        }
  }
  return true;
}

void Followers::followAt(const Element& mover, const Place& before, const Connector& connector) {
  for (const ConnectorId& joined : getJoined(mover, connector.number)) {
    Vec by;
    const Run* run = cast<Run>(&mover);
    if (run && connector.number > 1) {  // what branches off goes where its place on the line goes
      const Element& other = *document_.find(joined.ownerId);
      const Vec there = ConnectorOwner::find(other)->placeOf(*Connector::find(other, joined.number)).origin;
      const Vec line = before.to - before.from;
      // The place of the branch along the old line, which it has not left yet. At 4 feet of 10 the
      // share is 0.4; if the start has gone by 1 and the end by 2 to the same side, the branch
      // goes by 0.6 * 1 + 0.4 * 2 = 1.4.
      const double share = dot(there - before.from, line) / dot(line, line);
      by = (run->getEnd(0) - before.from) * (1 - share) + (run->getEnd(1) - before.to) * share;
      const Vec along = unit(run->getEnd(1) - run->getEnd(0));
      // If the ends have gone differently, the run was stretched or turned, and the part along it
      // is dropped. Pulling one end out by 5 thus leaves the branch where it was instead of
      // dragging it along by 2.
      if (!near(run->getEnd(0) - before.from, run->getEnd(1) - before.to, kStill)) by = by - along * dot(by, along);
    } else by = gapAt({&mover, connector.number, joined});
    if (length(by) <= kStill) continue;
    Plan plan;
    bool isPossible = push(plan, joined.ownerId, joined.number, by);
    if (!isPossible && run && connector.number < 2) {  // then the run that was moved gives way along its line
      const Vec along = unit(run->getEnd(1) - run->getEnd(0));
      plan.forgetFrom(0);
      isPossible = push(plan, joined.ownerId, joined.number, by - along * dot(by, along));
    }
    // The last resort spreads the move over several pieces and is told which ones people hold in
    // place.
    if (!isPossible) {
      plan.forgetFrom(0);
      const auto stays = [&](ElementId id) { return held_.find(id) != held_.end(); };
      for (const PieceMove& m : shareMove({&mover, connector.number, joined}, by, stays)) plan.add(m.id, m.by);
    }
    apply(plan);
  }
}
void Followers::follow(const Element& mover, const Place& before) {
  if (isFitting(mover) && !(mover.typeId == before.typeId)) return;  // one of another make fits itself to its runs
  const std::span<const Connector> connectors = ConnectorOwner::find(mover)->getConnectors();
  for (std::size_t i = 0; i < connectors.size(); ++i) followAt(mover, before, connectors[i]);
}

void Followers::apply(const Plan& plan) {
  // Follows the order of finding, not that of the hash map, so that edits come in the same
  // sequence as the search.
  for (const int number : plan.order) {
    const Element& e = *document_.find(ElementId(number));
    document_.edit(e)->transform(geo::Trf::move(plan.ways.at(number)));
    if (cast<FamilyInstance>(&e)) e.regenerate(document_);
    places_[number] = placeOf(e);
    open_.insert(e.id());
  }
}

// --- what levels have taken along

// All that has to go up together: what is joined to it, up to the next risers. Where some of it counts from another
// level, all goes as far as the equipment in it, or else as the longest run.
void Followers::settle(ElementId first, const Rises& risen, kvx::set<ElementId>& settled) {
  // Risers and flexible runs bridge a difference in height by themselves, so they bound the group
  // and are not part of it.
  const auto takesUp = [](const Element& e) {
    return cast<QynFlexCurve>(&e) || (cast<Run>(&e) && static_cast<const Run&>(e).isUpright());
  };
  const auto riseOf = [&](const Element& e) {
    const auto known = risen.find(e.id().get_IntegerValue());
    return known == risen.end() ? 0 : known->second;
  };
  const Element* begin = document_.find(first);
  if (!begin || takesUp(*begin) || !settled.insert(first).second) return;
  std::vector<const Element*> together{begin};
  const Element* leader = nullptr;
  double longest = -1;
  // Goes by index because the list grows inside the loop.
  for (std::size_t i = 0; i < together.size(); ++i) {
    const Element& e = *together[i];
    const Run* run = cast<Run>(&e);
    // Equipment and pinned fittings outweigh any run, and a fitting that is free to move weighs
    // nothing. Starting at -1 still lets such a fitting lead when it is alone; among equals the
    // first one leads.
    const double weight = run ? run->line->length() : isFitting(e) && !e.pinned ? 0 : geo::kFarthest;
    if (weight > longest) leader = &e, longest = weight;
    for (const Connector& c : ConnectorOwner::find(e)->getConnectors())
      for (const ConnectorId& joined : getJoined(e, c.number))
        if (const Element& next = *document_.find(joined.ownerId); !takesUp(next) && settled.insert(next.id()).second)
          together.push_back(&next);
  }
  if (std::any_of(together.begin(), together.end(),
                  [&](const Element* e) { return held_.find(e->id()) != held_.end(); }))
    return;  // people have moved some of it: then the rest follows that
  // Each gets what it lacks compared with the leader: if that rose by 2, a run that did not rise
  // goes up by 2, and one that rose by 2 stays out of the plan. Equipment itself is not shifted.
  Plan plan;
  for (const Element* e : together)
    if (cast<Run>(e) || isFitting(*e)) plan.add(e->id(), {0, 0, riseOf(*leader) - riseOf(*e)});
  apply(plan);
}

// --- until all fits

static bool fitsAt(const Element& fitting, const Connector& c) {
  for (const ConnectorId& joined : getJoined(fitting, c.number)) {
    const ConnectorAt own{&fitting, c.number}, other{fitting.document().find(joined.ownerId), joined.number};
    const geo::Frame here = own.place(), there = other.place();
    const bool isSide = cast<Run>(other.owner) && other.number > 1;
    // On the side of a run only the place counts. Elsewhere the two must also face each other,
    // their z axes being opposite to within about 0.00004 radians.
    const bool fits = isSide || (fitEachOther(own, other) && dot(here.z(), there.z()) <= 1e-9 - 1);
    if (!near(here.origin, there.origin, kStill) || !fits) return false;
  }
  return true;
}

// A transition at a neck gives way where there is no room for it any more, and so does one at the far end of its run.
static void fitWithRoom(const FamilyInstance& fitting, FunctionRef<bool()> refit) {
  if (refit()) return;
  // Far swaps end 0 for 1 only in the question of what may give way; the list holds the near ends
  // in both cases.
  const auto endsOf = [&](bool isFar) {
    std::vector<ConnectorAt> ends;
    for (const FittingWay& w : waysOf(fitting))
      if (w.run() && !w.isSide() && mayGiveWay(*w.run(), isFar ? 1 - w.other.number : w.other.number))
        ends.push_back(w.other);
    return ends;
  };
  const auto giveWay = [&] {
    return isTransition(fitting) && std::ranges::any_of(endsOf(false), [](const ConnectorAt& c) {
             return endAtNeck(static_cast<const Run&>(*c.owner), c.number);
           });
  };
  ADocument& document = fitting.document();
  // Making room counts as a success only if the fitting then fits or gives way, which is why both
  // are tried as one.
  if (!asOne(document, giveWay)) asOne(document, [&] { return makeRoom(endsOf(true)) && (refit() || giveWay()); });
}
void Followers::fit(ElementId id) {
  const auto* fitting = document_.find<FamilyInstance>(id);
  if (!fitting || !isFitting(*fitting)) return;
  const std::span<const Connector> connectors = fitting->getConnectors();
  if (std::all_of(connectors.begin(), connectors.end(), [&](const Connector& c) { return fitsAt(*fitting, c); }))
    return;
  if (isTransition(*fitting))  // goes with the fitting beside it
    for (const Connector& c : connectors)
      for (const ConnectorId& joined : getJoined(*fitting, c.number))
        if (const auto* beside = document_.find<FamilyInstance>(joined.ownerId); beside && isFitting(*beside)) {
          fitWithRoom(*beside, [&] { return refit(*beside); });
          return;
        }
  // What people have moved stays there if it can; what they have only turned comes back.
  const bool isHeld = held_.find(id) != held_.end();
  // A fitting that was only shifted by hand is not asked to leave its place; if it does not fit
  // there, only making room or giving way remains.
  const bool mayGo = !isHeld || turned_.find(id) != turned_.end();
  fitWithRoom(*fitting, [&] {
    return refit(*fitting, isHeld ? Stays::There : Stays::Along) || (mayGo && refit(*fitting, Stays::No));
  });
}

// Where a run ends at equipment, or at another run, it reaches up to that.
void Followers::closeEnds(const Run& run) {
  for (const int end : {0, 1})
    for (const ConnectorId& joined : getJoined(run, end)) {
      const Element& other = *document_.find(joined.ownerId);
      if (isFitting(other)) continue;
      const Vec to = ConnectorOwner::find(other)->placeOf(*Connector::find(other, joined.number)).origin;
      const Vec along = unit(run.getEnd(1) - run.getEnd(0)), by = to - run.getEnd(end);
      // A straight run is only made longer or shorter, not turned: with its end at (10, 0, 0) on
      // the x axis it reaches (12, 0, 0), but (12, 1, 0) is left alone. A flexible one can go to
      // either.
      const bool isOnLine = cast<QynFlexCurve>(&run) || length(by - along * dot(by, along)) <= kStill;
      if (length(by) > kStill && isOnLine && run.canReach(end, to)) document_.edit(run)->setEnd(end, to);
    }
}

}  // namespace Vantrel::Engine
