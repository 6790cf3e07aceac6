#include "interface/DB/types/Instance.h"
#include "engine/types/Instance.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

Ref<Transform> Instance::GetTransform() const {
  return call([&] { return copyOut<Transform>(engine(this).getTrf()); });
}
Ref<Transform> Instance::GetTotalTransform() const {
  return call([&] { return copyOut<Transform>(engine(this).getTotalTrf()); });
}

}  // namespace Vantrel::Tarsil::DB
