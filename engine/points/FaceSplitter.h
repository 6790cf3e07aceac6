// Regions of a face: what closed rows of curves on it enclose, and what they leave of it. They can be named as faces
// can.
#pragma once
#include "engine/points/CurveByPoints.h"

namespace Vantrel::Engine {

namespace geo {
struct Located;
class Solid;
}

class FaceSplitter : public ElementClass<FaceSplitter, Element> {
public:
  FIELD(geo::Reference, face, {}, Link::DiesWith);
  using Numbers = kvx::map<ElementId, int>;
  FIELD(Numbers, curves, {}, Link::Uses);  // each with a number of its own, after which regions are named
  FIELD(int, lastNumber, {}, Concerns::Nobody);

  // Whether they run through points that stand on one face, in closed rows.
  static bool canDivide(const ADocument& document, const std::vector<ElementId>& curveIds);
  static Err divide(ADocument& document, const std::vector<ElementId>& curveIds);
  static const FaceSplitter* find(const ADocument& document, const geo::Reference& face);  // null: it is whole

  std::vector<geo::Reference> getRegions() const;  // what is left of the face comes last
  geo::RepPtr getGeometry() const override;        // to find the regions in; nobody sees it
  geo::Extent getExtent() const override;
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;
  void regenerate(ADocument&) const override { shape_.reset(); }
private:
  geo::RepPtr makeShape(const geo::Located& face) const;
  mutable std::optional<geo::RepPtr> shape_;  // made when somebody looks
  // Of this one, which whole_ keeps: a wall has another one when its neighbours change.
  mutable const geo::Solid* solid_ = nullptr;
  mutable geo::RepPtr whole_;
};

}  // namespace Vantrel::Engine
