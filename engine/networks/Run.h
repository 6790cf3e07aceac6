// A run: what leads from one fitting to the next, straight as a pipe or bent as a hose.
#pragma once
#include "engine/connectors/Connector.h"
#include "engine/geometry/curve.h"
#include "engine/placement/Branching.h"
#include "engine/placement/GroundBelow.h"
#include "engine/runs/curveTypes.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

// Its ends are its connectors 0 and 1. What branches off at its side is joined to connectors from 2 on, which lie where
// it comes closest to that.
class Run : public ElementClass<Run, QynCurve>, public ConnectorOwner, public Branching {
public:
  FIELD(CurvePtr, line);                            // along its middle
  FIELD(XYZ, up, XYZ(0, 0, 1), Placed::Direction);  // where its height leads, as far as its line lets it
  FIELD(double, width, 1, Limit::Size);             // of a round one, the diameter
  FIELD(double, height, 1, Limit::Size);
  FIELD(bool, isPlaceholder);  // a sketch of one, drawn as a line

  // Of a class below this one. Along the curve, on the level that is nearest to its start if none is named.
  static ElementId create(ADocument& document, const ARuntimeClass& kind, const geo::Curve& along, ElementId typeId,
                          ElementId levelId = {});

  virtual Domain getDomain() const { return Domain::DomainUndefined; }
  const AbsCurveType* getType() const;  // null: it was lost
  std::optional<Profile> getProfile() const override;
  virtual Profile getOuterProfile() const { return *getProfile(); }  // of its body: pipes have walls
  virtual Profile getInnerProfile() const;                           // of what flows in it
  double getRoughness() const;                                       // on which that rubs
  void setProfile(const Profile& profile);

  // --- where it is: z leads on along the line, y where its height does
  geo::Frame at(double parameter) const;
  double getReach(const geo::Frame& at, const geo::Vec& out) const;  // from its middle to its side
  geo::Vec getEnd(int end) const { return end ? line->to() : line->from(); }
  virtual bool canReach(int end, const geo::Vec& to) const;  // stays long enough
  virtual void setEnd(int end, const geo::Vec& to);
  void raiseEnd(int end, double by) { setEnd(end, getEnd(end) + geo::Vec{0, 0, by}); }
  std::optional<double> getOffset() const override;
  void setOffset(double offset);
  bool allowsCurve(const geo::Curve& curve) const override;
  void setCurve(const geo::Curve& curve) override;

  // --- its connectors
  std::span<const Connector> getConnectors() const override;
  geo::Frame placeOf(const Connector& connector) const override;
  bool canDrive(ElementId) const override { return true; }
  std::optional<Given> give(const Connector& connector, BuiltInParameter id) const override;
  Err moveConnector(const Connector& connector, const XYZ& to) override;
  int addTap();  // a connector on its side, to be joined at once

  geo::RepPtr getGeometry() const override;
  geo::Extent getExtent() const override;
  bool isUpright() const;
  bool hasNotes() const override;
  void annotate(Notes& notes) const override;  // plans tell with a symbol where it leads up or down
  void regenerate(ADocument& document) const override;

  struct SizeParameters {
    BuiltInParameter width, height, diameter;
  };
  virtual SizeParameters getSizeParameters() const;
  static void properties(Properties<Run>& p);  // runProperties.cpp
protected:
  virtual std::vector<geo::SolidPtr> makeBodies() const;
  virtual void drawCenterLine(geo::Rep& rep, ElementId style) const;
  virtual bool isShapedByOthers() const { return false; }  // then its bodies are made whenever somebody looks
  void branchAgain(const Element& original, const Element& copy) const override;
private:
  void keepUp(const geo::Vec& side);
  void followLevel() const;
  void renewTaps() const;
  bool hasAtSide(const geo::Vec& point) const;
  mutable std::vector<Connector> withTaps_;  // all its connectors; empty: it has its ends alone
  mutable geo::RepPtr shape_;                // made when somebody looks
  mutable GroundBelow ground_;
};

// Through several points, as smooth as it can be.
class QynFlexCurve : public ElementClass<QynFlexCurve, Run> {
public:
  std::optional<double> getOffset() const override { return {}; }
  std::vector<geo::Vec> getPoints() const;
  Err setPoints(std::vector<geo::Vec> points);  // two or more, no two of them the same
  bool canReach(int end, const geo::Vec& to) const override;
  void setEnd(int end, const geo::Vec& to) override;
  bool allowsCurve(const geo::Curve& curve) const override;
};

}  // namespace Vantrel::Engine
