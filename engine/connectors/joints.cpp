/*
 * Keeps what is recorded on single connectors of an element (values, systems and joints) in the
 * owner's ownConnectors, under the connector's number. Reads go through ownOf, which finds nothing
 * where nothing was ever written; writes go through editOwn, which opens the element for change
 * and adds the record if needed. A joint is recorded on both sides, so join, separate and handOver
 * edit both elements. A record can outlast the element it points to, so getJoined checks each end
 * before the others rely on it.
 */
#include "engine/connectors/joints.h"
#include "engine/document/FailureMessage.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

const Connector::Value* Connector::find(BuiltInParameter id) const {
  const auto found = std::find_if(values.begin(), values.end(), [&](const Value& v) { return v.parameterId == id; });
  return found == values.end() ? nullptr : &*found;
}
// Null both when the element is no owner of connectors and when none of its connectors bears that
// number.
const Connector* Connector::find(const Element& owner, int number) {
  const ConnectorOwner* element = ConnectorOwner::find(owner);
  if (!element) return nullptr;
  const std::span<const Connector> all = element->getConnectors();
  const auto found = std::find_if(all.begin(), all.end(), [&](const Connector& c) { return c.number == number; });
  return found == all.end() ? nullptr : &*found;
}

// Null when nothing has been recorded for that number. The owner must be one that
// ConnectorOwner::find knows, as its result is used unchecked.
static const OwnConnector* ownOf(const Element& owner, int number) {
  const auto& all = ConnectorOwner::find(owner)->ownConnectors;
  const auto found = std::find_if(all.begin(), all.end(), [&](const OwnConnector& c) { return c.number == number; });
  return found == all.end() ? nullptr : found;
}
// To be written at once: the next change may move it.
static OwnConnector& editOwn(const Element& owner, int number) {
  auto& all = dynamic_cast<ConnectorOwner&>(*owner.document().edit(owner)).ownConnectors;
  // ownOf gives read access only, so its result is turned into an index into the list that may be
  // written.
  if (const OwnConnector* known = ownOf(owner, number)) return all[int(known - all.begin())];
  return all.appendOne({number});
}

// --- values

ParameterValue getValue(const Element& owner, const Connector& connector, BuiltInParameter id) {
  // What is recorded on the connector itself goes before what its owner gives.
  if (const OwnConnector* own = ownOf(owner, connector.number))
    if (const auto value = own->values->find(id); value != own->values->end()) return value->second;
  const auto given = ConnectorOwner::find(owner)->give(connector, id);
  return given ? given->value : ParameterValue();
}

// Only a value that the owner gives can be set, and only to one of the same type. If a parameter
// drives it, that parameter is written and nothing is recorded here.
Err setValue(const Element& owner, const Connector& connector, BuiltInParameter id, const ParameterValue& value) {
  const ConnectorOwner& own = *ConnectorOwner::find(owner);
  const auto given = own.give(connector, id);
  if (!given || given->value.index() != value.index()) return Err::Failed;
  if (!(given->driverId == ElementId())) {
    if (!own.canDrive(given->driverId)) return Err::Failed;
    // A number is divided by the share on its way to the driver: with a share of 0.5, setting 2
    // writes 4. Other types pass unchanged.
    const double* number = given->share == 1 ? nullptr : std::get_if<double>(&value);
    return setParameterValue(owner, given->driverId, number ? ParameterValue(*number / given->share) : value);
  }
  // An equal value is not written, so the element is not opened for change.
  if (!almostEqual(getValue(owner, connector, id), value))
    editOwn(owner, connector.number).values.change([&](auto& values) { values[id] = value; });
  return Err::None;
}

ElementId getSystemId(const Element& owner, int number) {
  const OwnConnector* own = ownOf(owner, number);
  return own ? own->systemId : ElementId();
}
void setSystemId(const Element& owner, int number, ElementId systemId) {
  if (!(getSystemId(owner, number) == systemId)) editOwn(owner, number).systemId = systemId;
}

// --- joints

std::vector<ConnectorId> getJoined(const Element& owner, int number) {
  // Ends whose element or connector is gone are skipped but stay recorded, which is how
  // hasLostJoint can tell a lost joint from none.
  std::vector<ConnectorId> there;
  if (const OwnConnector* own = ownOf(owner, number))
    for (const ConnectorId& other : own->joined)
      if (const Element* e = owner.document().find(other.ownerId); e && Connector::find(*e, other.number))
        there.push_back(other);
  return there;
}

bool hasLostJoint(const Element& owner, int number) {
  const OwnConnector* own = ownOf(owner, number);
  return own && !own->joined.empty() && !isJoined(owner, number);
}

// Since isJoined counts only ends that exist, a duct or pipe connector whose partner was deleted
// is free again.
static bool isTaken(const Element& owner, int number) {
  const Domain domain = Connector::find(owner, number)->domain;
  return (domain == Domain::DomainHvac || domain == Domain::DomainPiping) && isJoined(owner, number);
}
static void note(const Element& owner, int number, const ConnectorId& other) {
  OwnConnector& own = editOwn(owner, number);
  // Ends with an invalid owner are cleared only when a new joint is made; until then they count
  // for hasLostJoint.
  own.joined.removeIf([](const ConnectorId& gone) { return gone.ownerId == ElementId(); });
  own.joined.appendOne(other);
}
static void forget(const Element& owner, int number, const ConnectorId& other) {
  editOwn(owner, number).joined.removeIf([&](const ConnectorId& known) { return known == other; });
}

Err join(const Element& one, int number, const Element& other, int otherNumber) {
  // Both ends are checked before either is written, so a refusal leaves both unchanged.
  if (isTaken(one, number) || isTaken(other, otherNumber)) return Err::Failed;
  note(one, number, {other.id(), otherNumber});
  note(other, otherNumber, {one.id(), number});
  return Err::None;
}
void separate(const Element& one, int number, const Element& other, int otherNumber) {
  forget(one, number, {other.id(), otherNumber});
  forget(other, otherNumber, {one.id(), number});
}

void handOver(const Element& owner, const std::vector<Heir>& heirs) {
  ADocument& document = owner.document();
  // Numbers without an entry stay: with {1, 2} and {3, -1}, the record at 1 moves to 2, that at 3
  // is dropped and that at 4 stays. Each old number is mapped once, so two connectors can also
  // swap.
  const auto heirOf = [&](int number) {
    const auto found = std::find_if(heirs.begin(), heirs.end(), [&](const Heir& h) { return h.number == number; });
    return found == heirs.end() ? number : found->heir;
  };
  kvx::set<ElementId> others;
  Arr<OwnConnector> all;
  for (OwnConnector own : ConnectorOwner::find(owner)->ownConnectors) {
    // Gathered before the record may be dropped, as what was joined to a connector without an heir
    // must forget it too.
    for (const ConnectorId& to : own.joined) others.insert(to.ownerId);
    own.number = heirOf(own.number);
    if (own.number >= 0) all.appendOne(std::move(own));
  }
  // An owner joined to itself is among the others, so its new list must be in place before the
  // loop below renumbers the ends.
  dynamic_cast<ConnectorOwner&>(*document.edit(owner)).ownConnectors = std::move(all);
  for (const ElementId id : others) {
    const Element* other = document.find(id);
    if (!other || !ConnectorOwner::find(*other)) continue;
    for (OwnConnector& own : dynamic_cast<ConnectorOwner&>(*document.edit(*other)).ownConnectors) {
      for (ConnectorId& to : own.joined)
        if (to.ownerId == owner.id()) to.number = heirOf(to.number);
      own.joined.removeIf([&](const ConnectorId& to) { return to.ownerId == owner.id() && to.number < 0; });
    }
  }
}

// Compares the origins only, not the directions. Both connectors must exist, as those from
// getJoined do.
bool meet(const Element& one, int number, const ConnectorId& to) {
  const auto placeOf = [](const Element& e, int number) {
    return ConnectorOwner::find(e)->placeOf(*Connector::find(e, number)).origin;
  };
  return near(placeOf(one, number), placeOf(*one.document().find(to.ownerId), to.number), geo::kShortCurve);
}
void warnOfOpenJoints(ADocument& document, FieldSet (*places)(const ARuntimeClass& c)) {
  kvx::set<std::pair<ElementId, ElementId>> known;
  document.eachChanged(places, [&](const Element& e, bool) {
    for (const OwnConnector& own : ConnectorOwner::find(e)->ownConnectors) {
      const Connector* connector = own.joined.empty() ? nullptr : Connector::find(e, own.number);
      if (!connector || connector->domain == Domain::DomainElectrical) continue;  // a wire lies lower than its lamp
      for (const ConnectorId& to : getJoined(e, own.number)) {
        const Element& other = *document.find(to.ownerId);
        // Only pairs that do not meet enter the set. minmax orders the ids, so 5 with 9 and 9 with
        // 5 are one pair and get one warning, however many joints are open between them.
        if (meet(e, own.number, to) || !known.insert(std::minmax(e.id(), other.id())).second) continue;
        document.postFailure(FailureMessage(BuiltInFailures::ConnectorFailures::NotWellConnected)
                                 .setFailingElements({e.id(), other.id()}));
      }
    }
  });
}

}  // namespace Vantrel::Engine
