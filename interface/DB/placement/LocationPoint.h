#pragma once
#include "interface/DB/placement/Location.h"

namespace Vantrel::Tarsil::DB {

// Each kind of element that stands at a point has its own, which says how the point is read.
class LocationPoint : public Location {
public:
  using Location::Location;
  virtual XYZ get_Point() const = 0;
  virtual void set_Point(const XYZ& point);  // moves the element there
  virtual double get_Rotation() const;       // about the vertical
};

}  // namespace Vantrel::Tarsil::DB
