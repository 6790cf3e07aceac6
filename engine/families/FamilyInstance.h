// A door, a window, a column, a table: one piece of a family type, in a host or on its own.
#pragma once
#include "engine/connectors/Connector.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/Insert.h"
#include "engine/leaders/Leader.h"
#include "engine/memberEnds/MemberEnds.h"
#include "engine/placement/GroundBelow.h"
#include "engine/solids/graphics.h"
#include "runtime/enumerations/Families.h"
#include "runtime/enumerations/StructuralType.h"

namespace Vantrel::Engine {

class FamilySymbol;
class HostObj;
class Level;
struct PartPlace;
struct SymbolShape;
using SymbolShapePtr = std::shared_ptr<const SymbolShape>;
using Tarsil::DB::ControlShape, Tarsil::DB::Structure::StructuralInstanceUsage, Tarsil::DB::Structure::StructuralType;

struct WorkPlane {  // on which an instance was put, and where that lay when the instance followed it last
  ElementId planeId;
  XYZ origin, x, y;
  XYZ at{};  // where the instance stood then
  static constexpr auto members() {
    return std::tuple(&WorkPlane::planeId, &WorkPlane::origin, &WorkPlane::x, &WorkPlane::y, &WorkPlane::at);
  }
};
struct TopLevel {  // up to which a column reaches
  ElementId levelId;
  double offset = 0;
  static constexpr auto members() { return std::tuple(&TopLevel::levelId, &TopLevel::offset); }
  bool isPossible() const { return isWithin(Limit::Offset, offset); }
};

class FamilyInstance : public ElementClass<FamilyInstance, Insert>, public ConnectorOwner {  // in a wall or on its own
public:
  FIELD(XYZ, position, {}, Placed::Point);               // where there is no wall
  FIELD(double, angle, {}, Placed::Angle);               // in a wall: from its direction; else about its own z axis
  FIELD(XYZ, upright, XYZ(0, 0, 1), Placed::Direction);  // where that leads
  FIELD(CurvePtr, driver);                               // which it follows, as a beam does; null: none
  FIELD(Shared<WorkPlane>, workPlane, {}, Link::Uses);   // with which it goes; null: none
  FIELD(ElementId, faceOfId, {}, {Link::GoesWith, Concerns::Nobody});  // whose face the plane follows, as of a wall
  FIELD(Shared<TopLevel>, top, {}, Link::Uses);                        // of a column; null: it is none
  FIELD(ElementId, endLevelId, {}, Link::Uses);  // with which one end of a brace or a slanted column goes
  FIELD(ElementId, superId, {}, Link::Shapes);   // the instance that it is part of
  FIELD(int, partNumber);                        // which of its parts: an id in the definition of that
  FIELD(bool, hasParts, {}, Own::InEachPart);    // of its own, when it was renewed last
  FIELD(Shared<MemberEnds>, ends, {},
        Link::Uses);  // of a beam, a brace or a column, where hands have said more of them
  FIELD(bool, isVisible, true, BuiltInParameter::IS_VISIBLE_PARAM);
  FIELD(bool, liesOnHost);                        // which has no line along which it could stand: a floor, say
  FIELD(ElementId, floorId, {}, Link::StandsOn);  // or column, at which it stands; it stays when that goes
  FIELD(bool, flippedX, {}, Own::InEachPart);
  FIELD(bool, flippedY, {}, Own::InEachPart);
  FIELD(bool, swapsRooms, {}, Concerns::Nobody);  // it leads from the room that it faces to the other one
  FIELD(double, aside, {}, Limit::Offset);        // in a wall: to the left of its middle, unless it is a hole there
  FIELD(double, besideWidth);  // so thick was the wall then: in another one, it is as far from the face behind it
  FIELD(StructuralType, structuralType);
  FIELD(StructuralInstanceUsage, structUsage);  // Undefined: as its type has it
  FIELD(std::string, mark, {}, {BuiltInParameter::ALL_MODEL_MARK, Concerns::Nobody});
  FIELD(Leaders, leaders, {}, Placed::Point);  // of a symbol in a view

  // In a wall it stands where the location comes nearest to the wall's line.
  static ElementId create(ADocument& document, const XYZ& location, const FamilySymbol& symbol, const Element* host,
                          ElementId levelId, StructuralType structuralType);
  // From end to end of a curve. Invalid: the family does not reach along lines.
  static ElementId create(ADocument& document, const geo::Curve& curve, const FamilySymbol& symbol, ElementId levelId,
                          StructuralType structuralType);

  // On a plane, as near to the location as it can be; x leads along the direction. On a line, from end to end.
  static ElementId createOn(ADocument& document, const Element& plane, const XYZ& location, const XYZ& direction,
                            const FamilySymbol& symbol);
  static ElementId createOn(ADocument& document, const Element& plane, const geo::Curve& line,
                            const FamilySymbol& symbol);

  ElementId getCategoryId() const override;
  bool knowsPhases() const override { return true; }
  const Leaders* getLeaders() const override { return &leaders; }
  void annotate(Notes& notes) const override;  // a symbol in a view, and its leaders
  bool hasNotes() const override;
  void addLeader();                                                      // beside it, until somebody says where it ends
  void removeLeader() { leaders.list.resize(leaders.list.size() - 1); }  // the latest
  // Of a panel, the curtain wall.
  virtual ElementId getHostId() const { return hostId == ElementId() ? floorId : hostId; }
  const FamilySymbol* getMasterFamilySymbol() const;
  geo::RepPtr getRep() const;               // shared; getTrf places it
  virtual geo::RepPtr getWholeRep() const;  // as if nobody stood at its ends
  // What its family draws for it, with these values and with what its place gives: a length, points, a cell. Null: it
  // has no type, or nothing is left of its place.
  virtual SymbolShapePtr getShapeWith(const ParameterValues& own) const;
  SymbolShapePtr getShape() const { return getShapeWith(boundParameters); }
  // Measures that its place gives it, whatever its type says.
  virtual void eachGiven(FunctionRef<void(ElementId, double)> f) const;
  virtual bool isRigid() const { return true; }                        // its type and its place say all about its shape
  geo::RepPtr getGeometry() const override;                            // one instance node, numbered 0
  geo::Feature getFeature(const geo::Reference& part) const override;  // as a whole, where it stands
  double getVolume() const;
  bool canBeCut() const override { return true; }
  std::vector<HostOpening> getOpenings() const override;  // those of its family, or one as wide and high as its type

  // What it stands on or in. That says where its axes lie, how it goes elsewhere, and what it follows: placement.cpp,
  // inWalls.cpp
  enum class Stand {
    OnLevel,     // at a point; with its level, if it has one
    OnSlab,      // and with a floor, a ceiling or a roof
    InWall,      // on the line of its host
    OnPlane,     // of a face, a level, a view
    AlongCurve,  // from its one end to the other; perhaps on a plane, too
    InWhole      // where the instance has it of which it is a part
  };
  Stand getStand() const;
  const XYZ& getLocation() const { return location_; }
  geo::Trf getTrf() const override;
  void placeAt(const geo::Trf& axes);     // without a host; they do not mirror
  void turnTo(const XYZ& handDirection);  // what belongs into a wall stays along it: one way or the other
  void putOn(const Element& plane);       // and goes where that goes
  bool isMirrored() const { return flippedX != flippedY; }
  bool canFlipWorkPlane() const { return bool(workPlane); }
  void flipWorkPlane();  // it leads out of the other side of its plane
  bool isWorkPlaneFlipped() const;
  bool isSlantedColumn() const { return driver && structuralType == StructuralType::Column; }
  bool can(ControlShape control) const;  // double arrows: it can be flipped so; single ones: turned by half
  void transform(const geo::Trf& by) override;
  void setCurve(const geo::Curve& curve) override;
  bool hasOwnPlace() const override;  // in a floor, say; in a wall it goes where that goes, as parts do
  void eachCompanion(FunctionRef<void(ElementId)> f) const override;  // the plane of a face, systems
  // A transition, which nobody draws or picks, comes and goes with all that it joins.
  bool comesAlong(FunctionRef<bool(ElementId)> goes) const override;
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;
  Needed getNeeded() const override { return superId == ElementId() ? Needed::No : Needed::ByItsWhole; }
  void goWithHost(const geo::Trf& by) override;
  void turnRound() override;
  // In a wall it has a sill and a head; elsewhere it stands at a height above its level.
  std::optional<double> getSillHeight() const;
  void setSillHeight(double height);
  std::optional<double> getHeadHeight() const;
  void setHeadHeight(double height);
  std::optional<double> getElevation() const;
  void setElevation(double height);
  std::optional<double> getLength() const;  // of what reaches along a line, or from level to level
  std::optional<double> getReach() const;   // the same, up to what a slanted column is attached to
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override;  // a column's head
  StructuralInstanceUsage getStructUsage() const;
  Err setStructUsage(StructuralInstanceUsage usage);  // refuses what does not fit what it bears

  // Where beams and columns end: ends.cpp
  OverviewOf getOverview() const override;  // who stops at whom
  Joint getJoint(int end) const override;
  std::vector<CurveEnd> getEndsBetween() const override;
  std::optional<geo::Frame> getSideAt(const XYZ& point, bool isUpper) const override;  // as others lie on a beam
  std::optional<double> getCutLength() const;                 // of the piece to be sawn for a beam, a brace or a column
  geo::RepPtr getShapeIn(const DBView& view) const override;  // in coarse views, a beam is a line

  // Its own values: ownValues.cpp
  bool isParameterModifiable(ElementId id) const override;
  bool hasOwnParameter(ElementId id) const override;

  // Parts that are elements by themselves: parts.cpp
  std::vector<ElementId> getPartIds() const;  // ascending
  virtual PartPlace getPlaceAsPart() const;
  virtual void takePlace(const PartPlace& place);

  // Where ducts, pipes and wires join it, as its family says: connectors.cpp
  std::span<const Connector> getConnectors() const override;
  geo::Frame placeOf(const Connector& connector) const override;
  bool canDrive(ElementId driverId) const override;

  std::span<const Check> getChecks() const override;
  void regenerate(ADocument&) const override;
  static void properties(Properties<FamilyInstance>& p);
protected:
  mutable XYZ location_;
private:
  void renewValues() const;
  void renewHostCut() const;
  void renewBend() const;
  void renewParts() const;
  void followPlane() const;
  void followGround() const;
  void followLevels(const Level& own, const Level& other) const;
  void keepHead() const;
  CurvePtr getHostLine() const;     // null: it stands in no wall
  geo::Vec getPlaceInWall() const;  // on that line, as high as it stands
  void renewPlaceInWall() const;
  double getAside() const;                        // to the left of the line
  void goInto(const HostObj& wall, geo::Vec at);  // or into the one that goes on there
  void slide(const geo::Curve& line, const geo::Trf& by);
  void setAside(const HostObj& wall, double left);  // of its line
  ElementId findEndLevel() const;
  mutable GroundBelow ground_, endGround_;
  mutable std::optional<double> head_;  // of a column, when it was renewed last
  mutable double turn_ = 0;             // of its wall, where it stands
  mutable geo::RepPtr bent_;            // its shape, where the curve is none of the straight ones
};

}  // namespace Vantrel::Engine
