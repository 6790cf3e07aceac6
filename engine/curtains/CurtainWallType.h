// The types of walls and roofs that are nothing but their grids.
#pragma once
#include "engine/curtains/CurtainRules.h"
#include "engine/roofs/Roof.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

class CurtainWallType : public ElementClass<CurtainWallType, WallType> {
public:
  FIELD(CurtainRules, rules, {}, Link::Uses);
  FIELD(bool, cutsWalls, true, BuiltInParameter::ALLOW_AUTO_EMBED);  // in which it stands, as a shop window does

  WallKind getKind() const override { return WallKind::Curtain; }
  bool hasLayers() const override { return false; }
  double areaOf(const HostObj& host) const override;
  void furnish(ADocument& document, const VWall& wall) const override;
  static void properties(Properties<CurtainWallType>& p);
};

class CurtainRoofAttributes : public ElementClass<CurtainRoofAttributes, RoofAttributesBase> {
public:
  FIELD(CurtainRules, rules, {}, Link::Uses);

  bool hasLayers() const override { return false; }
  double areaOf(const HostObj& host) const override;
  void furnish(ADocument& document, const RoofBase& roof) const override;  // with a grid for each of its planes
  static void properties(Properties<CurtainRoofAttributes>& p);
};

}  // namespace Vantrel::Engine
