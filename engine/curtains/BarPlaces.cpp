#include "engine/curtains/BarPlaces.h"
#include "engine/curtains/Mullion.h"

namespace Vantrel::Engine {

BarPlaces::BarPlaces(const ADocument& document) : Overview(classOf<Mullion>()) {
  document.elements().each(classOf<Mullion>(), [&](const Element& e) { changed(e); });
}

void BarPlaces::changed(const Element& e) {
  const auto& bar = static_cast<const Mullion&>(e);
  const Place place{bar.edge.line, bar.edge.from};
  const auto [known, isNew] = known_.insert({e.id(), place});
  if (!isNew) {
    if (known->second == place) return;
    at_[known->second].erase(e.id());
    known->second = place;
  }
  at_[place].insert(e.id());
}

void BarPlaces::gone(const Element& e) {
  const auto known = known_.find(e.id());
  if (known == known_.end()) return;
  const auto place = at_.find(known->second);
  place->second.erase(e.id());
  if (place->second.empty()) at_.erase(place);
  known_.erase(known);
}

void BarPlaces::eachAt(ElementId line, ElementId from, FunctionRef<void(ElementId)> f) const {
  const auto here = at_.find({line, from});
  if (here == at_.end()) return;
  for (ElementId id : here->second) f(id);
}

}  // namespace Vantrel::Engine
