/*
 * Turns formula text into a list of steps in which each operation follows its values, and turns
 * such a list back into text. The parser descends by how tightly signs bind: sum takes the signs
 * between values, operand the minus and the power, single what stands alone. Steps go into one
 * shared list, while a Term is handed up: what the value measures, and which numbers still wait
 * for a unit. apply settles those units, lets resultOf judge the measures and then adds the
 * operation. Writing walks the steps with a stack and sets brackets where the parser would
 * otherwise read something else.
 */
#include "engine/families/formulaText.h"
#include <charconv>
#include <cmath>
#include "engine/families/formulaOperations.h"
#include "engine/parameters/ParamDef.h"
#include "engine/units/values.h"
#include "foundation/letters.h"
#include "runtime/terms/ParamTypeSpec.h"

namespace Vantrel::Engine {

using Operation = FormulaOperation;
using Tarsil::DB::ParameterType, Tarsil::DB::Quantity, Tarsil::DB::UnitType;

namespace {

constexpr Measure kPlain, kYesNo{Measure::YesNo}, kAngle{Measure::Number, 0, Quantity::Angle};

[[noreturn]] void refuse() { throw ArgumentException("It is an invalid formula string.", "formula"); }
void require(bool good) {
  if (!good) refuse();
}

// --- what values are

Measure measureOf(Quantity q) {
  // Length, area and volume are powers of one length, so that times and the root can count with
  // exponents: an area by a length is 2 - 1 = 1, a length again. Any other quantity is kept whole,
  // with no power of its own.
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
Measure measureOf(ParameterType type) {
  if (type == ParameterType::Text || type == ParameterType::URL) return {Measure::Text};
  if (type == ParameterType::YesNo) return {Measure::YesNo};
  const auto* unit = Tarsil::DB::infoOf(Tarsil::DB::ParamTypeSpec(type).unit);
  return unit ? measureOf(unit->quantity) : Measure();
}

using Result = std::optional<Measure>;  // none: there is no such value
Result times(Measure a, const Measure& b, int sign) {
  // With sign 1 the powers add up, with -1 they are subtracted. Only one other quantity fits into
  // a Measure: an angle by an angle cancels out and leaves a plain number, but an angle times an
  // angle, or a number divided by an angle, has no result.
  a.length += sign * b.length;
  if (b.other == Quantity::None) return a;
  if (sign < 0 && a.other == b.other) a.other = Quantity::None;
  else if (sign > 0 && a.other == Quantity::None) a.other = b.other;
  else return {};
  return a;
}
Result only(bool possible, const Measure& measure) { return possible ? Result(measure) : Result(); }

// What an operation gives for such values. What is measured needs an exponent that says what comes out: a whole number.
Result resultOf(const Operation& o, const Measure* v, std::optional<double> exponent) {
  using enum Operation::Units;
  const bool isNumber = o.arity == 0 || v[0].kind == Measure::Number, isPlain = o.arity == 0 || v[0] == kPlain;
  switch (o.units) {
    case Logic:
      return only(v[0] == kYesNo, kYesNo);
    case Either:
      return only(v[0] == kYesNo && v[1] == v[2], v[1]);
    case Ratio:
      return only(isNumber, kYesNo);
    case Product:
    case Quotient:
      return isNumber && v[1].kind == Measure::Number ? times(v[0], v[1], o.units == Product ? 1 : -1) : Result();
    case Power: {
      // The exponent must be known while reading, since it decides the measure: a length to the
      // power 2 gives 1 * 2, an area. A plain number is free of that and takes any plain exponent,
      // also one out of a parameter.
      const bool isWhole = exponent && std::abs(*exponent) < 10 && *exponent == std::round(*exponent);
      const bool isLength = isNumber && v[0].other == Quantity::None;
      return isPlain ? only(v[1] == kPlain, kPlain)
                     : only(isLength && isWhole, {Measure::Number, int(v[0].length * exponent.value_or(0))});
    }
    case Root:
      // The root halves the power of the length, so that must be even: an area gives 2 / 2 = 1, a
      // length, and a plain number stays plain with 0, but a volume with 3 is refused.
      return only(isNumber && v[0].length % 2 == 0 && v[0].other == Quantity::None, {Measure::Number, v[0].length / 2});
    case Turn:
      return only(v[0] == kAngle || isPlain, kPlain);
    case Angle:
      return only(isPlain, kAngle);
    case Plain:
      return only(isPlain, kPlain);
    default:
      return only(isNumber, v[0]);
  }
}
bool needsEqual(const Operation& o) {
  return o.arity == 2 && (o.units == Operation::Same || o.units == Operation::Ratio || o.units == Operation::Logic);
}

// --- units

struct Unit {
  std::string_view symbol;
  double size;
  Measure measure;
};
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
const Unit* findUnit(std::string_view symbol) {
  const auto found = std::ranges::find(units(), symbol, &Unit::symbol);
  return found == units().end() ? nullptr : &*found;
}
// The shortest symbol, as a foot has several.
const Unit* findUnit(const Measure& measure, double size) {
  const Unit* found = nullptr;
  for (const Unit& u : units())
    if (u.measure == measure && std::abs(u.size - size) <= 1e-12 * size && !std::isupper(u.symbol[0]) &&
        (!found || u.symbol.size() < found->symbol.size()))
      found = &u;
  return found;
}

// --- reading

// A value and what is not settled yet: so many of the last steps are numbers that would take any unit.
struct Term {
  Measure measure;
  // Places in the parser's steps_. They stay valid because steps are only appended; an empty list
  // means that the value has its final measure. An open term is always plain.
  std::vector<int> open{};
  UnitType unit = UnitType::UT_Undefined;  // of the parameter that is measured so
  bool isOpen() const { return !open.empty(); }
};

class Parser {
  std::string_view rest_;
  const std::vector<KnownParameter>& parameters_;
  const AUnits& units_;
  Formula steps_;
  // How deep operand is nested now. Brackets, arguments, signs and exponents all pass through it,
  // so its limit bounds the recursion of the whole parser.
  int depth_ = 0;

  static bool isWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c < 0; }
  static bool isDigit(std::string_view s, std::size_t at) {
    return at < s.size() && std::isdigit(static_cast<unsigned char>(s[at]));
  }
  // In letters of any case.
  static bool begins(std::string_view text, std::string_view word) {
    return equalIgnoringCase(text.substr(0, word.size()), word);
  }
  void skip() { rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t"), rest_.size())); }
  bool take(std::string_view sign, bool inAnyCase = false) {
    skip();
    if (inAnyCase ? !begins(rest_, sign) : !rest_.starts_with(sign)) return false;
    if (isWord(sign.back()) && rest_.size() > sign.size() && isWord(rest_[sign.size()])) return false;
    rest_.remove_prefix(sign.size());
    return true;
  }
  void need(std::string_view sign) { require(take(sign)); }

  // Numbers that have no unit take that in which the document shows such values.
  void settle(const Term& term, const Measure& as, UnitType like) {
    if (as == kPlain) return;
    if (like == UnitType::UT_Undefined && as.other == Quantity::None && as.length >= 1 && as.length <= 3)
      like = as.length == 1 ? UnitType::UT_Length : as.length == 2 ? UnitType::UT_Area : UnitType::UT_Volume;
    if (like == UnitType::UT_Undefined && as == kAngle) like = UnitType::UT_Angle;
    const Unit* unit = findUnit(as, toInternal(units_.getFormatOptions(like).displayUnits, 1));
    require(unit);
    // The steps are already in the list with the number as it was typed, so it is changed there.
    // In a document in inches a 6 becomes 6 / 12 = 0.5, as lengths are held in feet.
    for (const int i : term.open) {
      steps_[i].text = unit->symbol;
      steps_[i].number *= unit->size;
    }
  }
  // Both are of one kind afterwards, where that can be.
  Term unify(Term& a, Term& b) {
    // Two numbers without a unit stay open together: in W + (2 + 3) both take the unit of W. If
    // one of them is not open, as a plain parameter, the sum is plain for good, and adding it to a
    // length is refused.
    if (a.measure == b.measure) {
      Term both{a.measure, {}, a.unit};
      if (a.isOpen() && b.isOpen()) {
        both.open = a.open;
        both.open.insert(both.open.end(), b.open.begin(), b.open.end());
      }
      return both;
    }
    // Two open terms would both be plain and equal, so here one at most is open. The result is
    // written back into it, because apply reads the measures of its values after this call.
    const bool isFirst = a.isOpen();
    Term &open = isFirst ? a : b, &known = isFirst ? b : a;
    require(open.isOpen() && known.measure.kind == Measure::Number);
    settle(open, known.measure, known.unit);
    return open = {known.measure, {}, known.unit};
  }

  double figure() {
    double value = 0;
    const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), value);
    require(error == std::errc());
    rest_.remove_prefix(std::size_t(end - rest_.data()));
    return value;
  }
  double figureWithFraction() {  // 6 1/2
    const double whole = figure();
    const std::size_t over = rest_.find_first_not_of(' ');
    // Only blanks, digits, a slash and a digit after the whole number make a fraction: 6 1/2 is 6
    // + 0.5. In 1/2 nothing is joined; the slash is left for sum to take as a division.
    if (over == 0 || !isDigit(rest_, over)) return whole;
    const std::size_t slash = rest_.find_first_not_of("0123456789", over);
    if (slash >= rest_.size() || rest_[slash] != '/' || !isDigit(rest_, slash + 1)) return whole;
    skip();
    const double part = figure();
    rest_.remove_prefix(1);
    return whole + part / figure();
  }
  Term number() {
    FormulaStep step;
    Term term;
    // For 3' 6" the first turn adds 3 and the second 6 / 12, which makes 3.5; the step keeps the
    // first symbol, so it is written as 3.5'. A minus joins only when it touches both sides: 3'-6
    // is 3.5 feet, 3' - 6 a difference.
    for (bool first = true;; first = false) {  // 3' 6" and 3'-6" are one number
      const double part = figureWithFraction();
      const auto unit = std::ranges::find_if(units(), [&](const Unit& u) { return take(u.symbol); });
      const bool hasUnit = unit != units().end();
      const Measure own = hasUnit ? unit->measure : first ? Measure() : measureOf(Quantity::Length);
      require(first || own == term.measure);
      term.measure = own;
      step.number += hasUnit ? part * unit->size : first ? part : part / 12;  // 3'-6
      if (first && hasUnit) step.text = unit->symbol;
      else if (first) term.open.push_back(steps_.size());
      if (!hasUnit || unit->symbol != "'") break;
      if (rest_.starts_with('-') && isDigit(rest_, 1)) rest_.remove_prefix(1);
      else skip();
      if (!isDigit(rest_, 0)) break;
    }
    steps_.appendOne(step);
    return term;
  }
  Term text() {
    const std::size_t end = rest_.find('"', 1);
    require(end != std::string_view::npos);
    steps_.appendOne({'"', 0, std::string(rest_.substr(1, end - 1)), {}});
    rest_.remove_prefix(end + 1);
    return {{Measure::Text}};
  }

  // Where a number without any unit should be an angle, it counts the document's: 2 * 15 as well as 30.
  void becomeAngle(Term& term) {
    if (!(term.measure == kPlain)) return;
    // A product is no longer open, so 2 * 15 gets a factor more: the number 1 and a multiplication
    // are appended, and that 1 takes the unit. An open 30 takes the unit itself.
    if (!term.isOpen()) {
      term.open = {steps_.size()};
      steps_.appendOne({'n', 1, {}, {}});
      steps_.appendOne({'*', 0, {}, {}});
    }
    settle(term, kAngle, UnitType::UT_Angle);
    term = {kAngle};
  }
  // Units come first, as unify and becomeAngle may still change the values and add steps. The
  // exponent is read off the last steps, so that must happen before the operation is appended. The
  // array must have three values, whatever the arity.
  Term apply(const Operation& o, Term* values) {
    Term joined;
    if (needsEqual(o)) joined = unify(values[0], values[1]);
    else if (o.units == Operation::Either) joined = unify(values[1], values[2]);
    else if (o.units == Operation::Same) joined = values[0];
    else if (o.units == Operation::Turn) becomeAngle(values[0]);
    const Measure measures[]{values[0].measure, values[1].measure, values[2].measure};
    const Result result = resultOf(o, measures, lastNumber());
    require(result.has_value());
    steps_.appendOne({o.code, 0, {}, {}});
    // A sum, a sign or a choice can stay open, so the 2 in -2 may yet become a length. A product
    // or a power is final.
    return o.units == Operation::Same || o.units == Operation::Either ? joined : Term{*result};
  }
  std::optional<double> lastNumber() const {
    const bool isNegative = !steps_.empty() && steps_[steps_.size() - 1].operation == '~';
    // A sign is a step of its own behind the number: -2 is n and then ~. An exponent that has to
    // be computed, as 1 + 1, ends in another step and gives nothing.
    const int at = steps_.size() - 1 - isNegative;
    if (at < 0 || steps_[at].operation != 'n') return {};
    return isNegative ? -steps_[at].number : steps_[at].number;
  }
  Term function(const Operation& o) {
    Term values[3];
    need("(");
    for (int i = 0; i < o.arity; ++i) {
      if (i) need(",");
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
  Term operand() {
    if (++depth_ > 200) refuse();
    skip();
    Term values[3];
    if (take("-")) {
      values[0] = operand();  // -W ^ 2 is -(W ^ 2)
      values[0] = apply(*Operation::find('~'), values);
    } else {
      values[0] = single();
      if (take("^")) {
        // The exponent is an operand itself, so it may have a sign, and 2 ^ 3 ^ 2 is 2 ^ 9.
        values[1] = operand();
        values[0] = apply(*Operation::find('^'), values);
      }
    }
    --depth_;
    return values[0];
  }
  Term single() {
    skip();
    if (rest_.empty()) refuse();
    if (take("(")) {
      const Term inner = sum(1);
      need(")");
      return inner;
    }
    for (const Operation& o : Operation::all()) {
      const std::string_view name = o.name;
      const std::size_t next = rest_.find_first_not_of(' ', name.size());
      // A bracket must follow the name, so a parameter called like a function can still be used
      // where none does. The sign ~ is kept out, as operand deals with it.
      const bool isFunction = (o.rank == 0 && o.code != '~') || o.units == Operation::Logic;  // and(a, b) is a and b
      if (!isFunction || !begins(rest_, name) || next >= rest_.size() || rest_[next] != '(') continue;
      rest_.remove_prefix(name.size());
      return function(o);
    }
    if (const KnownParameter* p = parameter()) {
      rest_.remove_prefix(p->name.size());
      steps_.appendOne({'p', 0, {}, p->id});
      return {measureOf(p->type), {}, unitTypeOf(p->type).value_or(UnitType::UT_Undefined)};
    }
    if (isDigit(rest_, 0) || rest_[0] == '.') return number();
    if (rest_[0] == '"') return text();
    refuse();
  }
  Term sum(int rank) {  // of operations that bind at least so tightly
    if (rank > Operation::kTightest) return operand();
    // What binds tighter is taken first, on both sides, and the loop joins equals from the left: 8
    // - 3 - 2 is 5 - 2.
    Term values[3]{sum(rank + 1)};
    const auto next = [&]() -> const Operation* {
      // The first sign in the table that fits wins. Of two in one rank where one begins the other,
      // the longer has to stand first.
      for (const Operation& o : Operation::all())
        if (o.rank == rank && take(o.name, true)) return &o;
      return nullptr;
    };
    while (const Operation* o = next()) {
      values[1] = sum(rank + 1);
      values[0] = apply(*o, values);
    }
    return values[0];
  }
public:
  Parser(std::string_view text, const std::vector<KnownParameter>& parameters, const AUnits& units)
      : rest_(text),
        parameters_(parameters),
        units_(units) {}
  Formula run(ParameterType type) {
    Term result = sum(1), wanted{measureOf(type), {}, unitTypeOf(type).value_or(UnitType::UT_Undefined)};
    skip();
    require(rest_.empty());
    // The wanted type serves as the last neighbour: a lone 5 for a length gets the document's unit
    // here, and a result of another kind is refused.
    unify(result, wanted);
    return std::move(steps_);
  }
};

// --- writing

std::string numberAsText(double number, const Unit* unit) {
  const double size = unit ? unit->size : 1, shown = number / size;
  char digits[32], *end = std::to_chars(digits, std::end(digits), shown, std::chars_format::general, 15).ptr;
  double again = 0;
  std::from_chars(digits, end, again);
  if (again * size != number) end = std::to_chars(digits, std::end(digits), shown).ptr;  // else 30° is 29.9…96°
  const std::string_view symbol = unit ? unit->symbol : "";
  const bool isWord = !symbol.empty() && std::isalpha(static_cast<unsigned char>(symbol[0]));
  return std::string(digits, end) + (isWord ? " " : "") + std::string(symbol);
}

}  // namespace

Formula parseFormula(std::string_view text, ParameterType wanted, const std::vector<KnownParameter>& parameters,
                     const AUnits& units) {
  return Parser(text, parameters, units).run(wanted);
}

std::string toText(const Formula& formula, FunctionRef<KnownParameter(ElementId)> nameOf) {
  struct Part {
    std::string text;
    int rank = Operation::kAlone;  // how tightly it is bound
    Measure measure{};
    std::optional<double> number{};
  };
  const auto leaf = [&](const FormulaStep& s) -> Part {
    if (s.operation == 'p') {
      const KnownParameter p = nameOf(s.parameterId);
      return {p.name, Operation::kAlone, measureOf(p.type)};
    }
    if (s.operation == '"') return {'"' + s.text + '"', Operation::kAlone, {Measure::Text}};
    const Unit* unit = findUnit(s.text);
    return {numberAsText(s.number, unit), Operation::kAlone, unit ? unit->measure : kPlain, s.number};
  };
  // A part that binds less than its place demands gets brackets. On the right the place demands
  // one more than the sign's own rank: a - (b - c) keeps them, (a - b) - c is written without.
  const auto within = [](const Part& p, int rank) { return p.rank < rank ? "(" + p.text + ")" : p.text; };
  const auto combine = [&](const Operation& o, const Part* values) -> Part {
    Measure measures[3];
    for (int i = 0; i < o.arity; ++i) measures[i] = values[i].measure;
    const Measure measure = resultOf(o, measures, o.arity == 2 ? values[1].number : std::nullopt).value_or(kPlain);
    if (o.code == '~')
      return {"-" + within(values[0], Operation::kPower), Operation::kSign, measure,
              values[0].number ? std::optional(-*values[0].number) : std::nullopt};
    // This mirrors operand: the base must stand alone, as in (-2) ^ 2, while the exponent may be a
    // sign or another power without brackets.
    if (o.code == '^')
      return {within(values[0], Operation::kAlone) + " ^ " + within(values[1], Operation::kSign), o.rank, measure};
    if (o.rank)
      return {within(values[0], o.rank) + " " + o.name + " " + within(values[1], o.rank + 1), o.rank, measure};
    std::string text = std::string(o.name) + "(";
    for (int i = 0; i < o.arity; ++i) text += (i ? ", " : "") + values[i].text;
    return {text + ")", Operation::kAlone, measure};
  };
  return walkFormula<Part>(formula, leaf, combine).text;
}

}  // namespace Vantrel::Engine
