// Heights of a building, and the pieces in which what stands there is listed.
#pragma once
#include "engine/geometry/box.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

struct Heights {
  double low = Outline::kNowhere, high = -Outline::kNowhere;  // none
  static Heights all() { return {-Outline::kNowhere, Outline::kNowhere}; }
  void add(const Heights& more) { low = std::min(low, more.low), high = std::max(high, more.high); }
  bool reach(double height) const { return low <= height && height <= high; }
};

struct HeightPieces {                  // both ends count
  static constexpr double kFeet = 12;  // each: about a storey
  int low, high;
  explicit HeightPieces(const Heights& heights, double feet = kFeet)
      : low(pieceOf(heights.low, feet)),
        high(pieceOf(heights.high, feet)) {}
  bool operator==(const HeightPieces&) const = default;
  bool areMany() const { return high - low >= 64; }
private:
  static int pieceOf(double z, double feet) { return int(std::floor(std::clamp(z, -kFarthest, kFarthest) / feet)); }
};

}  // namespace Vantrel::Engine::geo
