// Which assemblies are alike. When one has changed and all else is up to date, it gets the type of those that it is
// like now, or one of its own. Tables about it are written anew then, too.
#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/document/Holder.h"

namespace Vantrel::Engine {

class Likeness final : public Holder {
public:
  explicit Likeness(ADocument& document);
  void check(const AssemblyInstance& assembly) { open_.insert(assembly.id()); }
  const std::set<ElementId>& instancesOf(ElementId typeId) { return instances_[typeId]; }
  const AssemblyInstance* anyOf(ElementId typeId);  // null: there is none
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void reshaped(ElementId id) override;
  std::vector<ElementId> hold(bool again) override;
private:
  using Instances = std::vector<const AssemblyInstance*>;
  void regroup(const AssemblyType& type, Instances changed);
  const AssemblyType* findTypeFor(const AssemblyInstance& assembly, const AssemblyType& former);
  bool isNew(const AssemblyType& type) const;  // made by the open transaction
  void assign(const Instances& assemblies, const AssemblyType& type);
  void enter(const AssemblyType& type);   // under what its assemblies are now
  void settle(const AssemblyType& type);  // it names one of its assemblies; without any it goes

  ADocument& document_;
  kvx::set<ElementId> open_, unknown_;  // assemblies to look at, and types that are not entered as they are now
  kvx::set<ElementId> losers_;          // types that have lost an assembly
  kvx::set<ElementId> sections_;        // that follow their assemblies
  bool isRenamed_ = false;              // a material or a type, or units are others: lists show them
  std::map<ElementId, std::set<ElementId>> instances_;  // by their types
  std::unordered_map<int, ElementId> listed_;           // of assemblies: under which type
  std::unordered_multimap<std::size_t, ElementId> types_;
  std::unordered_map<int, std::size_t> entries_;  // of types: where they are among these
};

}  // namespace Vantrel::Engine
