/*
 * Finds how a kind of value is shown and keeps these settings in one element of the document. What
 * was chosen for a kind comes first, then what is usual in the unit system.
 */
#include "engine/units/UnitsElem.h"
#include "engine/document/ADocument.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using namespace Tarsil::DB;

FormatOptions::FormatOptions(DisplayUnitType usual) : displayUnits(usual) {
  if (const DisplayUnitInfo* unit = infoOf(usual)) accuracy = unit->rounding;
  // Takes the first symbol of the unit; a unit without any keeps UST_NONE.
  if (const auto symbols = symbolsOf(usual); symbols.begin() != symbols.end()) symbol = symbols.begin()->id;
}

FormatOptions AUnits::getFormatOptions(UnitType type) const {
  if (const auto own = chosen.find(type); own != chosen.end()) return own->second;
  const UnitTypeInfo* info = infoOf(type);
  if (!info) return FormatOptions();
  return FormatOptions(system == DisplayUnit::METRIC ? info->metric : info->imperial);
}

bool AUnits::isLegalDigitGrouping(DecimalSymbolType decimal, DigitGroupingSymbolType grouping, DigitGroupingAmount) {
  // One sign for both would make "1.234" mean two things.
  return !(decimal == DST_DOT && grouping == DGST_DOT) && !(decimal == DST_COMMA && grouping == DGST_COMMA);
}

const AUnits& getAUnits(const ADocument& document) {
  const UnitsElem* e = document.only<UnitsElem>();
  // Shared by all documents that have no such element; reading does not add one.
  static const AUnits usual;
  return e ? *e->units : usual;
}

void setAUnits(ADocument& document, AUnits units) {
  const UnitsElem* e = document.only<UnitsElem>();
  (e ? document.edit(*e) : document.add<UnitsElem>())->units = std::move(units);
}

}  // namespace Vantrel::Engine
