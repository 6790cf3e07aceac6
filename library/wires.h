// What joins the things of a building to their circuits: a wire ends in the middle of one of their faces.
#pragma once
#include <tarsil/DB/Electrical.h>
#include "library/Draft.h"

namespace library {

// Volt-amperes, volts, and lumens of lamps.
struct Need {
  const char* name;
  double load = 0, voltage = 0;
  int poles = 1;
  double light = 0;
};
struct Needs {
  std::vector<Need> imperial, metric;
};
// One type of the family for each need
void serve(Draft& d, const Ref<Element>& form, const XYZ& out, Electrical::ElectricalSystemType carries,
           const char* kindOfLoad, const Needs& needs);
// Power of one voltage comes in, that of another goes out.
struct Ratio {
  const char* name;
  double in = 0, out = 0;
  int poles = 3;
};
struct Ratios {
  std::vector<Ratio> imperial, metric;
};
void transform(Draft& d, const Ref<Element>& form, const XYZ& in, const XYZ& out, const Ratios& ratios);
// The same need in all types
void power(Draft& d, const Ref<Element>& form, const XYZ& out, const char* kindOfLoad, double load, int poles = 1);

}  // namespace library
