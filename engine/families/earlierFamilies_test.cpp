/*
 * Writes parameter rows in the earlier layout, has the Family class read them back as the field
 * "params", and checks how they were split into parameters and formulas. The stored row repeats
 * the layout that the reader expects, so both must list the same members in the same order.
 */
#include <gtest/gtest.h>
#include "engine/application/TarsilApplication.h"
#include "engine/elements/addClasses.h"
#include "engine/families/Family.h"
#include "engine/families/Formula.h"

using namespace Vantrel::Engine;

struct StoredRow {  // as files of earlier versions have it
  ElementId id;
  bool isInstance = false;
  Formula formula{};
  static constexpr auto members() { return std::tuple(&StoredRow::id, &StoredRow::isInstance, &StoredRow::formula); }
};

TEST(EarlierFamilies, KeepTheirParametersAndFormulas) {
  const TarsilApplication host;  // knows all classes
  const ElementId given(7), derived(8), width(BuiltInParameter::FAMILY_WIDTH_PARAM);
  Formula twice;
  // A single step 'p' names a parameter, so this formula just yields the value of given.
  twice.appendOne({'p', 0, {}, given});
  Vantrel::Arr<StoredRow> rows;
  for (const StoredRow& row : {StoredRow{given, true}, {derived, false, twice}, {width, false, twice}, {ElementId()}})
    rows.appendOne(row);
  Vantrel::Writer w;
  fieldType<Vantrel::Arr<StoredRow>>().write(&rows, w);
  Vantrel::Reader r(w.bytes());
  const Vantrel::Owner<Element> family = classOf<Family>().create();
  classOf<Family>().readEarlier(*family, "params", r);
  const auto& read = static_cast<const Family&>(*family);
  // Of four rows two remain here: width is built in and keeps only its formula, and the row with
  // an empty id is dropped.
  EXPECT_EQ(read.params.size(), 2);
  EXPECT_TRUE(read.isInstanceParam(given) && !read.isInstanceParam(derived));
  EXPECT_TRUE(!read.isDeterminedByFormula(given) && read.isDeterminedByFormula(derived) &&
              read.isDeterminedByFormula(width));
}
