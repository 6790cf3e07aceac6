// When an element stands: in which alternative, and from one phase to another.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

struct Stay {
  ElementId option{}, created{}, demolished{};
  static Stay of(const Element& e) { return {e.designOptionId, e.phaseCreated, e.phaseDemolished}; }
  bool operator==(const Stay&) const = default;
};
// Two alternatives never stand together, nor does what is gone before the other comes.
bool coexist(const ADocument& document, const Stay& a, const Stay& b);

}  // namespace Vantrel::Engine
