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
constexpr double kMargin = 100;                 // around all that stands on a level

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

int CircuitIds::of(const Circuit& circuit, const std::map<int, Circuit>& taken) {
  for (std::uint64_t key = circuit.key();; ++key) {  // the same sides may bound several, as the arms of a cross do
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
  circuit.id = circuit.isGap ? --lastGap_ : ids_.of(circuit, circuits_);
  grid_.insert(circuit.id, circuit.box);
  (circuit.isGap ? gaps_ : circuits_).emplace(circuit.id, std::move(circuit));
}
void PlanTopology::remove(int id) {
  grid_.erase(id, find(id)->box);
  (id < 0 ? gaps_ : circuits_).erase(id);
}

static bool isFrame(const RoomSide& s) { return s.element == ElementId(); }

void PlanTopology::renewAll() {
  for (const auto* all : {&circuits_, &gaps_})
    while (!all->empty()) remove(all->begin()->first);
  outside_.reset();
  if (bounds_.empty()) return;
  std::vector<const RoomBound*> all;
  for (const auto& [id, bound] : bounds_) all.push_back(&bound);
  std::sort(all.begin(), all.end(), [](const RoomBound* a, const RoomBound* b) { return a->key < b->key; });
  frame_ = all[0]->box();
  for (const RoomBound* b : all) {
    const Box2 box = b->box();
    frame_.min = {std::min(frame_.min.u, box.min.u), std::min(frame_.min.v, box.min.v)};
    frame_.max = {std::max(frame_.max.u, box.max.u), std::max(frame_.max.v, box.max.v)};
  }
  frame_ = frame_.grown(kMargin);
  std::vector<Circuit> found = findCircuits(all, &frame_);
  // Numbers rise from the top left to the bottom right, as people read a plan.
  std::sort(found.begin(), found.end(), [](const Circuit& a, const Circuit& b) {
    return std::pair(-std::round(a.box.max.v), a.box.min.u) < std::pair(-std::round(b.box.max.v), b.box.min.u);
  });
  for (Circuit& c : found) {
    if (std::any_of(c.sides.begin(), c.sides.end(), isFrame)) outside_ = std::move(c);
    else add(std::move(c));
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

// Whether a point lies in a circuit that has stayed, or in something else than these.
bool PlanTopology::isKnown(Vec2 point, const std::set<int>& but) const {
  if (outside_ && outside_->contains(point)) return true;
  bool covered = false;
  grid_.eachNear({point, point}, [&](int id) { covered = covered || find(id)->contains(point); });
  boundsGrid_.eachNear({point, point}, [&](int key) {
    const RoomBound& bound = bounds_.find(key)->second;
    covered = covered || (!bound.isLine && !but.contains(key) && geo::contains({bound.ring, {}}, point));
  });
  return covered;
}

// Takes the circuits away that the changes touch, and finds anew what lies between all that bounded them.
void PlanTopology::renewBounds(const std::vector<PlanChange>& changes) {
  std::set<ElementId> asked, neighbours;
  const WallPlan& plan = document_.overview<WallJoints>().plan();
  const auto ask = [&](const Box2& box) {  // walls end where their neighbours leave them room
    plan.eachNear(box, [&](const WallPlace& near) {
      asked.insert(near.id);
      if (neighbours.insert(near.id).second)
        plan.eachNear(near.reach(), [&](const WallPlace& next) { asked.insert(next.id); });
    });
  };
  for (const auto& [id, before] : changes) {
    asked.insert(id);
    if (key.kind == RoomKind::Area) continue;
    if (before) ask(*before);
    if (const WallPlace* now = plan.find(id)) ask(now->reach());
  }
  std::set<int> renewed;
  std::vector<Box2> touched;
  const auto replace = [&](int key, std::optional<RoomBound> now) {
    const auto known = bounds_.find(key);
    if (known == bounds_.end() ? !now : now && now->isSameAs(known->second)) return;
    renewed.insert(key);
    if (known != bounds_.end()) touched.push_back(known->second.box());
    if (now) touched.push_back(now->box());
    setBound(key, std::move(now));
  };
  for (const ElementId id : asked) {
    const int number = id.get_IntegerValue();
    if (!linked_.contains(number) && !document_.find<TxlLinkInstance>(id)) {
      replace(number, boundOf(id));
      continue;
    }
    for (const int key : std::exchange(linked_[number], {})) replace(key, {});
    for (RoomBound& bound : boundsOfLink(id)) {
      linked_[number].push_back(bound.key);
      replace(bound.key, std::move(bound));
    }
  }
  if (renewed.empty()) return;

  const auto isWithin = [&](const Box2& box) {
    return box.min.u > frame_.min.u && box.min.v > frame_.min.v && box.max.u < frame_.max.u && box.max.v < frame_.max.v;
  };
  std::set<int> stale;
  std::set<int> around = renewed;
  std::set<ElementId> moving;
  const auto isStale = [&](const Circuit& c) {
    return std::any_of(c.sides.begin(), c.sides.end(), [&](const RoomSide& s) { return renewed.contains(s.bound); });
  };
  const auto take = [&](const Circuit& c) {
    for (const RoomSide& s : c.sides) around.insert(s.bound);
  };
  for (const Box2& box : touched) grid_.eachNear(box.grown(kShortCurve), [&](int id) { stale.insert(id); });
  const bool isSmall = renewed.size() * 4 < bounds_.size() && outside_ &&
                       std::all_of(touched.begin(), touched.end(), isWithin);
  if (!isSmall) {
    renewAll();
    for (const auto& [room, circuit] : places_) moving.insert(ElementId(room));
  } else {
    // The outside is a circuit like the others, only larger.
    const auto passes = [](const Ring& ring, const Box2& box) {
      for (std::size_t i = 0; i < ring.size(); ++i) {
        const Vec2 a = ring[i].at, b = ring[(i + 1) % ring.size()].at;
        if (Box2{{std::min(a.u, b.u), std::min(a.v, b.v)}, {std::max(a.u, b.u), std::max(a.v, b.v)}}.touches(box))
          return true;
      }
      return false;
    };
    const auto isOutside = [&](const Box2& box) {  // a wall may lead through it from one building to another
      const std::vector<Ring>& buildings = outside_->region.holes;
      return outside_->contains(box.min) ||
             std::any_of(buildings.begin(), buildings.end(), [&](const Ring& b) { return passes(b, box); });
    };
    const bool opens = isStale(*outside_) || std::any_of(touched.begin(), touched.end(), isOutside);
    for (const int id : stale) {
      take(*find(id));
      for (const ElementId room : roomsIn(id)) moving.insert(room);
      remove(id);
    }
    if (opens) take(*outside_), outside_.reset();
    for (const ElementId room : roomsIn(kNowhere)) moving.insert(room);
    for (const Box2& box : touched)  // what others have covered may show now
      boundsGrid_.eachNear(box, [&](int key) { around.insert(key); });
    std::vector<const RoomBound*> bounds;
    for (const int key : around)
      if (const auto bound = bounds_.find(key); bound != bounds_.end()) bounds.push_back(&bound->second);
    std::vector<Circuit> made;
    for (Circuit& c : findCircuits(bounds, opens ? &frame_ : nullptr)) {
      const bool isOuter = opens && std::any_of(c.sides.begin(), c.sides.end(), isFrame);
      // What has stayed may be enclosed by these, too.
      const Ring& ring = c.region.outer;
      bool isOld = false;
      for (std::size_t i = 0; i < ring.size() && !isOuter && !isOld; ++i) {
        const Vec2 from = ring[i].at, way = ring[(i + 1) % ring.size()].at - from;
        const Vec2 within = from + way * 0.5 + aside(way) * (2 * kShortCurve / geo::length(way));
        isOld = c.contains(within) && isKnown(within, around);
      }
      if (isOuter) outside_ = std::move(c);
      else if (!isOld) made.push_back(std::move(c));
    }
    for (Circuit& c : made) add(std::move(c));
  }
  for (const ElementId room : moving) place(room);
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
  if (const auto others = rooms_.find(known->second); others != rooms_.end()) {
    if (known->second != kNowhere) reshaped.insert(others->second.begin(), others->second.end());
    others->second.erase(room);
    if (others->second.empty()) rooms_.erase(others);
  }
  places_.erase(known);
}
void PlanTopology::place(ElementId id) {
  displace(id);
  const auto* room = document_.find<RoomElem>(id);
  if (!room || !room->isPlaced || !(room->getPlanKey() == key)) return;
  const Circuit* circuit = at(flat(toVec(room->point)));
  const int number = circuit ? circuit->id : kNowhere;
  places_[id.get_IntegerValue()] = number;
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
  for (const auto& [room, circuit] : places_) all.push_back(ElementId(room));
  std::sort(all.begin(), all.end());
  return all;
}
int PlanTopology::circuitOf(ElementId room) const {
  const auto found = places_.find(room.get_IntegerValue());
  return found == places_.end() ? kNowhere : found->second;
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
