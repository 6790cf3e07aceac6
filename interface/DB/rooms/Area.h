// Floor area, measured as a scheme says.
#pragma once
#include "interface/DB/families/Family.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/rooms/SpatialElementTag.h"

namespace Vantrel::Engine {
// Named only, which is enough for the alias in AreaScheme. Code that uses its members needs the
// engine header.
class AreaMeasureElem;
}
namespace Vantrel::Tarsil::DB {

class BoundarySegmentArrayArray;

// Engine names the engine class that this wrapper stands for. The constructors are inherited, as
// the wrapper adds no data of its own.
class AreaScheme : public Element {
public:
  using Engine = Vantrel::Engine::AreaMeasureElem;
  using Element::Element;
  bool get_IsGrossBuildingArea() const;
};

class Area : public SpatialElement {
public:
  using SpatialElement::SpatialElement;
  Ref<BoundarySegmentArrayArray> get_Boundary() const;  // null: it is not enclosed
  bool get_IsGrossInterior() const;
  Ref<DB::AreaScheme> get_AreaScheme() const;
};

// Adds nothing to FamilySymbol but a type of its own, which lets AreaTag ask for this kind of
// symbol and no other.
class AreaTagType : public FamilySymbol {
public:
  using FamilySymbol::FamilySymbol;
};

class AreaTag : public SpatialElementTag {
public:
  using SpatialElementTag::SpatialElementTag;
  Ref<DB::Area> get_Area() const;  // null: it is gone
  Ref<DB::AreaTagType> get_AreaTagType() const;
  void set_AreaTagType(const Ref<DB::AreaTagType>& tagType);
};

}  // namespace Vantrel::Tarsil::DB
