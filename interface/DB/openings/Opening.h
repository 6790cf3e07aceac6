// Holes in walls, floors and roofs that are nothing else.
#pragma once
#include <optional>
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class OpeningBase;
}
namespace Vantrel::Tarsil::DB {

class CurveArray;

class Opening : public Element {
public:
  using Engine = Vantrel::Engine::OpeningBase;
  using Element::Element;
  Ref<Element> get_Host() const;  // null for a shaft, which goes through all floors
  bool get_IsRectBoundary() const;
  std::optional<std::vector<XYZ>> get_BoundaryRect() const;  // two opposite corners of a rectangle in a wall
  Ref<CurveArray> get_BoundaryCurves() const;                // of all others; null for those

  // Whether one sees through it, in the buildings where it cuts. Only openings in the document of a family say so; all
  // others refuse.
  bool get_IsTransparentIn3D() const;
  void set_IsTransparentIn3D(bool value);
  bool get_IsTransparentInElevation() const;
  void set_IsTransparentInElevation(bool value);
};

}  // namespace Vantrel::Tarsil::DB
