// Solids of walls that the kernel had to make, by the shapes that they were made of. It takes a thousand times longer
// than for a straight wall, and most of what happens around a wall leaves its shape as it was.
#pragma once
#include <unordered_map>
#include "engine/walls/WallShape.h"
#include "engine/walls/WallSweep.h"

namespace Vantrel::Engine {

class RoundWalls {
  struct Made {
    int layer;
    WallShape of;
    std::vector<WallProfile> grooves;
    bool isFlipped;
    geo::SolidPtr solid;  // null: it cannot be made
  };
  static constexpr std::size_t kKept = 2000, kKeptOfWall = 16;  // a solid takes some 30 KB
  std::unordered_map<int, std::vector<Made>> made_;             // by the walls' ids
  std::size_t count_ = 0;
public:
  geo::SolidPtr get(const VWall& wall, const WallShape& shape, int layer);  // without its grooves
};

}  // namespace Vantrel::Engine
