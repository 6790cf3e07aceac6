// A wall: a line or an arc in plan, a height, and the layers of its type.
#pragma once
#include "engine/geometry/curve.h"
#include "engine/hosts/HostObj.h"
#include "runtime/enumerations/Walls.h"

namespace Vantrel::Engine {

namespace geo {
class Solid;
struct CurveLoop;
enum class Role : std::uint8_t;
}
class WallType;
struct WallLine;
struct WallShape;
using Tarsil::DB::StructuralWallUsage, Tarsil::DB::WallLocationLine;

class VWall : public ElementClass<VWall, HostObj> {
public:
  FIELD(CurvePtr, axis);  // a line or an arc on the wall's level
  FIELD(double, height, 20.0, {BuiltInParameter::WALL_USER_HEIGHT_PARAM, Limit::Size});
  FIELD(ElementId, topLevelId, {}, {Link::Uses, BuiltInParameter::WALL_HEIGHT_TYPE});  // up to which it reaches, if any
  FIELD(double, topOffset, {}, {BuiltInParameter::WALL_TOP_OFFSET, Limit::Offset});    // beyond that
  FIELD(double, baseOffset, {}, {BuiltInParameter::WALL_BASE_OFFSET, Limit::Offset});  // from the level up to the foot
  // How far the regions that its type lets do so reach beyond its top and its foot.
  FIELD(double, topExtension, {}, {BuiltInParameter::WALL_TOP_EXTENSION_DIST_PARAM, Limit::Offset});
  FIELD(double, footExtension, {}, {BuiltInParameter::WALL_BOTTOM_EXTENSION_DIST_PARAM, Limit::Offset});
  FIELD(Arr<CurvePtr>, profile, {},
        Placed::Within);  // seen from the right, along (x) and up (y): in place of the upright rectangle
  FIELD(WallLocationLine, locationLine, {}, BuiltInParameter::WALL_KEY_REF_PARAM);  // what of the wall lies on the axis
  FIELD(double, aside, 0, Limit::Offset);  // of its middle, to the left of where the location line has it
  FIELD(bool, flipped);                    // the outer side is the right one
  FIELD(bool, mirrored);                   // the front is the right one: see WallShape
  FIELD(int, unjoined);                    // bits 1 and 2: that end joins no other wall
  FIELD(int, leading);                     // bits 1 and 2: that end goes through the corner with another wall
  FIELD(StructuralWallUsage, usage, {}, BuiltInParameter::WALL_STRUCTURAL_USAGE_PARAM);
  FIELD(std::string, mark, {}, {BuiltInParameter::ALL_MODEL_MARK, Concerns::Nobody});

  struct Plan {  // what a new wall is made from
    geo::Curve axis;
    double height = 20, offset = 0;
    std::vector<geo::Curve> profile{};
  };
  static ElementId create(ADocument& document, const Plan& plan, const WallType& type, ElementId levelId, bool flip,
                          bool structural);
  // The wall that fills a closed loop in an upright plane; its outer side looks along the normal. None: the plane lies.
  static std::optional<Plan> planOf(const geo::CurveLoop& outline, const geo::Vec& normal);

  bool hasNotes() const override { return false; }
  ElementId getCategoryId() const override {  // stacked walls are listed apart: what they are made of counts once
    return isStacked() ? BuiltInCategory::OST_StackedWalls : BuiltInCategory::OST_Walls;
  }
  bool isParameterModifiable(ElementId id) const override;
  double getWidth() const;                               // of its type
  double getLeft() const;                                // from the axis to its left side
  virtual ElementId getWholeId() const { return id(); }  // of the stacked wall that it is a part of, or its own
  bool isStacked() const;                                // it consists of others, one above the other
  std::vector<const VWall*> getParts() const;            // those, from the foot; of any other wall, itself
  double getLength() const { return axis ? axis->length() : 0; }
  bool joinsAt(int end) const { return !(unjoined >> end & 1); }
  bool leadsAt(int end) const { return leading >> end & 1; }
  WallLine getLine() const;    // seen from above
  WallShape getShape() const;  // as it would stand alone, without openings
  // Joined to its neighbours, with openings: all of it, or one layer. Null: it has no axis. As it stood then, without
  // the windows and neighbours that had gone or were still to come.
  virtual std::shared_ptr<const geo::Solid> getSolid(int layerId = 0, const Standpoint& when = {}) const;
  // From where it would stand upright to where it is: a wall in a sloping cell lies there. None: it stands.
  virtual std::optional<geo::Trf> getLean() const { return {}; }
  std::shared_ptr<const geo::Solid> getLayerSolid(int id, const Standpoint& when = {}) const override {
    return getSolid(id, when);
  }
  double getMiddle() const override { return getLeft() - getWidth() / 2; }
  geo::RepPtr getGeometry() const override { return getShapeAt({}); }
  geo::RepPtr getShapeAt(const Standpoint& when) const override;
  geo::RepPtr getShapeIn(const DBView& view) const override;  // as it stood when the view looks at it
  std::vector<geo::Reference> getFaces(Side side) const override;
  geo::Feature getFeature(const geo::Reference& part) const override;
  geo::RepPtr getLayers(ElementId phase = {}) const override;
  std::vector<MaterialQuantity> getMaterialQuantities() const override;  // with the mouldings of its type
  double getVolume(const Standpoint& when = {}) const;
  double getArea(const Standpoint& when = {}) const;  // of its outer side, without openings
  geo::Extent getExtent() const override;
  bool canBeCut() const override { return true; }
  double getFoot() const override { return (axis ? axis->from().z : 0) + baseOffset; }
  const HostObj* hostAt(const geo::Vec& at, const Insert& insert) const override;
  void transform(const geo::Trf& by) override;
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override;
  void eachCompanion(FunctionRef<void(ElementId)> f) const override;  // the curtain walls that stand in it
  bool comesAlong(FunctionRef<bool(ElementId)> goes) const override;  // a curtain wall with the one in which it stands
  void setCurve(const geo::Curve& curve) override;                    // an outline goes with it
  std::optional<geo::Vec> getOrientation() const;  // out of its outer side, where it starts; none: it has no shape
  bool allowsCurve(const geo::Curve& curve) const override;  // level lines and arcs
  Joint getJoint(int end) const override;
  std::vector<CurveEnd> getEndsBetween() const override;
  bool setJoinType(int end, Tarsil::DB::JoinType type) const override;
  std::span<const Check> getChecks() const override;
  OverviewOf getOverview() const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<VWall>& p);
protected:
  bool liesOn(Side side, const geo::Solid& solid, int face) const override;
private:
  geo::Role roleOf(Side side) const;  // of the faces on its inner or outer side
  void followHeight() const;
  mutable double heightBefore_ = 0, topBefore_ = 0;  // when it was renewed last: its own and its outline's
};

}  // namespace Vantrel::Engine
