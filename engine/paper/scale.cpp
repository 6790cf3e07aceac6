#include "engine/paper/scale.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

double scaleOfView(const ADocument& document, ElementId viewId) {
  const Element* view = document.find(viewId);
  const ParameterValue value = view ? getParameterValue(*view, BuiltInParameter::VIEW_SCALE) : ParameterValue();
  const int* ratio = std::get_if<int>(&value);
  return ratio ? *ratio : 1;  // sheets show their own notes as they are
}

}  // namespace Vantrel::Engine
