// What fills a cell of a curtain grid: an instance of any family, made to fit.
#pragma once
#include "engine/curtains/GridInstance.h"

namespace Vantrel::Engine {

class ElementType;

class CurtainPanel : public ElementClass<CurtainPanel, GridInstance> {
public:
  FIELD(Cell, cell, {}, {Link::Uses, Own::InEachPlace});
  // Those around it, if it stands between bars.
  FIELD(Arr<ElementId>, barIds, {}, {Link::Uses, Concerns::Nobody, Own::InEachPlace});

  struct Fit {
    geo::Trf trf;                     // from the middle of its foot; x along the grid, y out of it, z up
    std::vector<geo::Region> area{};  // from there. None: nothing is left of its cell
    double width = 0, height = 0;
  };
  static Fit fitIn(const CGDriver& grid, const Cell& cell);
  // What these mullions leave of it; where they leave nothing, all of it.
  static Fit fitBetween(const CGDriver& grid, const Cell& cell, const Arr<ElementId>& barIds);

  static bool canBe(const ElementType& type);  // whether such a thing can stand in a cell
  double getWidth() const { return fit().width; }
  double getHeight() const { return fit().height; }
  double getArea() const;
  bool standsBetweenBars() const;  // as doors do. They hold plates, which reach into them
  bool isRectangular() const { return isUprightRectangle(fit().area); }  // else it is a plate, whatever its family
  geo::Trf getTrf() const override;
  void eachGiven(FunctionRef<void(ElementId, double)> f) const override;
  ElementId getRuledTypeId() const override;
  std::span<const Check> getChecks() const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<CurtainPanel>& p);
protected:
  SymbolShapePtr fitShape(const FamilySymbol& type, const ParameterValues& own) const override;
private:
  Fit fit() const { return fitBetween(getGrid(), cell, barIds); }
  mutable SymbolShapePtr shape_;  // the latest: others that fit alike share it for as long as somebody has it
};

}  // namespace Vantrel::Engine
