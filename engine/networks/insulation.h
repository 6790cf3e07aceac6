// What lies around ducts and pipes, or within ducts: it follows its host in size and place, and goes with it.
#pragma once
#include "engine/document/FailureDefinition.h"
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

class QynInsulationLiningBase : public ElementClass<QynInsulationLiningBase, QynCurve> {
public:
  FIELD(ElementId, hostElementId, {}, Link::PartOf);
  FIELD(double, thickness, 1.0 / 12, Limit::Size);

  virtual bool isWithin() const { return false; }  // of the air: it narrows that
  virtual bool allowsHost(const Element& host) const;
  bool allowsThickness(double thickness) const;  // a lining leaves room for the air. What it has now may stay
  // Refuses what cannot have it, and types of another kind.
  static ElementId create(ADocument& document, const ARuntimeClass& kind, ElementId hostId, ElementId typeId,
                          double thickness);
  std::optional<Profile> getProfile() const override;  // around it, or within; none: it lies on a fitting
  std::optional<double> getOffset() const override;    // that of its host
  geo::RepPtr getGeometry() const override;            // what lies around the host, or within it
  // Drawings show thousands of pipes, and none from within: there it is full.
  geo::RepPtr getShapeIn(const DBView&) const override { return getFull(); }
  geo::Extent getExtent() const override;
  bool canBeMoved() const override { return false; }
  void regenerate(ADocument& document) const override;
  static void properties(Properties<QynInsulationLiningBase>& p);
protected:
  virtual Domain getDomain() const { return Domain::DomainHvac; }
private:
  geo::RepPtr getFull() const;
  void drawSides(const Run& run, geo::Rep& rep) const;
  mutable geo::RepPtr full_, hollow_;
};

class QynDuctInsulation : public ElementClass<QynDuctInsulation, QynInsulationLiningBase> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctInsulations; }
};
class QynDuctLining : public ElementClass<QynDuctLining, QynInsulationLiningBase> {
public:
  bool isWithin() const override { return true; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctLinings; }
};
class QynPipeInsulation : public ElementClass<QynPipeInsulation, QynInsulationLiningBase> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipeInsulations; }
protected:
  Domain getDomain() const override { return Domain::DomainPiping; }
};

class QynDuctInsulationType : public ElementClass<QynDuctInsulationType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctInsulations; }
};
class QynDuctLiningType : public ElementClass<QynDuctLiningType, ElementType> {
public:
  FIELD(Roughness, roughness, Roughness{0.003});  // which counts for the air
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctLinings; }
};
class QynPipeInsulationType : public ElementClass<QynPipeInsulationType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipeInsulations; }
};

std::vector<const QynInsulationLiningBase*> findAround(const Element& host, bool within);  // the eldest first
double thicknessAround(const Element& host, bool within);                                  // 0: there is none
std::string typeAround(const Element& host, bool within);                                  // empty: there is none
// Why a lining as thick leaves nothing free in its host. Null: it does.
const FailureDefinitionId* whyClosed(const Element& host, double lining);

}  // namespace Vantrel::Engine
