/*
 * Checks the ground as callers meet it: made from points, added to, moved, turned, cut by plans
 * and refused. Heights are mostly read from the engine's surface beneath the interface object,
 * while edits go through the interface. Expected numbers come from simple slopes that can be
 * worked out by hand. Where several changes follow each other, undo() is counted on to take back
 * exactly one of them.
 */
#include "interface/DB/terrain/TopographySurface.h"
#include <random>
#include "engine/dimensions/SpotElevation.h"
#include "engine/terrain/SiteSurface.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

struct Ground : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
};

TEST_F(Ground, HasAHeightEverywhere) {
  // A fixed seed gives the same points in every run.
  std::mt19937 random(4);
  std::vector<XYZ> points{{0, 0, 0}, {1000, 0, 1000}, {1000, 1000, 500}, {0, 1000, -500}};  // on one slope
  while (points.size() < 10'000) {
    const double x = random() % 100'000 / 100.0, y = random() % 100'000 / 100.0;
    // Every point lies on the plane z = x - y / 2, like the four corners. However the points are
    // joined, the height at (123, 456) must be 123 - 228 = -105.
    points.emplace_back(x, y, x - y / 2);
  }
  const auto ground = changed([&] { return make->NewTopographySurface(points); });
  const auto& surface = static_cast<const eng::SiteSurface&>(ground->native());
  // A spot off the ground has no height. It becomes -9999, which no check expects, so it shows up
  // as a failure.
  const auto heightAt = [&](double x, double y) { return surface.getHeightAt({x, y}).value_or(-9999); };
  EXPECT_NEAR(heightAt(123, 456), 123 - 228, 1e-3);
  EXPECT_FALSE(surface.getHeightAt({-1, 5}));
  changed([&] { ground->AddPoints({{123, 456, 50}, {123, 456, 70}}); });
  EXPECT_NEAR(heightAt(123, 456), 70, 1e-6) << "of points in one place, the last one holds";
  // The hill goes along: what was 70 at x 123 is 71 at x 223.
  changed([&] { ElementTransformUtils::MoveElement(document, ground->get_Id(), XYZ(100, 0, 1)); });
  EXPECT_NEAR(heightAt(223, 456), 71, 1e-6);
  // Only the move is taken back. The points added before it stay, hence 70 and not -105.
  document->native().undo();
  EXPECT_NEAR(heightAt(123, 456), 70, 1e-6);
}

// Both diagonals of a square are equal: which one is taken must not follow from how the ground lies.
TEST_F(Ground, SurveyedInAGridIsTheSameHoweverItLies) {
  std::mt19937 random(3);
  std::vector<XYZ> points;
  for (int i = 0; i < 12; ++i)
    for (int j = 0; j < 9; ++j) points.emplace_back(i * 10, j * 10, random() % 40 / 10.0);
  // The spots asked for are carried along by the same placement as the ground, so the two lists
  // can be compared one by one. Turning about the vertical and mirroring in x leave heights as
  // they were.
  const auto heightsOn = [&](const Ref<TopographySurface>& ground, const eng::geo::Trf& placed) {
    std::vector<double> all;
    for (double x = 1; x < 110; x += 3.7)
      for (double y = 1; y < 80; y += 2.9) {
        const eng::geo::Vec at = placed.point({x, y, 0});
        all.push_back(static_cast<const eng::SiteSurface&>(ground->native()).getHeightAt({at.x, at.y}).value_or(-99));
      }
    return all;
  };
  const auto ground = changed([&] { return make->NewTopographySurface(points); });
  const std::vector<double> drawn = heightsOn(ground, {});
  const auto expectAlike = [&](const Ref<TopographySurface>& other, const eng::geo::Trf& placed, const char* how) {
    const std::vector<double> now = heightsOn(other, placed);
    // The first spot that differs ends this lambda but not the test, so the undo() calls after it
    // still run.
    for (std::size_t i = 0; i < drawn.size(); ++i) ASSERT_NEAR(now[i], drawn[i], 1e-5) << how << " " << i;
  };
  for (const double angle : {0.3, 1.0, 2.5, 4.0}) {
    const eng::geo::Trf turn = eng::geo::Trf::turn({}, {0, 0, 1}, angle);
    changed([&] {
      ElementTransformUtils::RotateElement(document, ground->get_Id(), Line::get_Bound({}, {0, 0, 1}), angle);
    });
    expectAlike(ground, turn, "turned");
    std::vector<XYZ> others;
    for (const XYZ& p : points) others.push_back(eng::geo::toXYZ(turn.point(eng::geo::toVec(p))));
    // The second ground is made from points already turned and in another order, so neither their
    // direction nor their sequence may decide which diagonal is taken.
    std::shuffle(others.begin(), others.end(), random);
    expectAlike(changed([&] { return make->NewTopographySurface(others); }), turn, "drawn so");
    // The first takes away the ground just drawn, the second the turn, so that every angle starts
    // from the ground as surveyed.
    document->native().undo(), document->native().undo();
  }
  std::vector<XYZ> mirrored;
  for (const XYZ& p : points) mirrored.emplace_back(-p.get_X(), p.get_Y(), p.get_Z());
  eng::geo::Trf mirror;
  // Only the x axis is reversed; the other axes keep their defaults.
  mirror.x = {-1, 0, 0};
  expectAlike(changed([&] { return make->NewTopographySurface(mirrored); }), mirror, "mirrored");
}

TEST_F(Ground, IsMetByRaysAndTellsItsHeight) {
  const auto ground = changed([&] {
    return make->NewTopographySurface({{0, 0, 0}, {100, 0, 10}, {100, 100, 10}, {0, 100, 0}});
  });
  EXPECT_TRUE(ground->get_PhaseCreated()) << "the old ground stands beside the new one";
  // The ground rises by 10 over 100 in x, so a ray straight down at x 30 meets it at height 3.
  const auto met = document->FindReferencesByDirection({30, 40, 200}, {0, 0, -1}, first<View3D>());
  ASSERT_EQ(met->get_Size(), 1);
  const Ref<Reference> there = met->get_Item(0);
  EXPECT_EQ(there->get_ElementId(), ground->get_Id());
  EXPECT_NEAR(there->get_GlobalPoint().get_Z(), 3, 1e-9);

  const auto spot = changed([&] {
    return make->NewSpotElevation(first<ViewPlan>(), there, {30, 40, 3}, {31, 41, 3}, {33, 41, 3}, {}, true);
  });
  const auto measured = [&] {
    return eng::geo::toXYZ(*static_cast<const eng::SpotElevation&>(spot->native()).getMeasurePt());
  };
  EXPECT_TRUE(measured().IsAlmostEqualTo({30, 40, 3}));
  // The new point lies right under the spot, which must read the changed ground there and not keep
  // the 3 it was made with.
  changed([&] { ground->AddPoints({{30, 40, 7}}); });
  EXPECT_TRUE(measured().IsAlmostEqualTo({30, 40, 7}));
  changed([&] { ElementTransformUtils::MoveElement(document, ground->get_Id(), XYZ(500, 0, 1)); });
  EXPECT_TRUE(measured().IsAlmostEqualTo({530, 40, 8}));
}

// A plan cuts the earth of a slope that rises above it, and is as large as all of that.
TEST_F(Ground, IsWholeInPlansThatCutIt) {
  const auto ground = changed([&] {
    return make->NewTopographySurface({{500, 0, 1}, {641, 0, 20}, {641, 60, 20}, {500, 60, 1}});
  });
  const auto& plan = static_cast<const eng::DBView&>(first<ViewPlan>()->native());
  // The outline is in the measure of the drawn sheet, so it is multiplied by the scale to compare
  // it with places in the model.
  const auto expectSpan = [&](double from, double to) {
    const auto outline = plan.getDraftOutline();
    ASSERT_TRUE(outline);
    EXPECT_NEAR(outline->min.x * plan.scale.ratio, from, 1e-6);
    EXPECT_NEAR(outline->max.x * plan.scale.ratio, to, 1e-6);
  };
  expectSpan(500, 641);
  changed([&] { document->Move(ground, {30, 0, 0.5}); });
  expectSpan(530, 671);
}

TEST_F(Ground, RefusalsLeaveNothing) {
  Transaction t(document, "Refused");
  t.Start();
  const std::string before = pictureOf(document->native());
  EXPECT_EQ(thrownBy<Exceptions::ArgumentException>([&] {
              make->NewTopographySurface({{0, 0, 0}, {1, 0, 0}});
            }).get_Message(),
            "It needs at least 3 points.\nParameter name: points");
  // The heights 0, 5 and 0 do not help: seen from above, the three points lie on one line and span
  // no surface.
  EXPECT_TRUE(says("Failed to create the TopographySurface.", "The points of a surface cannot lie on one line.", [&] {
    make->NewTopographySurface({{0, 0, 0}, {1, 1, 5}, {2, 2, 0}});
  }));
  // Here x and y are ordinary and only the height is out of bounds, which is enough to refuse the
  // point.
  EXPECT_THROW(make->NewTopographySurface({{0, 0, 0}, {1, 0, 1e200}, {2, 2, 0}}), Exceptions::ArgumentException);
  // The transaction is still open at this point, so the refused calls must have left nothing by
  // themselves, without a rollback to tidy up after them.
  EXPECT_EQ(pictureOf(document->native()), before);
}

}  // namespace
