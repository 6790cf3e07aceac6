#include "engine/hosts/HostObjAttr.h"

namespace Vantrel::Engine {

// Layers that were here keep their numbers, so that references to their faces last.
void HostObjAttr::setCompoundStructure(const CompoundStructure& structure) {
  layers = structure.layers;
  core = structure.core;
  section = structure.section;
  kvx::set<int> known;
  for (Layer& l : layers)
    if (l.id > lastLayer || !known.insert(l.id).second) l.id = 0;
}

void HostObjAttr::regenerate(ADocument& document) const {
  width_ = measureWidth();
  if (std::none_of(layers.begin(), layers.end(), [](const Layer& l) { return l.id == 0; })) return;
  const auto own = document.edit(*this);
  for (Layer& l : own->layers)
    if (l.id == 0) l.id = ++own->lastLayer;
}

}  // namespace Vantrel::Engine
