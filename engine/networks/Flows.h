// What flows through networks. Each is a tree: from the connector that feeds it outwards, a node for each run and
// fitting, and one for each connector of what it serves. A loop is cut where its two ways meet. A change marks its
// node; whoever asks next makes the document sum up those that are marked and all on their way to the source, the
// deepest first, each once and anew: so nothing is left of earlier values.
#pragma once
#include <unordered_map>
#include "engine/networks/Run.h"
#include "engine/runs/classifications.h"
#include "engine/runs/hydraulics.h"

namespace Vantrel::Engine {

class QynSystem;

struct Need {        // what is needed behind a place
  double flow = 0;   // that somebody has said, in ft³/s
  double share = 0;  // of all that is said in the network
  double fixtureUnits = 0;
  Need& operator+=(const Need& o);
  bool operator==(const Need&) const = default;
};
Need needOf(const Element& owner, const Connector& connector);  // of what ends a network
Need needOf(const QynSystem& system);                           // of all that it serves, also before anything is joined
double flowOf(const Need& load, double said, FlowConversionMode mode);
double flowOf(const QynSystem& system);  // that its members need
FlowConversionMode conversionOf(const QynSystem* system);

class Flows final : public Overview {
public:
  explicit Flows(ADocument& document);
  ~Flows() override;
  void changed(const Element& e) override;
  void gone(const Element& e) override;

  Need getNeed(const QynSystem& system);
  // Of all that lies behind. What nothing feeds carries nothing; but what ends a network needs the same before anybody
  // has drawn one, and what feeds a system needs all that this does.
  Need getNeed(const Element& owner, int connector, bool atLinked = false);  // for the connector that it is linked to
  double getFlow(const Element& owner, int connector);
  double getFixtureUnits(const Element& owner, int connector);
  double getDemand(const Element& owner, int connector);  // what these need
  double getVelocityPressure(const Element& owner, int connector);
  double getLossCoefficient(const Element& owner, int connector);       // of what is lost there, as a part of that
  FlowDirectionType getDirection(const Element& owner, int connector);  // seen by the element; Bidirectional: unknown

  struct Stretch {  // of a run, between two places where something branches off; from and to: feet from its start
    double from, to, flow;
  };
  std::vector<Stretch> getStretches(const Run& run);
  double getPressureDrop(const Run& run);  // over all its length
  // Of a run, over all its length; of a fitting, on the way through it to that connector.
  double getPressureDrop(const Element& owner, int connector);

  // To which a run or a fitting belongs, or to whose a connector of something else is joined; null: to none.
  const QynSystem* findSystem(const Element& e, int connector = 0);
  // What is joined to the ducts or pipes of a system: it is served as well, though nobody has put it there.
  void eachJoinedTo(const QynSystem& system, FunctionRef<void(const Element&)> f);
  std::vector<ElementId> getRunsAndFittings(const QynSystem& system);  // ascending
  double getStaticPressure(const QynSystem& system);                   // lost on the worst way from its base
  bool isWellConnected(const QynSystem& system);

private:
  struct Network;
  struct Settling;  // while one of them is summed up
  struct Place {
    Network* network;
    int node;
  };
  struct NeedOfSystem {
    Need need;
    bool dependsOnAsker;  // machines may serve each other in a ring: nobody counts himself among what he serves
  };
  Place find(const Element& owner, int connector);  // makes the network when there is none
  Place known(const Element& owner, int connector) const;
  Network& make(const Element& owner, int connector);
  void drop(Network& network);
  void dropAround(ElementId id);
  void dropOutdated(const Element& e);
  void settle(Network& network);
  void forgetLosses();
  const QynSystem* systemOf(Network& network);
  double demandOf(const Element& owner, int connector, double fixtureUnits);
  double flowOf(const Network& network, const Need& need) const;
  double flowBehind(const Network& network, int node) const;
  double lossOnWorstWay(const Network& network);
  bool areJointsClosed(const Network& network) const;
  void hear();

  ADocument& document_;
  ADocument::Heard heard_;
  std::vector<Owner<Network>> networks_;
  std::vector<int> free_;                        // places in that list
  std::unordered_multimap<int, Place> places_;   // by the ids of elements
  std::unordered_map<int, ConnectorId> bases_;   // of systems, as they were
  std::unordered_map<int, NeedOfSystem> needs_;  // since something has changed
  bool isAsking_ = false;                        // what changes meanwhile is heard next time
  bool dependsOnAsker_ = false;                  // what has come of the latest question
};

// What flows there and how: inner profile, roughness and fluid are its own.
Stream streamIn(const Run& run, double flow);

}  // namespace Vantrel::Engine
