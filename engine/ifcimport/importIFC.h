// Buildings that come as IFC files.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// Fills an empty document with what an IFC2X3 file tells of a building: its site, storeys, walls with their layers and
// all that stands in them, slabs, flat roofs, columns and rooms. They become elements of their own kind, which can be
// worked on. What can be none is left out; the journal says how much of each kind. Unfit: it is no such file.
Err importIFC(ADocument& document, const std::string& path);

}  // namespace Vantrel::Engine
