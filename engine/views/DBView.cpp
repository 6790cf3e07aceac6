#include "engine/views/DBView.h"
#include "engine/core/ADocument.h"

namespace Vantrel::Engine {

bool DBView::canElementBeHidden(ElementId id) const {
  const Element* e = document().find(id);
  const bool elsewhere = e && document().find(e->ownerViewId) && !(e->ownerViewId == this->id());
  return e && e->canBeMoved() && !elsewhere;
}

}  // namespace Vantrel::Engine
