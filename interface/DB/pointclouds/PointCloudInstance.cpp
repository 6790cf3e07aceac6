/*
 * Gives add-ins cloud types and the instances that place them, as thin calls on engine elements. A
 * type is made first, from the identifiers of an engine and a cloud, and its id then goes to the
 * instance's Create. Getters read through engine(this), while the filter setters change the
 * element through edit(this). Filters and points leave as copies, so what a caller does with them
 * leaves the model alone.
 */
#include "interface/DB/pointclouds/PointCloudInstance.h"
#include "engine/pointclouds/PointCloudInstance.h"
#include "engine/pointclouds/PointCloudType.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/pointclouds/PointCloudEngine.h"

namespace Vantrel::Tarsil::DB {

using PointClouds::PointCloudFilter, PointClouds::PointCollection;

Ref<PointCloudType> PointCloudType::Create(const Ref<DB::Document>& document, const String& engineIdentifier,
                                           const String& typeIdentifier) {
  return call(
      [](eng::ADocument& in, const std::string& engineId, const std::string& cloudId) {
        return create<PointCloudType>(in, "Regeneration failed.", [&](eng::ADocument& d) {
          return eng::PointCloudType::create(d, engineId, cloudId);
        });
      },
      ARG(document), ARG(engineIdentifier), ARG(typeIdentifier));
}
String PointCloudType::get_EngineIdentifier() const { return get<&eng::PointCloudType::engineIdentifier>(this); }
double PointCloudType::get_Scale() const { return get<&eng::PointCloudType::scale>(this); }
// Zero is refused with an ArgumentException. A scale of 0.5 halves the distances between the
// points.
void PointCloudType::set_Scale(double scale) { set<&eng::PointCloudType::setScale>(this, ARG(scale)); }
PointClouds::PointCloudColorEncoding PointCloudType::get_ColorEncoding() const {
  return get<&eng::PointCloudType::colorEncoding>(this);
}
PointCloudFoundStatus PointCloudType::get_FoundStatus() const {
  return get<&eng::PointCloudType::getFoundStatus>(this);
}

// --- PointCloudInstance

Ref<PointCloudInstance> PointCloudInstance::Create(const Ref<DB::Document>& document, ElementId typeId,
                                                   const Ref<Transform>& transform) {
  // A null transform is reported before the id is looked at. The id of an element that is not a
  // cloud type, such as a level, is refused as typeId.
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
    // The check stands before edit(this), so a number outside the enumeration, such as 3, throws
    // before the element is touched.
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
    // Stays empty if no filter is given, so null takes the selection filter away.
    Shared<eng::PointCloudFilter> filter;
    if (pFilter) filter = engine(pFilter);
    edit(this)->selectionFilter = filter;
  });
}

Ref<PointCollection> PointCloudInstance::GetPoints(const Ref<PointCloudFilter>& filter, int numPoints) const {
  return call(
      [&](const eng::PointCloudFilter& wanted) {
        // The number is only a limit: of a thousand points, 7 gives seven, 2000000000 gives all,
        // and 0 gives an empty collection. A negative number throws.
        return copyOut<PointCollection>(engine(this).getPoints(wanted, numPoints));
      },
      ARG(filter));
}

}  // namespace Vantrel::Tarsil::DB
