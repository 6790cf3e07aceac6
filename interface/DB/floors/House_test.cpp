// A house whose floor and roof are drawn along its walls, and all that is cut out of it and hung on it.
#include <gtest/gtest.h>
#include <cmath>
#include <numbers>
#include <random>
#include "engine/edges/SweepHost.h"
#include "engine/families/FamilySymbol.h"
#include "engine/footings/ContFooting.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "interface/Creation/Application.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/refusals.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// At 45 degrees, a square foot in plan is this many square feet of slope, and a roof 1 thick
// across its slope measures this much upright. So the volume of such a roof is its area in plan
// times this number.
const double kDiagonal = std::sqrt(2);

struct House : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  const Ref<FloorType> floorType = first<FloorType>();
  const Ref<RoofType> roofType = first<RoofType>();

  // The sides run counter-clockwise from the corner at x, y: 0 is south, 1 east, 2 north and 3
  // west. Tests rely on these indices when they name gables or pick a wall to move.
  Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  // This changes the type, so whatever has that type changes with it, not just the element a test
  // is about to make.
  void setThickness(const Ref<HostObjAttributes>& type, double feet) {
    type->SetCompoundStructure(CompoundStructure::CreateSingleLayerCompoundStructure(
        MaterialFunctionAssignment::Structure, feet, ElementId()));
  }
  double volume(const Ref<Element>& e) { return e->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); }
  // Reads the box around the solid, so this works for slabs such as floors, roofs and ceilings,
  // but not for walls or families.
  double top(const Ref<Element>& e) { return eng::cast<eng::Slab>(&e->native())->getSolid()->outline().max.z; }
  // A roof 1 thick whose eaves rise at 45 degrees, but for some of its sides.
  Ref<FootPrintRoof> newRoof(const Ref<CurveArray>& footprint, const Ref<ModelCurveArray>& lines,
                             std::initializer_list<int> gables = {}) {
    // The roof type gets its thickness before the roof is made. NewFootPrintRoof then fills lines
    // with a model curve for each side, in the order of the footprint, so the indices in gables
    // fit both.
    setThickness(roofType, 1);
    const auto roof = make->NewFootPrintRoof(footprint, level, roofType, lines);
    for (int i = 0; i < lines->get_Size(); ++i) {
      if (std::find(gables.begin(), gables.end(), i) != gables.end()) continue;
      // The slope must be switched on before its angle is set: a side that defines no slope
      // refuses an angle, as RoofsRiseFromTheirEaves shows.
      roof->set_DefinesSlope(lines->get_Item(i), true);
      roof->set_SlopeAngle(lines->get_Item(i), std::numbers::pi / 4);
    }
    return roof;
  }
  // The upper edges of a roof's eaves.
  Ref<ReferenceArray> eavesOf(const Ref<Element>& roof) {
    const auto edges = New<ReferenceArray>();
    const auto options = New<Options>();
    // The edges are wanted for their references, so these are asked for along with the geometry.
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(roof->get_Geometry(options)->get_Objects()->get_Item(0));
    const auto all = solid->get_Edges();
    for (const auto& edge : *all) {
      // The eaves are drawn at height 0, and the roof is 1 thick at 45 degrees, so their upper
      // edges lie at the square root of 2. For other heights, slopes or thicknesses nothing would
      // be found.
      const auto isLow = [&](double part) { return std::abs(edge->Evaluate(part).get_Z() - kDiagonal) < 1e-6; };
      // Both ends and the middle are looked at. One end alone would also let in the edges that
      // climb from a corner, and the two ends would let in an edge that bows up between them.
      if (isLow(0) && isLow(0.5) && isLow(1)) edges->Append(edge->get_Reference());
    }
    return edges;
  }
};

// In a mirror, the plane of its sketch looks down.
TEST_F(House, ShaftsCutFloorsThatWereMirrored) {
  Ref<Element> floor;
  changed([&] {
    // The copy, raised by 5, is the one that gets mirrored, so it lies between the two levels of
    // the shaft.
    const auto first = make->NewFloor(rectangle(0, 0, 20, 10), floorType, level, false);
    floor = document->get_Element(ElementTransformUtils::CopyElement(document, first->get_Id(), {0, 0, 5}).at(0));
  });
  changed([&] {
    ElementTransformUtils::MirrorElement(document, floor->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ(40, 0, 0)));
    make->NewOpening(level, make->NewLevel(10), rectangle(62, 2, 4, 20));
  });
  // The mirror at x = 40 takes the floor from 0..20 to 60..80. The shaft spans y = 2 to 22, but
  // the floor ends at 10, so 4 * 8 = 32 are cut out and 168 are left.
  EXPECT_NEAR(volume(floor), 200 - 4 * 8, 1e-9);
  // Makes sure that the mirrored floor really has a sketch that looks down. Otherwise the volume
  // above would prove nothing about that case.
  EXPECT_LT(eng::Sketch::of(floor->native()).getPlan().plane.z().z, 0);
}

// Follows one floor through openings of its own, which go where it goes, and shafts, which stay
// where they are. The volumes build on each other: 200, less 6 for the stairs, less 4 for the
// shaft.
TEST_F(House, FloorsHaveOpeningsAndShafts) {
  const double t = 1;
  const auto floor = changed([&] { return make->NewFloor(rectangle(0, 0, 20, 10), floorType, level, false); });
  EXPECT_NEAR(volume(floor), 200 * t, 1e-9);
  EXPECT_NEAR(floor->get_Parameter(BuiltInParameter::HOST_PERIMETER_COMPUTED)->AsDouble(), 60, 1e-9);
  EXPECT_NEAR(top(floor), 0, 1e-9) << "its top lies on the level";
  const auto stairs = changed([&] { return make->NewOpening(floor, rectangle(2, 2, 2, 3), true); });
  EXPECT_NEAR(volume(floor), 194 * t, 1e-9);
  // Although drawn as a rectangle, an opening made from curves has curves for its boundary and no
  // pair of corners. RectanglesInWalls has the opposite case.
  EXPECT_FALSE(stairs->get_IsRectBoundary());
  EXPECT_FALSE(stairs->get_BoundaryRect());
  EXPECT_EQ(stairs->get_BoundaryCurves()->get_Size(), 4);
  EXPECT_EQ(stairs->get_Host()->get_Id(), floor->get_Id());

  const auto upper = changed([&] { return make->NewLevel(10); });
  const auto above = changed([&] { return make->NewFloor(rectangle(0, 0, 20, 10), floorType, upper, false); });
  EXPECT_NEAR(top(above), 10, 1e-9);
  const auto shaft = changed([&] { return make->NewOpening(level, upper, rectangle(10, 2, 2, 2)); });
  // The shaft has no host and cuts each floor it passes: this one goes from 194 to 190, the upper
  // one from 200 to 196.
  EXPECT_NEAR(volume(floor), 190 * t, 1e-9);
  EXPECT_NEAR(volume(above), 196 * t, 1e-9);
  EXPECT_FALSE(shaft->get_Host());
  // The floor now spans x = 3 to 23 and its stairs 5 to 7, while the shaft stays at 10 to 12. Both
  // holes still lie inside and apart, so the volume remains 190.
  changed([&] { ElementTransformUtils::MoveElement(document, floor->get_Id(), XYZ(3, 0, 0)); });
  EXPECT_NEAR(volume(floor), 190 * t, 1e-9) << "its opening went along";
  changed([&] { document->Delete(shaft); });
  EXPECT_NEAR(volume(floor), 194 * t, 1e-9);
  changed([&] { make->NewOpening(level, upper, rectangle(-90, -90, 900, 900)); });
  EXPECT_EQ(volume(floor), 0) << "a shaft may take all of it, whatever its own openings leave";
  // A floor of which nothing is left can still be moved. The two undos take back this move and
  // then the great shaft, but not the earlier move by 3.
  changed([&] { ElementTransformUtils::MoveElement(document, floor->get_Id(), XYZ(3, 0, 0)); });
  EXPECT_TRUE(document->native().undo());
  EXPECT_TRUE(document->native().undo());
  EXPECT_NEAR(volume(floor), 194 * t, 1e-9);

  // The floor begins at x = 3, so of the notch from -1 to 4 only a strip 1 wide and 2 deep meets
  // it: 194 - 2 = 192.
  const auto notch = changed([&] { return make->NewOpening(floor, rectangle(-1, 7, 5, 2), true); });
  EXPECT_NEAR(volume(floor), 192 * t, 1e-9) << "most of it lies beside the floor";
  changed([&] { document->Delete(notch); });

  // The picture is taken before the transaction starts. Each refused call must leave the model
  // exactly like it, with no half-made opening behind.
  const std::string before = pictureOf(document->native());
  Transaction refused(document, "Refused");
  refused.Start();
  const auto nothing = [&](auto f) {
    EXPECT_THROW(f(), Exceptions::InvalidOperationException);
    EXPECT_EQ(pictureOf(document->native()), before);
  };
  // The levels are in the wrong order, with the base above the top.
  nothing([&] { make->NewOpening(upper, level, rectangle(10, 2, 2, 2)); });
  // An opening of its own may not take the whole floor, whether across or upright, although the
  // shaft above was allowed to.
  for (const bool isAcross : {true, false})
    nothing([&] { make->NewOpening(floor, rectangle(-90, -90, 900, 900), isAcross); });
  // Two points give a line there and one back, which enclose nothing.
  nothing([&] { make->NewOpening(floor, loopOf({{1, 1, 0}, {2, 1, 0}}), false); });
  // The new wall changes the model, so from here on the picture no longer fits, and the refusal is
  // checked without it.
  const auto wall = newWall();
  EXPECT_THROW(make->NewOpening(wall, rectangle(2, 2, 2, 3), true), Exceptions::InvalidOperationException);
  refused.RollBack();
  const ElementId hole = stairs->get_Id();
  // Delete returns the ids of all that went, here with the opening that hung on the floor, in
  // ascending order.
  const auto gone = changed([&] { return document->Delete(floor); });
  ASSERT_TRUE(gone);
  EXPECT_TRUE(std::is_sorted(gone->begin(), gone->end()));
  EXPECT_NE(std::find(gone->begin(), gone->end(), hole), gone->end());
}

// Whoever makes many openings, or lifts many points, does not wait for a solid each time; what cannot be is refused all
// the same.
TEST_F(House, FloorsHaveManyOpeningsAndPoints) {
  const auto floor = changed([&] { return make->NewFloor(rectangle(0, 0, 100, 100), floorType, level, false); });
  const auto holes = changed([&] {
    std::vector<Ref<Element>> all;
    // The holes stand in a grid of 20 by 20, 5 apart. For i = 23 the corner is at x = 3 * 5 + 1 =
    // 16 and y = 1 * 5 + 1 = 6. Together they take 400 * 4 = 1600.
    for (int i = 0; i < 400; ++i)
      all.push_back(make->NewOpening(floor, rectangle(i % 20 * 5 + 1, i / 20 * 5 + 1, 2, 2), false));
    return all;
  });
  EXPECT_NEAR(volume(floor), 10'000 - 1'600, 1e-6);
  Transaction t(document, "Changes");
  t.Start();
  document->Delete(holes[0]->get_Id());
  // Asked in the middle of the transaction, the volume already has one hole of 4 less: 1600 - 4 =
  // 1596.
  EXPECT_NEAR(volume(floor), 10'000 - 1'596, 1e-6) << "whoever asks sees it as it is";
  // Moved 500 away, the hole no longer meets the floor and cuts nothing. That is allowed, and
  // another 4 come back.
  ElementTransformUtils::MoveElement(document, holes[1]->get_Id(), XYZ(0, 500, 0));
  EXPECT_NEAR(volume(floor), 10'000 - 1'592, 1e-6);
  // A refusal comes at once and not at the commit, and the transaction can go on after it.
  EXPECT_THROW(make->NewOpening(floor, rectangle(-9, -9, 900, 900), false), Exceptions::InvalidOperationException);
  for (const auto& hole : holes)
    if (hole != holes[0]) document->Delete(hole->get_Id());
  const auto editor = floor->get_SlabShapeEditor();
  // The points form a grid of 10 by 10, 9 apart, and are lifted by 0, 1 or 2 in turn. The floor
  // stays as thick upright, and the holes are gone, so it has its full 10,000 again.
  for (int i = 0; i < 100; ++i)
    editor->ModifySubElement(editor->DrawPoint(XYZ(i % 10 * 9 + 5, i / 10 * 9 + 5, 0)), i % 3);
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  EXPECT_NEAR(volume(floor), 10'000, 1e-5);
  // One undo takes back the whole transaction, points and deletions alike, so all 400 holes
  // return.
  EXPECT_TRUE(document->native().undo());
  EXPECT_NEAR(volume(floor), 10'000 - 1'600, 1e-6);
}

TEST_F(House, RectanglesInWalls) {
  const auto wall = changed([&] {
    setThickness(wallType, 1);
    return make->NewWall(Line::get_Bound({0, 0, 0}, {10, 0, 0}), wallType, level, 10, 0, false, false);
  });
  const auto hole = changed([&] { return make->NewOpening(wall, XYZ(5, 0, 2), XYZ(8, 0, 5)); });
  // The wall is 10 by 10 and 1 thick. The two corners span 3 in length and 3 in height, so 9 of
  // 100 are cut out.
  EXPECT_NEAR(volume(wall), 100 - 9, 1e-9);
  ASSERT_TRUE(hole->get_IsRectBoundary());
  const auto corners = *hole->get_BoundaryRect();
  ASSERT_EQ(corners.size(), 2u);
  EXPECT_TRUE(corners[0].IsAlmostEqualTo(XYZ(5, 0, 2)));
  EXPECT_TRUE(corners[1].IsAlmostEqualTo(XYZ(8, 0, 5)));
  EXPECT_FALSE(hole->get_BoundaryCurves());
  // Transparency belongs to openings in families. In a project the setter and the getter both
  // refuse.
  EXPECT_EQ(thrownBy<Exceptions::InvalidOperationException>([&] { hole->set_IsTransparentIn3D(true); }).get_Message(),
            "This property is only available in family editor.");
  EXPECT_THROW(hole->get_IsTransparentInElevation(), Exceptions::InvalidOperationException);
  // The boundary is read anew after the move: the corner at (5, 0, 2) goes by (-1, 0, 1) to (4, 0,
  // 3).
  changed([&] { ElementTransformUtils::MoveElement(document, hole->get_Id(), XYZ(-1, 0, 1)); });
  EXPECT_TRUE((*hole->get_BoundaryRect())[0].IsAlmostEqualTo(XYZ(4, 0, 3)));
  changed([&] { document->Delete(hole); });
  EXPECT_NEAR(volume(wall), 100, 1e-9);
}

TEST_F(House, ColumnsHaveOpenings) {
  using Creation::eRefFace;
  using Structure::StructuralType;
  const auto column = changed([&] {  // a panel 2.5 wide and 7 high
    return make->NewFamilyInstance(XYZ(50, 50, 0), doorType, level, StructuralType::Column);
  });
  // The thickness is not given by the test but worked out from the volume and the two known sides,
  // so it fits whatever the family has.
  const double whole = volume(column), thickness = whole / 2.5 / 7;
  // The outline is drawn at y = 9, far in front of the column at 50. Only its x and z count for
  // CenterY: 1 wide and 2 high, so it takes twice the thickness.
  const auto hole = loopOf({{49.5, 9, 2}, {50.5, 9, 2}, {50.5, 9, 4}, {49.5, 9, 4}});
  const auto opening = changed([&] { return make->NewOpening(column, hole, eRefFace::CenterY); });
  EXPECT_NEAR(volume(column), whole - 2 * thickness, 1e-9);
  // The opening has to go along with the column. Left behind at its old place, it would cut a
  // different part or none.
  changed([&] { ElementTransformUtils::MoveElement(document, column->get_Id(), XYZ(5, 5, 1)); });
  EXPECT_NEAR(volume(column), whole - 2 * thickness, 1e-9);
  // The outline stands upright, so seen along z it is only a line and encloses nothing.
  EXPECT_THROW(changed([&] { make->NewOpening(column, hole, eRefFace::CenterZ); }),
               Exceptions::InvalidOperationException);
  changed([&] { document->Delete(opening); });
  EXPECT_NEAR(volume(column), whole, 1e-9);
}

// Points of a slab can be lifted one by one. It is as thick as before, upright.
TEST_F(House, SlabsAreFolded) {
  const auto floor = changed([&] { return make->NewFloor(rectangle(0, 0, 10, 10), floorType, level, false); });
  const auto editor = floor->get_SlabShapeEditor();
  ASSERT_TRUE(editor);
  EXPECT_FALSE(editor->get_IsEnabled());
  const auto corner = editor->get_SlabShapeVertices()->get_Item(0);
  EXPECT_EQ(corner->get_VertexType(), SlabShapeVertexType::Corner);
  // Until a first point is drawn, the shape is not enabled and its corners can be read but not
  // lifted.
  EXPECT_THROW(changed([&] { editor->ModifySubElement(corner, 1); }), Exceptions::InvalidOperationException);
  // A point beside the floor gives null and must not enable the shape as a side effect.
  EXPECT_FALSE(changed([&] { return editor->DrawPoint(XYZ(50, 5, 0)); }));
  EXPECT_FALSE(editor->get_IsEnabled());

  const auto middle = changed([&] { return editor->DrawPoint(XYZ(5, 5, 0)); });
  EXPECT_TRUE(editor->get_IsEnabled());
  EXPECT_EQ(middle->get_VertexType(), SlabShapeVertexType::Interior);
  changed([&] { editor->ModifySubElement(middle, 1); });
  EXPECT_TRUE(middle->get_Position().IsAlmostEqualTo(XYZ(5, 5, 1)));
  // The underside rises with the top, so lifting the middle does not change the volume of 10 * 10
  // * 1.
  EXPECT_NEAR(volume(floor), 100, 1e-6);
  changed([&] { document->Delete(first<ModelCurve>()); });  // a side: without it there is no floor
  EXPECT_NEAR(volume(floor), 100, 1e-6);
  // Looks straight up or down from the given point, so the 50 in z has no effect on the height
  // found.
  const auto heightAt = [&](double x, double y) {
    return floor->GetVerticalProjectionPoint(XYZ(x, y, 50), FloorFace::Top).get_Z();
  };
  const double thickness = 1;
  EXPECT_NEAR(heightAt(5, 5), 1, 1e-9);
  // Halfway between the west side at 0 and the middle at 1 the facet is 0.5 high. The corners stay
  // at 0.
  EXPECT_NEAR(heightAt(2.5, 5), 0.5, 1e-9);
  EXPECT_NEAR(heightAt(0, 0), 0, 1e-9);
  EXPECT_TRUE(floor->GetVerticalProjectionPoint(XYZ(50, 5, 0), FloorFace::Top).IsNull());

  const auto west = changed([&] { return editor->DrawPoint(XYZ(0, 5, 0)); });
  EXPECT_EQ(west->get_VertexType(), SlabShapeVertexType::Edge);
  const auto line = changed([&] { return editor->DrawSplitLine(west, middle); });
  ASSERT_EQ(line->get_Size(), 1);
  EXPECT_EQ(line->get_Item(0)->get_CreaseType(), SlabShapeCreaseType::UserDrawn);
  // The offset of a crease is set for both its ends and not added. Added to 0 in the west and 1 in
  // the middle it would give 2.5 halfway, but 2 is expected.
  changed([&] { editor->ModifySubElement(line->get_Item(0), 2); });
  EXPECT_NEAR(heightAt(2.5, 5), 2, 1e-9);
  changed([&] { make->NewOpening(floor, rectangle(1, 1, 2, 2), false); });
  // The hole is upright and so is the thickness of 1, so 2 * 2 * 1 is gone however steep the floor
  // is there.
  EXPECT_NEAR(volume(floor), 96, 1e-6);

  // The process id keeps test runs at the same time from writing to the same path.
  const std::string path = testing::TempDir() + "folded" + std::to_string(getpid()) + ".txl";
  ASSERT_TRUE(document->SaveAs(path));
  const auto again = application->OpenDocumentFile(path);
  const auto same = wrap<Floor>(again->native().find<eng::Floor>(floor->get_Id()));
  EXPECT_NEAR(volume(same), 96, 1e-6);
  // The four corners, the point in the west and the one in the middle survive saving and opening.
  EXPECT_EQ(same->get_SlabShapeEditor()->get_SlabShapeVertices()->get_Size(), 6);
  std::filesystem::remove(path);

  // A reset flattens the floor and takes the drawn points with it. The reference held in middle
  // then reports Invalid instead of an old position.
  const auto reset = [&] {
    changed([&] { editor->ResetSlabShape(); });
    EXPECT_FALSE(editor->get_IsEnabled());
    EXPECT_EQ(middle->get_VertexType(), SlabShapeVertexType::Invalid);
    EXPECT_NEAR(heightAt(5, 5), 0, 1e-9);
  };
  reset();
  for (const double x : {0, 4}) {  // on a beam under a side, or from side to side
    // The beam touches the underside, so its line is given one thickness below the top: 3 - 1 = 2
    // gives a top of 3. The east side is not supported and remains at 0.
    changed([&] { editor->PickSupport(Line::get_Bound({x, 0, 3 - thickness}, {x, 10, 3 - thickness})); });
    EXPECT_NEAR(heightAt(x, 5), 3, 1e-9);
    EXPECT_NEAR(heightAt(10, 5), 0, 1e-9);
    reset();
  }
}

// The screed of a bathroom falls to its drain, on a slab that stays level.
TEST_F(House, OneLayerMayVaryInThickness) {
  const auto layer = [](double width) {
    return New<CompoundStructureLayer>(width, MaterialFunctionAssignment::Structure, ElementId());
  };
  const auto floor = changed([&] {
    const auto structure = CompoundStructure::CreateSimpleCompoundStructure({layer(0.25), layer(0.5), layer(1)});
    // Index 1 is the layer of 0.5 in the middle. It alone takes up the fall, while the one above
    // follows it and the one below stays level.
    structure->set_VariableLayerIndex(1);
    floorType->SetCompoundStructure(structure);
    return make->NewFloor(rectangle(0, 0, 12, 12), floorType, level, false);
  });
  const auto editor = floor->get_SlabShapeEditor();
  // Lowering the centre by 0.25 removes a pyramid over the whole plan: 144 * 0.25 / 3 = 12. The
  // floor goes from 144 * 1.75 = 252 to 240.
  const double pyramid = 144 * 0.25 / 3;
  changed([&] { editor->ModifySubElement(editor->DrawPoint({6, 6, 0}), -0.25); });
  EXPECT_NEAR(volume(floor), 144 * 1.75 - pyramid, 1e-6);
  EXPECT_NEAR(floor->GetVerticalProjectionPoint({6, 6, 0}, FloorFace::Top).get_Z(), -0.25, 1e-9);
  // The underside stays at -1.75, where a floor without a variable layer would have been folded
  // along with its top.
  EXPECT_NEAR(floor->GetVerticalProjectionPoint({6, 6, 0}, FloorFace::Bottom).get_Z(), -1.75, 1e-9);
  const auto& slab = static_cast<const eng::Slab&>(floor->native());
  // The solid of a layer is found by the layer's id, which the floor type holds at the same index.
  const auto partOf = [&](int i) {
    return slab.getLayerSolid(floor->native().document().at<eng::HostObjAttr>(floorType->get_Id()).layers[i].id);
  };
  // The volumes are 36, 72 - 12 = 60 and 144, which add up to the 240 above.
  for (const auto& [i, own] : {std::pair(0, 144 * 0.25), {1, 144 * 0.5 - pyramid}, {2, 144.0}})
    EXPECT_NEAR(partOf(i)->mass().volume, own, 1e-6) << i;
  changed([&] {
    // Lowering a corner by 0.5 would use up the whole variable layer there.
    EXPECT_THROW(editor->ModifySubElement(editor->get_SlabShapeVertices()->get_Item(0), -0.5),
                 Exceptions::InvalidOperationException)
        << "nothing would be left of it there";
  });
}

// Whatever was lifted, folded or undone before: a new point lies on the floor as it was, and changes nothing else.
TEST_F(House, FoldedFloorsTakePointsWhereTheyLie) {
  // The fixed seed makes each run take the same steps. The generator's numbers are set by the C++
  // standard, and taking the remainder by hand avoids library distributions, whose results may
  // differ.
  std::mt19937 random(3);
  const auto pick = [&](int n) { return int(random() % unsigned(n)); };
  const auto floor = changed([&] {
    // The floor is an L, with an inner corner at (15, 15), so facets cannot simply fan out across
    // the whole square.
    return make->NewFloor(loopOf({{0, 0, 0}, {40, 0, 0}, {40, 15, 0}, {15, 15, 0}, {15, 40, 0}, {0, 40, 0}}), floorType,
                          level, false);
  });
  const auto editor = floor->get_SlabShapeEditor();
  std::vector<Ref<SlabShapeVertex>> drawn;
  int compared = 0;
  for (int step = 0; step < 250; ++step) {
    // Points lie on eighths of a foot from 0 to 39.875, which also brings up points on sides and
    // repeated places.
    const XYZ at(pick(320) / 8.0, pick(320) / 8.0, 0);
    const XYZ before = floor->GetVerticalProjectionPoint(at, FloorFace::Top);
    const auto vertex = changed([&] { return editor->DrawPoint(at); });
    // Points that could not be drawn, such as those in the open corner of the L, end the step.
    if (!vertex) continue;
    if (!before.IsNull()) {
      EXPECT_NEAR(vertex->get_Position().get_Z(), before.get_Z(), 1e-6) << step;
      ++compared;
    }
    drawn.push_back(vertex);
    // The other point may be one that an undo has since removed, so its type is checked before a
    // line is drawn to it. It can also be the new vertex itself.
    const auto other = drawn[std::size_t(pick(int(drawn.size())))];
    // Of eight deeds, 0 to 3 lift the new point by up to 1, 4 draws a crease, 5 undoes the point
    // just drawn, and the others leave the floor alone.
    const int deed = pick(8);
    if (deed < 4) changed([&] { editor->ModifySubElement(vertex, pick(9) / 8.0); });
    if (deed == 4 && other->get_VertexType() != SlabShapeVertexType::Invalid)
      changed([&] { editor->DrawSplitLine(vertex, other); });
    if (deed == 5) document->native().undo();
  }
  // Guards against a run that skips nearly everything and passes without having compared much.
  EXPECT_GT(compared, 80);
}

// Round holes are round, and leave the floor as it is.
TEST_F(House, FloorsHaveRoundHoles) {
  const Ref<Floor> floor = changed([&] {
    setThickness(floorType, 1);
    return make->NewFloor(rectangle(0, 0, 40, 40), nullptr, level, false);
  });
  // Two half circles of radius 5 make the hole. For y = -5 the arc goes from x + 5 to x - 5
  // through the south, and for y = 5 it comes back through the north.
  const auto drill = [&](double x, bool across) {
    const auto circle = New<CurveArray>();
    for (const double y : {-5, 5})
      circle->Append(application->get_Create()->NewArc(XYZ(x - y, 20, 0), XYZ(x + y, 20, 0), XYZ(x, 20 + y, 0)));
    changed([&] { make->NewOpening(floor, circle, across); });
  };
  drill(10, true);
  EXPECT_NEAR(volume(floor), 1600 - 25 * std::numbers::pi, 1e-6);
  changed([&] {
    const Ref<SlabShapeEditor> editor = floor->get_SlabShapeEditor();
    // The lifted point lies at y = 5, clear of the next hole, which spans y = 15 to 25, so that
    // hole must not touch the highest place.
    editor->ModifySubElement(editor->DrawPoint({30, 5, 0}), 2);
  });
  const double high = top(floor);
  drill(30, false);
  // Compared exactly and not nearly: drilling may not shift the folded surface at all.
  EXPECT_EQ(top(floor), high);
  // Only the hole is round and the sides of the floor are straight, so its points can still be
  // edited. A floor with a round outline has no editor, as FloorsMayBeRound shows.
  EXPECT_TRUE(floor->get_SlabShapeEditor());
}

// Through a roof they are as round, upright or across it, and also where they reach beyond its eaves.
TEST_F(House, RoofsHaveRoundHoles) {
  // With gables at both ends, the ridge runs along x at y = 10. Each slope is one plane, and the
  // holes at y = 5 lie wholly within it.
  const auto roof = changed([&] { return newRoof(rectangle(0, 0, 40, 20), New<ModelCurveArray>(), {1, 3}); });
  double left = volume(roof);
  for (const auto& [x, y, share] : {std::array{8.0, 5.0, 1.0}, {20.0, 0.0, 0.5}})
    for (const bool across : {false, true}) {
      // The hole on the eave is tried upright only. There the roof ends on the line of the sketch,
      // which halves the circle, hence the share of 0.5.
      if (across && share < 1) continue;
      // The hole across goes 24 further along, to x = 32. With radius 3, the holes at 8, 32 and 20
      // keep apart, so their volumes can be taken off one by one.
      const XYZ middle(x + (across ? 24 : 0), y, 0), aside(3, 0, 0), up(0, 3, 0);
      const auto circle = New<CurveArray>();
      for (const int side : {1, -1})
        circle->Append(
            application->get_Create()->NewArc(middle + aside * side, middle - aside * side, middle + up * side));
      changed([&] { make->NewOpening(roof, circle, across); });
      // Both kinds take the same: upright, 9 pi of plan through 1.414 of height, or across, an
      // ellipse of 9 pi * 1.414 on the slope through a thickness of 1. That is about 39.99.
      left -= 9 * std::numbers::pi * kDiagonal * share;
      EXPECT_NEAR(volume(roof), left, 1e-6) << x << across;
    }
}

// Checks a roof with four slopes, then the same one with two gables, and then the messages for
// what a footprint roof refuses.
TEST_F(House, RoofsRiseFromTheirEaves) {
  const auto lines = New<ModelCurveArray>();
  const auto roof = changed([&] { return newRoof(rectangle(0, 0, 20, 10), lines); });
  EXPECT_NEAR(volume(roof), 200 * kDiagonal, 1e-9);
  // The slopes meet above the middle of the shorter side: 10 / 2 = 5 up from the eaves, plus the
  // upright thickness.
  EXPECT_NEAR(top(roof), 5 + kDiagonal, 1e-9);
  ASSERT_EQ(lines->get_Size(), 4);
  EXPECT_EQ(roof->GetProfiles()->get_Item(0)->get_Size(), 4);
  EXPECT_FALSE(roof->get_SlabShapeEditor());
  changed([&] {
    // Gables change which planes there are but not the plan or the slope, so ridge height and
    // volume stay the same.
    for (const int gable : {1, 3}) roof->set_DefinesSlope(lines->get_Item(gable), false);
  });
  EXPECT_NEAR(top(roof), 5 + kDiagonal, 1e-9);
  EXPECT_NEAR(volume(roof), 200 * kDiagonal, 1e-9);

  Transaction t(document, "Refused");
  t.Start();
  const auto refusal = [&](auto f) { return thrownBy<Exceptions::InvalidOperationException>(f).get_Message(); };
  const auto eave = lines->get_Item(0), gable = lines->get_Item(1);
  EXPECT_EQ(refusal([&] { roof->set_SlopeAngle(gable, 1); }), "Property 'SlopeAngle' is not modifiable.");
  // An angle must lie between level and upright. The value 2.0 is beyond pi / 2 = 1.57, and NaN
  // must be caught although it compares false with everything.
  for (const double slope : {0.0, -1.0, 2.0, 1e200, std::nan("")})
    EXPECT_EQ(refusal([&] { roof->set_SlopeAngle(eave, slope); }), "Property 'SlopeAngle' is not modifiable.");
  EXPECT_EQ(refusal([&] { roof->get_Overhang(eave); }), "The roof is not created by pick walls.");
  EXPECT_EQ(refusal([&] { roof->get_FasciaDepth(); }), "Property 'FasciaDepth' is not accessible.");
  EXPECT_EQ(refusal([&] { roof->set_FasciaDepth(1); }), "Property 'FasciaDepth' is not modifiable.");
  EXPECT_EQ(thrownBy<Exceptions::ArgumentException>([&] { roof->set_EaveCuts(EaveCutterType(7)); }).get_Message(),
            "The input is not a member of EaveCutterType.");
  const auto other = make->NewFootPrintRoof(rectangle(50, 0, 5, 5), level, roofType, New<ModelCurveArray>());
  // The curve is a valid side, but of the first roof.
  EXPECT_EQ(refusal([&] { other->get_SlopeAngle(eave); }), "The input curve doesn't belong to the foot print roof.");
  // The first and third sides cross near (4.24, 4.24), so the outline has no clear inside.
  const auto twisted = loopOf({{0, 0, 0}, {9, 9, 0}, {9, 0, 0}, {0, 8, 0}});
  EXPECT_EQ(refusal([&] { make->NewFootPrintRoof(twisted, level, roofType, New<ModelCurveArray>()); }),
            "Invalid footprint.");
  t.RollBack();
}

// Level cuts take a wedge off below each eave. Square ones first take another off its outer face.
TEST_F(House, EavesAreCut) {
  const auto lines = New<ModelCurveArray>();
  const auto roof = changed([&] { return newRoof(rectangle(0, 0, 20, 10), lines, {1, 3}); });
  changed([&] {
    roof->set_EaveCuts(EaveCutterType::TwoCutPlumb);
    roof->set_FasciaDepth(kDiagonal / 2);
  });
  const double half = kDiagonal / 2;  // of the eave's height; the slope rises as it goes in
  // The level cut begins halfway up the outer face, 0.707 high, and runs inward as far as it is
  // high. Each eave loses a triangle of 0.25 along 20 feet, so both lose 10.
  EXPECT_NEAR(volume(roof), 200 * kDiagonal - 2 * 20 * half * half / 2, 1e-6);
  changed([&] {
    roof->set_EaveCuts(EaveCutterType::TwoCutSquare);
    // The fascia is as deep as the roof is thick, so the square cut is all there is. Its triangle
    // has one side across the thickness and one along the slope: 0.5 * 20 feet * 2 eaves = 20.
    roof->set_FasciaDepth(1);
  });
  EXPECT_NEAR(volume(roof), 200 * kDiagonal - 2 * 20 * 0.5, 1e-6) << "a triangle with two sides of 1";
}

TEST_F(House, ProfilesAreDrawnOut) {
  const auto roof = changed([&] {
    setThickness(roofType, 1);
    // This plane holds the x and z axes, so the profile is drawn upright and the roof is pushed
    // out along y, from 0 to 20.
    const auto plane = make->NewReferencePlane({0, 0, 0}, {10, 0, 0}, {0, 0, 1}, nullptr);
    const auto profile = New<CurveArray>();
    profile->Append(Line::get_Bound({0, 0, 10}, {5, 0, 15}));
    profile->Append(Line::get_Bound({5, 0, 15}, {10, 0, 10}));
    return make->NewExtrusionRoof(profile, plane, level, roofType, 0, 20);
  });
  EXPECT_NEAR(volume(roof), 10 * 20 * kDiagonal, 1e-6);
  // The profile is the underside of the roof: its peak is at 15, and the upright thickness comes
  // on top.
  EXPECT_NEAR(top(roof), 15 + kDiagonal, 1e-9);
  EXPECT_EQ(roof->GetProfile()->get_Size(), 2);
  changed([&] { make->NewOpening(roof, rectangle(1, 2, 2, 2), false); });
  // A loose bound, as the hole takes about 4 * 1.414 = 5.66.
  EXPECT_LT(volume(roof), 10 * 20 * kDiagonal - 1);
}

// Each with what stands in it, and as high above the new level as it was above the old one.
TEST_F(House, ElementsGoToOtherLevels) {
  const auto upper = changed([&] { return make->NewLevel(12); });
  const auto outline = rectangle(0, 0, 20, 10);
  // The base offset of 1 shows that the height above the level is kept: the foot goes from 1 to 13
  // and not to 12.
  const auto wall = changed([&] { return make->NewWall(outline->get_Item(0), wallType, level, 10, 1, false, false); });
  const auto floor = changed([&] { return make->NewFloor(outline, floorType, level, false); });
  const auto roof = changed([&] { return newRoof(rectangle(0, 30, 20, 10), New<ModelCurveArray>()); });
  const auto door = changed([&] {
    return make->NewFamilyInstance({5, 0, 1}, doorType, wall, Structure::StructuralType::NonStructural);
  });
  changed([&] { make->NewOpening(floor, rectangle(2, 2, 2, 3), true); });
  const struct {
    Ref<Element> element;
    BuiltInParameter level;
  } rows[]{{wall, BuiltInParameter::WALL_BASE_CONSTRAINT},
           {floor, BuiltInParameter::LEVEL_PARAM},
           {roof, BuiltInParameter::ROOF_BASE_LEVEL_PARAM}};
  const auto foot = [](const Ref<Element>& e) { return eng::geo::Extent(e->native().getExtent()).min.z; };
  // The rows are changed one after another, and each is compared with its own values from just
  // before. An opening or door left behind would show in the volume.
  for (const auto& row : rows) {
    const std::array before{foot(row.element), volume(row.element)};
    changed([&] { EXPECT_TRUE(row.element->get_Parameter(row.level)->Set(upper->get_Id())); });
    EXPECT_NEAR(foot(row.element), before[0] + 12, 1e-9);
    EXPECT_NEAR(volume(row.element), before[1], 1e-9);
    EXPECT_EQ(row.element->get_Level()->get_Id(), upper->get_Id());
  }
  // The door was never given the new level. It follows its wall, and for that reason its own level
  // parameter is read-only.
  EXPECT_EQ(door->get_Level()->get_Id(), upper->get_Id());
  EXPECT_TRUE(door->get_Parameter(BuiltInParameter::FAMILY_LEVEL_PARAM)->get_IsReadOnly()) << "its wall says where";
  const ElementId id = door->get_Id();
  // The door was made on the old level, so a reference left over to it would take the door along
  // when that level is deleted.
  changed([&] { document->Delete(level->get_Id()); });
  EXPECT_TRUE(document->get_Element(id)) << "it does not stand there any more";
}

TEST_F(House, CeilingsHangAboveTheirLevel) {
  const auto ceiling = changed([&] {
    // The ceiling and its type are put together in the engine's model directly. Type, level and
    // outline are set by hand, and the outline is a triangle.
    eng::ADocument& model = document->native();
    const auto type = model.add<eng::CeilingAttributes>();
    type->layers = {eng::Layer{0.5, {}}};
    const auto made = model.add<eng::Ceiling>();
    made->typeId = type->id();
    made->levelId = level->get_Id();
    const eng::geo::Vec corners[]{{0, 0, 0}, {20, 0, 0}, {20, 10, 0}};
    made->drawOutline(eng::geo::CurveLoop::polygon(corners).curves);
    return document->get_Element(made->id());
  });
  changed([&] { ceiling->get_Parameter(BuiltInParameter::CEILING_HEIGHTABOVELEVEL_PARAM)->Set(9.0); });
  // The solid's highest point is expected at the height given, so the layer of 0.5 hangs below 9.
  EXPECT_NEAR(top(ceiling), 9, 1e-9);
}

// A floor within half a disc.
TEST_F(House, FloorsFollowRoundWalls) {
  const auto outline = New<CurveArray>();
  outline->Append(application->get_Create()->NewArc({10, 0, 0}, {-10, 0, 0}, {0, 10, 0}));
  outline->Append(Line::get_Bound({-10, 0, 0}, {10, 0, 0}));
  std::vector<Ref<Wall>> walls;
  // Curve 0 is the round wall and curve 1 the straight one, and the floor is drawn along the same
  // two curves.
  const auto floor = changed([&] {
    for (const auto& curve : *outline) walls.push_back(make->NewWall(curve, wallType, level, 10, 0, false, false));
    return make->NewFloor(outline, floorType, level, false);
  });
  const auto south = [&] { return eng::geo::Extent(floor->native().getExtent()).min.y; };
  // Half a disc of radius 10 has an area of 50 pi = 157.08, which is the volume at a thickness of
  // 1.
  const double half = 50 * std::acos(-1.0);
  EXPECT_NEAR(volume(floor), half, 1e-6);
  changed([&] { ElementTransformUtils::MoveElement(document, walls[1]->get_Id(), XYZ(0, -2, 0)); });
  EXPECT_NEAR(south(), -2, 1e-9) << "both walls, which are joined, went there";
  EXPECT_NEAR(volume(floor), half, 1e-6);
  changed([&] {
    // The ends stay at y = -2, where the walls were moved to, and only the bow gets flatter, from
    // 10 high to 5.
    const auto wide = application->get_Create()->NewArc({10, -2, 0}, {-10, -2, 0}, {0, 3, 0});
    as<LocationCurve>(walls[0]->get_Location())->set_Curve(wide);
  });
  // A chord of 20 with a rise of 5 gives a radius of (100 + 25) / 10 = 12.5. The sector of 144.89
  // less the triangle of 75 leaves a part of 69.89.
  const double radius = 12.5, angle = std::asin(10 / radius);  // of a part of a larger disc
  const double part = radius * radius * angle - 10 * (radius - 5);
  EXPECT_NEAR(volume(floor), part, 1e-6);

  // Each call replaces the line of the straight wall for good and returns the volume that results,
  // so a later call starts from the wall as the last one left it.
  const auto bend = [&](const Ref<Curve>& curve) {
    changed([&] { as<LocationCurve>(walls[1]->get_Location())->set_Curve(curve); });
    return volume(floor);
  };
  const auto arc = [&](double y) { return application->get_Create()->NewArc({10, -2, 0}, {-10, -2, 0}, {0, y, 0}); };
  // The arc to -7 bows out by 5 from y = -2, a mirror image of the other wall, hence twice the
  // part.
  EXPECT_NEAR(bend(arc(-7)), 2 * part, 1e-6) << "a straight wall becomes a round one";
  // This one bows out by 10, which makes a half disc again: 69.89 + 157.08 = 226.97.
  EXPECT_NEAR(bend(arc(-12)), part + half, 1e-6);
  // Bows of 2.5 inward and outward differ from the part by the same amount s: part - s must equal
  // part - (part + s) + part. Both calls return plain numbers, so their order does not matter.
  EXPECT_NEAR(bend(arc(0.5)), part - bend(arc(-4.5)) + part, 1e-6) << "and bends the other way";
  EXPECT_NEAR(bend(Line::get_Bound({10, -2, 0}, {-10, -2, 0})), part, 1e-6);
}

// Each drawn curve has one eave and one slope, whatever it meets. Its gutter is one piece.
TEST_F(House, RoundEavesAreOne) {
  const double pi = std::numbers::pi;
  const auto arc = [&](XYZ from, XYZ to, XYZ on) { return application->get_Create()->NewArc(from, to, on); };
  const auto line = [](XYZ from, XYZ to) { return Line::get_Bound(from, to); };
  const auto ellipse = [&](double from, double to) {
    return application->get_Create()->NewEllipse({0, 0, 0}, 20, 10, {1, 0, 0}, {0, 1, 0}, from, to);
  };
  const auto wave = application->get_Create()->NewHermiteSpline(
      {XYZ(30, 0, 0), XYZ(22, 4, 0), XYZ(15, 0, 0), XYZ(8, 4, 0), XYZ(0, 0, 0)}, false);
  // Gables are indices into the outline. An area or rise of -1 means that no simple number is
  // known and the check is skipped, while a rise of 0 marks a roof without slopes.
  const struct {
    const char* what;
    std::vector<Ref<Curve>> outline;
    std::initializer_list<int> gables;
    double area, rise;  // above the eaves
  } cases[]{
      {"a turret",
       {line({0, 0, 0}, {10, 0, 0}), arc({10, 0, 0}, {20, 0, 0}, {15, -5, 0}), line({20, 0, 0}, {30, 0, 0}),
        line({30, 0, 0}, {30, 20, 0}), line({30, 20, 0}, {0, 20, 0}), line({0, 20, 0}, {0, 0, 0})},
       {},
       600 + 25 * pi / 2,
       10},
      {"an apse at a wing",
       {line({0, 0, 0}, {30, 0, 0}), arc({30, 0, 0}, {30, 10, 0}, {35, 5, 0}), line({30, 10, 0}, {10, 10, 0}),
        line({10, 10, 0}, {10, 30, 0}), line({10, 30, 0}, {0, 30, 0}), line({0, 30, 0}, {0, 0, 0})},
       {},
       500 + 25 * pi / 2,
       5},
      {"a cone",
       {arc({10, 0, 0}, {-10, 0, 0}, {0, 10, 0}), arc({-10, 0, 0}, {10, 0, 0}, {0, -10, 0})},
       {},
       100 * pi,
       10},
      {"an apse",
       {line({0, 0, 0}, {20, 0, 0}), arc({20, 0, 0}, {20, 10, 0}, {25, 5, 0}), line({20, 10, 0}, {0, 10, 0}),
        line({0, 10, 0}, {0, 0, 0})},
       {3},
       200 + 25 * pi / 2,
       5},
      {"two apses",
       {line({0, 0, 0}, {20, 0, 0}), arc({20, 0, 0}, {20, 10, 0}, {25, 5, 0}), line({20, 10, 0}, {0, 10, 0}),
        arc({0, 10, 0}, {0, 0, 0}, {-5, 5, 0})},
       {},
       200 + 25 * pi,
       5},
      {"hips at an arc",
       {line({0, 0, 0}, {20, 0, 0}), line({20, 0, 0}, {20, 10, 0}), arc({20, 10, 0}, {0, 10, 0}, {10, 13, 0}),
        line({0, 10, 0}, {0, 0, 0})},
       {},
       -1,
       -1},
      {"along a curved street",
       {arc({30, 0, 0}, {0, 30, 0}, {30 * std::sqrt(0.5), 30 * std::sqrt(0.5), 0}), line({0, 30, 0}, {0, 20, 0}),
        arc({0, 20, 0}, {20, 0, 0}, {20 * std::sqrt(0.5), 20 * std::sqrt(0.5), 0}), line({20, 0, 0}, {30, 0, 0})},
       {1, 3},
       (900 - 400) * pi / 4,
       5},
      {"level", {arc({10, 0, 0}, {-10, 0, 0}, {0, 10, 0}), line({-10, 0, 0}, {10, 0, 0})}, {0, 1}, 50 * pi, 0},
      {"an ellipse", {ellipse(0, pi), ellipse(pi, 2 * pi)}, {}, 200 * pi, -1},
      {"half an ellipse", {ellipse(0, pi), line({-20, 0, 0}, {20, 0, 0})}, {1}, -1, -1},
      {"a wave",
       {wave, line({0, 0, 0}, {0, -20, 0}), line({0, -20, 0}, {30, -20, 0}), line({30, -20, 0}, {30, 0, 0})},
       {},
       -1,
       -1},
      {"a bay between two wings",
       {line({0, 0, 0}, {10, 0, 0}), arc({10, 0, 0}, {20, 0, 0}, {15, 3, 0}), line({20, 0, 0}, {30, 0, 0}),
        line({30, 0, 0}, {30, 30, 0}), line({30, 30, 0}, {0, 30, 0}), line({0, 30, 0}, {0, 0, 0})},
       {},
       -1,
       -1},
  };
  for (const auto& c : cases) {
    // Counts by the place in the array, which works because c is a reference into cases. A case
    // that isTried turns down is passed over.
    if (!Vantrel::isTried(int(&c - cases))) continue;
    SCOPED_TRACE(c.what);
    const auto outline = New<CurveArray>();
    for (const auto& curve : c.outline) outline->Append(curve);
    const auto lines = New<ModelCurveArray>();
    const auto roof = changed([&] { return newRoof(outline, lines, c.gables); });
    const eng::geo::SolidPtr solid = eng::cast<eng::Slab>(&roof->native())->getSolid();
    const bool isLevel = c.rise == 0;
    const int sides = int(c.outline.size()), sloped = sides - int(c.gables.size());
    // Each side has an outer face, and each sloping one an upper and a lower face as well: the
    // turret has 6 + 2 * 6 = 18. A level roof has just one of each, so its sides plus 2.
    EXPECT_EQ(solid->faces(), isLevel ? sides + 2 : sides + 2 * sloped);
    // The tolerance grows with the area, as round slopes are not met as exactly as plane ones.
    // Without slopes the upright thickness is 1 instead of 1.414.
    if (c.area > 0) { EXPECT_NEAR(volume(roof), c.area * (isLevel ? 1 : kDiagonal), 1e-4 * c.area); }
    if (c.rise >= 0) { EXPECT_NEAR(top(roof), (isLevel ? 1 : kDiagonal) + c.rise, 1e-5); }
    // A level roof has no eaves, so there is nothing to hang a gutter on.
    if (isLevel) continue;
    const Ref<ReferenceArray> eaves = eavesOf(roof);
    // One edge for each sloping side: a round eave that came in several pieces would give more.
    EXPECT_EQ(eaves->get_Size(), sloped);
    const auto gutter = changed([&] { return make->NewGutter(nullptr, eaves); });
    double length = 0;
    // The upper edge of an eave lies straight above the drawn curve, so the gutter must be as long
    // as the sloping curves together.
    for (int i = 0; i < sides; ++i)
      if (std::ranges::find(c.gables, i) == c.gables.end()) length += c.outline[std::size_t(i)]->get_Length();
    EXPECT_NEAR(gutter->get_Length(), length, 1e-5);
    if (c.gables.size() == 0) {
      const auto paths = eng::cast<eng::SweepHost>(&gutter->native())->getPaths();
      // Without gables the eaves go all the way round, and the gutter has to close into a single
      // loop instead of breaking off at corners.
      ASSERT_EQ(paths.size(), 1u);
      EXPECT_GT(areaVector(paths[0]).z, 0) << "the roof lies on its left, and the gutter outside";
    }
    changed([&] {
      roof->set_EaveCuts(EaveCutterType::TwoCutSquare);
      // A fascia of 3 is deeper than the roof is thick, so no level cut is left below it and the
      // number of faces stays the same.
      roof->set_FasciaDepth(3);
    });
    EXPECT_EQ(eng::cast<eng::Slab>(&roof->native())->getSolid()->faces(), sides + 2 * sloped) << "cut square";
    // The square cut starts at the upper edge and leaves it in place, so eavesOf still finds the
    // eaves at the same height.
    EXPECT_EQ(eavesOf(roof)->get_Size(), sloped);
    EXPECT_NEAR(gutter->get_Length(), length, 1e-5) << "it still runs along there";
    // The eaves of two wings lie in one plane now, and either has the names of both.
    if (c.gables.size() == 0) { EXPECT_EQ(eng::cast<eng::SweepHost>(&gutter->native())->getPaths().size(), 1u); }
    // The next case is drawn in the same place and must not meet this roof.
    changed([&] { document->Delete(roof); });
  }
}

// Where no plane part of a roof lies, openings go straight through it.
TEST_F(House, ConesHaveOpenings) {
  const auto circle = New<CurveArray>();
  for (const int side : {1, -1})
    circle->Append(
        application->get_Create()->NewArc(XYZ(10 * side, 0, 0), XYZ(-10 * side, 0, 0), XYZ(0, 10 * side, 0)));
  const auto roof = changed([&] { return newRoof(circle, New<ModelCurveArray>()); });
  double left = volume(roof);
  for (const bool across : {false, true}) {
    // Both holes lie within the cone's radius of 10, on either side of its tip. Each takes 2 * 1.5
    // of plan through the upright thickness, 4.24, also the one asked for across.
    changed([&] { make->NewOpening(roof, rectangle(across ? 3 : -5, 3, 2, 1.5), across); });
    left -= 2 * 1.5 * kDiagonal;
    EXPECT_NEAR(volume(roof), left, 1e-4) << across;
  }
}

// Straight eaves run into a round one. Each gets its overhang on its own, so meanwhile they do not meet. When the house
// gets a storey more, they follow the walls of that.
TEST_F(House, RoundEavesHaveAnOverhang) {
  const auto outline = New<CurveArray>();
  // The sides are 0 in the north, 1 in the west, 2 in the south and 3 the arc. The west side is
  // left out below and gets no overhang.
  outline->Append(Line::get_Bound({10, 10, 0}, {0, 10, 0}));
  outline->Append(Line::get_Bound({0, 10, 0}, {0, 0, 0}));
  outline->Append(Line::get_Bound({0, 0, 0}, {10, 0, 0}));
  outline->Append(application->get_Create()->NewArc({10, 0, 0}, {10, 10, 0}, {15, 5, 0}));
  const auto lines = New<ModelCurveArray>();
  const auto draw = [&](const Ref<Level>& on) {
    std::vector<Ref<Wall>> walls;
    for (const auto& curve : *outline) walls.push_back(make->NewWall(curve, wallType, on, 10, 0, false, false));
    return walls;
  };
  const auto roof = changed([&] {
    draw(level);
    setThickness(roofType, 1);
    return make->NewFootPrintRoof(outline, level, roofType, lines);
  });
  // Each overhang is a change of its own, so the roof has to hold together in between, when a side
  // already moved out does not reach its neighbour.
  for (const int i : {0, 2, 3}) changed([&] { roof->set_Overhang(lines->get_Item(i), 1); });
  // With its overhang the arc has a radius of 6, so half a disc of 18 pi = 56.55 is added to a
  // rectangle of 10 by 12.
  const double round = std::acos(-1.0) * 36 / 2;
  EXPECT_NEAR(volume(roof), 10 * 12 + round, 0.2) << "its round side is drawn in pieces";

  const auto upper = changed([&] { return make->NewLevel(12); });
  // The walls above must stand before the roof goes to their level, so that it finds them there to
  // follow.
  const auto walls = changed([&] { return draw(upper); });
  changed([&] { roof->get_Parameter(BuiltInParameter::ROOF_BASE_LEVEL_PARAM)->Set(upper->get_Id()); });
  // The overhangs are kept and measured from the new walls.
  for (const int i : {0, 2, 3}) EXPECT_NEAR(roof->get_Overhang(lines->get_Item(i)), 1, 1e-9);
  changed([&] { ElementTransformUtils::MoveElement(document, walls[1]->get_Id(), XYZ(-2, 0, 0)); });
  // The west wall goes out by 2 and the roof with it, so the rectangle grows from 10 to 12 in
  // length.
  EXPECT_NEAR(volume(roof), 12 * 12 + round, 0.2);
  changed([&] { ElementTransformUtils::MoveElement(document, walls[2]->get_Id(), XYZ(0, -2, 0)); });
  // The south wall went out by 2, so the round side spans a wider gap and gains area too. Hence
  // only a lower bound is checked.
  EXPECT_GT(volume(roof), 12 * 14 + round);
}

// Walls 1 thick around 20 x 10; the sketches of floor and roof run along their lines.
TEST_F(House, EverythingFollowsAWall) {
  const auto lines = New<ModelCurveArray>();
  std::vector<Ref<Wall>> walls;
  Ref<Floor> floor;
  Ref<FootPrintRoof> roof;
  changed([&] {
    setThickness(wallType, 1);
    const auto plan = rectangle(0, 0, 20, 10);
    for (const auto& curve : *plan) walls.push_back(make->NewWall(curve, wallType, level, 10, 0, false, false));
    floor = make->NewFloor(rectangle(0, 0, 20, 10), floorType, level, false);
    roof = newRoof(rectangle(0, 0, 20, 10), lines);
  });
  const auto gutterType = first<Architecture::GutterType>();
  const auto gutter = changed([&] {
    auto* profile = document->native().find<eng::FamilySymbol>(
        gutterType->get_Parameter(BuiltInParameter::GUTTER_PROFILE_PARAM)->AsElementId());
    const auto open = document->native().edit(*profile);
    // The gutter's profile is set to 1 wide and 0.5 high in the engine, so that its volume can be
    // worked out below.
    open->width = 1, open->height = 0.5;
    return make->NewGutter(gutterType, eavesOf(roof));
  });
  const auto gutterVolume = [&] { return eng::geo::volumeOf(*gutter->native().getGeometry()); };
  EXPECT_NEAR(gutter->get_Length(), 60, 1e-9);
  // The gutter lies as a ring 1 wide around the plan of 20 by 10: 0.5 * (264 - 200) = 32.
  EXPECT_NEAR(gutterVolume(), 0.5 * (22 * 12 - 20 * 10), 1e-9);
  const auto measures = [&] { return std::array{volume(floor), volume(roof), gutterVolume()}; };
  const auto before = measures();
  // Wall 2 is the north one. Moved out by 2, it stretches floor and roof to 20 by 12, and the
  // gutter goes around that: 0.5 * (308 - 240) = 34.
  changed([&] { ElementTransformUtils::MoveElement(document, walls[2]->get_Id(), XYZ(0, 2, 0)); });
  EXPECT_NEAR(volume(floor), 240, 1e-9);
  EXPECT_NEAR(volume(roof), 240 * kDiagonal, 1e-9);
  EXPECT_NEAR(gutterVolume(), 0.5 * (22 * 14 - 20 * 12), 1e-9);
  document->native().undo();
  // Compared exactly: undo has to bring back the state from before, not work out one that is
  // nearly the same.
  EXPECT_EQ(measures(), before) << "to the last digit";

  // The south eave goes out by 1, so the plan is 20 by 11. The ridge does not rise, because the
  // slope is carried on downwards beyond the wall.
  changed([&] { roof->set_Overhang(lines->get_Item(0), 1); });
  EXPECT_NEAR(volume(roof), 220 * kDiagonal, 1e-9);
  EXPECT_NEAR(top(roof), 5 + kDiagonal, 1e-9) << "its planes still begin at the walls";
  document->native().undo();

  // Side 1 is the east one, 10 long, so the gutter shrinks from 60 to 50. Switched on again, the
  // eave gets its piece back.
  changed([&] { roof->set_DefinesSlope(lines->get_Item(1), false); });
  EXPECT_NEAR(gutter->get_Length(), 50, 1e-9) << "a gable has no eave";
  changed([&] { roof->set_DefinesSlope(lines->get_Item(1), true); });
  EXPECT_NEAR(gutter->get_Length(), 60, 1e-9);
  const ElementId id = gutter->get_Id();
  // The gutter lives on the eaves of the roof and goes when the roof does.
  changed([&] { document->Delete(roof); });
  EXPECT_FALSE(document->get_Element(id)) << "nothing is left to run along";
}

// The floor between two storeys goes with the walls above it. When these are taken down, it goes with those below.
TEST_F(House, FloorsFollowTheWallsThatAreLeft) {
  std::vector<Ref<Wall>> lower, upper;
  const auto floor = changed([&] {
    const Ref<Level> above = make->NewLevel(10);
    for (const auto& curve : *rectangle(0, 0, 20, 10)) {
      // Two walls stand on the same line, one below the floor and one on it, so the floor has a
      // choice of what to follow.
      lower.push_back(make->NewWall(curve, wallType, level, 10, 0, false, false));
      upper.push_back(make->NewWall(curve, wallType, above, 10, 0, false, false));
    }
    setThickness(floorType, 1);
    return make->NewFloor(rectangle(0, 0, 20, 10, 10), floorType, above, false);
  });
  changed([&] {
    for (const Ref<Wall>& wall : upper) document->Delete(wall);
  });
  // Only the lower walls are left. Moving the north one by 2 has to stretch the floor from 10 to
  // 12.
  changed([&] { ElementTransformUtils::MoveElement(document, lower[2]->get_Id(), XYZ(0, 2, 0)); });
  EXPECT_NEAR(volume(floor), 20 * 12, 1e-9);
}

TEST_F(House, FloorsKnowWhatTheyCarry) {
  using Usage = Structure::SlabFoundationType;
  const auto floor = changed([&] { return make->NewFloor(rectangle(0, 0, 20, 10), true); });
  // Takes the first type that is for foundation slabs, or a null reference if the document has
  // none.
  const auto footing = [&] {
    const auto types = document->get_FloorTypes();
    for (const auto& type : *types)
      if (type->get_IsFoundationSlab()) return type;
    return Ref<FloorType>();
  }();
  const auto slab = changed(
      [&] { return make->NewFoundationSlab(rectangle(30, 0, 9, 9), footing, level, true, XYZ(0, 0, 1)); });
  Transaction t(document, "Usage");
  t.Start();
  floor->set_StructuralUsage(Usage::SlabTwoWay);
  EXPECT_EQ(floor->get_StructuralUsage(), Usage::SlabTwoWay);
  // A floor may not get a usage of foundations, and the foundation slab on the next line may not
  // get one of floors.
  EXPECT_THROW(floor->set_StructuralUsage(Usage::SlabOnGrade), Exceptions::ArgumentOutOfRangeException);
  EXPECT_THROW(slab->set_StructuralUsage(Usage::SlabOneWay), Exceptions::ArgumentOutOfRangeException);
  EXPECT_THROW(floor->set_StructuralUsage(Usage(1)), Exceptions::ArgumentOutOfRangeException);
  EXPECT_TRUE(says("Could not construct a proper face with the input curves to create a floor correctly.",
                   "The type is one of foundation slabs.",
                   [&] { make->NewFloor(rectangle(0, 0, 9, 9), footing, level, false); }));
  EXPECT_TRUE(floor->get_SpanDirectionSymbols()->get_IsReadOnly());
  const auto arrow = Line::get_Bound({0, 0, 0}, {4, 0, 0});
  // The slope is an angle. Its tangent is 0.5, so along the arrow of 4 the ramp climbs 4 * 0.5 =
  // 2.
  const auto ramp = make->NewSlab(rectangle(0, 0, 4, 3), level, arrow, std::atan(0.5), false);
  EXPECT_NEAR(top(ramp), 2, 1e-9);
  // The plan of 12 is divided by the cosine, 0.894, which gives 13.42. Unlike a folded floor, a
  // ramp measures its thickness across the slope.
  EXPECT_NEAR(volume(ramp), 12 / std::cos(std::atan(0.5)), 1e-9) << "as thick as its type across the slope";
  const auto wall = newWall(20);
  const auto strip = make->NewFoundationWall(first<ContFootingType>(), wall);
  // The strip runs the 20 feet of the wall, and is 2 wide and 1 high.
  EXPECT_NEAR(volume(strip), 20 * 2 * 1, 1e-9);
  const ElementId id = strip->get_Id();
  document->Delete(wall);
  // The footing depends on its wall and is deleted along with it.
  EXPECT_FALSE(document->get_Element(id));
  t.RollBack();
}

TEST_F(House, FloorsMayBeRound) {
  const double pi = std::numbers::pi;
  const auto disc = changed([&] {
    const auto circle = New<CurveArray>();
    auto application = Creation::Application();
    // The two half circles go from east to west and back, so the end of one is the start of the
    // other and the outline is closed.
    circle->Append(application.NewArc(XYZ(5, 0, 0), XYZ(-5, 0, 0), XYZ(0, 5, 0)));
    circle->Append(application.NewArc(XYZ(-5, 0, 0), XYZ(5, 0, 0), XYZ(0, -5, 0)));
    return make->NewFloor(circle, floorType, level, false);
  });
  EXPECT_NEAR(volume(disc), 25 * pi, 1e-6);
  changed([&] { make->NewOpening(disc, rectangle(-1, -1, 2, 2), false); });
  // The hole of 2 by 2 lies wholly inside the disc of 25 pi = 78.54, which leaves 74.54.
  EXPECT_NEAR(volume(disc), 25 * pi - 4, 1e-6);
  EXPECT_FALSE(disc->get_SlabShapeEditor());
}

}  // namespace
