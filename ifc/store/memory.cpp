#include "ifc/store/memory.h"
#include <sys/mman.h>
#include <chrono>
#include "ifc/store/scratch.h"

namespace ifc {

static constexpr std::size_t hugePage = std::size_t(1) << 21;

void* takePages(std::size_t bytes) {
  if (bytes < hugePage) return ::operator new(bytes);
  void* const mapped = ::mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (mapped == MAP_FAILED) throw std::bad_alloc();
  ::madvise(mapped, bytes, MADV_HUGEPAGE);
  return mapped;
}
void givePages(void* pages, std::size_t bytes) {
  if (bytes < hugePage) ::operator delete(pages);
  else ::munmap(pages, bytes);
}

void Memory::trim() {
  constexpr std::uintptr_t page = 4096;
  std::byte* const unused = next_ + (-reinterpret_cast<std::uintptr_t>(next_) & (page - 1));
  if (unused < end_) ::madvise(unused, end_ - unused, MADV_DONTNEED);
}

void Memory::clear() {
  drop();
  for (const Chunk& c : chunks_) ::munmap(c.data, c.size);
  chunks_.clear();
  next_ = end_ = nullptr;
  free_ = {};
  reusable_ = 0;
}

void* Memory::takeOther(std::size_t bytes) {
  if (oneByOne_) {
    loose_.reserve(loose_.size() + 1);
    void* const block = std::malloc(bytes);
    if (!block) throw std::bad_alloc();
    loose_.push_back(block);
    return block;
  }
  if (const std::size_t words = bytes / 8; words < free_.size() && free_[words]) {
    --reusable_;
    return std::exchange(free_[words], free_[words]->next);
  }
  return takeNext(bytes);
}

void* Memory::takeFromNewPart(std::size_t bytes) {
  const bool large = bytes > step - header;  // gets a chunk of its own
  if (!large && bytes > std::size_t(end_ - next_) && reinterpret_cast<std::uintptr_t>(end_) % chunkSize) extend();
  if (bytes <= std::size_t(end_ - next_)) return std::exchange(next_, next_ + bytes);
  std::byte* chunk = map(large ? (header + bytes + chunkSize - 1) & ~(chunkSize - 1) : chunkSize);
  const std::uint64_t number = chunks_.size() - 1;
  std::memcpy(chunk, &owner_, sizeof owner_);
  std::memcpy(chunk + sizeof owner_, &number, sizeof number);
  if (large) return chunk + header;
  end_ = chunk;
  extend();
  next_ = chunk + header + bytes;
  return chunk + header;
}

// The next part of the chunk. Asked for together, pages cost less than one by one. A huge one costs a quarter of the
// small ones in its place, unless the system has to make room for it first, which takes far longer. A small file
// needs but a few small ones.
void Memory::extend() {
  if (backing_) {
    end_ += step;
    return;
  }
  using Clock = std::chrono::steady_clock;
  if (chunks_.size() > 8 && slow_ < 2 && reinterpret_cast<std::uintptr_t>(end_) % chunkSize == 0) {
    const auto start = Clock::now();
    ::madvise(end_, chunkSize, MADV_HUGEPAGE);
    ::madvise(end_, chunkSize, MADV_POPULATE_WRITE);
    slow_ += Clock::now() - start > std::chrono::milliseconds(1);
    end_ += chunkSize;
    return;
  }
  if (chunks_.size() > 1) ::madvise(end_, step, MADV_POPULATE_WRITE);
  end_ += step;
}

std::byte* Memory::map(std::size_t size) {  // at a multiple of the chunk size
  void* mapped = ::mmap(nullptr, size + chunkSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (mapped == MAP_FAILED) throw std::bad_alloc();
  auto* first = static_cast<std::byte*>(mapped);
  const std::size_t before = -reinterpret_cast<std::uintptr_t>(first) & (chunkSize - 1);
  if (before) ::munmap(first, before);
  ::munmap(first + before + size, chunkSize - before);
  if (backing_) backing_->attach(first + before, size);
  chunks_.push_back({first + before, size});
  return first + before;
}

}  // namespace ifc
