/*
 * Checks how elements are divided into parts, how the parts follow later changes, and which
 * elements are refused. Most tests start from one wall that is already divided into three layers,
 * divide those further by levels or grids, and compare counts and volumes with figures worked out
 * by hand or with the volume of the host. Each step runs in a changed call of its own where the
 * next one needs its result, because parts are made and removed when the document is regenerated.
 * The last test uses a project document in place of the prepared wall.
 */
#include "interface/DB/parts/Part.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

// A wall 20 long, 10 high and 0.5 thick, of layers 0.1, 0.3 and 0.1, and so with a volume of 100.
// The figures in the tests rest on these sizes.
struct WallInParts : TestModel {
  Ref<Wall> wall;
  void SetUp() override {
    changed([&] {
      const auto layers = CompoundStructure::CreateSimpleCompoundStructure({
          New<CompoundStructureLayer>(0.1, MaterialFunctionAssignment::Finish1, ElementId()),
          New<CompoundStructureLayer>(0.3, MaterialFunctionAssignment::Structure, ElementId()),
          New<CompoundStructureLayer>(0.1, MaterialFunctionAssignment::Finish2, ElementId()),
      });
      // The type itself is altered, so other walls that the tests make of it have the same three
      // layers.
      wallType->SetCompoundStructure(layers);
      wall = newWall(20);
      wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(10.0);
    });
    // The id is given twice on purpose: the wall must still be divided only once, which the count
    // of three parts in the first test confirms.
    changed([&] { PartUtils::CreateParts(document, {wall->get_Id(), wall->get_Id()}); });
  }
  // The direct parts only, among them those that have been divided themselves. So the layers of a
  // wall are found here even after a further division.
  std::vector<ElementId> partsOf(const Ref<Element>& e) {
    return PartUtils::GetAssociatedParts(document, e->get_Id(), true, false);
  }
  Ref<DB::Part> part(ElementId id) { return as<DB::Part>(document->get_Element(id)); }
  double volume(ElementId id) { return part(id)->get_Parameter(BuiltInParameter::DPART_VOLUME_COMPUTED)->AsDouble(); }
};

// Follows one wall through its whole life: into 3 layers, into 6 pieces, with the cut moved, with
// fewer layers divided, and deleted.
TEST_F(WallInParts, IsDividedByItsLayersAndThenByALevel) {
  const std::vector<ElementId> layers = partsOf(wall);
  ASSERT_EQ(layers.size(), 3u);
  // Length by height by thickness: 20 * 10 * 0.1 is 20, and the middle layer has 20 * 10 * 0.3, or
  // 60.
  EXPECT_NEAR(volume(layers[0]), 20, 1e-9);
  EXPECT_NEAR(volume(layers[1]), 60, 1e-9);
  EXPECT_NEAR(volume(layers[2]), 20, 1e-9);
  EXPECT_FALSE(PartUtils::AreElementsValidForCreateParts(document, {wall->get_Id()})) << "it has them already";

  Ref<Level> first;
  Ref<DB::PartMaker> maker;
  changed([&] {
    // At 4 the level passes through the wall, so each layer falls into a piece 4 high and one 6
    // high.
    first = document->get_Create()->NewLevel(4);
    maker = PartUtils::DivideParts(document, layers, {first->get_Id()}, {}, ElementId());
  });
  EXPECT_TRUE(PartUtils::PartMakerUsesReference(maker, first->get_Id()));
  EXPECT_EQ(maker->GetDividedElementIds(), layers);
  const std::vector<ElementId> pieces = PartUtils::GetAssociatedParts(document, wall->get_Id(), false, true);
  ASSERT_EQ(pieces.size(), 6u);
  // The 3 layers are counted along with their 6 pieces.
  EXPECT_EQ(PartUtils::GetAssociatedParts(document, wall->get_Id(), true, true).size(), 9u);
  double sum = 0;
  for (ElementId id : pieces) sum += volume(id);
  EXPECT_NEAR(sum, 100, 1e-9);
  EXPECT_EQ(part(pieces[0])->get_OriginalDividedElementId(), wall->get_Id());
  EXPECT_EQ(part(pieces[0])->get_ParentDividedElementId(), layers[0]);
  // In order of id: the wall was there before its layers.
  EXPECT_EQ(PartUtils::GetDividedParents(part(pieces[0])), (std::vector{wall->get_Id(), layers[0]}));
  EXPECT_EQ(part(pieces[0])->get_PartMaker()->get_Id(), maker->get_Id());
  // The piece was made by a division but is not divided itself, so there is none to find.
  EXPECT_FALSE(PartUtils::GetAssociatedPartMaker(document, pieces[0]));

  // The offset moves the cut from 4 up to 6. The lower piece of the first layer grows from 20 *
  // 0.1 * 4, or 8, to 20 * 0.1 * 6, or 12.
  changed([&] { PartUtils::SetOffsetForIntersectingReference(maker, first->get_Id(), 2); });
  EXPECT_NEAR(volume(pieces[0]), 12, 1e-9);
  EXPECT_EQ(PartUtils::GetOffsetForIntersectingReference(maker, first->get_Id()), 2);
  // The transaction is open so that a refusal comes from the arguments and not from the lack of
  // one.
  Transaction t(document, "refused");
  t.Start();
  EXPECT_THROW(PartUtils::SetOffsetForIntersectingReference(maker, first->get_Id(), NAN), ArgumentException);
  // The base level is a valid level, but this division does not use it and so has no offset for
  // it.
  EXPECT_THROW(PartUtils::SetOffsetForIntersectingReference(maker, level->get_Id(), 1), ArgumentException);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { PartUtils::IsMaxDivisionDepthReached(nullptr, {}); }).get_ParamName(),
            "doc");
  EXPECT_THROW(maker->SetDividedElementIds({}), ArgumentException);
  // Only the middle layer stays divided. Its 2 pieces and the 2 outer layers, now whole again,
  // make the 4 counted below.
  maker->SetDividedElementIds({layers[1]});
  t.Commit();
  EXPECT_EQ(PartUtils::GetAssociatedParts(document, wall->get_Id(), false, true).size(), 4u);

  // Kept from before the deletion, to ask about the wall afterwards. Its parts go with it, and the
  // question about an id that is gone gives false and does not throw.
  const ElementId id = wall->get_Id();
  changed([&] { document->Delete({id}); });
  for (ElementId gone : layers) EXPECT_FALSE(document->get_Element(gone));
  EXPECT_FALSE(PartUtils::HasAssociatedParts(document, id));
}

// What divides others has no parts by that.
TEST_F(WallInParts, OnlyWhatWasDividedHasParts) {
  const std::vector<ElementId> layers = partsOf(wall);
  // The grid crosses the wall at 8, so each of the 3 layers becomes 2 pieces. The grid is a
  // reference of the division and not one of its sources.
  const auto across = changed([&] {
    const auto grid = document->get_Create()->NewGrid(Line::get_Bound({8, -5, 0}, {8, 5, 0}));
    PartUtils::DivideParts(document, layers, {grid->get_Id()}, {}, ElementId());
    return grid;
  });
  EXPECT_EQ(PartUtils::GetAssociatedParts(document, wall->get_Id(), false, true).size(), 6u);
  EXPECT_TRUE(PartUtils::GetAssociatedParts(document, across->get_Id(), true, true).empty());
  EXPECT_FALSE(PartUtils::HasAssociatedParts(document, across->get_Id()));
}

// Views show the smallest parts, and nothing twice.
TEST_F(WallInParts, PartsShowInPlaceOfTheWall) {
  // Asks the engine's only 3D view directly whether it would show an element.
  const auto& space = *document->native().only<eng::DBView3d>();
  const auto shown = [&](ElementId id) { return space.shows(*document->native().find(id)); };
  const std::vector<ElementId> layers = partsOf(wall);
  EXPECT_FALSE(shown(wall->get_Id()));
  EXPECT_TRUE(shown(layers[0]));
  // One layer deleted is enough for the wall to show again.
  changed([&] { document->Delete({layers[0]}); });
  EXPECT_TRUE(shown(wall->get_Id()));
  // Takes back the deletion alone; the division was an earlier change and stays.
  document->native().undo();
  EXPECT_FALSE(shown(wall->get_Id()));
}

TEST_F(WallInParts, AFaceIsOffset) {
  const Ref<DB::Part> middle = part(partsOf(wall)[1]);
  // Reads the geometry anew at each call, since a solid taken earlier would not tell of a later
  // offset. Without any solid the result is null.
  const auto solid = [&] {
    for (const Ref<GeometryObject>& o : middle->get_Geometry(New<Options>())->get_Objects())
      if (const auto found = as<Solid>(o)) return found;
    return Ref<Solid>();
  };
  double sum = 0;
  changed([&] {
    for (const Ref<Face>& face : solid()->get_Faces())
      if (const auto plane = as<PlanarFace>(face); std::abs(plane->get_Normal().get_Z()) > 0.9) {
        // A failed assertion leaves only this lambda and not the test, so the count below is
        // needed to show that both faces were reached.
        ASSERT_TRUE(middle->CanOffsetFace(face));
        middle->SetFaceOffset(face, 0.5);  // up, and down
        ++sum;
      }
  });
  EXPECT_EQ(sum, 2);
  // The middle layer is 20 by 0.3 by 10, or 60. Half a unit more at the top and at the bottom
  // makes it 11 high: 20 * 0.3 * 11 is 66.
  EXPECT_NEAR(solid()->get_Volume(), 66, 1e-9);
  changed([&] { middle->ResetPartShape(); });
  EXPECT_NEAR(solid()->get_Volume(), 60, 1e-9);
}

// What others are made of: a floor with a hole, a roof, a door.
TEST_F(WallInParts, OtherElementsAreDividedToo) {
  Ref<Floor> floor;
  Ref<FamilyInstance> door;
  changed([&] {
    floor = document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), false);
    // The hole is 5 by 2.5, which leaves 187.5 of the floor's 200 in area. Parts that ignored it
    // would add up to more than the floor's own volume.
    document->get_Create()->NewOpening(floor, loopOf({{2, 2, 0}, {7, 2, 0}, {7, 4.5, 0}, {2, 4.5, 0}}), true);
    door = newDoor(wall, XYZ(5, 0, 0));
  });
  changed([&] { PartUtils::CreateParts(document, {floor->get_Id(), door->get_Id()}); });
  double sum = 0;
  for (ElementId id : partsOf(floor)) sum += volume(id);
  EXPECT_NEAR(sum, floor->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(), 1e-9);
  EXPECT_EQ(partsOf(door).size(), 1u);

  Transaction t(document, "refused");
  t.Start();
  // A level, a type, the invalid id and an id that no element has: each must be refused by itself.
  for (ElementId id : {level->get_Id(), wallType->get_Id(), ElementId(), ElementId(999999)})
    EXPECT_THROW(PartUtils::CreateParts(document, {id}), ArgumentException) << id.get_IntegerValue();
  EXPECT_THROW(PartUtils::CreateParts(document, {}), ArgumentException);
}

// A wall takes its foot out of a floor. What joins that wall changes it, and so the floor's parts.
TEST_F(WallInParts, ThoseOfACutElementKnowWhatCutsIt) {
  // The cutter stands within the floor's outline and starts 0.5 below the level, so that its foot
  // reaches into the floor.
  const auto create = document->get_Create();
  Ref<Wall> cutter;
  Ref<Floor> floor;
  changed([&] {
    floor = create->NewFloor(loopOf({{0, 30, 0}, {20, 30, 0}, {20, 50, 0}, {0, 50, 0}}), false);
    cutter = create->NewWall(Line::get_Bound({5, 32, 0}, {5, 40, 0}), wallType, level, 10, -0.5, false, false);
  });
  changed([&] { SolidSolidCutUtils::AddCutBetweenSolids(document, floor, cutter); });
  changed([&] { PartUtils::CreateParts(document, {floor->get_Id()}); });
  // Compares the sum of the parts with the floor's own volume and returns the latter, so that it
  // can be compared across changes.
  const auto isWhole = [&] {
    double sum = 0;
    for (ElementId id : partsOf(floor)) sum += volume(id);
    const double whole = floor->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble();
    EXPECT_NEAR(sum, whole, 1e-9);
    return whole;
  };
  const double before = isWhole();
  // This wall runs through the point where the cutter ends, at 5, 40, and is never set to cut the
  // floor itself. Joining it alters the end of the cutter, and by that what is taken out of the
  // floor.
  changed([&] { create->NewWall(Line::get_Bound({0, 40, 0}, {10, 40, 0}), wallType, level, 10, -0.5, false, false); });
  // The volume must differ, or the parts would have had nothing to follow; isWhole checks once
  // more that they did.
  EXPECT_NE(isWhole(), before);
}

// The panels beside it grow together, and all others are the ones that they were.
TEST_F(WallInParts, PanelsStayWhenAGridGoes) {
  // Only the middle layer is divided here. Grids at 4, 8, 12 and 16 make 5 panels of it, each 4
  // wide.
  const ElementId layer = partsOf(wall)[1];
  std::vector<ElementId> grids;
  changed([&] {
    for (const double x : {4., 8., 12., 16.})
      grids.push_back(document->get_Create()->NewGrid(Line::get_Bound({x, -5, 0}, {x, 5, 0}))->get_Id());
    PartUtils::DivideParts(document, {layer}, grids, {}, ElementId());
  });
  // Finds a panel by place and not by its position in the list, which may change. The bounds are
  // exclusive, so x must lie inside a panel: on a grid line none is found and the invalid id comes
  // back.
  const auto panelAt = [&](double x) {
    for (const ElementId id : partsOf(part(layer)))
      if (const auto box = part(id)->get_BoundingBox(nullptr); box->get_Min().get_X() < x && x < box->get_Max().get_X())
        return id;
    return ElementId();
  };
  const ElementId first = panelAt(2), last = panelAt(18);
  // Without the grid at 8, the panels from 4 to 8 and from 8 to 12 become one that is 8 wide, and
  // 5 panels become 4. The outer two must keep their ids.
  changed([&] { document->Delete(grids[1]); });
  EXPECT_EQ(partsOf(part(layer)).size(), 4u);
  EXPECT_EQ(panelAt(2), first);
  EXPECT_EQ(panelAt(18), last);
  EXPECT_NEAR(volume(panelAt(8)), 8 * 0.3 * 10, 1e-9);
  // The grid at 16 bounded the last panel, which now reaches from 12 to 20.
  changed([&] { document->Delete(grids[3]); });
  EXPECT_NEAR(volume(panelAt(18)), 8 * 0.3 * 10, 1e-9);
  EXPECT_EQ(panelAt(2), first);
  // One undo for each of the two deletions. All 5 panels are back, and the last has its old id
  // again.
  ASSERT_TRUE(document->native().undo() && document->native().undo());
  EXPECT_EQ(partsOf(part(layer)).size(), 5u);
  EXPECT_EQ(panelAt(18), last);
}

// A wider wall in the same place takes some of it, and gives it back.
TEST_F(WallInParts, PiecesComeBackWithTheirLayer) {
  // Both walls are 0.5 thick and their lines are only 0.056 apart, so they overlap along their
  // whole length.
  const auto [own, other] = changed([&] {
    return std::pair(newWall({0, 50, 0}, {20, 50, 0}), newWall({0, 50.056, 0}, {20, 50.056, 0}));
  });
  const Ref<WallType> wide = changed([&] {
    const auto type = as<WallType>(wallType->Duplicate("Wide"));
    type->SetCompoundStructure(CompoundStructure::CreateSimpleCompoundStructure({
        New<CompoundStructureLayer>(0.25, MaterialFunctionAssignment::Finish1, ElementId()),
        New<CompoundStructureLayer>(0.5, MaterialFunctionAssignment::Structure, ElementId()),
        New<CompoundStructureLayer>(0.25, MaterialFunctionAssignment::Finish2, ElementId()),
    }));
    return type;
  });
  changed([&] { PartUtils::CreateParts(document, {own->get_Id(), other->get_Id()}); });
  changed([&] {
    const auto grid = document->get_Create()->NewGrid(Line::get_Bound({8, 45, 0}, {8, 55, 0}));
    std::vector<ElementId> layers = partsOf(own);
    for (const ElementId id : partsOf(other)) layers.push_back(id);
    // One division holds the layers of both walls, so a change of either wall concerns it.
    PartUtils::DivideParts(document, layers, {grid->get_Id()}, {}, ElementId());
  });
  // First the other wall becomes 1.0 thick, then it returns to its old type. In both rounds the
  // pieces must add up to what is left of the first wall.
  for (const Ref<WallType>& type : {wide, wallType}) {
    changed([&] {
      own->set_WallType(wallType);
      other->set_WallType(type);
    });
    double sum = 0;
    for (const ElementId id : PartUtils::GetAssociatedParts(document, own->get_Id(), false, true)) sum += volume(id);
    EXPECT_NEAR(sum, own->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(), 1e-6);
  }
}

// The second placement is divided and the first must follow, since both are of one group type.
TEST_F(WallInParts, WhatIsDividedInOneGroupIsDividedInAll) {
  const auto create = document->get_Create();
  const auto members = New<ElementSet>();
  Ref<Group> group, other;
  changed([&] {
    members->Insert(newWall(XYZ(0, 40, 0), XYZ(20, 40, 0)));
    group = create->NewGroup(members);
    other = create->PlaceGroup(XYZ(10, 90, 0), group->get_GroupType());
  });
  // The member is fetched anew at each call, so that the count belongs to the wall that the group
  // holds now.
  const auto countOf = [&](const Ref<Group>& g) { return partsOf(g->get_Members()->get_Item(0)).size(); };
  changed([&] { PartUtils::CreateParts(document, {other->get_Members()->get_Item(0)->get_Id()}); });
  EXPECT_EQ(std::pair(countOf(group), countOf(other)), std::pair(3ul, 3ul));
  // Moving one placement must neither lose the parts nor make more of them.
  changed([&] { ElementTransformUtils::MoveElement(document, group->get_Id(), XYZ(0, 5, 0)); });
  EXPECT_EQ(std::pair(countOf(group), countOf(other)), std::pair(3ul, 3ul));
}

TEST_F(WallInParts, ManyWallsAreDividedAtOnce) {
  std::vector<ElementId> walls, parts;
  changed([&] {
    for (int i = 0; i < 1000; ++i) {
      // Rows of 40, with 30 from one start to the next and 10 between rows. Walls 20 long thus
      // leave gaps of 10 and do not join. Number 41, for example, starts at 30, 30.
      const XYZ at(30 * (i % 40), 20 + 10 * (i / 40), 0);
      walls.push_back(newWall(at, at + XYZ(20, 0, 0))->get_Id());
    }
  });
  changed([&] { PartUtils::CreateParts(document, walls); });
  for (ElementId id : walls)
    for (ElementId part : PartUtils::GetAssociatedParts(document, id, true, true)) parts.push_back(part);
  // 3 layers for each of the 1000 walls.
  ASSERT_EQ(parts.size(), 3000u);
  changed([&] {
    PartUtils::DivideParts(document, parts, {document->get_Create()->NewLevel(4)->get_Id()}, {}, ElementId());
  });
  double sum = 0;
  for (ElementId id : walls)
    for (ElementId part : PartUtils::GetAssociatedParts(document, id, false, true)) sum += volume(part);
  // Thickness 0.5, length 20 and height 20 make 200 for each wall. The height of 10 was set on the
  // fixture's own wall only.
  EXPECT_NEAR(sum, 1000 * 0.5 * 20 * 20, 1e-3);
  // Half of the walls go at once. Number 700 is among the rest and keeps its 3 layers and 6
  // pieces.
  changed([&] { document->Delete({walls.begin(), walls.begin() + 500}); });
  EXPECT_EQ(PartUtils::GetAssociatedParts(document, walls[700], true, true).size(), 9u);
}

// What is divided consists of one material each: a window would lose its glass.
TEST_F(TestModel, WhatMixesMaterialsIsNoSourceOfParts) {
  // The project document takes the place of the fixture's own, for the window type that is looked
  // up below.
  document = application->NewProjectDocument("Default");
  const auto wall = changed([&] {
    return document->get_Create()->NewWall(Line::get_Bound({}, {20, 0, 0}), first<WallType>(), first<Level>(), 10, 0,
                                           false, false);
  });
  Ref<FamilySymbol> type;
  // Types are found by name alone. Without a match, type stays null.
  document->native().each<eng::FamilySymbol>([&](const eng::FamilySymbol& e) {
    if (e.getName() == "60 x 48 in") type = wrap<FamilySymbol>(&e);
  });
  const auto window = changed([&] {
    return document->get_Create()->NewFamilyInstance({5, 0, 3}, type, wall, first<Level>(),
                                                     Structure::StructuralType::NonStructural);
  });
  // The wall can still be divided with the window in it; only the window itself is refused.
  EXPECT_TRUE(PartUtils::AreElementsValidForCreateParts(document, {wall->get_Id()}));
  EXPECT_FALSE(PartUtils::AreElementsValidForCreateParts(document, {window->get_Id()}));
}

}  // namespace
