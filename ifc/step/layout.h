// Which entities may make up one instance.
#pragma once
#include <span>
#include "ifc/schema/schema.h"

namespace ifc {

// Whether the schema allows an instance of exactly these entities; says why not. Since every list of subtypes
// excludes one another, only an entity with all its supertypes passes.
bool checkLayout(std::span<const EntityId> parts, std::uint32_t instance);

}  // namespace ifc
