/*
 * Queues records in blocks, so that many leave with one write. A caller takes the buffer from
 * next(), appends one record and calls add(), which notes its length and reserves its place.
 * leave() goes through the front block record by record and writes it with the last.
 */
#include "ifc/store/pending.h"
#include <algorithm>
#include <utility>

namespace ifc {

Records& Pending::next(const Scratch& scratch, std::uint32_t stamp) {
  // A block goes on only without a gap in places and stamps: with stamp 10 and 3 lengths it takes
  // stamp 13, if no other room was reserved since.
  const auto follows = [&](const Block& b) {
    return b.records.size() < blockSize && b.from + b.records.size() == scratch.size() &&
           b.stamp + b.lengths.size() == stamp;
  };
  if (!empty() && follows(blocks_.back())) return blocks_.back().records;
  if (empty()) left_ = scratch.size();
  if (spare_.empty()) {
    const bool isLarge = !empty();
    blocks_.emplace_back();
    if (isLarge) blocks_.back().records.reserve(blockSize + blockSize / 16);
  } else {
    blocks_.push_back(std::move(spare_.back()));
    spare_.pop_back();
  }
  blocks_.back().from = scratch.size();
  blocks_.back().stamp = stamp;
  return blocks_.back().records;
}

std::uint64_t Pending::add(Scratch& scratch, std::size_t length) {
  blocks_.back().lengths.push_back(length);
  return scratch.reserve(length);
}

std::span<char> Pending::find(std::uint64_t position) {
  // Blocks are sorted by place. With from 100 and 50 bytes, position 120 gives the last 30 and 170
  // nothing.
  const auto behind = std::ranges::upper_bound(blocks_, position, {}, &Block::from);
  if (behind == blocks_.begin()) return {};
  Block& block = behind[-1];
  return std::span(block.records).subspan(std::min<std::size_t>(position - block.from, block.records.size()));
}

std::string_view Pending::read(std::uint64_t position, std::size_t length) {
  const std::span<char> here = find(position);
  return {here.data(), std::min(here.size(), length)};
}

std::uint32_t Pending::sizeOf(std::uint64_t position) { return hasLeft(position) ? 0 : sizeInRecord(find(position)); }
void Pending::forget(std::uint64_t position) { setSizeInRecord(find(position), 0); }

bool Pending::leave(Scratch& scratch, std::uint64_t& bytes) {
  askForRoom(spare_);
  Block& block = blocks_.front();
  // Read first, for sizeOf() gives 0 once left_ has passed the record.
  bytes = sizeOf(left_);
  left_ += block.lengths[leaving_++];
  if (leaving_ < block.lengths.size()) return true;
  leaving_ = 0;
  if (!scratch.write(block.records, block.from)) {
    // The whole block counts as still here, also the records that left_ had passed.
    left_ = block.from;
    return false;
  }
  block.records.clear();
  block.lengths.clear();
  spare_.push_back(std::move(block));
  blocks_.pop_front();
  if (!empty()) left_ = blocks_.front().from;
  return true;
}

void Pending::clear() {
  trim();
  blocks_.clear();
  leaving_ = left_ = 0;
}

}  // namespace ifc
