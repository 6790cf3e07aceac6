// What programs that calculate a building's energy give back.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// Reads a gbXML file that was written by exportGbxml and has been worked on since: the spaces of the model get the
// loads and the airflows that were calculated for them, and what somebody has changed there of their people, lights,
// devices and conditions. Rooms, surfaces and openings stay as they are. Failed: it tells nothing of a space of this
// model; the journal says so. What is no such file is refused as a whole with an InvalidDataStreamException.
Err importGbxml(ADocument& document, const std::string& path);

}  // namespace Vantrel::Engine
