// What quick filters ask of an element.
#pragma once
#include "engine/geometry/box.h"
#include "engine/worksets/worksets.h"

namespace Vantrel::Engine {

bool isElementType(const Element& e);

struct ElementRecord {
  ElementId id, categoryId, ownerViewId, designOptionId;
  WorksetId worksetId;
  bool isElementType, isCurveDriven;
  geo::Outline box;
  explicit ElementRecord(const Element& e);
  bool hasBoundingBox() const { return !box.isEmpty(); }
};

}  // namespace Vantrel::Engine
