/*
 * Turns internal values into text and typed text back into internal values. Both ways use the same
 * sizes of units: toDisplay divides by sizeOf and toInternal multiplies by it. formatValue rounds
 * the magnitude, writes it and puts it into the shapes of unit and symbol. parseValue looks for
 * those same shapes and some further names, the longest first, and adds up the terms it reads with
 * Text, a cursor that moves over the input.
 */
#include "engine/units/values.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <set>
#include "engine/geometry/vec.h"
#include "foundation/digits.h"

namespace Vantrel::Engine {

using namespace Tarsil::DB;

// --- units

static int powerOfLength(Quantity q) {  // in what is measured: 2 for areas. Inside, a foot stands for the meter
  // The power follows from the SI definition: a newton is kg·m/s² and counts once, a joule is
  // kg·m²/s² and counts twice, a pascal is kg/(m·s²) and counts -1.
  switch (q) {
    case Quantity::Density:
      return -3;
    case Quantity::Friction:
    case Quantity::Illuminance:
    case Quantity::Luminance:
    case Quantity::Efficacy:
    case Quantity::ForcePerVolume:
      return -2;
    case Quantity::PowerPerVolume:
    case Quantity::Pressure:
    case Quantity::MomentScale:
    case Quantity::Viscosity:
      return -1;
    case Quantity::Length:
    case Quantity::Velocity:
    case Quantity::Force:
    case Quantity::LinearMoment:
    case Quantity::LinearForceScale:
    case Quantity::LinearAngularStiffness:
    case Quantity::FlowPerArea:
    case Quantity::FlowPerPower:
      return 1;
    case Quantity::Area:
    case Quantity::Energy:
    case Quantity::Power:
    case Quantity::Potential:
    case Quantity::Moment:
    case Quantity::AreaForceScale:
    case Quantity::AngularStiffness:
      return 2;
    case Quantity::Volume:
    case Quantity::Flow:
      return 3;
    default:
      return 0;
  }
}

static double sizeOf(const DisplayUnitInfo& unit) {  // in internal units
  double size = unit.size;
  // Steps towards zero from either side. One square meter, power 2, becomes 1 / 0.3048² or about
  // 10.764 square feet; a power below zero multiplies instead.
  for (int power = powerOfLength(unit.quantity); power != 0; power -= power > 0 ? 1 : -1)
    power > 0 ? size /= kFoot : size *= kFoot;
  return size;
}
static double zeroOf(DisplayUnitType unit) {  // what absolute zero is in this unit
  return unit == DUT_CELSIUS ? -273.15 : unit == DUT_FAHRENHEIT ? -459.67 : 0;
}

static constexpr double degree = M_PI / 180;

double toDisplay(DisplayUnitType unit, double internal) {
  // Inside, a slope is rise over run: 1 is shown as 45 degrees, and 0.25 as a ratio of 1 to 4.
  if (unit == DUT_SLOPE_DEGREES) return std::atan(internal) / degree;
  if (unit == DUT_1_RATIO) return 1 / internal;
  const DisplayUnitInfo* info = infoOf(unit);
  // The shift comes after the division, and toInternal undoes it before it multiplies: 293.15
  // kelvins are 20 °C, or 527.67 - 459.67 = 68 °F.
  return info ? internal / sizeOf(*info) + zeroOf(unit) : internal;
}
double toInternal(DisplayUnitType unit, double shown) {
  if (unit == DUT_SLOPE_DEGREES) return std::tan(shown * degree);
  if (unit == DUT_1_RATIO) return 1 / shown;
  const DisplayUnitInfo* info = infoOf(unit);
  return info ? (shown - zeroOf(unit)) * sizeOf(*info) : shown;
}

Rows<UnitSymbolInfo> symbolsOf(DisplayUnitType unit) {
  const auto all = allUnitSymbols();
  const auto before = [](const UnitSymbolInfo& s, int value) { return int(s.id) < value; };
  // Needs the table in ascending order of ids. Unit n owns the ids from 100n to 100n + 99, so unit
  // 2 has 200 to 299. The lower limit of 1 leaves out id 0 and gives a negative unit an empty
  // range.
  return {std::lower_bound(all.begin(), all.end(), std::max(1, int(unit) * 100), before),
          std::lower_bound(all.begin(), all.end(), std::max(1, int(unit) * 100 + 100), before)};
}
bool needsSymbol(DisplayUnitType unit) {  // 3 is a slope only as "3 : 12"
  const DisplayUnitInfo* info = infoOf(unit);
  return info && info->quantity == Quantity::Slope;
}

const Arr<double>& allowedRoundings(DisplayUnitType unit) {
  // The empty list is the answer for units that are not tied to a fixed set of roundings.
  static const Arr<double> any, inches{1.0 / 256, 1.0 / 128, 1.0 / 64, 1.0 / 32, 1.0 / 16, 0.125, 0.25, 0.5, 1, 6, 12},
      meters{0.001, 0.005, 0.01, 0.05, 0.1, 1}, minutes{0.01, 0.1, 1};
  switch (unit) {
    case DUT_FEET_FRACTIONAL_INCHES:
    case DUT_FRACTIONAL_INCHES:
      return inches;
    case DUT_METERS_CENTIMETERS:
      return meters;
    case DUT_DEGREES_AND_MINUTES:
      return minutes;
    default:
      return any;
  }
}

// --- writing

static char decimalOf(const AUnits& units) { return units.decimalSymbol == DST_COMMA ? ',' : '.'; }
// The mask keeps the index within the four signs.
static char groupingOf(const AUnits& units) { return "., '"[int(units.groupingSymbol) & 3]; }

static std::string digits(double value, int decimals) {
  // Room enough for the 309 digits before the point of the largest double, with its decimals.
  // to_chars takes no notice of the locale.
  char text[400];
  return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed, decimals).ptr};
}

static int decimalsOf(double accuracy) {
  int decimals = 0;
  // Counts how often ten has to be multiplied in until the number is whole: 0.25, 2.5, 25 gives 2.
  // It stops at 12.
  for (double a = accuracy; decimals < 12 && std::abs(a - std::round(a)) > 1e-9 * a; a *= 10) ++decimals;
  return decimals;
}

// "1234567.5" as "1,234,567.5".
static std::string grouped(std::string number, const AUnits& units) {
  const std::size_t point = std::min(number.find_first_of(".e"), number.size());
  if (point < number.size() && number[point] == '.') number[point] = decimalOf(units);
  const int later = units.groupingAmount == DigitGroupingAmount::DGA_TWO ? 2 : 3;
  // Goes from right to left, so that places still to come are not shifted. In groups of two only
  // the last has three digits: 12345678 gets its signs at 5, 3 and 1 and reads 1,23,45,678.
  for (int at = int(point) - 3; at > 0; at -= later) number.insert(std::size_t(at), 1, groupingOf(units));
  return number;
}

static std::string plain(double value, double accuracy, const AUnits& units) {  // value >= 0
  if (accuracy <= 0) return grouped(toDigits(value, 12), units);
  // Rounds to a multiple of the accuracy: 12.34 in steps of 0.25 is 49 steps, so 12.25.
  return grouped(digits(std::round(value / accuracy) * accuracy, decimalsOf(accuracy)), units);
}

static std::string fraction(double inches, double accuracy) {  // "6 1/2"; a fraction of 2, 4, 8 ... parts
  // The small addition keeps 5.9999999999 from becoming 5 and a full fraction.
  const double whole = std::floor(inches + 1e-9);
  int parts = 1, of = 1;
  // Finds the power of two that the accuracy divides into: 1/4 gives 4. Then 6.5 has 2 of 4 parts,
  // which the next loop shortens to 1/2.
  for (; of < 4096 && accuracy * of < 1 - 1e-9; of *= 2)
    ;
  parts = int(std::round((inches - whole) * of));
  // Zero is even as well, so without the test for parts > 0 this would not end.
  for (; parts > 0 && parts % 2 == 0; parts /= 2) of /= 2;
  if (parts == 0) return digits(whole, 0);
  return (whole > 0 ? digits(whole, 0) + " " : "") + std::to_string(parts) + "/" + std::to_string(of);
}

static std::string shaped(const char* shape, const std::string& number) {  // "# m" or "$#"
  std::string text = shape;
  // The shape has to contain a "#"; replace throws when find comes back with nothing.
  return text.replace(text.find('#'), 1, number);
}

static std::string unsignedText(const FormatOptions& o, const AUnits& units, double value) {
  const double small = o.displayUnits == DUT_FEET_FRACTIONAL_INCHES ? 12 : 60;  // inches in a foot, minutes in a degree
  const double steps = o.accuracy > 0 ? o.accuracy : 1.0 / 256;
  switch (o.displayUnits) {
    case DUT_FRACTIONAL_INCHES:
      return fraction(std::round(value / steps) * steps, steps) + "\"";
    case DUT_FEET_FRACTIONAL_INCHES: {
      // Rounds in inches before feet are split off: 5.999 feet in steps of 1/16 are 72 inches and
      // read 6' 0", not 5' 12". Degrees and minutes go the same way.
      const double inches = std::round(value * small / steps) * steps, feet = std::floor(inches / small + 1e-12);
      return grouped(digits(feet, 0), units) + "' " + fraction(inches - feet * small, steps) + "\"";
    }
    case DUT_DEGREES_AND_MINUTES: {
      const double minutes = std::round(value * small / steps) * steps, degrees = std::floor(minutes / small + 1e-12);
      return digits(degrees, 0) + "° " + plain(std::max(0.0, minutes - degrees * small), steps, units) + "'";
    }
    case DUT_METERS_CENTIMETERS: {  // 1m25
      // At least two decimals, so there is a point to split at and 1.5 becomes 1m50.
      const std::string all = digits(std::round(value / steps) * steps, std::max(2, decimalsOf(steps)));
      const std::size_t point = all.find('.');
      return grouped(all.substr(0, point), units) + "m" + all.substr(point + 1);
    }
    default:
      break;
  }
  const DisplayUnitInfo* unit = infoOf(o.displayUnits);
  const UnitSymbolInfo* symbol = infoOf(o.symbol);
  // A unit without a usual rounding shows its digits in full, whatever accuracy was chosen.
  const double accuracy = unit && unit->rounding > 0 ? o.accuracy : 0;
  // Pipes fall by so little that the usual rounding would leave nothing of it.
  const bool isSlight = unit && unit->quantity == Quantity::Slope && value < 5 * accuracy && value > 1e-9;
  const std::string figure = isSlight ? grouped(toDigits(value, 6), units) : plain(value, accuracy, units);
  const std::string number = shaped(unit ? unit->shape : "#", figure);
  return symbol ? shaped(symbol->shape, number) : number;
}

std::string formatValue(UnitType type, const AUnits& units, double internal) {
  const FormatOptions options = units.getFormatOptions(type);
  const double value = toDisplay(options.displayUnits, internal);
  const std::string text = unsignedText(options, units, std::abs(value));
  // Compares the finished texts, so the rounding decides: -0.001 with two decimals reads the same
  // as zero and loses its sign.
  const bool zero = text == unsignedText(options, units, 0);  // "-0" helps nobody
  return value < 0 && !zero ? "-" + text : text;
}

// --- reading

namespace {

struct Shape {  // of a number with its unit: "$#" has "$" before it
  // These are views, so what they point at has to outlive the shape: a table, a literal or the set
  // in withPlainPowers.
  std::string_view before, after;
  DisplayUnitType unit;
  double times = 1;
};

// Names that people use beside the symbols and labels.
const struct {
  // The quantity keeps equal signs apart: among angles a single quote is a minute, 1/60 degree,
  // and a double one a second, 1/3600.
  Quantity quantity;
  Shape shape;
} further[] = {
    {Quantity::Length, {"", "ft", DUT_DECIMAL_FEET}},
    {Quantity::Length, {"", "foot", DUT_DECIMAL_FEET}},
    {Quantity::Length, {"", "feet", DUT_DECIMAL_FEET}},
    {Quantity::Length, {"", "in", DUT_DECIMAL_INCHES}},
    {Quantity::Length, {"", "inch", DUT_DECIMAL_INCHES}},
    {Quantity::Length, {"", "inches", DUT_DECIMAL_INCHES}},
    {Quantity::Length, {"", "''", DUT_DECIMAL_INCHES}},
    {Quantity::Length, {"", "meter", DUT_METERS}},
    {Quantity::Length, {"", "metre", DUT_METERS}},
    {Quantity::Length, {"", "metres", DUT_METERS}},
    {Quantity::Area, {"", "sq ft", DUT_SQUARE_FEET}},
    {Quantity::Area, {"", "sq m", DUT_SQUARE_METERS}},
    {Quantity::Volume, {"", "cu ft", DUT_CUBIC_FEET}},
    {Quantity::Volume, {"", "cu m", DUT_CUBIC_METERS}},
    {Quantity::Angle, {"", "degree", DUT_DECIMAL_DEGREES}},
    {Quantity::Angle, {"", "degrees", DUT_DECIMAL_DEGREES}},
    {Quantity::Angle, {"", "deg", DUT_DECIMAL_DEGREES}},
    {Quantity::Angle, {"", "'", DUT_DECIMAL_DEGREES, 1.0 / 60}},
    {Quantity::Angle, {"", "\"", DUT_DECIMAL_DEGREES, 1.0 / 3600}},
};

// Only ASCII letters change; the bytes of other characters pass as they are.
char small(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; }

struct Text {
  // What has not been read yet. A copy of the whole struct serves to look ahead, and giving it up
  // costs nothing.
  std::string_view rest;
  const AUnits& units;

  bool take(std::string_view word) {  // in letters of any case, with any blanks inside: "3:12" is "3 : 12"
    std::size_t at = 0;
    for (const char c : word) {
      if (c == ' ') continue;
      while (at > 0 && at < rest.size() && rest[at] == ' ') ++at;
      // A mismatch leaves rest untouched. Blanks are skipped only after the first letter, so
      // callers remove leading ones. The end of a word is not checked: "m" would also match the
      // start of "mm".
      if (at == rest.size() || small(rest[at++]) != small(c)) return false;
    }
    rest.remove_prefix(at);
    // An empty word takes nothing and counts as not found, so shapes without a sign never match.
    return at > 0;
  }
  bool blanks() {  // whether there were any
    const std::size_t before = rest.size();
    for (;;)
      if (!rest.empty() && (rest[0] == ' ' || rest[0] == '\t')) rest.remove_prefix(1);
      else if (!take("\u00A0")) return rest.size() != before;
  }
  bool digit(std::size_t at = 0) const { return at < rest.size() && rest[at] >= '0' && rest[at] <= '9'; }
  std::size_t run(std::size_t at) const {
    std::size_t count = 0;
    while (digit(at + count)) ++count;
    return count;
  }

  // Digits in groups as the document writes them, or ungrouped. The last group has three, so "6 1/2" is none.
  std::string wholePart() {
    const std::size_t leading = run(0);
    std::size_t taken = leading, at = leading;
    // longer gathers groups on trial, and all takes them over only after a group of three. With
    // groups of two, "1,23,456" passes through 123 and ends as 123456.
    std::string all(rest.substr(0, leading)), longer = all;
    while (leading > 0 && leading <= 3 && at < rest.size() && rest[at] == groupingOf(units)) {
      const std::size_t group = run(at + 1);
      if (group != 3 && !(group == 2 && units.groupingAmount == DigitGroupingAmount::DGA_TWO)) break;
      longer += rest.substr(at + 1, group);
      at += 1 + group;
      if (group == 2) continue;
      // Where blanks separate groups, "6 125/1000" is 6 and a fraction, not 6125.
      if (at < rest.size() && rest[at] == '/') break;
      all = longer;
      taken = at;
    }
    rest.remove_prefix(taken);
    return all;
  }
  std::optional<double> decimal() {
    std::string number = wholePart();
    const bool whole = !number.empty();
    const char point = decimalOf(units);
    // A point is accepted beside the document's own sign unless it separates groups. It needs a
    // digit before or after it, so ".5" and "5." are numbers and "." is not.
    if (!rest.empty() && (rest[0] == point || (rest[0] == '.' && groupingOf(units) != '.')) && (whole || digit(1))) {
      const std::size_t length = run(1);
      number += "." + std::string(rest.substr(1, length));
      rest.remove_prefix(1 + length);
    }
    if (number.empty()) return {};
    if (!rest.empty() && (rest[0] == 'e' || rest[0] == 'E')) {
      const std::size_t sign = rest.size() > 1 && (rest[1] == '-' || rest[1] == '+');
      // Without digits behind it the "e" is left for the unit. "2e+3" becomes "2e3" and "2e-3"
      // stays as it is.
      if (const std::size_t length = run(1 + sign)) {
        number += "e" + std::string(rest.substr(1 + (sign && rest[1] == '+'), length + (sign && rest[1] == '-')));
        rest.remove_prefix(1 + sign + length);
      }
    }
    double value = 0;
    const auto end = std::from_chars(number.data(), number.data() + number.size(), value);
    // A number beyond the range of double, such as 1e999, is refused.
    if (end.ec != std::errc() || !std::isfinite(value)) return {};
    return value;
  }
  std::optional<double> number() {  // "6", "6.5", "1/2", "6 1/2", "6-1/2"
    const auto whole = decimal();
    if (!whole) return {};
    // The fraction is tried on a copy, and rest moves on only when it is complete. "6 1/2" reads
    // 6, then 1 and 2, and gives 6.5; a zero below the line is refused.
    Text after = *this;
    if (after.take("/")) {
      const auto under = after.decimal();
      if (!under || *under == 0) return {};
      rest = after.rest;
      return *whole / *under;
    }
    after.blanks();
    after.take("-");
    const std::size_t over = after.run(0);
    // Digits count as the top of a fraction only with a slash right behind them and something
    // after it; else they are left for the next term.
    if (over == 0 || over + 1 >= after.rest.size() || after.rest[over] != '/') return whole;
    const auto part = after.decimal();
    after.take("/");
    const auto under = after.decimal();
    if (!part || !under) return whole;  // "5 1/kN"
    if (*under == 0) return {};
    rest = after.rest;
    return *whole + *part / *under;
  }
};

std::string_view withoutBlanks(std::string_view s) {
  while (!s.empty() && s.front() == ' ') s.remove_prefix(1);
  while (!s.empty() && s.back() == ' ') s.remove_suffix(1);
  return s;
}

std::string replaced(std::string text, std::initializer_list<std::pair<std::string_view, std::string_view>> pairs) {
  // The search goes on behind what was put in, so a replacement is not replaced again by the same
  // pair.
  for (const auto& [from, to] : pairs)
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
      text.replace(at, from.size(), to);
  return text;
}

// As keyboards have it: primes, quotes and signs of other alphabets become their plain twins.
std::string plainTyped(std::string_view text) {
  return replaced(std::string(text), {{"\u2032", "'"},
                                      {"\u2019", "'"},
                                      {"\u2033", "\""},
                                      {"\u201D", "\""},
                                      {"\u2212", "-"},
                                      {"\u202F", " "},
                                      {"\u2009", " "}});
}

// The powers in a unit as people type them: "m2" for "m²". Kept, as shapes are views.
std::string_view withPlainPowers(std::string_view symbol) {
  static std::set<std::string> known;
  // A set does not move its strings when it grows, so views of them stay valid; a symbol met
  // before gives the same string again.
  return *known.insert(replaced(std::string(symbol), {{"²", "2"}, {"³", "3"}})).first;
}

std::vector<Shape> shapesOf(Quantity quantity) {  // the longest first
  std::vector<Shape> shapes;
  const auto add = [&](std::string_view shape, DisplayUnitType unit) {
    const std::size_t at = shape.find('#');
    // A bare "#" has no sign to recognise and is left out.
    if (shape.size() > 1)
      shapes.push_back({withoutBlanks(shape.substr(0, at)), withoutBlanks(shape.substr(at + 1)), unit});
  };
  for (const DisplayUnitInfo& unit : allDisplayUnits())
    if (unit.quantity == quantity) {
      add(unit.shape, unit.id);
      if (!needsSymbol(unit.id)) shapes.push_back({"", unit.label, unit.id});  // "3 square meters"
      for (const UnitSymbolInfo& s : symbolsOf(unit.id)) {
        add(s.shape, unit.id);
        if (const std::string_view typed = withPlainPowers(s.shape); typed != s.shape) add(typed, unit.id);
      }
    }
  for (const auto& [of, shape] : further)
    if (of == quantity) shapes.push_back(shape);
  const auto length = [](const Shape& s) { return s.before.size() + s.after.size(); };
  // take accepts a mere beginning, so "mm" has to be tried before "m", or 5 mm would be read as 5
  // m. Among equal lengths the order above stays, with the further names last.
  std::stable_sort(shapes.begin(), shapes.end(), [&](auto& a, auto& b) { return length(a) > length(b); });
  return shapes;
}

}  // namespace

std::optional<double> parseValue(UnitType type, const AUnits& units, std::string_view typed) {
  const UnitTypeInfo* info = infoOf(type);
  if (!info || info->quantity == Quantity::None) return {};
  const DisplayUnitType usual = units.getFormatOptions(type).displayUnits;
  const std::vector<Shape> shapes = shapesOf(info->quantity);
  const bool inTerms = info->quantity == Quantity::Length || info->quantity == Quantity::Angle;
  const std::string input = plainTyped(typed);
  Text text{withoutBlanks(input), units};
  // The sign holds for all terms: -3' 6" is -3.5 feet, not -2.5.
  const int sign = text.take("-") ? -1 : 1;
  if (sign > 0) text.take("+");
  text.blanks();

  const Shape* lead = nullptr;
  // A sign before the number, such as "$", settles the unit; the shapes after the number are then
  // not searched.
  for (const Shape& s : shapes)
    if (!lead && text.take(s.before)) lead = &s;
  text.blanks();
  double sum = 0;
  DisplayUnitType next = usual;  // of a number without a unit
  // The first round runs even on empty input, so that number refuses it. Later rounds are for
  // lengths and angles only.
  for (int term = 0; term == 0 || !text.rest.empty(); ++term) {
    if (term > 0 && !inTerms) return {};
    if (term > 0 && text.take("-")) text.blanks();  // 3'-6"
    const auto number = text.number();
    if (!number) return {};
    const bool apart = text.blanks();
    const Shape* shape = lead;
    for (const Shape& s : shapes)
      if (!shape && s.before.empty() && text.take(s.after)) shape = &s;
    const DisplayUnitType unit = shape ? shape->unit : next;
    if (next == DUT_UNDEFINED && !shape) return {};
    // Each term is converted before it is added, so units may be mixed: 3' 6" is 3 + 0.5 feet.
    sum += toInternal(unit, sign * *number * (shape ? shape->times : 1));
    // blanks stands first because it also removes what comes before the next term, which number
    // would stumble over.
    if (!text.blanks() && !apart && !shape && !text.rest.empty()) return {};  // 1.2.3
    if (unit == DUT_METERS && text.digit()) {                                 // 1m25
      const std::size_t length = text.run(0);
      // Digits up to the end are decimals of the meter: 1m25 adds 25/10² and 1m5 adds 5/10. In
      // 1m25cm more follows, so 25 becomes a term with its own unit.
      if (length == text.rest.size()) {
        sum += toInternal(unit, sign * text.decimal().value_or(0) / std::pow(10, double(length)));
        text.rest = {};
      }
    }
    // After feet a bare number means inches, so 3' 6 is 3.5 feet. After other units it has no
    // meaning and is refused in the next round.
    next = unit == DUT_DECIMAL_FEET || unit == DUT_FEET_FRACTIONAL_INCHES ? DUT_DECIMAL_INCHES : DUT_UNDEFINED;
  }
  // A ratio of 1 to 0 arrives here as infinity and is refused.
  if (!std::isfinite(sum)) return {};
  return sum;
}

}  // namespace Vantrel::Engine
