#pragma once
#include "interface/DB/types/Instance.h"
#include "runtime/PointClouds.h"

namespace Vantrel::Engine {
class PointCloudInstance;
}
namespace Vantrel::Tarsil::DB {

namespace PointClouds {
class PointCloudFilter;
class PointCollection;
}

class PointCloudInstance : public Instance {  // a cloud in its place
public:
  using Engine = Vantrel::Engine::PointCloudInstance;
  using Instance::Instance;
  static Ref<PointCloudInstance> Create(const Ref<DB::Document>& document, ElementId typeId,
                                        const Ref<Transform>& transform);

  // What the filter of the instance is for; filters are in the coordinates of the model.
  SelectionFilterAction get_FilterAction() const;
  void set_FilterAction(SelectionFilterAction filterAction);
  Ref<PointClouds::PointCloudFilter> GetSelectionFilter() const;  // a copy; null: there is none
  void SetSelectionFilter(const Ref<PointClouds::PointCloudFilter>& pFilter);

  // At most numPoints of the points that the filter lets pass, in feet and in the coordinates of the model.
  Ref<PointClouds::PointCollection> GetPoints(const Ref<PointClouds::PointCloudFilter>& filter, int numPoints) const;
};

}  // namespace Vantrel::Tarsil::DB
