// Cable trays and conduits, and the runs that they make together.
#pragma once
#include "engine/document/Holder.h"
#include "engine/networks/joining.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

class CableTrayConduitBase : public ElementClass<CableTrayConduitBase, Run> {
public:
  FIELD(ElementId, runId, {}, Link::Joins);  // of all that hangs together in one size
  Domain getDomain() const override { return Domain::DomainCableTrayConduit; }
  virtual bool isWithFitting() const { return true; }  // else it bends by itself
  virtual const ARuntimeClass& getRunClass() const;
  virtual double getBendRadius() const;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<CableTrayConduitBase>& p);  // runProperties.cpp
protected:
  bool isShapedByOthers() const override { return !isWithFitting(); }
  struct Bend {  // at an end: where the arc begins, how far it turns up to its middle, and about what
    double cut = 0, angle = 0;
    geo::Vec middle, axis;
  };
  Bend getBend(int end) const;
  virtual bool isOpen() const { return false; }  // at its top: there one sees what lies in it
  void drawAlong(std::vector<geo::SolidPtr>& bodies, FunctionRef<geo::CurveLoop(const geo::Frame&)> across) const;
  std::vector<geo::SolidPtr> makeBodies() const override;
  void drawCenterLine(geo::Rep& rep, ElementId style) const override;
};
// Joins trays that bend by themselves where their lines cross. False: they have fittings, or do not meet.
bool bendInto(const ConnectorAt& one, const ConnectorAt& other);

class CableTray : public ElementClass<CableTray, CableTrayConduitBase> {
public:
  FIELD(double, rungSpace, 0.75, {BuiltInParameter::QYN_CABLETRAY_RUNGSPACE, Limit::Size});
  CableTrayShape getShapeType() const;
  bool isWithFitting() const override;
  const ARuntimeClass& getRunClass() const override;
  SizeParameters getSizeParameters() const override;
  double getBendRadius() const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_CableTray; }
  static void properties(Properties<CableTray>& p);
protected:
  bool isOpen() const override { return true; }
  std::vector<geo::SolidPtr> makeBodies() const override;  // a bottom with sides, or rungs between these
};

class Conduit : public ElementClass<Conduit, CableTrayConduitBase> {
public:
  bool isWithFitting() const override;
  const ARuntimeClass& getRunClass() const override;
  SizeParameters getSizeParameters() const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Conduit; }
  static void properties(Properties<Conduit>& p);
};

// Its members name it. It comes with the first of them, and goes with the last.
class CableTrayConduitRunBase : public ElementClass<CableTrayConduitRunBase, Element> {
public:
  std::vector<const CableTrayConduitBase*> getMembers() const;  // ascending
  double getLength() const;                                     // with the fittings between them
  bool canBeMoved() const override { return false; }
  static void properties(Properties<CableTrayConduitRunBase>& p);
};
class CableTrayRun : public ElementClass<CableTrayRun, CableTrayConduitRunBase> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_CableTrayRun; }
};
class ConduitRun : public ElementClass<ConduitRun, CableTrayConduitRunBase> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ConduitRun; }
};

// Says which trays hang together, whenever their joints or sizes have changed.
class TrayRuns final : public Holder {
  ADocument& document_;
  kvx::set<ElementId> open_;
  kvx::set<ElementId> left_;  // runs that may have lost their last member
  std::vector<const CableTrayConduitBase*> around(const CableTrayConduitBase& tray) const;
  void sort(const CableTrayConduitBase& tray, kvx::set<ElementId>& sorted);
public:
  explicit TrayRuns(ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  std::vector<ElementId> hold(bool again) override;
};

}  // namespace Vantrel::Engine
