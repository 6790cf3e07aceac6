#include "engine/assemblies/Likeness.h"
#include "engine/assemblies/AssemblyDifference.h"
#include "engine/assemblies/AssemblyTable.h"
#include "engine/assemblies/MemberShapes.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

static bool areAlike(const AssemblyInstance& a, const AssemblyInstance& b) {
  return compareAssemblyInstances(a, b).kind == AssemblyDifference::Kind::None;
}

Likeness::Likeness(ADocument& document) : document_(document) {
  document.elements().each(classOf<AssemblyType>(), [&](const Element& e) { unknown_.insert(e.id()); });
}

void Likeness::gone(const Element& e) {
  open_.erase(e.id());
  unknown_.erase(e.id());
  const auto entry = entries_.find(e.id().get_IntegerValue());
  if (entry == entries_.end()) return;
  const auto [from, to] = types_.equal_range(entry->second);
  for (auto i = from; i != to; ++i)
    if (i->second == e.id()) {
      types_.erase(i);
      break;
    }
  entries_.erase(entry);
}

const AssemblyInstance* Likeness::anyOf(const AssemblyType& type) const {
  return type.instanceIds.empty() ? nullptr : document_.find<AssemblyInstance>(*type.instanceIds.begin());
}

void Likeness::enter(const AssemblyType& type) {
  gone(type);
  const AssemblyInstance* instance = anyOf(type);
  if (!instance) return;
  const std::size_t hash = MemberShapes(*instance).hash();
  types_.insert({hash, type.id()});
  entries_[type.id().get_IntegerValue()] = hash;
}

std::vector<ElementId> Likeness::hold(bool) {
  const kvx::set<ElementId> open = std::exchange(open_, {});
  joined_.clear();                         // of a time that has failed
  std::map<ElementId, Instances> changed;  // by their types
  for (ElementId id : open)
    if (const auto* assembly = document_.find<AssemblyInstance>(id)) changed[assembly->typeId].push_back(assembly);
  if (!document_.isModifiable()) {  // after an undo, say: their types are what they were
    for (const auto& [type, assemblies] : changed) unknown_.insert(type);
    return {};
  }
  for (const auto& [type, assemblies] : changed) unknown_.erase(type);
  for (ElementId id : std::exchange(unknown_, {}))
    if (const auto* type = document_.find<AssemblyType>(id)) enter(*type);
  for (const auto& [type, assemblies] : changed)
    if (const auto* known = document_.find<AssemblyType>(type)) regroup(*known, assemblies);
  while (!joined_.empty()) list(document_.at<AssemblyType>(joined_.begin()->first));
  for (const auto& [type, assemblies] : changed)
    for (const AssemblyInstance* a : assemblies)
      for (const TableView* about : document_.users<&TableView::targetId>(a->id()))
        if (const auto* table = cast<AssemblyTable>(about)) table->write();
  return {};
}

// Those of the type that have not changed are alike, and keep it.
void Likeness::regroup(const AssemblyType& type, const Instances& changed) {
  list(type);
  Instances added;  // copies, which it does not know yet
  for (const AssemblyInstance* a : changed)
    if (type.instanceIds.find(a->id()) == type.instanceIds.end()) added.push_back(a);
  if (!added.empty()) assign(added, type), list(type);
  kvx::set<ElementId> changedIds;
  for (const AssemblyInstance* a : changed) changedIds.insert(a->id());
  const auto same = std::find_if(type.instanceIds.begin(), type.instanceIds.end(),
                                 [&](ElementId id) { return changedIds.find(id) == changedIds.end(); });
  std::vector<Instances> groups;
  std::unordered_multimap<std::size_t, std::size_t> places;  // of groups, by what their members are
  const auto sort = [&](const AssemblyInstance* a) {
    const std::size_t hash = MemberShapes(*a).hash();
    const auto [from, to] = places.equal_range(hash);
    const auto like = std::find_if(from, to, [&](const auto& place) { return areAlike(*groups[place.second][0], *a); });
    if (like != to) return groups[like->second].push_back(a);
    places.insert({hash, groups.size()});
    groups.push_back({a});
  };
  const bool isKept = same != type.instanceIds.end();
  if (isKept) sort(&document_.at<AssemblyInstance>(*same));
  for (const AssemblyInstance* a : changed) sort(a);
  for (std::size_t i = isKept ? 1 : 0; i < groups.size(); ++i) {
    const AssemblyType* other = findTypeFor(*groups[i][0], type);
    if (!other && i == 0) continue;
    if (i == 0 && type.id() < other->id()) {  // the elder one stays, which users may have named
      Instances others;
      list(*other);
      for (ElementId id : other->instanceIds) others.push_back(&document_.at<AssemblyInstance>(id));
      assign(others, type);
      document_.remove({other->id()});
      continue;
    }
    if (other) {
      assign(groups[i], *other);
      continue;
    }
    const auto made = document_.add<AssemblyType>();
    made->name = type.name;
    makeNameUnique(*made);
    assign(groups[i], *made);
    list(*made);
    enter(*made);
  }
  list(type);
  if (type.instanceIds.empty()) document_.remove({type.id()});
  else enter(type);
}

const AssemblyType* Likeness::findTypeFor(const AssemblyInstance& assembly, const AssemblyType& former) const {
  const auto [from, to] = types_.equal_range(MemberShapes(assembly).hash());
  for (auto i = from; i != to; ++i) {
    const auto* type = document_.find<AssemblyType>(i->second);
    const AssemblyInstance* other = type && type != &former ? anyOf(*type) : nullptr;
    if (other && areAlike(*other, assembly)) return type;
  }
  return nullptr;
}

void Likeness::assign(const Instances& assemblies, const AssemblyType& type) {
  Instances& joined = joined_[type.id()];
  for (const AssemblyInstance* a : assemblies) {
    joined.push_back(a);
    if (!(a->typeId == type.id())) document_.edit(*a)->typeId = type.id();
  }
}

// Its list is long where many are alike: it is written once, not for each of them.
void Likeness::list(const AssemblyType& type) {
  kvx::set<ElementId> now;
  for (const ElementId id : type.instanceIds) {
    const auto* a = document_.find<AssemblyInstance>(id);
    if (!a || a->typeId == type.id()) now.insert(id);
  }
  if (const auto joined = joined_.find(type.id()); joined != joined_.end()) {
    for (const AssemblyInstance* a : joined->second)
      if (a->typeId == type.id()) now.insert(a->id());
    joined_.erase(joined);
  }
  if (!(now == type.instanceIds)) document_.edit(type)->instanceIds = std::move(now);
}

}  // namespace Vantrel::Engine
