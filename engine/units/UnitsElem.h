// How a document shows measured values: an element, so that undo and files have it.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

using Tarsil::DB::DecimalSymbolType, Tarsil::DB::DigitGroupingAmount, Tarsil::DB::DigitGroupingSymbolType,
    Tarsil::DB::DisplayUnitType, Tarsil::DB::UnitSymbolType, Tarsil::DB::UnitType;

struct FormatOptions {  // of one kind of values
  DisplayUnitType displayUnits = DisplayUnitType::DUT_UNDEFINED;
  UnitSymbolType symbol = UnitSymbolType::UST_NONE;
  double accuracy = 0;  // in the display unit; 0: all digits that matter
  explicit FormatOptions(DisplayUnitType usual = DisplayUnitType::DUT_UNDEFINED);  // with its usual rounding and symbol
  static constexpr auto members() {
    return std::tuple(&FormatOptions::displayUnits, &FormatOptions::symbol, &FormatOptions::accuracy);
  }
};

struct AUnits {
  Tarsil::DB::DisplayUnit system = Tarsil::DB::DisplayUnit::IMPERIAL;
  kvx::map<UnitType, FormatOptions> chosen;  // all others are shown as is usual in the system
  DecimalSymbolType decimalSymbol = DecimalSymbolType::DST_DOT;
  DigitGroupingSymbolType groupingSymbol = DigitGroupingSymbolType::DGST_COMMA;
  DigitGroupingAmount groupingAmount = DigitGroupingAmount::DGA_THREE;
  static constexpr auto members() {
    return std::tuple(&AUnits::system, &AUnits::chosen, &AUnits::decimalSymbol, &AUnits::groupingSymbol,
                      &AUnits::groupingAmount);
  }
  FormatOptions getFormatOptions(UnitType type) const;
  static bool isLegalDigitGrouping(DecimalSymbolType, DigitGroupingSymbolType, DigitGroupingAmount);
};

class UnitsElem : public ElementClass<UnitsElem, Element> {
public:
  FIELD(Shared<AUnits>, units);
  Needed getNeeded() const override { return Needed::Always; }
};
const AUnits& getAUnits(const ADocument& document);
void setAUnits(ADocument& document, AUnits units);

}  // namespace Vantrel::Engine
