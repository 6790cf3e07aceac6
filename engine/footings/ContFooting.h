// A strip of concrete under a wall, which it follows.
#pragma once
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"

namespace Vantrel::Engine {

class VWall;

class ContFootingType : public ElementClass<ContFootingType, HostObjAttr> {
public:
  // Laid evenly about the middle of the wall: a width of 2 reaches 1 to either side.
  FIELD(double, footingWidth, 2, {BuiltInParameter::CONTINUOUS_FOOTING_WIDTH, Limit::Size});
  // Counts downwards from the foot of the wall: with the foot at 0 and a thickness of 1, the
  // strip's base lies at -1.
  FIELD(double, thickness, 1, {BuiltInParameter::CONTINUOUS_FOOTING_THICKNESS, Limit::Size});
  FIELD(ElementId, materialId, {}, {Link::Uses, BuiltInParameter::MATERIAL_ID_PARAM});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_StructuralFoundation; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
};

class ContFooting : public ElementClass<ContFooting, HostObj> {
public:
  // The strip has no line of its own. Its place and length are worked out from this wall, so they
  // follow when the wall changes.
  FIELD(ElementId, wallId, {}, Link::LiesIn);
  static ElementId create(ADocument& document, const ContFootingType& type, const VWall& wall);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_StructuralFoundation; }
  double getLength() const;
  double getVolume() const;
  geo::RepPtr getGeometry() const override;  // under the middle of the wall: see Footings
  OverviewOf getOverview() const override;
  std::span<const Check> getChecks() const override;
  static void properties(Properties<ContFooting>& p);
};

}  // namespace Vantrel::Engine
