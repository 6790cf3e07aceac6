// What people sketch as one line. Where others cross it, it may be cut, and its id stays with one of the pieces: who
// names that means all of the line.
#pragma once
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

// The pieces of a placeholder's line, from its start on. They are joined past a main, or by the cross that has come
// there since; at all else, as a damper or a machine, the line ends.
std::vector<const Run*> piecesOf(const Run& placeholder);

}  // namespace Vantrel::Engine
