/*
 * Checks that the lists by class shed most ids of removed walls, and that the lists by class and
 * category name the same walls in the same order once an undo brings them back. The single test
 * makes 600 walls, removes most of them, and later removes the rest by way of their type. Each
 * change is a transaction of its own, so one undo takes back one change.
 */
#include "engine/document/ElementTable.h"
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

struct Tables : Model {
  std::vector<ElementId> listed(const ARuntimeClass& c) {
    std::vector<ElementId> ids;
    for (const Arr<ElementId>* list : document.elements().listsOf(c)) ids.insert(ids.end(), list->begin(), list->end());
    return ids;
  }
};

TEST_F(Tables, NobodyLooksThroughTheDeadAndTheyCanComeBack) {
  constexpr int many = 600;
  const auto change = [&](auto f) {
    Transaction t(document);
    t.start();
    f();
    EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  };
  std::vector<ElementId> walls;
  change([&] {
    for (int i = 0; i < many; ++i) walls.push_back(wall(i + 1));
  });
  const auto expectAll = [&] {
    const auto alive = [&](std::vector<ElementId> ids) {
      std::erase_if(ids, [&](ElementId id) { return !document.find<VWall>(id); });
      return ids;
    };
    EXPECT_TRUE(alive(listed(classOf<VWall>())) == walls);
    EXPECT_TRUE(alive(ElementTable::merge(document.elements().listsOf(BuiltInCategory::OST_Walls))) == walls);
    EXPECT_EQ(document.users<&Element::typeId>(type).size(), walls.size());
  };
  expectAll();
  change([&] { document.remove({walls.begin() + 10, walls.end()}); });
  // Ten walls live on, so less than 300 entries means that over half of the 600 were dropped; some
  // dead ones may remain.
  EXPECT_LT(listed(classOf<VWall>()).size(), 300u);
  const ElementId later = walls.back();
  change([&] { walls.push_back(wall(7)); });
  EXPECT_LT(later, walls.back());
  // This undo takes back the added wall, the next one the removal of 590.
  document.undo();
  walls.pop_back();
  document.undo();
  expectAll();
  change([&] { document.remove({type}); });  // and all walls with it
  EXPECT_LT(listed(classOf<VWall>()).size(), 300u);
  document.undo();
  expectAll();
}
