/*
 * Checks that formulas are read, evaluated and printed consistently, over a small fixed set of
 * parameters. Most value checks go through compute(), which also prints the parsed steps, reads
 * them again and expects the same value. The tests go from units and conditions to whole
 * multiples, typed numbers, refusals and random formulas. Parameter ids are positions in one
 * table, on which both the lookup of values and the printing of names rely.
 */
#include <gtest/gtest.h>
#include <cmath>
#include <random>
#include "engine/families/formulaText.h"
#include "engine/units/UnitsElem.h"

using namespace Vantrel::Engine;
using Vantrel::Tarsil::DB::ParameterType;

namespace {

using enum ParameterType;
constexpr ParameterType plain = Number;
const AUnits feet;
struct Known {
  const char* name;
  ParameterType type;
  ParameterValue value;
};
// Some names are chosen to be hard to read: "W - clear" contains a minus and begins with another
// name, and "log" is a function, too. The int values make evaluate() turn whole numbers into
// doubles.
const Known known[] = {{"W", Length, 3.0},
                       {"Frame width", Length, 0.25},
                       {"n", plain, 4},
                       {"Wide", YesNo, 1},
                       {"Mark", Text, std::string("A")},
                       {"W - clear", Length, 2.0},
                       {"log", plain, 7},
                       {"turn", Angle, 0.5}};

const std::vector<KnownParameter> parameters = [] {
  std::vector<KnownParameter> all;
  // The id is the distance from the start of the table, 0 for W and 1 for "Frame width". The loop
  // must go by reference: the address of a copy would give no such distance.
  for (const Known& k : known) all.push_back({ElementId(int(&k - known)), k.name, k.type});
  return all;
}();
const auto valueOf = [](ElementId id) { return known[id.get_IntegerValue()].value; };
std::string shown(const Formula& steps) {
  return toText(steps, [](ElementId id) { return parameters[std::size_t(id.get_IntegerValue())]; });
}
// What parsing or evaluation throws passes through to the caller, which the test of refusals needs
// for its division by zero.
ParameterValue compute(const std::string& formula, ParameterType wanted) {
  const Formula steps = parseFormula(formula, wanted, parameters, feet);
  const std::string again = shown(steps);
  // Compares exactly, without a tolerance, so printing must not lose digits that matter to the
  // result.
  EXPECT_EQ(evaluate(steps, valueOf), evaluate(parseFormula(again, wanted, parameters, feet), valueOf)) << again;
  return evaluate(steps, valueOf);
}

}  // namespace

TEST(Formula, HasUnitsConditionsAndTexts) {
  // Lengths count in feet: 3 * 2 + 0.25 = 6.25.
  EXPECT_DOUBLE_EQ(std::get<double>(compute("W * 2 + 3 in", Length)), 6.25);
  EXPECT_DOUBLE_EQ(std::get<double>(compute("3' 6\" - Frame width", Length)), 3.25);
  EXPECT_DOUBLE_EQ(std::get<double>(compute("sqrt(W * W + 16 ft²)", Length)), 5);
  // A length over a length is a plain number, so n may be added: 3 / 1 + 4 = 7.
  EXPECT_DOUBLE_EQ(std::get<double>(compute("W / (1 ft) + n", plain)), 7);
  // Wide is 1, so the first condition fails, but 3 ft is less than 1 m, about 3.28 ft, and the
  // first branch is taken.
  EXPECT_DOUBLE_EQ(std::get<double>(compute("if(not(Wide) or W < 1 m, 1 ft, -W)", Length)), 1);
  // Read as one parameter, "W - clear" is 2, and 2 * 2 - 3 = 1.
  EXPECT_DOUBLE_EQ(std::get<double>(compute("W - clear * 2 - W", Length)), 1) << "the longest name";
  // W > 4' fails, as W is 3, so the other branch counts: the least of 3, 2 and 1.
  EXPECT_DOUBLE_EQ(std::get<double>(compute("if(and(Wide, n > 3, W > 4'), W, min(W, 2', 1'))", Length)), 1);
  EXPECT_EQ(compute("if(Wide and n > 3, \"two\", Mark)", Text), ParameterValue(std::string("two")));
}

// Each length is so many times another one, in the units that people use.
TEST(Formula, CountsAndComparesWholeMultiples) {
  // Misses are counted and asserted once, since the loops make 6000 comparisons and a message for
  // each would bury the rest.
  int wrong = 0;
  for (const char* unit : {"in", "ft", "mm", "cm", "m"})
    for (const int size : {2, 3, 7, 14, 37})
      for (int count = 1; count <= 40; ++count) {
        const std::string part = std::to_string(size) + " " + unit, all = std::to_string(size * count) + " " + unit;
        // With size 14 and count 3 in inches this is round(42 in / (14 in)). A quotient a shade
        // above 3 would give 4 in roundup, one a shade below would give 2 in rounddown.
        for (const char* round : {"round", "roundup", "rounddown"})
          wrong += std::get<double>(compute(std::string(round) + "(" + all + " / (" + part + "))", plain)) != count;
        // For the same numbers, 42 in - 2 * 14 in is held against 14 in: only the equality may be
        // true.
        const std::string rest = all + " - " + std::to_string(count - 1) + " * " + part;
        for (const auto& [sign, isTrue] : {std::pair(" = ", 1.0), {" < ", 0.0}, {" > ", 0.0}})
          wrong += std::get<double>(compute("if(" + rest + sign + part + ", 1, 0)", plain)) != isTrue;
      }
  EXPECT_EQ(wrong, 0);
}

TEST(Formula, IsReadAsItWasWritten) {
  // The document counts in feet here, yet 1200 mm has to come back in millimetres, because the
  // step keeps the unit that was typed.
  for (const char* formula : {"sin(30°) * n", "-W / 3' + n * -2.5 / (1 + n)", "if(W > 1200 mm, 0.1, 1.5)"})
    EXPECT_EQ(shown(parseFormula(formula, plain, parameters, feet)), formula);
}

// As values are: in the document's units, where nothing else is said. What it took stays with the number.
TEST(Formula, ReadsNumbersAsPeopleTypeThem) {
  AUnits metric;
  metric.system = Vantrel::Tarsil::DB::DisplayUnit::METRIC;
  // One millimetre in feet, the unit of the expected values.
  constexpr double mm = 0.001 / 0.3048;
  struct Row {
    const char* formula;
    ParameterType wanted;
    double value;
    // Null where only the value is checked, not the printed text.
    const char* shown;
    const AUnits& units = feet;
  };
  // Without spaces, 2'-6" is one length of 2.5 ft, while 8' - 6" is a difference, 7.5 ft. A bare
  // number takes the unit that its place calls for: 2 beside W is 2', 30 within sin is 30°. Powers
  // group from the right, so 2 ^ 3 ^ 2 is 2 ^ 9 = 512.
  const Row rows[]{{"2'-6\"", Length, 2.5, "2.5'"},
                   {"2'-6", Length, 2.5, "2.5'"},
                   {"8' - 6\"", Length, 7.5, "8' - 6\""},
                   {"2' 6 1/2\"", Length, 2 + 6.5 / 12, nullptr},
                   {"W + 6 1/2\"", Length, 3 + 6.5 / 12, nullptr},
                   {"W + 2", Length, 5, "W + 2'"},
                   {"W + 200", Length, 3 + 200 * mm, "W + 200 mm", metric},
                   {"5", Length, 5, "5'"},
                   {"min(5, 2 + 2, W)", Length, 3, "min(min(5', 2' + 2'), W)"},
                   {"if(W < 4, 1, -2)", Length, 1, "if(W < 4', 1', -2')"},
                   {"2 * W + (1 + 1) * W / 2", Length, 9, "2 * W + (1 + 1) * W / 2"},
                   {"sin(30)", plain, 0.5, "sin(30°)"},
                   {"SIN(2 * 15)", plain, 0.5, "sin(2 * 15 * 1°)"},
                   {"cos(turn) ^ 2 + sin(turn) ^ 2", plain, 1, "cos(turn) ^ 2 + sin(turn) ^ 2"},
                   {"sqrt(W ^ 2 + 16)", Length, 5, nullptr},
                   {"-W ^ 2 / 1' + 9", Length, 0, nullptr},
                   {"(-n) ^ 2", plain, 16, "(-n) ^ 2"},
                   {"2 ^ 3 ^ 2", plain, 512, "2 ^ 3 ^ 2"},
                   {"(2 ^ 3) ^ 2", plain, 64, "(2 ^ 3) ^ 2"},
                   {"log(100) + log", plain, 9, "log(100) + log"},
                   {"asin(0.5) + 60", Angle, std::acos(0.0), "asin(0.5) + 60°"},
                   {"2 * pi()", plain, 2 * std::acos(-1.0), "2 * pi()"},
                   {"IF(Wide, 2, 3)", plain, 2, "if(Wide, 2, 3)"}};
  for (const Row& row : rows) {
    const Formula steps = parseFormula(row.formula, row.wanted, parameters, row.units);
    EXPECT_NEAR(std::get<double>(evaluate(steps, valueOf)), row.value, 1e-12) << row.formula;
    if (row.shown) { EXPECT_EQ(shown(steps), row.shown); }
    // The printed text must carry its units: read where metric ones are the default, a bare 2
    // would no longer mean feet.
    EXPECT_EQ(shown(parseFormula(shown(steps), row.wanted, parameters, metric)), shown(steps)) << "in other units, too";
  }
}

TEST(Formula, RefusesWhatMakesNoSense) {
  // A million signs deep: the parser has to refuse these with its own exception instead of running
  // out of stack.
  const std::string deep(1000000, '('), chain(1000000, '-');
  // A length is wanted each time. W * W would be an area, W + n adds a count to a length, and Mark
  // is a text.
  for (const std::string& bad :
       {std::string("W * W"), std::string("W + n"), std::string("W + "), std::string("Z"),
        std::string("if(W, 1 ft, 2 ft)"), std::string("W W"), std::string("Mark"), std::string("W ^ n"),
        std::string("2 * 3"), std::string("2 * 3 + W"), std::string(), deep, deep + "W", chain + "W"})
    EXPECT_THROW(parseFormula(bad, Length, parameters, feet), ArgumentException) << bad.substr(0, 40);
  // This one parses, as its units are right. It fails only when n = 4 makes the divisor 0.
  EXPECT_THROW(compute("W / (n - 4)", Length), InvalidOperationException);
}

// Formulas that grow at random, against the value that is worked out while they grow.
TEST(Formula, GivesWhatASecondCalculationGives) {
  // The fixed seed gives the same formulas in each run, so a failure can be repeated.
  std::mt19937 random(7);
  struct Grown {
    std::string text;
    double value;
  };
  // Returns a text along with its value in ordinary C++ arithmetic. The depth falls by one with
  // each call, which ends the recursion, and one time in five a branch ends early.
  const std::function<Grown(int)> grow = [&](int depth) -> Grown {
    if (depth == 0 || random() % 5 == 0) {
      if (random() % 2) return {"n", 4};
      const int number = 1 + int(random() % 9);
      return {std::to_string(number), double(number)};
    }
    const Grown a = grow(depth - 1), b = grow(depth - 1);
    switch (random() % 7) {
      case 0:
        return {"(" + a.text + " + " + b.text + ")", a.value + b.value};
      case 1:
        return {"(" + a.text + " - " + b.text + ")", a.value - b.value};
      case 2:
        return {"(" + a.text + ") * (" + b.text + ")", a.value * b.value};
      case 3:
        // The divisor is at least 1, so no formula here divides by zero. The root below takes abs
        // for a like reason: a negative number would give NaN.
        return {"(" + a.text + ") / (1 + abs(" + b.text + "))", a.value / (1 + std::abs(b.value))};
      case 4:
        return {"if(" + a.text + " < " + b.text + ", " + a.text + ", 2 - " + b.text + ")",
                a.value < b.value ? a.value : 2 - b.value};
      case 5:
        return {"max(" + a.text + ", " + b.text + ")", std::max(a.value, b.value)};
      default:
        return {"sqrt(abs(" + a.text + "))", std::sqrt(std::abs(a.value))};
    }
  };
  for (int i = 0; i < 1000; ++i) {
    const Grown f = grow(5);
    const double got = std::get<double>(compute(f.text, plain));
    // The tolerance grows with the value, since nested products can become large. Below 1 it stays
    // at 1e-9.
    EXPECT_NEAR(got, f.value, 1e-9 * std::max(1.0, std::abs(f.value))) << f.text;
  }
}
