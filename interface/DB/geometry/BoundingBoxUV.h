#pragma once
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class BoundingBoxUV : public Object {  // in the parameters of a face, or on a sheet
  UV min_, max_;
public:
  BoundingBoxUV() = default;
  BoundingBoxUV(double min_u, double min_v, double max_u, double max_v) : min_(min_u, min_v), max_(max_u, max_v) {}
  UV get_Min() const { return min_; }
  void set_Min(const UV& min);  // a null one changes nothing
  UV get_Max() const { return max_; }
  void set_Max(const UV& max);
  UV get_Bounds(int idx) const;  // 0: Min, 1: Max
};

}  // namespace Vantrel::Tarsil::DB
