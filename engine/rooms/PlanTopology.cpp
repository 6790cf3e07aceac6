/*
 * Finds the closed circuits that walls, columns and lines form at one height of a level, and the
 * rooms that lie in them. The bounds are arranged into circuits, whose outer rings are kept as
 * yards and whose inner rings are kept as islands, standing in a yard or nowhere. Rooms are tied
 * to yards by running numbers that are not used twice, while callers ask by circuit ids, which
 * name() gives. renew() first brings the bounds up to date, then the rings around them or all
 * rings, then ids, then rooms, and last the rooms whose points are covered. That order matters:
 * placing a room looks up named yards and who has settled in them.
 */
#include "engine/rooms/PlanTopology.h"
#include "engine/geometry/segment.h"
#include "engine/links/TxlLink.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/CurveElem.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

using namespace geo;

constexpr double kMargin = 100;              // between what stands there and a frame around it
constexpr double kBeside = 4 * kShortCurve;  // what lies so near to a change may join it
constexpr double kNearWalls = 4;             // feet: so far a room may stand from a point that has been built on

// --- circuits

int CircuitIds::of(std::uint64_t key, const std::map<int, int>& taken) {
  // Ids count from 1 in the order in which keys are first seen. In an empty table key 50 gets id
  // 1; a second yard with key 50, while 1 is taken, goes on to key 51 and gets 2. Nothing is
  // forgotten, so key 50 gives 1 again once that is free.
  for (;; ++key) {  // the same sides may bound several, as the arms of a cross do
    const int id = known_.try_emplace(key, int(known_.size()) + 1).first->second;
    if (taken.find(id) == taken.end()) return id;
  }
}

PlanTopology::PlanTopology(ADocument& document, const PlanKey& k, CircuitIds& ids, PlanContents& contents)
    : key(k),
      document_(document),
      ids_(ids),
      finder_(document, k) {
  const std::vector<ElementId> all = contents.at(finder_.getHeight());
  for (const ElementId id : all) {
    setBound(id.get_IntegerValue(), finder_.of(id));
    if (!document.find<TxlLinkInstance>(id)) continue;
    for (RoomBound& bound : finder_.ofLink(id)) {
      linked_[id.get_IntegerValue()].push_back(bound.key);
      setBound(bound.key, std::move(bound));
    }
  }
  // Rooms look for yards, so the bounds must all be in and the rings arranged before the first
  // room is placed.
  renewAll();
  for (const ElementId id : all)
    if (document.find<RoomElem>(id)) place(id);
  // Rooms were placed one by one: a covered one may have chosen a yard in which a later one has
  // settled since, and may now choose again.
  settleLost();
}

// The pointers that at(), find() and circuits() hand out lead into this cache. They hold until the
// yard is opened up or name() resets it, which follows whenever an island comes or goes.
const Circuit& PlanTopology::wholeOf(int yard) const {
  const Yard& y = yards_.find(yard)->second;
  if (!y.whole) {
    y.whole = y.outline;
    for (const int island : y.islands) y.whole->add(islands_.find(island)->second.border);
  }
  return *y.whole;
}
std::map<int, const Circuit*> PlanTopology::circuits() const {
  std::map<int, const Circuit*> all;
  // Gaps have ids below zero and are left out here, though find() answers for them too.
  for (const auto& [id, yard] : numbers_)
    if (id > 0) all.emplace(id, &wholeOf(yard));
  return all;
}
const Circuit* PlanTopology::find(int id) const {
  const auto known = numbers_.find(id);
  return known == numbers_.end() ? nullptr : &wholeOf(known->second);
}
// What hangs on a wall has its place on the face of that: on its border, a circuit holds a point as well.
const Circuit* PlanTopology::at(Vec2 point) const {
  constexpr double kStep = 10 * kNear;
  int yard = yardAt(point);
  for (const Vec2 way : {Vec2{1, 1}, {-1, 1}, {-1, -1}, {1, -1}})
    if (yard == kNowhere) yard = yardAt(point + way * kStep);
  return yard == kNowhere ? nullptr : &wholeOf(yard);
}

// The ring of an island runs the other way round than an outer one, which is why its area is
// negative; it is reversed before it can be asked like a region.
static bool covers(const Border& island, Vec2 point) {
  return contains(Region{Ring(island.ring.rbegin(), island.ring.rend()), {}}, point);
}
int PlanTopology::yardAt(Vec2 point) const {
  int found = kNowhere;
  grid_.eachNear({point, point}, [&](int yard) {
    const Circuit& outline = yards_.find(yard)->second.outline;
    // Gaps are passed over by their ids, so yards must have been named before anybody asks for a
    // point.
    if (found != kNowhere || outline.id < 0 || !outline.contains(point)) return;
    bool isFree = true;
    // An outline also covers what stands inside it. A point in a house in a courtyard lies in the
    // outlines of both; the house, an island of the courtyard, rules that one out. Islands of
    // other yards say nothing about this one.
    islandsGrid_.eachNear({point, point}, [&](int i) {
      const Island& island = islands_.find(i)->second;
      isFree = isFree && !(island.yard == yard && covers(island.border, point));
    });
    if (isFree) found = yard;
  });
  return found;
}

bool PlanTopology::isBuiltOn(Vec2 point) const {
  bool found = false;
  boundsGrid_.eachNear(Box2{point, point}.grown(kBeside), [&](int key) {
    const RoomBound& bound = bounds_.find(key)->second;
    const std::size_t n = bound.ring.size();
    found = found || (!bound.isLine && contains(Region{bound.ring, {}}, point));
    // The points of a line do not close: with 2 of them, i starts at 1 and gives the single side
    // from 0 to 1. A closed ring of 4 starts at 0, with the side from 3 to 0.
    for (std::size_t i = bound.isLine ? 1 : 0; i < n && !found; ++i)  // on a face, rounding would decide
      found = geo::distanceToSegment(point, bound.ring[(i + n - 1) % n].at, bound.ring[i].at) < kBeside;
  });
  return found;
}
// Its side that lies nearest to a point, by element and face.
static std::pair<ElementId, int> sideAt(const Circuit& outline, Vec2 point) {
  const Ring& ring = outline.region.outer;
  double least = HUGE_VAL;
  std::pair<ElementId, int> nearest;
  for (const auto& [from, to, label] : labelledSidesOf(ring)) {
    const double away = geo::distanceToSegment(point, from, to);
    const RoomSide& side = outline.sides[std::size_t(label)];
    const std::pair here{side.element, side.face};
    // Distances within kNear of the least count as equal, and the lower element and face win, so
    // rounding does not choose. A tie does not raise the least, or a row of ties could lead away
    // from the nearest side.
    if (away < least - kNear || (away < least + kNear && here < nearest)) nearest = here, least = std::min(least, away);
  }
  return nearest;
}

static std::vector<std::pair<ElementId, int>> allSidesOf(const Circuit& outline) {
  std::vector<std::pair<ElementId, int>> all;
  for (const RoomSide& s : outline.sides) all.emplace_back(s.element, s.face);
  // Sorted, so that the same sides compare alike wherever the ring begins.
  std::ranges::sort(all);
  return all;
}

// Who builds in the middle of a room does not take it away: it stays in what lies nearest, or else beside it, where no
// other room is. Where that is on either side of a wall, the wall's face decides; a line looks alike from both, and
// what else lies around does. So it stays there when the building is turned.
int PlanTopology::yardBeside(Vec2 point) const {
  constexpr int kWays = 16;
  // Rooms that merely lie beside a yard do not occupy it; otherwise two covered rooms would keep
  // each other out.
  const auto isFree = [&](int yard) {
    const auto others = rooms_.find(yard);
    return others == rooms_.end() || !others->second.settled;
  };
  const auto rank = [&](int yard) {
    const Circuit& outline = yards_.find(yard)->second.outline;
    return std::pair(sideAt(outline, point), allSidesOf(outline));
  };
  int nearest = kNowhere;
  // Circles of 16 points grow by half from kBeside to just under 4 feet. The first that meets
  // yards fixes the nearest, but the search goes on until one is free: a free yard farther out
  // wins over an occupied one close by. If none is free, the nearest is given after all.
  for (double away = kBeside; away < kNearWalls; away *= 1.5) {
    std::vector<int> found;
    for (int way = 0; way < kWays; ++way) {
      const double angle = way * 2 * kPi / kWays;
      if (const int yard = yardAt(point + Vec2{std::cos(angle), std::sin(angle)} * away); yard != kNowhere)
        found.push_back(yard);
    }
    if (found.empty()) continue;
    if (nearest == kNowhere) nearest = *std::ranges::min_element(found, {}, rank);
    std::erase_if(found, [&](int yard) { return !isFree(yard); });
    if (!found.empty()) return *std::ranges::min_element(found, {}, rank);
  }
  return nearest;
}

int PlanTopology::enclose(const Border& outline) {
  Yard yard;
  yard.outline.add(outline);
  yard.key = keyOf(outline);
  yard.area = area(outline.ring);
  grid_.insert(++lastYard_, outline.box);
  yards_.emplace(lastYard_, std::move(yard));
  // It gets no id yet, since islands that settle in it still change its key.
  unnamed_.insert(lastYard_);
  return lastYard_;
}
// The islands outlive their yard: they stand nowhere until the caller settles them. Rooms stay
// recorded under the old number, so the caller must place them anew.
void PlanTopology::openUp(int yard, std::set<int>& islands) {
  const Yard gone = std::move(yards_.extract(yard).mapped());
  grid_.erase(yard, gone.outline.box);
  numbers_.erase(gone.outline.id);
  // name() looks up whatever is unnamed without asking whether it exists, so a yard that is gone
  // must not stay there.
  unnamed_.erase(yard);
  for (const int i : gone.islands) islands_.find(i)->second.yard = kNowhere;
  islands.insert(gone.islands.begin(), gone.islands.end());
}

int PlanTopology::addIsland(Border border) {
  islandsGrid_.insert(++lastIsland_, border.box);
  islands_.emplace(lastIsland_, Island{std::move(border)});
  return lastIsland_;
}
Border PlanTopology::removeIsland(int island) {
  settle(island, kNowhere);
  Border taken = std::move(islands_.extract(island).mapped().border);
  islandsGrid_.erase(island, taken.box);
  return taken;
}
void PlanTopology::settle(int island, int yard) {
  Island& i = islands_.find(island)->second;
  if (i.yard == yard) return;
  // Key and area are sums, so the order in which islands come does not matter. A ring of area -9
  // in a yard of 100 leaves 91; when it moves out, the area is 100 again and the key is the former
  // one, as unsigned numbers wrap around and back.
  const std::uint64_t key = keyOf(i.border);
  const double covered = -area(i.border.ring);
  if (const auto before = yards_.find(i.yard); before != yards_.end()) {
    before->second.islands.erase(island);
    before->second.key -= key, before->second.area += covered;
    unnamed_.insert(i.yard);
  }
  i.yard = yard;
  if (yard == kNowhere) return;
  Yard& now = yards_.find(yard)->second;
  now.islands.insert(island);
  now.key += key, now.area -= covered;
  unnamed_.insert(yard);
}

std::set<int> PlanTopology::name() {
  // The old ids go before any new one is given: a yard whose key is what it was would otherwise
  // find its own id taken and get another.
  for (const int yard : unnamed_) numbers_.erase(yards_.find(yard)->second.outline.id);
  for (const int yard : unnamed_) {
    Yard& y = yards_.find(yard)->second;
    // The area is what the islands leave, so a yard can become a gap without a change to its
    // outline. Gaps count down from -1 and use up no lasting id.
    y.outline.id = isGap(y.area, y.outline.region.outer) ? --lastGap_ : ids_.of(y.key, numbers_);
    y.whole.reset();
    numbers_.emplace(y.outline.id, yard);
  }
  return std::exchange(unnamed_, {});
}

static bool isOutside(const Circuit& c) { return c.sides[0].element == ElementId(); }  // a frame goes around it

// All circuits between these, and what lies outside.
static std::vector<Circuit> arrange(const std::vector<const RoomBound*>& bounds) {
  // Needs at least one bound. The frame stays clear of them all, so that what lies outside becomes
  // a circuit too, and its inner rings show what stands free there.
  Box2 frame = bounds[0]->box();
  for (const RoomBound* b : bounds) frame = boxAround(frame, b->box());
  frame = frame.grown(kMargin);
  try {
    return findCircuits(bounds, &frame);
  } catch (const GeometryError&) { return {}; }  // lines that cross millions of times enclose nothing
}

// Rooms keep their old yard numbers here, so the caller has to place them all afterwards.
// lastYard_ runs on, so that an old number cannot meet a new yard.
void PlanTopology::renewAll() {
  yards_.clear(), islands_.clear(), numbers_.clear(), unnamed_.clear();
  grid_ = islandsGrid_ = {};
  if (bounds_.empty()) return;
  std::vector<const RoomBound*> all;
  for (const auto& [id, bound] : bounds_) all.push_back(&bound);
  // The table has no order of its own. Sorting what goes in and what comes out keeps the hash
  // order from deciding which of several yards with equal keys is named first.
  std::sort(all.begin(), all.end(), [](const RoomBound* a, const RoomBound* b) { return a->key < b->key; });
  std::vector<Circuit> found = arrange(all);
  std::sort(found.begin(), found.end(), isReadBefore);
  for (const Circuit& c : found) {
    std::vector<Border> borders = c.borders();
    const int yard = isOutside(c) ? kNowhere : enclose(borders[0]);
    // Border 0 is the outer ring, the others are islands. Outside, border 0 is the frame, which is
    // dropped, and the islands stand nowhere.
    for (std::size_t i = 1; i < borders.size(); ++i) settle(addIsland(std::move(borders[i])), yard);
  }
  name();
}

void PlanTopology::setBound(int key, std::optional<RoomBound> bound) {
  // The grid needs the old box to take the old bound out, so this comes before the new one is put
  // in. With no new bound, the key just goes.
  if (const auto known = bounds_.find(key); known != bounds_.end()) {
    boundsGrid_.erase(key, known->second.box());
    bounds_.erase(known);
  }
  if (!bound) return;
  boundsGrid_.insert(key, bound->box());
  bounds_.emplace(key, std::move(*bound));
}

// --- what a change leaves as it is

// Where bounds have changed.
class ChangedPlaces {
  std::vector<Box2> boxes_;
  Box2 all_;
  PlanGrid grid_;
  static bool passes(Vec2 a, Vec2 b, const Box2& box) {
    // Boxes that overlap are not enough for a slanting side. From (0,0) to (10,10), a place from
    // (7,0) to (9,2) lies within the side's box, but its middle (8,1) gives 70 across, while its
    // half size (1,1) reaches only 20: the side passes it by.
    const Vec2 across = aside(b - a), middle = (box.min + box.max) * 0.5, half = box.max - middle;
    return std::abs(dot(middle - a, across)) <= half.u * std::abs(across.u) + half.v * std::abs(across.v);
  }
public:
  explicit ChangedPlaces(const std::vector<Box2>& boxes) : boxes_(boxes), all_(boxes[0]) {
    for (std::size_t i = 0; i < boxes_.size(); ++i) {
      all_ = boxAround(all_, boxes_[i]);
      grid_.insert(int(i), boxes_[i]);
    }
  }
  bool touch(const Ring& ring) const {
    for (const auto& [a, b] : sidesOf(ring)) {
      const Box2 box = boxAround({a, a}, {b, b});
      if (!box.touches(all_)) continue;
      bool found = false;
      grid_.eachNear(box, [&](int n) {
        const Box2& place = boxes_[std::size_t(n)];
        found = found || (box.touches(place) && passes(a, b, place));
      });
      if (found) return true;
    }
    return false;
  }
};

// Whether an island stands free in a circuit, or in something else that does.
static bool liesIn(const Border& island, const Circuit& c) {
  const Ring& ring = island.ring;
  Vec2 from, way;  // along its longest side
  for (const auto& [a, b] : sidesOf(ring))
    if (const Vec2 next = b - a; dot(next, next) > dot(way, way)) from = a, way = next;
  // The point tried lies half a kShortCurve off the middle of the longest side, far from corners.
  // The circuit must also be larger than the island, whose area counts as negative: 30 around -9
  // will do, 5 will not.
  const Vec2 beside = from + way * 0.5 + aside(way) * (kShortCurve / 2 / geo::length(way));
  return c.contains(beside) && area(c.region.outer) > -area(ring);
}

int PlanTopology::yardAround(const Border& island) const {
  int found = kNowhere;
  double least = 0;
  grid_.eachNear(island.box, [&](int yard) {
    const Circuit& outline = yards_.find(yard)->second.outline;
    // Outlines are compared without deducting islands. A house in a courtyard of 50, itself within
    // a yard of 1000, goes to the courtyard, the smallest around it.
    const double size = area(outline.region);
    if ((found == kNowhere || size < least) && liesIn(island, outline)) found = yard, least = size;
  });
  return found;
}

// A change concerns the rings that it touches, on either side of walls: what bounds them is arranged anew, and the
// rings that it touches then take their place. All others stay, but may stand in another yard.
void PlanTopology::arrangeAround(const std::set<int>& renewed, const std::vector<Box2>& touched) {
  const ChangedPlaces places(touched);
  std::set<int> arranged = renewed, yards, islands, free;  // free: in which yard do they stand now?
  std::set<ElementId> moving;
  // A ring can close again only if all its sides take part, also those far from the change.
  const auto takeApart = [&](const std::vector<RoomSide>& sides) {
    for (const RoomSide& s : sides) arranged.insert(s.bound);
  };
  for (const Box2& box : touched) {
    boundsGrid_.eachNear(box, [&](int key) { arranged.insert(key); });  // what others have covered may show now
    grid_.eachNear(box, [&](int yard) { yards.insert(yard); });
    islandsGrid_.eachNear(box, [&](int island) { islands.insert(island); });
  }
  // Islands go before yards: removeIsland() takes them out of their yard, so openUp() does not
  // hand over numbers that no longer exist.
  for (const int island : islands)
    if (places.touch(islands_.find(island)->second.border.ring)) takeApart(removeIsland(island).sides);
  for (const int yard : yards) {
    const Circuit& outline = yards_.find(yard)->second.outline;
    if (!places.touch(outline.region.outer)) continue;
    takeApart(outline.sides);
    if (const auto rooms = rooms_.find(yard); rooms != rooms_.end())
      moving.insert(rooms->second.all.begin(), rooms->second.all.end());
    openUp(yard, free);
  }

  // Keys of bounds that are gone are still among these and are skipped; if nothing remains, there
  // is nothing to put a frame around.
  std::vector<const RoomBound*> bounds;
  for (const int key : arranged)
    if (const auto bound = bounds_.find(key); bound != bounds_.end()) bounds.push_back(&bound->second);
  std::vector<int> made;
  for (const Circuit& c : bounds.empty() ? std::vector<Circuit>() : arrange(bounds)) {
    std::vector<Border> borders = c.borders();
    // With only some of the bounds taking part, rings also appear that the change does not touch.
    // They may stand already, or lack a bound that was left out, so they are not taken.
    if (!isOutside(c) && places.touch(c.region.outer)) made.push_back(enclose(borders[0]));
    for (std::size_t i = 1; i < borders.size(); ++i)
      if (places.touch(borders[i].ring)) free.insert(addIsland(std::move(borders[i])));
  }
  for (const int yard : made)  // it may enclose what stood elsewhere
    islandsGrid_.eachNear(yards_.find(yard)->second.outline.box, [&](int island) {
      if (liesIn(islands_.find(island)->second.border, yards_.find(yard)->second.outline)) free.insert(island);
    });
  // The smallest yard around it is sought among old and new ones alike, so this waits until the
  // last new one is enclosed.
  for (const int island : free) settle(island, yardAround(islands_.find(island)->second.border));

  // A yard also counts as renamed if it merely gained or lost an island, so its rooms are placed
  // again and noted as reshaped.
  for (const int yard : name()) {
    if (const auto rooms = rooms_.find(yard); rooms != rooms_.end())
      moving.insert(rooms->second.all.begin(), rooms->second.all.end());
    lost_.eachNear(yards_.find(yard)->second.outline.box.grown(kNearWalls),
                   [&](int room) { moving.insert(ElementId(room)); });
  }
  for (const ElementId room : moving) place(room);
}

void PlanTopology::renewBounds(const std::vector<PlanChange>& changes) {
  std::set<int> renewed;
  std::vector<Box2> touched;
  const auto replace = [&](int key, std::optional<RoomBound> now) {
    const auto known = bounds_.find(key);
    // What is the same as before, or absent before and after, touches nothing. Otherwise both
    // boxes count: rings must open where the bound stood and close where it stands now.
    if (known == bounds_.end() ? !now : now && now->isSameAs(known->second)) return;
    renewed.insert(key);
    if (known != bounds_.end()) touched.push_back(known->second.box().grown(kBeside));
    if (now) touched.push_back(now->box().grown(kBeside));
    setBound(key, std::move(now));
  };
  const auto ask = [&](ElementId id) {
    const int number = id.get_IntegerValue();
    // A link that has gone is no longer found in the document; that it was one shows only in
    // linked_.
    if (!linked_.contains(number) && !document_.find<TxlLinkInstance>(id)) {
      replace(number, finder_.of(id));
      return;
    }
    // The old bounds of a link go first, so whatever it brings now counts as changed, even if it
    // is the same.
    for (const int key : std::exchange(linked_[number], {})) replace(key, {});
    for (RoomBound& bound : finder_.ofLink(id)) {
      linked_[number].push_back(bound.key);
      replace(bound.key, std::move(bound));
    }
  };
  const WallPlan& plan = document_.overview<WallJoints>().plan();
  const Heights cut{finder_.getHeight() - kNear, finder_.getHeight() + kNear};  // what stands elsewhere bounds nothing
  const auto addNear = [&](const Box2& box, std::set<ElementId>& to) {
    plan.eachNear(over(box, cut), [&](const WallPlace& wall) {
      if (wall.reach().touches(box)) to.insert(wall.id);
    });
  };
  std::set<ElementId> asked, next;  // walls end where their neighbours leave them room
  const auto addAround = [&](const Box2& box) {
    // Keys below zero come from links and are no elements that could be asked by id.
    boundsGrid_.eachNear(box, [&](int key) {  // so do lines
      if (const RoomBound& bound = bounds_.find(key)->second; bound.isLine && key > 0) asked.insert(ElementId(key));
    });
    std::set<ElementId> near;
    addNear(box, near);
    // This reaches one step beyond the box: if wall A changes and B stands beside it, the walls at
    // both ends of B are asked too, as B may now end elsewhere.
    for (const ElementId id : near)  // even one that bounds nothing may now meet others there
      for (const int end : {0, 1}) {
        const Vec2 at = plan.find(id)->line.end(end);
        addNear({at, at}, asked);
      }
    asked.merge(near);
  };
  for (const auto& [id, before, heights] : changes) {
    asked.insert(id);
    // Areas are bounded by the lines of a scheme, so neighbouring walls are not gathered for them.
    if (key.kind == RoomKind::Area) continue;
    if (before) addAround(*before);
    if (const WallPlace* now = plan.find(id)) addAround(now->reach());
  }
  // Walls beside one whose bound has really changed are asked in a second round. It ends there:
  // what changes in that round asks no others.
  for (const ElementId id : asked) {
    ask(id);
    if (const WallPlace* wall = plan.find(id); wall && renewed.contains(id.get_IntegerValue()))
      addNear(wall->reach(), next);
  }
  for (const ElementId id : next)
    if (!asked.contains(id)) ask(id);
  if (renewed.empty()) return;

  // From a quarter on, all is arranged anew: 10 changed bounds of 50 are worked out around their
  // places, since 40 is below 50, but 13 are not, since 52 is not.
  if (renewed.size() * 4 < bounds_.size()) {
    arrangeAround(renewed, touched);
    return;
  }
  renewAll();
  for (const ElementId room : rooms()) place(room);
}

void PlanTopology::renew(std::span<const PlanChange> changes) {
  std::vector<PlanChange> bounding;
  std::set<ElementId> rooms;
  for (const PlanChange& c : changes) {
    if (!c.heights.reach(finder_.getHeight())) continue;
    // A room that has been deleted is not found in the document any more, but still has its place
    // here; place() then only takes it out.
    const bool isRoom = cast<RoomElem>(document_.find(c.id)) || places_.contains(c.id.get_IntegerValue());
    if (isRoom) rooms.insert(c.id);
    else bounding.push_back(c);
  }
  if (!bounding.empty()) renewBounds(bounding);
  for (const ElementId id : rooms) place(id);
  settleLost();
}

// --- rooms

void PlanTopology::displace(ElementId room) {
  const auto known = places_.find(room.get_IntegerValue());
  if (known == places_.end()) return;
  // A copy, as the entry is erased at the end. A room that leaves a yard opens it to covered ones
  // nearby. If the yard itself is gone, the room's point stands in for its box, under minus the
  // room's id, which no yard has.
  const auto [yard, at, isLost] = known->second;
  if (isLost) lost_.erase(known->first, {at, at});
  else if (const auto now = yards_.find(yard); now != yards_.end()) taken_[yard] = now->second.outline.box;
  else taken_[-known->first] = {at, at};
  if (yard != kNowhere) noteReshaped(yard, room);
  if (const auto others = rooms_.find(yard); others != rooms_.end()) {
    others->second.all.erase(room);
    others->second.settled -= !isLost;
    if (others->second.all.empty()) rooms_.erase(others);
  }
  places_.erase(known);
}
void PlanTopology::place(ElementId id) {
  // The room must leave first, or yardBeside() would find its former yard occupied by the room
  // itself.
  displace(id);
  const auto* room = document_.find<RoomElem>(id);
  if (!room || !room->isPlaced || !(room->getPlanKey() == key)) return;
  const Vec2 point = flat(toVec(room->point));
  const bool isCovered = isBuiltOn(point);
  // A covered room gets a yard nearby but remains lost there, and does not occupy it. One that
  // stands in the open outside gets none, and nobody searches around it.
  const int yard = isCovered ? yardBeside(point) : yardAt(point);
  const bool isLost = isCovered || yard == kNowhere;
  places_[id.get_IntegerValue()] = {yard, point, isLost};
  if (isLost) lost_.insert(id.get_IntegerValue(), {point, point});
  else taken_[yard] = yards_.find(yard)->second.outline.box;
  Inhabitants& there = rooms_[yard];
  there.all.insert(id);
  there.settled += !isLost;
  if (yard != kNowhere) noteReshaped(yard, id);
}
void PlanTopology::noteReshaped(int yard, ElementId room) {
  for (News& news : news_) news.rooms.insert(room), news.yards.insert(yard);
}
std::set<ElementId> PlanTopology::takeReshaped(Asking who) {
  News news = std::exchange(news_[int(who)], {.isFirst = false});
  // The yards are looked up only now, so rooms that came later are named too. A yard that is gone
  // gives nothing, but whoever left it was noted by displace().
  for (const int yard : news.yards)
    if (const auto there = rooms_.find(yard); there != rooms_.end())
      news.rooms.insert(there->second.all.begin(), there->second.all.end());
  return std::move(news.rooms);
}
// They take what others leave, whoever was placed first.
void PlanTopology::settleLost() {
  std::set<ElementId> beside;
  for (const auto& [yard, box] : std::exchange(taken_, {}))
    lost_.eachNear(box.grown(kNearWalls), [&](int room) { beside.insert(ElementId(room)); });
  // One pass is enough: lost rooms occupy nothing, so moving one does not change what another may
  // choose. A room without any yard nearby is not helped by others leaving, and waits until rings
  // change.
  for (const ElementId room : beside) {
    const auto [yard, at, isLost] = places_.find(room.get_IntegerValue())->second;
    if (isLost && yard != kNowhere && yardBeside(at) != yard) place(room);
  }
}

std::vector<ElementId> PlanTopology::roomsIn(int circuit) const {
  const auto known = numbers_.find(circuit);
  const auto found = known == numbers_.end() ? rooms_.end() : rooms_.find(known->second);
  if (found == rooms_.end()) return {};
  return {found->second.all.begin(), found->second.all.end()};
}
// A copy, so that renewBounds() can place rooms while places_ changes under it.
std::vector<ElementId> PlanTopology::rooms() const {
  std::vector<ElementId> all;
  for (const auto& [room, place] : places_) all.push_back(ElementId(room));
  std::sort(all.begin(), all.end());
  return all;
}
// A covered room gets the circuit that it lies beside, not 0. The id is read from the yard, so it
// is right even after that was renamed.
int PlanTopology::circuitOf(ElementId room) const {
  const auto found = places_.find(room.get_IntegerValue());
  const auto yard = found == places_.end() ? yards_.end() : yards_.find(found->second.yard);
  return yard == yards_.end() ? kNowhere : yard->second.outline.id;
}

}  // namespace Vantrel::Engine
