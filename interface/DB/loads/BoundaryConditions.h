// Holds an analytical model at a point, along a line, or over its surface.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class BoundaryConditions;
}
namespace Vantrel::Tarsil::DB {

class Curve;

class BoundaryConditions : public Element {
public:
  using Engine = Vantrel::Engine::BoundaryConditions;
  using Element::Element;
  Ref<Element> get_HostElement() const;  // the analytical model
  int get_NumCurves() const;
  XYZ get_Point() const;                                   // where there are curves, the origin
  Ref<DB::Curve> get_Curve(int curveIndex) const;          // null: there is none
  Ref<Element> get_AssociatedLoad() const;                 // that stands for its reaction; null: none does
  bool associateWithLoad(ElementId elementToAssociateId);  // false: it is no load
};

}  // namespace Vantrel::Tarsil::DB
