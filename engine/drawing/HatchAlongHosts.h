// Hatches that lie along what they fill, as insulation does in a wall, whichever way that runs.
#pragma once
#include <map>
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

// The way in which an area is longest, above -90 and up to 90 degrees: so whatever is written along it can be read.
// None: it is as wide as long.
std::optional<double> findDirection(std::span<const geo::Region> area);

class HatchAlongHosts {
  const Fill& hatch_;
  std::map<long, Shared<FillPattern>> turned_;  // by hundredths of a degree: walls that run alike share one
public:
  explicit HatchAlongHosts(const Fill& hatch) : hatch_(hatch) {}
  void draw(Drawing& out, std::span<const geo::Region> area);
};

}  // namespace Vantrel::Engine
