#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {
class UnitsElem;
}
namespace Vantrel::Tarsil::DB {

class FormatOptions;

class ProjectUnit : public Element {  // how the document shows measured values
public:
  using Engine = Vantrel::Engine::UnitsElem;
  using Element::Element;
  void set_Name(const String& name) override;  // always refuses
  DB::DecimalSymbolType get_DecimalSymbolType() const;
  DB::DigitGroupingSymbolType get_DigitGroupingSymbolType() const;
  DB::DigitGroupingAmount get_DigitGroupingAmount() const;
  void setDigitGroupingType(DB::DecimalSymbolType dst, DB::DigitGroupingSymbolType dgst, DB::DigitGroupingAmount dga);
  Ref<DB::FormatOptions> get_FormatOptions(UnitType ut) const;
};

}  // namespace Vantrel::Tarsil::DB
