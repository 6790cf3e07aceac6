// Families that are drawn as a file shows them get a connector for each port that it has there.
#pragma once
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcplans/IFCPorts.h"

namespace Vantrel::Engine {

// Whether a type has a connector wherever there is a port.
bool hasConnectorsAt(const FamilySymbol& type, std::span<const IFCPort> ports, const geo::Trf& toFamily, bool mirrors);
struct IFCEnds {
  std::span<const IFCPort> ports{};
  PartType part = PartType::Normal;  // of what is built into runs, its connectors say so
};
void drawConnectors(ADocument& family, const IFCEnds& ends, const geo::Trf& toFamily);
PartType partOf(const IFCKind& kind);  // a board, a transformer
// The same for all whose ports lie alike in these axes.
std::string describePorts(std::span<const IFCPort> ports, const geo::Trf& to);

// What the file says of a connector, and differs from what that says itself now.
void eachToldValue(const IFCPort& port, FunctionRef<ParameterValue(BuiltInParameter id)> now,
                   FunctionRef<void(BuiltInParameter id, const ParameterValue& value)> give);

}  // namespace Vantrel::Engine
