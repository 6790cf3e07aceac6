// The grid on which the family of a panel draws it: its placement points stand on the nodes that a tile of some pattern
// has for corners.
#pragma once
#include <optional>
#include "engine/dividedSurfaces/TilePattern.h"
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class Family;

struct PanelGrid {
  TilePatternsBuiltIn pattern;
  double u, v;  // from line to line, along x and y

  // None: the family has no such points, or they are the corners of no tile.
  static std::optional<PanelGrid> of(const Family& family);
  // The first point stays where it is. Refuses what is no distance.
  static Err setSpacing(const Family& family, double u, double v);
};

}  // namespace Vantrel::Engine
