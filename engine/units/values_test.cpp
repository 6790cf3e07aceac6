/*
 * Checks that parseValue and formatValue undo each other, against the internal measures: lengths
 * in feet, angles in radians, temperatures in kelvins, slopes as rise over run. The first two
 * tests go through tables of fixed texts and numbers, one for each direction. The others walk the
 * engine's own lists of kinds, units and symbols, so a unit added there is tested without a change
 * here. Two of them send numbers through text and back, with document settings made by with().
 */
#include "engine/units/values.h"
#include <gtest/gtest.h>
#include <random>

using namespace Vantrel;
using namespace Vantrel::Engine;
using namespace Vantrel::Tarsil::DB;

// A negative accuracy and UST_NONE keep what FormatOptions chose for the unit; an accuracy of 0 is
// stored.
static AUnits with(UnitType type, DisplayUnitType unit, double accuracy = -1, UnitSymbolType symbol = UST_NONE) {
  AUnits units;
  FormatOptions o(unit);
  if (accuracy >= 0) o.accuracy = accuracy;
  if (symbol != UST_NONE) o.symbol = symbol;
  units.chosen[type] = o;
  return units;
}

TEST(Values, AreReadAsPeopleTypeThem) {
  const AUnits feet, meters = with(UT_Length, DUT_METERS), inches = with(UT_Length, DUT_FRACTIONAL_INCHES);
  AUnits comma = with(UT_Length, DUT_MILLIMETERS);
  comma.decimalSymbol = DST_COMMA;
  comma.groupingSymbol = DGST_DOT;
  AUnits blank = with(UT_Length, DUT_MILLIMETERS);
  blank.groupingSymbol = DGST_SPACE;
  // Feet in a metre and radians in a degree: 1.25 m must be read as 1.25 / 0.3048, about 4.101
  // feet.
  constexpr double m = 1 / 0.3048, degree = M_PI / 180;
  struct Case {
    const AUnits& units;
    UnitType type;
    const char* text;
    double value;
  };
  // A number without a unit takes its meaning from what precedes it: "3'6" is 3 + 6 / 12 = 3.5
  // feet, "1m25" is 1.25 m. The separators count too: with dots for groups "1.250,5" is 1250.5 mm,
  // and with spaces for groups "1 250" is one number while "6 1/2" before an inch mark stays 6.5
  // inches.
  const Case cases[] = {
      {feet, UT_Length, "3' 6 1/2\"", 3 + 6.5 / 12},
      {feet, UT_Length, "  - 3'-6 1/2 \" ", -3 - 6.5 / 12},
      {feet, UT_Length, "3'6", 3.5},
      {feet, UT_Length, "3 6 1/2", 3 + 6.5 / 12},
      {feet, UT_Length, "10", 10},
      {feet, UT_Length, "6\"", 0.5},
      {feet, UT_Length, "1/2''", 0.5 / 12},
      {feet, UT_Length, "1.25 m", 1.25 * m},
      {feet, UT_Length, "+1m 25 cm", 1.25 * m},
      {feet, UT_Length, "1m25", 1.25 * m},
      {feet, UT_Length, "1,250mm", 1.25 * m},
      {feet, UT_Length, "12,345.5 ft", 12345.5},
      {feet, UT_Length, "1e-2", 0.01},
      {inches, UT_Length, "6-1/2", 6.5 / 12},
      {meters, UT_Length, ".5", 0.5 * m},
      {meters, UT_Length, "3'", 3},
      {comma, UT_Length, "1.250,5", 1.2505 * m},
      {blank, UT_Length, "1 250", 1.25 * m},
      {blank, UT_Length, "6 1/2\"", 6.5 / 12},
      {feet, UT_Area, "10 m²", 10 * m * m},
      {feet, UT_Area, "10 m^2", 10 * m * m},
      {feet, UT_Area, "100 m2", 100 * m * m},
      {feet, UT_Area, "100 sf", 100},
      {feet, UT_Area, "100 Square Feet", 100},
      {feet, UT_Volume, "2 m3", 2 * m * m * m},
      {feet, UT_Length, "1 MM", m / 1000},
      {feet, UT_Length, "3 feet 6 inches", 3.5},
      {feet, UT_Length, "3\u2032 6\u2033", 3.5},
      {feet, UT_Length, "\u22123\u2019 6 1/2\u201D", -3 - 6.5 / 12},
      {feet, UT_Length, "2 metres", 2 * m},
      {feet, UT_Angle, "45°", 45 * degree},
      {feet, UT_Angle, "12° 30' 36\"", 12.51 * degree},
      {feet, UT_HVAC_Temperature, "-40 °F", 233.15},
      {feet, UT_HVAC_Temperature, "-40 °C", 233.15},
      {feet, UT_Slope, "3:12", 0.25},
      {feet, UT_Slope, "1 : 4", 0.25},
      {feet, UT_Slope, "45°", 1},
      {feet, UT_Currency, "-$1,200.50", -1200.5},
      {feet, UT_Number, "50%", 0.5},
  };
  for (const Case& c : cases) {
    const auto value = parseValue(c.type, c.units, c.text);
    // Ends the test at the first text that is refused, as the next line needs a value.
    ASSERT_TRUE(value) << c.text;
    // The tolerance is absolute up to 1 and relative above: 1e-9 for 0.25, about 1.2e-5 for
    // 12345.5.
    EXPECT_NEAR(*value, c.value, 1e-9 * std::max(1.0, std::abs(c.value))) << c.text;
  }
  // Must be refused as a whole, not read in part: "1,25" has a group of two digits, "1e999"
  // exceeds a double, "3 m²" is an area, and "3' 6" 2" has a number left over after the inches.
  for (const char* text : {"", " ", "-", "abc", "3'x", "1,25", "1/0", "nan", "inf", "1e999", "3 m²", "--3", "3' 6\" 2",
                           "'", "1 2 3", "0x10", "3 /", "1.2.3", "$5"})
    EXPECT_FALSE(parseValue(UT_Length, feet, text)) << text;
}

TEST(Values, AreShownAsTheSettingsSay) {
  struct Case {
    AUnits units;
    UnitType type;
    double value;
    const char* text;
  };
  AUnits indian = with(UT_Length, DUT_DECIMAL_FEET, 1);
  indian.groupingAmount = DigitGroupingAmount::DGA_TWO;
  AUnits comma = with(UT_Length, DUT_METERS);
  comma.decimalSymbol = DST_COMMA;
  comma.groupingSymbol = DGST_DOT;
  AUnits metric;
  metric.system = DisplayUnit::METRIC;
  constexpr double m = 1 / 0.3048;
  // 3.9999999 feet must carry over to 4' 0", not stop at 3' 12", and -1e-9 must lose its sign
  // along with its digits. An accuracy of 6 counts in inches here: 3.3 feet are 39.6 inches,
  // nearest to 42, thus 3' 6". In the stress, kg/(m·s²) has a foot in place of the metre, hence
  // the factor 0.3048.
  const Case cases[] = {
      {{}, UT_Length, 3 + 6.5 / 12, "3' 6 1/2\""},
      {{}, UT_Length, -0.5, "-0' 6\""},
      {{}, UT_Length, 0, "0' 0\""},
      {{}, UT_Length, 3.9999999, "4' 0\""},
      {{}, UT_Length, -1e-9, "0' 0\""},
      {{}, UT_Length, 1.0 / 3, "0' 4\""},
      {with(UT_Length, DUT_FEET_FRACTIONAL_INCHES, 6), UT_Length, 3.3, "3' 6\""},
      {with(UT_Length, DUT_FRACTIONAL_INCHES), UT_Length, 0.25 / 12, "1/4\""},
      {with(UT_Length, DUT_METERS), UT_Length, 1.25 * m, "1.25 m"},
      {with(UT_Length, DUT_METERS_CENTIMETERS), UT_Length, 1.25 * m, "1m250"},
      {metric, UT_Length, 1234.4 * m / 1000, "1,234 mm"},
      {comma, UT_Length, 12345.678 * m, "12.345,68 m"},
      {indian, UT_Length, 1234567, "12,34,567 LF"},
      {with(UT_Length, DUT_DECIMAL_FEET, 0.25, UST_FOOT_SINGLE_QUOTE), UT_Length, 3.3, "3.25'"},
      {{}, UT_Area, 120.5, "120.50 SF"},
      {with(UT_Angle, DUT_DEGREES_AND_MINUTES, 1), UT_Angle, 12.5 * M_PI / 180, "12° 30'"},
      {with(UT_HVAC_Temperature, DUT_CELSIUS, 1), UT_HVAC_Temperature, 233.15, "-40 °C"},
      {with(UT_Slope, DUT_RATIO_12, 1), UT_Slope, 0.25, "3 : 12"},
      {{}, UT_Slope, 0.25, "3.00\" / 12\""},
      {{}, UT_Currency, -1200.5, "-$1,200.50"},
      {{}, UT_Number, 0.1 + 0.2, "0.3"},
      {{}, UT_Stress, 1e6 * 0.3048 * 6894.757293168361, "1,000.00 ksi"},
  };
  for (const Case& c : cases) EXPECT_EQ(formatValue(c.type, c.units, c.value), c.text);
}

// Whatever the kind of value and the unit: what is shown is read as the same value, and shown the same again.
TEST(Values, ComeBackAsTheyAreShown) {
  // The fixed seed gives the same numbers in each run, so a failure can be repeated.
  std::mt19937 random(7);
  for (const UnitTypeInfo& type : allUnitTypes())
    for (const DisplayUnitInfo& unit : allDisplayUnits())
      if (unit.quantity == type.quantity && type.quantity != Quantity::None)
        for (int i = 0; i < 20; ++i) {
          AUnits units = with(type.id, unit.id);
          units.groupingSymbol = i % 2 ? DGST_COMMA : DGST_SPACE;
          // A number from -1 to 1 times a power of ten, from 0.1 at i = 0 to 10,000 at i = 5.
          const double shown = (double(random()) / double(random.max()) * 2 - 1) * std::pow(10, i % 6 - 1);
          // A slope is kept as a tangent (45° is 1), which repeats every 180°. Dividing by 10,000
          // keeps the angles within 1° of zero, where each tangent has just one angle.
          const std::string text = formatValue(type.id, units,
                                               toInternal(unit.id, unit.id == DUT_SLOPE_DEGREES ? shown / 1e4 : shown));
          const auto back = parseValue(type.id, units, text);
          ASSERT_TRUE(back) << text << " " << nameOf(unit.id);
          // Compares texts, since digits lost in rounding cannot come back: 3.3 shown as 3.25' is
          // read as 3.25, which must then show as 3.25' again.
          EXPECT_EQ(formatValue(type.id, units, *back), text) << nameOf(unit.id);
        }
}

TEST(Values, EveryKindHasItsUsualUnits) {
  for (const UnitTypeInfo& type : allUnitTypes())
    if (type.quantity != Quantity::None) {
      for (const DisplayUnitType unit : {type.imperial, type.metric}) EXPECT_EQ(infoOf(unit)->quantity, type.quantity);
    }
  for (const UnitSymbolInfo& s : allUnitSymbols()) EXPECT_TRUE(s.id == UST_NONE || infoOf(s.unit())) << int(s.id);
}

// What people read, they can type: in every unit, also when it is little.
TEST(Values, ComeBack) {
  for (const UnitTypeInfo& type : allUnitTypes())
    for (const DisplayUnitInfo& unit : allDisplayUnits()) {
      if (unit.quantity != type.quantity || unit.quantity == Quantity::None) continue;
      const AUnits units = with(type.id, unit.id);
      for (const double shown : {1234567.0, 12.5, 1.0}) {
        const double value = toInternal(unit.id, shown);
        const std::string text = formatValue(type.id, units, value);
        const auto back = parseValue(type.id, units, text);
        ASSERT_TRUE(back) << text << " in " << unit.label;
        EXPECT_EQ(formatValue(type.id, units, *back), text) << unit.label;
      }
      // For slopes the number itself must survive. A text rounded to zero would pass the
      // comparison above, as zero shows as zero again, but here it is off by 0.0001 where 1e-9 is
      // allowed.
      if (unit.quantity != Quantity::Slope) continue;
      const std::string text = formatValue(type.id, units, 0.0001);
      const auto back = parseValue(type.id, units, text);
      ASSERT_TRUE(back) << text << " in " << unit.label;
      EXPECT_NEAR(*back, 0.0001, 1e-9) << text;
    }
}
