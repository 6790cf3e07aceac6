// A point cloud that a document shows: which engine reads it, and what is known of it while that is not there.
#pragma once
#include "engine/pointclouds/PointCloudEngine.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

using Tarsil::DB::PointCloudFoundStatus;

class PointCloudType : public ElementClass<PointCloudType, ElementType> {
public:
  FIELD(std::string, engineIdentifier);
  FIELD(std::string, typeIdentifier);  // of the cloud, as its engine knows it: perhaps a file
  // Beside that from the cloud's units to feet.
  FIELD(double, scale, 1, {BuiltInParameter::POINTCLOUDTYPE_SCALE, Limit::Factor});
  FIELD(PointCloudColorEncoding, colorEncoding);
  FIELD(XYZ, min);  // its extent, in feet
  FIELD(XYZ, max);

  static ElementId create(ADocument& document, const std::string& engineIdentifier, const std::string& typeIdentifier);
  // Null: there is no such engine, or it does not find the cloud.
  static RefPtr<OpenPointCloud> open(ADocument& document, const std::string& engineIdentifier,
                                     const std::string& typeIdentifier);

  ElementId getCategoryId() const override { return BuiltInCategory::OST_PointClouds; }
  void setScale(double value);
  PointCloudFoundStatus getFoundStatus() const;  // Unknown: its engine is not there
  RefPtr<OpenPointCloud> require() const;        // throws when the cloud cannot be read
};

}  // namespace Vantrel::Engine
