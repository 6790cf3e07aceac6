// The type of walls that consist of others, one above the other, as a brick base with studs on it.
#pragma once
#include "engine/geometry/vec.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using Tarsil::DB::WallLocationLine;

struct WallTier {
  ElementId typeId;   // of the wall there: one with layers
  double height = 0;  // of the one that grows, nothing
  double offset = 0;  // outwards, from where the alignment has it
  static constexpr auto members() { return std::tuple(&WallTier::typeId, &WallTier::height, &WallTier::offset); }
  bool operator==(const WallTier&) const = default;
  bool isPossible() const { return height >= 0 && height <= geo::kFarthest && std::abs(offset) <= geo::kFarthest; }
};

class StackedWallType : public ElementClass<StackedWallType, WallType> {
public:
  FIELD(Arr<WallTier>, tiers, {}, Link::Holds);  // from the foot
  FIELD(int, growing);                           // the tier that takes what the others leave of the height
  FIELD(WallLocationLine, alignment);            // what of its walls lies in one plane

  struct Stretch {  // of a wall's height
    int tier;
    double from, to;
    double outwards;  // its middle, from that of the whole wall: see getMiddle
  };
  std::vector<Stretch> getStretches(double height) const;  // a low wall lacks the upper ones
  double getLeastHeight() const;                           // in which all of them have room

  WallKind getKind() const override { return WallKind::Stacked; }
  bool hasLayers() const override { return false; }
  double offsetOf(WallLocationLine line) const override;
  void furnish(ADocument& document, const VWall& wall) const override;
  geo::RepPtr getSample() const override;
protected:
  double measureWidth() const override;
private:
  const WallType* typeOf(const WallTier& tier) const;  // null: it is gone, or has no layers
  struct Sides {
    double inner, outer;  // from the plane in which the walls are aligned, outwards
  };
  Sides sidesOf(const WallTier& tier) const;
  Sides getSides() const;  // of all together
  double getMiddle() const;
};

}  // namespace Vantrel::Engine
