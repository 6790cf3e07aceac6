#include "engine/dimensions/DimensionStyle.h"

namespace Vantrel::Engine {

bool DimensionStyle::isSimilarTo(const ElementType& other) const {
  return Parent::isSimilarTo(other) && static_cast<const DimensionStyle&>(other).styleType == styleType;
}

const char* DimensionStyle::nameOf(DimensionStyleType type) {
  switch (type) {
    case DimensionStyleType::Angular:
      return "Angular dimension";
    case DimensionStyleType::Radial:
      return "Radius";
    case DimensionStyleType::SpotElevation:
      return "Spot elevation";
    case DimensionStyleType::SpotCoordinate:
      return "Spot coordinate";
    default:
      return "Linear dimension";
  }
}

ElementId DimensionStyle::getOrCreateDefault(ADocument& document, DimensionStyleType styleType) {
  return defaultOf<DimensionStyle>(document, styleType);
}

}  // namespace Vantrel::Engine
