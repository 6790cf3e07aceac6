#include "engine/filters/ElementRecord.h"
#include "engine/groups/ElementGroup.h"
#include "engine/placement/curveDriver.h"

namespace Vantrel::Engine {

bool isElementType(const Element& e) { return cast<ElementType>(&e); }

WorksetId getWorksetId(const Element&) { return WorksetId(0); }

geo::Outline getOutline(const Element& e) {
  if (const auto* group = cast<ElementGroup>(&e)) return group->getExtent();
  geo::Extent around;
  if (const geo::RepPtr shape = e.getGeometry()) around.add(*shape);
  return around;
}

ElementRecord::ElementRecord(const Element& e)
    : id(e.id()),
      categoryId(e.getCategoryId()),
      ownerViewId(e.ownerViewId),
      designOptionId(e.designOptionId),
      worksetId(getWorksetId(e)),
      isElementType(Engine::isElementType(e)),
      isCurveDriven(hasCurveDriver(e)),
      box(getOutline(e)) {}

}  // namespace Vantrel::Engine
