#include "engine/curtains/GridSurroundings.h"
#include "engine/curtains/CGDriver.h"
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"

namespace Vantrel::Engine {

static ElementId carrierOf(const CGDriver& grid) {  // invalid: it lies on its host
  return grid.reference.path.empty() ? ElementId() : grid.reference.path[0];
}

static void eachBeside(const Element& e, FunctionRef<void(ElementId)> f) {
  if (const OverviewOf overview = e.getOverview()) overview(e.document()).eachRenewedBy(e, f);
}

void GridSurroundings::note(const Element& e) {
  isOpen_ |= cast<ShaftOpening>(&e) != nullptr;
  const auto* grid = cast<CGDriver>(&e);
  if (grid && !(carrierOf(*grid) == ElementId())) carriers_.insert(carrierOf(*grid)), renewed_.insert(e.id());
  if (!carriers_.empty() && e.getOverview()) changed_.insert(e.id());
}

kvx::set<ElementId> GridSurroundings::around(const CGDriver& grid) const {
  kvx::set<ElementId> ids;
  if (const auto* roof = document_.find<RoofBase>(grid.hostId))
    for (const Element* opening : roof->getOpenings()) ids.insert(opening->id());
  const Element* carrier = document_.find(carrierOf(grid));
  if (!carrier) return ids;
  eachBeside(*carrier, [&](ElementId id) { ids.insert(id); });
  for (const ElementId id : grid.besideIds)  // a wall that ends in another one is cut by that, and does not name it
    if (const Element* known = document_.find(id))
      eachBeside(*known, [&](ElementId other) {
        if (other == carrier->id()) ids.insert(id);
      });
  return ids;
}

std::vector<ElementId> GridSurroundings::hold(bool) {
  const kvx::set<ElementId> changed = std::exchange(changed_, {});
  const bool isOpen = std::exchange(isOpen_, false);
  const kvx::set<ElementId> renewed = std::exchange(renewed_, {});
  if (!document_.isModifiable()) {  // After an undo, say, they know who is there. But he may have come back after them.
    for (ElementId id : renewed)
      if (const auto* grid = document_.find<CGDriver>(id)) grid->regenerate(document_);
    return {};
  }
  std::vector<const CGDriver*> concerned;
  if (isOpen)
    document_.elements().each(classOf<CGDriver>(),
                              [&](const Element& e) { concerned.push_back(static_cast<const CGDriver*>(&e)); });
  for (ElementId id : changed)
    if (const Element* e = document_.find(id))
      eachBeside(*e, [&](ElementId beside) {
        if (carriers_.find(beside) == carriers_.end()) return;
        for (const CGDriver* grid : document_.users<&CGDriver::reference>(beside)) {
          if (grid->besideIds.find(id) == grid->besideIds.end()) document_.edit(*grid)->besideIds.insert(id);
          concerned.push_back(grid);
        }
      });
  for (const CGDriver* grid : concerned)
    if (!(around(*grid) == grid->besideIds)) *document_.edit(*grid);
  return {};
}

}  // namespace Vantrel::Engine
