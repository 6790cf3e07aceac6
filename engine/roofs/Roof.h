// Roofs: planes that rise from a footprint, or a profile that is drawn out.
#pragma once
#include "engine/slabs/Slab.h"
#include "runtime/enumerations/Hosts.h"

namespace Vantrel::Engine {

using Tarsil::DB::EaveCutterType;

class RoofBase;

class RoofAttributesBase : public ElementClass<RoofAttributesBase, HostObjAttr> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Roofs; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
  const ARuntimeClass& getKindred() const override { return classOf<RoofAttributesBase>(); }
  virtual void furnish(ADocument&, const RoofBase&) const {}  // gives a roof what its type asks for beside it
};

class RoofBase : public ElementClass<RoofBase, Slab> {  // its underside lies at its height, where it is lowest
public:
  FIELD(EaveCutterType, eaveCut, EaveCutterType::PlumbCut, BuiltInParameter::ROOF_EAVE_CUT_PARAM);
  FIELD(double, fasciaDepth, 0.5, {BuiltInParameter::FASCIA_DEPTH_PARAM, Limit::Size});  // of eaves with two cuts
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Roofs; }
  double getTopAboveHeight() const override { return getThickness(); }
  // A roof without layers is nothing but the planes in which it lies, openings included: those that look down, of a
  // thin solid.
  geo::SolidPtr getSkin() const;
  // From its underside up to a height, openings or not. Throws where it is too round for that.
  virtual geo::SolidPtr getAllAbove(double top) const;
  geo::Extent getExtent() const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<RoofBase>& p);
protected:
  // Whatever is cut out of it: openings may not be up to date yet when it is.
  virtual geo::SolidPtr makeWhole(double low, double high) const { return makeUncut(low, high); }
private:
  mutable geo::SolidPtr skin_;
};

// A line of a footprint, and the plane that may rise from it.
class FootprintCurve : public ElementClass<FootprintCurve, BoundaryCurve> {
public:
  FIELD(bool, definesSlope, false, BuiltInParameter::ROOF_CURVE_IS_SLOPE_DEFINING);
  FIELD(double, slope, 0.321750554, {BuiltInParameter::ROOF_SLOPE, Limit::Slope});
  FIELD(double, heightOffset, 0, {BuiltInParameter::ROOF_CURVE_HEIGHT_OFFSET, Limit::Offset});
  FIELD(double, overhang, {}, Limit::Offset);  // beyond the wall; the plane still begins at that
  FIELD(bool, fromStructure);                  // it counts from the core of the wall, not from its face

  double getOverhang() const override;
  // Only lines along walls have these.
  std::optional<double> getWallOverhang() const;
  void setWallOverhang(double value);
  std::optional<bool> extendsIntoWall() const;
  void setExtendsIntoWall(bool extends);
  static void properties(Properties<FootprintCurve>& p);
};

class ProfileRoof : public ElementClass<ProfileRoof, RoofBase> {
public:
  // The curves that are drawn, in the order in which they are given.
  static ElementId create(ADocument& document, const std::vector<geo::Curve>& footprint, const RoofAttributesBase& type,
                          ElementId levelId, std::vector<ElementId>& drawn);
  static void properties(Properties<ProfileRoof>& p);
protected:
  bool isLevel() const override;
  geo::SolidPtr makeSolid(const Plan& plan, double low, double high) const override;
  geo::SolidPtr makeUncut(double low, double high) const override;  // when an opening is round, or takes an eave away
  geo::SolidPtr makeWhole(double low, double high) const override { return makeSolid(getPlan(false), low, high); }
};

// A row of curves on an upright plane, as thick as its type, drawn out across the plane.
class Roof : public ElementClass<Roof, RoofBase> {
public:
  FIELD(double, start, {}, Limit::Offset);
  FIELD(double, end, {}, Limit::Offset);
  FIELD(XYZ, way, {}, Placed::Direction);  // in which these count, square to its profile
  FIELD(bool, isMirrored);                 // the ends of a single curve have changed places, and keep their names
  static ElementId create(ADocument& document, const std::vector<geo::Curve>& profile, const Element& plane,
                          const RoofAttributesBase& type, ElementId levelId, double start, double end);
  std::vector<const CurveElem*> getProfile() const;  // in a row; throws when they are none
  void transform(const geo::Trf& by) override { Parent::transform(by), isMirrored ^= by.mirrors(); }
  void regenerate(ADocument& document) const override;
  geo::SolidPtr getAllAbove(double top) const override;
protected:
  bool isLevel() const override { return false; }
  geo::Outline getReach() const override;
  geo::SolidPtr makeUncut(double low, double high) const override;
private:
  geo::Vec getWay() const;
  struct Row {  // its profile, in order; the roof lies on the left
    std::vector<geo::Curve> curves{};
    std::vector<int> tags{};
  };
  Row getRow() const;
};

}  // namespace Vantrel::Engine
