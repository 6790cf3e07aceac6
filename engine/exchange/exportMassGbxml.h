// Zones of masses for programs that calculate their energy.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

struct MassGBXMLExportOptions {
  std::vector<ElementId> massZoneIds;
  std::vector<ElementId> massIds{};  // these give shade
};
// Failed: nothing is written, and the journal says why.
Err exportMassGbxml(const ADocument& document, const MassGBXMLExportOptions& options, const std::string& path);

}  // namespace Vantrel::Engine
