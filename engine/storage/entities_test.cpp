/*
 * Writes a record in the layout of the first files, reads it as an ESEntity, then writes and reads
 * that once more. Both readings must hold the same schema and values.
 */
#include "engine/storage/entities.h"
#include <gtest/gtest.h>
#include "engine/elements/fieldTypes.h"

using namespace Vantrel;
using namespace Vantrel::Tarsil::DB::ExtensibleStorage;

// A record as the first files have it: each value on its own.
struct FirstEntity {
  Tarsil::Guid schema;
  Arr<ESEntity::Loose> values;
  static constexpr auto members() { return std::tuple(&FirstEntity::schema, &FirstEntity::values); }
};

TEST(Records, OfTheFirstFilesAreRead) {
  const ESType text{ContainerType::Simple, ItemType::String}, number{ContainerType::Simple, ItemType::Int};
  FirstEntity first{Tarsil::Guid(1, 2), {}};
  // The length is given because the text would otherwise end at its first zero byte.
  first.values.appendOne({number, std::string("\7\0\0\0", 4)});
  first.values.appendOne({});  // never set
  std::string oak;
  putText(oak, "oak");
  first.values.appendOne({text, oak});

  const auto reread = [](const auto& entity) {
    Writer w;
    Engine::write(w, entity);
    ESEntity read;
    Reader r(w.bytes());
    Engine::read(r, read);
    // Bytes left over would mean that the layout was misread.
    EXPECT_TRUE(r.done());
    return read;
  };
  const ESEntity now = reread(first), again = reread(now);
  for (const ESEntity& e : {now, again}) {
    EXPECT_EQ(e.schema, first.schema);
    EXPECT_EQ(e.get(0).bytes, *first.values[0].bytes);
    // A value never set keeps its place, so the text stays at 2.
    EXPECT_EQ(e.get(1).type, ESType());
    EXPECT_EQ(e.get(2).type, text);
    EXPECT_EQ(e.get(2).bytes, oak);
    EXPECT_TRUE(e.loose.empty());
  }
}
