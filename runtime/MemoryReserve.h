// Memory that is kept back, so that what has begun can still end when there is no more: a roll-back, an undo, a
// message.
#pragma once

namespace Vantrel::MemoryReserve {

void keep();       // from now on; new gives it up when there is nothing else
bool isTouched();  // nothing new should begin now. Asks whether there is enough again
void release();

}  // namespace Vantrel::MemoryReserve
