// How a document shows one kind of measured values. Each member reads and writes the document's settings as they are
// now.
#pragma once
#include "interface/core/Held.h"
#include "runtime/String.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {
struct FormatOptions;
}
namespace Vantrel::Tarsil::DB {

class FormatOptions : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  UnitType m_eUt;
  Vantrel::Engine::FormatOptions current() const;
  void replace(const Vantrel::Engine::FormatOptions& options);
public:
  FormatOptions(Vantrel::Engine::ADocument& document, UnitType unitType);
  DisplayUnitType get_Units() const;
  void set_Units(DisplayUnitType units);  // of the same quantity
  double get_Rounding() const;
  void set_Rounding(double rounding);
  UnitSymbolType get_Unitsymbol() const;
  void set_Unitsymbol(UnitSymbolType symbol);
  UnitGroup get_Group() const;
  String get_Name() const;
};

}  // namespace Vantrel::Tarsil::DB
