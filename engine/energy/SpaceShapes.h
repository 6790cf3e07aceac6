// The shapes of all spaces of a building. Two storeys are neighbours because of the body between them, a floor with all
// that hangs below it: both take the plane in its middle, as rooms meet in the middle of their walls. So the upper one
// follows the lower one, and a roof or a floor on the ground belongs to its space by half.
#pragma once
#include "engine/energy/EnergySlabs.h"
#include "engine/energy/steps.h"

namespace Vantrel::Engine {

class SpaceShapes {
public:
  explicit SpaceShapes(const EnergySlabs& slabs) : slabs_(slabs) {}  // they outlive it
  void add(const geo::Solid& solid);
  void joinStoreys();
  std::span<const SpaceFace> facesOf(std::size_t space) const { return spaces_[space]; }

private:
  struct Face {
    std::size_t space;
    geo::Region plan;
    geo::Frame plane;
    geo::Outline box;
  };
  struct Faces {  // of all spaces, those that look up, or those that look down
    std::vector<Face> all;
    geo::SpaceGrid grid;
  };
  struct Foot {
    std::size_t space;
    double height;
  };
  struct Below {  // a ceiling, what it has of the plan of the space above, and how that lies on it
    double height;
    geo::Region plan;
    MovedPart moved;
  };
  // Of a face, and where each part goes. None: nothing is built there.
  using Parts = std::vector<std::pair<geo::Region, std::optional<MovedPart>>>;
  Faces facesLooking(bool up) const;
  std::optional<Foot> footAbove(std::size_t space, geo::Vec at) const;
  std::optional<MovedPart> wayUp(std::size_t space, geo::Vec at, geo::Vec normal, double* top) const;
  std::vector<MovedPart> partsOfCeiling(std::size_t space, const SpaceFace& face) const;
  static std::vector<MovedPart> joined(Parts parts);
  std::vector<Below> ceilingsUnder(std::size_t space, const SpaceFace& face) const;
  Parts partsOnFloors(std::vector<geo::Region> left, const SpaceFace& face) const;
  std::vector<MovedPart> partsOfFoot(std::size_t space, const SpaceFace& face) const;
  void moveCeilings(std::size_t space);
  void moveFeet(std::size_t space);

  const EnergySlabs& slabs_;
  std::vector<std::vector<SpaceFace>> spaces_;
  std::vector<geo::Heights> heights_;  // of each, as it was
  Faces feet_, ceilings_;
};

}  // namespace Vantrel::Engine
