// What circuits carry and panels feed, also through the panels below them. Each sum is worked out when somebody asks,
// and forgotten with whatever went into it.
#pragma once
#include <array>
#include <unordered_map>
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/circuits/SlotPlan.h"

namespace Vantrel::Engine {

class Panel;

struct Load {
  double apparent = 0;  // these add up as plain numbers
  double real = 0;
  double reactive = 0;  // above 0: the current comes late
  Load& operator+=(const Load& other);
};
struct LoadOfClass {  // what is connected of a kind
  ElementId classId;
  Load load;
  double mechanical = 0;  // of the apparent load, that of mechanical equipment
  int count = 0;          // of things
  double getDemand(const ADocument& document) const;
};
struct LoadSum {
  std::array<Load, 3> lines;         // of a circuit: on its poles; of a panel: on its phases
  std::vector<LoadOfClass> classes;  // as things name them, ascending by their ids. For others to see: getKinds
  void add(const LoadOfClass& more);
  void add(const LoadSum& more);
};
struct Loads : LoadSum {
  std::vector<ElementId> taken;  // of a panel: who stands in each slot, from 1 on
  SlotPlan slots{};
  int phases = 3;
  int phaseOf(int slot) const { return slots.placeOf(slot).row % phases; }
  Load getTotal() const;
  std::vector<LoadOfClass> getKinds(const ADocument& document) const;  // what names none that is there is "Other"
  double getDemand(const ADocument& document) const;                   // of all kinds together
};

class ElectricalLoads : public Overview {
public:
  explicit ElectricalLoads(ADocument& document) : document_(document) {}
  const Loads& of(const QynElectricalSystem& circuit);
  const Loads& ofPanel(const Element& panel);
  void changed(const Element& e) override;
  void gone(const Element& e) override { changed(e); }  // a panel whose first values are taken back has the usual ones
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
private:
  struct Handful {  // some circuits of a panel. So a lamp that changes costs as much with a thousand of them
    std::vector<ElementId> circuits;
    std::optional<LoadSum> sum;
  };
  struct Known {
    Loads sum;
    bool isSummed = false, isOpen = false;  // somebody is just adding it up
    std::vector<ElementId> into;            // the sums into which it went
    std::vector<Handful> handfuls;          // of a panel, ascending
    Handful* findHandful(ElementId circuitId);
  };
  template<class F> const Loads& find(ElementId id, F add);
  void note(ElementId part, ElementId whole);
  void forget(ElementId id);
  void lookAt(Known& known, const Panel& panel) const;
  LoadSum addCircuits(const Loads& panel, ElementId panelId, const Handful& some);
  void addThing(Loads& sum, const QynElectricalSystem& circuit, const ConnectorId& at);
  ADocument& document_;
  std::unordered_map<int, Known> known_;
  kvx::set<ElementId> forgotten_;  // sums that somebody has seen, and that may be others by now
  int depth_ = 0;
};

// What a connector itself needs, on so many lines.
std::array<Load, 3> loadsAt(const Element& owner, const Connector& connector, int lines);

}  // namespace Vantrel::Engine
