#include "interface/DB/Instance.h"
#include "engine/placement/Instance.h"
#include "interface/core/Geometry.h"
#include "interface/DB/Transform.h"

namespace Vantrel::Tarsil::DB {

Ref<Transform> Instance::GetTransform() const {
  return call([&] { return copyOut<Transform>(engine(this).getTrf()); });
}
Ref<Transform> Instance::GetTotalTransform() const {
  return call([&] { return copyOut<Transform>(engine(this).getTotalTrf()); });
}

}  // namespace Vantrel::Tarsil::DB
