// Lists classes of elements. Included only by the classes.cpp of each module.
#pragma once
#include "engine/elements/fieldTypes.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

// Builds the class's first object in raw memory, while its fields report where they lie.
ARuntimeClass& describe(const char* signature, ARuntimeClass& parent, std::size_t size,
                        FunctionRef<Owner<Element>(void*)> construct);

template<class C> void addClass() {
  static_assert(std::is_same_v<typename C::Self, C>, "derive the class from ElementClass<itself, its base>");
  ARuntimeClass& parent = classOf<typename C::Parent>();  // so the base must be listed first
  descriptorOf<C> = &describe(__PRETTY_FUNCTION__, parent, sizeof(C),
                              [](void* room) { return Owner<Element>(new (room) C); });
  if constexpr (requires(Properties<C> & p) { C::properties(p); }) {
    Properties<C> p(descriptorOf<C>->properties);
    C::properties(p);
  }
}
template<class... C> void addClasses() { (addClass<C>(), ...); }

}  // namespace Vantrel::Engine
