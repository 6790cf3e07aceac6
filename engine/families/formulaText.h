// Formulas as people write them:
//   W * 2 + 3 in      if(Wide, W / 2, 18")      sqrt(W ^ 2 + H ^ 2)      not(Wide) and W < 3'      R * sin(30)
// A number without a unit takes what stands beside it: W + 2 is 2 feet longer in a document that measures in feet, and
// reads W + 2' from then on. Factors stay plain numbers.
#pragma once
#include <vector>
#include "engine/families/Formula.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

struct AUnits;

// What a value is: lengths to a power, perhaps times something else that is measured; or a text, or yes and no.
struct Measure {
  enum Kind { Number, Text, YesNo } kind = Number;
  int length = 0;
  Tarsil::DB::Quantity other = Tarsil::DB::Quantity::None;
  friend bool operator==(const Measure&, const Measure&) = default;
};

struct KnownParameter {
  ElementId id;
  std::string name;  // of whatever characters, blanks and signs among them: the longest name that fits is meant
  Tarsil::DB::ParameterType type{};
};

// Throws ArgumentException for what is no formula, and for one that gives something else than is wanted.
Formula parseFormula(std::string_view text, Tarsil::DB::ParameterType wanted,
                     const std::vector<KnownParameter>& parameters, const AUnits& units);
// What it reads may be written again, and means the same.
std::string toText(const Formula& formula, FunctionRef<KnownParameter(ElementId)> nameOf);

}  // namespace Vantrel::Engine
