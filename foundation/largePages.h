// Memory that will be written from end to end, such as the text of a large file. The system gives it piece by piece as
// it is touched: in large pieces, that takes it far less time.
#pragma once
#include <sys/mman.h>
#include <cstddef>
#include <cstdint>

namespace Vantrel {

inline void useLargePages(void* from, std::size_t bytes) {
  constexpr std::uintptr_t kPage = 2 << 20;
  const auto begin = reinterpret_cast<std::uintptr_t>(from);
  const std::uintptr_t first = (begin + kPage - 1) / kPage * kPage, last = (begin + bytes) / kPage * kPage;
  if (first < last)
    ::madvise(reinterpret_cast<void*>(first), last - first, MADV_HUGEPAGE);  // where it cannot, it stays
}

}  // namespace Vantrel
