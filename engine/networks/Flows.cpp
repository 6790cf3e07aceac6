/*
 * Works out what flows through joined runs, fittings and equipment, and what pressure that costs.
 * Joints are followed from the source into trees of nodes, which places_ finds by element; needs
 * are summed from the ends towards the source, and flows, stretches and losses are read from those
 * sums. Questions from outside first take in what has changed, which drops networks or opens nodes
 * again, and then build or settle what they need. Marks for work under way keep networks that lead
 * back to each other from asking forever.
 */
#include "engine/networks/Flows.h"
#include <set>
#include "engine/connectors/sayings.h"
#include "engine/networks/fittingLosses.h"
#include "engine/networks/insulation.h"
#include "engine/networks/joining.h"
#include "engine/networks/systems.h"
#include "engine/parameters/parameters.h"
#include "engine/runs/PipeSizes.h"
#include "engine/runs/ways.h"
#include "foundation/hash.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

static constexpr int kWhole = -1;  // a run or a fitting is one node with all its connectors

// Nodes are laid out breadth first: children lie in a row and have higher numbers than their
// parent. settle relies on that when it takes the highest open number first, and lossOnWorstWay
// when it goes through them once. Places point at networks, so each has memory of its own and
// stays put when networks_ grows.
struct Flows::Network {
  struct Node {
    ElementId ownerId;
    int number = kWhole;
    int parent = -1, exit = -1;  // the parent's connector that leads here
    int entrance = -1;
    int firstChild = 0, children = 0;  // they lie side by side
    std::uint64_t joints = 0;          // as they were: see jointsOf
    Need own{}, all{};
  };
  int number = 0;                      // in the list of networks
  std::vector<Node> nodes;             // the source first, each after its parent
  ElementId systemId;                  // that feeds it; invalid: nothing does
  std::set<int, std::greater<>> open;  // to be summed up, the deepest first
  std::vector<int> through;            // nodes behind which another network goes on: its sum is theirs
  bool isSettling = false;             // such networks may lead back to each other
  std::optional<double> lost;          // on the worst way; worked out when somebody asks, as is the next
  std::optional<ElementId> serves;     // the system of what ends it, where nothing feeds it
  bool isFed() const { return !(systemId == ElementId()); }
};

// While one lives, its network counts as being summed and find takes in no changes, so nothing is
// dropped that a caller still refers to. They nest: each keeps the marks it found and puts these
// back, as plain clearing would end an outer one too early.
struct Flows::Settling {
  Flows& flows;
  Network& network;
  const bool wasAsking = flows.isAsking_, wasSettling = network.isSettling;
  Settling(Flows& f, Network& n) : flows(f), network(n) { flows.isAsking_ = network.isSettling = true; }
  Settling(const Settling&) = delete;
  ~Settling() { flows.isAsking_ = wasAsking, network.isSettling = wasSettling; }
};

// The base of each system is remembered, since changed sees only the new state and has to drop the
// networks around the old base as well.
Flows::Flows(ADocument& document) : document_(document) {
  document.each<QynSystem>([&](const QynSystem& e) { bases_[e.id().get_IntegerValue()] = e.base; });
}
Flows::~Flows() = default;

// --- what is needed

Need& Need::operator+=(const Need& o) {
  flow += o.flow;
  share += o.share;
  fixtureUnits += o.fixtureUnits;
  return *this;
}

// A calculated connector that refers to another of the same element passes on what is needed
// there. Any other speaks for itself: System gives a share in place of a flow, Preset a flow
// without fixture units, Demand fixture units without a flow.
Need needOf(const Element& owner, const Connector& c) {
  using Configuration = Tarsil::DB::Plumbing::PipeFlowConfigurationType;  // those of ducts are the same, but for Demand
  const auto how = valueAt<Configuration>(owner, c, Saying::FlowConfiguration);
  if (const int linked = valueAt<int>(owner, c, CONNECTOR_REFERENCE_INDEX);
      how == Configuration::Calculated && linked > 0 && Connector::find(owner, linked))
    return owner.document().overview<Flows>().getNeed(owner, linked, true);
  Need load;
  if (how == Configuration::System) load.share = valueAt<double>(owner, c, Saying::FlowFactor);
  else if (how != Configuration::Demand) load.flow = valueAt<double>(owner, c, Saying::Flow);
  if (how != Configuration::Preset) load.fixtureUnits = valueAt<double>(owner, c, Saying::FixtureUnits);
  return load;
}
Need needOf(const QynSystem& system) { return system.document().overview<Flows>().getNeed(system); }
Need Flows::getNeed(const QynSystem& system) {
  const bool isFirst = !isAsking_;
  if (isFirst) hear();
  const int id = system.id().get_IntegerValue();
  // A sum marked as depending on the asker may come out differently for another one. Questions
  // from outside may use it again; one that arises within another is worked out anew.
  if (const auto known = needs_.find(id); known != needs_.end() && (isFirst || !known->second.dependsOnAsker))
    return known->second.need;
  // The mark is cleared to learn whether this sum alone depends on who asks. At the end its former
  // value is added again, so that the outer sum hears of both.
  const bool didDepend = std::exchange(dependsOnAsker_, false);
  const std::vector<ConnectorId> members = system.getMembers();
  const Element* base = system.getBaseEquipment();
  Network* const own = base ? find(*base, system.base.number).network : nullptr;
  std::optional<Settling> isAsked;  // where the network leads back to its source, that asks for nothing
  if (own) isAsked.emplace(*this, *own);
  Need all;
  for (const ConnectorId& c : members) {
    const Element& owner = *document_.find(c.ownerId);
    if (isInUse(owner)) all += needOf(owner, *Connector::find(owner, c.number));
  }
  if (isFirst || !dependsOnAsker_) needs_.insert_or_assign(id, NeedOfSystem{all, dependsOnAsker_});
  dependsOnAsker_ |= didDepend;
  return all;
}
// With a flow of 10, a share of 0.25 and 200 said for the whole, this gives 10 + 50 = 60, and to
// that comes the flow of the fixture units.
double flowOf(const Need& load, double said, FlowConversionMode mode) {
  return load.flow + load.share * said + flowOfUnits(load.fixtureUnits, mode);
}
double flowOf(const QynSystem& system) {
  const Need need = needOf(system);
  // Shares are taken of the fixed flows alone, so the sum does not feed back into itself.
  return flowOf(need, need.flow, conversionOf(&system));
}
FlowConversionMode conversionOf(const QynSystem* system) {
  const auto* type = system ? system->document().find<QynPipingSystemType>(system->typeId) : nullptr;
  return type ? type->flowConversion : FlowConversionMode::Tanks;
}

// --- the trees

// Tells whether an element, or one of its connectors, is joined as before.
static std::uint64_t jointsOf(const Element& e, int number) {
  std::uint64_t sum = 1;  // what has no connectors is joined to nobody
  const auto mix = [&](int v) { sum = mixed(sum, std::uint32_t(v)); };
  for (const Connector& c : ConnectorOwner::find(e)->getConnectors()) {
    if (number != kWhole && c.number != number) continue;
    mix(c.number);
    for (const ConnectorId& other : getJoined(e, c.number)) mix(other.ownerId.get_IntegerValue()), mix(other.number);
  }
  return sum;
}

// Only looks: it neither takes in changes nor builds or settles anything. An element that ends
// networks has places by connector, hence the number; a run or a fitting has a single one,
// whichever connector is asked for.
Flows::Place Flows::known(const Element& owner, int connector) const {
  const int number = endsNetworks(owner) ? connector : kWhole;
  const auto [from, to] = places_.equal_range(owner.id().get_IntegerValue());
  for (auto place = from; place != to; ++place)
    if (place->second.network->nodes[std::size_t(place->second.node)].number == number) return place->second;
  return {};
}
// Gives a settled place, unless its network is being settled further up the call, which getNeed
// tests for. Where there is no such connector, the place is empty.
Flows::Place Flows::find(const Element& owner, int connector) {
  if (!isAsking_) hear();
  if (const Place place = known(owner, connector); place.network) {
    settle(*place.network);
    return place;
  }
  const ConnectorOwner* all = ConnectorOwner::find(owner);  // fittings number theirs in their own way: any one will do
  if (endsNetworks(owner) ? !Connector::find(owner, connector) : !all || all->getConnectors().empty()) return {};
  settle(make(owner, connector));
  return known(owner, connector);
}

// All that joints lead to from there, seen from the elder of the systems that feed it.
Flows::Network& Flows::make(const Element& owner, int connector) {
  const Network::Node seed{.ownerId = owner.id(), .number = endsNetworks(owner) ? connector : kWhole};
  const QynSystem* source = nullptr;
  const auto look = [&](const Element& end, int number) {
    const QynSystem* fed = findFedBy(document_, {end.id(), number});
    // Of several systems that feed what is joined here, the one with the lowest id is taken,
    // whichever end is met first.
    if (fed && (!source || fed->id() < source->id())) source = fed;
  };
  if (seed.number != kWhole) look(owner, seed.number);
  eachEndFrom(owner, seed.number, look);

  const int number = free_.empty() ? int(networks_.size()) : free_.back();
  if (free_.empty()) networks_.push_back(Owner<Network>(new Network));
  else {
    free_.pop_back();
    networks_[std::size_t(number)] = Owner<Network>(new Network);
  }
  Network& made = *networks_[std::size_t(number)];
  made.number = number;
  if (source) made.systemId = source->id();
  made.nodes.push_back(source ? Network::Node{.ownerId = source->base.ownerId, .number = source->base.number} : seed);
  const auto place = [&](int node) {
    Network::Node& n = made.nodes[std::size_t(node)];
    const Element& e = *document_.find(n.ownerId);
    n.joints = jointsOf(e, n.number);
    places_.emplace(n.ownerId.get_IntegerValue(), Place{&made, node});
  };
  place(0);
  for (std::size_t i = 0; i < made.nodes.size(); ++i) {
    // A copy, because push_back below may move the nodes.
    const Network::Node here = made.nodes[i];
    const Element& e = *document_.find(here.ownerId);
    made.nodes[i].firstChild = int(made.nodes.size());
    // A connector of something that ends networks is a leaf, unless it is the source: it waits in
    // open to be asked for its need. Where it refers to another connector, the need there may
    // change while this element stays as it is, so through has it asked again at every settling.
    if (here.number != kWhole && i > 0) {
      made.open.insert(int(i));
      if (valueAt<int>(e, *Connector::find(e, here.number), CONNECTOR_REFERENCE_INDEX) > 0)
        made.through.push_back(int(i));
      continue;
    }
    for (const Connector& c : ConnectorOwner::find(e)->getConnectors()) {
      if (here.number != kWhole && c.number != here.number) continue;
      for (const ConnectorId& next : getJoined(e, c.number)) {
        const Element& other = *document_.find(next.ownerId);
        // What has a place already is passed over. This keeps the walk from turning back to the
        // parent, and it opens rings: of two ways to the same run, the one met first counts.
        if (known(other, next.number).network) continue;
        made.nodes.push_back({.ownerId = next.ownerId,
                              .number = endsNetworks(other) ? next.number : kWhole,
                              .parent = int(i),
                              .exit = c.number,
                              .entrance = next.number});
        place(int(made.nodes.size()) - 1);
      }
    }
    made.nodes[i].children = int(made.nodes.size()) - made.nodes[i].firstChild;
  }
  return made;
}

void Flows::drop(Network& network) {
  for (std::size_t i = 0; i < network.nodes.size(); ++i) {
    // An element that ends networks may have places in others too, which must stay, so only the
    // entry with this network and this node is taken out. The loop ends there because erase makes
    // the iterator invalid.
    const auto [from, to] = places_.equal_range(network.nodes[i].ownerId.get_IntegerValue());
    for (auto place = from; place != to; ++place)
      if (place->second.network == &network && place->second.node == int(i)) {
        places_.erase(place);
        break;
      }
  }
  const int number = network.number;
  networks_[std::size_t(number)] = nullptr;
  free_.push_back(number);
}
void Flows::dropAround(ElementId id) {
  // drop takes entries out of places_, so the search begins anew each time, until none is left.
  for (auto place = places_.find(id.get_IntegerValue()); place != places_.end();
       place = places_.find(id.get_IntegerValue()))
    drop(*place->second.network);
}
// Where joints lead from one network into another, something has come back, as the connector of a fitting that was a
// cap for a while. What lies behind it has not changed itself, and has a network of its own meanwhile.
void Flows::dropOutdated(const Element& e) {
  const ConnectorOwner* owner = ConnectorOwner::find(e);
  if (!owner) return;
  for (const OwnConnector& own : owner->ownConnectors) {
    if (own.joined.empty() || !Connector::find(e, own.number)) continue;
    for (const ConnectorId& joined : getJoined(e, own.number)) {
      const Place here = known(e, own.number), there = known(*document_.find(joined.ownerId), joined.number);
      if (here.network == there.network) continue;
      if (there.network) drop(*there.network);
      if (here.network) drop(*here.network);
    }
  }
}

// --- what changes

static bool shapesLosses(const Element& e) {  // of all runs of a type, or all in a system
  return cast<QynInsulationLiningBase>(&e) || cast<ElementType>(&e) || cast<QynPipeSizesElem>(&e);
}
void Flows::forgetLosses() {
  for (const Owner<Network>& network : networks_)
    if (network) network->lost.reset();
}
void Flows::changed(const Element& e) {
  // Sums of systems may draw on elements far away through linked connectors, so any change empties
  // them.
  needs_.clear();
  if (shapesLosses(e)) return forgetLosses();
  const int id = e.id().get_IntegerValue();
  if (const auto* system = cast<QynSystem>(&e)) {
    const auto [known, isNew] = bases_.try_emplace(id, system->base);
    if (isNew)  // perhaps the usual one for what nobody has put anywhere
      for (const Owner<Network>& network : networks_)
        if (network) network->serves.reset();
    const ConnectorId before = isNew ? ConnectorId() : std::exchange(known->second, system->base);
    if (!(before == system->base)) {
      dropAround(before.ownerId);
      return dropAround(system->base.ownerId);
    }
    const auto [from, to] = places_.equal_range(before.ownerId.get_IntegerValue());  // its fluid may be another one
    for (auto place = from; place != to; ++place) place->second.network->lost.reset();
    return;
  }
  if (places_.empty()) return;
  std::vector<Place> all;
  for (auto [from, to] = places_.equal_range(id); from != to; ++from) all.push_back(from->second);
  for (const Place& p : all) {
    const Network::Node& node = p.network->nodes[std::size_t(p.node)];
    const bool isThere = node.number == kWhole || Connector::find(e, node.number);
    if (!isThere || jointsOf(e, node.number) != node.joints) {
      // This drops the networks of all places of the element, also of those still to come in the
      // list, so the loop must end here.
      dropAround(e.id());
      break;
    }
    // Joined as before, so the tree may stay. What was worked out late is forgotten, and an end
    // that may ask for something else now is opened again.
    p.network->lost.reset();
    p.network->serves.reset();
    if (node.number != kWhole && p.node > 0) p.network->open.insert(p.node);
  }
  dropOutdated(e);
}
void Flows::gone(const Element& e) {
  needs_.clear();
  if (shapesLosses(e)) return forgetLosses();
  if (cast<QynSystem>(&e)) {
    if (const auto known = bases_.find(e.id().get_IntegerValue()); known != bases_.end()) {
      dropAround(known->second.ownerId);
      bases_.erase(known);
    }
  } else dropAround(e.id());
}
// find and getNeed call this when no sum is under way, since changed may drop networks that a sum
// still holds.
void Flows::hear() {
  document_.eachNotRenewed(heard_, [&](const Element& e) { changed(e); });
}

void Flows::settle(Network& network) {
  if (network.isSettling) return;
  const Settling now(*this, network);
  network.open.insert(network.through.begin(), network.through.end());
  while (!network.open.empty()) {
    // Children have higher numbers than parents, so with the highest first a node is summed after
    // what lies behind it. If one end goes from 5 to 7 and its sibling needs 3, the parent goes
    // from 8 to 10 and opens its own parent in turn. A sum that stays the same stops the climb.
    const int i = *network.open.begin();
    network.open.erase(network.open.begin());
    Network::Node& n = network.nodes[std::size_t(i)];
    if (n.number != kWhole && i > 0) {
      const Element& e = *document_.find(n.ownerId);
      // An end from which a system is fed, or whose element is not in use, asks nothing of this
      // network.
      const bool isOther = findFedBy(document_, {n.ownerId, n.number}) || !isInUse(e);
      n.own = isOther ? Need() : needOf(e, *Connector::find(e, n.number));
    }
    Need all = n.own;
    for (int c = 0; c < n.children; ++c) all += network.nodes[std::size_t(n.firstChild + c)].all;
    if (all == n.all) continue;
    n.all = all;
    network.lost.reset();
    if (n.parent >= 0) network.open.insert(n.parent);
  }
}

// --- what flows

double Flows::flowOf(const Network& network, const Need& need) const {
  if (!network.isFed()) return 0;
  const auto* system = document_.find<QynSystem>(network.systemId);
  // Shares refer to the whole network, so they are taken of the fixed flow summed up at the
  // source, not of that at this node.
  return Engine::flowOf(need, network.nodes[0].all.flow, conversionOf(system));
}
double Flows::flowBehind(const Network& network, int node) const {
  return flowOf(network, network.nodes[std::size_t(node)].all);
}

// The node behind a connector: its own where the flow comes in, else the one that is joined there. -1: there is none.
template<class N> static int nodeBehind(const N& network, int node, int connector) {
  const auto& here = network.nodes[std::size_t(node)];
  if (here.number != kWhole || connector == here.entrance) return node;
  for (int c = 0; c < here.children; ++c)
    if (network.nodes[std::size_t(here.firstChild + c)].exit == connector) return here.firstChild + c;
  return -1;
}
// What a fan says of its outlet is what it could give: what it takes in is what that serves.
static bool needsWhatItSays(const Element& owner, const Connector& c) {
  const ClassificationInfo* carries = find(classificationOf(owner, c));
  const auto way = valueAt<FlowDirectionType>(owner, c, Saying::FlowDirection);
  return carries && way != FlowDirectionType::Bidirectional && way == carries->toMembers;
}
Need Flows::getNeed(const Element& owner, int connector, bool atLinked) {
  const Place at = find(owner, connector);
  if (!at.network) return {};
  if (at.network->isSettling) {  // who asks lies behind it himself, as where a main leads back
    dependsOnAsker_ = true;
    return {};
  }
  const int node = at.network->isFed() ? nodeBehind(*at.network, at.node, connector) : -1;
  Need all = node < 0 ? Need() : at.network->nodes[std::size_t(node)].all;
  // Callers get no shares: 0.1 of a source flow of 500 becomes 50 more of flow, and the share is
  // set to 0 so that nobody adds it twice.
  all.flow += std::exchange(all.share, 0) * at.network->nodes[0].all.flow;
  dependsOnAsker_ |= atLinked && !(all == Need());  // who is asked from there himself gets nothing
  if (!(all == Need()) || !endsNetworks(owner) || !isInUse(owner)) return all;

  // Nothing is drawn there yet, or it leads nowhere.
  const Connector& c = *Connector::find(owner, connector);
  const QynSystem* system = Engine::findSystem(owner, connector);
  const bool isBase = system && system->base == ConnectorId{owner.id(), connector};
  // Seen through a linked connector, a member counts only if it needs what it says; otherwise its
  // offer would be taken for a demand.
  if (!system || (atLinked && !isBase && !needsWhatItSays(owner, c))) return {};
  const Settling isAsked(*this, *at.network);  // machines may serve each other in a ring
  // The base answers for the whole system, a member for itself. Shares are then taken of the
  // system's flow, as no network holds a sum for them.
  all = isBase ? getNeed(*system) : needOf(owner, c);
  if (all.share != 0) all.flow += std::exchange(all.share, 0) * getNeed(*system).flow;
  return all;
}
double Flows::getFlow(const Element& owner, int connector) {
  const Need need = getNeed(owner, connector);
  return need.flow + demandOf(owner, connector, need.fixtureUnits);
}
double Flows::demandOf(const Element& owner, int connector, double units) {
  return units == 0 ? 0 : flowOfUnits(units, conversionOf(findSystem(owner, connector)));
}
double Flows::getDemand(const Element& owner, int connector) {
  return demandOf(owner, connector, getFixtureUnits(owner, connector));
}
double Flows::getFixtureUnits(const Element& owner, int connector) { return getNeed(owner, connector).fixtureUnits; }
FlowDirectionType Flows::getDirection(const Element& owner, int connector) {
  using enum FlowDirectionType;
  const Place at = find(owner, connector);
  const auto* system = at.network ? document_.find<QynSystem>(at.network->systemId) : nullptr;
  const ClassificationInfo* carries = system ? Engine::find(system->getClassification()) : nullptr;
  if (!carries || carries->toMembers == Bidirectional) return Bidirectional;
  const bool leadsToSource = at.network->nodes[std::size_t(at.node)].entrance == connector;
  // Where toMembers is In, the flow runs from the source to the members: the connector that faces
  // the source takes it in, and the others let it out. Where it is Out, both turn round. The
  // source itself has no entrance, so with In its connector gives Out.
  return leadsToSource == (carries->toMembers == In) ? In : Out;
}

// --- along a run

static double alongOf(const Run& run, int connector) {  // from its start
  // Connectors 0 and 1 are the two ends of a run; any other is put at the nearest point of its
  // line.
  if (connector == 0) return 0;
  if (connector == 1) return run.line->length();
  const geo::Frame at = run.placeOf(*Connector::find(run, connector));
  return run.line->length(run.line->start(), run.line->closest(at.origin).parameter);
}

// From where the flow comes in, each stretch carries what is needed beyond it: fixture units become a flow when all are
// added up.
std::vector<Flows::Stretch> Flows::getStretches(const Run& run) {
  const Place at = find(run, 0);
  if (!at.network) return {{0, run.line->length(), 0}};
  const Network& network = *at.network;
  const Network::Node& node = network.nodes[std::size_t(at.node)];
  const double entrance = node.entrance < 0 ? 0 : alongOf(run, node.entrance);
  std::vector<std::pair<double, Need>> places{
      {0, {}}, {entrance, {}}, {run.line->length(), {}}};  // and what is needed from there on
  for (int c = node.firstChild; c < node.firstChild + node.children; ++c) {
    const Network::Node& next = network.nodes[std::size_t(c)];
    places.emplace_back(alongOf(run, next.exit), next.all);
  }
  std::stable_sort(places.begin(), places.end(), [](auto& a, auto& b) { return a.first < b.first; });
  std::vector<Need> after(places.size());  // summed up from both ends, so that nothing is taken off again
  // Take a run of length 10, a tap at 4 that needs 3, and 5 needed beyond the end. With the
  // entrance at 0, after gives 8 from 0 to 4 and 5 from 4 to 10. With the entrance at 6, the flow
  // also goes back towards the start, and there before counts: 0 up to 4, 3 from 4 to 6, and then
  // after gives 5 up to 10.
  for (std::size_t i = places.size() - 1; i > 0; --i) (after[i - 1] = after[i]) += places[i].second;
  std::vector<Stretch> stretches;
  Need before;
  for (std::size_t i = 0; i + 1 < places.size(); ++i) {
    before += places[i].second;
    const auto [from, to] = std::pair(places[i].first, places[i + 1].first);
    // Places may fall together, as the start and an entrance there; the stretches of no length
    // between them are left out.
    if (to - from > geo::kNear)
      stretches.push_back({from, to, flowOf(network, from >= entrance - geo::kNear ? after[i] : before)});
  }
  return stretches;
}

static Fluid fluidOf(const Element& owner, const Connector& c) {  // equipment may have both air and water
  if (c.domain != Domain::DomainPiping) return kAir;
  ADocument& document = owner.document();
  const QynSystem* system = document.overview<Flows>().findSystem(owner, c.number);
  const auto* type = system ? document.find<QynPipingSystemType>(system->typeId) : nullptr;
  if (type) return type->getFluid();
  const auto* fluid = document.only<QynFluidType>();
  return fluid ? fluid->at(FluidState().temperature) : Fluid();
}
Stream streamIn(const Run& run, double flow) {
  return streamOf(flow, run.getInnerProfile(), run.getRoughness(), fluidOf(run, run.getConnectors()[0]));
}
double Flows::getPressureDrop(const Run& run) {
  double drop = 0;
  for (const Stretch& s : getStretches(run)) drop += streamIn(run, s.flow).lossPerFoot * (s.to - s.from);
  return drop;
}

// --- through a fitting

// Where it leaves, having come in at the other one; -1: nobody knows where.
static double lossAt(const Element& owner, const Connector& c, int entrance, double flow, const Fluid& fluid) {
  using Method = Tarsil::DB::Plumbing::PipeLossMethodType;  // those of ducts are the same, but for the table
  const auto method = valueAt<Method>(owner, c, Saying::LossMethod);
  // A specific loss holds whatever the flow. Coefficients count with the velocity pressure at this
  // connector, and tabled ones for pipes only; other methods lose nothing.
  if (method == Method::SpecificLoss) return valueAt<double>(owner, c, Saying::PressureDrop);
  const bool isTabled = method == Method::Table && c.domain == Domain::DomainPiping;
  if (method != Method::Coefficient && !isTabled) return 0;
  const double factor = isTabled ? tabledCoefficient(owner, c, Connector::find(owner, entrance))
                                 : valueAt<double>(owner, c, Saying::LossCoefficient);
  return factor * streamOf(flow, ConnectorAt{&owner, c.number}.profile(), 0, fluid).pressure;
}
double Flows::getVelocityPressure(const Element& owner, int connector) {
  if (const Run* run = cast<Run>(&owner)) return streamIn(*run, getFlow(owner, connector)).pressure;
  const Connector* c = Connector::find(owner, connector);
  if (!c) return 0;
  return streamOf(getFlow(owner, connector), ConnectorAt{&owner, connector}.profile(), 0, fluidOf(owner, *c)).pressure;
}
double Flows::getLossCoefficient(const Element& owner, int connector) {
  const double pressure = getVelocityPressure(owner, connector);
  // A loss of 0.3 at a velocity pressure of 0.2 gives 1.5. Where nothing flows there may be no
  // pressure to divide by, and the coefficient is 0.
  return pressure > 0 ? getPressureDrop(owner, connector) / pressure : 0;
}
double Flows::getPressureDrop(const Element& owner, int connector) {
  if (const Run* run = cast<Run>(&owner)) return getPressureDrop(*run);
  const Connector* c = Connector::find(owner, connector);
  if (!c) return 0;
  const Place at = find(owner, connector);
  const int entrance = at.network ? at.network->nodes[std::size_t(at.node)].entrance : -1;
  return lossAt(owner, *c, entrance, getFlow(owner, connector), fluidOf(owner, *c));
}

// --- all of a system

const QynSystem* Flows::findSystem(const Element& e, int connector) {
  Network* const network = find(e, connector).network;
  return network ? systemOf(*network) : nullptr;
}
const QynSystem* Flows::systemOf(Network& network) {
  if (network.isFed()) return document_.find<QynSystem>(network.systemId);
  // An invalid id is remembered as well, for a network in which no system was found. The id of a
  // system that is gone leads to a new search.
  if (network.serves && (*network.serves == ElementId() || document_.find(*network.serves)))
    return document_.find<QynSystem>(*network.serves);
  const QynSystem* first = nullptr;  // one that somebody has made, or else the eldest
  const auto order = [](const QynSystem& s) { return std::pair(s.isDefault, s.id()); };
  for (const Network::Node& n : network.nodes) {
    const QynSystem* own = n.number == kWhole ? nullptr : findOwnSystem(*document_.find(n.ownerId), n.number);
    if (own && (!first || order(*own) < order(*first))) first = own;
  }
  network.serves = first ? first->id() : ElementId();
  return first;
}

void Flows::eachJoinedTo(const QynSystem& system, FunctionRef<void(const Element&)> f) {
  std::set<const Network*> met;
  const auto look = [&](const Element& e, int connector) {
    Network* const network = find(e, connector).network;
    // Several connectors may lead into one network, so met lets each network through once. An
    // element may still be handed to f more than once, if several of its connectors end in that
    // network.
    if (!network || !met.insert(network).second || systemOf(*network) != &system) return;
    for (const Network::Node& n : network->nodes)
      if (n.number != kWhole) f(*document_.find(n.ownerId));
  };
  if (const Element* base = system.getBaseEquipment()) look(*base, system.base.number);
  document_.elements().eachUser(system.id(), [&](const Element& user, const Field&) {
    if (const ConnectorOwner* owner = ConnectorOwner::find(user))
      for (const OwnConnector& own : owner->ownConnectors)
        if (own.systemId == system.id()) look(user, own.number);
  });
}

std::vector<ElementId> Flows::getRunsAndFittings(const QynSystem& system) {
  std::vector<ConnectorId> ends = system.getMembers();
  if (system.getBaseEquipment()) ends.push_back(system.base);
  std::set<const Network*> met;
  std::set<ElementId> all;
  for (const ConnectorId& c : ends) {
    const Place at = find(*document_.find(c.ownerId), c.number);
    // A network without a source counts, as members may be joined to runs before anything feeds
    // them; one that another system feeds does not.
    if (!at.network || !met.insert(at.network).second ||
        (at.network->isFed() && !(at.network->systemId == system.id())))
      continue;
    for (const Network::Node& n : at.network->nodes)
      if (n.number == kWhole) all.insert(n.ownerId);
  }
  return {all.begin(), all.end()};
}

bool Flows::areJointsClosed(const Network& network) const {
  return std::all_of(network.nodes.begin(), network.nodes.end(), [&](const Network::Node& n) {
    const Element& e = *document_.find(n.ownerId);
    for (const Connector& c : ConnectorOwner::find(e)->getConnectors())
      if (n.number == kWhole || n.number == c.number)
        for (const ConnectorId& to : getJoined(e, c.number))
          if (!meet(e, c.number, to)) return false;
    return true;
  });
}
bool Flows::isWellConnected(const QynSystem& system) {
  const Element* base = system.getBaseEquipment();
  const std::vector<ConnectorId> members = system.getMembers();
  const Network* network = base ? find(*base, system.base.number).network : nullptr;
  // known is enough for the members, as find has just seen to the network of the base: a member
  // without a place in it is not connected. It also drops nothing, so the pointer holds through
  // the whole test.
  return network && !members.empty() &&
         std::all_of(
             members.begin(), members.end(),
             [&](const ConnectorId& c) { return known(*document_.find(c.ownerId), c.number).network == network; }) &&
         areJointsClosed(*network);
}

double Flows::getStaticPressure(const QynSystem& system) {
  const Element* base = system.getBaseEquipment();
  Network* network = base ? find(*base, system.base.number).network : nullptr;
  if (!network) return 0;
  // Worked out once and kept until settle or changed resets it.
  if (!network->lost) network->lost = lossOnWorstWay(*network);
  return *network->lost;
}

// What is lost from the source to each node, and in that up to each of its connectors.
double Flows::lossOnWorstWay(const Network& network) {
  double worst = 0;
  std::vector<double> lost(network.nodes.size());
  // Parents come first, so what is lost up to a node is complete when its turn comes, and each
  // child starts from it.
  for (std::size_t i = 0; i < network.nodes.size(); ++i) {
    const Network::Node& n = network.nodes[i];
    const Element& e = *document_.find(n.ownerId);
    const Run* run = cast<Run>(&e);
    if (n.number != kWhole && i > 0) lost[i] += valueAt<double>(e, *Connector::find(e, n.number), Saying::PressureDrop);
    worst = std::max(worst, lost[i]);
    std::vector<std::pair<double, double>> along{
        {0, 0}};  // of a run: feet from its start, and what is lost up to there
    if (run)
      for (const Stretch& s : getStretches(*run))
        along.emplace_back(s.to, along.back().second + streamIn(*run, s.flow).lossPerFoot * (s.to - s.from));
    const auto lostAt = [&](int connector) {
      const double place = alongOf(*run, connector);
      // Stretches end at each exit and at the entrance, so the first entry at or just before the
      // place holds the loss up to it; -1 sorts below any loss at the same place. With 0 at 0, 0.8
      // at 4 and 1.1 at 10, an exit at 4 costs 0.8 from an entrance at 0, and 1.1 - 0.8 = 0.3 from
      // one at 10.
      auto at = std::lower_bound(along.begin(), along.end(), std::pair(place - geo::kNear, -1.0));
      return at == along.end() ? along.back().second : at->second;
    };
    for (int c = n.firstChild; c < n.firstChild + n.children; ++c) {
      const Network::Node& next = network.nodes[std::size_t(c)];
      lost[std::size_t(c)] = lost[i];
      if (run) lost[std::size_t(c)] += std::abs(lostAt(next.exit) - (n.entrance < 0 ? 0 : lostAt(n.entrance)));
      else if (n.number == kWhole) {
        const Connector& exit = *Connector::find(e, next.exit);
        lost[std::size_t(c)] += lossAt(e, exit, n.entrance, flowBehind(network, c), fluidOf(e, exit));
      }
    }
    if (run && n.children == 0) worst = std::max(worst, lost[i] + along.back().second);
  }
  return worst;
}

}  // namespace Vantrel::Engine
