// The outlines of walls in an IFC file, as they stand there under sloping roofs.
//
// Seen along the wall's middle plane: x along its axis, y up. A file shows bodies that end where other walls go
// through, so their outlines have gaps and steps. What another wall, an opening or a door fills there belongs to the
// wall: its joints make the gap anew.
#pragma once
#include "engine/geometry/box.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcimport/IFCSource.h"

namespace Vantrel::Engine {

class WallOutlines {
public:
  explicit WallOutlines(IFCSource& from) : from_(from) {}

  struct Wall {
    IFCAnyHandle product;
    geo::Frame plane;   // upright, along the axis, and its origin is where that begins
    double length = 0;  // of the axis
    double width = 0;
  };
  // Its pieces. None: its shape is not to be understood.
  std::vector<geo::Region> find(const Wall& wall);

private:
  struct Neighbour {
    IFCAnyHandle product;
    geo::Outline box;
    bool isWall;
  };
  std::vector<geo::Region> outlineIn(const Wall& wall);  // in its plane alone
  void findNeighbours();
  std::vector<geo::Region> besides(const Wall& wall);  // what may fill its gaps

  IFCSource& from_;
  std::vector<Neighbour> neighbours_;  // of all walls; found when first needed
  geo::PlanGrid grid_;
  bool areFound_ = false;
};

}  // namespace Vantrel::Engine
