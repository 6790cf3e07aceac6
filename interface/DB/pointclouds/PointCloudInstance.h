// Point clouds in the model: each instance shows the points of its type, which an engine provides.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/PointClouds.h"

namespace Vantrel::Engine {
class PointCloudInstance;
class PointCloudType;
}
namespace Vantrel::Tarsil::DB {

class PointCloudType : public ElementType {  // a cloud that instances place in the model
public:
  using Engine = Vantrel::Engine::PointCloudType;
  using ElementType::ElementType;
  // The engine must be registered, and must find the cloud.
  static Ref<PointCloudType> Create(const Ref<DB::Document>& document, const String& engineIdentifier,
                                    const String& typeIdentifier);
  String get_EngineIdentifier() const;
  double get_Scale() const;  // at first 1: the cloud in its true size
  void set_Scale(double scale);
  PointClouds::PointCloudColorEncoding get_ColorEncoding() const;
  PointCloudFoundStatus get_FoundStatus() const;  // Unknown: its engine is not registered now
};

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
