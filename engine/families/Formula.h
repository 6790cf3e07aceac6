// A formula as a list of steps. Parameters stand in it as ids: renaming one changes no formula, and copies follow.
//   W * 2 + 3 in      if(Wide, W / 2, 18")      sqrt(W * W + H * H)      not(Wide) and W < 3'
#pragma once
#include <string>
#include <tuple>
#include <vector>
#include "engine/elements/FieldType.h"
#include "runtime/terms/Vocabulary.h"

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

// What a value is: lengths to a power, perhaps times something else that is measured; or a text, or yes and no.
struct Measure {
  enum Kind { Number, Text, YesNo } kind = Number;
  int length = 0;
  Tarsil::DB::Quantity other = Tarsil::DB::Quantity::None;
  friend bool operator==(const Measure&, const Measure&) = default;
};
Measure measureOf(Tarsil::DB::ParameterType type);

struct KnownParameter {
  ElementId id;
  std::string name;  // of whatever characters, blanks and signs among them: the longest name that fits is meant
  Measure measure{};
};

// Throws ArgumentException for what is no formula, and for one that gives something else than is wanted.
Formula parseFormula(std::string_view text, const Measure& wanted, const std::vector<KnownParameter>& parameters);
std::string toText(const Formula& formula, FunctionRef<std::string(ElementId)> nameOf);
// A number or a text. Throws when there is none, as for 1 / 0.
ParameterValue evaluate(const Formula& formula, FunctionRef<ParameterValue(ElementId)> valueOf);

}  // namespace Vantrel::Engine
