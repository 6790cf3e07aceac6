/*
 * Checks the tree of shapes on small blocks that can be reckoned by hand: that a reference finds
 * its face through an instance, that level and visibility decide what shows, and that a mirrored
 * solid does not turn inside out.
 */
#include "engine/solids/graphics.h"
#include <gtest/gtest.h>
#include "engine/solids/make.h"

using namespace Vantrel::Engine::geo;

namespace {

// An instance of a symbol whose shape is a post, 1 x 1, and the same after the symbol was loaded again, higher.
TEST(Rep, ReferencesLeadThroughInstances) {
  const auto build = [](double height) {
    const Vec foot[]{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    const SolidPtr post = extrude(std::array{CurveLoop::polygon(foot, ElementId(30))}, {0, 0, 1}, height);
    const auto symbol = std::make_shared<const Rep>(Rep{{Node{post}}});
    return std::make_shared<const Rep>(
        Rep{{Node{Instance{ElementId(7), ElementId(500), Trf::move({100, 0, 0}), symbol}}}});
  };
  const StableIds ids{[](ElementId id) { return std::string("u").append(std::to_string(id.get_IntegerValue())); },
                      [](std::string_view t) { return t == "u900" ? std::optional(ElementId(900)) : std::nullopt; }};
  // 900 is the element, which locate() passes over; 7 is the tag of the instance, while its symbol
  // has the number 500.
  const auto top = locate(build(9), *fromText("u900/7:end0@30", ids));
  ASSERT_TRUE(top);
  const Solid& post = *std::get<SolidPtr>(top->node->shape);
  // The post is kept in the axes of its symbol; trf moves it by 100 in x and leaves its top at 9.
  EXPECT_NEAR(top->trf.point(post.at(top->face, {0, 0}).point).z, 9, 1e-9);
  EXPECT_NEAR(top->trf.point({}).x, 100, 1e-9);
  EXPECT_FALSE(locate(build(9), *fromText("u900/8:end0@30", ids))) << "there is no such instance";
}

TEST(Rep, ShowsWhatIsWanted) {
  // At medium, the default, 0b100 shifted by one has 0 as its lowest bit, so the fine node stays
  // away.
  const Node always{Vec{}}, fine{.shape = Vec{}, .levels = 0b100}, hidden{.shape = Vec{}, .visible = false};
  const struct {
    Wanted wanted;
    bool always, fine, hidden;
  } cases[]{{{}, true, false, false},
            {{DetailLevels::Coarse}, true, false, false},
            {{DetailLevels::Fine}, true, true, false},
            {{DetailLevels::Medium, false, true}, true, false, true}};
  for (const auto& c : cases) {
    EXPECT_EQ(c.wanted.shows(always), c.always) << &c - cases;
    EXPECT_EQ(c.wanted.shows(fine), c.fine) << &c - cases;
    EXPECT_EQ(c.wanted.shows(hidden), c.hidden) << &c - cases;
  }
}

TEST(Rep, MirroredSolidsLookOutwards) {
  const Vec foot[]{{1, 1, 0}, {3, 1, 0}, {3, 2, 0}, {1, 2, 0}};
  const Rep rep{{Node{extrude(std::array{CurveLoop::polygon(foot)}, {0, 0, 1}, 4)}}};
  const RepPtr twin = mirrored(rep);
  EXPECT_EQ(mirrored(rep), twin);
  const Solid& solid = *std::get<SolidPtr>(twin->nodes[0].shape);
  // The block measures 2 x 1 x 4, which gives 8. Its y from 1 to 2 becomes -2 to -1, with the
  // middle at -1.5.
  EXPECT_NEAR(volumeOf(*twin), 8, 1e-9);
  EXPECT_NEAR(solid.mass().centroid.y, -1.5, 1e-9);
  // In a convex block an outward normal points away from the centroid, so a positive product on
  // each face shows that the mirror turned none of them inwards.
  for (int f = 0; f < solid.faces(); ++f) {
    const SurfacePoint p = solid.at(f, *solid.project(f, solid.corners[solid.halves[solid.loops(f)[0]].from]));
    EXPECT_GT(dot(p.normal, p.point - solid.mass().centroid), 0);
    EXPECT_GT(solid.area(f), 0);
  }
}

}  // namespace
