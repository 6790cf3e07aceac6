/*
 * Sums a wall type's width from its layers, numbers the layers that came without a number, and
 * builds a sample solid 3 long and 3 high from them.
 */
#include "engine/hosts/WallType.h"
#include "engine/geometry/graphics.h"
#include "engine/hosts/WallShape.h"

namespace Vantrel::Engine {

void WallType::regenerate(ADocument& document) const {
  width_ = 0;
  for (const Layer& l : layers) width_ += l.width;
  // An edit is opened just when a layer still has the number 0.
  if (std::none_of(layers.begin(), layers.end(), [](const Layer& l) { return l.id == 0; })) return;
  const auto own = document.edit(*this);
  for (Layer& l : own->layers)
    if (l.id == 0) l.id = ++own->lastLayer;
}

geo::RepPtr WallType::getSample() const {
  if (width_ <= 0) return nullptr;
  WallShape piece{id(), {0, 0, 0}, {3, 0, 0}, 3, width_ / 2, {}, {}, {}};
  for (const Layer& l : layers) piece.layers.push_back({l.id, l.width});
  join({&piece, 1});
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{wallSolid(piece)}}});
}

}  // namespace Vantrel::Engine
