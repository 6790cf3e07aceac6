// Trusses: beams where their family draws lines, over a line or an arc.
#pragma once
#include "interface/DB/families/Family.h"
#include "runtime/enumerations/Framing.h"
#include "runtime/Property.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class TrussElement;
}
namespace Vantrel::Tarsil::DB {
class CurveArray;
}
namespace Vantrel::Tarsil::DB::Structure {

class TrussType : public FamilySymbol {
public:
  using FamilySymbol::FamilySymbol;
};
class TrussTypeSet : public TypedSet<TrussTypeSet, TrussType, ById> {};
using TrussTypeSetIterator = TrussTypeSet::Iterator;

class TrussMemberInfo : public Object {
public:
  STORED(ElementId, hostTrussId, {});
  STORED(bool, lockedToTruss, false);  // its type is the one that the truss type says
  STORED(TrussMemberType, memberTypeKey, {});
};

class Truss : public Element {
public:
  using Engine = Vantrel::Engine::TrussElement;
  using Element::Element;
  std::vector<ElementId> get_Members() const;
  Ref<CurveArray> get_Curves() const;  // of its members
  Ref<Structure::TrussType> get_TrussType() const;
  void set_TrussType(const Ref<Structure::TrussType>& value);

  // Chords that follow a roof above the truss or a floor below it, or are drawn in its plane from end to end
  void AttachChord(const Ref<Element>& attachToElement, TrussChordLocation location, bool forceRemoveSketch);
  void DetachChord(TrussChordLocation location);
  void SetProfile(const Ref<CurveArray>& topChords, const Ref<CurveArray>& bottomChords);
  void RemoveProfile();

  Ref<TrussMemberInfo> GetTrussMemberInfo(ElementId elemId) const;  // null: it is no member
  void TogglePinMember(ElementId elemId);                           // a free one may have another type
  static void DropTruss(const Ref<Truss>& truss);                   // it goes, its members stay
};

}  // namespace Vantrel::Tarsil::DB::Structure
