// Curtain grids on faces of other elements.
#pragma once
#include "engine/curtains/CurtainRules.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"

namespace Vantrel::Engine {

class CGDriver;

class CurtaSystemAttr : public ElementClass<CurtaSystemAttr, HostObjAttr> {
public:
  FIELD(CurtainRules, rules, {}, Link::Uses);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Curtain_Systems; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
  bool hasLayers() const override { return false; }
  double areaOf(const HostObj& host) const override;
  static void properties(Properties<CurtaSystemAttr>& p);
};

class CurtaSystemBase : public ElementClass<CurtaSystemBase, HostObj> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Curtain_Systems; }
  bool canBeMoved() const override { return false; }  // it lies where the faces do, and goes with their elements
};

class CurtaSystem : public ElementClass<CurtaSystem, CurtaSystemBase> {
public:
  static ElementId create(ADocument& document, const CurtaSystemAttr& type, const std::vector<geo::Reference>& faces);
  // Unfit: no grid can lie there. A face has one grid of a system, however often it is added.
  Err addGrid(const geo::Reference& face) const;
  void removeGrid(const geo::Reference& face) const;
  double getArea() const;
  bool comesAlong(FunctionRef<bool(ElementId)> goes) const override;  // with its grids
  static void properties(Properties<CurtaSystem>& p);
private:
  const CGDriver* findGrid(const geo::Reference& face) const;
};

}  // namespace Vantrel::Engine
