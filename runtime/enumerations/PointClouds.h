// The points of point clouds, and their vocabularies.
#pragma once
#include "runtime/Enum.h"
#include "runtime/XYZ.h"

namespace Vantrel::Tarsil::DB {

ENUM(SelectionFilterAction, None, Highlight, Isolate)
ENUM(PointCloudFoundStatus, Unknown, NotFound, FoundOK)

namespace PointClouds {

ENUM(PointCloudColorEncoding, ARGB, ABGR)

struct CloudPoint {  // as engines write it: 16 bytes, in this order
  float X = 0, Y = 0, Z = 0;
  std::int32_t Color = 0;
  CloudPoint() = default;
  CloudPoint(float x, float y, float z, std::int32_t color) : X(x), Y(y), Z(z), Color(color) {}
  operator XYZ() const { return {X, Y, Z}; }
};
static_assert(sizeof(CloudPoint) == 16);

}  // namespace PointClouds
}  // namespace Vantrel::Tarsil::DB
