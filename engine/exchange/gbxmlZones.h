// What gbXML files say of how a building is used: when people are there, and what heats, cools and ventilates which
// spaces.
#pragma once
#include <string>

namespace Vantrel::Engine {

class ADocument;
class XmlWriter;
struct EnergyModel;
struct EnergySpace;

// Spaces of building services have zones; all else is one.
std::string gbxmlZoneIdOf(const ADocument& document, const EnergySpace& space);
void writeOperation(XmlWriter& to, const ADocument& document, const EnergyModel& model);

}  // namespace Vantrel::Engine
