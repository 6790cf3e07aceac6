// A view of the model: what it shows, and what was hidden in it.
#pragma once
#include "engine/core/Element.h"

namespace Vantrel::Engine {

class DBView : public ElementClass<DBView, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(kvx::set<ElementId>, hiddenIds, {}, {Link::Names, Concerns::Nobody});
  std::string getName() const override { return name; }

  bool isElementHidden(ElementId id) const { return hiddenIds.find(id) != hiddenIds.end(); }
  bool canElementBeHidden(ElementId id) const;  // only what it can show
};

}  // namespace Vantrel::Engine
