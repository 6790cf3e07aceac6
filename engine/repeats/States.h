// Elements that stand nowhere, by their numbers. Copies share what they have in common: to change one of thousands
// costs a few.
#pragma once
#include <memory>
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class States {
public:
  using State = std::shared_ptr<const Element>;
  std::size_t size() const { return size_; }
  const State& operator[](std::size_t i) const { return (*blocks_[i / kBlock])[i % kBlock]; }
  void set(std::size_t i, State state) { own(i / kBlock)[i % kBlock] = std::move(state); }
  void append(State state) {
    if (size_ % kBlock == 0) blocks_.push_back(std::make_shared<Block>());
    own(size_++ / kBlock).push_back(std::move(state));
  }
  template<class F> void eachUnlike(const States& other, F f) const {  // also where the other has none
    for (std::size_t b = 0; b < blocks_.size(); ++b) {
      if (b < other.blocks_.size() && blocks_[b] == other.blocks_[b]) continue;
      for (std::size_t i = b * kBlock; i < std::min(size_, (b + 1) * kBlock); ++i)
        if (i >= other.size_ || (*this)[i] != other[i]) f(i);
    }
  }
private:
  static constexpr std::size_t kBlock = 64;
  using Block = std::vector<State>;
  std::vector<std::shared_ptr<Block>> blocks_;
  std::size_t size_ = 0;
  Block& own(std::size_t b) {
    if (blocks_[b].use_count() > 1) blocks_[b] = std::make_shared<Block>(*blocks_[b]);
    return *blocks_[b];
  }
};

}  // namespace Vantrel::Engine
