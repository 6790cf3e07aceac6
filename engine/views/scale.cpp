#include "engine/views/scale.h"
#include "engine/document/ADocument.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

double scaleOfView(const ADocument& document, ElementId viewId) {
  const auto* view = document.find<DBView>(viewId);
  return view && view->hasScale() ? view->scale.ratio : 1;
}

}  // namespace Vantrel::Engine
