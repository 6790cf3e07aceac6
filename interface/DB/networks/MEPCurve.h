// What networks consist of between their fittings: ducts, pipes, trays, conduits, and what lies around them.
#pragma once
#include "interface/DB/hosts/HostObject.h"
#include "runtime/enumerations/Networks.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class AbsCurveType;
class QynCurve;
}
namespace Vantrel::Tarsil::DB {

class ConnectorManager;
class FamilySymbol;
class MEPSystem;

class MEPCurve : public HostObject {
public:
  using Engine = Vantrel::Engine::QynCurve;
  using HostObject::HostObject;
  Ref<DB::ConnectorManager> get_ConnectorManager() const;
  Ref<DB::MEPSystem> get_MEPSystem() const;  // to which its joints lead; null: to none
  double get_Width() const;                  // of what is not round, as is the next
  double get_Height() const;
  double get_Diameter() const;  // of what is round
  // Of its start, above the level. Flexible ones have none; insulation has that of what it lies on, and goes with it.
  double get_LevelOffset() const;
  void set_LevelOffset(double offset);
  Ref<DB::Level> get_ReferenceLevel() const;             // from which its offset counts
  void set_ReferenceLevel(const Ref<DB::Level>& level);  // it stays where it is
};

class MEPCurveType : public ElementType {
public:
  using Engine = Vantrel::Engine::AbsCurveType;
  using ElementType::ElementType;
  double get_Roughness() const;  // feet
  virtual void set_Roughness(double roughness);
  JunctionType get_PreferredJunctionType() const;
  void set_PreferredJunctionType(JunctionType junctionType);
  // The fittings that are placed where such runs are joined. Null: there is none
  PROPERTY(Ref<FamilySymbol>, Elbow);
  PROPERTY(Ref<FamilySymbol>, Tee);
  PROPERTY(Ref<FamilySymbol>, Tap);
  PROPERTY(Ref<FamilySymbol>, Transition);
  PROPERTY(Ref<FamilySymbol>, Union);
  PROPERTY(Ref<FamilySymbol>, Cross);
  PROPERTY(Ref<FamilySymbol>, MultiShapeTransition);  // from one shape to another, as from round to rectangular
};

}  // namespace Vantrel::Tarsil::DB
