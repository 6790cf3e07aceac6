// The memory of elements. Those of one size lie side by side in blocks, in the order in which they were made: walks
// over many of them wait less for it than when each is wherever the heap has room. Empty blocks wait for the next
// elements, as of the next transaction: their pages would cost more than all the rest if they were fresh each time. But
// there are never more of them than half of those in use.
#include <cstdint>
#include <mutex>
#include <new>
#include "engine/elements/Element.h"
#include "foundation/sanitized.h"

namespace Vantrel::Engine {

namespace {

constexpr std::size_t kStep = alignof(std::max_align_t), kLargest = 2048;  // what is larger has memory of its own
constexpr std::size_t kBlock = 1 << 16;       // the address of a block is a multiple of it: so elements find theirs
constexpr std::size_t kEnd = kBlock - kStep;  // the heap's own note on the next one fits in between

struct Spare {
  Spare* next;
};
struct alignas(kStep) Block {
  Block *before = nullptr, *after = nullptr;  // of those with room for the same size
  Spare* spare = nullptr;                     // places that elements have left
  std::uint32_t taken = sizeof(Block);        // what lies behind was never used
  std::uint32_t elements = 0;

  static Block& of(void* element) {
    return *reinterpret_cast<Block*>(reinterpret_cast<std::uintptr_t>(element) / kBlock * kBlock);
  }
  bool hasRoom(std::size_t size) const { return spare || taken + size <= kEnd; }
  void* take(std::size_t size) {
    ++elements;
    if (spare) return std::exchange(spare, spare->next);
    return reinterpret_cast<char*>(this) + std::exchange(taken, taken + size);
  }
};

constinit Block* withRoom[kLargest / kStep + 1]{};  // the first one for each size
constinit Block* empty = nullptr;                   // the first one
constinit std::size_t countOfUsed = 0, countOfEmpty = 0;

Block& takeBlock() {
  void* const memory = empty ? std::exchange(empty, empty->after) : ::operator new(kEnd, std::align_val_t(kBlock));
  if (countOfEmpty > 0) --countOfEmpty;
  ++countOfUsed;
  return *new (memory) Block;
}
void giveBack(Block& block) {
  block.after = std::exchange(empty, &block);
  ++countOfEmpty;
  --countOfUsed;
  for (; countOfEmpty > countOfUsed / 2; --countOfEmpty)
    ::operator delete(std::exchange(empty, empty->after), std::align_val_t(kBlock));
}

void enlist(Block*& first, Block& block) {
  block.before = nullptr;
  block.after = first;
  if (first) first->before = &block;
  first = &block;
}
void strikeOff(Block*& first, Block& block) {
  (block.before ? block.before->after : first) = block.after;
  if (block.after) block.after->before = block.before;
}

constexpr std::size_t rounded(std::size_t size) { return (size + kStep - 1) / kStep * kStep; }

// While no application runs, elements may be made and die on any thread. A program with a single one needs no lock.
std::unique_lock<std::mutex> lock() {
  static constinit std::mutex mutex;
  return __libc_single_threaded ? std::unique_lock<std::mutex>() : std::unique_lock(mutex);
}

}  // namespace

void* Element::operator new(std::size_t size) {
  size = rounded(size);
  if (kIsSanitized || size > kLargest) return ::operator new(size);
  const auto alone = lock();
  Block*& first = withRoom[size / kStep];
  if (!first) enlist(first, takeBlock());
  Block& block = *first;
  void* const memory = block.take(size);
  if (!block.hasRoom(size)) strikeOff(first, block);
  return memory;
}

void Element::operator delete(void* memory, std::size_t size) {
  size = rounded(size);
  if (kIsSanitized || size > kLargest) return ::operator delete(memory);
  const auto alone = lock();
  Block& block = Block::of(memory);
  Block*& first = withRoom[size / kStep];
  if (!block.hasRoom(size)) enlist(first, block);
  block.spare = new (memory) Spare{block.spare};
  if (--block.elements > 0) return;
  strikeOff(first, block);
  giveBack(block);
}

}  // namespace Vantrel::Engine
