/*
 * Tests labels, which tie the number of members of an array to an integer parameter of its family.
 * The arrays are built and labelled in a family document, which is then loaded into the project,
 * where changing the type's parameter must change the shape. One test counts boards a fixed step
 * apart, the other boards that share a fixed height.
 */
#include "engine/families/FamilySymbol.h"
#include "engine/solids/graphics.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Exceptions;

using Shelves = FamilyModel;

// Boards of 4 cubic feet: 3 of them in one type, 8 in the other.
TEST_F(Shelves, HaveAsManyBoardsAsTheirTypeSays) {
  const Ref<Document> shelf = newFamily("Shelf");
  const Ref<FamilyManager> manager = shelf->get_FamilyManager();
  Ref<LinearArray> row;
  Ref<FamilyParameter> boards;
  in(shelf, [&] {
    manager->NewType("Usual");
    boards = manager->AddParameter("Boards", PG_GEOMETRY, ParameterType::Integer, false);
    // With false the vector is the step from one member to the next, so the boards start at
    // heights 0, 2 and 4.
    row = shelf->Array(box(shelf, true, {0, 0, 0}, {4, 1, 0}), 3, false, {0, 0, 2});
    EXPECT_FALSE(row->get_Label());
    const auto width = manager->AddParameter("Width", PG_GEOMETRY, ParameterType::Length, false);
    EXPECT_EQ(thrownBy<ArgumentException>([&] { row->set_Label(width); }).get_Message(),
              "The family parameter's ParameterType is not ParameterType.Integer.");
    // Labelling leaves the array alone and writes its present count, 3, into the current type.
    row->set_Label(boards);
    EXPECT_EQ(manager->get_CurrentType()->AsInteger(boards), 3) << "as many as there are";
    manager->NewType("High");
    manager->Set(boards, 8);
    EXPECT_EQ(row->get_NumMembers(), 8);
    // One member is too few for an array, so the family refuses the value and keeps its 8 boards.
    EXPECT_THROW(manager->Set(boards, 1), InvalidOperationException);
    EXPECT_EQ(row->get_NumMembers(), 8);
  });
  EXPECT_EQ(row->get_Label()->get_Id(), boards->get_Id());
  const Ref<Family> family = changed([&] { return shelf->LoadFamily(document); });
  const auto volumeOf = [&](const char* name) {
    return eng::geo::volumeOf(*document->native().at<eng::FamilySymbol>(type(family, name)->get_Id()).getRep());
  };
  // Boards are 1 high and 2 apart, so they don't overlap and their volumes simply add up: 12 and
  // 32.
  EXPECT_NEAR(volumeOf("Usual"), 3 * 4, 1e-9);
  EXPECT_NEAR(volumeOf("High"), 8 * 4, 1e-9);
  // Unlike in the family, the project accepts the 1, and the type is left without boards.
  changed([&] { EXPECT_TRUE(type(family, "High")->get_Parameter("Boards")->Set(1)); });
  EXPECT_EQ(volumeOf("High"), 0) << "no array has that many";
  in(shelf, [&] {
    // Without the label the parameter no longer drives the array, so 5 leaves the 8 boards as they
    // are.
    row->set_Label(nullptr);
    manager->Set(boards, 5);
    EXPECT_EQ(row->get_NumMembers(), 8);
  });
  changed([&] {
    const auto copies = document->Array(newWall({0, 0, 0}, {9, 0, 0}), 3, false, {0, 9, 0});
    EXPECT_FALSE(copies->get_Label());
    // boards also belongs to another document, but the kind of document is checked first, so this
    // is the message that comes.
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { copies->set_Label(boards); }).get_Message(),
              "BaseArray only can be labled in family document.");
  });
}

// Their last member stays where it is, so the others move up: boards of the family itself, and components in it.
TEST_F(Shelves, FillTheSameHeightWithMoreBoards) {
  for (const bool areComponents : {false, true}) {
    SCOPED_TRACE(areComponents);
    const Ref<Document> shelf = newFamily(areComponents ? "Rack" : "Shelf");
    const Ref<FamilyManager> manager = shelf->get_FamilyManager();
    Ref<FamilyParameter> boards;
    in(shelf, [&] {
      manager->NewType("Usual");
      boards = manager->AddParameter("Boards", PG_GEOMETRY, ParameterType::Integer, false);
      Ref<Element> board;
      if (areComponents) {
        const Ref<Document> drawn = newFamily("Board");
        in(drawn, [&] { box(drawn, true, {0, 0, 0}, {4, 1, 0}); });
        const Ref<Family> loaded = drawn->LoadFamily(shelf);
        board = shelf->get_FamilyCreate()->NewFamilyInstance({}, *loaded->get_Symbols()->begin(),
                                                             StructuralType::NonStructural);
      } else board = box(shelf, true, {0, 0, 0}, {4, 1, 0});
      // With true the vector reaches the last member: 3 boards start at 0, 6 and 12, and 5 at 0,
      // 3, 6, 9 and 12.
      const auto row = shelf->Array(board, 3, true, {0, 0, 12});
      row->set_Label(boards);
      manager->Set(boards, 5);
      EXPECT_EQ(row->get_NumMembers(), 5);
    });
    Ref<FamilyInstance> placed;
    changed([&] { placed = place(*shelf->LoadFamily(document)->get_Symbols()->begin(), {}); });
    // Even 12 boards are 12 / 11, about 1.09, apart and only 1 high, so they don't overlap and the
    // volume is 48. The top stays at 12 + 1 = 13.
    for (const int count : {5, 3, 12}) {
      changed([&] { placed->get_Symbol()->get_Parameter("Boards")->Set(count); });
      EXPECT_NEAR(volume(placed), 4 * count, 1e-9);
      EXPECT_NEAR(placed->get_BoundingBox(nullptr)->get_Max().get_Z(), 13, 1e-9);
    }
  }
}
