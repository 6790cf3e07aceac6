// Which points of a cloud are wanted.
#pragma once
#include "engine/elements/FieldType.h"
#include "engine/geometry/box.h"
#include "runtime/enumerations/PointClouds.h"

namespace Vantrel::Engine {

using Tarsil::DB::PointClouds::CloudPoint;

struct HalfSpace {  // the side of a plane to which its normal points
  geo::Vec origin, normal{0, 0, 1};
  double height(geo::Vec p) const { return dot(p - origin, normal); }
  static constexpr auto members() { return std::tuple(&HalfSpace::origin, &HalfSpace::normal); }
};

// The points on the positive side of every plane; a point on a plane is on both sides.
class PointCloudFilter : public ReferenceableClass {
  Arr<HalfSpace> planes_;
  int exactCount_ = 0;  // each point is tested with so many planes; the others only keep whole cells away
  geo::Outline cell_;   // in which only the planes in cutting_ decide
  Arr<HalfSpace> cutting_;

  int exactCount() const { return std::clamp(exactCount_, 0, planes_.size()); }  // a file may say anything
  geo::Outline outlineWithin(const geo::Outline& box, double slack) const;
public:
  enum Cell { Outside = -1, Cut = 0, Inside = 1 };
  PointCloudFilter() = default;  // lets every point pass
  PointCloudFilter(Arr<HalfSpace> planes, int exactPlaneCount);

  bool testPoint(const CloudPoint& point) const { return testPoint(geo::Vec{point.X, point.Y, point.Z}); }
  bool testPoint(geo::Vec point) const;
  Cell testCell(const geo::Outline& cell) const;  // Inside: all of its points pass; Cut: each must be tested
  // Makes the tests of points in the cell faster. Those of other points stay right.
  void prepareForCell(const geo::Outline& cell, int numTests);

  geo::Outline getFilterOutline() const;  // 1e9 feet wide where no plane ends it
  geo::Outline getFilteredOutline(const geo::Outline& box) const { return outlineWithin(box, 0); }
  PointCloudFilter transformed(const geo::Trf& by) const;  // which keeps angles
  PointCloudFilter both(const PointCloudFilter& other) const;

  static constexpr auto members() { return std::tuple(&PointCloudFilter::planes_, &PointCloudFilter::exactCount_); }
};

}  // namespace Vantrel::Engine
