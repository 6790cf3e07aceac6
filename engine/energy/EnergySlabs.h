// The floors, ceilings and roofs of a building, also those of linked models, as energy models look for them: what lies
// above or below a space, and what is open or of glass there.
#pragma once
#include "engine/energy/facets.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/rooms/roomSlabs.h"

namespace Vantrel::Engine {

bool standsIn(const ModelPlace& place, const Element& e, ElementId phaseId);  // at the end of that phase

class EnergySlabs {
public:
  struct Piece {
    RoomSlab slab;
    geo::SolidPtr solid;                // where it stands
    std::vector<geo::Ring> outlines{};  // of its undersides, seen from above
    bool bears() const;                 // people stand on it, or it is a roof: no mere ceiling
  };
  struct Layer {  // a piece, as it lies over a point
    geo::Heights heights;
    geo::Vec normal;  // of its underside; looks up
    const Piece* piece;
    double thickness() const { return heights.high - heights.low; }
  };
  // Upright through a floor or a roof, whatever its slope. One of glass is a hole as a whole.
  struct Hole {
    const Element* element;
    const ModelPlace* place;
    std::vector<geo::Vec> corners;  // within the slab
    geo::Outline box;               // with all that surfaces may lie above and below it
  };
  EnergySlabs(const std::vector<ModelPlace>& places, ElementId phaseId);  // the places outlive it
  const std::vector<Piece>& pieces() const { return pieces_; }
  const Piece* find(geo::Vec at, double low, double high) const;  // that far below and above; null: there is none
  // Those that begin and end between two heights, from below.
  std::vector<Layer> layersAt(geo::Vec2 at, const geo::Heights& between) const;
  std::optional<Layer> thickestAt(geo::Vec2 at, const geo::Heights& between) const;  // none: there is none
  // Divides a plan where those in a box end. False: none does.
  bool divide(geo::Arrangement& plan, const geo::Outline& box) const;
  template<class F> void eachHole(const geo::Outline& box, F f) const {
    holesGrid_.eachNear(box, [&](int number) {
      if (const Hole& hole = holes_[std::size_t(number)]; hole.box.intersects(box)) f(hole);
    });
  }

private:
  void addHole(const Element& element, const ModelPlace& place, std::vector<geo::Vec> corners);
  void addHolesIn(const RoomSlab& slab, std::span<const geo::SolidPtr> solids, const ModelPlace& place);
  void addGlass(const RoomSlab& slab, const ModelPlace& place, const geo::Solid& solid);

  ElementId phaseId_;
  std::vector<Piece> pieces_;
  std::vector<Hole> holes_;
  geo::SpaceGrid piecesGrid_, holesGrid_;
};

}  // namespace Vantrel::Engine
