// What a building is measured from: levels, grids and reference planes, with their types.
#pragma once
#include "interface/DB/elements/Element.h"
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class Grid;
class GridAttributes;
class Level;
class LevelAttributes;
class LineAndTextAttrSymbol;
class RefPlane;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class Plane;

class LineAndTextAttrSymbol : public ElementType {  // a type of datums
public:
  using Engine = Vantrel::Engine::LineAndTextAttrSymbol;
  using ElementType::ElementType;
};

class LevelType : public LineAndTextAttrSymbol {
public:
  using Engine = Vantrel::Engine::LevelAttributes;
  using LineAndTextAttrSymbol::LineAndTextAttrSymbol;
};

class GridType : public LineAndTextAttrSymbol {
public:
  using Engine = Vantrel::Engine::GridAttributes;
  using LineAndTextAttrSymbol::LineAndTextAttrSymbol;
};

class Level : public Element {
public:
  using Engine = Vantrel::Engine::Level;
  using Element::Element;
  double get_Elevation() const;  // above the origin of the model
  void set_Elevation(double elevation);
  double get_ProjectElevation() const;       // above the origin of the project
  Ref<DB::LevelType> get_LevelType() const;  // null: it has none
  void set_LevelType(const Ref<DB::LevelType>& value);
  Ref<Reference> get_PlaneReference() const;
};

class Grid : public Element {
  mutable Ref<DB::Curve> m_pCurve;  // given out last; it follows the grid as long as that keeps its kind
public:
  using Engine = Vantrel::Engine::Grid;
  using Element::Element;
  bool keepsMore() const override { return true; }
  bool get_IsCurved() const;
  Ref<DB::Curve> get_Curve() const;  // a line or an arc at the height of the origin; null: it has none
  Ref<DB::GridType> get_GridType() const;
  void set_GridType(const Ref<DB::GridType>& value);
  void ExtendToAllLevels();  // so high and so deep that all plans show it
};

class ReferencePlane : public Element {  // a plane to work on, drawn as a line between its two ends
public:
  using Engine = Vantrel::Engine::RefPlane;
  using Element::Element;
  void set_Name(const String& name) override;
  // A new end must leave the plane upright as it is: it turns about its second direction only.
  XYZ get_BubbleEnd() const;
  void set_BubbleEnd(const XYZ& bubbleEnd);
  XYZ get_FreeEnd() const;
  void set_FreeEnd(const XYZ& freeEnd);
  XYZ get_Direction() const;
  void set_Direction(const XYZ& direction);
  XYZ get_Normal() const;
  Ref<DB::Plane> get_Plane() const;  // a copy
  Ref<DB::Reference> get_Reference() const;
  void Flip();  // lets it face the other way
};

}  // namespace Vantrel::Tarsil::DB
