#include "benchmarks/ifc/touched.h"
#include <sys/mman.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <algorithm>
#include <utility>

static std::byte *first = nullptr, *next = nullptr, *last = nullptr;
static bool isTouched(void* p) { return p >= first && p < last; }

void touchMemory(std::size_t bytes) {
  void* const all = ::mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_POPULATE, -1, 0);
  if (all == MAP_FAILED) return;
  first = next = static_cast<std::byte*>(all);
  last = first + bytes;
  // A virtual machine may have another fault for the first write of the program itself.
  for (std::byte* page = first; page < last; page += 4096) *static_cast<volatile std::byte*>(page) = std::byte();
}

// These take the places of the system's own for whatever is linked into this program.
extern "C" void* mmap(void* at, std::size_t bytes, int protection, int flags, int file, off_t offset) noexcept {
  bytes = (bytes + 4095) / 4096 * 4096;
  if (file == -1 && !at && bytes <= std::size_t(last - next)) return std::exchange(next, next + bytes);
  return reinterpret_cast<void*>(::syscall(SYS_mmap, at, bytes, protection, flags, file, offset));
}
extern "C" int munmap(void* at, std::size_t bytes) noexcept {
  if (!isTouched(at)) return int(::syscall(SYS_munmap, at, bytes));
  if (static_cast<std::byte*>(at) + bytes == next) next = static_cast<std::byte*>(at);
  return 0;
}
extern "C" int madvise(void* at, std::size_t bytes, int advice) noexcept {
  return isTouched(at) ? 0 : int(::syscall(SYS_madvise, at, bytes, advice));
}
