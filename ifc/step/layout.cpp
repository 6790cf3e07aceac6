#include "ifc/step/layout.h"

#include <algorithm>
#include <bitset>
#include <vector>

#include "ifc/step/messages.h"

namespace ifc {
namespace {

// Supertypes first, level by level: the roots by their published numbers, then the subtypes of each in the
// published order, which is that of their mixed-case names.
struct SchemaOrder {
  std::vector<EntityId> all;
  std::vector<EntityId> subtypes[entityCount];

  SchemaOrder() {
    for (EntityId e = 0; e < entityCount; ++e)
      if (entities[e].super == e) all.push_back(e);
      else subtypes[entities[e].super].push_back(e);
    std::ranges::sort(all, {}, [](EntityId e) { return entities[e].index; });
    for (auto& list : subtypes) std::ranges::sort(list, {}, [](EntityId e) { return entities[e].name; });
    for (std::size_t i = 0; i < all.size(); ++i) {
      const auto& next = subtypes[all[i]];
      all.insert(all.end(), next.begin(), next.end());
    }
  }
};

EntityId rootOf(EntityId e) {
  while (entities[e].super != e) e = entities[e].super;
  return e;
}

}  // namespace

bool checkLayout(std::span<const EntityId> parts, std::uint32_t instance) {
  static const SchemaOrder order;
  std::bitset<entityCount> present;
  for (const EntityId e : parts) present.set(e);
  bool valid = true;
  const auto wrong = [&](int code, const auto&... names) {
    report(code, InLayout{instance}, names...);
    valid = false;
  };
  EntityId first = noEntity, unrelated = noEntity;
  for (const EntityId e : order.all) {
    if (!present[e]) continue;
    const Entity& entity = entities[e];
    if (!present[entity.super]) wrong(20017, entity.keyword, entities[entity.super].keyword);
    EntityId subtype = noEntity;
    for (const EntityId s : order.subtypes[e])
      if (present[s]) {
        if (subtype == noEntity) subtype = s;
        else wrong(20018, entities[subtype].keyword, entities[s].keyword, entity.keyword);
      }
    if (entity.abstract && subtype == noEntity) wrong(20019, entity.keyword);
    if (first == noEntity) first = e;
    else if (unrelated == noEntity && rootOf(e) != rootOf(first)) unrelated = e;
  }
  if (valid && unrelated != noEntity) wrong(20020, entities[first].keyword, entities[unrelated].keyword);
  return valid;
}

}  // namespace ifc
