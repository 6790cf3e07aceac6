#include "runtime/Records.h"
#include <gtest/gtest.h>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::ExtensibleStorage;

static std::string idBytes(std::initializer_list<int> ids) {
  return {reinterpret_cast<const char*>(ids.begin()), ids.size() * sizeof(int)};
}
static std::vector<int> idsOf(const ESEntity& entity) {
  std::vector<int> ids;
  entity.readIds([&](ElementId id) { ids.push_back(id.get_IntegerValue()); });
  return ids;
}

struct Records : testing::Test {
  ESEntity inner, outer;
  void SetUp() override {
    inner.schema = Guid("00000000-0000-0000-0000-000000000001");
    inner.values = {{{ContainerType::Array, ItemType::ElementId}, idBytes({7, -1, 8})}};
    outer.schema = Guid("00000000-0000-0000-0000-000000000002");
    std::string map;
    for (const char* key : {"a", "b"}) {
      putText(map, key);
      putText(map, toBytes(inner));
    }
    outer.values = {{{ContainerType::Map, ItemType::Entity, ItemType::String}, map},
                    {{ContainerType::Map, ItemType::Int, ItemType::ElementId}, idBytes({9, 7})}};
  }
};

TEST_F(Records, NameElementsAtAnyDepth) {
  EXPECT_EQ(idsOf(outer), (std::vector<int>{7, 8, 7, 8, 9}));
  ESEntity mapped = outer;
  mapped.mapIds([](ElementId id) {
    return id == ElementId(7) ? ElementId(70) : id == ElementId(9) ? ElementId() : id;
  });
  EXPECT_EQ(idsOf(mapped), (std::vector<int>{70, 8, 70, 8}));
  EXPECT_EQ(*mapped.values[1].bytes, idBytes({-1, 7})) << "numbers are no ids";
  EXPECT_EQ(idsOf(outer).size(), 5u) << "copies share their values until one changes";
  mapped = outer;
  mapped.mapIds([](ElementId id) { return id; });
  EXPECT_TRUE(mapped.values[0].bytes.isSameAs(outer.values[0].bytes));
}

TEST_F(Records, OfDamagedFilesNeverLeadAstray) {
  const std::string good = toBytes(outer);
  const auto use = [&](const std::string& bytes) {
    ESEntity entity = entityFrom(bytes);
    idsOf(entity);
    isDeeper(bytes, kDeepestEntity);
    std::size_t before = 0, after = 0;
    for (const ESValue& v : entity.values) before += v.bytes->size();
    entity.mapIds([](ElementId) { return ElementId(1); });
    for (const ESValue& v : entity.values) after += v.bytes->size();
    EXPECT_EQ(before, after);
  };
  EXPECT_EQ(toBytes(entityFrom(good)), good);
  for (std::size_t i = 0; i < good.size(); ++i) {
    use(good.substr(0, i));
    for (const int other : {0, 1, 13, 127, 128, 255}) {
      std::string bad = good;
      bad[i] = char(other);
      use(bad);
    }
  }
}

TEST_F(Records, DeepOnesAreFollowedOnlyAsFarAsWeWriteThem) {
  for (int i = 0; i < 5000; ++i) {  // a file may hold more
    std::string item;
    putText(item, toBytes(inner));
    inner.values = {{{ContainerType::Simple, ItemType::Entity}, item}};
  }
  EXPECT_TRUE(isDeeper(toBytes(inner), kDeepestEntity));
  EXPECT_TRUE(idsOf(inner).empty());
}
