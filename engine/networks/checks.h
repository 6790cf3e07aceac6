// What nobody can have meant of networks: ends that lead nowhere, sizes that differ at a joint, air and water that
// would have to flow against a connector's direction.
#pragma once

namespace Vantrel::Engine {

class ADocument;
void checkNetworks(ADocument& document);  // what the open transaction has changed

}  // namespace Vantrel::Engine
