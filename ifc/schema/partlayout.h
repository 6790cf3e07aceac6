// The data block of an instance that programs count on: two words, then a part for each entity that it is, root first.
// Sizes and limits of memory are counted by it; where values really lie is the store's affair.
#pragma once
#include <cstdint>
#include <vector>

class IfcPartLayout {
  static constexpr std::uint32_t absent = UINT32_MAX;
  std::vector<std::uint32_t> offsets_;  // by entity
  std::uint32_t partCount_ = 0, dataSize_ = 8;
  std::int32_t leaf_ = -1;
public:
  explicit IfcPartLayout(std::int32_t slots = 653) : offsets_(slots, absent) {}
  static const IfcPartLayout& Of(std::int32_t entity);  // of its instances; for 653 a layout without parts

  void Reset() { *this = IfcPartLayout(GetSlotCount()); }
  void AddPart(std::int32_t entity, std::uint32_t bytes) {  // at the next multiple of 8; once
    if (HasPart(entity)) return;
    dataSize_ = (dataSize_ + 7) / 8 * 8;
    offsets_[entity] = dataSize_;
    dataSize_ += bytes;
    ++partCount_;
  }

  // The entity that the instance is; -1: not said, -2: none, or several.
  void SetLeaf(std::int32_t entity) { leaf_ = entity; }
  std::int32_t GetLeaf() const { return leaf_; }
  bool HasLeaf() const { return leaf_ >= 0; }

  bool HasPart(std::int32_t entity) const { return GetOffset(entity) != absent; }
  // In bytes from the beginning of the block; 4294967295 when there is no such part.
  std::uint32_t GetOffset(std::int32_t entity) const { return offsets_[entity]; }
  // In bytes, with the two words.
  std::uint32_t GetDataSize() const { return dataSize_; }
  std::uint32_t GetPartCount() const { return partCount_; }
  std::int32_t GetSlotCount() const { return offsets_.size(); }
};
