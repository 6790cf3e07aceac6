/*
 * Tests entities with nested ids, with values written in mixed order, with damaged bytes and with
 * too many levels. The fixture builds an entity that holds another one twice, and the tests read
 * it back through the public functions. Copies are compared along the way, because entities share
 * their values and a write must not show in another copy.
 */
#include "runtime/storage/Records.h"
#include <gtest/gtest.h>
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::ExtensibleStorage;

static std::string idBytes(std::initializer_list<int> ids) {
  // Relies on an ElementId having the same bytes as an int.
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
    // The -1 is there to be passed over: readIds() reports 7 and 8 only.
    inner.set(0, {{ContainerType::Array, ItemType::ElementId}, idBytes({7, -1, 8})});
    outer.schema = Guid("00000000-0000-0000-0000-000000000002");
    std::string map;
    for (const char* key : {"a", "b"}) {
      putText(map, key);
      putText(map, toBytes(inner));
    }
    // Place 1 is written first, which leaves an empty value at place 0 for the next call to
    // replace.
    outer.set(1, {{ContainerType::Map, ItemType::Int, ItemType::ElementId}, idBytes({9, 7})});
    outer.set(0, {{ContainerType::Map, ItemType::Entity, ItemType::String}, map});
  }
};

TEST_F(Records, NameElementsAtAnyDepth) {
  // Both copies of inner come first, as they stand at place 0, then key 9 of place 1. Its value 7
  // is an Int and does not count.
  EXPECT_EQ(idsOf(outer), (std::vector<int>{7, 8, 7, 8, 9}));
  ESEntity mapped = outer;
  mapped.mapIds([](ElementId id) {
    // 9 becomes the default id, which is negative and so drops out of the list below.
    return id == ElementId(7) ? ElementId(70) : id == ElementId(9) ? ElementId() : id;
  });
  EXPECT_EQ(idsOf(mapped), (std::vector<int>{70, 8, 70, 8}));
  EXPECT_EQ(mapped.get(1).bytes, idBytes({-1, 7})) << "numbers are no ids";
  EXPECT_EQ(idsOf(outer).size(), 5u) << "copies share their values until one changes";
  mapped = outer;
  mapped.mapIds([](ElementId id) { return id; });
  EXPECT_TRUE(mapped.values.isSameAs(outer.values));
}

TEST(Record, KeepsItsValuesInTheirPlaces) {
  ESEntity record;
  constexpr ESType text{ContainerType::Array, ItemType::Byte};
  std::vector<std::string> expected(4);
  // The first write, to place 2, creates two gaps. Later ones fill these, append, and replace
  // values by longer, shorter and empty ones.
  for (const auto& [place, value] : std::initializer_list<std::pair<int, std::string>>{
           {2, "two"}, {0, "zero"}, {2, "2"}, {3, "three"}, {1, "one and a half"}, {0, ""}, {3, "3"}, {1, ""}}) {
    const ESEntity copy = record;  // writing leaves it alone
    const std::string before = toBytes(copy);
    record.set(place, {text, value});
    expected[place] = value;
    for (int i = 0; i < 4; ++i) EXPECT_EQ(record.get(i).bytes, expected[i]);
    EXPECT_EQ(toBytes(copy), before);
  }
  EXPECT_EQ(record.get(4).type, ESType());
}

TEST_F(Records, OfDamagedFilesNeverLeadAstray) {
  const std::string good = toBytes(outer);
  const auto use = [&](const std::string& bytes) {
    ESEntity entity = entityFrom(bytes);
    // The results of these two calls do not matter, only that they return.
    idsOf(entity);
    isDeeper(bytes, kDeepestEntity);
    const std::size_t before = entity.values->size();
    entity.mapIds([](ElementId) { return ElementId(1); });
    // Ids are replaced in place, so the size stays even if the bytes are damaged.
    EXPECT_EQ(entity.values->size(), before);
    // Place 2 lies just behind the values of the good entity. In a damaged one, gaps may have to
    // be filled or an unreadable rest replaced first.
    entity.set(2, {{ContainerType::Simple, ItemType::Bool}, "1"});
    EXPECT_EQ(entity.get(2).bytes, "1");
  };
  EXPECT_EQ(toBytes(entityFrom(good)), good);
  // Cuts the bytes at each position and also puts six other values there, so type bytes, lengths
  // and contents are all hit.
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
  for (int i = 0; i < Vantrel::rounds(5000); ++i) {  // a file may hold more
    std::string item;
    putText(item, toBytes(inner));
    // Wraps the entity in itself. The only value is replaced each time, so the ids end up at the
    // innermost level, where readIds() no longer gets.
    inner.set(0, {{ContainerType::Simple, ItemType::Entity}, item});
  }
  EXPECT_TRUE(isDeeper(toBytes(inner), kDeepestEntity));
  EXPECT_FALSE(inner.isPossible());
  EXPECT_TRUE(idsOf(inner).empty());
}
