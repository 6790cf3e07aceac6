/*
 * A changed or removed shaft only sets a flag here, and hold() then compares the openings that
 * each grid names with those of its roof and edits the grids that differ.
 */
#include "engine/curtains/GlazedRoofs.h"
#include "engine/curtains/CGDriver.h"
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"

namespace Vantrel::Engine {

void GlazedRoofs::note(const Element& e) { isOpen_ |= cast<ShaftOpening>(&e) != nullptr; }

kvx::set<ElementId> GlazedRoofs::openingsOver(const CGDriver& grid) const {
  kvx::set<ElementId> ids;
  if (const auto* roof = document_.find<RoofBase>(grid.hostId))
    for (const Element* opening : roof->getOpenings()) ids.insert(opening->id());
  return ids;
}

std::vector<ElementId> GlazedRoofs::hold(bool) {
  // The flag falls even where nothing can be modified, so that change is not looked at later.
  if (!std::exchange(isOpen_, false) || !document_.isModifiable()) return {};  // after an undo, say, they know
  document_.elements().each(classOf<CGDriver>(), [&](const Element& e) {
    const auto& grid = static_cast<const CGDriver&>(e);
    if (!(openingsOver(grid) == grid.openingIds)) *document_.edit(grid);
  });
  return {};
}

}  // namespace Vantrel::Engine
