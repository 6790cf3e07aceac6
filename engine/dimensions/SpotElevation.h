// Tells how high a point lies, or its coordinates. It stays on what it refers to.
#pragma once
#include "engine/dimensions/Dimension.h"
#include "engine/dimensions/DimensionStyle.h"
#include "engine/placement/OnPlane.h"

namespace Vantrel::Engine {

class SpotElevationStyle : public ElementClass<SpotElevationStyle, DimensionStyle> {
public:
  static ElementId getOrCreateDefault(ADocument& document, DimensionStyleType styleType);
  ElementId getCategoryId() const override;
};

class SpotElevation : public ElementClass<SpotElevation, Dimension>, public OnPlane {
public:
  FIELD(geo::Reference, reference, {}, Link::Measures);
  FIELD(double, u);  // these two say where on it
  FIELD(double, v);
  FIELD(XYZ, bend, {}, Placed::Point);  // where its leader turns
  FIELD(XYZ, end, {}, Placed::Point);   // and where it leads
  FIELD(bool, hasLeader);

  struct Leader {
    XYZ bend, end;
    bool isShown;
  };
  // At the point of the reference that is nearest to the origin. Invalid: there is none.
  static ElementId create(ADocument& document, DimensionStyleType kind, const geo::Reference& reference,
                          const XYZ& origin, const Leader& leader, ElementId viewId);
  ElementId getCategoryId() const override;
  DimensionShape getShape() const override { return DimensionShape::Spot; }
  std::vector<geo::Reference> getReferences() const override { return {reference}; }
  std::optional<geo::Vec> getMeasurePt() const;  // none: what it refers to is not there now
  geo::Extent getExtent() const override;
  bool isWhole() const override { return !hasLost(); }
  void annotate(Notes& notes) const override;
  void stayBeside() const override;
  FieldSet getFollowing(FunctionRef<bool(ElementId)> isHere) const override;  // mirrored, faces count the other way
private:
  struct Stood {
    BesideNoted::Place host;
    geo::Vec point;
  };
  mutable std::optional<Stood> stood_;  // when it was renewed last
  void riseWithHost(const geo::Feature& there) const;
  ElementId getMarkedId() const override { return reference.path.empty() ? ElementId() : reference.path[0]; }
  void movePoint(const geo::Trf& by) override;
};

}  // namespace Vantrel::Engine
