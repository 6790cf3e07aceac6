/*
 * Follows the links from every element to its bearers, depth first, with a stack of its own, so
 * that a long row cannot exhaust the call stack. An element is open while its bearers are being
 * looked at, and then gets a depth one greater than the deepest of them. Meeting an open one again
 * means a circle.
 */
#include "engine/documentFile/endless.h"
#include <algorithm>
#include <memory>

namespace Vantrel::Engine {

namespace {

constexpr std::uint16_t kUnseen = 0, kOpen = 1, kDeepest = 400;

// Files may say ids of any size.
class Depths {
  static constexpr std::size_t kPage = 4096;
  std::vector<std::unique_ptr<std::uint16_t[]>> pages_;
public:
  std::uint16_t& of(const Element& e) {
    const auto id = std::size_t(e.id().get_IntegerValue());
    if (id / kPage >= pages_.size()) pages_.resize(id / kPage + 1);
    auto& page = pages_[id / kPage];
    // The array starts zeroed, which is kUnseen. References into a page outlast the growth of
    // pages_, since just the pointers move; findEndless holds one while it asks for others.
    if (!page) page = std::make_unique<std::uint16_t[]>(kPage);
    return page[id % kPage];
  }
};

template<class F> void eachBearer(const Element& e, F f) {
  for (const Field& link : e.getRuntimeClass().links)
    if (link.role().dies || link.role().carried)
      link.eachId(e, [&](ElementId id) {
        if (const Element* bearer = e.document().find(id)) f(*bearer);
      });
}

}  // namespace

std::vector<ElementId> findEndless(const ADocument& document) {
  Depths depths;
  std::vector<ElementId> endless;
  std::vector<const Element*> way;  // and what waits beside it
  document.elements().each([&](const Element& first) {
    for (way.push_back(&first); !way.empty();) {
      const Element& e = *way.back();
      std::uint16_t& own = depths.of(e);
      if (own == kUnseen) {
        own = kOpen;
        const std::size_t end = way.size();
        eachBearer(e, [&](const Element& bearer) {
          const std::uint16_t depth = depths.of(bearer);
          if (depth == kUnseen) way.push_back(&bearer);
          // Back down the stack as far as the bearer: open entries are on the circle, unseen ones
          // merely wait beside it.
          for (std::size_t i = end; depth == kOpen && i-- > 0;) {  // it closes a circle
            if (depths.of(*way[i]) == kOpen) endless.push_back(way[i]->id());
            if (way[i] == &bearer) break;
          }
        });
        continue;
      }
      way.pop_back();
      // Several elements may have pushed this one before its turn came; it already has its depth.
      if (own != kOpen) continue;
      std::uint16_t deepest = kOpen;
      eachBearer(e, [&](const Element& bearer) { deepest = std::max(deepest, depths.of(bearer)); });
      // One without bearers gets 2, so in a plain row the 399th reaches 400 and is reported, as
      // are those that hang on it.
      own = std::min<std::uint16_t>(deepest + 1, kDeepest);
      if (own == kDeepest) endless.push_back(e.id());
    }
  });
  std::ranges::sort(endless);
  endless.erase(std::ranges::unique(endless).begin(), endless.end());
  return endless;
}

}  // namespace Vantrel::Engine
