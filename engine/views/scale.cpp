/*
 * Reads the scale of a view as a number, whole or not: 48 stays 48, while a missing view, another
 * type of value, zero or less give 96.
 */
#include "engine/views/scale.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

double scaleOfView(const ADocument& document, ElementId viewId) {
  constexpr double usual = 96;  // 1/8 inch to the foot
  const Element* view = document.find(viewId);
  const ParameterValue value = view ? getParameterValue(*view, BuiltInParameter::VIEW_SCALE) : ParameterValue();
  const int* whole = std::get_if<int>(&value);
  const double* number = std::get_if<double>(&value);
  const double scale = whole ? *whole : number ? *number : usual;
  return scale > 0 ? scale : usual;
}

}  // namespace Vantrel::Engine
