#include "engine/ifcexchange/store/measures.h"
#include <algorithm>
#include "foundation/letters.h"

namespace Vantrel::Engine {

std::span<const IFCMeasure> allMeasures() {
  using enum Tarsil::DB::UnitType;
  using enum Tarsil::DB::ParameterType;
  static constexpr IFCMeasure all[]{{UT_Length, "IfcLengthMeasure", Length, 1},
                                    {UT_Area, "IfcAreaMeasure", Area, 2},
                                    {UT_Volume, "IfcVolumeMeasure", Volume, 3},
                                    {UT_Angle, "IfcPlaneAngleMeasure", Angle},
                                    {UT_Electrical_Current, "IfcElectricCurrentMeasure", ElectricalCurrent},
                                    {UT_Electrical_Potential, "IfcElectricVoltageMeasure", ElectricalPotential, 2},
                                    {UT_Electrical_Power, "IfcPowerMeasure", ElectricalPower, 2},
                                    {UT_Electrical_Wattage, "IfcPowerMeasure", ElectricalPower, 2},
                                    {UT_Electrical_Apparent_Power, "IfcPowerMeasure", ElectricalPower, 2}};
  return all;
}

const IFCMeasure* measureCalled(std::string_view entity) {
  const auto small = [](char c) { return foldCase(static_cast<unsigned char>(c)); };
  for (const IFCMeasure& m : allMeasures())
    if (std::ranges::equal(m.entity, entity, {}, small, small)) return &m;
  return nullptr;
}

}  // namespace Vantrel::Engine
