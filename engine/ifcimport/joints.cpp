// What is joined in an IFC file is joined here: each port is a connector of what its element has become.
#include "engine/connectors/joints.h"
#include <algorithm>
#include "engine/ifcimport/connectors.h"
#include "engine/ifcimport/IFCServices.h"
#include "engine/networks/Run.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

static constexpr double kApart = 0.05;  // ports lie so far from their connectors at most, in feet

static int connectorAt(const Element& e, const IFCPort& port, const std::set<int>& taken) {  // -1: there is none
  const ConnectorOwner* owner = ConnectorOwner::find(e);
  int best = -1;
  double least = kApart;
  for (const Connector& c : owner->getConnectors()) {
    if (c.domain != port.domain || c.kind != ConnectorType::End || taken.contains(c.number)) continue;
    const double away = port.isMissing ? 0 : distance(owner->placeOf(c).origin, port.place.origin);
    if (away < least) least = away, best = c.number;
  }
  return best;
}

// What each of them has by itself: so much air, such a load.
static void takeValues(const Element& e, int number, const IFCPort& port) {
  const Connector& c = *Connector::find(e, number);
  const auto now = [&](BuiltInParameter id) { return getValue(e, c, id); };
  eachToldValue(port, now, [&](BuiltInParameter id, const ParameterValue& value) {
    if (id != QYN_ELEC_LOAD_CLASSIFICATION) setValue(e, c, id, value);
  });
}

void IFCServices::findConnectors() {
  for (const auto& [product, own] : ports_.all()) {
    const Element* e = in_.ledger.findMade<Element>(product);
    if (!e || !ConnectorOwner::find(*e)) continue;
    std::set<int> taken;
    in_.ledger.attempt([&] {
      for (const IFCPort& port : own) {
        const int number = connectorAt(*e, port, taken);
        if (number < 0) continue;
        taken.insert(number);
        connectors_[port.handle] = {e->id(), number};
        if (!cast<Run>(e)) takeValues(*e, number, port);
      }
      return e->id();
    });
  }
}

// Where others say nothing of it, what is joined is as wide as the run there.
static void takeSizeOf(const Run& run, int end, const Element& other, int number) {
  const Connector &own = *Connector::find(run, end), &there = *Connector::find(other, number);
  for (const auto id : {CONNECTOR_PROFILE_TYPE, CONNECTOR_RADIUS, CONNECTOR_WIDTH, CONNECTOR_HEIGHT}) {
    const ParameterValue value = getValue(run, own, id);
    if (value.index() != 0 && !almostEqual(value, getValue(other, there, id))) setValue(other, there, id, value);
  }
}

// Invalid: neither of them is a connector that can be joined.
ElementId IFCServices::joinPorts(const IFCPort& one, const IFCPort& other) {
  std::array<ConnectorId, 2> ends;
  const std::array sides{&one, &other};
  for (std::size_t i : {0, 1})
    if (const auto known = connectors_.find(sides[i]->handle); known != connectors_.end()) ends[i] = known->second;
  for (std::size_t i : {0, 1}) {  // on the side of a run, where something branches off
    const Run* run = in_.ledger.findMade<Run>(ports_.ownerOf(sides[i]->handle));
    if (!(ends[i].ownerId == ElementId()) || !run || ends[1 - i].ownerId == ElementId()) continue;
    ends[i] = {run->id(), document_.edit(*run)->addTap()};
    connectors_[sides[i]->handle] = ends[i];
  }
  const Element *a = document_.find(ends[0].ownerId), *b = document_.find(ends[1].ownerId);
  if (!a || !b || a == b || join(*a, ends[0].number, *b, ends[1].number) != Err::None) return {};
  for (std::size_t i : {0, 1})
    if (const Run* run = document_.find<Run>(ends[i].ownerId); run && ends[i].number < 2 && sides[1 - i]->told.empty())
      if (const Element& beside = *document_.find(ends[1 - i].ownerId); !cast<Run>(&beside))
        takeSizeOf(*run, ends[i].number, beside, ends[1 - i].number);
  return a->id();
}

void IFCServices::importJoints() {
  for (const auto& [a, b] : ports_.joints()) {
    const IFCPort *one = ports_.find(a), *other = ports_.find(b);
    const bool isJoined = one && other && in_.ledger.attempt([&] { return joinPorts(*one, *other); }) != ElementId();
    if (!isJoined) ++openJoints_;
  }
}

// Of things that are there. All others have gone with theirs.
void IFCServices::refusePorts() {
  for (const IFCAnyHandle& port : from_.all("IfcPort")) {
    if (connectors_.contains(port) || !in_.ledger.isMade(ports_.ownerOf(port))) continue;
    const IFCPort* known = ports_.find(port);
    in_.ledger.refuse(port, !known                                     ? "Its place is lost."
                            : known->domain == Domain::DomainUndefined ? "Nobody knows what flows there."
                                                                       : "What it belongs to has no connector there.");
  }
}

}  // namespace Vantrel::Engine
