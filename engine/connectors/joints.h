// What elements say of their connectors, and to which others these are joined.
#pragma once
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

ParameterValue getValue(const Element& owner, const Connector& connector, BuiltInParameter id);
Err setValue(const Element& owner, const Connector& connector, BuiltInParameter id, const ParameterValue& value);

// The system into which somebody has put a connector; invalid: nobody has.
ElementId getSystemId(const Element& owner, int number);
void setSystemId(const Element& owner, int number, ElementId systemId);

// --- joined to each other, as both sides know

std::vector<ConnectorId> getJoined(const Element& owner, int number);  // those that are there
inline bool isJoined(const Element& owner, int number) { return !getJoined(owner, number).empty(); }
bool hasLostJoint(const Element& owner, int number);  // it was joined to what is deleted now, and to nothing else
// Ducts and pipes lead from one to one other; any number of wires may meet. Refuses what is taken.
Err join(const Element& one, int number, const Element& other, int otherNumber);
void separate(const Element& one, int number, const Element& other, int otherNumber);
// The joints, values and systems of one connector are another one's from now on, and all that is joined knows it.
struct Heir {
  int number, heir;  // below 0: nobody takes over, and what was joined there is free
};
void handOver(const Element& owner, const std::vector<Heir>& heirs);
bool meet(const Element& one, int number,
          const ConnectorId& to);  // they lie in one place, as all that is joined should

// Warns of those that do not meet any more, where elements have changed in these fields.
void warnOfOpenJoints(ADocument& document, FieldSet (*places)(const ARuntimeClass& c));

}  // namespace Vantrel::Engine
