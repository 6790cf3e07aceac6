// Which instances of a file belong to which. All are noted first, in the order of the file, and then put in order.
#pragma once
#include <algorithm>
#include <vector>
#include "engine/ifcexchange/store/IFCFileOwner.h"

namespace Vantrel::Engine {

class IFCLinks {
  struct Link {
    int from, to;
  };
  std::vector<Link> links_{};
public:
  void add(const IFCAnyHandle& from, const IFCAnyHandle& to) {
    links_.push_back({from.getHandleAsInteger(), to.getHandleAsInteger()});
  }
  void finish() { std::ranges::stable_sort(links_, {}, &Link::from); }

  IFCHandles all(IFCFileOwner& file, const IFCAnyHandle& from) const {
    IFCHandles found;
    for (const Link& link : std::ranges::equal_range(links_, from.getHandleAsInteger(), {}, &Link::from))
      found.appendOne(IFCAnyHandle(file, link.to));
    return found;
  }
  IFCAnyHandle last(IFCFileOwner& file, const IFCAnyHandle& from) const {  // where there should be one; or none
    const auto end = std::ranges::upper_bound(links_, from.getHandleAsInteger(), {}, &Link::from);
    const bool isAny = end != links_.begin() && end[-1].from == from.getHandleAsInteger();
    return isAny ? IFCAnyHandle(file, end[-1].to) : IFCAnyHandle();
  }
};

}  // namespace Vantrel::Engine
