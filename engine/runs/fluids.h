// What flows in pipes and ducts. Densities are kg/ft³, viscosities kg/(ft·s), temperatures kelvins.
#pragma once
#include "engine/geometry/vec.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

struct Fluid {  // at some temperature
  double density = 0, viscosity = 0;
};
inline constexpr Fluid kAir{1.2 * kFoot * kFoot * kFoot, 1.806e-5 * kFoot};  // at 20 °C

struct FluidState {  // by which a fluid is known: those between follow from their neighbours
  double temperature = 293.15;
  double density = 0, viscosity = 0;
  static constexpr auto members() {
    return std::tuple(&FluidState::temperature, &FluidState::density, &FluidState::viscosity);
  }
};

class QynFluidType : public ElementClass<QynFluidType, ElementType> {
public:
  FIELD(Arr<FluidState>, states);  // by rising temperature
  Fluid at(double temperature) const;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Fluids; }
};
void addFluids(ADocument& document);  // part of every new project

}  // namespace Vantrel::Engine
