/*
 * Checks how names are trimmed, refused, numbered onwards and kept apart. Trimming, refusal and
 * number width need only strings; the other tests open a transaction on the fixture's document and
 * create, rename, copy or remove levels in it. They ask for no regeneration between those steps,
 * so a name has to count as taken or free from the moment it is written.
 */
#include "engine/document/names.h"
#include <gtest/gtest.h>
#include "engine/parameters/parameters.h"
#include "engine/testing/testModel.h"

using namespace Vantrel::Engine;

TEST(Names, BlanksOfEveryScriptAreTrimmed) {
  EXPECT_EQ(trimmed(" \t a b\u00A0\u3000 \n"), "a b");
  EXPECT_EQ(trimmed("\u3000\u3000"), "");
  // In UTF-8 this letter is the bytes C3 A0 and the no-break space C2 A0, so trimming byte by byte
  // would cut the letter in half.
  EXPECT_EQ(trimmed("\u00e0"), "\u00e0") << "its last byte is that of a blank";
}

TEST(Names, WhatIsNoName) {
  // Gives the message of the exception, or an empty text when the name is accepted.
  const auto refusal = [](const char* name) -> std::string {
    try {
      validateNameString(name, "typeName");
    } catch (const ArgumentException& x) { return x.get_Message(); }
    return "";
  };
  EXPECT_EQ(refusal("Basic wall"), "");
  EXPECT_EQ(refusal(" "), "The value cannot be empty.\nParameter name: typeName");
  for (const char* name : {"a\\", ":", "{", "}", "[", "]", "|", ";", "<", ">", "?", "`", "~b"})
    EXPECT_EQ(refusal(name),
              "The name cannot contain these prohibited chars-\"\\ : { } [ ] | ; < > ? ` ~\".\n"
              "Parameter name: typeName")
        << name;
}

struct NewNames : Model {};

TEST_F(NewNames, NobodyGetsOneThatWasGivenJustBefore) {
  Transaction t(document, "change");
  t.start();
  const auto nameOf = [&](ElementId id) { return at<Level>(id).name; };
  const ElementId first = Level::create(document, 10), second = Level::create(document, 20);
  EXPECT_EQ(nameOf(first) + ", " + nameOf(second), "Level 1, Level 2");
  assignName(at<Level>(first), "Level 3");  // nothing is renewed meanwhile
  ASSERT_EQ(setParameterValue(at<Level>(level), BuiltInParameter::DATUM_TEXT, std::string("Level 4")), Err::None);
  // The first level gave up "Level 1" when it was renamed, so that is free. After it 2, 3 and 4
  // are held by second, first and the fixture's level, which leaves 5.
  EXPECT_EQ(nameOf(Level::create(document, 30)), "Level 1");
  EXPECT_EQ(nameOf(Level::create(document, 40)), "Level 5");
}

TEST_F(NewNames, CopiesGoOnWhereAllBeforeAreTaken) {
  Transaction t(document, "change");
  t.start();
  std::vector<ElementId> levels;
  for (const char* name : {"1", "2", "3", "5", "A"}) levels.push_back(make<Level>([&](Level& l) { l.name = name; }));
  const auto namesOfCopies = [&] {
    std::string all;
    for (const ElementId id : document.copy(levels)) {
      makeNameUnique(at<Level>(id));
      all += at<Level>(id).name + ", ";
    }
    return all;
  };
  // Each copy goes on from its own name: "1" passes 2 and 3 and gets 4, "2" passes 3, 4 and 5 and
  // gets 6, and "A", which has no number, starts with 2.
  EXPECT_EQ(namesOfCopies(), "4, 6, 7, 8, A 2, ");
  EXPECT_EQ(namesOfCopies(), "9, 10, 11, 12, A 3, ");
  document.remove({levels[1]});
  levels = {levels[0]};
  EXPECT_EQ(namesOfCopies(), "2, ") << "it is free again";
}

TEST_F(NewNames, NumbersStayAsWideAsTheyWere) {
  // Every name counts as free here, so the result is the plain successor.
  const auto after = [](const char* name) { return nextName(name, [](const std::string&) { return true; }); };
  for (const auto& [name, next] : {std::pair("P-01", "P-02"), {"P-09", "P-10"}, {"A-099", "A-100"}, {"A101", "A102"}})
    EXPECT_EQ(after(name), next);
}

TEST_F(NewNames, GapsAreFilledFirst) {
  Transaction t(document, "change");
  t.start();
  const auto add = [&] { return Level::create(document, 10); };
  const auto nameOf = [&](ElementId id) { return at<Level>(id).name; };
  std::vector<ElementId> made;
  for (int i = 0; i < 6; ++i) made.push_back(add());  // Level 1 to 6
  // Indices 2 and 4 are Level 3 and Level 5.
  document.remove({made[2], made[4]});
  for (const char* next : {"Level 3", "Level 5", "Level 7"}) EXPECT_EQ(nameOf(add()), next);
  t.rollBack();
  t.start();
  EXPECT_EQ(nameOf(add()), "Level 1");
  EXPECT_EQ(nameOf(add()), "Level 2") << "a number that nobody has any more is free again";
}

TEST_F(NewNames, OneIsTakenAsSoonAsItIsWritten) {
  Transaction t(document, "change");
  t.start();
  const ElementId first = Level::create(document, 10), second = Level::create(document, 20);
  for (const char* name : {"Attic", "Roof"}) {  // twice in one step
    document.edit(at<Level>(second))->name = name;
    EXPECT_FALSE(isNameFree(at<Level>(first), name));
  }
  EXPECT_TRUE(isNameFree(at<Level>(first), "Attic"));
}
