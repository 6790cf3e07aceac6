// Connectors and systems as files have them. Both ways know these words.
#pragma once
#include <string>
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

// Sets of properties: what connectors, systems, circuits and their panels say of themselves.
inline constexpr const char *kConnectorSet = "Connector", *kSystemSet = "System", *kCircuitSet = "Circuit";

// What flows, lies or leads there, as later versions of the schema call it: "DUCT". Empty: nobody knows.
std::string wordOf(Domain domain);
Domain domainCalled(std::string word);  // in whatever case

// What a port was called in the file from which it came: IFCIds::ports has a line for each of an element.
struct IFCPortId {
  int number = 0;  // of the connector
  std::string guid{}, name{};
};
void addPortId(std::string& lines, const IFCPortId& id);
std::optional<IFCPortId> findPortId(const std::string& lines, int number);

}  // namespace Vantrel::Engine
