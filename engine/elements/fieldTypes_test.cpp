/*
 * Writes a value to bytes through its FieldType and reads them back over an object that already
 * holds something else. The reader must use up all bytes, and the result must equal what was
 * written.
 */
#include "engine/elements/fieldTypes.h"
#include <gtest/gtest.h>
#include "foundation/kvx.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

struct Round {
  double radius = 1;
  static constexpr auto members() { return std::tuple(&Round::radius); }
};
struct Oblong {
  double width = 1, height = 2;
  static constexpr auto members() { return std::tuple(&Oblong::width, &Oblong::height); }
};

// What a file brings takes the place of the value with which the field begins, whatever that was.
template<class T> static void expectBack(const T& value, T first) {
  const FieldType& type = fieldType<T>();
  Writer w;
  type.write(&value, w);
  if (type.size) { EXPECT_EQ(w.bytes().size(), type.size) << "a file would cut it off"; }
  Reader r(w.bytes());
  type.read(&first, r);
  EXPECT_TRUE(r.done());
  EXPECT_TRUE(type.equal(&value, &first));
}

TEST(FieldTypes, GiveBackWhatWasWritten) {
  using Profile = std::variant<Round, Oblong>;
  expectBack<Profile>(Oblong{3, 4}, Round{});
  expectBack<Profile>(Round{5}, Oblong{});
  Arr<double> sizes, usual;
  sizes.appendOne(2);
  for (const double size : {1, 2, 3}) usual.appendOne(size);
  expectBack(sizes, usual);
  // An empty array is read over three entries, and none of them may remain.
  expectBack({}, usual);
  kvx::map<int, double> lengths, first;
  lengths[1] = 2;
  // Key 1 is in both maps with different values and key 2 only here, so reading must overwrite the
  // one and drop the other.
  first[1] = 3;
  first[2] = 4;
  expectBack(lengths, first);
}
