/*
 * Finds the mullions that end where a given line is crossed by another. at_ leads from such a
 * place to the bars there, and known_ from a bar to the ends it is filed under, which changed and
 * gone need to take it out again.
 */
#include "engine/curtains/BarPlaces.h"
#include "engine/curtains/Mullion.h"

namespace Vantrel::Engine {

BarPlaces::BarPlaces(const ADocument& document) : Overview(classOf<Mullion>()) {
  document.each<Mullion>([&](const Mullion& e) { changed(e); });
}

void BarPlaces::takeOut(ElementId bar, const Ends& ends) {
  for (const Place& place : ends)
    if (const auto at = at_.find(place); at != at_.end()) {
      at->second.erase(bar);
      if (at->second.empty()) at_.erase(at);
    }
}

void BarPlaces::changed(const Element& e) {
  const Edge& edge = static_cast<const Mullion&>(e).edge;
  const Ends ends{Place{edge.line, edge.from}, Place{edge.line, edge.to}};
  const auto [known, isNew] = known_.insert({e.id(), ends});
  if (!isNew) {
    if (known->second == ends) return;
    // The old ends come from known_, as the element itself already has the new ones.
    takeOut(e.id(), std::exchange(known->second, ends));
  }
  for (const Place& place : ends) at_[place].insert(e.id());
}

void BarPlaces::gone(const Element& e) {
  const auto known = known_.find(e.id());
  if (known == known_.end()) return;
  takeOut(e.id(), known->second);
  known_.erase(known);
}

// The callback runs while the set is being walked, so it must not change this index.
void BarPlaces::eachAt(ElementId line, ElementId crossing, FunctionRef<void(ElementId)> f) const {
  const auto here = at_.find({line, crossing});
  if (here == at_.end()) return;
  for (ElementId id : here->second) f(id);
}

}  // namespace Vantrel::Engine
