// A reference plane: drawn in a view, it stands for a plane in space.
#pragma once
#include "engine/datums/DatumPlane.h"

namespace Vantrel::Engine {

// A plane to work on, drawn from its free end to the one with the bubble. Both lie on its x direction.
class RefPlane : public ElementClass<RefPlane, DatumPlane> {
public:
  FIELD(XYZ, freeEnd, {}, Placed::Point);
  FIELD(XYZ, xVec, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, yVec, XYZ(0, 0, 1), Placed::Direction);
  FIELD(double, reach, 1, Limit::Offset);  // from the free end to the other, along x; may be negative

  // Refuses ends that coincide, and a cut vector that is null or not square to the line between them.
  static ElementId create(ADocument& document, const XYZ& bubbleEnd, const XYZ& freeEnd, const XYZ& cutVec);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_CLines; }
  std::optional<geo::Frame> getPlane() const override;
  std::span<const Check> getChecks() const override;
  void annotate(Notes& notes) const override;

  XYZ getBubbleEnd() const { return freeEnd + xVec * reach; }
  XYZ getNormal() const { return xVec.CrossProduct(yVec); }
  // These refuse what would turn the plane out of its y direction, and what lies nowhere.
  void setEnds(const XYZ& bubbleEnd, const XYZ& freeEnd);
  void setDirection(const XYZ& direction);
  void flip() { yVec = -yVec; }
};

}  // namespace Vantrel::Engine
