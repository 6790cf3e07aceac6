#include "runtime/MemoryReserve.h"
#include <atomic>
#include <cstdlib>
#include <new>

namespace Vantrel::MemoryReserve {

static constexpr std::size_t kSize = 64 << 20;  // nobody writes to it: it takes up addresses, and no memory
static std::atomic<void*> kept = nullptr;
static constinit bool keeping = false;

static void giveUp() {
  void* const reserve = kept.exchange(nullptr);
  if (!reserve) throw std::bad_alloc();
  std::free(reserve);
}

void keep() {
  keeping = true;
  if (!kept) kept = std::malloc(kSize);
  std::set_new_handler(giveUp);
}
bool isTouched() {
  if (kept || !keeping) return false;
  kept = std::malloc(kSize);
  return !kept;
}
void release() {
  keeping = false;
  std::set_new_handler(nullptr);
  std::free(kept.exchange(nullptr));
}

}  // namespace Vantrel::MemoryReserve
