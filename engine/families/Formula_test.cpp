#include "engine/families/Formula.h"
#include <gtest/gtest.h>
#include <cmath>
#include <random>

using namespace Vantrel::Engine;
using Vantrel::Tarsil::DB::Quantity;

namespace {

const Measure plain, length{Measure::Number, 1}, area{Measure::Number, 2}, text{Measure::Text}, yesNo{Measure::YesNo};
struct Known {
  const char* name;
  Measure measure;
  ParameterValue value;
};
const Known known[] = {{"W", length, 3.0}, {"Frame width", length, 0.25},    {"n", plain, 4},
                       {"Wide", yesNo, 1}, {"Mark", text, std::string("A")}, {"W - clear", length, 2.0}};

const std::vector<KnownParameter> parameters = [] {
  std::vector<KnownParameter> all;
  for (const Known& k : known) all.push_back({ElementId(int(&k - known)), k.name, k.measure});
  return all;
}();
const auto valueOf = [](ElementId id) { return known[id.get_IntegerValue()].value; };
ParameterValue compute(const std::string& formula, const Measure& wanted) {
  const Formula steps = parseFormula(formula, wanted, parameters);
  const std::string again = toText(steps, [](ElementId id) { return std::string(known[id.get_IntegerValue()].name); });
  EXPECT_EQ(evaluate(steps, valueOf), evaluate(parseFormula(again, wanted, parameters), valueOf)) << again;
  return evaluate(steps, valueOf);
}

}  // namespace

TEST(Formula, HasUnitsConditionsAndTexts) {
  EXPECT_DOUBLE_EQ(std::get<double>(compute("W * 2 + 3 in", length)), 6.25);
  EXPECT_DOUBLE_EQ(std::get<double>(compute("3' 6\" - Frame width", length)), 3.25);
  EXPECT_DOUBLE_EQ(std::get<double>(compute("sqrt(W * W + 16 ft²)", length)), 5);
  EXPECT_DOUBLE_EQ(std::get<double>(compute("W / (1 ft) + n", plain)), 7);
  EXPECT_DOUBLE_EQ(std::get<double>(compute("if(not(Wide) or W < 1 m, 1 ft, -W)", length)), 1);
  EXPECT_DOUBLE_EQ(std::get<double>(compute("W - clear * 2 - W", length)), 1) << "the longest name";
  EXPECT_DOUBLE_EQ(std::get<double>(compute("if(and(Wide, n > 3, W > 4'), W, min(W, 2', 1'))", length)), 1);
  EXPECT_EQ(compute("if(Wide and n > 3, \"two\", Mark)", text), ParameterValue(std::string("two")));
}

TEST(Formula, IsReadAsItWasWritten) {
  for (const char* formula : {"sin(30°) * n", "-W / 3' + n * -2.5 / (1 + n)", "if(W > 1200 mm, 0.1, 1.5)"})
    EXPECT_EQ(toText(parseFormula(formula, plain, parameters),
                     [](ElementId id) { return std::string(known[id.get_IntegerValue()].name); }),
              formula);
}

TEST(Formula, RefusesWhatMakesNoSense) {
  const std::string deep(1000000, '('), chain(1000000, '-');
  for (const std::string& bad : {std::string("W * W"), std::string("W + n"), std::string("W + "), std::string("Z"),
                                 std::string("if(W, 1 ft, 2 ft)"), std::string("W W"), std::string("Mark"),
                                 std::string(), deep, deep + "W", chain + "W"})
    EXPECT_THROW(parseFormula(bad, length, parameters), ArgumentException) << bad.substr(0, 40);
  EXPECT_THROW(compute("W / (n - 4)", length), InvalidOperationException);
}

// Formulas that grow at random, against the value that is worked out while they grow.
TEST(Formula, GivesWhatASecondCalculationGives) {
  std::mt19937 random(7);
  struct Grown {
    std::string text;
    double value;
  };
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
    EXPECT_NEAR(got, f.value, 1e-9 * std::max(1.0, std::abs(f.value))) << f.text;
  }
}
