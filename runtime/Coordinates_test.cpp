/*
 * Checks the arithmetic of XYZ and UV, what they refuse, and where their tolerances lie. The first
 * test runs a table of calls that must throw, and compares message, parameter and function name
 * word for word, so a change to the texts of either class has to be made here too. The others
 * compare results, partly as text, which also hides differences beyond the ninth decimal.
 */
#include <gtest/gtest.h>
#include <functional>
#include <limits>
#include <numbers>
#include "runtime/Exceptions.h"
#include "runtime/UV.h"
#include "runtime/XYZ.h"

using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity(), kNone = std::numeric_limits<double>::quiet_NaN();
constexpr double kPi = std::numbers::pi;
// Null vectors come from nullptr, while XYZ() is the zero vector; the tests below need both.
const XYZ kX = XYZ::get_BasisX(), kY = XYZ::get_BasisY(), kZ = XYZ::get_BasisZ(), kNull = nullptr;
const UV kU = UV::get_BasisU(), kV = UV::get_BasisV(), kNullUV = nullptr;

TEST(Coordinates, RefuseWhatHasNoPlaceInThem) {
  const struct {
    // Each call is wrapped, so that it throws inside the loop and not while the table is built. In
    // the third one the first product, 1e308, is still finite; only the second overflows, so the
    // constructor is named and not the operator.
    std::function<void()> call;
    const char *message, *name, *function;  // after "Vantrel::Tarsil::DB::"
  } cases[]{
      {[] { XYZ(1, kNone, kInfinity); }, "y must be a finite number.", "y", "XYZ::XYZ"},
      {[] { UV(kInfinity, 0); }, "u must be a finite number.", "u", "UV::UV"},
      {[] { kX * 1e308 * 10; }, "x must be a finite number.", "x", "XYZ::XYZ"},
      {[] { kX.get_Item(3); }, "idx can be only 0, 1, 2.", "idx", "XYZ::default::get"},
      {[] { kU.get_Item(2); }, "idx can be only 0 or 1.", "idx", "UV::default::get"},
      {[] { kU.get_Item(-1); }, "idx can be only 0 or 1.", "idx", "UV::default::get"},
      {[] { kX.Divide(1e-10); }, "Cannot devide by zero.", "value", "XYZ::Divide"},
      {[] { kU / 1e-10; }, "Cannot devide by zero.", "value", "UV::operator /"},
      {[] { kX.Multiply(kNone); }, "value must be a finite number.", "value", "XYZ::Multiply"},
      {[] { kInfinity* kX; }, "value must be a finite number.", "value", "XYZ::operator *"},
      {[] { kNone* kNull; }, "Value cannot be null.", "right", "XYZ::operator *"},
      {[] { kNull + kNull; }, "Value cannot be null.", "left", "XYZ::operator +"},
      {[] { kU - kNullUV; }, "Value cannot be null.", "right", "UV::operator -"},
      {[] { -kNull; }, "Value cannot be null.", "source", "XYZ::operator -"},
      {[] { kX.DotProduct(kNull); }, "Value cannot be null.", "source", "XYZ::DotProduct"},
      {[] { kX.TripleProduct(kY, nullptr); }, "Value cannot be null.", "right", "XYZ::TripleProduct"},
      {[] { kX.IsAlmostEqualTo(kX, -1); }, "tolerance must be greater than zero.", "tolerance", "XYZ::IsAlmostEqualTo"},
      {[] { kU.IsAlmostEqualTo(kU, -1); }, "tolerance must be no less than zero.", "tolerance", "UV::IsAlmostEqualTo"},
      {[] { kX.AngleOnPlaneTo(kY, kZ * 2); }, "norm vector must be normal.", "normal", "XYZ::AngleOnPlaneTo"},
  };
  // The try block is the body of the loop, so a case that fails does not keep the next ones from
  // running. An exception of an unrelated type would end the test.
  for (const auto& c : cases) try {
      c.call();
      // Reached only when the call has not thrown.
      ADD_FAILURE() << c.function << " took it";
    } catch (const ArgumentException& e) {
      EXPECT_EQ(e.get_Message(), std::string(c.message) + "\nParameter name: " + c.name);
      EXPECT_EQ(e.get_FunctionId().get_Function(), std::string("Vantrel::Tarsil::DB::") + c.function);
    }
}

TEST(Coordinates, Calculate) {
  const XYZ a(1, 2, 3), b(4, -5, 6);
  // 2 b and b / 0.5 cancel out, so a remains.
  EXPECT_EQ((a + b * 2 - b / 0.5).ToString(), a.ToString());
  // x is 2 * 6 - 3 * -5 = 27, y is 3 * 4 - 1 * 6 = 6, and z is 1 * -5 - 2 * 4 = -13, which the
  // triple product with kZ picks out below.
  EXPECT_EQ(a.CrossProduct(b).ToString(), "(27.000000000, 6.000000000, -13.000000000)");
  EXPECT_EQ(a.DotProduct(b), 12);
  EXPECT_EQ(a.TripleProduct(b, kZ), -13);
  EXPECT_EQ(XYZ(1, 2, 2).DistanceTo(XYZ()), 3);
  EXPECT_EQ(UV(1, 2).CrossProduct(UV(3, 4)), -2);
  // Both coordinates would print with a minus: the negated 0 and the rounded -1e-12.
  EXPECT_EQ((-UV(0, 1e-12)).ToString(), "(0.000000000, 0.000000000)");
  EXPECT_DOUBLE_EQ(kX.AngleTo(kY), kPi / 2);
  EXPECT_DOUBLE_EQ(kY.AngleTo(kX), kPi / 2);
  EXPECT_DOUBLE_EQ(kV.AngleTo(kU), 3 * kPi / 2);
  EXPECT_DOUBLE_EQ((kX + kZ).AngleOnPlaneTo(kY - kZ, kZ), kPi / 2) << "as they fall on the plane";
  // Turning the normal round reverses the direction: a quarter turn becomes three quarters.
  EXPECT_DOUBLE_EQ(kX.AngleOnPlaneTo(kY, -kZ), 3 * kPi / 2);
}

TEST(Coordinates, Tolerances) {
  // The square of 1e-5 is 1e-10 and below the limit of 1e-9; that of 1e-4 in the next line is 1e-8
  // and above it.
  EXPECT_TRUE((kX * 1e-5).Normalize().IsZeroLength());
  EXPECT_TRUE((kX * 1e-4).Normalize().IsAlmostEqualTo(kX));
  EXPECT_TRUE(XYZ(1e-10, -1e-10, 0).IsZeroLength());
  // The limit itself no longer counts as zero, because the comparison is strict.
  EXPECT_FALSE(XYZ(1e-9, 0, 0).IsZeroLength());
  // The length exceeds 1 by only about 5e-13, as the small coordinate enters squared.
  EXPECT_TRUE(XYZ(1, 1e-6, 0).IsUnitLength());
  EXPECT_NO_THROW(kX / 2e-9);
  EXPECT_TRUE((kX * 1000).IsAlmostEqualTo(kX * 1000.000001)) << "the tolerance grows with the vectors";
  EXPECT_FALSE(XYZ().IsAlmostEqualTo(kX * 1e-6));
  // With a tolerance of 0 the strict comparisons cannot hold, so a vector does not even equal
  // itself.
  EXPECT_FALSE(kX.IsAlmostEqualTo(kX, 0));
}

}  // namespace
