/*
 * Checks cuts between real floors and walls by the volumes, areas and faces that are left after
 * them. Each test first gives the floor type its thickness, then makes the elements, adds a cut
 * and compares the measures with ones worked out by hand. Model changes go through changed, and
 * the measures are mostly read after it has returned. Moving, deleting or uncutting the cutter
 * must show in the element that was cut.
 */
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Cuts = SolidSolidCutUtils;

namespace {

// Two cubes of 10 feet, floors as thick as they are wide; the second covers half of the first.
struct Cubes : TestModel {
  // The outline is a square of 10 by 10 with its lowest corner at (x, y). The height comes from
  // the floor type, so this gives a cube only after the type has got a layer 10 thick.
  Ref<Floor> cube(double x, double y = 0) {
    const auto outline = loopOf({{x, y, 0}, {x + 10, y, 0}, {x + 10, y + 10, 0}, {x, y + 10, 0}});
    return document->get_Create()->NewFloor(outline, false);
  }
  double volume(const Ref<Element>& e) { return e->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); }
};

TEST_F(Cubes, OneCutsTheOther) {
  Ref<Floor> a, b;
  changed([&] {
    first<FloorType>()->SetCompoundStructure(
        CompoundStructure::CreateSingleLayerCompoundStructure(MaterialFunctionAssignment::Structure, 10, ElementId()));
    // They span x from 0 to 10 and from 5 to 15, so they share 5 * 10 * 10 = 500 of the 1000 each
    // has.
    a = cube(0), b = cube(5);
  });
  CutFailureReason reason;
  EXPECT_TRUE(Cuts::CanElementCutElement(b, a, reason));
  changed([&] { Cuts::AddCutBetweenSolids(document, a, b); });
  EXPECT_NEAR(volume(a), 500, 1e-6);
  // The cutter keeps its full volume; only the element that is cut loses the shared part.
  EXPECT_NEAR(volume(b), 1000, 1e-6);
  EXPECT_FALSE(Cuts::CanElementCutElement(b, a, reason));
  EXPECT_EQ(reason, CutFailureReason::CutAlreadyExists);
  // The reverse is refused for its own reason, so two elements can't cut each other.
  EXPECT_FALSE(Cuts::CanElementCutElement(a, b, reason));
  EXPECT_EQ(reason, CutFailureReason::OppositeCutExists);
  EXPECT_FALSE(Cuts::CanElementCutElement(a, a, reason));
  EXPECT_EQ(reason, CutFailureReason::CutNotAppropriateForElements);
  EXPECT_FALSE(Cuts::IsAllowedForSolidCut(level));
  bool firstCuts;
  EXPECT_TRUE(Cuts::CutExistsBetweenElements(a, b, firstCuts));
  // The first one passed is a, which is the one being cut.
  EXPECT_FALSE(firstCuts);
  EXPECT_EQ(Cuts::GetCuttingSolids(a), std::vector{b->get_Id()});
  EXPECT_EQ(Cuts::GetSolidsBeingCut(b), std::vector{a->get_Id()});
  EXPECT_EQ(thrownBy<Exceptions::InvalidOperationException>([&] {
              changed([&] { Cuts::AddCutBetweenSolids(document, a, b); });
            }).get_Message(),
            "Failed to add solid-solid cut for the two elements");
  changed([&] { Cuts::RemoveCutBetweenSolids(document, a, b); });
  EXPECT_NEAR(volume(a), 1000, 1e-6);
  changed([&] { Cuts::AddCutBetweenSolids(document, a, b); });
  // Deleting the cutter must end its cut just as removing the cut does, and give a its 500 back.
  changed([&] { document->Delete(b); });
  EXPECT_NEAR(volume(a), 1000, 1e-6);
}

// A slab that runs through a wall, ten feet of it: all measures of the wall are without that.
TEST_F(Cubes, LayersAreCutAsTheirWall) {
  const auto materials = document->get_Settings()->get_Materials();
  const auto [w, slab] = changed([&] {
    using enum MaterialFunctionAssignment;
    const auto layer = [&](double width, MaterialFunctionAssignment function, const char* of) {
      return New<CompoundStructureLayer>(width, function, materials->AddGeneric(of)->get_Id());
    };
    // The three layers add up to 0.1 + 0.4 + 0.05 = 0.55, the factor between area and volume
    // below.
    wallType->SetCompoundStructure(CompoundStructure::CreateSimpleCompoundStructure(
        {layer(0.1, Finish1, "Render"), layer(0.4, Structure, "Brick"), layer(0.05, Finish2, "Plaster")}));
    first<FloorType>()->SetCompoundStructure(
        CompoundStructure::CreateSingleLayerCompoundStructure(Structure, 2, ElementId()));
    // It reaches from y = -3 to 3 and so passes right through the wall along y = 0, over its
    // length from x = 5 to 15.
    const auto across = document->get_Create()->NewFloor(loopOf({{5, -3, 0}, {15, -3, 0}, {15, 3, 0}, {5, 3, 0}}),
                                                         false);
    across->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(6.0);
    return std::pair(
        document->get_Create()->NewWall(Line::get_Bound({}, {20, 0, 0}), wallType, level, 10, 0, false, false), across);
  });
  // The argument is the area of one side of the wall. The same cut must show in the parameters, in
  // the quantities of each material and in the solids of the layers, which are got in different
  // ways.
  const auto expect = [&](double side) {
    EXPECT_NEAR(volume(w), side * 0.55, 1e-6);
    EXPECT_NEAR(w->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(), side, 1e-6);
    double seen = 0;
    for (const auto& [id, area, volume] : w->native().getMaterialQuantities()) {
      EXPECT_NEAR(area, side, 1e-6);
      seen += volume;
    }
    EXPECT_NEAR(seen, side * 0.55, 1e-6);
    EXPECT_NEAR(eng::geo::volumeOf(*w->native().getLayers()), side * 0.55, 1e-6);
  };
  expect(200);
  changed([&] { Cuts::AddCutBetweenSolids(document, w, slab); });
  // The slab lies wholly within the height of the wall and takes 10 * 2 = 20 from the side of 20 *
  // 10 = 200.
  expect(180);
  // Now the slab reaches from 1 below the foot of the wall to 1 above it, so just 10 * 1 is lost.
  // The cut must follow the move without being added again.
  changed([&] { slab->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(1.0); });
  expect(190);
}

// Two sides of the cutter stand half in the other cube.
TEST_F(Cubes, FacesOfTheCutterAreSplitWhereItEnters) {
  Ref<Floor> a, b;
  changed([&] {
    first<FloorType>()->SetCompoundStructure(
        CompoundStructure::CreateSingleLayerCompoundStructure(MaterialFunctionAssignment::Structure, 10, ElementId()));
    // Shifted both ways, they share 5 * 5 * 10 = 250, which leaves 750 of a.
    a = cube(0), b = cube(5, 5);
    Cuts::AddCutBetweenSolids(document, a, b, true);
  });
  const auto areas = [&](const Ref<Element>& e) {
    std::vector<double> all;
    const auto solid = as<Solid>(e->get_Geometry(New<Options>())->get_Objects()->get_Item(0));
    // Rounded so that the sorted areas can be compared exactly in spite of small errors in the
    // geometry.
    for (const Ref<Face>& face : solid->get_Faces()) all.push_back(std::round(face->get_Area() * 1e6) / 1e6);
    std::sort(all.begin(), all.end());
    return all;
  };
  // Two sides of b are halved, which makes four faces of 50; the other two sides, the top and the
  // bottom stay whole at 100.
  EXPECT_EQ(areas(b), (std::vector<double>{50, 50, 50, 50, 100, 100, 100, 100}));
  EXPECT_NEAR(volume(a), 750, 1e-6);
  EXPECT_NEAR(volume(b), 1000, 1e-6);
  // The element being cut comes first here, yet the faces of b are the ones joined again.
  changed([&] { Cuts::SplitFacesOfCuttingSolid(a, b, false); });
  EXPECT_EQ(areas(b).size(), 6u);
  changed([&] { Cuts::SplitFacesOfCuttingSolid(a, b, true); });
  EXPECT_EQ(areas(b).size(), 8u);
  // The split goes with the cut: b is back to six faces although nobody asked to join them.
  changed([&] { Cuts::RemoveCutBetweenSolids(document, a, b); });
  EXPECT_EQ(areas(b).size(), 6u);
  EXPECT_EQ(thrownBy<Exceptions::InvalidOperationException>([&] {
              changed([&] { Cuts::SplitFacesOfCuttingSolid(a, b, true); });
            }).get_Message(),
            "Unable to split faces of cutting solid");
}

}  // namespace
