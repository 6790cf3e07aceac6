// Bars that lie side by side over an area of a floor or a wall, or along a path on it.
#pragma once
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class AreaReinforcement;
class AreaReinforcementType;
class PathReinforcement;
class PathReinforcementType;
class ReinforcementCurve;
class ReinforcementRegion;
struct BarRow;
}
namespace Vantrel::Tarsil::DB {
class ElementArray;
}
namespace Vantrel::Tarsil::DB::Structure {

class RebarBarType;
class RebarHookType;

// The equal bars of a region. It is read anew each time.
class BarDescription : public APIObject {
  TarsilAPIManagedWeakPointer<const Vantrel::Engine::Element> region_;
  int index_;
public:
  BarDescription(const Vantrel::Engine::Element& region, int index) : region_(&region), index_(index) {}
  const Vantrel::Engine::BarRow& native() const;
  int get_Layer()
      const;  // 0 and 1: along the direction and across it, at the region's own face; 2, 3: at the other one
  Ref<RebarBarType> get_BarType() const;
  Ref<RebarHookType> get_HookType(int end) const;  // null: there is none
  bool get_HooksInSameDirection() const;
  double get_Length() const;
  int get_Count() const;
};

class AreaReinforcementType : public ElementType {
public:
  using Engine = Vantrel::Engine::AreaReinforcementType;
  using ElementType::ElementType;
};
class AreaReinforcement : public Element {
public:
  using Engine = Vantrel::Engine::AreaReinforcement;
  using Element::Element;
  Ref<DB::Structure::AreaReinforcementType> get_AreaReinforcementType() const;
  Ref<ElementArray> get_Curves() const;  // around it; read-only
  XYZ get_Direction() const;
  int get_NumBarDescriptions() const;
  Ref<DB::Structure::BarDescription> get_BarDescription(int idx) const;
};
class AreaReinforcementCurve : public CurveElement {
public:
  using Engine = Vantrel::Engine::ReinforcementCurve;
  using CurveElement::CurveElement;
  Ref<DB::Curve> get_Curve() const;
};

class PathReinforcementType : public ElementType {
public:
  using Engine = Vantrel::Engine::PathReinforcementType;
  using ElementType::ElementType;
};
class PathReinforcement : public Element {
public:
  using Engine = Vantrel::Engine::PathReinforcement;
  using Element::Element;
  Ref<DB::Structure::PathReinforcementType> get_PathReinforcementType() const;
  Ref<ElementArray> get_Curves() const;  // of the path; read-only
  int get_NumBarDescriptions() const;
  Ref<DB::Structure::BarDescription> get_BarDescription(int idx) const;
};

}  // namespace Vantrel::Tarsil::DB::Structure
