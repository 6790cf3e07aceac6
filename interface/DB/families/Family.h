// Families of components, their types, and the instances that stand in the model.
#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class Family;
class FamilyInstance;
class FamilySymbol;
}
namespace Vantrel::Tarsil::DB {

class Category;
class FamilySymbolSet;

class Family : public Element {
public:
  using Engine = Vantrel::Engine::Family;
  using Element::Element;
  Ref<FamilySymbolSet> get_Symbols() const;
  Ref<DB::Category> get_FamilyCategory() const;           // of its instances; null: it has none
  bool get_IsEditable() const;                            // it was loaded: see Document::EditFamily
  bool get_IsInPlace() const;                             // it is drawn where it stands
  void ExtractPartAtom(const String& xmlFilePath) const;  // writes what a catalogue says of it
};

class FamilySymbol : public InsertableObject {
public:
  using Engine = Vantrel::Engine::FamilySymbol;
  using InsertableObject::InsertableObject;
  Ref<DB::Family> get_Family() const;
};

class FamilyInstance : public Instance {
public:
  using Engine = Vantrel::Engine::FamilyInstance;
  using Instance::Instance;
  Ref<FamilySymbol> get_Symbol() const;
  void set_Symbol(const Ref<FamilySymbol>& symbol);
  Ref<Element> get_Host() const;
  XYZ get_HandOrientation() const;
  XYZ get_FacingOrientation() const;
  bool get_Mirrored() const;
  bool flipHand();
  bool flipFacing();
  Ref<DB::Location> get_Location() const override;
};

}  // namespace Vantrel::Tarsil::DB
