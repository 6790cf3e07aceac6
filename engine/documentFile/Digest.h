// Tells whether a document file still says what was written.
#pragma once
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string_view>

namespace Vantrel::Engine {

// A sum over the rows, in whatever order they come. It finds damage; it is no proof against a forger.
class Digest {
  std::uint64_t sum_ = 0;

  static std::uint64_t of(int table, int a, int b, std::string_view first, std::string_view second) {
    const std::uint64_t numbers = std::uint64_t(std::uint32_t(a)) << 32 | std::uint32_t(b);
    return fold(fold(mix(numbers + table, 0xA0761D6478BD642F), first), second);
  }
  static std::uint64_t mix(std::uint64_t a, std::uint64_t b) {
    const auto product = static_cast<unsigned __int128>(a) * b;
    return std::uint64_t(product) ^ std::uint64_t(product >> 64);
  }
  static std::uint64_t fold(std::uint64_t state, std::string_view bytes) {
    state = mix(state ^ bytes.size(), 0x9E3779B97F4A7C15);
    std::uint64_t word = 0;
    for (; bytes.size() >= sizeof word; bytes.remove_prefix(sizeof word)) {
      std::memcpy(&word, bytes.data(), sizeof word);
      state = mix(state ^ word, 0xD6E8FEB86659FD93);
    }
    word = 0;
    if (!bytes.empty()) std::memcpy(&word, bytes.data(), bytes.size());  // an empty text may be a null pointer
    return mix(state ^ word, 0xD6E8FEB86659FD93);
  }
public:
  enum Table { Document, Class, Element, References, Share, Given };
  Digest() = default;
  explicit Digest(std::string_view bytes) { std::memcpy(&sum_, bytes.data(), std::min(bytes.size(), sizeof sum_)); }
  void add(Table table, int a, int b, std::string_view first, std::string_view second = {}) {
    sum_ += of(table, a, b, first, second);
  }
  void drop(Table table, int a, int b, std::string_view first, std::string_view second = {}) {  // a row that goes
    sum_ -= of(table, a, b, first, second);
  }
  friend Digest operator+(Digest a, const Digest& b) {
    a.sum_ += b.sum_;
    return a;
  }
  friend Digest operator-(Digest a, const Digest& b) {
    a.sum_ -= b.sum_;
    return a;
  }
  std::uint64_t sum() const { return sum_; }
  std::string_view bytes() const { return {reinterpret_cast<const char*>(&sum_), sizeof sum_}; }
};

}  // namespace Vantrel::Engine
