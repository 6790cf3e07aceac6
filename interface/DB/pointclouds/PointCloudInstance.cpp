#include "interface/DB/pointclouds/PointCloudInstance.h"
#include "engine/pointclouds/PointCloudInstance.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/PointClouds/PointCloudFilter.h"
#include "interface/DB/PointClouds/PointCollection.h"

namespace Vantrel::Tarsil::DB {

using PointClouds::PointCloudFilter, PointClouds::PointCollection;

Ref<PointCloudInstance> PointCloudInstance::Create(const Ref<DB::Document>& document, ElementId typeId,
                                                   const Ref<Transform>& transform) {
  return call(
      [](eng::ADocument& in, ElementId type, const geo::Trf& placed) {
        return create<PointCloudInstance>(in, "Regeneration failed.", [&](eng::ADocument& d) {
          return eng::PointCloudInstance::create(d, type, placed);
        });
      },
      ARG(document), ARG(typeId), ARG(transform));
}

SelectionFilterAction PointCloudInstance::get_FilterAction() const {
  return get<&eng::PointCloudInstance::filterAction>(this);
}
void PointCloudInstance::set_FilterAction(SelectionFilterAction filterAction) {
  call([&] {
    requireMember(filterAction, "filterAction");
    edit(this)->filterAction = filterAction;
  });
}
Ref<PointCloudFilter> PointCloudInstance::GetSelectionFilter() const {
  return call([&]() -> Ref<PointCloudFilter> {
    const auto& filter = engine(this).selectionFilter;
    return filter ? copyOut<PointCloudFilter>(*filter) : nullptr;
  });
}
void PointCloudInstance::SetSelectionFilter(const Ref<PointCloudFilter>& pFilter) {
  call([&] {
    Shared<eng::PointCloudFilter> filter;
    if (pFilter) filter = engine(pFilter);
    edit(this)->selectionFilter = filter;
  });
}

Ref<PointCollection> PointCloudInstance::GetPoints(const Ref<PointCloudFilter>& filter, int numPoints) const {
  return call(
      [&](const eng::PointCloudFilter& wanted) {
        return copyOut<PointCollection>(engine(this).getPoints(wanted, numPoints));
      },
      ARG(filter));
}

}  // namespace Vantrel::Tarsil::DB
