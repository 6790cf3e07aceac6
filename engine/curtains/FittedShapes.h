// The shapes of panels and mullions, which their types give them for their places. Equal places of one type share one
// shape, for as long as somebody shows it.
#pragma once
#include "engine/curtains/GridFace.h"
#include "engine/document/ADocument.h"
#include "engine/families/shape.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

class SysMullionFamSym;

class FittedShapes final : public Overview {
  const ADocument& document_;
  // Where something has changed since somebody asked: what stands in a grid fits its neighbours there, and on ridges
  // and hips those in the next grid of the same host.
  kvx::set<ElementId> grids_, hosts_;
  void forget(const Element& e);
public:
  explicit FittedShapes(const ADocument& document) : document_(document) {}
  void changed(const Element& e) override { forget(e); }
  void gone(const Element& e) override { forget(e); }
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  // Where a panel stands, along x and up, its foot at 0; or a mullion, whose line lies at x = 0.
  // Null: nothing can be made there.
  SymbolShapePtr get(const FamilySymbol& type, std::vector<geo::Region> place, const ParameterValues& own) const;
  // A mullion of any profile, seen along its line; its bars reach from one height to another.
  SymbolShapePtr get(const SysMullionFamSym& type, geo::Region profile, std::vector<geo::Interval> bars,
                     const ParameterValues& own) const;
};

}  // namespace Vantrel::Engine
