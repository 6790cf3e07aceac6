// What quick filters ask of an element.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/box.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {

using Tarsil::DB::WorksetId;

bool isElementType(const Element& e);
WorksetId getWorksetId(const Element& e);  // a model that nobody divided has one workset, 0

struct ElementRecord {
  ElementId id, categoryId, ownerViewId, designOptionId;
  WorksetId worksetId;
  bool isElementType, isCurveDriven;
  geo::Outline box;
  explicit ElementRecord(const Element& e);
  bool hasBoundingBox() const { return !box.isEmpty(); }
};

}  // namespace Vantrel::Engine
