// A wall that fills a cell of a curtain wall, in place of a panel. Where it stands follows from the cell.
#pragma once
#include "engine/curtains/gridPlaces.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

class CGDriver;
class ElementType;

class WallPanel : public ElementClass<WallPanel, VWall> {
public:
  FIELD(ElementId, gridId, {}, Link::PartOf);
  FIELD(Cell, cell, {}, Link::Uses);

  static bool canBe(const ElementType& type);
  const CGDriver& getGrid() const { return document().at<CGDriver>(gridId); }
  bool canBeMoved() const override { return false; }
  bool isParameterModifiable(ElementId id) const override;
  void regenerate(ADocument& document) const override;
private:
  void fillCell(ADocument& document) const;
};

}  // namespace Vantrel::Engine
