// A merge decides element by element, but one fact stands in several: a wall and its doors, a type and its walls. So
// whatever comes back, stays or goes takes along what belongs to it.
#include "engine/connectors/joints.h"
#include "engine/elements/fieldTypes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/groups/ElementGroup.h"
#include "engine/worksharing/Exchange.h"

namespace Vantrel::Engine {

// Who can do without others, as a view without what it hides, calls nobody back: see LinkRole. Nor does what a rule
// makes, whose names follow from others.
static bool isNeed(const Element& user, const Field& link) {
  const LinkRole& role = link.role();
  return role.dies || role.holds || (!role.spares && user.getNeeded() != Needed::ByItsWhole);
}
// A group or an array needs what its members need.
template<class F> static void eachNeed(const Element& e, F f) {
  const auto isSuch = [](const Element& member, const Field& link) { return isNeed(member, link); };
  for (const Field& link : e.getRuntimeClass().links) {
    if (!isNeed(e, link)) continue;
    if (link.type != &fieldType<Shared<Definition>>()) link.eachId(e, f);
    else (*static_cast<const Shared<Definition>*>(link.of(e)))->eachId(isSuch, f);
  }
}

// Whether it goes when all of these do.
static bool isLostWith(const Element& e, const Field& link, FunctionRef<bool(ElementId)> goes) {
  if (link.role().dies || link.traits.link == Link::Measures) return true;
  return link.traits.link != Link::Remarks && !e.outlives(goes);
}

static void strike(Element& e, const Field& link, const std::set<ElementId>& gone) {
  link.type->mapIds(link.of(e), [&](ElementId id) { return gone.contains(id) ? ElementId() : id; });
}

// --- what was deleted here

void CentralFile::Exchange::findDeleted() {
  for (const auto& [id, content] : known_)
    if (content && !document_.find(ElementId(id))) deleted_.insert(ElementId(id));
}

Owner<Element> CentralFile::Exchange::readTheirs(ElementId id) const {
  Statement row(db(), "SELECT class, data FROM element WHERE id = ?");
  row.bind(1, id.get_IntegerValue());
  return row.step() ? stored_->read(row.number(0), row.bytes(1)) : nullptr;
}

// What is brought together place by place: the members of groups, and what is joined to a duct.
static FieldSet placesIn(const ARuntimeClass& c) {
  static const std::vector<FieldSet> known = [] {
    std::vector<FieldSet> all;
    for (const auto& c : ARuntimeClass::all()) {
      const bool isGroupType = c->isKindOf(classOf<ElementGroupType>());
      all.push_back(0);
      for (const Field& f : c->links)
        if (f.type == &fieldType<Slots>() || f.type == &fieldType<Arr<OwnConnector>>() ||
            (isGroupType && f.type == &fieldType<Shared<Definition>>()))
          all.back() |= f.bit;
    }
    return all;
  }();
  return known[std::size_t(c.number)];
}
static void swapPlaces(Element& a, Element& b) {
  const FieldSet places = placesIn(a.getRuntimeClass());
  for (const Field& f : a.getRuntimeClass().links)
    if (f.bit & places) f.type->swap(f.of(a), f.of(b));
}

std::optional<std::uint64_t> CentralFile::Exchange::contentApart(const Element& e, Writer& data) {
  const ARuntimeClass& c = e.getRuntimeClass();
  const FieldSet places = placesIn(c);
  if (!places || c.differences(e, *c.prototype, places) == 0) return {};
  const Owner<Element> bare = ARuntimeClass::copyOf(e), none = c.create();
  swapPlaces(*bare, *none);
  return contentOf(*bare, data);
}
std::uint64_t CentralFile::Exchange::apart(const Element& e) {
  const auto content = contentApart(e, data_);
  return content ? *content : contentOf(e, data_);
}
Arr<KnownElement> CentralFile::Exchange::contentsApart(const ADocument& document) {
  Arr<KnownElement> all;
  Writer data;
  document.elements().each([&](const Element& e) {
    if (const auto content = isPersonal(e) ? std::nullopt : contentApart(e, data))
      all.appendOne({e.id().get_IntegerValue(), *content});
  });
  return all;
}

// Whoever deletes an element strikes it from all that name it. That is no change of these.
bool CentralFile::Exchange::isOnlyStruck(const Element& here, const Element& theirs, std::uint64_t before) {
  if (deleted_.empty()) return false;
  const Owner<Element> was = ARuntimeClass::copyOf(here), named = ARuntimeClass::copyOf(theirs),
                       struck = ARuntimeClass::copyOf(theirs);
  const FieldSet places = placesIn(here.getRuntimeClass());
  for (const Field& f : here.getRuntimeClass().links) {
    if (f.bit & places) continue;
    strike(*struck, f, deleted_);
    if (!f.equal(here, *struck)) return false;
    f.type->swap(f.of(*was), f.of(*named));
  }
  return apart(*was) == before;
}

// What a door reports of its wall, nobody has done: both sides work it out again. Lets it be what another state of the
// door reports. False: it reports nothing.
static bool reportAs(const ADocument& document, Element& e, const FamilyInstance* other) {
  auto* const instance = dynamic_cast<FamilyInstance*>(&e);
  const auto* type = instance ? document.find<FamilySymbol>(instance->typeId) : nullptr;
  const auto* family = type ? document.find<Family>(type->familyId) : nullptr;
  if (!family || !other || family->reportingParams.empty()) return false;
  const auto follows = [&](const auto& value) {
    return family->isReporting(value.first) || family->isDeterminedByFormula(value.first);
  };
  ParameterValues::Value values;
  for (const auto& value : *instance->boundParameters)
    if (!follows(value)) values.insert(value);
  for (const auto& value : *other->boundParameters)
    if (follows(value)) values.insert(value);
  instance->boundParameters = values;
  return true;
}

// What it becomes where it was changed here; null: it stays. The others' change stands, if they have made any.
Owner<Element> CentralFile::Exchange::merge(const Element& here, Owner<Element> theirs, std::uint64_t before,
                                            std::uint64_t now) {
  const ElementId id = here.id();
  if (&here.getRuntimeClass() != &theirs->getRuntimeClass()) return theirs;
  const auto known = std::ranges::lower_bound(*copy_.knownApart, id.get_IntegerValue(), {}, &KnownElement::id);
  const bool isKnown = known != copy_.knownApart->end() && known->id == id.get_IntegerValue();
  const std::uint64_t bare = isKnown ? known->content : before;
  const auto reportsOnly = [&] {  // here
    const Owner<Element> was = ARuntimeClass::copyOf(here);
    return reportAs(document_, *was, cast<FamilyInstance>(theirs.ptr())) && apart(*was) == bare;
  };
  if (apart(here) == bare || isOnlyStruck(here, *theirs, bare) || reportsOnly())
    return now == before ? nullptr : std::move(theirs);
  if (now != before && apart(*theirs) == bare) {
    Owner<Element> both = ARuntimeClass::copyOf(here);
    swapPlaces(*both, *theirs);
    return both;
  }
  lost_.insert(id);
  return theirs;
}

// The same when it is given, or borrowed. Who was set free before, as the members of a group that is dissolved, has
// been changed: the others would delete it, too.
static void strikeWhatIsGone(const ADocument& document, Element& e) {
  for (const Field& f : e.getRuntimeClass().links)
    f.type->mapIds(f.of(e), [&](ElementId id) {
      return f.role().dies || id.get_IntegerValue() < 0 || document.find(id) ? id : ElementId();
    });
}

bool CentralFile::Exchange::isOnlyStruck(const Element& e, std::uint64_t content) const {
  const Owner<Element> theirs = readTheirs(e.id());
  return theirs && &theirs->getRuntimeClass() == &e.getRuntimeClass() && isNobodysChange(*theirs, e, content);
}
bool CentralFile::Exchange::isNobodysChange(const Element& before, const Element& now) {
  Writer data;
  return isNobodysChange(before, now, contentOf(now, data));
}
bool CentralFile::Exchange::isNobodysChange(const Element& before, const Element& now, std::uint64_t content) {
  const Owner<Element> struck = ARuntimeClass::copyOf(before);
  strikeWhatIsGone(now.document(), *struck);
  Writer data;
  if (contentOf(*struck, data) == content) return true;
  return reportAs(now.document(), *struck, cast<FamilyInstance>(&now)) && contentOf(*struck, data) == content;
}

// Groups pass on what is edited in one place, and carry their members. So a room that was moved, or whose type was
// edited, is no reason to bring back what was deleted here in all rooms; nor is such an edit one to bring back a room.
bool CentralFile::Exchange::isRepeated(ElementId id) {
  const Owner<Element> row = readTheirs(id);
  const Element& theirs = *row;
  const auto placesOf = [&](ElementId type) {
    const auto* known = document_.find<ElementGroupType>(type);
    return known ? known->getPlacedInstances() : std::vector<ElementId>();
  };
  const auto isChanged = [&](ElementId id) { return changedThere_.contains(id); };
  if (const auto* group = cast<ElementGroup>(&theirs)) {
    const std::vector<ElementId> others = placesOf(group->typeId);
    return !others.empty() && std::ranges::all_of(others, [&](ElementId other) {
      return isChanged(other) || !known_.contains(other.get_IntegerValue());
    });
  }
  const Owner<Element> whole = theirs.groupId == ElementId() ? nullptr : readTheirs(theirs.groupId);
  const auto* group = cast<ElementGroup>(whole.ptr());
  if (!group) return false;
  if (!document_.find(theirs.groupId))
    return !placesOf(group->typeId).empty();  // it comes with its group or not at all
  const int slot = group->slots.numberOf(id);
  if (slot < 0) return false;
  const auto [known, isNew] = repeated_.try_emplace({group->typeId, slot}, !isChanged(group->typeId));
  if (isNew && !known->second)
    for (const ElementId place : placesOf(group->typeId)) {
      const Owner<Element> there = readTheirs(place);
      const auto* other = cast<ElementGroup>(there.ptr());
      const ElementId twin = other && slot < other->slots.size() ? other->slots[slot].id : ElementId();
      known->second |= twin != ElementId() && !isChanged(twin);
    }
  return known->second;
}

// What others have given needs something that was deleted here: so that comes back, and with it all that went with it.
void CentralFile::Exchange::bringBack(std::vector<ElementId> given, const std::vector<ElementId>& changed) {
  if (deleted_.empty()) return;
  const std::set<ElementId> went = deleted_;
  std::vector<ElementId> back;
  const auto revive = [&](ElementId id) {
    Owner<Element> theirs = deleted_.contains(id) ? readTheirs(id) : nullptr;
    if (!theirs) return;
    deleted_.erase(id);
    put(id, std::move(theirs));
    back.push_back(id);
    given.push_back(id);
  };
  std::multimap<ElementId, ElementId> users;  // among what went
  const auto reviveWhatWentWith = [&](ElementId id) {
    if (users.empty())
      for (const ElementId other : went)
        if (const Owner<Element> e = readTheirs(other))
          for (const Field& f : e->getRuntimeClass().links)
            f.eachId(*e, [&](ElementId used) {
              if (went.contains(used)) users.emplace(used, other);
            });
    const auto [first, last] = users.equal_range(id);
    for (auto user = first; user != last; ++user) {
      const Owner<Element> row = deleted_.contains(user->second) ? readTheirs(user->second) : nullptr;
      if (!row) continue;
      const Owner<Element> e = document_.sample(row->getRuntimeClass());
      row->getRuntimeClass().swapFields(*e, *row);
      bool isLost = false;
      for (const Field& f : e->getRuntimeClass().links)
        f.eachId(*e, [&](ElementId used) {
          isLost |= used == id && isLostWith(*e, f, [&](ElementId other) { return went.contains(other); });
        });
      if (isLost) revive(user->second);
    }
  };
  for (const ElementId id : changed) revive(id);
  for (std::size_t i = 0; i < given.size(); ++i) {
    const ElementId id = given[i];
    if (went.contains(id)) reviveWhatWentWith(id);
    if (const Element* e = document_.find(id)) {
      std::vector<ElementId> needed;
      eachNeed(*e, [&](ElementId used) { needed.push_back(used); });
      for (const ElementId used : needed) revive(used);
    }
  }
  back_.insert(back.begin(), back.end());
  if (!back.empty()) nameAgain(went);
}

// Who lost a name by that deletion alone gets it back, and keeps all else.
void CentralFile::Exchange::nameAgain(const std::set<ElementId>& went) {
  for (const ElementId id : own_) {
    const Element* here = document_.find(id);
    const Owner<Element> theirs = here ? readTheirs(id) : nullptr;
    if (!theirs || &theirs->getRuntimeClass() != &here->getRuntimeClass()) continue;
    const Owner<Element> struck = ARuntimeClass::copyOf(*theirs);
    if (const auto* group = cast<ElementGroup>(here)) {  // it may have lost and got others
      const Slots& named = static_cast<const ElementGroup&>(*theirs).slots;
      for (int i = 0; i < std::min(named.size(), group->slots.size()); ++i)
        if (group->slots[i].id == ElementId() && back_.contains(named[i].id))
          document_.edit(*group)->slots.set(i, named[i]);
    }
    for (const Field& f : theirs->getRuntimeClass().links) {
      strike(*struck, f, went);
      strike(*theirs, f, deleted_);
      if (f.equal(*here, *struck) && !f.equal(*struck, *theirs))
        f.type->swap(f.of(*document_.edit(*here)), f.of(*theirs));
    }
  }
}

// --- what was deleted there

// Something new or changed here needs it: so it stays, with all that went with it, and is given again. Gives the
// others.
std::vector<ElementId> CentralFile::Exchange::keep(const std::vector<ElementId>& gone) {
  const std::set<ElementId> went(gone.begin(), gone.end());
  std::set<ElementId> going = went;
  if (gone.empty()) return {};
  const auto goes = [&](ElementId id) { return went.contains(id); };
  std::vector<ElementId> kept;
  const auto stay = [&](ElementId id) {
    if (going.erase(id)) kept.push_back(id);
  };
  const auto keepNeeds = [&](const Element& e) {
    std::set<ElementId> noted;  // who only speaks of it goes with it
    for (const geo::Reference& of : e.getNoted())
      if (!of.path.empty() && going.contains(of.path[0])) noted.insert(of.path[0]), notes_[e.id()].insert(of.path[0]);
    eachNeed(e, [&](ElementId used) {
      if (going.contains(used) && !noted.contains(used)) stay(used);
    });
  };
  const auto goesWithItsGroup = [&](const Element& e) {
    const auto* group = goes(e.groupId) ? document_.find<ElementGroup>(e.groupId) : nullptr;
    const auto* type = group ? document_.find<ElementGroupType>(group->typeId) : nullptr;
    if (!type) return false;
    const std::vector<ElementId> all = type->getPlacedInstances();
    return !std::ranges::all_of(all, goes);
  };
  for (const ElementId id : own_)
    if (const Element* e = goes(id) ? nullptr : document_.find(id); e && !goesWithItsGroup(*e)) keepNeeds(*e);
  for (std::size_t i = 0; i < kept.size(); ++i) {
    keepNeeds(*document_.find(kept[i]));
    document_.elements().eachUser(kept[i], [&](const Element& user, const Field& f) {
      const auto known = known_.find(user.id().get_IntegerValue());
      if (going.contains(user.id()) && isLostWith(user, f, goes)) stay(user.id());
      else if (known != known_.end()) known->second = 0;  // there it does not name that any more
    });
  }
  kept_.insert(kept.begin(), kept.end());
  return {going.begin(), going.end()};
}

// A rule may have taken it from one place of a group alone, as a line from the grid of a storey that became lower. Then
// the others keep theirs.
void CentralFile::Exchange::partFromTwins(const std::vector<ElementId>& going) {
  const std::set<ElementId> all(going.begin(), going.end());
  std::map<std::pair<ElementId, int>, bool> known;  // by types of groups, and slots: whether one stays there
  for (const ElementId id : going) {
    const Element* e = document_.find(id);
    const auto* group = e && !all.contains(e->groupId) ? document_.find<ElementGroup>(e->groupId) : nullptr;
    const int slot = group ? group->slots.numberOf(id) : -1;
    if (slot < 0) continue;
    const auto [stays, isNew] = known.try_emplace({group->typeId, slot}, false);
    if (isNew)
      for (const ElementId twin : group->getTwins(id)) {
        const auto there = known_.find(twin.get_IntegerValue());
        stays->second |= !all.contains(twin) && document_.find(twin) && there != known_.end() && there->second != 0;
      }
    if (stays->second) document_.edit(*e)->groupId = {};
  }
}

// --- where both sides have worked on groups of one type

// One of these is brought together as all other elements are, and the others become like it.
void CentralFile::Exchange::reunite(const std::vector<ElementId>& taken) {
  const auto typeOf = [&](ElementId id) {
    const Element* e = document_.find(id);
    if (e && !cast<ElementGroup>(e) && e->groupId != ElementId()) e = document_.find(e->groupId);
    const auto* group = cast<ElementGroup>(e);
    return group ? group->typeId : cast<ElementGroupType>(e) ? id : ElementId();
  };
  std::set<ElementId> theirs, types;
  for (const ElementId id : taken) theirs.insert(typeOf(id));
  theirs.erase(ElementId());
  if (theirs.empty()) return;
  for (const auto* own : {&own_, &both_})
    for (const ElementId id : *own)
      if (const ElementId type = typeOf(id); theirs.contains(type)) types.insert(type);
  for (const ElementId type : types)
    document_.at<ElementGroupType>(type).reunite(
        [&](ElementId group) -> const ElementGroup* {
          const auto known = gaveWay_.find(group);
          return known == gaveWay_.end() ? nullptr : static_cast<const ElementGroup*>(known->second.ptr());
        },
        [&](ElementId id) { return known_.contains(id.get_IntegerValue()); });
}

}  // namespace Vantrel::Engine
