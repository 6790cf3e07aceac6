// A profile along a wall: a moulding on it, or a groove in it. A plain value, of an element or of a wall type.
#pragma once
#include <cmath>
#include <tuple>
#include "engine/geometry/vec.h"
#include "runtime/enumerations/Walls.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

using Tarsil::DB::DistanceMeasuredFrom, Tarsil::DB::WallSide, Tarsil::DB::WallSweepType;

struct WallSweepInfo {
  WallSweepType type = WallSweepType::Sweep;
  bool isVertical = false, isFixed = false;  // fixed: it belongs to the type, and cannot be moved in one wall
  double distance = 0;  // level ones: from the foot or the top; upright ones: from the wall's start
  DistanceMeasuredFrom from = DistanceMeasuredFrom::Base;
  WallSide side = WallSide::Exterior;
  double wallOffset = 0;  // out of the wall's face
  double setback = 0;     // from the wall's ends
  Tarsil::DB::ElementId profileId{}, materialId{};
  int id = 0;  // among those of its kind in a structure
  bool isFlipped = false, isCutByInserts = true, cutsWall = true;
  static constexpr auto members() {
    using I = WallSweepInfo;
    return std::tuple(&I::type, &I::isVertical, &I::isFixed, &I::distance, &I::from, &I::side, &I::wallOffset,
                      &I::setback, &I::profileId, &I::materialId, &I::id, &I::isFlipped, &I::isCutByInserts,
                      &I::cutsWall);
  }
  bool operator==(const WallSweepInfo&) const = default;
  bool isPossible() const {
    const auto isNear = [](double v) { return std::abs(v) <= geo::kFarthest; };
    return isMember(type) && isMember(from) && isMember(side) && isNear(distance) && isNear(wallOffset) &&
           isNear(setback);
  }
};

}  // namespace Vantrel::Engine
