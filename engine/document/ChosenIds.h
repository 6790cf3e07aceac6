// Ids that somebody has chosen, each once, in the order in which they came. To ask for one costs the same among few and
// among many.
#pragma once
#include <algorithm>
#include <vector>
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ChosenIds {
  using ElementId = Tarsil::DB::ElementId;
  std::vector<ElementId> ids_;
  std::vector<ElementId> places_;  // at least half of them are free; as many as a power of two

  // Where the id is, or where it would be.
  ElementId& placeOf(ElementId id) {
    const std::size_t last = places_.size() - 1;
    const std::uint32_t hash = std::uint32_t(id.get_IntegerValue()) * 0x9e3779b1u;
    std::size_t i = (hash ^ hash >> 15) & last;
    for (; !(places_[i] == id) && !(places_[i] == ElementId()); i = (i + 1) & last) {}
    return places_[i];
  }
  void grow() {
    places_.assign(std::max<std::size_t>(16, 2 * places_.size()), {});
    for (const ElementId id : ids_) placeOf(id) = id;
  }
public:
  ChosenIds() = default;
  template<class List> explicit ChosenIds(const List& ids) {
    for (const ElementId id : ids) insert(id);
  }
  bool insert(ElementId id) {  // false: it was there
    if (2 * (ids_.size() + 1) > places_.size()) grow();
    ElementId& place = placeOf(id);
    if (place == id) return false;
    place = id;
    ids_.push_back(id);
    return true;
  }
  bool has(ElementId id) const {
    return !ids_.empty() && !(id == ElementId()) && const_cast<ChosenIds*>(this)->placeOf(id) == id;
  }
  void sort() {
    if (!std::is_sorted(ids_.begin(), ids_.end())) std::sort(ids_.begin(), ids_.end());
  }
  std::size_t size() const { return ids_.size(); }
  ElementId operator[](std::size_t i) const { return ids_[i]; }
  auto begin() const { return ids_.begin(); }
  auto end() const { return ids_.end(); }
  operator const std::vector<ElementId>&() const { return ids_; }
};

}  // namespace Vantrel::Engine
