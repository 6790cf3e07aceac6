// The quantities that files know, in SI units.
#pragma once
#include <span>
#include <string_view>
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

constexpr double kFoot = 0.3048;  // in metres

struct IFCMeasure {
  Tarsil::DB::UnitType quantity;
  std::string_view entity;         // "IfcLengthMeasure"
  Tarsil::DB::ParameterType type;  // whose values are such
  int dimensions = 0;              // so many of its feet become metres
};
std::span<const IFCMeasure> allMeasures();
const IFCMeasure* measureCalled(std::string_view entity);  // "IFCLENGTHMEASURE". Null: it is but a number

}  // namespace Vantrel::Engine
