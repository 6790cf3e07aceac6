/*
 * Answers what follows from the layers of a wall type, such as the offset of a location line, and
 * makes a short piece of wall as its sample.
 */
#include "engine/walls/WallType.h"
#include "engine/elements/Properties.h"
#include "engine/solids/graphics.h"
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

std::string WallType::getFamilyName() const { return nameOf(getKind()) + std::string(" wall"); }

double WallType::offsetOf(WallLocationLine line) const { return getCompoundStructure().offsetOf(line); }

void WallType::properties(Properties<WallType>& p) {
  p.add<&WallType::getWidth>(BuiltInParameter::WALL_ATTR_WIDTH_PARAM, &WallType::layers);
}

geo::RepPtr WallType::getSample() const {
  // A type without width gives no sample, so callers must expect null.
  if (getWidth() <= 0) return nullptr;
  // Half the width is given, since the piece reaches equally far to both sides of its line.
  WallShape piece{id(), {0, 0, 0}, {3, 0, 0}, 3, getWidth() / 2, {}, {}, {}};
  piece.layers = wallLayersOf(getCompoundStructure());
  join({&piece, 1});
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{wallSolid(piece)}}});
}

}  // namespace Vantrel::Engine
