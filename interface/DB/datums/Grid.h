#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class Grid;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class GridType;

class Grid : public Element {
  mutable Ref<DB::Curve> m_pCurve;  // given out last; it follows the grid as long as that keeps its kind
public:
  using Engine = Vantrel::Engine::Grid;
  using Element::Element;
  bool get_IsCurved() const;
  Ref<DB::Curve> get_Curve() const;  // a line or an arc at the height of the origin; null: it has none
  Ref<DB::GridType> get_GridType() const;
  void set_GridType(const Ref<DB::GridType>& value);
  void ExtendToAllLevels();
};

}  // namespace Vantrel::Tarsil::DB
