// What an add-in wants to see when it takes an element's shape.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Shapes.h"

namespace Vantrel::Engine::geo {
struct Wanted;
}
namespace Vantrel::Tarsil::DB {

class View;

class Options : public Owning<Vantrel::Engine::geo::Wanted, APIObject> {
  Ref<DB::View> view_;
  bool levelIsSet_ = false;
public:
  Options();
  explicit Options(const Ref<Options>& pOptions);  // a copy
  DetailLevels get_DetailLevel() const;
  void set_DetailLevel(DetailLevels detailLevel);
  Ref<DB::View> get_View() const { return view_; }
  void set_View(const Ref<DB::View>& view);  // shows elements as this view does; excludes a detail level
  bool get_ComputeReferences() const;
  void set_ComputeReferences(bool computeReferences);
  bool get_IncludeNonVisibleObjects() const;
  void set_IncludeNonVisibleObjects(bool includeNonVisibleObjects);
};

}  // namespace Vantrel::Tarsil::DB
