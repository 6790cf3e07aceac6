// Circuits. Loads, voltages and currents are in the units of the model, in which a volt and a volt-ampere are 10.7639.
#pragma once
#include "interface/DB/networks/MEPSystem.h"
#include "runtime/enumerations/Circuits.h"
#include "runtime/enumerations/Connectors.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class QynElectricalSystem;
}
namespace Vantrel::Tarsil::DB {
class View;
}
namespace Vantrel::Tarsil::DB::Electrical {

class WireSet;
class WireType;

class ElectricalSystem : public MEPSystem {  // its base equipment is its panel
public:
  using Engine = Vantrel::Engine::QynElectricalSystem;
  using MEPSystem::MEPSystem;
  String get_Name() const override;  // its number, until somebody gives it a name
  String get_CircuitNumber() const;  // its slots: "3,5,7"
  Electrical::CircuitType get_CircuitType() const;
  String get_LoadName() const;  // at first that of its first thing's family
  void set_LoadName(const String& loadName);
  String get_PanelName() const;  // empty: none feeds it
  ElectricalSystemType get_SystemType() const;
  String get_LoadClassifications() const;
  Ref<Electrical::WireType> get_WireType() const;
  void set_WireType(const Ref<Electrical::WireType>& wireType);
  double get_Length() const;  // along the axes, from the panel to all its things

  // False: one of them does not fit, or is on a circuit already. Then none is added.
  bool AddToCircuit(const Ref<ElementSet>& components);
  void RemoveFromCircuit(const Ref<ElementSet>& components);
  void SelectPanel(const Ref<FamilyInstance>& panel);  // which has a free place for it
  void DisconnectPanel();
  // From thing to thing, and towards the panel.
  Ref<WireSet> NewWires(const Ref<View>& view, WiringType wiringType);

  // Of power circuits alone
  int get_PolesNumber() const;
  double get_Rating() const;  // of its breaker, in amperes
  void set_Rating(double rating);
  double get_Voltage() const;
  double get_ApparentLoad() const;
  double get_ApparentLoadPhaseA() const;
  double get_ApparentLoadPhaseB() const;
  double get_ApparentLoadPhaseC() const;
  double get_ApparentCurrent() const;
  double get_ApparentCurrentPhaseA() const;
  double get_ApparentCurrentPhaseB() const;
  double get_ApparentCurrentPhaseC() const;
  double get_TrueLoad() const;
  double get_TrueLoadPhaseA() const;
  double get_TrueLoadPhaseB() const;
  double get_TrueLoadPhaseC() const;
  double get_TrueCurrent() const;
  double get_TrueCurrentPhaseA() const;
  double get_TrueCurrentPhaseB() const;
  double get_TrueCurrentPhaseC() const;
  double get_VoltageDrop() const;  // refused while no panel feeds it, as its length
  double get_PowerFactor() const;
  PowerFactorStateType get_PowerFactorState() const;
  bool get_BalancedLoad() const;
  String get_WireSizeString() const;  // "2 x (3-#10, 1-#10, 1-#10)"; empty: no wire of its type would do
  int get_RunsNumber() const;         // that lie side by side. The next are those of one run
  int get_HotConductorsNumber() const;
  int get_NeutralConductorsNumber() const;
  int get_GroundConductorsNumber() const;
};
class ElectricalSystemSet : public TypedSet<ElectricalSystemSet, ElectricalSystem, ById> {};
using ElectricalSystemSetIterator = ElectricalSystemSet::Iterator;

}  // namespace Vantrel::Tarsil::DB::Electrical
