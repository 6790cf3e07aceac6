// The quantities that files know, in SI units.
#pragma once
#include <span>
#include <string_view>
#include "engine/geometry/vec.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

struct IFCMeasure {
  Tarsil::DB::UnitType quantity;
  std::string_view entity;         // "IfcLengthMeasure"
  Tarsil::DB::ParameterType type;  // whose values are such
  int dimensions = 0;              // so many of its feet become metres
};
std::span<const IFCMeasure> allMeasures();
const IFCMeasure* measureCalled(std::string_view entity);  // "IFCLENGTHMEASURE". Null: it is but a number
// Of "IFCLABEL": "IfcLabel", as properties take it. Empty: they don't.
std::string_view propertyValueCalled(std::string_view written);

}  // namespace Vantrel::Engine
