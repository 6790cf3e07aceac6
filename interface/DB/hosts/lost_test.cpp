// Who loses what it stands on is told: its id is in a warning when the transaction ends.
#include "engine/edges/SweepHost.h"
#include "engine/geometry/name.h"
#include "engine/walls/WallSweep.h"
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/walls/Wall.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/paneFamily.h"
#include "interface/testing/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Most tests here build something that rests on an edge, a face, a wall, a profile or a point,
// take that support away in one change and compare the warnings with the exact failure and ids
// expected. Setting up goes through changed, and the step under test through warned, which hands
// back the warnings in a fixed order. References and elements found in the first step are used
// again in the later ones. Where the support can come back, the test restores it and expects no
// warning or a body again.
struct Losses : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  Warnings warned(const std::function<void()>& change) {
    Warnings all = warningsAfter(document, change);
    // Sorted by the ids, so that a comparison does not hang on the order in which failures were
    // reported. An expected list must therefore name the smaller id first.
    std::sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.second < b.second; });
    return all;
  }
};

// An opening takes one side of a floor, with its edge.
TEST_F(Losses, OfEdgesAndFaces) {
  const auto floor = changed([&] {
    return make->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), false);
  });
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  const auto solid = as<Solid>(floor->get_Geometry(options)->get_Objects()->get_Item(0));
  Ref<Reference> side, edge;
  for (const Ref<Face>& f : solid->get_Faces())
    if (const auto plane = as<PlanarFace>(f); plane->get_Normal().IsAlmostEqualTo({0, -1, 0}))
      side = f->get_Reference();
  // Half way along the edge from (0, 0, 0) to (20, 0, 0) is (10, 0, 0). The other long edge of
  // that side has the same x and y but another z.
  for (const Ref<Edge>& e : *solid->get_Edges())
    if (e->Evaluate(0.5).IsAlmostEqualTo({10, 0, 0})) edge = e->get_Reference();
  ASSERT_TRUE(side && edge);
  const auto [strip, panel] = changed([&] {
    // Braces evaluate from left to right, so the strip is made before the panel and comes first in
    // the expected warnings.
    return std::pair{make->NewSlabEdge(first<SlabEdgeType>(), edge),
                     FaceWall::Create(document, wallType->get_Id(), WallLocationLine::FinishFaceInterior, side)};
  });
  Ref<Opening> hole;
  // The loop covers x from -1 to 21 and y from -1 to 2. The floor then begins at y = 2 over its
  // whole length, and neither the edge nor the side at y = 0 is left, not even in part.
  const Warnings warnings = warned([&] {
    hole = make->NewOpening(floor, loopOf({{-1, -1, 0}, {21, -1, 0}, {21, 2, 0}, {-1, 2, 0}}), true);
  });
  EXPECT_EQ(warnings, (Warnings{{BuiltInFailures::SweepFailures::SweepFailed, {strip->get_Id()}},
                                {BuiltInFailures::WallFailures::FaceWallMissingFace, {panel->get_Id()}}}));
  EXPECT_TRUE(warned([&] { document->Delete(hole); }).empty()) << "all is there again";
}

TEST_F(Losses, OfWholeWalls) {
  const auto wall = changed([&] { return newWall(10); });
  Ref<Opening> hole;
  // The opening reaches 2 past both ends of the wall, from -2 to 12 for a length of 10. The
  // warning names the opening and not the wall.
  const Warnings warnings = warned([&] { hole = make->NewOpening(wall, {-2, 0, -2}, {12, 0, 30}); });
  EXPECT_EQ(warnings, (Warnings{{BuiltInFailures::OpeningFailures::OpeningRemovesHost, {hole->get_Id()}}}));
}

// Types alone use these profiles. What runs along edges and walls has no body without them.
TEST_F(Losses, OfProfiles) {
  const auto slab = changed([&] {
    return make->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), false);
  });
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  const auto solid = as<Solid>(slab->get_Geometry(options)->get_Objects()->get_Item(0));
  const auto edges = solid->get_Edges();
  Ref<Reference> edge;
  for (const Ref<Edge>& e : *edges)
    if (e->Evaluate(0.5).IsAlmostEqualTo({10, 0, 0})) edge = e->get_Reference();
  const auto [strip, moulding] = changed([&] {
    const eng::WallSweepAttr* type = nullptr;
    document->native().each<eng::WallSweepAttr>([&](const eng::WallSweepAttr& t) {
      if (t.kind == WallSweepType::Sweep) type = &t;
    });
    const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
    info->set_Distance(3);
    return std::pair{make->NewSlabEdge(first<SlabEdgeType>(), edge), WallSweep::Create(newWall(10), type->id(), info)};
  });
  const eng::ADocument& model = document->native();
  // Read beforehand, as the types are asked for their profiles while these still exist.
  const ElementId ofEdge = model.at<eng::SweepHostAttr>(strip->native().typeId).profileId,
                  ofMoulding = model.at<eng::WallSweepAttr>(moulding->native().typeId).profileId;
  const Warnings warnings = warned([&] {
    EXPECT_TRUE(document->Delete(ofEdge));
    // Both types may use one profile. The first deletion has then taken it already, and a second
    // would be asked for something that is gone.
    if (!(ofEdge == ofMoulding)) { EXPECT_TRUE(document->Delete(ofMoulding)); }
  });
  EXPECT_EQ(warnings, (Warnings{{BuiltInFailures::SweepFailures::SweepFailed, {strip->get_Id()}},
                                {BuiltInFailures::CreationFailures::CannotCreateCornice, {moulding->get_Id()}}}));
  // One undo brings back whatever was deleted in that change, whether it was one profile or two.
  EXPECT_TRUE(document->native().undo());
  EXPECT_TRUE(strip->native().getGeometry() && moulding->native().getGeometry());
}

// A triangular panel, two of whose corners come to lie in one place.
TEST_F(Losses, OfPlacesBetweenPoints) {
  const auto family = newPaneFamily(host, {{}, {4, 0, 0}, {0, 3, 0}}, 0.5);
  const auto panel = changed([&] {
    return AdaptiveComponentInstanceUtils::CreateAdaptiveComponentInstance(
        document, as<FamilySymbol>(*family->LoadFamily(document)->get_Symbols()->begin()));
  });
  // Moves the second corner, point 1, along the x axis. At x = 0 it meets the first corner at the
  // origin and the triangle has no area; at x = 3 there is a triangle again and the warning stays
  // away.
  const auto move = [&](double x) {
    return warned([&] {
      const auto points = AdaptiveComponentInstanceUtils::GetInstancePointElementRefIds(panel);
      as<ReferencePoint>(document->get_Element(points.at(1)))->set_Position({x, 0, 0});
    });
  };
  EXPECT_EQ(move(0), (Warnings{{BuiltInFailures::FamilyFailures::CantPlaceInstanceWarning, {panel->get_Id()}}}));
  EXPECT_TRUE(move(3).empty());
}
