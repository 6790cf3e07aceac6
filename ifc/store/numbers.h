// Finds instances by their numbers.
#pragma once
#include <sys/mman.h>
#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>
#include "ifc/store/scratch.h"

namespace ifc {

struct Instance;

class Numbers {
  std::size_t bytes() const { return size_ * sizeof(Instance*); }

  // Numbers that far apart may follow any pattern, also one that somebody made up to slow reading down.
  Instance** entry(std::uint32_t n) const {
    std::uint64_t h = (n ^ seed_) * 0x9E3779B97F4A7C15;
    h = (h ^ h >> 32) * 0xD6E8FEB86659FD93;
    for (std::size_t at = h >> 32;; ++at)
      if (Instance*& held = sparse_[at & (sparse_.size() - 1)]; !held || numbers_[&held - sparse_.data()] == n)
        return &held;
  }
  void grow() {
    std::vector<Instance*> held(std::max<std::size_t>(1024, 2 * sparse_.size()));
    std::vector<std::uint32_t> numbers(held.size());
    held.swap(sparse_);
    numbers.swap(numbers_);
    for (std::size_t i = 0; i < held.size(); ++i) {
      if (!held[i]) continue;
      Instance** const at = entry(numbers[i]);
      *at = held[i];
      numbers_[at - sparse_.data()] = numbers[i];
    }
  }

  std::size_t size_;
  Instance** dense_ = nullptr;
  FileBacking backing_;
  mutable std::vector<Instance*> sparse_;  // open addressing
  std::vector<std::uint32_t> numbers_;     // of the same places
  std::size_t used_ = 0;
  std::uint64_t seed_ = reinterpret_cast<std::uintptr_t>(this) ^ reinterpret_cast<std::uintptr_t>(dense_);
public:
  // Numbers up to about the expected instances lie in a plain array. When there is a scratch file, the system may take
  // its memory for others.
  Numbers(std::uint64_t expected, const Scratch* scratch)
      : size_(std::size_t(std::min<std::uint64_t>(expected + 1024, UINT32_MAX))),
        backing_(scratch, 1 << 20) {
    void* const memory = ::mmap(nullptr, bytes(), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE,
                                -1, 0);
    if (memory == MAP_FAILED) size_ = 0;
    else dense_ = static_cast<Instance**>(memory);
    if ((!scratch || !backing_.attach(memory, bytes())) && size_)
      ::madvise(memory, bytes(), MADV_HUGEPAGE);  // one by one, pages cost more than what they hold
  }
  Numbers(const Numbers&) = delete;
  Numbers& operator=(const Numbers&) = delete;
  ~Numbers() {
    if (size_) ::munmap(dense_, bytes());
  }
  void releasePages() { backing_.releasePages(); }

  Instance* find(std::uint32_t n) const { return n < size_ ? dense_[n] : sparse_.empty() ? nullptr : *entry(n); }
  Instance* put(std::uint32_t n, Instance& i) {  // answers the one that had the number
    if (n < size_) return std::exchange(dense_[n], &i);
    if (2 * used_ >= sparse_.size()) grow();
    Instance** const held = entry(n);
    used_ += !*held;
    numbers_[held - sparse_.data()] = n;
    return std::exchange(*held, &i);
  }
};

}  // namespace ifc
