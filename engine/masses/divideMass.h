// Masses as zones: storeys between floors, and in each of them what lies along a facade, and the core.
#pragma once
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

struct ZoneShape {
  enum class Place : std::uint8_t { Whole, Core, Perimeter };
  int storey = 0;  // 0: what lies below the first floor
  Place place = Place::Whole;
  Origin facade{};               // of what lies along one, where the perimeter is divided
  std::vector<SolidPtr> solids;  // its pieces
};

// Floors ascend. Depth: of what lies along the facades; 0: each storey is one zone. The zones fill the body.
std::vector<ZoneShape> divideMass(const SolidPtr& body, std::span<const double> floors, double depth,
                                  bool dividesPerimeter);

}  // namespace Vantrel::Engine::geo
