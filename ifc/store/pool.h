// Memory for many small things that live and die together.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <new>

// Takes blocks of a fixed size and cuts pieces off the current one. Pieces are not freed singly,
// but by Free(), Reset() or the end of the pool, and no destructors run for what was placed in
// them.
class IfcPool {
public:
  explicit IfcPool(std::uint64_t blockSize) : blockSize_(blockSize > sizeof(Block) ? blockSize : 10000) {}
  IfcPool(const IfcPool&) = delete;
  IfcPool& operator=(const IfcPool&) = delete;
  ~IfcPool() { Free(); }

  void* Alloc(std::uint64_t bytes) {  // at a multiple of 8
    // Keeps the rounding and the added header below from overflowing.
    if (bytes > PTRDIFF_MAX) throw std::bad_alloc();
    // 13 becomes 20 / 8 * 8 = 16.
    bytes = (bytes + 7) / 8 * 8;
    if (!current_ || (bytes > current_->left && bytes <= blockSize_ - sizeof(Block)))
      current_ = add(blockSize_, current_);
    Block* block = current_;
    // Goes behind the current block, whose remaining space stays in use.
    if (bytes > block->left) block = current_->previous = add(bytes + sizeof(Block), current_->previous);  // of its own
    void* const taken = block->next;
    block->next += bytes;
    block->left -= bytes;
    return taken;
  }
  char* StrDup(const char* text) {
    const std::size_t bytes = std::strlen(text ? text : "") + 1;
    return static_cast<char*>(std::memcpy(Alloc(bytes), text ? text : "", bytes));
  }

  void Free() { free(current_); }
  void Reset() {  // keeps a block for what comes next
    if (!current_) return;
    free(current_->previous);
    current_->next = reinterpret_cast<std::byte*>(current_ + 1);
    // current_ is never an oversized block, so its size is known here.
    current_->left = blockSize_ - sizeof(Block);
  }

private:
  struct Block {  // its space stands behind it
    Block* previous;
    std::byte* next;
    std::uint64_t left;
  };

  static Block* add(std::uint64_t size, Block* previous) {
    auto* const memory = static_cast<std::byte*>(::operator new(size));
    return new (memory) Block{previous, memory + sizeof(Block), size - sizeof(Block)};
  }
  // Leaves the pointer null, so that the pool can be used again.
  static void free(Block*& newest) {
    while (newest) {
      Block* const previous = newest->previous;
      ::operator delete(newest);
      newest = previous;
    }
  }

  std::uint64_t blockSize_;
  Block* current_ = nullptr;
};
