#include "engine/rooms/PlanTopology.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/links/TxlLink.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/CurveElem.h"
#include "engine/solids/extrusion.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using namespace geo;

// What stands in the way of one's knees bounds rooms: no kerb, no wall that hangs from the ceiling, and no wall of the
// storey below that ends a little above its own.
constexpr double kKnee = 2;
constexpr double kRoundness = kShortCurve / 5;  // how far chords may lie off round walls: ends that touch them still do
constexpr double kMargin = 100;                 // between what stands there and a frame around it
constexpr double kBeside = 4 * kShortCurve;     // what lies so near to a change may join it

// --- what bounds rooms

// As in the main model; of other sets of options than one's own, the primary ones.
bool PlanTopology::stands(const Element& e) const {
  const auto* option = document_.find<DesignOption>(e.designOptionId);
  if (option && !(option->id() == key.optionId)) {
    const auto* own = document_.find<DesignOption>(key.optionId);
    if (!option->getIsPrimary() || (own && own->optionSetId == option->optionSetId)) return false;
  }
  const Arr<ElementId>& phases = AllProjectPhases::of(document_);
  const int phase = findInArr(phases, key.phaseId), demolished = findInArr(phases, e.phaseDemolished);
  return phase < 0 || (findInArr(phases, e.phaseCreated) <= phase && (demolished < 0 || demolished > phase));
}

static WallLine lineOf(const Curve& c) {  // or of its ends, when it is neither a line nor an arc
  WallLine line{flat(c.from()), flat(c.to())};
  if (const auto* arc = std::get_if<Ellipse>(&c.shape()); arc && arc->isArc)
    line.bend = {flat(arc->frame.origin), std::copysign(arc->rx, arc->frame.z().z)};
  return line;
}
static RoomBound boundAlong(ElementId id, const CurvePtr& curve) {
  RoomBound bound{.element = id, .key = id.get_IntegerValue()};
  bound.isLine = true;
  for (const Vec p : curve->tessellate(kRoundness)) bound.ring.push_back({flat(p)});
  bound.line = lineOf(*curve);
  if (curve->kind() != Curve::Kind::line && !bound.line.bend.radius) bound.drawn = curve;
  return bound;
}

static RoomBound boundOfWall(const VWall& wall, double height) {
  const WallPlan& plan = wall.document().overview<WallJoints>().plan();
  RoomBound bound{.element = wall.id(), .key = wall.id().get_IntegerValue()};
  bound.ring = plan.coveredAt(wall.id(), height, kRoundness);
  if (bound.ring.empty()) {  // a curtain wall has no thickness of its own
    const double foot = wall.getFoot();
    const bool isThere = !(wall.getWidth() > 0) && wall.axis && foot <= height && foot + wall.height > height;
    return isThere ? boundAlong(wall.id(), wall.axis) : bound;
  }
  const WallPlace& place = *plan.find(wall.id());
  const WallType& type = wall.document().at<WallType>(wall.typeId);
  const auto widthOf = [&](int from, int to) {
    double sum = 0;
    for (int i = std::max(from, 0); i < std::min(to, type.layers.size()); ++i) sum += type.layers[i].width;
    return sum;
  };
  double toLeft = widthOf(0, type.core.outerShells);
  double toRight = widthOf(type.layers.size() - type.core.innerShells, type.layers.size());
  if (wall.flipped) std::swap(toLeft, toRight);
  const double left = place.left, right = place.right(), middle = (left + right) / 2;
  const double coreLeft = left - toLeft, coreRight = right + toRight, coreMiddle = (coreLeft + coreRight) / 2;
  bound.line = place.line;
  bound.isMirrored = place.mirrored;
  bound.left = {left, middle, coreLeft, coreMiddle};
  bound.right = {right, middle, coreRight, coreMiddle};
  return bound;
}

static bool isColumn(const Element& e) {
  const ElementId category = e.getCategoryId();
  return category == BuiltInCategory::OST_Columns || category == BuiltInCategory::OST_StructuralColumns;
}

// Where the plan cuts it. Of several pieces, the largest.
static RoomBound boundOfColumn(const FamilyInstance& column, double height) {
  RoomBound bound{.element = column.id(), .key = column.id().get_IntegerValue()};
  const RepPtr rep = column.getRep();
  const RepPtr placed = rep ? transformed(*rep, column.getTrf()) : nullptr;
  double largest = 0;
  for (const Node& node : placed ? placed->nodes : std::vector<Node>()) {
    const auto* solid = std::get_if<SolidPtr>(&node.shape);
    if (!solid || !*solid || (*solid)->outline().min.z > height || (*solid)->outline().max.z <= height) continue;
    for (const CurveLoop& loop : section(**solid, {{0, 0, height}})) {
      const double size = areaOf({loop});
      if (size <= largest) continue;
      largest = size;
      bound.outline.clear(), bound.ring.clear();
      for (const Curve& c : loop.curves) {
        const std::vector<Vec> points = c.tessellate(kRoundness);
        for (std::size_t i = 0; i + 1 < points.size(); ++i)
          bound.ring.push_back({flat(points[i]), int(bound.outline.size())});
        bound.outline.push_back(lineOf(c));
      }
    }
  }
  return bound;
}

static bool separates(const CurveElem& line, const PlanKey& plan) {
  if (!line.curve || !(line.levelId == plan.levelId)) return false;
  switch (line.kind) {
    case CurveElementType::RoomSeparation:
      return plan.kind != RoomKind::Area;
    case CurveElementType::SpaceSeparation:
      return plan.kind == RoomKind::Space;
    case CurveElementType::AreaSeparation:
      return plan.kind == RoomKind::Area && line.areaSchemeId == plan.schemeId;
    default:
      return false;
  }
}

std::optional<RoomBound> PlanTopology::boundOf(ElementId id) const {
  const Element* e = document_.find(id);
  RoomBound bound;
  if (const VWall* wall = cast<VWall>(e)) {
    if (key.kind != RoomKind::Area && wall->boundsRooms && stands(*wall)) bound = boundOfWall(*wall, height_);
  } else if (const auto* line = cast<CurveElem>(e)) {
    if (separates(*line, key) && stands(*line)) bound = boundAlong(id, line->curve);
  } else if (const auto* column = cast<FamilyInstance>(e); column && isColumn(*column))
    if (key.kind != RoomKind::Area && stands(*column)) bound = boundOfColumn(*column, height_);
  return bound.ring.empty() ? std::nullopt : std::optional(std::move(bound));
}

// The walls of a linked model, as they will stand. Links that lie askew or mirror their model bound nothing.
std::vector<RoomBound> PlanTopology::boundsOfLink(ElementId id) {
  std::vector<RoomBound> all;
  const auto* link = document_.find<TxlLinkInstance>(id);
  const TxlLinkSymbol* symbol = link ? link->getSymbol() : nullptr;
  ADocument* model = symbol && symbol->boundsRooms && stands(*link) ? symbol->getModel() : nullptr;
  const Trf trf = link ? link->getTrf() : Trf();
  if (!model || key.kind == RoomKind::Area || trf.mirrors() || trf.z.z < 1 - kParallel) return all;
  const auto there = [&](Vec2 p) { return flat(trf.point({p.u, p.v, 0})); };
  model->elements().each(classOf<VWall>(), [&](const Element& e) {
    const auto& wall = static_cast<const VWall&>(e);
    const auto* option = model->find<DesignOption>(wall.designOptionId);
    if (!wall.boundsRooms || model->find(wall.phaseDemolished) || (option && !option->getIsPrimary())) return;
    RoomBound bound = boundOfWall(wall, height_ - trf.origin.z);
    if (bound.ring.empty()) return;
    bound.element = id;
    bound.key = --lastLinked_;
    bound.firstFace = wall.id().get_IntegerValue() * kFirstOfProfile;
    bound.line = {
        there(bound.line.from), there(bound.line.to), {there(bound.line.bend.center), bound.line.bend.radius}};
    for (Side& s : bound.ring) s.at = there(s.at);
    if (bound.drawn) bound.drawn = bound.drawn->transformed(trf);
    all.push_back(std::move(bound));
  });
  return all;
}

// --- circuits

int CircuitIds::of(std::uint64_t key, const std::map<int, int>& taken) {
  for (;; ++key) {  // the same sides may bound several, as the arms of a cross do
    const int id = known_.try_emplace(key, int(known_.size()) + 1).first->second;
    if (taken.find(id) == taken.end()) return id;
  }
}

PlanTopology::PlanTopology(ADocument& document, const PlanKey& k, CircuitIds& ids)
    : key(k),
      document_(document),
      ids_(ids) {
  const Level* level = document.find<Level>(key.levelId);
  height_ = (level ? level->elevation : 0) + kKnee;
  const auto take = [&](const Element& e) { setBound(e.id().get_IntegerValue(), boundOf(e.id())); };
  if (key.kind != RoomKind::Area) {
    document.elements().each(classOf<VWall>(), take);
    for (const BuiltInCategory columns : {BuiltInCategory::OST_Columns, BuiltInCategory::OST_StructuralColumns})
      for (const ElementId id : ElementTable::merge(document.elements().listsOf(columns)))
        if (const Element* e = document.find(id)) take(*e);
    document.elements().each(classOf<TxlLinkInstance>(), [&](const Element& e) {
      for (RoomBound& bound : boundsOfLink(e.id())) {
        linked_[e.id().get_IntegerValue()].push_back(bound.key);
        setBound(bound.key, std::move(bound));
      }
    });
  }
  document.elements().each(classOf<CurveElem>(), take);
  renewAll();
  document.elements().each(classOf<RoomElem>(), [&](const Element& e) { place(e.id()); });
}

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
  for (const auto& [id, yard] : numbers_)
    if (id > 0) all.emplace(id, &wholeOf(yard));
  return all;
}
const Circuit* PlanTopology::find(int id) const {
  const auto known = numbers_.find(id);
  return known == numbers_.end() ? nullptr : &wholeOf(known->second);
}
const Circuit* PlanTopology::at(Vec2 point) const {
  const int yard = yardAt(point);
  return yard == kNowhere ? nullptr : &wholeOf(yard);
}

static bool covers(const Border& island, Vec2 point) {
  return contains(Region{Ring(island.ring.rbegin(), island.ring.rend()), {}}, point);
}
int PlanTopology::yardAt(Vec2 point) const {
  int found = kNowhere;
  grid_.eachNear({point, point}, [&](int yard) {
    const Circuit& outline = yards_.find(yard)->second.outline;
    if (found != kNowhere || outline.id < 0 || !outline.contains(point)) return;
    bool isFree = true;
    islandsGrid_.eachNear({point, point}, [&](int i) {
      const Island& island = islands_.find(i)->second;
      isFree = isFree && !(island.yard == yard && covers(island.border, point));
    });
    if (isFree) found = yard;
  });
  return found;
}

int PlanTopology::enclose(const Border& outline) {
  Yard yard;
  yard.outline.add(outline);
  yard.key = keyOf(outline);
  yard.area = area(outline.ring);
  grid_.insert(++lastYard_, outline.box);
  yards_.emplace(lastYard_, std::move(yard));
  unnamed_.insert(lastYard_);
  return lastYard_;
}
void PlanTopology::openUp(int yard, std::set<int>& islands) {
  const Yard gone = std::move(yards_.extract(yard).mapped());
  grid_.erase(yard, gone.outline.box);
  numbers_.erase(gone.outline.id);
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
  for (const int yard : unnamed_) numbers_.erase(yards_.find(yard)->second.outline.id);
  for (const int yard : unnamed_) {
    Yard& y = yards_.find(yard)->second;
    y.outline.id = isGap(y.area, y.outline.region.outer) ? --lastGap_ : ids_.of(y.key, numbers_);
    y.whole.reset();
    numbers_.emplace(y.outline.id, yard);
  }
  return std::exchange(unnamed_, {});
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
  yards_.clear(), islands_.clear(), numbers_.clear(), unnamed_.clear();
  grid_ = islandsGrid_ = {};
  if (bounds_.empty()) return;
  std::vector<const RoomBound*> all;
  for (const auto& [id, bound] : bounds_) all.push_back(&bound);
  std::sort(all.begin(), all.end(), [](const RoomBound* a, const RoomBound* b) { return a->key < b->key; });
  std::vector<Circuit> found = arrange(all);
  // Numbers rise from the top left to the bottom right, as people read a plan.
  std::sort(found.begin(), found.end(), [](const Circuit& a, const Circuit& b) {
    return std::pair(-std::round(a.box.max.v), a.box.min.u) < std::pair(-std::round(b.box.max.v), b.box.min.u);
  });
  for (const Circuit& c : found) {
    std::vector<Border> borders = c.borders();
    const int yard = isOutside(c) ? kNowhere : enclose(borders[0]);
    for (std::size_t i = 1; i < borders.size(); ++i) settle(addIsland(std::move(borders[i])), yard);
  }
  name();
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

namespace {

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
};

}  // namespace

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

int PlanTopology::yardAround(const Border& island) const {
  int found = kNowhere;
  double least = 0;
  grid_.eachNear(island.box, [&](int yard) {
    const Circuit& outline = yards_.find(yard)->second.outline;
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
  const auto takeApart = [&](const std::vector<RoomSide>& sides) {
    for (const RoomSide& s : sides) arranged.insert(s.bound);
  };
  for (const Box2& box : touched) {
    boundsGrid_.eachNear(box, [&](int key) { arranged.insert(key); });  // what others have covered may show now
    grid_.eachNear(box, [&](int yard) { yards.insert(yard); });
    islandsGrid_.eachNear(box, [&](int island) { islands.insert(island); });
  }
  for (const int island : islands)
    if (places.touch(islands_.find(island)->second.border.ring)) takeApart(removeIsland(island).sides);
  for (const int yard : yards) {
    const Circuit& outline = yards_.find(yard)->second.outline;
    if (!places.touch(outline.region.outer)) continue;
    takeApart(outline.sides);
    if (const auto rooms = rooms_.find(yard); rooms != rooms_.end())
      moving.insert(rooms->second.begin(), rooms->second.end());
    openUp(yard, free);
  }

  std::vector<const RoomBound*> bounds;
  for (const int key : arranged)
    if (const auto bound = bounds_.find(key); bound != bounds_.end()) bounds.push_back(&bound->second);
  std::vector<int> made;
  for (const Circuit& c : bounds.empty() ? std::vector<Circuit>() : arrange(bounds)) {
    std::vector<Border> borders = c.borders();
    if (!isOutside(c) && places.touch(c.region.outer)) made.push_back(enclose(borders[0]));
    for (std::size_t i = 1; i < borders.size(); ++i)
      if (places.touch(borders[i].ring)) free.insert(addIsland(std::move(borders[i])));
  }
  for (const int yard : made)  // it may enclose what stood elsewhere
    islandsGrid_.eachNear(yards_.find(yard)->second.outline.box, [&](int island) {
      if (liesIn(islands_.find(island)->second.border, yards_.find(yard)->second.outline)) free.insert(island);
    });
  for (const int island : free) settle(island, yardAround(islands_.find(island)->second.border));

  for (const int yard : name()) {
    if (const auto rooms = rooms_.find(yard); rooms != rooms_.end())
      moving.insert(rooms->second.begin(), rooms->second.end());
    lost_.eachNear(yards_.find(yard)->second.outline.box, [&](int room) { moving.insert(ElementId(room)); });
  }
  for (const ElementId room : moving) place(room);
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
      replace(number, boundOf(id));
      return;
    }
    for (const int key : std::exchange(linked_[number], {})) replace(key, {});
    for (RoomBound& bound : boundsOfLink(id)) {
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
  const auto [yard, at] = known->second;
  if (yard == kNowhere) lost_.erase(known->first, {at, at});
  if (const auto others = rooms_.find(yard); others != rooms_.end()) {
    if (yard != kNowhere) reshaped.insert(others->second.begin(), others->second.end());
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
  const int yard = yardAt(point);
  places_[id.get_IntegerValue()] = {yard, point};
  if (yard == kNowhere) lost_.insert(id.get_IntegerValue(), {point, point});
  std::set<ElementId>& all = rooms_[yard];
  all.insert(id);
  if (yard != kNowhere) reshaped.insert(all.begin(), all.end());
}

std::vector<ElementId> PlanTopology::roomsIn(int circuit) const {
  const auto known = numbers_.find(circuit);
  const auto found = known == numbers_.end() ? rooms_.end() : rooms_.find(known->second);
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
  const auto yard = found == places_.end() ? yards_.end() : yards_.find(found->second.yard);
  return yard == yards_.end() ? kNowhere : yard->second.outline.id;
}

// --- all of them

static Box2 reachOf(const VWall& wall) {  // in which it joins others
  const double left = wall.getLeft();
  return wall.getLine().box().grown(std::max(left, wall.getWidth() - left) + kMiss);
}

// Changes are only noted until somebody asks.
void PlanTopologies::note(const Element& e, bool isThere) {
  if (plans_.empty()) return;
  if (cast<Level>(&e) || cast<AllProjectPhases>(&e) || cast<DesignOptionSet>(&e)) {
    plans_.clear(), changes_.clear(), knowsReshaped_ = false;
    return;
  }
  const auto* line = cast<CurveElem>(&e);
  const bool separates = line && (line->kind == CurveElementType::RoomSeparation ||
                                  line->kind == CurveElementType::SpaceSeparation ||
                                  line->kind == CurveElementType::AreaSeparation);
  if (separates || cast<RoomElem>(&e) || cast<TxlLinkInstance>(&e) || (cast<FamilyInstance>(&e) && isColumn(e)))
    changes_.push_back({e.id(), {}});
  const auto* wall = cast<VWall>(&e);
  if (!wall) return;
  const int id = e.id().get_IntegerValue();
  const auto known = reaches_.find(id);
  changes_.push_back({e.id(), known == reaches_.end() ? std::nullopt : std::optional(known->second)});
  if (isThere && wall->axis) reaches_[id] = reachOf(*wall);
  else reaches_.erase(id);
}

PlanTopology& PlanTopologies::of(const PlanKey& key) {
  constexpr std::size_t kMany = 1 << 16;
  if (plans_.empty()) {
    reaches_.clear();
    document_.elements().each(classOf<VWall>(), [&](const Element& e) {
      if (const auto& wall = static_cast<const VWall&>(e); wall.axis)
        reaches_[e.id().get_IntegerValue()] = reachOf(wall);
    });
  }
  Plan& plan = plans_[key];
  if (!plan.topology || changes_.size() - plan.seen > kMany)
    plan.topology = Owner<PlanTopology>(new PlanTopology(document_, key, ids_));
  else if (plan.seen < changes_.size()) plan.topology->renew(std::span(changes_).subspan(plan.seen));
  plan.seen = changes_.size();
  if (changes_.size() > kMany) {  // who has not seen all by now begins anew
    if (std::erase_if(plans_, [&](const auto& other) { return other.second.seen < changes_.size(); }))
      knowsReshaped_ = false;
    for (auto& [k, other] : plans_) other.seen = 0;
    changes_.clear();
  }
  return *plan.topology;
}

void PlanTopologies::eachReshaped(FunctionRef<void(ElementId)> f) {
  std::vector<PlanKey> keys;
  for (const auto& [key, plan] : plans_) keys.push_back(key);
  std::set<ElementId> rooms;
  for (const PlanKey& key : keys) rooms.merge(std::exchange(of(key).reshaped, {}));
  if (std::exchange(knowsReshaped_, true))
    for (const ElementId id : rooms) f(id);
  else document_.elements().each(classOf<RoomElem>(), [&](const Element& e) { f(e.id()); });
}

}  // namespace Vantrel::Engine
