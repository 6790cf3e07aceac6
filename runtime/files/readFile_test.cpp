/*
 * Takes one path through four states: missing, small, far too large and a pipe. Each but the small
 * file has to be refused.
 */
#include "runtime/files/readFile.h"
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include "runtime/Exceptions.h"

TEST(ReadFile, TakesNoMoreThanItsKindEverHolds) {
  const std::string path = testing::TempDir() + "read-" + std::to_string(getpid());
  const auto read = [&] { return Vantrel::readFile(path, 100); };
  EXPECT_THROW(read(), Vantrel::Tarsil::Exceptions::FileAccessException) << "there is none";
  std::ofstream(path) << std::string("a\0\nb", 4);
  EXPECT_EQ(read(), std::string("a\0\nb", 4));
  // The file grows to 20 GiB without data being written, so the size alone must lead to the
  // refusal.
  std::filesystem::resize_file(path, 20ull << 30);  // which no disk must have
  EXPECT_THROW(read(), Vantrel::Tarsil::Exceptions::FileAccessException);
  std::filesystem::remove(path);
  // Opening a pipe to read waits for a writer, so without the check of its kind this test would
  // hang.
  ASSERT_EQ(::mkfifo(path.c_str(), 0600), 0);
  EXPECT_THROW(read(), Vantrel::Tarsil::Exceptions::FileAccessException) << "nobody will write there";
  std::filesystem::remove(path);
}
