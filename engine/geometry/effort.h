// How much has been compared on this thread. Whoever works for a file from outside can tell by it, on any machine
// alike, when that asks for too much.
#pragma once
#include <cstdint>

namespace Vantrel::Engine::geo {

inline thread_local std::int64_t effort = 0;  // pairs of lines, or what takes about as long

}  // namespace Vantrel::Engine::geo
