// The numbers of a file may have any gaps, and come in any order. Here instances count from one on, in the order in
// which the file first names them; what stands in their values are the numbers of the file.
#pragma once
#include <algorithm>
#include <charconv>
#include <climits>
#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Vantrel::Engine {

class IFCNumbers {
  std::vector<int> near_{};  // by the numbers of the file; 0: it names none such
  std::unordered_map<std::uint64_t, int> far_{};
  std::vector<std::pair<int, std::uint64_t>> again_{};  // that have the number of another
  std::size_t limit_ = 0;                               // others are too great for a list
  int count_ = 0;
  bool areSame_ = true;  // in the file and here
public:
  static constexpr std::uint64_t kNone = ~std::uint64_t(0);
  // "12", perhaps with more behind it. Of numbers that are too great to count, only the same are alike.
  static std::uint64_t read(std::string_view digits) {
    std::uint64_t number = 0;
    const std::errc err = std::from_chars(digits.data(), digits.data() + digits.size(), number).ec;
    if (err == std::errc()) return number;
    return err == std::errc::invalid_argument ? kNone : std::hash<std::string_view>()(digits) | std::uint64_t(1) << 63;
  }
  int find(std::uint64_t number) const {  // 0: the file names none such
    if (areSame_) return number <= INT_MAX ? int(number) : 0;
    if (number < near_.size()) return near_[number];
    const auto found = far_.find(number);
    return found == far_.end() ? 0 : found->second;
  }
  std::uint64_t whichIs(int own) const {  // slow
    if (areSame_) return std::uint64_t(own);
    for (const auto& [known, number] : again_)
      if (known == own) return number;
    for (const auto& [number, known] : far_)
      if (known == own) return number;
    const auto found = std::ranges::find(near_, own);
    return found == near_.end() ? kNone : std::uint64_t(found - near_.begin());
  }

  // --- while a file is read
  void expect(std::size_t most) { areSame_ = false, limit_ = most; }
  int of(std::uint64_t number) {
    if (number < limit_ && number >= near_.size())
      near_.resize(std::min(limit_, std::max<std::size_t>(number + 1, 2 * near_.size())));
    int& own = number < limit_ ? near_[number] : far_[number];
    if (own == 0) own = ++count_;
    return own;
  }
  int another(std::uint64_t number) {  // for a record whose number has been given
    again_.push_back({++count_, number});
    return count_;
  }
  int count() const { return count_; }
  void finish() {
    for (std::size_t i = 0; i < near_.size(); ++i)
      if (near_[i] != int(i) && (near_[i] != 0 || i <= std::size_t(count_))) return;
    if (!far_.empty() || !again_.empty()) return;
    areSame_ = true, near_ = {};
  }
};

}  // namespace Vantrel::Engine
