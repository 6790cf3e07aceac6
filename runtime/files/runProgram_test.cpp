/*
 * Runs small system programs to check arguments, exit codes, error output and long output.
 */
#include "runtime/files/runProgram.h"
#include <gtest/gtest.h>

using Vantrel::runProgram;

TEST(Programs, GetTheirArgumentsAsTheyAre) {
  const std::string word = "a b; $(id) \"'*\n";
  // printf repeats its format for each argument, so the empty one shows as a second "|".
  EXPECT_EQ(runProgram({"printf", "%s|", word, ""}).output, word + "||");
  const auto failed = runProgram({"sh", "-c", "echo why >&2; exit 3"});
  EXPECT_EQ(failed.exitCode, 3);
  EXPECT_EQ(failed.errors, "why\n");
  EXPECT_EQ(runProgram({"no such program"}).exitCode, 127);
  EXPECT_EQ(runProgram({"sh", "-c", "kill -9 $$"}).exitCode, 127);
  EXPECT_EQ(runProgram({"head", "-c", "1000000", "/dev/zero"}).output.size(), 1'000'000u);
}
