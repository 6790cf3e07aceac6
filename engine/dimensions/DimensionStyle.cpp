/*
 * Names the kinds of dimension styles, says which of them may stand for each other, and hands out
 * a default one. Linear and arc length styles count as one kind in the comparison, while the
 * others are similar only to their own.
 */
#include "engine/dimensions/DimensionStyle.h"

namespace Vantrel::Engine {

// Lengths along arcs may be written as others are.
static DimensionStyleType kindOf(const DimensionStyle& style) {
  return style.styleType == DimensionStyleType::ArcLength ? DimensionStyleType::Linear : style.styleType;
}
bool DimensionStyle::isSimilarTo(const ElementType& other) const {
  return Parent::isSimilarTo(other) && kindOf(static_cast<const DimensionStyle&>(other)) == kindOf(*this);
}

const char* DimensionStyle::nameOf(DimensionStyleType type) {
  switch (type) {
    case DimensionStyleType::Angular:
      return "Angular dimension";
    case DimensionStyleType::Radial:
      return "Radius";
    case DimensionStyleType::ArcLength:
      return "Arc length";
    case DimensionStyleType::SpotElevation:
      return "Spot elevation";
    case DimensionStyleType::SpotCoordinate:
      return "Spot coordinate";
    // Kinds without a name of their own are called linear, too.
    default:
      return "Linear dimension";
  }
}

ElementId DimensionStyle::getOrCreateDefault(ADocument& document, DimensionStyleType styleType) {
  return defaultOf<DimensionStyle>(document, styleType);
}

}  // namespace Vantrel::Engine
