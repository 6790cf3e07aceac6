/*
 * Gives assemblies their types by what they consist of. changed, gone and reshaped mostly take
 * notes; the work waits for hold, which enters types under the hash of their assemblies, regroups
 * assemblies that have changed, settles types that have lost some, and then renews lists and
 * sections. The hash only narrows the search, and compareAssemblyInstances decides. instances_ and
 * listed_ mirror the assemblies' typeId from both sides and have to change together, which is why
 * assign calls changed itself.
 */
#include "engine/assemblies/Likeness.h"
#include "engine/assemblies/AssemblyDifference.h"
#include "engine/assemblies/AssemblySection.h"
#include "engine/assemblies/AssemblyTable.h"
#include "engine/assemblies/MemberShapes.h"
#include "engine/document/names.h"
#include "engine/materials/MaterialElem.h"
#include "engine/parts/PartMaker.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

static bool areAlike(const AssemblyInstance& a, const AssemblyInstance& b) {
  return compareAssemblyInstances(a, b).kind == AssemblyDifference::Kind::None;
}

Likeness::Likeness(ADocument& document) : Holder(Turn::Likeness), document_(document) {
  // Types are only noted here and get their hash in the next hold. The assemblies are listed but
  // not opened, so they keep the types they have.
  document.each<AssemblyType>([&](const AssemblyType& e) { unknown_.insert(e.id()); });
  document.each<AssemblyInstance>([&](const AssemblyInstance& e) { changed(e); });
}

void Likeness::changed(const Element& e) {
  isRenamed_ |= cast<MaterialElem>(&e) || cast<ElementType>(&e) || cast<UnitsElem>(&e);
  if (cast<AssemblySection>(&e)) sections_.insert(e.id());
  if (!cast<AssemblyInstance>(&e)) return;
  // A reference into the list: an assembly that is new here starts with the default id, and the
  // assignment at the end updates the list through it.
  ElementId& type = listed_[e.id().get_IntegerValue()];
  // Changes of the members do not show in the type; they come in through check and reshaped.
  if (type == e.typeId) return;
  if (const auto former = instances_.find(type); former != instances_.end()) {
    former->second.erase(e.id());
    losers_.insert(type);
  }
  instances_[type = e.typeId].insert(e.id());
}

void Likeness::gone(const Element& e) {
  if (const auto listed = listed_.find(e.id().get_IntegerValue()); listed != listed_.end()) {
    instances_[listed->second].erase(e.id());
    losers_.insert(listed->second);
    listed_.erase(listed);
    open_.erase(e.id());
    return;
  }
  unknown_.erase(e.id());
  const auto entry = entries_.find(e.id().get_IntegerValue());
  if (entry == entries_.end()) return;
  // Several types can have one hash, so only the pair with this id may go, not all under the key.
  const auto [from, to] = types_.equal_range(entry->second);
  for (auto i = from; i != to; ++i)
    if (i->second == e.id()) {
      types_.erase(i);
      break;
    }
  entries_.erase(entry);
}

// Its neighbours have changed one of the members, as the next wall does in a corner, or what a member is a part of.
void Likeness::reshaped(ElementId id) {
  const auto open = [&](ElementId changed) {
    const Element* member = document_.find(changed);
    if (const auto* assembly = member ? document_.find<AssemblyInstance>(member->assemblyInstanceId) : nullptr)
      open_.insert(assembly->id());
  };
  open(id);
  // Parts made from the element change with it, and they may be in other assemblies than it is.
  for (const ElementId part : PartUtils::getAssociatedParts(document_, id, true, true)) open(part);
}

const AssemblyInstance* Likeness::anyOf(ElementId typeId) {
  const auto& all = instancesOf(typeId);
  return all.empty() ? nullptr : document_.find<AssemblyInstance>(*all.begin());
}

void Likeness::enter(const AssemblyType& type) {
  // Takes out the former hash first, so that a type is entered once at most.
  gone(type);
  // Any one of them will do, since assemblies of one type are alike.
  const AssemblyInstance* instance = anyOf(type.id());
  if (!instance) return;
  const std::size_t hash = MemberShapes(*instance).hash();
  types_.insert({hash, type.id()});
  entries_[type.id().get_IntegerValue()] = hash;
}

std::vector<ElementId> Likeness::hold(bool) {
  // Comes before open_ is taken, so that assemblies opened by this call are dealt with in the same
  // pass.
  if (!listed_.empty()) document_.tellReshaped();
  const bool isRenamed = std::exchange(isRenamed_, false);
  // The set is emptied before the work starts, so what the edits below open is kept for the next
  // pass.
  const kvx::set<ElementId> open = std::exchange(open_, {});
  std::map<ElementId, Instances> changed;  // by their types
  for (ElementId id : open)
    if (const auto* assembly = document_.find<AssemblyInstance>(id)) changed[assembly->typeId].push_back(assembly);
  // Nothing may be edited now. The types are noted to be entered again once a later pass can do
  // so.
  if (!document_.isModifiable()) {  // after an undo, say: their types are what they were
    for (const auto& [type, assemblies] : changed) unknown_.insert(type);
    losers_ = {}, sections_ = {};
    return {};
  }
  // These keep their former hash for now: regroup needs it to tell which group is still what the
  // type was.
  for (const auto& [type, assemblies] : changed) unknown_.erase(type);
  // Before any regrouping, for findTypeFor sees only types that are entered.
  for (ElementId id : std::exchange(unknown_, {}))
    if (const auto* type = document_.find<AssemblyType>(id)) enter(*type);
  for (const auto& [type, assemblies] : changed)
    if (const auto* known = document_.find<AssemblyType>(type)) regroup(*known, assemblies);
  // After regrouping, which adds losers of its own.
  for (ElementId id : std::exchange(losers_, {}))
    if (const auto* type = document_.find<AssemblyType>(id)) settle(*type);
  for (const auto& [type, assemblies] : changed)
    for (const AssemblyInstance* a : assemblies) {
      for (const TableView* about : document_.users<&TableView::targetId>(a->id()))
        if (const auto* table = cast<AssemblyTable>(about)) table->write();
      for (const Element* e : document_.users<&Element::assemblyInstanceId>(a->id()))
        if (cast<AssemblySection>(e)) sections_.insert(e->id());
    }
  // Last, when members and types are settled. As a set, it lets a section noted twice follow once.
  for (ElementId id : std::exchange(sections_, {}))
    if (const auto* section = document_.find<AssemblySection>(id)) section->follow();
  if (isRenamed) document_.each<AssemblyTable>([](const AssemblyTable& e) { e.write(); });
  return {};
}

// Those of the type that have not changed are alike, and keep it. Where all count as changed, as after a division that
// makes its parts anew, those come first that are what the type was, or else most of them.
void Likeness::regroup(const AssemblyType& type, Instances changed) {
  kvx::set<ElementId> changedIds;
  for (const AssemblyInstance* a : changed) changedIds.insert(a->id());
  const std::set<ElementId>& all = instancesOf(type.id());
  // One that has not changed speaks for the type as it was.
  const auto same = std::find_if(all.begin(), all.end(),
                                 [&](ElementId id) { return changedIds.find(id) == changedIds.end(); });
  std::vector<Instances> groups;
  // Holds positions in groups and not pointers, as the groups move in memory when more are added.
  std::unordered_multimap<std::size_t, std::size_t> places;  // of groups, by what their members are
  const auto sort = [&](const AssemblyInstance* a) {
    const std::size_t hash = MemberShapes(*a).hash();
    const auto [from, to] = places.equal_range(hash);
    // Comparing with the first of a group is enough, because the rest were found to be like it.
    const auto like = std::find_if(from, to, [&](const auto& place) { return areAlike(*groups[place.second][0], *a); });
    if (like != to) return groups[like->second].push_back(a);
    places.insert({hash, groups.size()});
    groups.push_back({a});
  };
  const bool isKept = same != all.end();
  // Sorted in first, it makes group 0 the one that keeps the type. With A unchanged, B still like
  // it and C different, the groups are {A, B} and {C}, and only C gets another type.
  if (isKept) sort(&document_.at<AssemblyInstance>(*same));
  for (const AssemblyInstance* a : changed) sort(a);
  if (!isKept) {
    const auto known = entries_.find(type.id().get_IntegerValue());
    const auto isAsBefore = [&](const Instances& group) {
      return known != entries_.end() && MemberShapes(*group[0]).hash() == known->second;
    };
    auto first = std::ranges::find_if(groups, isAsBefore);
    // Of groups of equal size the earlier one wins: sizes 1, 3, 3 give the second.
    if (first == groups.end()) first = std::ranges::max_element(groups, {}, &Instances::size);
    // From here on the positions in places no longer hold, so sort must not be used again.
    std::rotate(groups.begin(), first, first + 1);
  }
  for (std::size_t i = isKept ? 1 : 0; i < groups.size(); ++i) {
    const AssemblyType* other = findTypeFor(*groups[i][0], type);
    // No other type is like the leading group, so it simply keeps the one it has.
    if (!other && i == 0) continue;
    // Panels that become alike one after the other in one transaction keep their name: that of the elder type. A type
    // that was there before stays what it is: somebody may have ordered by it.
    if (i == 0 && type.id() < other->id() && isNew(*other)) {
      Instances others;
      // Copied first, because assign changes the very set that is gone through here.
      for (ElementId id : instancesOf(other->id())) others.push_back(&document_.at<AssemblyInstance>(id));
      assign(others, type);
      settle(*other);
      continue;
    }
    if (other) {
      assign(groups[i], *other);
      continue;
    }
    const auto made = document_.add<AssemblyType>();
    made->name = type.name;
    makeNameUnique(*made);
    // Before settle, which would remove a type without assemblies, and before enter, which needs
    // one to hash. Once entered, the type can be found for the groups and types that come after.
    assign(groups[i], *made);
    settle(*made);
    enter(*made);
  }
  // all is the live set, so it shows by now who has left. The hash is renewed for those who
  // stayed, and settle removes the type if nobody did.
  if (!all.empty()) enter(type);
  settle(type);
}

const AssemblyType* Likeness::findTypeFor(const AssemblyInstance& assembly, const AssemblyType& former) {
  const auto [from, to] = types_.equal_range(MemberShapes(assembly).hash());
  for (auto i = from; i != to; ++i) {
    const auto* type = document_.find<AssemblyType>(i->second);
    // The former type is passed over, as its entry may still tell what it was before the change.
    const AssemblyInstance* other = type && type != &former ? anyOf(type->id()) : nullptr;
    if (other && areAlike(*other, assembly)) return type;
  }
  return nullptr;
}

bool Likeness::isNew(const AssemblyType& type) const {
  const auto ofTypes = [](const ARuntimeClass& c) { return c.isKindOf(classOf<AssemblyType>()) ? kAllFields : 0; };
  bool is = false;
  document_.eachChanged(ofTypes, [&](const Element& e, bool isMade) { is |= isMade && &e == &type; });
  return is;
}

void Likeness::assign(const Instances& assemblies, const AssemblyType& type) {
  for (const AssemblyInstance* a : assemblies) {
    if (!(a->typeId == type.id())) document_.edit(*a)->typeId = type.id();
    // Updates the lists at once, as the steps that follow rely on them. Being told of the same
    // change again does nothing.
    changed(*a);
  }
}

void Likeness::settle(const AssemblyType& type) {
  const std::set<ElementId>& all = instancesOf(type.id());
  if (all.empty() && type.isAwaited()) return;
  if (all.empty()) return void(document_.remove({type.id()}));
  // While one of the named assemblies is still of the type, nothing is written, and the type stays
  // unchanged in the document.
  if (std::ranges::any_of(type.instanceIds, [&](ElementId id) { return all.contains(id); })) return;
  const auto writable = document_.edit(type);  // the eldest and the latest: of many, those go last that go one by one
  for (const ElementId id : {*all.begin(), *all.rbegin()}) writable->instanceIds.insert(id);
}

}  // namespace Vantrel::Engine
