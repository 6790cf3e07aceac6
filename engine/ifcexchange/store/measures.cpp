/*
 * Finds quantities and value types by the names that files write in capitals. Both searches go
 * through a table from the front, compare without regard to case and give back what the table
 * holds, in its own spelling. Measures stand in a constant table here, so pointers to them stay
 * valid; value types come from the schema.
 */
#include "engine/ifcexchange/store/measures.h"
#include <algorithm>
#include "engine/ifcexchange/store/schema.h"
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

static bool isSame(std::string_view a, std::string_view b) {
  // Through unsigned char, as a plain char can be negative for bytes above 127.
  const auto small = [](char c) { return foldCase(static_cast<unsigned char>(c)); };
  return std::ranges::equal(a, b, {}, small, small);
}
const IFCMeasure* measureCalled(std::string_view entity) {
  // The first match counts: "IFCPOWERMEASURE" fits three entries and gives UT_Electrical_Power.
  for (const IFCMeasure& m : allMeasures())
    if (isSame(m.entity, entity)) return &m;
  return nullptr;
}
std::string_view propertyValueCalled(std::string_view written) {
  // Only attributes that leave a choice of types are searched.
  for (const IFCAttribute& a : ifcEntity("IfcPropertySingleValue").attributes)
    if (a.type.select)
      for (const IFCType& type : a.type.select->types)
        if (isSame(type.name, written)) return type.name;
  return {};
}

}  // namespace Vantrel::Engine
