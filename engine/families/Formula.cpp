/*
 * Evaluates formulas that are kept as lists of steps. A table ties each one-character code to its
 * spelling, number of arguments, binding strength, rule for units and computation. evaluate() lets
 * walkFormula go through the steps: leaves give a number, a text or a parameter's value, and
 * entries of the table combine them. Comparisons and rounding allow for floating-point noise.
 */
#include "engine/families/Formula.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include "engine/families/formulaOperations.h"

namespace Vantrel::Engine {

// 7 x 14 in over 14 in is 7, though its last digits may say less or more: whoever counts boards means the 7.
static bool areEqual(double a, double b) {
  // The first test settles equal infinities, whose difference would be NaN. The tolerance is 1e-9
  // up to size 1 and grows with the values beyond it: near 1000, a difference of 1e-6 still counts
  // as none.
  return a == b || std::abs(a - b) <= 1e-9 * std::max({1.0, std::abs(a), std::abs(b)});
}
// Tries the nearest multiple of 0.5: 6.9999999999 doubles to 13.9999999998, rounds to 14 and gives
// 7. For 6.9 the nearest is 7 as well, but too far off, so it stays 6.9.
double withoutNoise(double value) {
  const double near = std::round(2 * value) / 2;  // halves, too: they are rounded
  return areEqual(value, near) ? near : value;
}

std::span<const FormulaOperation> FormulaOperation::all() {
  // Codes must differ from one another, as find() takes the first match, and from the leaf marks
  // n, p and the quote. Minus stands here twice, told apart by its number of arguments.
  static constexpr FormulaOperation operations[] = {
      {'|', "or", 2, 1, Logic, [](double a, double b) { return double(a || b); }},
      {'&', "and", 2, 2, Logic, [](double a, double b) { return double(a && b); }},
      {'<', "<", 2, 3, Ratio, [](double a, double b) { return double(a < b && !areEqual(a, b)); }},
      {'>', ">", 2, 3, Ratio, [](double a, double b) { return double(a > b && !areEqual(a, b)); }},
      {'=', "=", 2, 3, Ratio, [](double a, double b) { return double(areEqual(a, b)); }},
      {'+', "+", 2, 4, Same, [](double a, double b) { return a + b; }},
      {'-', "-", 2, 4, Same, [](double a, double b) { return a - b; }},
      {'*', "*", 2, 5, Product, [](double a, double b) { return a * b; }},
      {'/', "/", 2, 5, Quotient, [](double a, double b) { return a / b; }},
      {'^', "^", 2, kPower, Power, [](double a, double b) { return std::pow(a, b); }},
      {'~', "-", 1, 0, Same, [](double a, double) { return -a; }},
      {'!', "not", 1, 0, Logic, [](double a, double) { return double(!a); }},
      {'?', "if", 3, 0, Either, nullptr},
      {'q', "sqrt", 1, 0, Root, [](double a, double) { return std::sqrt(a); }},
      {'a', "abs", 1, 0, Same, [](double a, double) { return std::abs(a); }},
      {'m', "min", 2, 0, Same, [](double a, double b) { return std::min(a, b); }},
      {'M', "max", 2, 0, Same, [](double a, double b) { return std::max(a, b); }},
      {'r', "round", 1, 0, Plain, [](double a, double) { return std::round(withoutNoise(a)); }},
      {'u', "roundup", 1, 0, Plain, [](double a, double) { return std::ceil(withoutNoise(a)); }},
      {'d', "rounddown", 1, 0, Plain, [](double a, double) { return std::floor(withoutNoise(a)); }},
      {'l', "log", 1, 0, Plain, [](double a, double) { return std::log10(a); }},
      {'P', "pi", 0, 0, Plain, [](double, double) { return std::numbers::pi; }},
      {'s', "sin", 1, 0, Turn, [](double a, double) { return std::sin(a); }},
      {'c', "cos", 1, 0, Turn, [](double a, double) { return std::cos(a); }},
      {'t', "tan", 1, 0, Turn, [](double a, double) { return std::tan(a); }},
      {'S', "asin", 1, 0, Angle, [](double a, double) { return std::asin(a); }},
      {'C', "acos", 1, 0, Angle, [](double a, double) { return std::acos(a); }},
      {'A', "atan", 1, 0, Angle, [](double a, double) { return std::atan(a); }},
  };
  return operations;
}
// Null for a code that is not in the table, as for the marks of leaves.
const FormulaOperation* FormulaOperation::find(char code) {
  const auto found = std::ranges::find(all(), code, &FormulaOperation::code);
  return found == all().end() ? nullptr : &*found;
}

ParameterValue evaluate(const Formula& formula, FunctionRef<ParameterValue(ElementId)> valueOf) {
  const auto leaf = [&](const FormulaStep& s) -> ParameterValue {
    if (s.operation == '"') return s.text;
    if (s.operation == 'n') return s.number;
    // Whole numbers go on as double, because combine reads doubles alone.
    const ParameterValue value = valueOf(s.parameterId);
    const int* whole = std::get_if<int>(&value);
    return whole ? double(*whole) : value;
  };
  const auto combine = [](const FormulaOperation& o, const ParameterValue* values) -> ParameterValue {
    // NaN stands in for an argument that the operation does not take, or that is a text.
    const auto number = [&](int i) {
      const double* n = i < o.arity ? std::get_if<double>(&values[i]) : nullptr;
      return n ? *n : std::nan("");
    };
    // This entry has no compute function, so it must be handled before the call below. Both
    // branches are worked out by now, and the chosen one may be a text.
    if (o.units == FormulaOperation::Either) return values[number(0) != 0 ? 1 : 2];
    return o.compute(number(0), number(1));
  };
  ParameterValue result = walkFormula<ParameterValue>(formula, leaf, combine);
  // Looks at the end result alone: an infinite value in a branch that was not chosen does no harm.
  // Texts pass.
  if (const double* n = std::get_if<double>(&result); n && !std::isfinite(*n))
    throw InvalidOperationException("The formula has no finite value.");
  return result;
}

}  // namespace Vantrel::Engine
