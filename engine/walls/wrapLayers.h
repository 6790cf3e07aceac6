// Outer and inner layers that turn around the free ends of a wall and into its openings, as its type has it. Only where
// a view cuts the wall: its volumes do not count them.
#pragma once
#include <vector>
#include "engine/elements/Standpoint.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

class VWall;

struct LayerPiece {
  int layer;  // its place in the type's structure
  geo::SolidPtr solid;
};
// Nothing: they do not turn. Those of walls that are round, have an outline of their own or change over their height
// never do.
std::vector<LayerPiece> wrapLayers(const VWall& wall, const Standpoint& when);  // see VWall::getSolid

}  // namespace Vantrel::Engine
