#pragma once

namespace Vantrel::Engine {

class ADocument;

// Warns of what the open transaction has done that nobody can have meant. It looks only at what has changed, and asks
// first whether anything has that matters.
void checkChanges(ADocument& document);

}  // namespace Vantrel::Engine
