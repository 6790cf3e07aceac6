#include "engine/groups/ElementGroup.h"
#include <map>
#include <set>
#include "engine/connectors/Connector.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/datums/Level.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/names.h"
#include "engine/document/occupy.h"
#include "engine/document/wholes.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/Companions.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/placement/upstairs.h"
#include "engine/repeats/Repeated.h"

namespace Vantrel::Engine {

static std::vector<ElementId> idsOf(const std::vector<const Element*>& elements) {
  std::vector<ElementId> ids;
  for (const Element* e : elements) ids.push_back(e->id());
  return ids;
}

static geo::Extent extentOf(const std::vector<const Element*>& members) {
  geo::Extent around;
  for (const Element* e : members) around.add(e->getExtent());
  return around;
}
geo::Extent ElementGroup::getExtent() const { return extentOf(document().users<&Element::groupId>(id())); }

static const Level* lower(const Level* a, const Level* b) {  // null: there is none
  return !a || (b && b->elevation < a->elevation) ? b : a;
}

static const Level* findGround(const ADocument& document, const std::vector<const Element*>& members) {
  const Level* ground = nullptr;
  for (const ElementId id : withMembers(document, ChosenIds(idsOf(members))))
    if (const Element* e = document.find(id))
      for (const Field& link : e->getRuntimeClass().links)
        link.eachId(*e, [&](ElementId named) { ground = lower(ground, document.find<Level>(named)); });
  return ground;
}
// A group stands in the middle of its members, on the lowest level that they name: so one with a floor can take the
// place of one without. On the lowest of them, where they name none.
static XYZ originOf(const std::vector<const Element*>& members, const Level* ground) {
  const geo::Extent around = extentOf(members);
  if (around.isEmpty()) return {};
  return XYZ(around.middle().x, around.middle().y, ground ? ground->elevation : around.min.z);
}

// With what belongs to them: the doors of a wall, the points of a curve.
static std::vector<ElementId> allWith(const ADocument& document, const std::vector<const Element*>& members) {
  const ChosenIds all = withParts(document, ChosenIds(idsOf(members)));
  // A dimension without what it measures would be nothing in any other place.
  const auto isWhole = [&](ElementId id) {
    bool whole = true;
    const Element& e = *document.find(id);
    for (const Field& link : e.getRuntimeClass().uses)
      if (link.traits.link == Link::Measures) link.eachId(e, [&](ElementId measured) { whole &= all.has(measured); });
    return whole;
  };
  std::vector<ElementId> left;
  std::ranges::copy_if(all, std::back_inserter(left), isWhole);
  std::sort(left.begin(), left.end());
  return left;
}

// What has its place along another element, as a door has in its wall, cannot be repeated without that. And a line of a
// floor's outline is nothing without the others.
static void requireHosts(const ADocument& document, const std::vector<ElementId>& all) {
  const auto isHere = [&](ElementId id) { return std::binary_search(all.begin(), all.end(), id); };
  for (const ElementId id : all) {
    const Element& e = *document.find(id);
    const auto* insert = cast<Insert>(&e);
    const Element* host = insert && !insert->hasOwnPlace() ? document.find(insert->hostId) : nullptr;
    if (host && host->getCurve() && !isHere(host->id()))
      throw InvalidOperationException("What stands in a wall can only be grouped together with it.");
    eachWholeOrShaped(e, [&](ElementId whole) {
      if (!isHere(whole)) throw InvalidOperationException("A part can only be grouped together with its whole.");
    });
  }
}

// A new duct belongs to the nearest level, under a ceiling to the one above it; its diffuser to the storey. In a group,
// where each counts from its own level, what hangs below its own gets that of what it leads to, or of the storey. What
// is fixed below the slab above goes with that, and so does all that leads to it there.
static void bringToStoreys(ADocument& document, const std::vector<ElementId>& all, const Level* ground) {
  std::map<ElementId, const Level*> levels;
  std::vector<ElementId> hanging, known, fixed;
  const auto hangsBelow = [&](const Element& e, const Level& level) {
    return level.elevation > e.getExtent().min.z + geo::kShortCurve;
  };
  for (const ElementId id : all) {
    const Element& e = *document.find(id);
    const ConnectorOwner* owner = ConnectorOwner::find(e);
    const bool isJoined = owner && !owner->getConnectors().empty();
    const Storey* storey = isJoined ? findStoreyOf(document, e) : nullptr;
    const Level* own = storey ? document.find<Level>(storey->getLevelId()) : nullptr;
    if (!own) continue;
    const bool isFixed = e.levelId == ElementId(), hangs = hangsBelow(e, *own);
    (!hangs ? known : isFixed ? fixed : hanging).push_back(id);
    levels[id] = hangs && !isFixed ? nullptr : own;
  }
  const auto spread = [&](std::vector<ElementId>& from, auto takes) {
    for (std::size_t i = 0; i < from.size(); ++i)
      for (const OwnConnector& own : ConnectorOwner::find(*document.find(from[i]))->ownConnectors)
        for (const ConnectorId& to : own.joined)
          if (const auto other = levels.find(to.ownerId); other != levels.end() && takes(*other, *levels[from[i]])) {
            other->second = levels[from[i]];
            from.push_back(to.ownerId);
          }
  };
  kvx::set<ElementId> led;  // runs and fittings, each once
  spread(fixed, [&](const auto& other, const Level& level) {
    const Element& e = *document.find(other.first);
    const bool leads = e.getCurve() || isFittingCategory(e.getCategoryId());
    return leads && e.levelId != ElementId() && hangsBelow(e, level) && led.insert(e.id()).second;
  });
  spread(known, [](const auto& other, const Level&) { return !other.second; });
  for (const ElementId id : led)
    if (const Element& e = *document.find(id); e.levelId != levels[id]->id())
      document.edit(e)->levelId = levels[id]->id();
  for (const ElementId id : hanging) {
    const Element& e = *document.find(id);
    const Level* level = levels[id] ? levels[id] : findLevelBelow(document, e.getExtent().min.z);
    if (ground && level->elevation < ground->elevation) level = ground;
    if (level->elevation < document.at<Level>(e.levelId).elevation) document.edit(e)->levelId = level->id();
  }
}

ElementId ElementGroup::create(ADocument& document, const kvx::set<ElementId>& elementIds) {
  std::vector<const Element*> members;
  for (ElementId id : elementIds)
    if (const Element* e = document.find(id); e && ElementTransformUtils::canBeRepeated(*e) && !cast<Level>(e))
      members.push_back(e);
  if (members.empty()) return {};
  const std::vector<ElementId> all = allWith(document, members);
  if (all.empty()) return {};
  requireHosts(document, all);
  const auto type = document.add<ElementGroupType>();
  type->name = "Group 1";
  makeNameUnique(*type);
  const auto group = document.add<ElementGroup>();
  group->typeId = type->id();
  const Level* ground = findGround(document, members);
  group->origin = originOf(members, ground);
  bringToStoreys(document, all, ground);
  group->slots = Slots(all);
  group->takeMembers(all);
  group->defineType();
  return group->id();
}

// As it is here, it is to be everywhere.
void ElementGroup::defineType() const {
  const auto& type = document().at<ElementGroupType>(typeId);
  type.define(Definition::of(document(), slots, getSpot()));
}

// All that belongs to no other group.
void ElementGroup::takeMembers(const std::vector<ElementId>& ids) const {
  for (ElementId member : ids)
    if (const Element* e = document().find(member); e && e->groupId == ElementId()) document().edit(*e)->groupId = id();
}

std::vector<ElementId> ElementGroup::getMemberIds() const { return idsOf(document().users<&Element::groupId>(id())); }

bool ElementGroup::outlives(FunctionRef<bool(ElementId)> goes) const {
  for (int i = slots.size() - 1; i >= 0; --i) {  // who deletes many begins with the first
    const Element* e = document().find(slots[i].id);
    if (e && e->groupId == id() && !goes(e->id())) return true;
  }
  return false;
}

// Asked by a role that only the type of a group has: so nobody looks through thousands of slots for it.
static std::vector<const ElementGroup*> groupsOf(const ADocument& document, ElementId typeId) {
  std::vector<const ElementGroup*> groups;
  document.elements().eachUser(typeId, &LinkRole::dies, [&](const Element& e, const Field&) {
    if (const auto* group = cast<ElementGroup>(&e)) groups.push_back(group);
  });
  const auto inOrder = [](const Element* a, const Element* b) { return a->id() < b->id(); };
  std::sort(groups.begin(), groups.end(), inOrder);
  groups.erase(std::unique(groups.begin(), groups.end()), groups.end());
  return groups;
}

namespace {
// The groups of each type in their order, for those who look for one of thousands. Old entries stay until somebody
// meets them.
class GroupsInOrder final : public Overview {
  ADocument& document_;
  std::set<std::pair<ElementId, ElementId>> all_;  // by the ids of their types
  ADocument::Heard heard_;
public:
  explicit GroupsInOrder(ADocument& document) : Overview(classOf<ElementGroup>()), document_(document) {
    document.each<ElementGroup>([&](const ElementGroup& e) { changed(e); });
  }
  void changed(const Element& e) override { all_.insert({e.typeId, e.id()}); }
  void gone(const Element&) override {}
  const ElementGroup* findFirst(ElementId typeId, FunctionRef<bool(const ElementGroup&)> test) {
    document_.eachNotRenewed(heard_, [&](const Element& e) {
      if (cast<ElementGroup>(&e)) changed(e);
    });
    for (auto i = all_.lower_bound({typeId, {}}); i != all_.end() && i->first == typeId;) {
      const auto* group = document_.find<ElementGroup>(i->second);
      const bool isThere = group && group->typeId == typeId;
      if (isThere && test(*group)) return group;
      i = isThere ? std::next(i) : all_.erase(i);
    }
    return nullptr;
  }
};
}  // namespace

static const ElementGroup* findFirstOf(
    ADocument& document, ElementId typeId,
    FunctionRef<bool(const ElementGroup&)> test = [](const ElementGroup&) { return true; }) {
  return document.overview<GroupsInOrder>().findFirst(typeId, test);
}

std::vector<ElementId> ElementGroup::getTwins(ElementId member) const {
  std::vector<ElementId> twins;
  const int place = slots.numberOf(member);
  if (place < 0) return twins;
  for (const ElementGroup* group : groupsOf(document(), typeId))
    if (place < group->slots.size()) twins.push_back(group->slots[place].id);
  return twins;
}

std::optional<Seat> ElementGroup::findSeat(ElementId member) const {
  const int slot = slots.numberOf(member);
  return slot < 0 ? std::nullopt : std::optional(Seat{0, slot});
}

const Definition* ElementGroup::getDefinition() const {
  const auto* type = document().find<ElementGroupType>(typeId);
  return type ? &*type->definition : nullptr;
}

// --- on levels of its own

static double elevationOf(const ADocument& document, ElementId levelId) {
  const Level* level = document.find<Level>(levelId);
  return elevationOf(level);
}

geo::Trf ElementGroup::getTrf() const {
  geo::Trf placed = Parent::getTrf();
  placed.origin.z += elevationOf(document(), levelId);
  return placed;
}
void ElementGroup::eachHeight(FunctionRef<void(ElementId, double&)> f) {
  if (levelId == ElementId()) return Parent::eachHeight(f);
  double z = origin.get_Z();
  f(levelId, z);
  origin = XYZ(origin.get_X(), origin.get_Y(), z);
}
Spot ElementGroup::getSpot() const {
  Spot spot = getTrf();
  spot.groundId = levelId;
  spot.levels = levels;
  return spot;
}

// Those that its type has come to name. Where storeys are higher or lower here, each is what it is in another place.
void ElementGroup::findLevels(const Definition& definition) const {
  ADocument& d = document();
  const Level* ground = d.find<Level>(levelId);
  const std::vector<int>& numbers = definition.getLevels();
  for (const int number : numbers) {
    if (!ground || findOwnLevel(levels, number)) continue;
    double height = definition.getHeightOf(number);
    int steps = int(std::ranges::count_if(numbers, [&](int other) {
      return definition.getHeightOf(other) > geo::kNear && definition.getHeightOf(other) <= height + geo::kNear;
    }));
    findFirstOf(d, typeId, [&](const ElementGroup& other) {
      const Level* below = d.find<Level>(other.levelId);
      const OwnLevel* own = findOwnLevel(other.levels, number);
      const Level* level = own ? d.find<Level>(own->levelId)
                               : findLevelAt(d, elevationOf(below) + definition.getHeightOf(number));
      if (&other == this || !below || !level || definition.lacks(number, other.getSpot())) return false;
      if (level->elevation <= below->elevation) return false;
      height = level->elevation - below->elevation, steps = countSteps(d, *below, height);
      return true;
    });
    const Storey* like = height < 0 ? findNearestLevel(d, ground->elevation + height)
                                    : findLike(d, *ground, height, steps);
    document().edit(*this)->levels.appendOne({number, like ? like->getLevelId() : levelId});
  }
}

// The lowest level that it names, also within the groups in it; null: none.
const Level* ElementGroupType::findGround(const Definition& of) const {
  const Level* lowest = nullptr;
  of.readIds([&](ElementId id) {
    const auto* inner = document().find<ElementGroupType>(id);
    const Level* level = inner ? inner->findGround(*inner->definition) : document().find<Level>(id);
    lowest = lower(lowest, level);
  });
  return lowest;
}

// Until a typical storey is placed on another one, its type names the levels on which it was drawn. From now on, each
// group has its own: at first all of them those.
void ElementGroupType::leaveLevels() const {
  ADocument& d = document();
  const std::vector<const ElementGroup*> groups = groupsOf(d, id());
  const Level* ground = groups.empty() ? nullptr : findGround(*definition);
  if (!ground) return;
  definition->readIds([&](ElementId id) {
    if (const auto* inner = d.find<ElementGroupType>(id)) inner->leaveLevels();
  });
  for (const ElementGroup* group : groups) {
    const Edit<ElementGroup> writable = d.edit(*group);
    writable->levelId = ground->id();
    writable->origin = group->origin - XYZ(0, 0, ground->elevation);
  }
  const Shared<Definition> made = Definition::of(d, groups[0]->slots, groups[0]->getSpot());
  for (const ElementGroup* group : groups) group->findLevels(*made);
  define(made);
}

void ElementGroupType::leaveLevelsToRise(double by) const {
  const ElementGroup* first = findFirstOf(document(), id());
  if (!first || document().find<Level>(first->levelId)) return;
  const Level* ground = findGround(*definition);
  const Level* there = ground ? findLevelAt(document(), ground->elevation + by) : nullptr;
  if (there && there != ground) leaveLevels();
}
void ElementGroup::prepareToRise(double by) const {
  if (const auto* type = document().find<ElementGroupType>(typeId)) type->leaveLevelsToRise(by);
}

// Its type is another one, or new to it. Who places a storey says by its levels which one is meant; here, it is the one
// below.
void ElementGroup::standByItself(const Definition& definition) const {
  const double z = getTrf().origin.z;
  const Level* below = definition.getLevels().empty() ? nullptr : document().find<Level>(levelId);
  if (!below && !definition.getLevels().empty()) below = findLevelBelow(document(), z);
  const Edit<ElementGroup> writable = document().edit(*this);
  writable->levels.clear();
  writable->levelId = below ? below->id() : ElementId();
  writable->origin = XYZ(origin.get_X(), origin.get_Y(), below ? z - below->elevation : z);
}

// On the level that lies as much higher than another group's ground as it does itself. Where there is none, it stands
// on the same as that.
void ElementGroup::standAsMuchHigherAs(const ElementGroup& other) const {
  const ADocument& d = document();
  const double rise = origin.get_Z() - other.getTrf().origin.z;
  const Level* ground = findLevelAt(d, elevationOf(d, other.levelId) + rise);
  const Edit<ElementGroup> writable = document().edit(*this);
  writable->levelId = ground ? ground->id() : other.levelId;
  writable->levels = ground ? Arr<OwnLevel>() : other.levels;
  writable->origin = origin - XYZ(0, 0, elevationOf(d, levelId));
}

void ElementGroup::placeMembers() const {
  findLevels(*document().at<ElementGroupType>(typeId).definition);
  Slots made = document().at<ElementGroupType>(typeId).definition->place(document(), getSpot());
  document().edit(*this)->slots = std::move(made);
  takeMembers(slots.ids());
  leaveFootings(slots.ids(), true);
}

// On a higher level, straight above that one, as a typical storey.
bool ElementGroup::standsOn(const ElementGroup& other) const {
  const geo::Trf own = getTrf(), below = other.getTrf();
  const double rise = own.origin.z - below.origin.z;
  return elevationOf(document(), levelId) > elevationOf(document(), other.levelId) && rise > geo::kShortCurve &&
         (geo::Trf::move({0, 0, rise}) * below).isNear(own);
}
std::vector<ElementId> ElementGroup::findFootings(const std::vector<ElementId>& among) const {
  std::vector<ElementId> footings;
  for (const ElementId id : among) {
    const Element* e = slots.names(id) ? document().find(id) : nullptr;
    if (e && e->getCategoryId() == BuiltInCategory::OST_StructuralFoundation &&
        isCarried(*e, [&](ElementId bearing) { return slots.names(bearing); }))
      footings.push_back(id);
  }
  return footings;
}
// On another group of its type, it needs none. Its slots stay empty, and the type goes on with those of the lowest one.
void ElementGroup::leaveFootings(const std::vector<ElementId>& among, bool isNew) const {
  const std::vector<ElementId> left = findFootings(among);
  if (left.empty()) return;
  if (findFirstOf(document(), typeId, [&](const ElementGroup& other) { return standsOn(other); }))
    return removeHere(document(), left);
  const ElementGroup* next = nullptr;  // was the lowest one until this came
  if (isNew)
    findFirstOf(document(), typeId, [&](const ElementGroup& other) {
      if (other.standsOn(*this) && (!next || next->standsOn(other))) next = &other;
      return false;
    });
  if (next) next->leaveFootings(next->slots.ids());
}

// The copy of an upper storey has none, either. It gets some below all that were there, and beside one that has them.
void ElementGroup::comeDown(FunctionRef<bool(ElementId)> isNew) const {
  const Shared<Definition> definition = document().at<ElementGroupType>(typeId).definition;
  const Slots lacking = definition->findLacking(document(), slots, BuiltInCategory::OST_StructuralFoundation);
  if (lacking.ids().empty()) return;
  const double z = getTrf().origin.z;
  bool isLowest = true, isBeside = false;
  for (const ElementGroup* other : groupsOf(document(), typeId)) {
    if (isNew(other->id())) continue;
    const double above = other->getTrf().origin.z - z;
    isLowest &= above > geo::kNear;
    isBeside = isBeside || (std::abs(above) <= geo::kNear && !other->findFootings(other->slots.ids()).empty());
  }
  if (!isLowest && !isBeside) return;
  Slots filled = slots;
  definition->fill(document(), getSpot(), filled, lacking);
  document().edit(*this)->slots = std::move(filled);
  takeMembers(slots.ids());
}

// What has gone from a member into something outside, as a door that is moved into another wall, leaves the group. So
// all groups of the type lose it; but what has left another one at the same time stays where it has gone.
bool ElementGroup::releaseMoved(ADocument& document, const std::vector<ElementId>& changed) const {
  const Shared<Definition> definition = document.at<ElementGroupType>(typeId).definition;
  const std::vector<int> lost = definition->findMoved(document, getPlace(), changed);
  if (lost.empty()) return false;
  std::vector<ElementId> left;
  for (const ElementGroup* each : groupsOf(document, typeId)) {
    const ElementGroup& group = *each;
    for (int i : definition->findMoved(document, group.slots, group.getSpot())) {
      const Element& moved = *document.find(group.slots[i].id);
      document.edit(group)->slots.set(i, {});
      if (moved.groupId == group.id()) document.edit(moved)->groupId = {};
    }
    for (int i : lost)
      if (i < group.slots.size()) left.push_back(group.slots[i].id);
  }
  document.remove(left);
  return true;
}

std::vector<Definition::Seen> ElementGroup::getSeen() const {
  std::vector<Definition::Seen> all;
  all.push_back(seen_.same());
  return all;
}

void ElementGroup::conform() const {
  ADocument& d = document();
  Repeated& repeated = d.overview<Repeated>();
  if (const auto* type = d.find<ElementGroupType>(typeId)) {
    const std::vector<ElementId> changed = repeated.changedIn(id());
    Shared<Definition> definition = type->definition;
    if (d.isModifiable()) {
      const auto isElsewhere = [&](int i) -> bool {
        return findFirstOf(d, typeId, [&](auto& g) { return i < g.slots.size() && d.find(g.slots[i].id); });
      };
      definition = Definition::withoutDeleted(definition, getPlace(), isElsewhere);
      if (releaseMoved(d, changed)) definition = Definition::withoutDeleted(definition, getPlace(), isElsewhere);
    }
    if (d.isModifiable()) findLevels(*definition);
    const bool isNew = !knowsItsMembers();
    Definition::Conformed now = Definition::conform(*this, definition, getPlace(), changed);
    if (!now.definition.isSameAs(type->definition)) type->define(now.definition);
    std::vector<ElementId> joining;  // some may have left another group
    std::ranges::copy_if(changed, std::back_inserter(joining),
                         [&](ElementId member) { return seen_.slots.names(member); });
    if (now.slots) {
      now.slots->eachUnlike(slots, [&](int i) { joining.push_back((*now.slots)[i].id); });
      d.edit(*this)->slots = std::move(*now.slots);
    }
    if (d.isModifiable()) {
      takeMembers(joining);
      std::erase_if(joining, [&](ElementId member) { return std::ranges::binary_search(changed, member); });
      leaveFootings(isNew ? slots.ids() : joining, isNew);  // those that somebody has drawn here stay
    }
  }
  repeated.settle(id());
}

// All groups follow what one of them has changed.
void ElementGroupType::regenerate(ADocument& document) const {
  for (const ElementGroup* group : groupsOf(document, id())) group->regenerate(document);
}

// Its members become those of the group in which it stands.
void ElementGroup::dissolve() const {
  for (ElementId id : getMemberIds()) document().edit(*document().find(id))->groupId = groupId;
  removeHere(document(), {id()});
}

// In a group, that is an edit of its type: what stands there for this one is dissolved in all of them.
std::vector<ElementId> ElementGroup::ungroup() const {
  ADocument& d = document();
  if (FailuresAccessor::settle(d) != Err::None) throw InvalidOperationException("");
  const std::vector<ElementId> members = getMemberIds();
  const auto* outer = d.find<ElementGroup>(groupId);
  if (!outer) return dissolve(), members;
  std::vector<std::pair<const ElementGroup*, const ElementGroup*>> all;  // each in its group
  int most = 0;
  const int place = outer->slots.numberOf(id());
  for (const ElementGroup* group : groupsOf(d, outer->typeId)) {
    const auto* inner = place >= 0 && place < group->slots.size() ? d.find<ElementGroup>(group->slots[place].id)
                                                                  : nullptr;
    if (inner) all.emplace_back(group, inner), most = std::max(most, inner->slots.size());
  }
  for (const auto& [group, inner] : all) {
    const Edit<ElementGroup> now = d.edit(*group);
    for (int i = 0; i < most; ++i) now->slots.appendOne(i < inner->slots.size() ? inner->slots[i] : Slot());
  }
  for (const auto& [group, inner] : all) inner->dissolve();
  // On the highest storey, another level stands for one that is missing there: another place says it better.
  const auto lacksAny = [](const auto& each) {
    return each.first->getDefinition()->lacksLevels(each.first->getSpot());
  };
  const auto like = std::ranges::find_if_not(all, lacksAny);
  (like == all.end() ? outer : like->first)->defineType();
  return members;
}

std::vector<ElementId> ElementGroupType::getPlacedInstances() const {
  std::vector<ElementId> ids;
  for (const ElementGroup* group : groupsOf(document(), id())) ids.push_back(group->id());
  return ids;
}

bool ElementGroupType::isIn(const Definition& definition) const {
  bool is = false;
  definition.readIds([&](ElementId named) {
    const auto* type = is ? nullptr : document().find<ElementGroupType>(named);
    is |= type && (type == this || isIn(*type->definition));
  });
  return is;
}

static void refuseCircle() { throw InvalidOperationException("A group cannot stand in itself."); }

// All groups follow. One that is changed may stand for others, which are somewhere else: so it is asked here.
void ElementGroupType::define(const Shared<Definition>& as) const {
  if (isIn(*as)) refuseCircle();
  document().edit(*this)->definition = as;
  regenerate(document());
}

// What its slots lack of what it had: in the slots that they had, as far as both sides know these. Gives the other
// ones.
static kvx::set<int> restore(const ElementGroup& was, const ElementGroup& now, Slots& slots,
                             FunctionRef<bool(ElementId)> isShared) {
  kvx::set<int> added;
  for (int i = 0; i < was.slots.size(); ++i) {
    const Element* e = now.document().find(was.slots[i].id);
    if (!e || e->groupId != now.id() || slots.names(e->id())) continue;
    if (isShared(e->id()) && i < slots.size() && slots[i].id == ElementId()) slots.set(i, {e->id()});
    else added.insert(i);
  }
  return added;
}

// Whoever was first to place a typical storey on another one has moved all groups to levels of their own. Where some
// are back on the levels on which it was drawn, as somebody else has them, they leave these again. Numbers of levels
// count in one definition alone: where that has given way, they are found anew.
void ElementGroupType::leaveLevelsAlike(const std::vector<const ElementGroup*>& groups) const {
  const auto hasLeft = [](const ElementGroup* group) { return group->levelId != ElementId(); };
  const auto isForMember = [&](const OwnLevel& own) {
    return std::ranges::any_of(groups, [&](const ElementGroup* group) {
      return own.number < group->slots.size() && group->slots[own.number].id != ElementId();
    });
  };
  const auto clashes = [&](const ElementGroup* group) { return std::ranges::any_of(group->levels, isForMember); };
  const auto back = std::ranges::find_if_not(groups, hasLeft);
  const Level* ground = nullptr;
  if (back == groups.end()) {
    if (std::ranges::none_of(groups, clashes)) return;
  } else {
    if (std::ranges::none_of(groups, hasLeft)) return;
    ground = findGround(Definition::of(document(), (*back)->slots, (*back)->getTrf()));
    if (!ground) return;
  }
  for (const ElementGroup* group : groups) {
    const Edit<ElementGroup> writable = document().edit(*group);
    writable->levels.clear();
    if (hasLeft(group)) continue;
    writable->levelId = ground->id();
    writable->origin = group->origin - XYZ(0, 0, ground->elevation);
  }
}

// What has been added here stands beyond what the others have added, and beyond all that has a number in the type.
void ElementGroupType::reunite(FunctionRef<const ElementGroup*(ElementId)> asItWasHere,
                               FunctionRef<bool(ElementId)> isShared) const {
  ADocument& d = document();
  const std::vector<const ElementGroup*> groups = groupsOf(d, id());
  if (groups.empty()) return;
  const ElementGroup* lowest = nullptr;  // of those that both know: it has all, also the footings
  for (const ElementGroup* g : groups)
    if (isShared(g->id()) && (!lowest || g->getTrf().origin.z < lowest->getTrf().origin.z - geo::kNear)) lowest = g;
  const ElementGroup& first = lowest ? *lowest : *groups[0];
  leaveLevelsAlike(groups);
  std::vector<Slots> slots;
  kvx::set<int> added;  // slots
  int end = definition->size();
  for (const ElementGroup* group : groups) {
    Slots& own = slots.emplace_back(group->slots);
    for (int i = 0; i < own.size(); ++i)
      if (own[i].id != ElementId() && !d.find(own[i].id)) own.set(i, {});
    if (const ElementGroup* was = asItWasHere(group->id()))
      for (const int i : restore(*was, *group, own, isShared)) added.insert(i);
    end = std::max(end, own.size());
    for (const OwnLevel& level : group->levels) end = std::max(end, level.number + 1);
    d.overview<Repeated>().enlist(group->id(), group->seen_.slots, {});
    group->seen_ = {};
  }
  std::vector<ElementId> left;  // the others get their own
  for (std::size_t g = 0; g < groups.size(); ++g) {
    const ElementGroup* was = asItWasHere(groups[g]->id());
    if (!was && isShared(groups[g]->id())) continue;
    for (const int i : added) {
      const Slots& from = was ? was->slots : groups[g]->slots;
      const ElementId id = i < from.size() ? from[i].id : ElementId();
      if (!d.find(id) || (was && slots[g].names(id))) continue;
      slots[g].forget(id);
      if (groups[g] != &first) left.push_back(id);
      while (groups[g] == &first && slots[g].size() < end) slots[g].appendOne({});
      if (groups[g] == &first) slots[g].appendOne({id});
    }
  }
  const auto put = [&](const ElementGroup& group, Slots now) {
    if (!(now == group.slots)) d.edit(group)->slots = std::move(now);
    group.takeMembers(group.slots.ids());
  };
  removeHere(d, left);
  for (std::size_t g = 0; g < groups.size(); ++g)
    if (groups[g] == &first) put(first, slots[g]);
  const Shared<Definition> made = Definition::of(d, first.slots, first.getSpot());
  for (const ElementGroup* group : groups) group->findLevels(*made);
  for (std::size_t g = 0; g < groups.size(); ++g) {
    if (groups[g] == &first) continue;
    made->follow(d, groups[g]->getSpot(), slots[g], first.slots);
    put(*groups[g], slots[g]);
  }
  if (!isIn(*made)) define(made);  // else each has put one group into another: see findEndless
}

// No group of it is left, and it names the levels on which it was drawn. The first one that comes stands there for a
// moment, so that it leaves them. Only who stands somewhere can tell on which level that is: a lamp has that of its
// slab, and a group within this one has levels of its own.
void ElementGroupType::leaveLevelsFor(const ElementGroup& first) const {
  ADocument& d = document();
  const double z = first.getTrf().origin.z;
  const Level *ground = definition->getLevels().empty() ? findGround(*definition) : nullptr,
              *own = d.find<Level>(first.levelId), *there = own ? own : findLevelBelow(d, z);
  if (!ground || there == ground) return;
  const Edit<ElementGroup> group = d.edit(first);
  const ElementId levelId = std::exchange(group->levelId, {});
  const XYZ origin = std::exchange(group->origin, XYZ(first.origin.get_X(), first.origin.get_Y(), ground->elevation));
  group->levels.clear();
  group->placeMembers();
  leaveLevels();
  const std::vector<ElementId> placed = std::exchange(group->slots, {}).ids();
  removeHere(d, placed);
  group->levelId = levelId, group->origin = origin;
  group->levels.clear();
}

void ElementGroupType::replaceMembers(const ElementGroup& group) const {
  const std::vector<ElementId> former = group.slots.ids();
  const ElementGroup* other = findFirstOf(document(), id());
  if (other) leaveLevelsToRise(group.getTrf().origin.z - other->getTrf().origin.z);
  const Edit<ElementGroup> writable = document().edit(group);
  Parent::applyTo(group);
  if (!other) leaveLevelsFor(group);
  group.standByItself(*definition);
  writable->placeMembers();
  document().remove(former);
}

bool ElementGroup::isLike(const Element& state) const { return typeId == state.typeId; }
void ElementGroup::becomeLike(const Element& state) const {
  document().at<ElementGroupType>(state.typeId).replaceMembers(*this);
}

// In a group or an array, all that stand for this one follow.
void ElementGroupType::applyTo(const Element& e) const {
  if (FailuresAccessor::settle(document()) != Err::None) throw InvalidOperationException("");
  document().overview<Repeated>().eachAround(e.id(), [&](const Element& around) {
    const auto* outer = document().find<ElementGroupType>(around.typeId);
    if (outer && (outer == this || outer->isIn(*definition))) refuseCircle();
  });
  replaceMembers(static_cast<const ElementGroup&>(e));
}

ElementId ElementGroupType::placeGroupAtLocation(const XYZ& location) const {
  const ElementGroup* other = findFirstOf(document(), id());
  if (other) leaveLevelsToRise(location.get_Z() - other->getTrf().origin.z);
  const auto group = document().add<ElementGroup>();
  group->typeId = id();
  group->origin = location;
  if (!other) {
    leaveLevelsFor(*group);
    group->standByItself(*definition);
  } else if (other->levelId != ElementId()) group->standAsMuchHigherAs(*other);
  group->placeMembers();
  if (group->slots.ids().empty()) throw InvalidOperationException("Nothing is left of what the group consisted of.");
  return group->id();
}

}  // namespace Vantrel::Engine
