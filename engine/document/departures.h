// Who has looked an element up finds it where it was, as long as none has left its place in a document since.
#pragma once
#include <cstdint>

namespace Vantrel::Engine {

extern std::uint64_t departures;  // those that may have been: it never stays the same when there was one

}  // namespace Vantrel::Engine
