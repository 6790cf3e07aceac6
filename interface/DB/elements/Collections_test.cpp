/*
 * Checks that a set of elements can still find, order and erase its members after one was deleted
 * from the document and another disposed.
 */
#include "interface/DB/elements/Collections.h"
#include <gtest/gtest.h>
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using TypedCollections = TestModel;

TEST_F(TypedCollections, ASetKeepsItsOrderWhenMembersDie) {
  Transaction t(document, "walls");
  t.Start();
  const auto set = New<ElementSet>();
  const Ref<Wall> walls[] = {newWall(), newWall(), newWall()};
  for (const auto& w : {walls[2], walls[0], walls[1]}) set->Insert(w);
  document->Delete({walls[1]->get_Id()});
  walls[0]->Dispose();
  EXPECT_TRUE(set->Contains(walls[1]) && set->Contains(walls[0]) && set->Contains(walls[2]));
  EXPECT_EQ(set->Erase(walls[1]), 1);
  // walls[2] was inserted first, yet the set begins with walls[0], so its order is not that of
  // insertion.
  EXPECT_EQ(*set->begin(), walls[0]);
}
