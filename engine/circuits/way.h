// The way of a wire: from where it begins to the nearest place, and on to the nearest that is left, along the axes of
// the first: a board stands as its building does, however that is turned.
#pragma once
#include <vector>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

struct WireWay {
  std::vector<int> order;  // of the places
  double length = 0;
};
WireWay findWay(const geo::Trf& from, const std::vector<geo::Vec>& places);

}  // namespace Vantrel::Engine
