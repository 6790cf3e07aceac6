// Outlines that are turned inside out, because what holds their lines has pushed these past each other.
#pragma once
#include <cstddef>

namespace Vantrel::Engine {

class ADocument;

// Notes it in each sketch of which lines were moved since that position in the document's log: from then on nothing is
// made of it, until they are pushed back.
void noteTurnedOutlines(ADocument& document, std::size_t since);

}  // namespace Vantrel::Engine
