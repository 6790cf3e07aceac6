// Cable trays and conduits, and the runs that they make together.
#pragma once
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

class CableTrayConduitBase : public ElementClass<CableTrayConduitBase, Run> {
public:
  FIELD(ElementId, runId, {}, Link::Joins);  // of all that hangs together in one size
  Domain getDomain() const override { return Domain::DomainCableTrayConduit; }
  virtual bool isWithFitting() const { return true; }  // else it bends by itself
  virtual const ARuntimeClass& getRunClass() const;
  void regenerate(ADocument& document) const override;
};

class CableTray : public ElementClass<CableTray, CableTrayConduitBase> {
public:
  FIELD(double, rungSpace, 0.75, {BuiltInParameter::QYN_CABLETRAY_RUNGSPACE, Limit::Size});
  CableTrayShape getShapeType() const;
  bool isWithFitting() const override;
  const ARuntimeClass& getRunClass() const override;
  SizeParameters getSizeParameters() const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_CableTray; }
protected:
  std::vector<geo::SolidPtr> makeBodies() const override;  // a bottom with sides, or rungs between these
};

class Conduit : public ElementClass<Conduit, CableTrayConduitBase> {
public:
  bool isWithFitting() const override;
  const ARuntimeClass& getRunClass() const override;
  SizeParameters getSizeParameters() const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Conduit; }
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
class TrayRuns final : public Overview {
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
