// Ways of measuring floor area. Each has areas, plans and boundary lines of its own.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class AreaMeasureElem : public ElementClass<AreaMeasureElem, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::AREA_SCHEME_NAME, Concerns::Nobody});
  FIELD(bool, isGross, {}, Concerns::Nobody);  // up to the outer sides of the building
  ElementId getCategoryId() const override { return BuiltInCategory::OST_AreaSchemes; }
  std::string getName() const override { return name; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
};

class AreaTypeElem : public ElementClass<AreaTypeElem, Element> {  // what an area of a scheme is
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(ElementId, schemeId, {}, Link::DiesWith);
  FIELD(int, areaSpaceType, {}, Concerns::Nobody);  // 0: gross interior
  std::string getName() const override { return name; }
  bool isNamedAmong(const Element& other) const override {  // each scheme has names of its own
    const auto* type = cast<AreaTypeElem>(&other);
    return type && type->schemeId == schemeId;
  }
};

}  // namespace Vantrel::Engine
