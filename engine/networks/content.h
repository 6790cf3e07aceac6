// What new projects know of ducts, pipes, trays and their systems.
#pragma once

namespace Vantrel::Engine {

class ADocument;
void addNetworkContent(ADocument& document);  // after its units

}  // namespace Vantrel::Engine
