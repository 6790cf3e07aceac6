// How elements become part of a definition, where they stand nowhere, and how they stand in a place again.
#pragma once
#include "engine/repeats/Definition.h"

namespace Vantrel::Engine {

// In a definition, links from one of its elements to another name that by its number.
constexpr int kFirstInner = 2'000'000'000;
inline bool isInner(ElementId id) { return id.get_IntegerValue() >= kFirstInner; }
// An array in a group has a definition of its own, whose elements may name others of the group, as doors do their wall.
// There these have numbers below its own: further below for each definition in between.
ElementId seenFromOutside(ElementId id);
ElementId seenFromInside(ElementId id);
ElementId placeOf(ElementId inner, const Slots& slots);  // who stands for it there; invalid: nobody

class Numbers {                                 // of the elements in a place
  std::vector<std::pair<ElementId, int>> all_;  // ascending
  auto behind(ElementId id) const {
    return std::lower_bound(all_.begin(), all_.end(), id, [](const auto& one, ElementId i) { return one.first < i; });
  }
public:
  explicit Numbers(const Slots& slots) {
    all_.reserve(std::size_t(slots.size()));
    for (int i = 0; i < slots.size(); ++i)
      if (slots[i].id != ElementId()) all_.emplace_back(slots[i].id, i);
    std::sort(all_.begin(), all_.end());
  }
  int of(ElementId id) const {  // -1: it is none of them
    const auto known = behind(id);
    return known != all_.end() && known->first == id ? known->second : -1;
  }
  bool has(ElementId id) const { return of(id) >= 0; }
  bool hasAll(const std::vector<ElementId>& ids) const {  // and there are some
    return !ids.empty() && std::ranges::all_of(ids, [&](ElementId id) { return has(id); });
  }
  void add(ElementId id, int number) { all_.insert(behind(id), {id, number}); }
  void keepThoseIn(const Slots& slots) {
    std::erase_if(all_, [&](const auto& one) { return slots[one.second].id != one.first; });
  }
};

template<class F> void eachWhole(const Element& e, F f) {  // of which it is a part, as a panel of its grid
  for (const Field& link : e.getRuntimeClass().uses)
    if (link.traits.link == Link::PartOf) link.eachId(e, f);
}
void renewWholes(ADocument& document, const Element& part);  // they arrange their parts

// InAnother, PartOfAnother: of the same place. Elsewhere: in something that is not repeated.
enum class Stands { Free, InAnother, PartOfAnother, Elsewhere };
Stands howStands(const Element& e, FunctionRef<bool(ElementId)> isHere);
void carry(Element& e, const geo::Trf& by, Stands how);

Owner<Element> standIn(ADocument& document, const Element& e);  // a copy to be moved and changed; it touches nobody
States::State stateOf(ADocument& document, const Element& e, const Numbers& numbers, const geo::Trf& back);
// As that state would stand here.
Owner<Element> placed(ADocument& document, const Element& state, const Slots& slots, const geo::Trf& frame);

}  // namespace Vantrel::Engine
