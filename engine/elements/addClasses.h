// Makes classes of elements known. What headers declare is added when the engine starts; others add themselves.
#pragma once
#include "engine/elements/fieldTypes.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

// Builds the class's first object in raw memory, while its fields report where they lie.
ARuntimeClass& describe(const char* signature, ARuntimeClass& parent, std::size_t size,
                        FunctionRef<Owner<Element>(void*)> construct);

template<class C> void addClass() {  // once, and its base before it
  static_assert(std::is_same_v<typename C::Self, C>, "derive the class from ElementClass<itself, its base>");
  if (descriptorOf<C>) return;
  if constexpr (!std::is_same_v<typename C::Parent, Element>) addClass<typename C::Parent>();
  descriptorOf<C> = &describe(__PRETTY_FUNCTION__, classOf<typename C::Parent>(), sizeof(C),
                              [](void* room) { return Owner<Element>(::new (room) C); });
  descriptorOf<C>->annotates = !std::is_same_v<decltype(&C::annotate), void (Element::*)(Notes&) const>;
  if constexpr (requires { &C::readEarlier; }) descriptorOf<C>->readEarlier = &C::readEarlier;
  if constexpr (requires(Properties<C> & p) { C::properties(p); }) {
    Properties<C> p(descriptorOf<C>->properties);
    C::properties(p);
  }
}
template<class... C> void addClasses() { (addClass<C>(), ...); }

}  // namespace Vantrel::Engine
