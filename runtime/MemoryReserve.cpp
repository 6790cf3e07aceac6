#include "runtime/MemoryReserve.h"
#include <atomic>
#include <cstdlib>
#include <new>
#include <utility>

namespace Vantrel::MemoryReserve {

// Many blocks, which also fit into what others have left free between their own. Nobody writes to them: they take up
// addresses, and next to no memory.
struct Block {
  Block* next;
};
static constexpr std::size_t kBlocks = 64, kSize = 1 << 20;
static std::atomic<Block*> kept = nullptr;
constinit std::atomic<bool> isGone = false;

static void giveBack(Block* first) {
  while (first) std::free(std::exchange(first, first->next));
}
static Block* take() {  // null: there is not enough
  Block* first = nullptr;
  for (std::size_t i = 0; i < kBlocks; ++i) {
    void* const memory = std::malloc(kSize);
    if (!memory) return giveBack(first), nullptr;
    first = new (memory) Block{first};
  }
  return first;
}

static void giveUp() {
  Block* const reserve = kept.exchange(nullptr);
  if (!reserve) throw std::bad_alloc();
  isGone = true;
  giveBack(reserve);
}

bool takeAgain() {
  if (!kept) kept = take();
  isGone = !kept;
  return kept;
}
void keep() {
  takeAgain();
  std::set_new_handler(giveUp);
}
void release() {
  isGone = false;
  std::set_new_handler(nullptr);
  giveBack(kept.exchange(nullptr));
}

}  // namespace Vantrel::MemoryReserve
