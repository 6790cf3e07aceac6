// What stands at the sides of spaces, also in linked models, and what is open or of glass there.
#pragma once
#include <set>
#include "engine/energy/EnergyModel.h"
#include "engine/energy/facets.h"
#include "engine/rooms/StandingWalls.h"

namespace Vantrel::Engine {

// An element, and the model in which it stands.
struct Built {
  const Element* element = nullptr;  // null: nothing is built there
  const ModelPlace* place = nullptr;
};

class EnergyWalls {
public:
  // Walls with no more than a gap between them are one body. The others outlive it.
  EnergyWalls(const std::vector<ModelPlace>& places, ElementId phaseId, const EnergyModelOptions& options, double gap);
  Built find(const geo::Origin& side) const;
  // Those in which it lies, in all of its storeys. At the edge of a hole in a roof, those of the dormer over it.
  std::vector<Built> wallsAt(const Facet& side) const;
  // With all that stands against them, one body: linings, insulation, facings, the wall of the next house.
  struct Body {
    std::vector<Built> layers{};
    double outerFace = 0;  // so far from the side
  };
  Body bodyAt(const Facet& side) const;
  bool areAt(geo::Vec2 at, const geo::Heights& heights) const { return standing_.areAt(at, heights); }
  struct Opening {
    Built built;
    geo::Ring ring;  // in the frame of the side
  };
  std::vector<Opening> openingsIn(const Facet& side, const geo::Region& region) const;

private:
  void addOpenings(std::vector<Opening>& openings, std::set<const Element*>& hosts, const Facet& side,
                   const geo::Region& region, const Built& wall) const;
  void addPanels(std::vector<Opening>& openings, const Facet& side, const Built& wall) const;
  void addInserts(std::vector<Opening>& openings, std::set<const Element*>& hosts, const Facet& side,
                  const geo::Region& region, const Built& wall) const;

  const std::vector<ModelPlace>& places_;
  ElementId phaseId_;
  const EnergyModelOptions& options_;
  const double gap_;
  StandingWalls standing_;
};

}  // namespace Vantrel::Engine
