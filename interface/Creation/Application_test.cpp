#include "interface/Creation/Application.h"
#include <gtest/gtest.h>
#include <functional>
#include "engine/application/TarsilApplication.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

const XYZ kO, kX = XYZ::get_BasisX(), kY = XYZ::get_BasisY(), kZ = XYZ::get_BasisZ();
constexpr double kTurn = 2 * geo::kPi;

struct GeometryFactory : testing::Test {
  Creation::Application make;
  Ref<CurveArray> chain(const std::vector<XYZ>& corners) {
    const Ref<CurveArray> curves = make.NewCurveArray();
    for (std::size_t i = 1; i < corners.size(); ++i) curves->Append(make.NewLineBound(corners[i - 1], corners[i]));
    return curves;
  }
  Ref<DoubleArray> numbers(const std::vector<double>& values) { return arrayOf<DoubleArray>(values); }
};

TEST_F(GeometryFactory, RefusesWhatMakesNoShape) {
  const std::vector<XYZ> three{kO, kX, kY}, closed{kO, kX, kY, kO};
  const Ref<DoubleArray> ones = numbers({1, 1, 1}), knots = numbers({0, 0, 0, 1, 1, 1});
  const struct {
    std::function<void()> call;
    const char* message;
  } cases[]{
      {[&] { make.NewLine(nullptr, kX, true); }, "Value cannot be null."},
      {[&] { make.NewPlane(kX, kY, nullptr); }, "Value cannot be null."},
      {[&] { make.NewPlane(nullptr); }, "The curve loop cannot be null or empty.\nParameter name: curveloop"},
      {[&] { make.NewPlane(chain(three)); }, "It is not a closed curve loop.\nParameter name: curveloop"},
      {[&] { make.NewArc(kO, kX, kX * 2); }, ""},
      {[&] { make.NewArc(kO, -1, 0, 1, kX, nullptr); }, "Value cannot be null."},
      {[&] { make.NewArc(kO, -1, 0, 1, kX, kY); }, ""},
      {[&] { make.NewArc(kO, 1, 0, 1, kX * 2, kY * 2); }, ""},
      {[&] { make.NewArc(kO, 1, 0, 1, kX, XYZ(1e-6, 1, 0)); }, ""},
      {[&] { make.NewArc(kO, 1, 1, 1, kX, kY); }, ""},
      {[&] { make.NewArc(kO, 1, 1e300, 2e300, kX, kY); }, ""},
      {[&] { make.NewEllipse(kO, 2, 1, kX, kY, 0, 6.3); }, ""},
      {[&] { make.NewEllipse(kO, 2, 1, kX, kY, 1, 1); }, ""},
      {[&] { make.NewEllipse(kO, 2, 1, kX, kX + kY, 0, 1); }, ""},
      {[&] {
         make.NewNurbSpline(three, {1, 1});
       },
       ""},
      {[&] { make.NewNurbSpline(three, ones, knots, 3, false, false); }, ""},
      {[&] { make.NewNurbSpline(closed, ones, knots, 2, false, true); }, ""},
      {[&] { make.NewNurbSpline(three, ones, knots, 2, true, true); }, ""},
      {[&] {
         make.NewHermiteSpline({kX, kX}, false);
       },
       "Can't construct hermite spline using given input."},
  };
  for (const auto& c : cases) try {
      c.call();
      ADD_FAILURE() << "nothing refused: " << &c - cases;
    } catch (const ApplicationException& e) { EXPECT_EQ(e.get_Message(), c.message) << &c - cases; }
}

TEST(Application, KeepsOneFactory) {
  eng::TarsilApplication host;
  const auto application = ApplicationServices::Application::of(host);
  EXPECT_TRUE(application->get_Create());
  EXPECT_EQ(application->get_Create(), application->get_Create());
}

TEST_F(GeometryFactory, MakesCurves) {
  const auto arc = make.NewArc(kO, 2, 3, 1, kX, kY);
  EXPECT_EQ(arc->get_EndParameter(0), 1) << "in whichever order the angles are given";
  EXPECT_DOUBLE_EQ(make.NewArc(make.NewPlane(kZ, kX), 2, 1, 3)->get_Length(), 4);
  const auto through = make.NewArc(kX, -kX, kY);
  EXPECT_DOUBLE_EQ(through->get_Length(), geo::kPi);
  EXPECT_TRUE(through->get_Center().IsZeroLength());
  EXPECT_FALSE(make.NewEllipse(kO, 2, 1, kX * 5, kY, 0, kTurn)->get_IsBound());
  EXPECT_TRUE(make.NewEllipse(kO, 2, 1, kX, kY, 0, 3)->get_IsBound());
  EXPECT_TRUE(as<Ellipse>(make.NewEllipse(kO, 2, 2, kX, kY, 0, 3)->Clone())) << "a round one is no arc";
  const auto spline = make.NewHermiteSpline({kO, kX, kX * 2}, false, kY, nullptr);
  EXPECT_TRUE(spline->ComputeDerivatives(0, true)->get_BasisX().IsAlmostEqualTo(kY));
  const auto weighted = make.NewNurbSpline({kO, kX, kY}, numbers({9}), numbers({0, 0, 0, 1, 1, 1}), 2, false, false);
  EXPECT_EQ(weighted->get_Weights()->get_Item(0), 1) << "without weights, none counts more than another";
  EXPECT_EQ(make.NewNurbSpline({kO, kX, kY, kZ, kO}, {1, 2, 1, 1, 1})->get_Degree(), 3);
  EXPECT_EQ(make.NewPlane(chain({kO, kX, kY, kO}))->get_Normal().ToString(), kZ.ToString());
  EXPECT_EQ(make.NewPoint(kY)->get_Coord().ToString(), kY.ToString());
}

}  // namespace
