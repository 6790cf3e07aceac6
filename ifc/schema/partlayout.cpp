/*
 * Builds a layout for each entity on the first call, adding its records from the root down, and
 * returns references into that one vector ever after.
 */
#include "ifc/schema/partlayout.h"
#include "ifc/schema/descriptors.h"
#include "ifc/schema/schema.h"

const IfcPartLayout& IfcPartLayout::Of(std::int32_t entity) {
  static const auto layouts = [] {
    // The extra slot at the end has no parts and leaf -2.
    std::vector<IfcPartLayout> all(ifc::entityCount + 1);
    const auto add = [](auto& self, IfcPartLayout& layout, const IfcEntity& e) -> void {
      if (e.supertypes) self(self, layout, *e.supertypes[0]);
      layout.AddPart(std::int32_t(e.index), e.recordSize);
    };
    for (const IfcEntity& e : IfcEntityTable) {
      add(add, all[e.index], e);
      all[e.index].SetLeaf(std::int32_t(e.index));
    }
    all.back().SetLeaf(-2);
    return all;
  }();
  return layouts[entity];
}
