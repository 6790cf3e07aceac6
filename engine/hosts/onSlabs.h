// What stands on a roof or a floor keeps its place in plan when that rises or gets steeper. On all other faces, what
// they take along goes the shortest way.
#pragma once
#include <cmath>
#include "engine/geometry/planes.h"
#include "engine/hosts/HostObj.h"

namespace Vantrel::Engine {

inline bool keepsPlan(const Element* faceOf, const geo::Frame& face) {
  return cast<HostObj>(faceOf) && !faceOf->getCurve() && std::abs(face.z().z) > geo::kNear;
}

}  // namespace Vantrel::Engine
