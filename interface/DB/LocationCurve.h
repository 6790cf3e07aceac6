#pragma once
#include "interface/DB/Location.h"

namespace Vantrel::Tarsil::DB {

class Curve;

class LocationCurve : public Location {
public:
  using Location::Location;
  Ref<DB::Curve> get_Curve() const;  // read-only
  void set_Curve(const Ref<DB::Curve>& curve);
};

}  // namespace Vantrel::Tarsil::DB
