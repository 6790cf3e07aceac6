// Dimensions between what stands side by side, between directions, along an arc, and of its radius. "create" gives an
// invalid id for references that cannot be measured so.
#pragma once
#include "engine/dimensions/Dimension.h"

namespace Vantrel::Engine {

class DBView;
using References = std::vector<geo::Reference>;

class LinearDimString : public ElementClass<LinearDimString, Dimension> {
public:
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(XYZ, direction, XYZ(1, 0, 0), Placed::Direction);
  // Leaves out what does not stand square to the line.
  static ElementId create(ADocument& document, const geo::Line& line, const References& references, ElementId viewId);
  // Takes the second reference to the first one, and keeps it there.
  static ElementId align(const DBView& view, const geo::Reference& first, const geo::Reference& second);
  DimensionShape getShape() const override { return DimensionShape::Linear; }
  std::optional<geo::Curve> getDrawnCurve() const override;
  std::optional<geo::Vec> getPoint(int witness) const;  // on its line
  geo::Extent getExtent() const override;
  Way getWay() const override { return {geo::toVec(direction)}; }
  std::optional<double> getPosition(int witness) const override;
  std::optional<geo::Vec> getSegOrigin(int segment) const override;
  void annotate(Notes& notes) const override;
  void turnWithMeasured() const override;
protected:
  const XYZ* getHead() const override { return &origin; }
};

// Between two lines or upright planes, in the plane of an arc.
class AngularDim : public ElementClass<AngularDim, Dimension> {
public:
  FIELD(XYZ, center, {}, Placed::Point);  // of the arc on which it is drawn
  FIELD(XYZ, xVec, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, yVec, XYZ(0, 1, 0), Placed::Direction);
  FIELD(double, radius, 1, Limit::Size);
  // The arc lies in the angle that is meant.
  static ElementId create(ADocument& document, const geo::Curve& arc, const geo::Reference& first,
                          const geo::Reference& second, ElementId viewId);
  DimensionShape getShape() const override { return DimensionShape::Angular; }
  std::optional<geo::Curve> getDrawnCurve() const override;
  Way getWay() const override { return {getFrame().z(), true}; }
  std::optional<double> getPosition(int witness) const override;
  std::optional<geo::Vec> getSegOrigin(int segment) const override;
  void annotate(Notes& notes) const override;
  // Where elements turn that it holds. None: what it refers to does not cross.
  virtual std::optional<geo::Vec> getPivot() const;
protected:
  const XYZ* getHead() const override { return &center; }
  void draw(const geo::Ellipse& arc);
  bool takeSides(const geo::Curve& arc);  // those on which the arc ends. False: nothing crosses there
  geo::Frame getFrame() const { return {geo::toVec(center), geo::toVec(xVec), geo::toVec(yVec)}; }
  std::optional<geo::Line> getTrace(int witness) const;  // in its plane
};

class ArcLengthDim : public ElementClass<ArcLengthDim, AngularDim> {  // between what crosses an arc
public:
  FIELD(geo::Reference, arc, {}, Link::Measures);
  static ElementId create(ADocument& document, const geo::Curve& drawn, const geo::Reference& arc,
                          const geo::Reference& first, const geo::Reference& second, ElementId viewId);
  DimensionShape getShape() const override { return DimensionShape::ArcLength; }
  std::vector<geo::Reference> getReferences() const override;
  std::optional<double> getPosition(int witness) const override;
  double getScale() const override;
  std::optional<geo::Vec> getPivot() const override;
  bool isWhole() const override { return witnesses.size() == 2 && !hasLost(); }
private:
  std::optional<geo::Ellipse> getArc() const;
};

class RadialDim : public ElementClass<RadialDim, Dimension> {
public:
  FIELD(geo::Reference, arc, {}, Link::Measures);
  FIELD(XYZ, origin, {}, Placed::Point);  // its value is written on this side
  FIELD(double, place, 0);                // the radius, when all fitted last: see Witness
  static ElementId create(ADocument& document, const geo::Reference& arc, const XYZ& origin, ElementId viewId);
  DimensionShape getShape() const override { return DimensionShape::Radial; }
  std::vector<geo::Reference> getReferences() const override { return {arc}; }
  std::optional<geo::Curve> getDrawnCurve() const override;  // from the middle to the arc
  std::optional<double> getSegValue(int segment) const override;
  void annotate(Notes& notes) const override;
  bool isWhole() const override { return !hasLost(); }
  const Element* getHeld() const;  // whose line is the arc; null: nobody's, as that of a revolved form
  bool canBeHeld() const override { return getHeld(); }
  bool hasBeenMoved() const override;
protected:
  const XYZ* getHead() const override { return &origin; }
};

}  // namespace Vantrel::Engine
