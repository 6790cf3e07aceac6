#include "engine/hosts/WallType.h"

namespace Vantrel::Engine {

void WallType::regenerate(ADocument& document) const {
  width_ = 0;
  for (const Layer& l : layers) width_ += l.width;
  if (std::none_of(layers.begin(), layers.end(), [](const Layer& l) { return l.id == 0; })) return;
  const auto own = document.edit(*this);
  for (Layer& l : own->layers)
    if (l.id == 0) l.id = ++own->lastLayer;
}

}  // namespace Vantrel::Engine
