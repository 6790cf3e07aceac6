#include "engine/repeats/Repeating.h"
#include "engine/repeats/Repeated.h"

namespace Vantrel::Engine {

geo::Trf Repeating::getTrf() const {
  geo::Trf placed = geo::Trf::turn({}, {0, 0, 1}, turn);
  placed.origin = geo::toVec(origin);
  if (mirrored) placed.y = -placed.y;
  return placed;
}
void Repeating::transform(const geo::Trf& by) {
  Parent::transform(by);
  if (by.mirrors()) mirrored = !mirrored;
}

void Repeating::regenerate(ADocument& document) const { document.overview<Repeated>().look(*this); }

OverviewOf Repeating::getOverview() const {
  return [](ADocument& document) -> const Overview& { return document.overview<Repeated>(); };
}

}  // namespace Vantrel::Engine
