// A point to draw from in a family: free, or on a plane, curve or face, which it follows. It has axes, so that its
// three planes can be drawn on. Those that place an adaptive component are points of the same kind.
#pragma once
#include "engine/elements/Element.h"
#include "engine/points/PointHost.h"
#include "engine/repeats/Alike.h"
#include "engine/styles/FamElemVisibility.h"

namespace Vantrel::Engine {

using Tarsil::DB::AdaptivePointConstraintType, Tarsil::DB::AdaptivePointOrientationType, Tarsil::DB::AdaptivePointType,
    Tarsil::DB::CoordinatePlaneVisibility;

class ReferencePoint : public ElementClass<ReferencePoint, Element>, public Alike {
public:
  enum Plane { YZ, XZ, XY };

  FIELD(std::string, name, {}, {BuiltInParameter::POINT_NAME_PARAM, Concerns::Nobody});
  FIELD(XYZ, position, {}, Placed::Point);
  FIELD(XYZ, xVec, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, yVec, XYZ(0, 1, 0), Placed::Direction);
  FIELD(PointHost, host, {}, {Link::Uses, Placed::Within});  // when that goes, the point stays where it is
  FIELD(double, rotation);                                   // about the host's normal
  // It was moved, perhaps without its host, and will look for its place.
  FIELD(bool, wasCarried, {}, {Concerns::Nobody, Own::InEachPlace});
  FIELD(bool, isVisible, true, BuiltInParameter::POINT_VISIBILITY_PARAM);
  FIELD(FamElemVisibility, visibility);
  FIELD(CoordinatePlaneVisibility, showPlanes, CoordinatePlaneVisibility::WhenSelected,
        {BuiltInParameter::POINT_ELEMENT_SHOW_PLANES, Concerns::Nobody});
  FIELD(bool, showNormalPlaneOnly, {}, {BuiltInParameter::POINT_ELEMENT_SHOW_NORMAL_PLANE_ONLY, Concerns::Nobody});
  // Of adaptive components. In the family: what the point is for. Where one is placed: the component, and for which of
  // the family's points this one stands.
  FIELD(AdaptivePointType, adaptiveType);
  FIELD(int, number);  // among those of its type, from 1
  FIELD(AdaptivePointOrientationType, orientation, AdaptivePointOrientationType::HostReferenceStrictly);
  FIELD(AdaptivePointConstraintType, constraint);
  FIELD(ElementId, componentId, {}, Link::Shapes);

  static ElementId create(ADocument& document, const geo::Frame& frame);

  geo::Frame getFrame() const { return {geo::toVec(position), geo::toVec(xVec), geo::toVec(yVec)}; }
  bool isHosted() const;             // on something that is still there
  Err setHost(const PointHost& on);  // refuses one that has no such place
  // What is hosted goes to the nearest place of its host, and turns about its normal only.
  void setPosition(const XYZ& to);
  void setFrame(const geo::Frame& frame);
  void follow(ADocument& document) const;                       // goes where its host has it now
  static geo::Reference planeOf(ElementId point, Plane plane);  // for those who draw on it

  std::string getName() const override { return name; }
  ElementId getCategoryId() const override;
  geo::Feature getFeature(const geo::Reference& part) const override;
  geo::RepPtr getGeometry() const override;
  void annotate(Notes& notes) const override;  // its planes, if they always show
  bool hasOwnPlace() const override { return true; }
  void transform(const geo::Trf& by) override;
  FieldSet getFollowing(FunctionRef<bool(ElementId)> isHere) const override;
  bool isLike(const Element& state) const override;  // in its host, if that is repeated, too
  void becomeLike(const Element& state) const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<ReferencePoint>& p);
private:
  void lieIn(const geo::Frame& frame);
  void turnTo(const geo::Vec& x, const geo::Frame& onHost);  // as near to it as the host lets it
  PointHost hostNear(const geo::Vec& place) const;
};

}  // namespace Vantrel::Engine
