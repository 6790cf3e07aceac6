/*
 * Checks which names are accepted, that odd texts still become acceptable names, and that names
 * which become equal are told apart by numbers.
 */
#include "runtime/files/fileName.h"
#include <gtest/gtest.h>
#include <set>
#include <string>

TEST(FileNames, LeadToNoOtherFolder) {
  for (const char* name : {"House.pdf", "Süd {3D}", "a..b", ".hidden", " "})
    EXPECT_TRUE(Vantrel::isFileName(name)) << name;
  for (const char* name : {"", ".", "..", "../House", "a/b", "a\\b", "C:", "a\nb", "a\x7F", "what?", "\xFF"})
    EXPECT_FALSE(Vantrel::isFileName(name)) << name;
  // The length is given because a plain literal would end at the zero byte and pass as "a".
  EXPECT_FALSE(Vantrel::isFileName(std::string("a\0b", 3)));
  EXPECT_FALSE(Vantrel::isFileName(std::string(256, 'a')));
}

TEST(FileNames, AreMadeOfTexts) {
  using Vantrel::toFileName;
  EXPECT_EQ(toFileName("Level 1: Plan/Süd"), "Level 1- Plan-Süd");
  // The last text begins 300 characters and ends none, so toFileName takes bytes away until only
  // "a" is left.
  for (const std::string& text : {std::string(), std::string(".."), std::string("../x"), std::string("a\0b", 3),
                                  std::string(1000, 'a'), "a" + std::string(300, '\xC3')})
    EXPECT_TRUE(Vantrel::isFileName(toFileName(text))) << text;
}

// "Stair 1/2", "Stair 1:2" and "Stair 1-3" are three views.
TEST(FileNames, KeepTheNumbersInThem) {
  // Both "Stair 1/2" and "Stair 1:2" become "Stair 1-2", so the second gets " (2)". The last text
  // finds both taken and gets " (3)".
  std::set<std::string> taken;
  for (const char* name : {"Stair 1/2", "Stair 1:2", "Stair 1-3", "Stair 1/2"})
    taken.insert(Vantrel::toFreeFileName(Vantrel::toFileName(name),
                                         [&](const std::string& free) { return !taken.contains(free); }));
  EXPECT_EQ(taken, (std::set<std::string>{"Stair 1-2", "Stair 1-2 (2)", "Stair 1-2 (3)", "Stair 1-3"}));
}
