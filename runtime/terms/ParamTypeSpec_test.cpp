/*
 * Takes the member types up to 200 to a spec and back, then checks single cases: types from the
 * table, types numbered by their unit, and numbers that mean nothing.
 */
#include "runtime/terms/ParamTypeSpec.h"
#include <gtest/gtest.h>

using namespace Vantrel::Tarsil::DB;

TEST(ParamTypeSpec, LeadsToItsTypeAndBack) {
  int types = 0;
  for (int value = 1; value <= 200; ++value)
    if (Vantrel::isMember(ParameterType(value))) {
      ++types;
      EXPECT_EQ(ParamTypeSpec(ParameterType(value)).parameterType(), ParameterType(value)) << value;
    }
  // Without this the loop would also pass if isMember() accepted hardly anything.
  EXPECT_GT(types, 80);
  EXPECT_EQ(ParamTypeSpec(ParameterType::HVACDensity), ParamTypeSpec(15, UT_HVAC_Density));
  EXPECT_EQ(ParamTypeSpec(ParameterType::YesNo), ParamTypeSpec(9));
  EXPECT_EQ(ParamTypeSpec(ParameterType::Moment), ParamTypeSpec(15, UT_Moment));
  EXPECT_EQ(ParamTypeSpec(ParameterType::Invalid), ParamTypeSpec());
  // Just below 100, where the types numbered by unit begin.
  EXPECT_EQ(ParamTypeSpec(ParameterType(99)), ParamTypeSpec());
  // No row fits this unit, so the result is 100 plus its number, 5.
  EXPECT_EQ(ParamTypeSpec(15, UT_SheetLength).parameterType(), ParameterType(105)) << "which has no name";
  EXPECT_EQ(ParamTypeSpec(77).parameterType(), ParameterType::Invalid);
}
