// How the lines and faces of a category are drawn, once seen from outside and once where they are cut.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/enumerations/Elements.h"

namespace Vantrel::Engine {

using Tarsil::DB::GraphicsStyleType;

class GStyleElem : public ElementClass<GStyleElem, Element> {
public:
  FIELD(ElementId, styledCategoryId, {}, Link::DiesWith);
  FIELD(GraphicsStyleType, kind, GraphicsStyleType::Projection);
  FIELD(int, pen, 1);           // 1 to 16
  FIELD(std::uint32_t, color);  // red in the lowest byte, then green and blue
  FIELD(ElementId, materialId, {}, Link::Uses);
  FIELD(ElementId, linePatternId, {}, Link::Uses);  // invalid: solid lines

  std::string getName() const override;  // of its category
  Needed getNeeded() const override {    // those of the built-in categories
    return styledCategoryId.get_IntegerValue() < 0 ? Needed::Always : Needed::No;
  }
  bool isSameThingAs(const Element& other) const override {
    const auto& o = static_cast<const GStyleElem&>(other);
    return styledCategoryId == o.styledCategoryId && kind == o.kind;
  }
  ElementId getGStyleCategoryId() const { return styledCategoryId; }
  GraphicsStyleType getGStyleType() const { return kind; }
};

}  // namespace Vantrel::Engine
