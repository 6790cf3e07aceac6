/*
 * Looks up a wall's solid by id, layer, flip, shape and grooves, and makes it only when no entry
 * matches. Failures are kept as null and thrown anew at each request.
 */
#include "engine/walls/RoundWalls.h"

namespace Vantrel::Engine {

static geo::SolidPtr made(const VWall& wall, const WallShape& shape, int layer) {
  try {
    return withoutGrooves(wall, shape, wallSolid(shape, layer));
  } catch (const geo::GeometryError&) { return nullptr; }
}

geo::SolidPtr RoundWalls::get(const VWall& wall, const WallShape& shape, int layer) {
  const int id = shape.id.get_IntegerValue();
  const auto give = [](const geo::SolidPtr& solid) {
    if (!solid) throw geo::GeometryError("The wall cannot be built.");
    return solid;
  };
  if (const auto known = made_.find(id); known != made_.end()) {
    const std::vector<WallProfile> grooves = groovesOf(wall);
    for (const Made& m : known->second)
      if (m.layer == layer && m.isFlipped == wall.flipped && m.of == shape && m.grooves == grooves)
        return give(m.solid);
  }
  const geo::SolidPtr solid = made(wall, shape, layer);
  // Solids with only plane faces are not kept.
  if (solid && solid->isPlanar()) return solid;
  // When full, everything goes at once.
  if (count_ == kKept) made_.clear(), count_ = 0;
  std::vector<Made>& ofWall = made_[id];
  // The wall's oldest entry makes room for the new one, so the total stays.
  if (ofWall.size() == kKeptOfWall) ofWall.erase(ofWall.begin());
  else ++count_;
  ofWall.push_back({layer, shape, groovesOf(wall), wall.flipped, solid});
  return give(solid);
}

}  // namespace Vantrel::Engine
