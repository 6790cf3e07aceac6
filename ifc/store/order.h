// The instances of a model in the order of their making.
#pragma once
#include <cstdint>
#include <cstring>
#include <vector>
#include "ifc/store/memory.h"

namespace ifc {

struct Instance;

// Large models have millions, so each takes the six bytes that an address has, and no more. Whoever walks over them may
// make others on the way.
class Order {
  static constexpr std::size_t each = 6, inBlock = 4096;
  std::vector<std::byte*> blocks_;
  std::size_t count_ = 0;

  std::byte* place(std::size_t at) const { return blocks_[at / inBlock] + at % inBlock * each; }
public:
  class Iterator {
    const Order* order_ = nullptr;
    std::size_t at_ = 0;
  public:
    using value_type = Instance*;
    using difference_type = std::ptrdiff_t;

    Iterator() = default;
    Iterator(const Order& order, std::size_t at) : order_(&order), at_(at) {}
    Instance* operator*() const { return (*order_)[at_]; }
    Iterator& operator++() {
      ++at_;
      return *this;
    }
    Iterator operator++(int) { return {*order_, at_++}; }
    bool operator==(const Iterator&) const = default;
  };

  void add(Instance* i, Memory& memory) {  // which the blocks come from; it outlasts this
    if (count_ % inBlock == 0) blocks_.push_back(static_cast<std::byte*>(memory.takeNext(inBlock * each + 2)));
    std::memcpy(place(count_++), &i, sizeof i);  // the upper two bytes are those of the next one
  }
  void clear() {
    blocks_.clear();
    count_ = 0;
  }

  std::size_t size() const { return count_; }
  bool empty() const { return count_ == 0; }
  Instance* operator[](std::size_t at) const {
    std::uint64_t address;
    std::memcpy(&address, place(at), sizeof address);
    return reinterpret_cast<Instance*>(address << 16 >> 16);
  }
  Instance* front() const { return (*this)[0]; }
  Instance* back() const { return (*this)[count_ - 1]; }
  Iterator begin() const { return {*this, 0}; }
  Iterator end() const { return {*this, count_}; }
};

}  // namespace ifc
