// Measured values as people write them: "3' 6 1/2\"", "1.25 m", "12.5 ft²". Neither direction knows of a locale: only
// the settings of the document count.
#pragma once
#include <optional>
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

using Tarsil::DB::Quantity;

double toDisplay(DisplayUnitType unit, double internal);
double toInternal(DisplayUnitType unit, double shown);

Tarsil::DB::Rows<Tarsil::DB::UnitSymbolInfo> symbolsOf(DisplayUnitType unit);
bool needsSymbol(DisplayUnitType unit);
// The roundings to choose from, the finest first; empty: any.
const Arr<double>& allowedRoundings(DisplayUnitType unit);

std::string formatValue(UnitType type, const AUnits& units, double internal);
// A number without a unit counts in the document's. None: the text is no such value.
std::optional<double> parseValue(UnitType type, const AUnits& units, std::string_view text);

}  // namespace Vantrel::Engine
