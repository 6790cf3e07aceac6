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
  for (const auto& [type, assemblies] : changed)
    for (const AssemblyInstance* a : assemblies)
      for (const TableView* about : document_.users<&TableView::targetId>(a->id()))
        if (const auto* table = cast<AssemblyTable>(about)) table->write();
  return {};
}

// Those of the type that have not changed are alike, and keep it.
void Likeness::regroup(const AssemblyType& type, const Instances& changed) {
  std::vector<Instances> groups;
  Instances added;  // copies, which it does not know yet
  for (const AssemblyInstance* a : changed)
    if (type.instanceIds.find(a->id()) == type.instanceIds.end()) added.push_back(a);
  if (!added.empty()) assign(added, type);
  kvx::set<ElementId> changedIds;
  for (const AssemblyInstance* a : changed) changedIds.insert(a->id());
  const auto same = std::find_if(type.instanceIds.begin(), type.instanceIds.end(),
                                 [&](ElementId id) { return changedIds.find(id) == changedIds.end(); });
  if (same != type.instanceIds.end()) groups.push_back({&document_.at<AssemblyInstance>(*same)});
  const bool isKept = !groups.empty();
  for (const AssemblyInstance* a : changed) {
    const auto like = std::find_if(groups.begin(), groups.end(),
                                   [&](const Instances& g) { return areAlike(*g[0], *a); });
    if (like == groups.end()) groups.push_back({a});
    else like->push_back(a);
  }
  for (std::size_t i = isKept ? 1 : 0; i < groups.size(); ++i) {
    const AssemblyType* other = findTypeFor(*groups[i][0], type);
    if (!other && i == 0) continue;
    if (i == 0 && type.id() < other->id()) {  // the elder one stays, which users may have named
      Instances others;
      for (ElementId id : other->instanceIds) others.push_back(&document_.at<AssemblyInstance>(id));
      assign(others, type);
      document_.remove({other->id()});
      continue;
    }
    if (!other) {
      const auto made = document_.add<AssemblyType>();
      made->name = type.name;
      makeNameUnique(*made);
      other = &*made;
    }
    assign(groups[i], *other);
    enter(*other);
  }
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
  const Edit<AssemblyType> writable = document_.edit(type);
  for (const AssemblyInstance* a : assemblies) {
    if (const auto* former = document_.find<AssemblyType>(a->typeId); former && former != &type)
      document_.edit(*former)->instanceIds.erase(a->id());
    writable->instanceIds.insert(a->id());
    if (!(a->typeId == type.id())) document_.edit(*a)->typeId = type.id();
  }
}

}  // namespace Vantrel::Engine
