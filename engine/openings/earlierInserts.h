// Doors, windows and openings in files of earlier versions count from the foot of their wall, and lamps from its
// middle.
#pragma once

namespace Vantrel::Engine {

class ADocument;

void bringInsertsUpToDate(ADocument& document);  // in a transaction of its own, where there are such

}  // namespace Vantrel::Engine
