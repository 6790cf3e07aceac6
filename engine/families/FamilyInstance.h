// A door, a window, a column, a table: one piece of a family type, in a host or on its own.
#pragma once
#include "engine/hosts/Insert.h"
#include "engine/leaders/Leader.h"
#include "engine/solids/graphics.h"
#include "runtime/StructuralType.h"

namespace Vantrel::Engine {

class FamilySymbol;
using Tarsil::DB::Structure::StructuralType;

class FamilyInstance : public ElementClass<FamilyInstance, Insert> {  // in a wall or on its own
public:
  FIELD(XYZ, position, {}, Placed::Point);  // where there is no wall
  FIELD(double, angle, {}, Placed::Angle);  // in a wall: from its direction
  FIELD(bool, flippedX);
  FIELD(bool, flippedY);
  FIELD(double, sill, {}, Limit::Offset);  // in a wall: how far above its foot
  FIELD(StructuralType, structuralType);
  FIELD(std::string, mark, {}, {BuiltInParameter::ALL_MODEL_MARK, Concerns::Nobody});
  FIELD(Leaders, leaders, {}, Placed::Point);  // of a symbol in a view

  // In a wall it stands where the location comes nearest to the wall's line.
  static ElementId create(ADocument& document, const XYZ& location, const FamilySymbol& symbol, const Element* host,
                          ElementId levelId, StructuralType structuralType);

  ElementId getCategoryId() const override;
  const Leaders* getLeaders() const override { return &leaders; }
  void annotate(Notes& notes) const override;                            // a symbol in a view, and its leaders
  void addLeader();                                                      // beside it, until somebody says where it ends
  void removeLeader() { leaders.list.resize(leaders.list.size() - 1); }  // the latest
  const XYZ& getLocation() const { return location_; }
  virtual ElementId getHostId() const { return hostId; }  // of a panel, the curtain wall
  const FamilySymbol* getMasterFamilySymbol() const;
  bool isMirrored() const { return flippedX != flippedY; }
  virtual geo::RepPtr getRep() const;            // shared; getTrf places it
  virtual bool isRigid() const { return true; }  // its type and its place say all about its shape
  geo::Trf getTrf() const override;
  geo::RepPtr getGeometry() const override;                            // one instance node, numbered 0
  geo::Feature getFeature(const geo::Reference& part) const override;  // as a whole, where it stands
  double getVolume() const;
  bool canBeCut() const override { return true; }
  // In a wall it has a sill and a head; elsewhere it stands at a height above its level.
  std::optional<double> getSillHeight() const;
  void setSillHeight(double height) { sill = height; }
  std::optional<double> getHeadHeight() const;
  void setHeadHeight(double height);
  std::optional<double> getElevation() const;
  void setElevation(double height);
  std::optional<HostOpening> getOpening() const override;  // as wide and high as its type
  void transform(const geo::Trf& by) override;
  bool isParameterModifiable(ElementId id) const override;
  bool hasOwnParameter(ElementId id) const override;
  void mirrorWithHost() override { flippedY = !flippedY; }
  std::span<const Check> getChecks() const override;
  void regenerate(ADocument&) const override;
  static void properties(Properties<FamilyInstance>& p);
protected:
  mutable XYZ location_;
private:
  void renewValues() const;
  mutable double turn_ = 0;  // of its wall, where it stands
};

}  // namespace Vantrel::Engine
