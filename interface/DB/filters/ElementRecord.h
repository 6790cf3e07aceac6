// What quick filters know of an element.
#pragma once
#include "interface/core/Held.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {
struct ElementRecord;
}
namespace Vantrel::Tarsil::DB {

class Outline;

class ElementRecord : public Owning<Vantrel::Engine::ElementRecord> {
public:
  using Owning::Owning;
  ElementId GetId() const;
  ElementId GetCategoryId() const;
  DB::WorksetId get_WorksetId() const;
  ElementId GetOwnerViewId() const;
  ElementId GetDesignOptionId() const;
  bool IsAnElementType() const;
  bool IsCurveDriven() const;
  bool HasBoundingBox() const;
  Ref<Outline> GetBoundingBox() const;  // a copy; an empty one when it has none
};

}  // namespace Vantrel::Tarsil::DB
