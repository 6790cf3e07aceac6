// What fills a cell of a curtain grid: an instance of any family, made to fit.
#pragma once
#include "engine/curtains/GridInstance.h"

namespace Vantrel::Engine {

class ElementType;

class CurtainPanel : public ElementClass<CurtainPanel, GridInstance> {
public:
  FIELD(Cell, cell, {}, Link::Uses);

  struct Fit {
    geo::Trf trf;                     // from the middle of its foot; x along the grid, y out of it, z up
    std::vector<geo::Region> area{};  // from there. None: nothing is left of its cell
    double width = 0, height = 0;
  };
  static Fit fitIn(const CGDriver& grid, const Cell& cell);

  static bool canBe(const ElementType& type);  // whether such a thing can stand in a cell
  double getWidth() const { return fit().width; }
  double getHeight() const { return fit().height; }
  double getArea() const;
  geo::Trf getTrf() const override;
  ElementId getRuledTypeId() const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<CurtainPanel>& p);
protected:
  geo::RepPtr fitShape(const FamilySymbol& type) const override;
private:
  Fit fit() const { return fitIn(getGrid(), cell); }
  mutable geo::RepPtr shape_;  // as long as it fits
};

}  // namespace Vantrel::Engine
