// A circuit: a panel and what it feeds, or places that exchange data. It keeps no load, no list and no number: these
// follow from its things and its slots.
#pragma once
#include "engine/document/MakesRoom.h"
#include "engine/networks/QynSystem.h"
#include "runtime/enumerations/Circuits.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::CircuitType, Tarsil::DB::Electrical::ElectricalSystemType,
    Tarsil::DB::Electrical::PowerFactorStateType;
class FamilyInstance;
class QynWireType;
struct Load;
struct Loads;
struct WireChoice;

class QynElectricalSystem : public ElementClass<QynElectricalSystem, QynSystem>, public MakesRoom {
  // Its base is its panel.
public:
  FIELD(ElectricalSystemType, systemType, ElectricalSystemType::PowerCircuit);
  FIELD(int, poles, 1);
  FIELD(int, startSlot);  // on its panel, from 1; it takes those below, too
  FIELD(double, rating, 20);
  FIELD(std::string, loadName, {}, {BuiltInParameter::QYN_ELEC_CIRCUIT_NAME, Concerns::Nobody});
  FIELD(ElementId, wireTypeId, {}, Link::Uses);
  FIELD(bool, isLocked);  // it keeps its slots, as does one in a group
  FIELD(int, group);      // 0: in none

  // --- making it, and who belongs to it

  // Whether these can form a circuit that carries this. Those that power carries join one kind of circuit.
  static bool canCreate(const std::vector<const Element*>& things, ElectricalSystemType type);
  static ElementId create(ADocument& document, const std::vector<const Element*>& things, ElectricalSystemType type);
  static bool canJoin(const Element& owner, const Connector& connector, ElectricalSystemType type);  // it is free
  static ElementId create(const Element& owner, const Connector& connector, ElectricalSystemType type);
  // Its connector that could join; null: none is free, or none fits.
  const Connector* findJoining(const Element& thing) const;
  void add(const Element& thing) const;                                    // that can
  Err removeMembers(const std::vector<ElementId>& owners) const override;  // wires go past them from then on

  // --- its panel

  bool canBeFedBy(const Element& panel) const;
  // In the first place that is free. Unfit: it has none.
  Err selectPanel(const Element& panel) const;
  void disconnectPanel() const;
  // Whoever stands there takes what it leaves. Refuses what would split a circuit, or move one that has to stay.
  Err moveToSlot(int slot) const;
  // Also when it is locked, and off a full board.
  bool makeRoom(FunctionRef<bool(ElementId)> isOwn) const override;
  std::vector<int> getSlots() const;  // ascending by rows; empty: it is on no panel
  std::string getPanelName() const;
  std::string getNumber() const;  // "3,5,7", behind the prefix of its panel
  // Where nothing hangs on it, its breaker is a spare one; without a rating, there is no more than the space for one.
  CircuitType getCircuitType() const;

  // --- what it carries

  bool carriesPower() const { return systemType == ElectricalSystemType::PowerCircuit; }
  const Loads& getLoads() const;
  double getVoltage() const;                 // 0: nobody knows
  double getCurrent(double load) const;      // of all its lines together
  double getLineCurrent(double load) const;  // of one of them
  // On which of its lines a phase of its panel is; -1: on none. Without a panel, its first one is phase A.
  int getLineOf(int phase) const;
  bool isBalanced() const;
  double getPowerFactor() const;
  PowerFactorStateType getPowerFactorState() const;
  std::string getLoadClassifications() const;

  // --- its wires

  const QynWireType* getWireType() const;      // its own, or the first; null: there is none
  std::optional<WireChoice> getWires() const;  // none: the table has none for it
  std::optional<double> getLength() const;     // from its panel to all its things; none: it has no panel
  std::optional<double> getVoltageDrop() const;

  Domain getDomain() const override { return Domain::DomainElectrical; }
  MEPSystemClassification getClassification() const override { return MEPSystemClassification(systemType); }
  bool suits(const Element& owner, const Connector& connector, bool asBase) const override;
  bool holds(const Element&) const override { return false; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ElectricalCircuit; }
  std::string getName() const override;  // its number, until somebody gives it a name
  bool isNamedAmong(const Element&) const override { return false; }
  const Connector* findHeir(const Element& member, int number) const override;
  const Connector* findNewBase(const Element& equipment) const override;
  static void properties(Properties<QynElectricalSystem>& p);
private:
  bool isRingWith(const Element& thing) const;
};

// The circuits on which an element is, each once.
std::vector<const QynElectricalSystem*> circuitsOf(const Element& e);

}  // namespace Vantrel::Engine
