/*
 * Checks the conversions between arrays and loops in both directions, and which curves are
 * accepted for making elements. The inputs are a square with sides of 4 and a circle of radius 1,
 * so lengths and counts can be worked out by hand.
 */
#include "interface/DB/geometry/curveArrays.h"
#include <gtest/gtest.h>
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
namespace geo = Vantrel::Engine::geo;

TEST(CurveCollections, CrossToLoopsAndBack) {
  const geo::CurveLoop square = geo::CurveLoop::polygon(std::array<geo::Vec, 4>{{{}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}}});
  const geo::Curve circle = geo::Curve::arc(geo::Frame(), 1).unbound();
  const Ref<CurveArray> sides = getCurveArrayByCurveLoop(square), round = New<CurveArray>();
  EXPECT_EQ(sides->get_Size(), 4);
  EXPECT_TRUE(sides->get_Item(0)->get_IsReadOnly());
  EXPECT_FALSE(sides->get_IsReadOnly());
  round->Append(Curve::of(circle));

  const auto loops = New<CurveArrArray>();
  // The empty array stands between the other two, so the circle has to move up from position 2 to
  // position 1 in the result.
  for (const auto& curves : {sides, New<CurveArray>(), round}) loops->Append(curves);
  const auto all = call([&] { return getCurveLoopsByCurveArrArray(loops); });
  ASSERT_TRUE(all);
  ASSERT_EQ(all->size(), 2u) << "an empty array gives no loop";
  EXPECT_EQ((*all)[0].curves, square.curves);
  EXPECT_TRUE((*all)[1].curves[0].isBound());
  // One whole turn at radius 1 is 2π long, which shows that the unbound circle was cut at its
  // period.
  EXPECT_DOUBLE_EQ((*all)[1].length(), 2 * geo::kPi);
  EXPECT_FALSE(getCurveLoopsByCurveArrArray(nullptr));
  EXPECT_FALSE(getCurveLoopsByCurveArrArray(New<CurveArrArray>()));
  EXPECT_FALSE(getCurveArrArrayByCurveLoops({}));
  EXPECT_TRUE(getCurveArrArrayByCurveLoops(*all)->get_Item(1)->get_IsReadOnly());
}

TEST(CurveCollections, ElementsAreMadeOfBoundCurvesAndWholeCircles) {
  const auto made = [](const Ref<Curve>& c) { return call([&] { return getGCurveForCurveCreation(c); }); };
  const auto arc = [](double end) { return Curve::of(geo::Curve::arc(geo::Frame(), 1, 0, end)); };
  // An arc of 3 radians is short of the period of about 6.283 and stays bound; the next one
  // reaches it and loses its ends.
  EXPECT_TRUE(made(arc(3)).isBound());
  EXPECT_FALSE(made(arc(2 * geo::kPi)).isBound());
  // A line without ends has no period either, so neither condition for acceptance holds.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { made(Line::get_Unbound(XYZ(), XYZ(1, 0, 0))); }).get_Message(),
            "Curve must be bound.\nParameter name: geometryCurve");
  EXPECT_THROW(made(nullptr), ArgumentNullException);
}
