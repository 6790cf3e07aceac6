#include "interface/DB/elements/Collections.h"
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include <sstream>
#include "interface/testModel.h"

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
  EXPECT_EQ(*set->begin(), walls[0]);
}

struct ListedCollection {
  std::string item, collection, base;
};
static const ListedCollection families[] = {
#define FAMILY(item, collection, ...) {#item, #collection, #__VA_ARGS__},
#include "interface/core/vocabulary/collections.inc"
#undef FAMILY
};

// Sets and arrays of elements and shapes come into being with the class that they hold; all others are as listed, too.
TEST(CollectionFamilies, FollowTheirClasses) {
  std::ostringstream headers;
  for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCES "/interface"))
    if (file.path().extension() == ".h") headers << std::ifstream(file.path()).rdbuf();
  const std::string text = headers.str();
  const auto declares = [&](const std::string& name, const std::string& base) {
    return text.find("\nclass " + name + base) != std::string::npos;
  };
  EXPECT_EQ(std::size(families), 73u);
  for (const ListedCollection& f : families) {
    const bool itemExists = f.item == "double" || declares(f.item, " : ");
    const bool due = itemExists && (f.base.ends_with("ById>") || f.base.starts_with("TypedArray"));
    const bool asListed = declares(f.collection, " : public " + f.base + " {");
    EXPECT_TRUE(asListed || (!due && !declares(f.collection, " : "))) << f.collection;
  }
}
