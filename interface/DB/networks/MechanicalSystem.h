// Systems of air, and their types.
#pragma once
#include "interface/DB/networks/MEPSystem.h"
#include "interface/DB/networks/MEPSystemType.h"

namespace Vantrel::Engine {
class QynHvacSystem;
class QynHvacSystemType;
}
namespace Vantrel::Tarsil::DB::Mechanical {

class MechanicalSystemType : public MEPSystemType {
public:
  using Engine = Vantrel::Engine::QynHvacSystemType;
  using MEPSystemType::MEPSystemType;
  PROPERTY(RiseDropSymbol, RiseDropSettings);
  bool ValidateRiseDropSymbolType(RiseDropSymbol risedropType) const;  // whether such systems can have it
  static Ref<MechanicalSystemType> Create(const Ref<Document>& ADoc, MEPSystemClassification systemClassification,
                                          const String& name);
};

// Flows are cubic feet per second. Pressures are in the units of the model, in which a pascal is 0.3048.
class MechanicalSystem : public MEPSystem {
public:
  using Engine = Vantrel::Engine::QynHvacSystem;
  using MEPSystem::MEPSystem;
  DuctSystemType get_SystemType() const;
  using MEPSystem::get_BaseEquipmentConnector;
  void set_BaseEquipmentConnector(const Ref<Connector>& baseConnector);  // null: nothing feeds it any more
  Ref<ElementSet> get_DuctNetwork() const;  // the ducts and fittings between its members and what feeds it. Read-only
  double get_StaticPressure() const;        // lost on the worst way
  double get_Flow() const;                  // of all its members
  bool get_IsWellConnected() const;         // joints lead from what feeds it to each member
  static Ref<MechanicalSystem> Create(const Ref<Document>& ADocument, ElementId typeId, const String& name);
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
