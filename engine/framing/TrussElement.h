// A truss: beams where the lines of its family lie, stretched from end to end of a line or an arc and upright over it.
#pragma once
#include "engine/framing/BeamHolder.h"
#include "engine/placement/GroundBelow.h"
#include "runtime/enumerations/Framing.h"

namespace Vantrel::Engine {

using Tarsil::DB::StickSymbolLocation;
using Tarsil::DB::Structure::TrussChordLocation, Tarsil::DB::Structure::TrussMemberType;

class TrussElement : public ElementClass<TrussElement, BeamHolder> {
public:
  using Parameter = BuiltInParameter;
  FIELD(CurvePtr, base);
  FIELD(Shared<WorkPlane>, plane, {}, Link::Uses);                 // with which the base goes
  FIELD(double, angle, {}, Parameter::TRUSS_ELEMENT_ANGLE_PARAM);  // about the base, from upright
  FIELD(TrussChordLocation, bearingChord, {}, Parameter::TRUSS_BEARING_CHORD_TOP_BOTTOM_PARAM);  // lies on the base
  FIELD(bool, hasTopChord, true, Parameter::TRUSS_ELEMENT_CREATE_TOP_PARAM);
  FIELD(bool, hasBottomChord, true, Parameter::TRUSS_ELEMENT_CREATE_BOTTOM_PARAM);
  // Where coarse views have the lines that stand for its members, as long as these say nothing of that.
  FIELD(StickSymbolLocation, stickSymbol, StickSymbolLocation::StickViewCenter,
        Parameter::TRUSS_ELEMENT_STICK_JUST_PARAM);
  FIELD(double, otherChordInset);  // of the one that does not bear, at both ends; never below 0
  // Chords that follow a roof or a floor, or were drawn: then their points, along the base (x) and above it (z).
  FIELD(ElementId, topTargetId, {}, Link::Uses);
  FIELD(ElementId, bottomTargetId, {}, Link::Uses);
  FIELD(Arr<XYZ>, topProfile);
  FIELD(Arr<XYZ>, bottomProfile);

  static bool canBeBase(const geo::Curve& curve, const Element& plane);
  static ElementId create(ADocument& document, const FamilySymbol& type, const Element& plane, const geo::Curve& base);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_StructuralTruss; }
  bool allowsCurve(const geo::Curve& curve) const override;
  geo::Extent getExtent() const override;  // of its lines
  void regenerate(ADocument& document) const override;
  static void properties(Properties<TrussElement>& p);

  std::vector<geo::Curve> getLines() const;  // of its members, as its type and its profile have them
  TrussMemberType kindOf(const HeldBeam& member) const;
  double getHeight() const;

  Err attachChord(ElementId target, TrussChordLocation chord, bool removesProfile);
  Err detachChord(TrussChordLocation chord);
  bool canHaveProfile(const std::vector<geo::Curve>& top, const std::vector<geo::Curve>& bottom) const;
  void setProfile(const std::vector<geo::Curve>& top, const std::vector<geo::Curve>& bottom);
  void removeProfile() { topProfile = {}, bottomProfile = {}; }

private:
  struct Shape;
  geo::Vec at(double along, double above) const;
  double angleOfPost(const geo::Curve& line) const;
  std::optional<Arr<XYZ>> readProfile(const std::vector<geo::Curve>& chord) const;
  std::optional<double> heightOfTarget(ElementId target, double along, bool isTop) const;
  Shape getShape() const;
  std::vector<Stretch> layOut() const;
  void followPlane() const;
  void followLevel() const;
  mutable GroundBelow ground_;
};

}  // namespace Vantrel::Engine
