// The building for programs that calculate its energy.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

struct EnergyModel;

// A gbXML file in feet, with the spaces, the surfaces between them and their doors and windows, as the project's energy
// settings ask for it. Failed: no space is enclosed; then no file is written, and the journal says why.
Err exportGbxml(const ADocument& document, const std::string& path);
Err exportGbxml(const ADocument& document, const EnergyModel& model, const std::string& path);

}  // namespace Vantrel::Engine
