// What is looked at when a transaction ends, besides what fails.
#pragma once

namespace Vantrel::Engine {

class ADocument;

// Warns of what the open transaction has done that nobody can have meant. Marks are looked at here; all else the
// elements check about themselves: see Element::getChecks.
void checkChanges(ADocument& document);

}  // namespace Vantrel::Engine
