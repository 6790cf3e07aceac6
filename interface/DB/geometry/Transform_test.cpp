/*
 * Checks transforms, planes, frames, bounding boxes and outlines against worked numbers and exact
 * error texts. The refusals stand in one table of calls with the messages they must give. The
 * other tests build small cases by hand, except the one for inverses, which tries random maps from
 * a fixed seed so that a failure can be repeated.
 */
#include "interface/DB/geometry/Transform.h"
#include <gtest/gtest.h>
#include <functional>
#include <limits>
#include <random>
#include "engine/geometry/box.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Boxes.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

constexpr double kQuarter = geo::kPi / 2, kNoNumber = std::numeric_limits<double>::quiet_NaN();
const XYZ kPoint(1, 2, 3);
// Points are compared as text, so two of them are equal when they print alike.
std::string written(const XYZ& p) { return p.ToString(); }

TEST(Transforms, RefusesWithTheseTexts) {
  // Each of these is unusual in one way: fixed is read-only, wide stretches y alone and so keeps
  // no angles, and flat has a zero z vector and so no inverse.
  const auto fixed = New<Transform>(), wide = New<Transform>(), flat = New<Transform>();
  fixed->set_IsReadOnlyInternal(true);
  wide->set_BasisY({0, 2, 0});
  flat->set_BasisZ({0, 0, 0});
  const auto box = New<BoundingBoxXYZ>(), off = New<BoundingBoxXYZ>(), given = New<BoundingBoxXYZ>();
  off->set_Enabled(false);
  given->set_IsReadOnlyInternal(true);
  // Where two things are wrong at once, the table also settles which is reported: index 3 on a
  // read-only transform gives the read-only text, and a null value for bound 2 gives the null
  // text.
  const struct {
    std::function<void()> call;
    const char* message;
  } cases[]{
      {[&] { fixed->set_BasisX(kPoint); }, "Unable to modify the transform"},
      {[&] { fixed->set_Basis(3, kPoint); }, "Unable to modify the transform"},
      {[&] { wide->set_Basis(3, kPoint); }, "Value is out of range.\nParameter name: idx"},
      {[&] { wide->get_Scale(); }, "Transform is not conformal"},
      {[&] { wide->get_HasReflection(); }, "Transform is not conformal"},
      {[&] { flat->get_Inverse(); }, "Unable to invert the transformation"},
      {[&] { Transform::Rotation(kPoint, kPoint, 1 / 0.0); }, "angle must be finite\nParameter name: angle"},
      {[&] { Transform::Rotation(kPoint, XYZ(), 1); }, ""},
      {[&] { wide->ScaleBasis(0); }, "scale must not be zero\nParameter name: scale"},
      {[&] { wide->ScaleBasisAndOrigin(kNoNumber); }, "scale must be a finite number.\nParameter name: scale"},
      {[&] { New<Plane>(XYZ(1, 0, 0), XYZ(2, 0, 0), XYZ()); }, ""},
      {[&] { New<Plane>(XYZ(), XYZ()); }, ""},
      {[&] { New<Plane>(XYZ(), nullptr); }, "Value cannot be null."},
      {[&] { box->get_Bounds(2); }, "Value must be either 0 or 1.\nParameter name: bound"},
      {[&] { box->set_Bounds(2, nullptr); }, "Value cannot be null."},
      {[&] { box->get_MinEnabled(3); }, "Value is out of range.\nParameter name: bound or dim"},
      {[&] { off->set_MaxEnabled(0, false); }, ""},
      {[&] { box->set_Transform(Transform::get_Identity()->ScaleBasis(2)); }, ""},
      {[&] { box->set_Transform(Transform::Reflection(New<Plane>(kPoint, kPoint))); }, ""},
      {[&] { given->set_Min(kPoint); }, "Unable to modify the bounding box"},
      {[&] { BoundingBoxUV().get_Bounds(-1); }, "Value must be either 0 or 1.\nParameter name: idx"},
      {[&] { New<Frame>()->Transform(flat); }, "this operation failed."},
  };
  // The try block is the body of the loop, so each refusal is caught on its own and the next case
  // still runs. A call that returns normally is recorded as a failure.
  for (const auto& c : cases) try {
      c.call();
      ADD_FAILURE() << "nothing refused: " << c.message;
    } catch (const ApplicationException& e) { EXPECT_EQ(e.get_Message(), c.message); }
}

TEST(Transforms, TransformsMapPointsAndVectors) {
  const Ref<Transform> moved = Transform::Translation({1, 0, 0});
  EXPECT_EQ(written(moved->OfPoint(kPoint)), written({2, 2, 3}));
  EXPECT_EQ(written(moved->OfVector(kPoint)), written(kPoint));
  EXPECT_TRUE(moved->get_IsTranslation());
  EXPECT_FALSE(moved->get_IsIdentity());
  // A quarter turn about the upright line through (1,0,0): the point (2,0,5) lies 1 from it along
  // x and ends 1 from it along y, at (1,1,5). The axis has length 2, which does not alter the
  // angle.
  const Ref<Transform> turned = Transform::Rotation({1, 0, 0}, {0, 0, 2}, kQuarter);
  EXPECT_EQ(written(turned->OfPoint({2, 0, 5})), written({1, 1, 5}));
  // The move takes (1,0,5) to (2,0,5) and the turn takes that to (1,1,5). In the other order the
  // turn would leave the point in place and the result would be (2,0,5).
  EXPECT_EQ(written((turned * moved)->OfPoint({1, 0, 5})), written({1, 1, 5})) << "first the right one";
  // The mirror lies at z = 1, so a z of 3 becomes 2 * 1 - 3 = -1.
  const Ref<Transform> mirror = Transform::Reflection(New<Plane>(XYZ(0, 0, 2), XYZ(0, 0, 1)));
  EXPECT_EQ(written(mirror->OfPoint(kPoint)), written({1, 2, -1}));
  EXPECT_TRUE(mirror->get_HasReflection());
  EXPECT_DOUBLE_EQ(moved->ScaleBasis(3)->get_Scale(), 3);
  EXPECT_EQ(written(moved->ScaleBasis(3)->get_Origin()), written({1, 0, 0}));
  EXPECT_EQ(written(moved->ScaleBasisAndOrigin(3)->get_Origin()), written({3, 0, 0}));
}

TEST(Transforms, AnInverseUndoesAnyTransform) {
  std::mt19937 random(1);
  const auto vector = [&] {
    std::uniform_real_distribution number(-9.0, 9.0);
    return XYZ(number(random), number(random), number(random));
  };
  for (int i = 0; i < 200; ++i) {
    const auto t = New<Transform>();
    for (int k = 0; k < 3; ++k) t->set_Basis(k, vector());
    t->set_Origin(vector());
    // Maps close to flat are skipped, since their inverses magnify rounding and could miss the
    // tolerances below.
    if (std::abs(t->get_Determinant()) < 1) continue;
    EXPECT_TRUE((t->get_Inverse() * t)->get_IsIdentity());
    const XYZ p = vector();
    EXPECT_LT(t->get_Inverse()->OfPoint(t->OfPoint(p)).DistanceTo(p), 1e-9);
    EXPECT_NEAR(t->get_Inverse()->get_Determinant() * t->get_Determinant(), 1, 1e-9);
  }
}

TEST(Transforms, PlanesAndFrames) {
  const auto plane = New<Plane>(XYZ(0, 0, 2), kPoint);
  EXPECT_EQ(written(plane->get_Normal()), written({0, 0, 1}));
  // The engine picks x and y itself, so the test asks only that their cross product is the normal.
  EXPECT_EQ(written(plane->get_XVec().CrossProduct(plane->get_YVec())), written({0, 0, 1}));
  // The vectors stand at right angles but have lengths 2, 1 and 1, so the frame is not
  // orthonormal. Its determinant is 2 * 1 * -1 = -2, so it is not right-handed.
  const auto frame = New<Frame>(kPoint, XYZ(2, 0, 0), XYZ(0, 1, 0), XYZ(0, 0, -1));
  EXPECT_TRUE(frame->IsOrthogonal());
  EXPECT_FALSE(frame->IsOrthonormal());
  EXPECT_FALSE(frame->IsRightHanded());
  frame->Transform(Transform::Translation({1, 1, 1}));
  EXPECT_EQ(written(frame->get_Origin()), written({2, 3, 4}));
  EXPECT_EQ(written(frame->get_BasisX()), written({2, 0, 0}));
}

TEST(Transforms, ABoxFromAMirroredPlaceIsTheSameBox) {
  // The z axis of this space points down, so its range from 1 to 5 lies between -1 and -5 in the
  // model. The box must cover the same room with a transform that does not mirror.
  geo::BoundedSpace space{{{1, 0, 0}, {0, 1, 0}, {0, 0, -1}, {}}, {0, 0, 1}, {2, 3, 5}};
  // Opens the minimum side in z, which lies at -1 in the model. In the box that place is the
  // maximum, so the open side moves from bound 0 to bound 1.
  space.active[0][2] = false;
  const Ref<BoundingBoxXYZ> box = BoundingBoxXYZ::of(space);
  EXPECT_FALSE(box->get_Transform()->get_HasReflection());
  EXPECT_EQ(written(box->get_Transform()->OfPoint(box->get_Min())), written({0, 0, -5}));
  EXPECT_EQ(written(box->get_Transform()->OfPoint(box->get_Max())), written({2, 3, -1}));
  EXPECT_FALSE(box->get_BoundEnabled(1, 2)) << "the open side is still the one at -1";
  EXPECT_TRUE(box->get_MinEnabled(2));
}

TEST(Transforms, Outlines) {
  const auto a = New<Outline>(XYZ(), XYZ(2, 2, 2)), b = New<Outline>(XYZ(3, 0, 0), XYZ(4, 1, 1));
  // One ends at x = 2 and the other begins at x = 3, so a tolerance of 0.5 is too small for the
  // gap and 1 just closes it.
  EXPECT_FALSE(a->Intersects(b, 0.5));
  EXPECT_TRUE(a->Intersects(b, 1));
  EXPECT_FALSE(a->Contains({2.1, 0, 0}, 0));
  a->AddPoint({4, 0, 0});
  EXPECT_TRUE(a->ContainsOtherOutline(b, 0));
  // After AddPoint the outline runs from (0,0,0) to (4,2,2), with its middle at (2,1,1). Half the
  // size about that middle puts the minimum at (1,0.5,0.5).
  a->Scale(0.5);
  EXPECT_EQ(written(a->get_MinimumPoint()), written({1, 0.5, 0.5}));
  EXPECT_FALSE(a->IsScaleValid(0));
  // One axis is enough to make it empty: the minimum has x = 1 and the maximum x = 0.
  EXPECT_TRUE(New<Outline>(XYZ(1, 0, 0), XYZ())->get_IsEmpty());
}

TEST(Transforms, ANullCornerLeavesTheOldOne) {
  BoundingBoxUV box(1, 2, 3, 4);
  // A null here is passed over without an exception, and the minimum stays (1,2).
  box.set_Min(nullptr);
  EXPECT_EQ(box.get_Min().ToString(), UV(1, 2).ToString());
}

}  // namespace
