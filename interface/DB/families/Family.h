// Families of components, their types, and the instances that stand in the model.
#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class Family;
class FamilyInstance;
class FamilySymbol;
}
namespace Vantrel::Tarsil::DB::Architecture {
class Room;
}
namespace Vantrel::Tarsil::DB::Mechanical {
class Space;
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
  // In which room or space it stands, and between which rooms it leads: to the one that it faces. In a phase, or in the
  // last one. Null: there is none. See Architecture/Room.h
  Ref<Architecture::Room> get_Room() const;
  Ref<Architecture::Room> get_Room(const Ref<Phase>& phase) const;
  Ref<Mechanical::Space> get_Space() const;
  Ref<Mechanical::Space> get_Space(const Ref<Phase>& phase) const;
  Ref<Architecture::Room> get_FromRoom() const;
  Ref<Architecture::Room> get_FromRoom(const Ref<Phase>& phase) const;
  Ref<Architecture::Room> get_ToRoom() const;
  Ref<Architecture::Room> get_ToRoom(const Ref<Phase>& phase) const;
  void FlipFromToRoom();
};

}  // namespace Vantrel::Tarsil::DB
