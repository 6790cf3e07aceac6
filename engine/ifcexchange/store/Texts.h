// Many texts that stay where they are: files of hundreds of megabytes are nothing unusual.
#pragma once
#include <cstring>
#include <string_view>
#include <vector>
#include "foundation/Filled.h"

namespace Vantrel::Engine {

class Texts {
  static constexpr std::size_t kFirst = 1 << 14, kLargest = 16 << 20;
  std::vector<Filled<char>> pieces_{};
  std::size_t used_ = 0;  // of the last one
public:
  const char* keep(std::string_view text) {
    if (pieces_.empty() || pieces_.back().size() - used_ < text.size()) {
      const std::size_t next = pieces_.empty() ? kFirst : std::min(kLargest, 2 * pieces_.back().size());
      pieces_.emplace_back(std::max(next, text.size()));
      used_ = 0;
    }
    char* const at = pieces_.back().data() + used_;
    std::memcpy(at, text.data(), text.size());
    used_ += text.size();
    return at;
  }
  void take(Texts&& others) {  // what they have kept stays there, too
    for (Filled<char>& piece : others.pieces_) pieces_.push_back(std::move(piece));
    used_ = pieces_.empty() ? 0 : pieces_.back().size();
    others = {};
  }
  char* make(std::size_t size) {  // to be written to from end to end
    pieces_.emplace_back(size);
    used_ = size;
    return pieces_.back().data();
  }
};

}  // namespace Vantrel::Engine
