/*
 * Finds the shared parameters that can measure shapes, and adds those that a document lacks.
 * Lookups go by GUID where the caller has a shared definition and by name where it has only that;
 * either way a parameter of an unsuitable type counts as not found. What is newly made goes
 * through one helper, so it lands in the same group.
 */
#include "engine/reinforcement/ShapeParameters.h"
#include "engine/parameters/ExternalParamDatabase.h"

namespace Vantrel::Engine::ShapeParameters {

bool isSuitable(ParameterType type) {
  using enum ParameterType;
  return type == Length || type == ReinforcementLength || type == Angle;
}

ElementId find(const ADocument& document, const ExternalParam& shared) {
  const ParamElemExternal* known = ParamElemExternal::find(document, shared.guid);
  return known && isSuitable(known->type) ? known->id() : ElementId();
}

// Doesn't look for an existing one; callers do that first.
static ElementId add(ADocument& document, const Guid& guid, const std::string& name, ParameterType type, bool visible) {
  const Edit<ParamElemExternal> made = document.add<ParamElemExternal>();
  made->guid = guid;
  made->name = name;
  made->type = type;
  made->group = BuiltInParameterGroup::PG_GEOMETRY;
  made->visible = visible;
  return made->id();
}

ElementId getOrCreate(ADocument& document, const ExternalParam& shared) {
  if (!isSuitable(shared.type))
    throw ArgumentException("Shapes are measured by lengths and angles.", "externalDefinition");
  // One that is there already is used as it is: its name and visibility are not brought in line
  // with the definition.
  const ElementId known = find(document, shared);
  return known == ElementId() ? add(document, shared.guid, shared.name, shared.type, shared.userVisible) : known;
}

std::vector<ElementId> getAll(const ADocument& document) {
  std::vector<ElementId> all;
  document.each<ParamElemExternal>([&](const ParamElemExternal& e) {
    if (isSuitable(e.type)) all.push_back(e.id());
  });
  return all;
}

// The same in every document: so a schedule over several models adds up.
static Guid guidOf(const std::string& name) {
  std::uint64_t letters = 0;
  for (const char c : name) letters = letters << 8 | std::uint8_t(c);
  return Guid(0x3c1f6a52'8d0e'4b97, 0xa5d4'000000000000 | (letters & 0xffff'ffffffff));
}

ElementId getLength(ADocument& document, const std::string& name) {
  ElementId found;
  document.each<ParamElemExternal>([&](const ParamElemExternal& p) {
    // The first match wins, and later ones of that name are passed over. An angle of the same name
    // does not count.
    if (found == ElementId() && p.name == name && isSuitable(p.type) && p.type != ParameterType::Angle) found = p.id();
  });
  return found == ElementId() ? add(document, guidOf(name), name, ParameterType::Length, true) : found;
}

}  // namespace Vantrel::Engine::ShapeParameters
