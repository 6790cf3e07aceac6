// What stands on a level or a floor goes up and down with it.
#pragma once
#include <cmath>
#include <optional>
#include <utility>
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

class GroundBelow {  // on which an element stood when it was renewed last
  const ADocument* document_ = nullptr;
  ElementId on_{};
  double height_ = 0;
  std::optional<double> z_{};
public:
  // So far the element has to go up, which is being renewed. Z: where it is; if that has gone along already, as when
  // somebody moves a whole building, it stays. None: nobody but its ground takes it along.
  double riseOf(const Element& e, ElementId on, double height, std::optional<double> z = {}) {
    const GroundBelow before = std::exchange(*this, {});
    document_ = &e.document(), on_ = on, height_ = height, z_ = z;
    const bool isSame = before.document_ == document_ && before.on_ == on && before.z_.has_value() == z.has_value();
    const double rise = isSame ? height - before.height_ : 0;
    const bool hasGone = z && std::abs(*z - before.z_.value_or(0) - rise) <= geo::kNear;
    if (std::abs(rise) <= geo::kEqual || hasGone || !e.document().isModifiable()) return 0;
    if (z_) *z_ += rise;
    return rise;
  }
};

}  // namespace Vantrel::Engine
