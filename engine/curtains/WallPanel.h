// A wall that fills a cell of a curtain grid, in place of a panel. Where it stands follows from the cell; in a sloping
// one it lies there.
#pragma once
#include <map>
#include "engine/curtains/CurtainPanel.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

class ElementType;

class WallPanel : public ElementClass<WallPanel, VWall> {
public:
  FIELD(ElementId, gridId, {}, Link::PartOf);
  FIELD(Cell, cell, {}, {Link::Uses, Own::InEachPlace});
  // Those between which it stands.
  FIELD(Arr<ElementId>, barIds, {}, {Link::Uses, Concerns::Nobody, Own::InEachPlace});

  static bool canBe(const ElementType& type);
  static bool canFill(const CGDriver& grid, const Cell& cell);  // its foot is level
  const CGDriver& getGrid() const { return document().at<CGDriver>(gridId); }
  bool canBeMoved() const override { return false; }
  bool isParameterModifiable(ElementId id) const override;
  std::shared_ptr<const geo::Solid> getSolid(int layerId = 0, const Standpoint& when = {}) const override;
  std::optional<geo::Trf> getLean() const override { return lean_; }
  void regenerate(ADocument& document) const override;
private:
  void fillCell(ADocument& document, const CurtainPanel::Fit& fit) const;
  std::shared_ptr<const geo::Solid> makeLeaning(int layerId, const Standpoint& when) const;
  mutable std::optional<geo::Trf> lean_;
  mutable std::map<int, std::shared_ptr<const geo::Solid>> leaning_;  // by layers, as they are in the end
};

}  // namespace Vantrel::Engine
