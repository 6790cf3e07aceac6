/*
 * Recycles cells through one locked list: the one given back last is handed out first.
 */
#include "foundation/Ownership.h"
#include <mutex>

namespace Vantrel {

static constinit std::mutex mutex;  // objects may die on any thread

ReferenceableClass::Cell* ReferenceableClass::takeCell() {
  const std::lock_guard lock(mutex);
  return spare_ ? std::exchange(spare_, spare_->next) : new Cell;
}

// Frees nothing; life has gone up before the cell can be taken again.
void ReferenceableClass::giveBack(Cell* cell) {
  const std::lock_guard lock(mutex);
  ++cell->life;
  cell->next = std::exchange(spare_, cell);
}

}  // namespace Vantrel
