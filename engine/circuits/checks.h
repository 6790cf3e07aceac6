// What nobody can have meant of circuits: more than their breaker bears, no panel, a voltage that the panel does not
// have, no wire that would do.
#pragma once

namespace Vantrel::Engine {

class ADocument;
void checkCircuits(ADocument& document);  // those that the open transaction has changed, or what they feed

}  // namespace Vantrel::Engine
