// The ground around a building, also that of linked models.
#pragma once
#include "engine/geometry/region.h"
#include "engine/rooms/ModelPlace.h"

namespace Vantrel::Engine {

class SiteSurface;

class Ground {
public:
  Ground(const std::vector<ModelPlace>& places, ElementId phaseId);
  double plane = INFINITY;  // where nobody has drawn it
  double heightAt(geo::Vec2 at) const;
  // Of an upright surface, what lies above and below it. A wall that begins a little below the ground stands on it.
  struct Parts {
    std::vector<geo::Region> above, below;
  };
  Parts divide(const geo::Region& region, const geo::Frame& frame, double toFace) const;

private:
  struct Surface {
    const SiteSurface* surface;
    ModelPlace place;
  };
  std::vector<Surface> surfaces_;
};

}  // namespace Vantrel::Engine
