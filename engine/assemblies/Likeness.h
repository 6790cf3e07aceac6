// Which assemblies are alike. When one has changed and all else is up to date, it gets the type of those that it is
// like now, or one of its own. Tables about it are written anew then, too.
#pragma once
#include <map>
#include <unordered_map>
#include "engine/assemblies/AssemblyInstance.h"

namespace Vantrel::Engine {

class Likeness final : public Overview {
public:
  explicit Likeness(ADocument& document);
  void check(const AssemblyInstance& assembly) { open_.insert(assembly.id()); }
  void changed(const Element&) override {}
  void gone(const Element& e) override;
  std::vector<ElementId> hold(bool again) override;
private:
  using Instances = std::vector<const AssemblyInstance*>;
  void regroup(const AssemblyType& type, const Instances& changed);
  const AssemblyType* findTypeFor(const AssemblyInstance& assembly, const AssemblyType& former) const;
  void assign(const Instances& assemblies, const AssemblyType& type);
  void list(const AssemblyType& type);   // its assemblies, as they are assigned now
  void enter(const AssemblyType& type);  // under what its assemblies are now
  const AssemblyInstance* anyOf(const AssemblyType& type) const;

  ADocument& document_;
  kvx::set<ElementId> open_, unknown_;     // assemblies to look at, and types that are not entered as they are now
  std::map<ElementId, Instances> joined_;  // types that do not list them yet
  std::unordered_multimap<std::size_t, ElementId> types_;
  std::unordered_map<int, std::size_t> entries_;  // of types: where they are among these
};

}  // namespace Vantrel::Engine
