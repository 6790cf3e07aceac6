/*
 * Exposes the fields of an engine element record one by one, each getter naming the member it
 * reads, so nothing is computed here.
 */
#include "interface/DB/filters/ElementRecord.h"
#include "engine/filters/ElementRecord.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Boxes.h"

namespace Vantrel::Tarsil::DB {

ElementId ElementRecord::GetId() const { return get<&Engine::id>(this); }
ElementId ElementRecord::GetCategoryId() const { return get<&Engine::categoryId>(this); }
DB::WorksetId ElementRecord::get_WorksetId() const { return get<&Engine::worksetId>(this); }
ElementId ElementRecord::GetOwnerViewId() const { return get<&Engine::ownerViewId>(this); }
ElementId ElementRecord::GetDesignOptionId() const { return get<&Engine::designOptionId>(this); }
bool ElementRecord::IsAnElementType() const { return get<&Engine::isElementType>(this); }
bool ElementRecord::IsCurveDriven() const { return get<&Engine::isCurveDriven>(this); }
bool ElementRecord::HasBoundingBox() const { return get<&Engine::hasBoundingBox>(this); }
// The box becomes an Outline object, unlike the plain values above. Ask HasBoundingBox first,
// because a missing box still gives an outline, only an empty one.
Ref<Outline> ElementRecord::GetBoundingBox() const { return ref<Outline, &Engine::box>(this); }

}  // namespace Vantrel::Tarsil::DB
