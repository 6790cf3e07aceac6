#include "interface/DB/units/ProjectUnit.h"
#include "engine/units/UnitsElem.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/units/FormatOptions.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::ArgumentOutOfRangeException;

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
    if (info->quantity == Quantity::None)
      throw ArgumentOutOfRangeException("", "The Application does not support this parameter!");
    return New<DB::FormatOptions>(documentOf(this), ut);
  });
}

DisplayUnit Document::get_DisplayUnitSystem() const {
  return call([&] { return getAUnits(engine(this)).system; });
}

}  // namespace Vantrel::Tarsil::DB
