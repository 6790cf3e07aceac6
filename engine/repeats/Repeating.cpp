/*
 * Gives a group or array its frame and its height, and leaves the comparing of members to
 * Repeated: regenerate only hands the element to it.
 */
#include "engine/repeats/Repeating.h"
#include "engine/datums/Level.h"
#include "engine/repeats/Repeated.h"

namespace Vantrel::Engine {

geo::Trf Repeating::getTrf() const {
  geo::Trf placed = geo::Trf::turn({}, {0, 0, 1}, turn);
  placed.origin = geo::toVec(origin);
  // Only the y axis is flipped, so the x axis keeps the direction that turn gives it.
  if (mirrored) placed.y = -placed.y;
  return placed;
}
void Repeating::transform(const geo::Trf& by) {
  Parent::transform(by);
  // Toggled and not set, as two mirrorings cancel each other.
  if (by.mirrors()) mirrored = !mirrored;
}

void Repeating::eachHeight(FunctionRef<void(ElementId, double&)> f) {
  const Level* lowest = nullptr;
  if (const Definition* definition = getDefinition())
    definition->readIds([&](ElementId id) {
      const Level* level = document().find<Level>(id);
      if (level && (!lowest || level->elevation < lowest->elevation)) lowest = level;
    });
  if (!lowest) return;
  double z = origin.get_Z();
  f(lowest->id(), z);
  // Written only if f has changed the height; x and y stay.
  if (z != origin.get_Z()) origin = XYZ(origin.get_X(), origin.get_Y(), z);
}

void Repeating::regenerate(ADocument& document) const { document.overview<Repeated>().look(*this); }

OverviewOf Repeating::getOverview() const {
  return [](ADocument& document) -> const Overview& { return document.overview<Repeated>(); };
}

}  // namespace Vantrel::Engine
