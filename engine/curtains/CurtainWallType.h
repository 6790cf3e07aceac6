#pragma once
#include "engine/curtains/CurtainRules.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

class CurtainWallType : public ElementClass<CurtainWallType, WallType> {  // its walls have no layers
public:
  FIELD(CurtainRules, rules, {}, Link::Uses);

  WallKind getKind() const override { return WallKind::Curtain; }
  void furnish(ADocument& document, const VWall& wall) const override;  // with a grid
  static void properties(Properties<CurtainWallType>& p);
};

}  // namespace Vantrel::Engine
