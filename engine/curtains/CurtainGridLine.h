#pragma once
#include "engine/geometry/curve.h"
#include "engine/hosts/HostObj.h"

namespace Vantrel::Engine {

class CGDriver;

class CurtainGridLine : public ElementClass<CurtainGridLine, HostObj> {  // mullions stand on it
public:
  static constexpr int kNone = INT32_MIN;
  FIELD(ElementId, gridId, {}, Link::PartOf);
  FIELD(bool, isU);                                 // it runs along the face
  FIELD(int, number, kNone);                        // that the type's layout has for it
  FIELD(bool, byHand);                              // it lies where hands have put it. A locked one is laid out
  FIELD(double, position);                          // up, or along the face, where that begins
  FIELD(bool, furnished, false, Concerns::Nobody);  // the cells behind it have had their panels

  ElementId getCategoryId() const override;
  const CGDriver& getGrid() const;
  std::vector<geo::Curve> getSegments(bool removed, bool there) const;
  std::optional<geo::Curve> getFullCurve() const;  // none: it lies beside its face
  void moveTo(double to);                          // by hand, between its neighbours
  bool canBeMoved() const override { return true; }
  void transform(const geo::Trf& by) override;
  std::span<const Check> getChecks() const override;
  void regenerate(ADocument& document) const override;
};

}  // namespace Vantrel::Engine
