// The types of dimensions: one kind of dimension each.
#pragma once
#include "engine/document/findFirst.h"
#include "engine/drawing/NoteStyle.h"
#include "engine/types/ElementType.h"
#include "runtime/enumerations/Dimensions.h"

namespace Vantrel::Engine {

using Tarsil::DB::DimensionStyleType;

class DimensionStyle : public ElementClass<DimensionStyle, ElementType>, public NoteStyle {
public:
  FIELD(DimensionStyleType, styleType);
  static ElementId getOrCreateDefault(ADocument& document, DimensionStyleType styleType);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Dimensions; }
  bool isSimilarTo(const ElementType& other) const override;
  static void properties(Properties<DimensionStyle>& p) { addLines(p); }
protected:
  static const char* nameOf(DimensionStyleType type);
  // Gives the first style of this kind, whatever its name, and adds one to the document only if
  // there is none. The class is a parameter because both the search and the new element are of
  // exactly that class.
  template<class Style> static ElementId defaultOf(ADocument& document, DimensionStyleType type) {
    const Style* known = findFirst<Style>(document, [&](const Style& s) { return s.styleType == type; });
    if (known) return known->id();
    const auto made = document.add<Style>();
    made->name = nameOf(type);
    // By this the next call finds it again, so it has to be set; the name plays no part in the
    // search.
    made->styleType = type;
    return made->id();
  }
};

}  // namespace Vantrel::Engine
