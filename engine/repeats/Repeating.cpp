#include "engine/repeats/Repeating.h"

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

}  // namespace Vantrel::Engine
