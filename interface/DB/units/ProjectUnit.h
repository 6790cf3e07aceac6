// The units in which a project shows its values, and how it writes them.
#pragma once
#include "interface/core/Held.h"
#include "interface/DB/elements/Element.h"
#include "runtime/String.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {
class UnitsElem;
struct FormatOptions;
}
namespace Vantrel::Tarsil::DB {

// How a document shows one kind of measured values. Each member reads and writes the document's settings as they are
// now.
class FormatOptions : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  UnitType m_eUt;
  Vantrel::Engine::FormatOptions current() const;
  void replace(const Vantrel::Engine::FormatOptions& options);
public:
  FormatOptions(Vantrel::Engine::ADocument& document, UnitType unitType);
  DisplayUnitType get_Units() const;
  void set_Units(DisplayUnitType units);  // of the same quantity
  double get_Rounding() const;            // the step between values, in these units
  void set_Rounding(double rounding);
  UnitSymbolType get_Unitsymbol() const;
  void set_Unitsymbol(UnitSymbolType symbol);
  UnitGroup get_Group() const;
  String get_Name() const;
};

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
