#include "engine/families/Formula.h"
#include <charconv>
#include <cmath>
#include <vector>
#include "engine/units/values.h"
#include "runtime/terms/ParamTypeSpec.h"

namespace Vantrel::Engine {

using Tarsil::DB::ParameterType, Tarsil::DB::Quantity;

namespace {

// --- operations

enum Units { Same, Product, Quotient, Root, Ratio, Turn, Angle, Either, Logic, Whole };
struct Operation {
  char code;
  const char* name;
  int arity, rank;  // how tightly it binds, for signs that stand between their values; 0: a function
  Units units;
  double (*compute)(double a, double b);
};
const Operation operations[] = {
    {'|', "or", 2, 1, Logic, [](double a, double b) { return double(a || b); }},
    {'&', "and", 2, 2, Logic, [](double a, double b) { return double(a && b); }},
    {'<', "<", 2, 3, Ratio, [](double a, double b) { return double(a < b); }},
    {'>', ">", 2, 3, Ratio, [](double a, double b) { return double(a > b); }},
    {'=', "=", 2, 3, Ratio, [](double a, double b) { return double(a == b); }},
    {'+', "+", 2, 4, Same, [](double a, double b) { return a + b; }},
    {'-', "-", 2, 4, Same, [](double a, double b) { return a - b; }},
    {'*', "*", 2, 5, Product, [](double a, double b) { return a * b; }},
    {'/', "/", 2, 5, Quotient, [](double a, double b) { return a / b; }},
    {'~', "-", 1, 0, Same, [](double a, double) { return -a; }},
    {'!', "not", 1, 0, Logic, [](double a, double) { return double(!a); }},
    {'?', "if", 3, 0, Either, nullptr},
    {'q', "sqrt", 1, 0, Root, [](double a, double) { return std::sqrt(a); }},
    {'a', "abs", 1, 0, Same, [](double a, double) { return std::abs(a); }},
    {'m', "min", 2, 0, Same, [](double a, double b) { return std::min(a, b); }},
    {'M', "max", 2, 0, Same, [](double a, double b) { return std::max(a, b); }},
    {'r', "round", 1, 0, Whole, [](double a, double) { return std::round(a); }},
    {'u', "roundup", 1, 0, Whole, [](double a, double) { return std::ceil(a); }},
    {'d', "rounddown", 1, 0, Whole, [](double a, double) { return std::floor(a); }},
    {'s', "sin", 1, 0, Turn, [](double a, double) { return std::sin(a); }},
    {'c', "cos", 1, 0, Turn, [](double a, double) { return std::cos(a); }},
    {'t', "tan", 1, 0, Turn, [](double a, double) { return std::tan(a); }},
    {'A', "atan", 1, 0, Angle, [](double a, double) { return std::atan(a); }},
};
constexpr int kTightest = 5;
template<class F> const Operation* operationWhere(F is) {
  const Operation* found = std::find_if(std::begin(operations), std::end(operations), is);
  return found == std::end(operations) ? nullptr : found;
}
const Operation* byCode(char code) {
  return operationWhere([=](const Operation& o) { return o.code == code; });
}

[[noreturn]] void refuse() { throw ArgumentException("It is an invalid formula string.", "formula"); }

Measure times(Measure a, const Measure& b, int sign) {
  a.length += sign * b.length;
  if (b.other == Quantity::None) return a;
  if (sign < 0 && a.other == b.other) a.other = Quantity::None;
  else if (sign > 0 && a.other == Quantity::None) a.other = b.other;
  else refuse();
  return a;
}

// What an operation gives for such values.
Measure resultOf(Units units, const Measure* v) {
  static constexpr Measure plain, yesNo{Measure::YesNo}, angle{Measure::Number, 0, Quantity::Angle};
  const auto require = [](bool good) {
    if (!good) refuse();
  };
  switch (units) {
    case Logic:
      return require(v[0] == yesNo), yesNo;
    case Either:
      return require(v[0] == yesNo && v[1] == v[2]), v[1];
    default:
      require(v[0].kind == Measure::Number);
  }
  switch (units) {
    case Ratio:
      return yesNo;
    case Product:
      return times(v[0], v[1], 1);
    case Quotient:
      return times(v[0], v[1], -1);
    case Root:
      return require(v[0].length % 2 == 0 && v[0].other == Quantity::None), Measure{Measure::Number, v[0].length / 2};
    case Turn:
      return require(v[0] == angle || v[0] == plain), plain;
    case Angle:
      return require(v[0] == plain), angle;
    case Whole:
      return require(v[0] == plain), plain;
    default:
      return v[0];
  }
}
bool needsEqual(const Operation& o) {
  return o.arity == 2 && (o.units == Same || o.units == Ratio || o.units == Logic);
}

// --- reading

struct Unit {
  std::string_view symbol;
  double size;
  Measure measure;
};
Measure measureOf(Quantity q) {
  switch (q) {
    case Quantity::Length:
      return {Measure::Number, 1};
    case Quantity::Area:
      return {Measure::Number, 2};
    case Quantity::Volume:
      return {Measure::Number, 3};
    case Quantity::Number:
    case Quantity::None:
      return {};
    default:
      return {Measure::Number, 0, q};
  }
}
const std::vector<Unit>& units() {  // the longest symbols first: m² before m
  static const std::vector<Unit> all = [] {
    std::vector<Unit> list;
    const auto add = [&](std::string_view symbol, DisplayUnitType unit) {
      list.push_back({symbol, toInternal(unit, 1), measureOf(Tarsil::DB::infoOf(unit)->quantity)});
    };
    add("in", DisplayUnitType::DUT_DECIMAL_INCHES);
    add("ft", DisplayUnitType::DUT_DECIMAL_FEET);
    for (const auto& s : Tarsil::DB::allUnitSymbols())
      if (std::string_view shape = s.shape; shape.size() > 1 && shape[0] == '#')
        add(shape.substr(shape.find_first_not_of("# ")), s.unit());
    std::stable_sort(list.begin(), list.end(),
                     [](const Unit& a, const Unit& b) { return a.symbol.size() > b.symbol.size(); });
    return list;
  }();
  return all;
}

class Parser {
  std::string_view rest_;
  const std::vector<KnownParameter>& parameters_;
  Formula steps_;
  int depth_ = 0;

  static bool isWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c < 0; }
  void skip() { rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t"), rest_.size())); }
  bool take(std::string_view sign) {
    skip();
    if (!rest_.starts_with(sign)) return false;
    if (isWord(sign.back()) && rest_.size() > sign.size() && isWord(rest_[sign.size()])) return false;
    rest_.remove_prefix(sign.size());
    return true;
  }
  void need(std::string_view sign) {
    if (!take(sign)) refuse();
  }

  Measure number() {
    FormulaStep step;
    Measure measure;
    for (bool first = true;; first = false) {  // 3' 6" is one number
      double part = 0;
      const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), part);
      if (error != std::errc()) refuse();
      rest_.remove_prefix(std::size_t(end - rest_.data()));
      const auto unit = std::find_if(units().begin(), units().end(), [&](const Unit& u) { return take(u.symbol); });
      const Measure own = unit == units().end() ? Measure() : unit->measure;
      if (!first && !(own == measure)) refuse();
      measure = own;
      step.number += unit == units().end() ? part : part * unit->size;
      if (first && unit != units().end()) step.text = unit->symbol;
      skip();
      if (unit == units().end() || unit->symbol != "'" || rest_.empty() || !std::isdigit(rest_[0])) break;
    }
    steps_.appendOne(step);
    return measure;
  }
  Measure text() {
    const std::size_t end = rest_.find('"', 1);
    if (end == std::string_view::npos) refuse();
    steps_.appendOne({'"', 0, std::string(rest_.substr(1, end - 1)), {}});
    rest_.remove_prefix(end + 1);
    return {Measure::Text};
  }
  Measure apply(const Operation& o, const Measure* values) {
    if (needsEqual(o) && !(values[0] == values[1])) refuse();
    const Measure result = resultOf(o.units, values);
    steps_.appendOne({o.code, 0, {}, {}});
    return result;
  }
  Measure function(const Operation& o) {
    Measure values[3];
    for (int i = 0; i < o.arity; ++i) {
      need(i ? "," : "(");
      values[i] = sum(1);
    }
    values[0] = apply(o, values);
    while (o.arity == 2 && take(",")) {  // min(a, b, c)
      values[1] = sum(1);
      values[0] = apply(o, values);
    }
    need(")");
    return values[0];
  }
  const KnownParameter* parameter() const {  // that the text goes on with
    const KnownParameter* longest = nullptr;
    for (const KnownParameter& p : parameters_) {
      const std::size_t size = p.name.size();
      if (!rest_.starts_with(p.name) || (longest && size <= longest->name.size())) continue;
      if (size == 0 || (rest_.size() > size && isWord(p.name.back()) && isWord(rest_[size]))) continue;
      longest = &p;
    }
    return longest;
  }
  Measure operand() {
    if (++depth_ > 200) refuse();
    const Measure result = operandWithin();
    --depth_;
    return result;
  }
  Measure operandWithin() {
    skip();
    if (rest_.empty()) refuse();
    if (take("(")) {
      const Measure inner = sum(1);
      need(")");
      return inner;
    }
    if (take("-")) {
      const Measure values[2]{operand()};
      return apply(*byCode('~'), values);
    }
    const Operation* o = operationWhere([&](const Operation& o) {
      const std::string_view name = o.name;
      const std::size_t next = rest_.find_first_not_of(' ', name.size());
      const bool isFunction = o.rank == 0 || o.units == Logic;  // and(a, b) is a and b
      return isFunction && rest_.starts_with(name) && next < rest_.size() && rest_[next] == '(';
    });
    if (o) {
      rest_.remove_prefix(std::string_view(o->name).size());
      return function(*o);
    }
    if (const KnownParameter* p = parameter()) {
      rest_.remove_prefix(p->name.size());
      steps_.appendOne({'p', 0, {}, p->id});
      return p->measure;
    }
    if (std::isdigit(static_cast<unsigned char>(rest_[0])) || rest_[0] == '.') return number();
    if (rest_[0] == '"') return text();
    refuse();
  }
  Measure sum(int rank) {  // of operations that bind at least so tightly
    if (rank > kTightest) return operand();
    Measure values[2]{sum(rank + 1)};
    while (const Operation* o = operationWhere([&](auto& o) { return o.rank == rank && take(o.name); })) {
      values[1] = sum(rank + 1);
      values[0] = apply(*o, values);
    }
    return values[0];
  }
public:
  Parser(std::string_view text, const std::vector<KnownParameter>& parameters) : rest_(text), parameters_(parameters) {}
  Formula run(const Measure& wanted) {
    const Measure result = sum(1);
    skip();
    if (!rest_.empty() || !(result == wanted)) refuse();
    return std::move(steps_);
  }
};

// Walks the steps with a stack of whatever they make.
template<class T> T run(const Formula& formula, auto&& leaf, auto&& combine) {
  std::vector<T> stack;
  const auto require = [](bool good) {
    if (!good) throw InvalidDataStreamException("The file is damaged: a formula is incomplete.");
  };
  for (const FormulaStep& s : formula) {
    if (s.operation == 'n' || s.operation == 'p' || s.operation == '"') {
      stack.push_back(leaf(s));
      continue;
    }
    const Operation* o = byCode(s.operation);
    require(o && int(stack.size()) >= o->arity);
    const std::size_t first = stack.size() - std::size_t(o->arity);
    T result = combine(*o, &stack[first]);
    stack.resize(first);
    stack.push_back(std::move(result));
  }
  require(stack.size() == 1);
  return std::move(stack[0]);
}

}  // namespace

Measure measureOf(ParameterType type) {
  if (type == ParameterType::Text || type == ParameterType::URL) return {Measure::Text};
  if (type == ParameterType::YesNo) return {Measure::YesNo};
  const auto* unit = Tarsil::DB::infoOf(Tarsil::DB::ParamTypeSpec(type).unit);
  return unit ? measureOf(unit->quantity) : Measure();
}

Formula parseFormula(std::string_view text, const Measure& wanted, const std::vector<KnownParameter>& parameters) {
  return Parser(text, parameters).run(wanted);
}

std::string toText(const Formula& formula, FunctionRef<std::string(ElementId)> nameOf) {
  using Part = std::pair<std::string, int>;  // and how tightly it is bound
  const auto leaf = [&](const FormulaStep& s) -> Part {
    if (s.operation == 'p') return {nameOf(s.parameterId), 9};
    if (s.operation == '"') return {'"' + s.text + '"', 9};
    const auto unit = std::find_if(units().begin(), units().end(), [&](const Unit& u) { return u.symbol == s.text; });
    const double size = unit == units().end() ? 1 : unit->size, shown = s.number / size;
    char digits[32], *end = std::to_chars(digits, std::end(digits), shown, std::chars_format::general, 15).ptr;
    double again = 0;
    std::from_chars(digits, end, again);
    if (again * size != s.number) end = std::to_chars(digits, std::end(digits), shown).ptr;  // else 30° is 29.9…96°
    const bool isWord = !s.text.empty() && std::isalpha(static_cast<unsigned char>(s.text[0]));
    return {std::string(digits, end) + (isWord ? " " : "") + s.text, 9};
  };
  const auto combine = [](const Operation& o, const Part* values) -> Part {
    const auto within = [&](const Part& p, int rank) { return p.second < rank ? "(" + p.first + ")" : p.first; };
    if (o.rank) return {within(values[0], o.rank) + " " + o.name + " " + within(values[1], o.rank + 1), o.rank};
    if (o.code == '~') return {"-" + within(values[0], 9), 9};
    std::string text = std::string(o.name) + "(";
    for (int i = 0; i < o.arity; ++i) text += (i ? ", " : "") + values[i].first;
    return {text + ")", 9};
  };
  return run<Part>(formula, leaf, combine).first;
}

ParameterValue evaluate(const Formula& formula, FunctionRef<ParameterValue(ElementId)> valueOf) {
  const auto leaf = [&](const FormulaStep& s) -> ParameterValue {
    if (s.operation == '"') return s.text;
    if (s.operation == 'n') return s.number;
    const ParameterValue value = valueOf(s.parameterId);
    const int* whole = std::get_if<int>(&value);
    return whole ? double(*whole) : value;
  };
  const auto combine = [](const Operation& o, const ParameterValue* values) -> ParameterValue {
    const auto number = [&](int i) {
      const double* n = std::get_if<double>(&values[i]);
      return n ? *n : std::nan("");
    };
    if (o.units == Either) return values[number(0) != 0 ? 1 : 2];
    return o.compute(number(0), o.arity > 1 ? number(1) : 0);
  };
  ParameterValue result = run<ParameterValue>(formula, leaf, combine);
  if (const double* n = std::get_if<double>(&result); n && !std::isfinite(*n))
    throw InvalidOperationException("The formula has no finite value.");
  return result;
}

}  // namespace Vantrel::Engine
