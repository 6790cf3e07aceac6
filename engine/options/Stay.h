// When elements stand: in which alternative, and from one phase to another. Who of two is there together with the other
// one is answered here for all: walls and beams that meet, what cuts another one, what bears it.
#pragma once
#include "engine/elements/Element.h"
#include "engine/elements/Standpoint.h"

namespace Vantrel::Engine {

struct Stay {
  ElementId option{}, created{}, demolished{};
  bool isPrimary = false;  // its option: whoever remembers a stay sees when another one becomes that
  static Stay of(const Element& e);
  bool operator==(const Stay&) const = default;
};

// Ever. Two alternatives never stand together, nor does what is gone before the other comes.
bool coexist(const ADocument& document, const Stay& a, const Stay& b);
// Whether the other one is there when somebody looks at this one then. What has gone by then counts as it last stood,
// else it would lose its corners and the holes of the doors that went with it; what is still to come, as when it comes;
// and an alternative is seen without the others of its set.
bool isThereBeside(const ADocument& document, const Stay& other, const Stay& own, const Standpoint& when = {});

// When a view looks at the end of that phase, beside the alternative that somebody works on. Invalid: in the end.
Standpoint seenAt(const ADocument& document, ElementId phase);

// Of each set of alternatives one counts: the first of these that is in it, else the primary one.
bool isAmongChosen(const ADocument& document, ElementId option, std::initializer_list<ElementId> wanted);

}  // namespace Vantrel::Engine
