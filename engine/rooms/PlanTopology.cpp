#include "engine/rooms/PlanTopology.h"
#include "engine/links/TxlLink.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/CurveElem.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

using namespace geo;

constexpr double kMargin = 100;              // between what stands there and a frame around it
constexpr double kBeside = 4 * kShortCurve;  // what lies so near to a change may join it

// --- circuits

int CircuitIds::of(const Circuit& circuit, const std::map<int, Circuit>& taken) {
  for (std::uint64_t key = circuit.key();; ++key) {  // the same sides may bound several, as the arms of a cross do
    const int id = known_.try_emplace(key, int(known_.size()) + 1).first->second;
    if (taken.find(id) == taken.end()) return id;
  }
}

PlanTopology::PlanTopology(ADocument& document, const PlanKey& k, CircuitIds& ids)
    : key(k),
      document_(document),
      ids_(ids),
      finder_(document, k) {
  const auto take = [&](const Element& e) { setBound(e.id().get_IntegerValue(), finder_.of(e.id())); };
  if (key.kind != RoomKind::Area) {
    document.elements().each(classOf<VWall>(), take);
    for (const BuiltInCategory columns : {BuiltInCategory::OST_Columns, BuiltInCategory::OST_StructuralColumns})
      for (const ElementId id : ElementTable::merge(document.elements().listsOf(columns)))
        if (const Element* e = document.find(id)) take(*e);
    document.elements().each(classOf<TxlLinkInstance>(), [&](const Element& e) {
      for (RoomBound& bound : finder_.ofLink(e.id())) {
        linked_[e.id().get_IntegerValue()].push_back(bound.key);
        setBound(bound.key, std::move(bound));
      }
    });
  }
  document.elements().each(classOf<CurveElem>(), take);
  renewAll();
  document.elements().each(classOf<RoomElem>(), [&](const Element& e) { place(e.id()); });
}

const Circuit* PlanTopology::find(int id) const {
  const std::map<int, Circuit>& all = id < 0 ? gaps_ : circuits_;
  const auto found = all.find(id);
  return found == all.end() ? nullptr : &found->second;
}
const Circuit* PlanTopology::at(Vec2 point) const {
  const Circuit* found = nullptr;
  grid_.eachNear({point, point}, [&](int id) {
    if (found || id < 0) return;
    const Circuit& c = circuits_.find(id)->second;
    if (c.contains(point)) found = &c;
  });
  return found;
}

void PlanTopology::add(Circuit circuit) {
  const bool isGap = circuit.isGap();
  circuit.id = isGap ? --lastGap_ : ids_.of(circuit, circuits_);
  grid_.insert(circuit.id, circuit.box);
  (isGap ? gaps_ : circuits_).emplace(circuit.id, std::move(circuit));
}
Circuit PlanTopology::remove(int id) {
  Circuit taken = std::move((id < 0 ? gaps_ : circuits_).extract(id).mapped());
  grid_.erase(id, taken.box);
  return taken;
}
void PlanTopology::addIsland(Border border) {
  islandsGrid_.insert(++lastIsland_, border.box);
  islands_.emplace(lastIsland_, std::move(border));
}
Border PlanTopology::removeIsland(int id) {
  Border taken = std::move(islands_.extract(id).mapped());
  islandsGrid_.erase(id, taken.box);
  return taken;
}

static bool isOutside(const Circuit& c) { return c.sides[0].element == ElementId(); }  // a frame goes around it

// All circuits between these, and what lies outside.
static std::vector<Circuit> arrange(const std::vector<const RoomBound*>& bounds) {
  Box2 frame = bounds[0]->box();
  for (const RoomBound* b : bounds) frame = boxAround(frame, b->box());
  frame = frame.grown(kMargin);
  return findCircuits(bounds, &frame);
}

void PlanTopology::renewAll() {
  for (const auto* all : {&circuits_, &gaps_})
    while (!all->empty()) remove(all->begin()->first);
  islands_.clear(), islandsGrid_ = {};
  if (bounds_.empty()) return;
  std::vector<const RoomBound*> all;
  for (const auto& [id, bound] : bounds_) all.push_back(&bound);
  std::sort(all.begin(), all.end(), [](const RoomBound* a, const RoomBound* b) { return a->key < b->key; });
  std::vector<Circuit> found = arrange(all);
  // Numbers rise from the top left to the bottom right, as people read a plan.
  std::sort(found.begin(), found.end(), [](const Circuit& a, const Circuit& b) {
    return std::pair(-std::round(a.box.max.v), a.box.min.u) < std::pair(-std::round(b.box.max.v), b.box.min.u);
  });
  for (Circuit& c : found) {
    if (!isOutside(c)) {
      add(std::move(c));
      continue;
    }
    std::vector<Border> borders = c.borders();
    for (std::size_t i = 1; i < borders.size(); ++i) addIsland(std::move(borders[i]));
  }
}

void PlanTopology::setBound(int key, std::optional<RoomBound> bound) {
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
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Vec2 a = ring[i].at, b = ring[(i + 1) % ring.size()].at;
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
  bool touch(const Circuit& c) const {
    return touch(c.region.outer) ||
           std::any_of(c.region.holes.begin(), c.region.holes.end(), [&](const Ring& hole) { return touch(hole); });
  }
};

// Whether an island stands free in a circuit, or in something else that does.
static bool liesIn(const Border& island, const Circuit& c) {
  const Ring& ring = island.ring;
  Vec2 from, way;  // along its longest side
  for (std::size_t i = 0; i < ring.size(); ++i)
    if (const Vec2 next = ring[(i + 1) % ring.size()].at - ring[i].at; dot(next, next) > dot(way, way))
      from = ring[i].at, way = next;
  const Vec2 beside = from + way * 0.5 + aside(way) * (kShortCurve / 2 / geo::length(way));
  return c.contains(beside) && area(c.region.outer) > -area(ring);
}

const Circuit* PlanTopology::around(const Border& island) const {
  const Circuit* found = nullptr;
  grid_.eachNear(island.box, [&](int id) {
    if (!found && liesIn(island, *find(id))) found = find(id);
  });
  return found;
}

// What a change has opened.
struct PlanTopology::Opened {
  ChangedPlaces places;
  std::set<int> arranged;       // the keys of what is arranged anew
  std::vector<Circuit> open{};  // what stands in these is to be found,
  std::vector<Border> free{};   // and in which of them these stand
  std::set<ElementId> rooms{};  // they lay in one of them, or may do so now

  void takeApart(const Border& border) {
    for (const RoomSide& s : border.sides) arranged.insert(s.bound);
  }
};

// A change concerns the rings that it touches, on either side of walls: what bounds them is arranged anew, and the
// rings that it touches then take their place. All others stay, but may stand in another circuit.
void PlanTopology::arrangeAround(const std::set<int>& renewed, const std::vector<Box2>& touched) {
  Opened opened{ChangedPlaces(touched), renewed};
  std::set<int> circuits, islands;
  for (const Box2& box : touched) {
    boundsGrid_.eachNear(box, [&](int key) { opened.arranged.insert(key); });  // what others have covered may show now
    grid_.eachNear(box, [&](int id) { circuits.insert(id); });
    islandsGrid_.eachNear(box, [&](int id) { islands.insert(id); });
  }
  for (const int id : circuits)
    if (opened.places.touch(*find(id))) open(id, opened);
  for (const int id : islands)
    if (opened.places.touch(islands_.find(id)->second.ring)) opened.takeApart(removeIsland(id));
  arrangeAnew(opened);
  close(opened);
}

void PlanTopology::open(int circuit, Opened& opened) {
  for (const ElementId room : roomsIn(circuit)) opened.rooms.insert(room);
  std::vector<Border> borders = remove(circuit).borders();
  for (Border& b : borders) {
    if (opened.places.touch(b.ring)) opened.takeApart(b);
    else if (&b == &borders[0]) opened.open.emplace_back().add(b);
    else opened.free.push_back(std::move(b));
  }
}

void PlanTopology::arrangeAnew(Opened& opened) {
  std::vector<const RoomBound*> bounds;
  for (const int key : opened.arranged)
    if (const auto bound = bounds_.find(key); bound != bounds_.end()) bounds.push_back(&bound->second);
  if (bounds.empty()) return;
  const std::size_t stayed = opened.open.size();
  std::vector<Border> islands;
  for (const Circuit& c : arrange(bounds)) {
    std::vector<Border> borders = c.borders();
    if (!isOutside(c) && opened.places.touch(c.region.outer)) opened.open.emplace_back().add(borders[0]);
    for (std::size_t i = 1; i < borders.size(); ++i)
      if (opened.places.touch(borders[i].ring)) islands.push_back(std::move(borders[i]));
  }
  for (std::size_t i = stayed; i < opened.open.size(); ++i) {  // they may enclose what stood outside
    const Circuit& c = opened.open[i];
    std::vector<int> within;
    islandsGrid_.eachNear(c.box, [&](int id) {
      if (liesIn(islands_.find(id)->second, c)) within.push_back(id);
    });
    for (const int id : within) opened.free.push_back(removeIsland(id));
  }
  for (Border& island : islands) {
    if (const Circuit* home = around(island)) open(home->id, opened);
    opened.free.push_back(std::move(island));
  }
}

// What is free goes into the smallest circuit around it.
void PlanTopology::close(Opened& opened) {
  PlanGrid grid;
  std::vector<double> areas;
  for (const Circuit& c : opened.open) grid.insert(int(areas.size()), c.box), areas.push_back(area(c.region.outer));
  std::vector<int> homes;
  for (const Border& island : opened.free) {
    int& home = homes.emplace_back(-1);
    grid.eachNear(island.box, [&](int i) {
      const bool isSmaller = home < 0 || areas[std::size_t(i)] < areas[std::size_t(home)];
      if (isSmaller && liesIn(island, opened.open[std::size_t(i)])) home = i;
    });
  }
  for (std::size_t i = 0; i < homes.size(); ++i) {
    if (homes[i] < 0) addIsland(std::move(opened.free[i]));
    else opened.open[std::size_t(homes[i])].add(opened.free[i]);
  }
  for (Circuit& c : opened.open) {
    lost_.eachNear(c.box, [&](int room) { opened.rooms.insert(ElementId(room)); });
    add(std::move(c));
  }
  for (const ElementId room : opened.rooms) place(room);
}

void PlanTopology::renewBounds(const std::vector<PlanChange>& changes) {
  std::set<int> renewed;
  std::vector<Box2> touched;
  const auto replace = [&](int key, std::optional<RoomBound> now) {
    const auto known = bounds_.find(key);
    if (known == bounds_.end() ? !now : now && now->isSameAs(known->second)) return;
    renewed.insert(key);
    if (known != bounds_.end()) touched.push_back(known->second.box().grown(kBeside));
    if (now) touched.push_back(now->box().grown(kBeside));
    setBound(key, std::move(now));
  };
  const auto ask = [&](ElementId id) {
    const int number = id.get_IntegerValue();
    if (!linked_.contains(number) && !document_.find<TxlLinkInstance>(id)) {
      replace(number, finder_.of(id));
      return;
    }
    for (const int key : std::exchange(linked_[number], {})) replace(key, {});
    for (RoomBound& bound : finder_.ofLink(id)) {
      linked_[number].push_back(bound.key);
      replace(bound.key, std::move(bound));
    }
  };
  const WallPlan& plan = document_.overview<WallJoints>().plan();
  const auto addNear = [&](const Box2& box, std::set<ElementId>& to) {
    plan.eachNear(box, [&](const WallPlace& wall) {
      if (wall.reach().touches(box)) to.insert(wall.id);
    });
  };
  std::set<ElementId> asked, next;  // walls end where their neighbours leave them room
  for (const auto& [id, before] : changes) {
    asked.insert(id);
    if (key.kind == RoomKind::Area) continue;
    if (before) addNear(*before, asked);
    if (const WallPlace* now = plan.find(id)) addNear(now->reach(), asked);
  }
  for (const ElementId id : asked) {
    ask(id);
    if (const WallPlace* wall = plan.find(id); wall && renewed.contains(id.get_IntegerValue()))
      addNear(wall->reach(), next);
  }
  for (const ElementId id : next)
    if (!asked.contains(id)) ask(id);
  if (renewed.empty()) return;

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
    const bool isRoom = cast<RoomElem>(document_.find(c.id)) || places_.contains(c.id.get_IntegerValue());
    if (isRoom) rooms.insert(c.id);
    else bounding.push_back(c);
  }
  if (!bounding.empty()) renewBounds(bounding);
  for (const ElementId id : rooms) place(id);
}

// --- rooms

void PlanTopology::displace(ElementId room) {
  const auto known = places_.find(room.get_IntegerValue());
  if (known == places_.end()) return;
  const auto [circuit, at] = known->second;
  if (circuit == kNowhere) lost_.erase(known->first, {at, at});
  if (const auto others = rooms_.find(circuit); others != rooms_.end()) {
    if (circuit != kNowhere) reshaped.insert(others->second.begin(), others->second.end());
    others->second.erase(room);
    if (others->second.empty()) rooms_.erase(others);
  }
  places_.erase(known);
}
void PlanTopology::place(ElementId id) {
  displace(id);
  const auto* room = document_.find<RoomElem>(id);
  if (!room || !room->isPlaced || !(room->getPlanKey() == key)) return;
  const Vec2 point = flat(toVec(room->point));
  const Circuit* circuit = at(point);
  const int number = circuit ? circuit->id : kNowhere;
  places_[id.get_IntegerValue()] = {number, point};
  if (!circuit) lost_.insert(id.get_IntegerValue(), {point, point});
  std::set<ElementId>& all = rooms_[number];
  all.insert(id);
  if (number != kNowhere) reshaped.insert(all.begin(), all.end());
}

std::vector<ElementId> PlanTopology::roomsIn(int circuit) const {
  const auto found = rooms_.find(circuit);
  return found == rooms_.end() ? std::vector<ElementId>() : std::vector(found->second.begin(), found->second.end());
}
std::vector<ElementId> PlanTopology::rooms() const {
  std::vector<ElementId> all;
  for (const auto& [room, place] : places_) all.push_back(ElementId(room));
  std::sort(all.begin(), all.end());
  return all;
}
int PlanTopology::circuitOf(ElementId room) const {
  const auto found = places_.find(room.get_IntegerValue());
  return found == places_.end() ? kNowhere : found->second.circuit;
}

}  // namespace Vantrel::Engine
