// A look at an instance as a panel: the circuits that it feeds, and where these stand. Make it once, outside of loops.
#pragma once
#include "engine/circuits/PanelData.h"
#include "engine/circuits/QynElectricalSystem.h"

namespace Vantrel::Engine {

class QynDistributionSysType;

class Panel {
public:
  explicit Panel(const Element& instance);
  static bool is(const Element& e);  // a board, a transformer: it can feed circuits
  // From which all its circuits begin, and at which it is fed itself. These are one, but a transformer takes power at
  // its primary connector, and gives it at another. Null: it has none for these.
  static const Connector* findBase(const Element& e, ElectricalSystemType type);
  static const Connector* findInlet(const Element& e, ElectricalSystemType type);

  const Element& instance;
  const SlotPlan slots;
  const std::vector<const QynElectricalSystem*> circuits;  // ascending by their ids

  const QynDistributionSysType* getDistribution() const;  // null: nobody has chosen one
  int getLines() const;                                   // that are live
  double getCurrent(double load) const;                   // of all its lines together; 0: nobody knows its voltage
  double getLineCurrent(double load) const;               // of one of them
  int findFree(int poles) const;                          // 0: there is no place
  Err move(const QynElectricalSystem& circuit, int slot) const;
  int phaseOf(int slot) const { return slots.placeOf(slot).row % getLines(); }

  // Its name, its slots and how it is fed, as parameters of its instance. Slots in which its circuits have no room are
  // refused.
  static Err setSlots(const Element& instance, const SlotPlan& slots);
private:
  std::vector<InSlots> getTaken() const;
};

std::vector<ElementId> getValidDistributionSysIds(const Element& equipment);  // that fit its own connectors

}  // namespace Vantrel::Engine
