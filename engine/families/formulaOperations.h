// What formulas are made of.
#pragma once
#include <vector>
#include "engine/families/Formula.h"

namespace Vantrel::Engine {

struct FormulaOperation {
  enum Units { Same, Product, Quotient, Power, Root, Ratio, Turn, Angle, Either, Logic, Plain };
  char code;
  const char* name;
  int arity, rank;  // how tightly it binds, for signs that stand between their values; 0: a function
  Units units;
  double (*compute)(double a, double b);

  static constexpr int kTightest = 5, kSign = 6, kPower = 7, kAlone = 9;
  static std::span<const FormulaOperation> all();
  static const FormulaOperation* find(char code);
};

// Walks the steps with a stack of whatever they make.
template<class T> T walkFormula(const Formula& formula, auto&& leaf, auto&& combine) {
  std::vector<T> stack;
  const auto require = [](bool good) {
    if (!good) throw InvalidDataStreamException("The file is damaged: a formula is incomplete.");
  };
  for (const FormulaStep& s : formula) {
    if (s.operation == 'n' || s.operation == 'p' || s.operation == '"') {
      stack.push_back(leaf(s));
      continue;
    }
    const FormulaOperation* o = FormulaOperation::find(s.operation);
    require(o && int(stack.size()) >= o->arity);
    const std::size_t first = stack.size() - std::size_t(o->arity);
    T result = combine(*o, stack.data() + first);
    stack.resize(first);
    stack.push_back(std::move(result));
  }
  require(stack.size() == 1);
  return std::move(stack[0]);
}

}  // namespace Vantrel::Engine
