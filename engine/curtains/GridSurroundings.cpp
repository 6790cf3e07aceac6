/*
 * Gathers the grids that a change around them may concern, and brings them up to date together in
 * hold(). A grid is edited only if its face, its bars at the fronts or its roof openings differ
 * from what it has, so others are left alone. What was gathered is emptied as it is taken, and
 * where the document cannot be modified only the concerned grids are regenerated.
 */
#include "engine/curtains/GridSurroundings.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/frontPieces.h"
#include "engine/curtains/gridFaces.h"
#include "engine/curtains/WallCorners.h"
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

void GridSurroundings::note(const Element& e) {
  isOpen_ |= cast<ShaftOpening>(&e) != nullptr;
  const auto* grid = cast<CGDriver>(&e);
  if (!grid) return;
  if (grid->reference.path.empty()) areFrontsOpen_ = true;  // it lies on its host
  else carriers_.insert(grid->reference.path[0]), concerned_.insert(e.id());
}

void GridSurroundings::reshaped(ElementId id) {
  // Carriers are never taken out of the set, so this only spares elements that never bore a grid
  // the search for users.
  if (carriers_.find(id) != carriers_.end())
    for (const CGDriver* grid : document_.users<&CGDriver::reference>(id)) concerned_.insert(grid->id());
  if (const auto* wall = document_.find<VWall>(id); wall && CurtainRules::of(document_.find(wall->typeId)))
    for (const CGDriver* grid : CGDriver::gridsOf(*wall)) fronts_.insert(grid->id());
}

kvx::set<ElementId> GridSurroundings::around(const CGDriver& grid) const {
  kvx::set<ElementId> ids;
  if (const auto* roof = document_.find<RoofBase>(grid.hostId))
    for (const Element* opening : roof->getOpenings()) ids.insert(opening->id());
  return ids;
}

bool GridSurroundings::mayFindItsFace(const CGDriver& grid) const {
  return !isUpToDate_ && !grid.reference.path.empty();
}

// A grid may have been renewed before its wall had its neighbours again.
std::vector<ElementId> GridSurroundings::hold(bool) {
  // The order matters: the corners are brought up to date first, and concerned_ and fronts_ are
  // taken only after tellReshaped(), so that whatever reshaped() adds by then is handled in this
  // same pass.
  const bool areFrontsOpen = std::exchange(areFrontsOpen_, false);
  if (areFrontsOpen) document_.overview<WallCorners>();  // which knows who stands beside whom
  if (!carriers_.empty() || areFrontsOpen) document_.tellReshaped();
  const kvx::set<ElementId> concerned = std::exchange(concerned_, {});
  const bool isOpen = std::exchange(isOpen_, false);
  for (const ElementId id : concerned)
    if (const auto* grid = document_.find<CGDriver>(id)) {
      if (!document_.isModifiable()) grid->regenerate(document_);  // after an undo, say
      else if (const auto face = gridFaceOf(*grid); !face) {
        // While this is set, mayFindItsFace() says no, so the grid being regenerated learns that
        // it need not wait for its face. It is reset at once, since later changes may again take a
        // face away for a while.
        isUpToDate_ = true;
        grid->regenerate(document_);
        isUpToDate_ = false;
      } else if (!face->isLike(grid->getFace())) *document_.edit(*grid);
    }
  for (const ElementId id : std::exchange(fronts_, {}))
    if (const auto* grid = document_.isModifiable() ? document_.find<CGDriver>(id) : nullptr)
      if (std::ranges::any_of(std::array{0, 1},
                              [&](int end) { return leavesBars(*grid, end) != hasLeftBars(*grid, end); }))
        *document_.edit(*grid);
  if (isOpen && document_.isModifiable())
    document_.each<CGDriver>([&](const CGDriver& grid) {
      if (!(around(grid) == grid.besideIds)) *document_.edit(grid);
    });
  return {};
}

}  // namespace Vantrel::Engine
