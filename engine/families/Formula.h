// A formula as a list of steps. Parameters stand in it as ids: renaming one changes no formula, and copies follow.
// People write and read it as a text: see formulaText.h.
#pragma once
#include <string>
#include <tuple>
#include "engine/elements/FieldType.h"

namespace Vantrel::Engine {

struct FormulaStep {     // pushes a value, or combines the last ones
  char operation = 'n';  // n: number, ": text, p: parameter; all others stand in the table of operations
  double number = 0;
  std::string text;  // of a number: the unit in which it was written
  ElementId parameterId;
  static constexpr auto members() {
    return std::tuple(&FormulaStep::operation, &FormulaStep::number, &FormulaStep::text, &FormulaStep::parameterId);
  }
};
using Formula = Arr<FormulaStep>;  // empty: none

// A number or a text. Throws when there is none, as for 1 / 0.
ParameterValue evaluate(const Formula& formula, FunctionRef<ParameterValue(ElementId)> valueOf);

double withoutNoise(double value);  // a whole number, or a half, where only the last digits say otherwise

}  // namespace Vantrel::Engine
