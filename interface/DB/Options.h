// What an add-in wants to see when it takes an element's shape.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Shapes.h"

namespace Vantrel::Engine::geo {
struct Wanted;
}
namespace Vantrel::Tarsil::DB {

class Options : public Owning<Vantrel::Engine::geo::Wanted, APIObject> {
public:
  Options();
  explicit Options(const Ref<Options>& pOptions);  // a copy
  DetailLevels get_DetailLevel() const;
  void set_DetailLevel(DetailLevels detailLevel);
  bool get_ComputeReferences() const;
  void set_ComputeReferences(bool computeReferences);
  bool get_IncludeNonVisibleObjects() const;
  void set_IncludeNonVisibleObjects(bool includeNonVisibleObjects);
};

}  // namespace Vantrel::Tarsil::DB
