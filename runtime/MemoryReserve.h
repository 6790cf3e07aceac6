// Memory that is kept back, so that what has begun can still end when there is no more: a roll-back, an undo, a
// message.
#pragma once
#include <atomic>

namespace Vantrel::MemoryReserve {

extern std::atomic<bool> isGone;  // somebody needed it
bool takeAgain();                 // false: there is still not enough

void keep();  // from now on; new gives it up when there is nothing else
void release();
inline bool isTouched() { return isGone && !takeAgain(); }  // nothing new should begin now

}  // namespace Vantrel::MemoryReserve
