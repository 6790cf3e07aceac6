/*
 * Tells whether a set of entities may form one instance. The set becomes a bitset, and a walk over
 * SchemaEntityOrder reports a supertype that is absent, two subtypes of one entity, or an abstract
 * supertype without a subtype, and goes on after each. Entities with different roots are reported
 * only when nothing else was wrong.
 */
#include "ifc/step/layout.h"
#include <bitset>
#include "ifc/messages/messages.h"
#include "ifc/schema/descriptors.h"

namespace ifc {
namespace {

const IfcEntity& rootOf(const IfcEntity* e) {
  while (e->supertypes) e = e->supertypes[0];  // there is never a second one
  return *e;
}

}  // namespace

bool checkLayout(std::span<const EntityId> parts, std::uint32_t instance) {
  std::bitset<entityCount> present;  // by published number
  for (const EntityId e : parts) present.set(entities[e].index);
  bool valid = true;
  const auto wrong = [&](int code, const auto&... names) {
    report(code, InLayout{instance}, names...);
    valid = false;
  };
  const IfcEntity *first = nullptr, *unrelated = nullptr;
  for (const IfcEntity* e : SchemaEntityOrder) {
    if (!present[e->index]) continue;
    if (e->supertypes && !present[e->supertypes[0]->index]) wrong(20017, e->name, e->supertypes[0]->name);
    const IfcEntity* subtype = nullptr;
    for (const IfcEntity* const* s = e->subtypes; s && *s; ++s) {
      if (!present[(*s)->index]) continue;
      // The first subtype found stays the one compared, so three present ones give two messages.
      if (subtype) wrong(20018, subtype->name, (*s)->name, e->name);
      else subtype = *s;
    }
    if (e->abstractSubtypes && !subtype) wrong(20019, e->name);
    if (!first) first = e;
    else if (!unrelated && &rootOf(e) != &rootOf(first)) unrelated = e;
  }
  if (valid && unrelated) wrong(20020, first->name, unrelated->name);
  return valid;
}

}  // namespace ifc
