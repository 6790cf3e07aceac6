// The shapes of all spaces of a building. Storeys meet in the middle of what lies between them, as rooms do in the
// middle of their walls: so what stands beside two of them sees no gap, and a roof or a floor belongs to its space by
// half.
#pragma once
#include "engine/energy/EnergySlabs.h"

namespace Vantrel::Engine {

class SpaceShapes {
public:
  void add(const geo::Solid& solid);
  void joinStoreys(const EnergySlabs& slabs);
  std::span<const SpaceFace> facesOf(std::size_t space) const { return spaces_[space]; }

private:
  struct Level {  // a face that looks up or down
    std::size_t space, face;
    Facet facet;
  };
  double riseOf(const Level& level, const EnergySlabs& slabs) const;
  std::optional<double> opposite(const Level& level, geo::Vec at) const;  // the height at which the next space begins

  std::vector<std::vector<SpaceFace>> spaces_;
  std::vector<Level> levels_;
  geo::SpaceGrid grid_;
};

}  // namespace Vantrel::Engine
