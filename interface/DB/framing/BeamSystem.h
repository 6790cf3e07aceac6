// Outlines that a rule fills with parallel beams.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class JoistSystem;
class JoistSystemAttr;
}
namespace Vantrel::Tarsil::DB {

class CurveArray;
class ElementSet;
class FamilyInstance;
class FamilySymbol;
class LayoutRule;
class Level;

class BeamSystemType : public ElementType {
public:
  using Engine = Vantrel::Engine::JoistSystemAttr;
  using ElementType::ElementType;
};
class BeamSystemTypeSet : public TypedSet<BeamSystemTypeSet, BeamSystemType, ById> {};
using BeamSystemTypeSetIterator = BeamSystemTypeSet::Iterator;

class BeamSystem : public Element {
public:
  using Engine = Vantrel::Engine::JoistSystem;
  using Element::Element;
  Ref<ElementSet> GetAllBeams() const;
  static Ref<BeamSystem> BeamBelongsTo(const Ref<FamilyInstance>& beam);  // null: to none
  static void DropBeamSystem(const Ref<BeamSystem>& beamSystem);          // it goes, its beams stay

  // Where it lies. The beams stay where they are when it gets another level.
  Ref<DB::Level> get_Level() const;
  void set_Level(const Ref<DB::Level>& level);
  double get_Elevation() const;  // above the level
  void set_Elevation(double elevation);
  Ref<CurveArray> get_Profile() const;
  void set_Profile(const Ref<CurveArray>& profile);  // one closed loop; the beams keep their direction if a line has it
  XYZ get_Direction() const;                         // of the beams

  Ref<FamilySymbol> get_BeamType() const;  // of all beams that nobody has given another
  void set_BeamType(const Ref<FamilySymbol>& pBeamType);
  Ref<DB::BeamSystemType> get_BeamSystemType() const;
  void set_BeamSystemType(const Ref<DB::BeamSystemType>& value);
  Ref<DB::LayoutRule> get_LayoutRule() const;  // a copy
  void set_LayoutRule(const Ref<DB::LayoutRule>& layoutRule);
};

}  // namespace Vantrel::Tarsil::DB
