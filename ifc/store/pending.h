// Records that were read one behind the other. They have their places in the scratch file, but stay in memory until
// they leave, the oldest first: none of their instances is touched for that.
#pragma once
#include <cstdint>
#include <deque>
#include <span>
#include <string_view>
#include <vector>
#include "ifc/store/records.h"
#include "ifc/store/scratch.h"

namespace ifc {

class Pending {
  static constexpr std::size_t blockSize = 1 << 22;  // bytes that are written together
  struct Block {
    std::uint64_t from = 0;   // its place in the file
    std::uint32_t stamp = 0;  // of the first instance; those of the others follow
    Records records;
    std::vector<std::size_t> lengths;
  };

  std::span<char> find(std::uint64_t position);  // to the end of its block

  std::deque<Block> blocks_;
  std::vector<Block> spare_;  // fresh memory is dear
  std::size_t leaving_ = 0;   // the record of the first block that leaves next
  std::uint64_t left_ = 0;    // those before this place have left
public:
  // A new record goes behind what is there, and then it has its place.
  Records& next(const Scratch&, std::uint32_t stamp);
  std::uint64_t add(Scratch&, std::size_t length);

  std::string_view read(std::uint64_t position, std::size_t length);  // empty when it is no longer here
  bool hasLeft(std::uint64_t position) const { return position < left_; }
  std::uint32_t sizeOf(std::uint64_t position);  // of its instance; 0 when it has left
  void forget(std::uint64_t position);           // its instance has values of its own from now on

  bool empty() const { return blocks_.empty(); }
  std::uint32_t oldest() const { return std::uint32_t(blocks_.front().stamp + leaving_); }  // the stamp of its instance
  bool leave(Scratch&, std::uint64_t& bytes);  // the oldest, which counted so much; false: it could not be written
  void trim() { spare_.clear(); }              // for now, no more of them are expected
  void clear();
};

}  // namespace ifc
