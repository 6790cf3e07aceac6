/*
 * Fills a document with fluid types from an included table and reads density and viscosity at
 * temperatures between the tabled states. addFluids appends the states in the order of the table's
 * rows, and at searches them in that same order, so the rows of one fluid have to rise in
 * temperature.
 */
#include "engine/runs/fluids.h"
#include <cmath>

namespace Vantrel::Engine {

// Viscosities fall as powers of the temperature do: their logarithms lie nearly on a line.
Fluid QynFluidType::at(double temperature) const {
  if (states.empty()) return {};
  int above = 0;
  while (above < states.size() && states[above].temperature < temperature) ++above;
  // Outside the table the nearest end holds, with no extrapolation. It also keeps both indices
  // below in range.
  if (above == 0 || above == states.size()) {
    const FluidState& end = states[above == 0 ? 0 : above - 1];
    return {end.density, end.viscosity};
  }
  const FluidState &from = states[above - 1], &to = states[above];
  const double share = (temperature - from.temperature) / (to.temperature - from.temperature);
  // Halfway between viscosities 4 and 1 this gives 4 * (1/4)^0.5 = 2, where a straight line would
  // give 2.5.
  return {from.density + (to.density - from.density) * share,
          from.viscosity * std::pow(to.viscosity / from.viscosity, share)};
}

void addFluids(ADocument& document) {
  struct Row {
    const char* name;
    double celsius, density, viscosity;
  };
  static constexpr Row rows[]{
#define FLUID(name) {name, 0, 0, 0},
#define AT(celsius, density, viscosity) {nullptr, celsius, density, viscosity},
#include "engine/runs/fluids.inc"
#undef FLUID
#undef AT
  };
  constexpr double cubicFoot = kFoot * kFoot * kFoot;
  const QynFluidType* fluid = nullptr;
  // A named row begins a fluid and the unnamed ones after it are its states, so the first row must
  // have a name: fluid is null until then.
  for (const Row& r : rows)
    if (r.name) {
      const auto made = document.add<QynFluidType>();
      made->name = r.name;
      fluid = &*made;
    } else
      document.edit(*fluid)->states.appendOne({r.celsius + 273.15, r.density * cubicFoot, r.viscosity * 1e-3 * kFoot});
}

}  // namespace Vantrel::Engine
