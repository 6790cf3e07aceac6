#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class Family;
class FamilySymbol;
}
namespace Vantrel::Tarsil::DB {

class FamilySymbolSet;

class Family : public Element {
public:
  using Engine = Vantrel::Engine::Family;
  using Element::Element;
  Ref<FamilySymbolSet> get_Symbols() const;
  void ExtractPartAtom(const String& xmlFilePath) const;  // writes what a catalogue says of it
};

class FamilySymbol : public InsertableObject {
public:
  using Engine = Vantrel::Engine::FamilySymbol;
  using InsertableObject::InsertableObject;
  Ref<DB::Family> get_Family() const;
};

}  // namespace Vantrel::Tarsil::DB
