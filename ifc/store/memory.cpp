/*
 * Hands out small blocks, cut one behind another from chunks that the system maps, and gives all
 * chunks back together in clear. takeOther first looks for a returned block of the same size;
 * large blocks, or all of them in one mode, are allocated singly. When the part in use is too
 * small, takeFromNewPart extends the chunk or maps the next.
 */
#include "ifc/store/memory.h"
#include <sys/mman.h>
#include <chrono>
#include "ifc/store/scratch.h"

namespace ifc {

static constexpr std::size_t hugePage = std::size_t(1) << 21;

// Only mapped memory, from 2 MiB on, is sure to be zero. givePages chooses by size again, so it
// needs the same bytes.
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
  // Rounds up to a page, since the one that next_ stands in may hold blocks: 0x1234 becomes
  // 0x2000.
  std::byte* const unused = next_ + (-reinterpret_cast<std::uintptr_t>(next_) & (page - 1));
  if (unused < end_) ::madvise(unused, end_ - unused, MADV_DONTNEED);
}

void Memory::clear() {
  drop();
  for (std::byte* const c : chunks_) ::munmap(c, chunkSize);
  chunks_.clear();
  for (std::size_t* const l : large_) ::operator delete(l);
  large_.clear();
  next_ = end_ = nullptr;
  free_ = {};
  reusable_ = 0;
}

void* Memory::takeOther(std::size_t bytes) {
  if (oneByOne_) {
    loose_.push_back(nullptr);
    return loose_.back() = ::operator new(bytes);
  }
  if (bytes > most) return takeLarge(bytes);
  if (const std::size_t words = bytes / 8; free_[words]) {
    --reusable_;
    return std::exchange(free_[words], free_[words]->next);
  }
  return takeNext(bytes);
}

void* Memory::takeFromNewPart(std::size_t bytes) {
  // An end at a multiple of the chunk's size means that the chunk is used up, or that there is
  // none yet.
  if (reinterpret_cast<std::uintptr_t>(end_) % chunkSize) extend();
  if (bytes <= std::size_t(end_ - next_)) return std::exchange(next_, next_ + bytes);
  const std::uint64_t number = chunks_.size();
  std::byte* const chunk = end_ = map();
  // As chunks are aligned to their size, clearing the low bits of an address in one leads to its
  // owner and number.
  std::memcpy(chunk, &owner_, sizeof owner_);
  std::memcpy(chunk + sizeof owner_, &number, sizeof number);
  extend();
  next_ = chunk + header + bytes;
  return chunk + header;
}

void* Memory::takeLarge(std::size_t bytes) {
  askForRoom(large_);
  auto* const block = static_cast<std::size_t*>(::operator new(sizeof(std::size_t) + bytes));
  *block = large_.size();
  large_.push_back(block);
  return block + 1;
}

void Memory::giveLarge(void* block) {
  std::size_t* const place = static_cast<std::size_t*>(block) - 1;
  *large_.back() = *place;
  // The last block takes over place and number, so the list has no gaps: of five, giving back 1
  // moves 4 there.
  large_[*place] = large_.back();
  large_.pop_back();
  ::operator delete(place);
}

// The next part of the chunk. Asked for together, pages cost less than one by one. A huge one costs a quarter of the
// small ones in its place, unless the system has to make room for it first, which takes far longer. A small file
// needs but a few small ones.
void Memory::extend() {
  if (backed_) {
    ::madvise(end_, step, MADV_POPULATE_WRITE);
    end_ += step;
    return;
  }
  using Clock = std::chrono::steady_clock;
  // Huge pages come only from the ninth chunk on, and until two of them took over 1 ms.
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

std::byte* Memory::map() {  // at a multiple of its size
  askForRoom(chunks_);
  // Twice the size surely holds an aligned chunk. With a size of 8 and a start at 5, 3 are cut
  // before it and 5 behind.
  void* mapped = ::mmap(nullptr, 2 * chunkSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (mapped == MAP_FAILED) throw std::bad_alloc();
  auto* const first = static_cast<std::byte*>(mapped);
  const std::size_t before = -reinterpret_cast<std::uintptr_t>(first) & (chunkSize - 1);
  if (before) ::munmap(first, before);
  ::munmap(first + before + chunkSize, chunkSize - before);
  backed_ = backing_ && backing_->attach(first + before, chunkSize);
  chunks_.push_back(first + before);
  return first + before;
}

}  // namespace ifc
