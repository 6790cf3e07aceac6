/*
 * Turns the switches of a family's element, or the normal of the plane in which it is drawn, into
 * bits for the sides that show it.
 */
#include "engine/styles/FamElemVisibility.h"
#include <cmath>
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

std::uint8_t FamElemVisibility::getSides(const geo::Vec& normal) const {
  using namespace geo;
  const auto sides = [](bool inPlans, bool above, bool front, bool side) {
    return (inPlans ? kInPlans : 0) | (above ? kFromAbove : 0) | (front ? kFromFront : 0) | (side ? kFromSide : 0);
  };
  if (model) return std::uint8_t(kInSpace | sides(planRCPCut, topBottom, frontBack, leftRight));
  // Either sign counts: (0, 0, -1) lies along z, too.
  const auto along = [](double part) { return std::abs(part) > 1 - kNear; };
  return std::uint8_t(sides(along(normal.z), along(normal.z) && !onlyWhenCut, along(normal.y), along(normal.x)));
}

}  // namespace Vantrel::Engine
