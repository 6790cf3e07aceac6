/*
 * Reads and changes the units settings of a document. A FormatOptions keeps no settings, only a
 * weak pointer to the document and a unit type: its getters work on a fresh copy from current(),
 * and its setters alter such a copy and store it with replace(), so two objects for one unit type
 * agree at once. ProjectUnit reads and edits the digit grouping on the units element itself and
 * hands out the FormatOptions.
 */
#include "interface/DB/units/ProjectUnit.h"
#include <algorithm>
#include "engine/parameters/parameters.h"
#include "engine/units/UnitsElem.h"
#include "engine/units/values.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::ArgumentOutOfRangeException, Exceptions::InvalidOperationException;

// The unit type must be one that infoOf knows, as ProjectUnit::get_FormatOptions checks
// beforehand: set_Units, get_Group and get_Name follow infoOf(m_eUt) without a null test.
FormatOptions::FormatOptions(eng::ADocument& document, UnitType unitType) : m_wpDocument(&document), m_eUt(unitType) {}

eng::FormatOptions FormatOptions::current() const {
  return getAUnits(m_wpDocument.getValidPtr()).getFormatOptions(m_eUt);
}
// Stores the whole set of units again with one entry exchanged, so the other unit types keep their
// options.
void FormatOptions::replace(const eng::FormatOptions& options) {
  eng::AUnits units = getAUnits(m_wpDocument.getValidPtr());
  units.chosen[m_eUt] = options;
  setAUnits(m_wpDocument.getValidPtr(), std::move(units));
}

static bool hasRounding(DisplayUnitType unit) {
  const DisplayUnitInfo* info = infoOf(unit);
  return info && info->rounding > 0;
}
static void requireRounding(DisplayUnitType unit) {
  if (!hasRounding(unit)) throw InvalidOperationException("");
}
// Gives allowed.end(), not null, when nothing matches. The comparison is approximate, so 0.1 +
// 1e-12 finds the entry 0.1.
static const double* findAllowed(const Arr<double>& allowed, double value) {
  return std::find_if(allowed.begin(), allowed.end(), [&](double a) { return eng::almostEqual(a, value); });
}
static bool hasSymbols(DisplayUnitType unit) {
  const auto symbols = eng::symbolsOf(unit);
  return symbols.begin() != symbols.end();
}
// UST_NONE fits units that can do without a symbol; another symbol fits only the units it names as
// its own. An unknown symbol has no info and fits nothing.
static bool belongsTo(UnitSymbolType symbol, DisplayUnitType unit) {
  const UnitSymbolInfo* info = infoOf(symbol);
  return info && (symbol == UST_NONE ? !eng::needsSymbol(unit) : info->unit() == unit);
}

DisplayUnitType FormatOptions::get_Units() const {
  return call([&] { return current().displayUnits; });
}
void FormatOptions::set_Units(DisplayUnitType units) {
  call([&] {
    const DisplayUnitInfo* unit = infoOf(units);
    if (!unit || unit->quantity == Quantity::None || unit->quantity != infoOf(m_eUt)->quantity)
      throw ArgumentOutOfRangeException("", "");
    const eng::FormatOptions before = current();
    // Without this return, setting the same units again would reset the rounding and symbol to the
    // defaults.
    if (before.displayUnits == units) return;
    eng::FormatOptions options(units);  // rounded as is usual: what was fine for millimetres is no use for metres
    // UST_NONE counts as a choice only if the old units had symbols to choose from. From
    // millimetres shown without one, none carries over to metres; from fractional inches, which
    // have none, the new units keep their default symbol.
    const bool chosen = before.symbol == UST_NONE && hasSymbols(before.displayUnits);  // to show none
    if (chosen && !eng::needsSymbol(units)) options.symbol = UST_NONE;
    replace(options);
  });
}

double FormatOptions::get_Rounding() const {
  return call([&] {
    const eng::FormatOptions options = current();
    requireRounding(options.displayUnits);
    const Arr<double>& allowed = eng::allowedRoundings(options.displayUnits);
    if (allowed.empty()) return options.accuracy;
    // A stored accuracy that is not in the list is shown as the first allowed one; the document
    // itself is left as it is.
    const double* own = findAllowed(allowed, options.accuracy);
    return own == allowed.end() ? allowed[0] : *own;
  });
}
void FormatOptions::set_Rounding(double rounding) {
  call([&] {
    eng::FormatOptions options = current();
    requireRounding(options.displayUnits);
    const Arr<double>& allowed = eng::allowedRoundings(options.displayUnits);
    const double* own = findAllowed(allowed, rounding);
    // The difference is 0 for finite numbers but NaN for NaN and the infinities, and NaN != 0
    // holds, so those are refused even where no list limits the choice.
    if (rounding - rounding != 0 || (!allowed.empty() && own == allowed.end())) throw InvalidOperationException("");
    // Takes the list's own value rather than the nearly equal argument. Without a list a negative
    // step becomes 1, so -3 is stored as 1.
    options.accuracy = !allowed.empty() ? *own : rounding < 0 ? 1 : rounding;
    replace(options);
  });
}

UnitSymbolType FormatOptions::get_Unitsymbol() const {
  return call([&] {
    const eng::FormatOptions options = current();
    // Units without symbols make the question itself invalid, whereas a stored symbol that does
    // not fit the units is reported as out of range.
    if (!hasSymbols(options.displayUnits)) throw InvalidOperationException("");
    if (!belongsTo(options.symbol, options.displayUnits)) throw ArgumentOutOfRangeException("", "");
    return options.symbol;
  });
}
void FormatOptions::set_Unitsymbol(UnitSymbolType symbol) {
  call([&] {
    eng::FormatOptions options = current();
    if (!belongsTo(symbol, options.displayUnits)) throw ArgumentOutOfRangeException("", "");
    options.symbol = symbol;
    replace(options);
  });
}

UnitGroup FormatOptions::get_Group() const { return infoOf(m_eUt)->group; }
String FormatOptions::get_Name() const { return infoOf(m_eUt)->label; }

// --- ProjectUnit

void ProjectUnit::set_Name(const String&) {
  throw Exceptions::InvalidOperationException("Name could not be set because it must be unique!");
}
DecimalSymbolType ProjectUnit::get_DecimalSymbolType() const {
  return call([&] { return engine(this).units->decimalSymbol; });
}
DigitGroupingSymbolType ProjectUnit::get_DigitGroupingSymbolType() const {
  return call([&] { return engine(this).units->groupingSymbol; });
}
DigitGroupingAmount ProjectUnit::get_DigitGroupingAmount() const {
  return call([&] { return engine(this).units->groupingAmount; });
}
void ProjectUnit::setDigitGroupingType(DB::DecimalSymbolType dst, DB::DigitGroupingSymbolType dgst,
                                       DB::DigitGroupingAmount dga) {
  call([&] {
    // Each value is checked to be a member before the combination is judged, and all of it before
    // edit(), so a refused call changes nothing. A dot for both decimals and groups is one such
    // refusal.
    if (!isMember(dst) || !isMember(dgst) || !isMember(dga) || !eng::AUnits::isLegalDigitGrouping(dst, dgst, dga))
      throw ArgumentOutOfRangeException("", "");
    edit(this)->units.change([&](eng::AUnits& units) {
      units.decimalSymbol = dst;
      units.groupingSymbol = dgst;
      units.groupingAmount = dga;
    });
  });
}
Ref<FormatOptions> ProjectUnit::get_FormatOptions(UnitType ut) const {
  return call([&] {
    const UnitTypeInfo* info = infoOf(ut);
    if (!info) throw ArgumentOutOfRangeException("", "");
    // A known unit type that measures nothing, such as UT_Custom, gets a message; an unknown
    // number was refused above with an empty one.
    if (info->quantity == Quantity::None)
      throw ArgumentOutOfRangeException("", "The Application does not support this parameter!");
    return New<DB::FormatOptions>(documentOf(this), ut);
  });
}

Ref<DB::ProjectUnit> Document::get_ProjectUnit() const {
  return call([&] { return wrap<DB::ProjectUnit>(engine(this).only<eng::UnitsElem>()); });
}
DisplayUnit Document::get_DisplayUnitSystem() const {
  return call([&] { return getAUnits(engine(this)).system; });
}

}  // namespace Vantrel::Tarsil::DB
