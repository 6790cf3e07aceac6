/*
 * Hands out an instance's own and total transform; each accessor just names the engine getter that
 * the shared ref helper is to use.
 */
#include "interface/DB/types/Instance.h"
#include "engine/types/Instance.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

Ref<Transform> Instance::GetTransform() const { return ref<Transform, &eng::Instance::getTrf>(this); }
Ref<Transform> Instance::GetTotalTransform() const { return ref<Transform, &eng::Instance::getTotalTrf>(this); }

}  // namespace Vantrel::Tarsil::DB
