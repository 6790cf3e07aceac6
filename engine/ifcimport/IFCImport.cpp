/*
 * Ties elements to levels: levelOf picks the one on which a product stands, and topOf turns a
 * height into a level and an offset from it, which endAt writes into a wall.
 */
#include "engine/ifcimport/IFCImport.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

const Level& IFCImport::levelOf(const IFCAnyHandle& product, double foot) const {
  if (const auto* own = ledger.findMade<Level>(from.getStorey(product))) return *own;
  return *findLevelBelow(document, foot);
}

TopLevel IFCImport::topOf(const Level& own, double top) const {
  const Level* there = findLevelAt(document, top);
  const Level& level = there ? *there : own;
  return {level.id(), top - level.elevation};
}

void IFCImport::endAt(const VWall& wall, double top) const {
  const TopLevel there = topOf(document.at<Level>(wall.levelId), top);
  const Edit<VWall> made = document.edit(wall);
  if (const double height = top - wall.getFoot(); std::abs(height - wall.height) > geo::kEqual) made->height = height;
  // A top that belongs to the wall's own level is kept as no level and no offset; the height alone
  // then says where it ends.
  made->topLevelId = there.levelId == wall.levelId ? ElementId() : there.levelId;
  made->topOffset = there.levelId == wall.levelId ? 0 : there.offset;
}

}  // namespace Vantrel::Engine
