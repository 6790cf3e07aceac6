// A point cloud that stands in the model.
#pragma once
#include "engine/pointclouds/PointCloudFilter.h"
#include "engine/pointclouds/PointCollection.h"
#include "engine/types/Instance.h"

namespace Vantrel::Engine {

using Tarsil::DB::SelectionFilterAction;

class PointCloudInstance : public ElementClass<PointCloudInstance, Instance> {  // a cloud, placed in the model
public:
  FIELD(std::string, name, {}, {BuiltInParameter::POINTCLOUDINSTANCE_NAME, Concerns::Nobody});
  FIELD(geo::Trf, trf);
  FIELD(SelectionFilterAction, filterAction);
  FIELD(Shared<PointCloudFilter>, selectionFilter);  // in the coordinates of the model

  static ElementId create(ADocument& document, ElementId typeId, const geo::Trf& transform);
  std::string getName() const override { return name; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PointClouds; }
  geo::Trf getTrf() const override { return trf; }
  bool canBeMoved() const override { return true; }
  void transform(const geo::Trf& by) override;
  geo::RepPtr getGeometry() const override;  // the corners of its extent, shown at no detail level
  // At most so many points that the filter lets pass; both in the coordinates of the model.
  PointCollection getPoints(const PointCloudFilter& given, int numPoints) const;
  // For the picture of a view: there are often many more, so these are spread over all of them. Of an isolated
  // selection there are no others; a highlighted one has a colour of its own. Colours hold red in the lowest byte.
  std::vector<CloudPoint> getPointsIn(ElementId viewId, const PointCloudFilter& seen, int most) const;
  geo::RepPtr getBox() const;  // around all of them
private:
  enum class Take : std::uint8_t { First, Spread };
  std::vector<CloudPoint> read(const PointCloudFilter& given, ElementId viewId, int numPoints, Take which) const;
};

}  // namespace Vantrel::Engine
