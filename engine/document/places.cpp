#include "engine/document/places.h"

namespace Vantrel::Engine {

template<class K> Places<K>::Places(const ADocument& document) {
  const ElementTable& table = document.elements();
  others = table.listsOf(classOf<Element>());
  const auto leaveOut = [&](const ARuntimeClass& c) {
    const ElementTable::Lists own = table.listsOf(c);
    std::erase_if(others, [&](const auto* list) { return std::find(own.begin(), own.end(), list) != own.end(); });
  };
  leaveOut(classOf<InternalElement>());
  for (const auto& c : ARuntimeClass::all()) {
    const OverviewOf overview = c->prototype ? c->prototype->getOverview() : nullptr;
    if (!overview || table.listsOf(*c).empty()) continue;
    const auto* places = dynamic_cast<const K*>(&overview(const_cast<ADocument&>(document)));
    if (!places) continue;
    leaveOut(*c);
    if (std::find(known.begin(), known.end(), places) == known.end()) known.push_back(places);
  }
}

template struct Places<geo::KnowsPlaces>;
template struct Places<geo::KnowsBoxes>;

}  // namespace Vantrel::Engine
