// In which views an element of a family is seen.
#pragma once
#include <cstdint>
#include <tuple>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

struct FamElemVisibility {
  bool model = true;         // else it is drawn in the views that look along its plane's normal
  bool onlyWhenCut = false;  // of these: where the view cuts the family
  bool planRCPCut = true, topBottom = true, frontBack = true, leftRight = true;  // of the model's
  bool coarse = true, medium = true, fine = true;
  static constexpr auto members() {
    using V = FamElemVisibility;
    return std::tuple(&V::model, &V::onlyWhenCut, &V::planRCPCut, &V::topBottom, &V::frontBack, &V::leftRight,
                      &V::coarse, &V::medium, &V::fine);
  }
  bool operator==(const FamElemVisibility&) const = default;
  std::uint8_t getLevels() const { return std::uint8_t(coarse | medium << 1 | fine << 2); }  // as geo::Node has them
  std::uint8_t getSides(const geo::Vec& normal = {}) const;  // likewise; the normal of the plane in which it is drawn
};

}  // namespace Vantrel::Engine
