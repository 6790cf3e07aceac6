#include "runtime/files/replaceFile.h"
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include "runtime/Exceptions.h"

// A network drive that cannot do this or that. The program's own functions stand before those of the system.
static int refusal = 0;  // the error that they give; 0: they work
static bool onlyFolders = false;
static bool refuses() {
  if (refusal != 0) errno = refusal;
  return refusal != 0;
}
extern "C" {
int flock(int file, int operation) noexcept {
  return refusal != EIO && refuses() ? -1 : int(::syscall(SYS_flock, file, operation));
}
int fchmod(int file, mode_t mode) noexcept { return refuses() ? -1 : int(::syscall(SYS_fchmod, file, mode)); }
int fsync(int file) {
  struct stat state;
  const bool isFolder = ::fstat(file, &state) == 0 && S_ISDIR(state.st_mode);
  return (isFolder || !onlyFolders) && refuses() ? -1 : int(::syscall(SYS_fsync, file));
}
}

using namespace Vantrel;

TEST(ReplaceFile, ANetworkDriveNeedNotDoAllThatADiskCan) {
  const std::string path = testing::TempDir() + "replaced-" + std::to_string(getpid());
  const auto write = [&](const char* text, Existing existing = Existing::Replaced) {
    return replaceFile(
        path, [&](auto& fresh) { std::ofstream(fresh) << text; }, existing);
  };
  const auto found = [&] {
    std::string word;
    std::ifstream(path) >> word;
    return word;
  };
  EXPECT_TRUE(write("old"));
  for (const int error : {ENOLCK, ENOTSUP, ENOSYS, EINVAL}) {
    refusal = error;
    EXPECT_TRUE(write(std::to_string(error).c_str())) << error;
    EXPECT_EQ(found(), std::to_string(error));
    EXPECT_FALSE(write("other", Existing::Kept));
  }
  refusal = ENOLCK;  // nobody can tell what a program left behind when it was killed, but by its time
  for (const int hours : {-24, 24}) {
    std::ofstream(path + ".saving") << "half";
    std::filesystem::last_write_time(path + ".saving",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(hours));
    EXPECT_TRUE(write("whole")) << hours;
  }
  const auto losesItsPlace = [&] {  // to another program, which takes it for one that was left behind
    replaceFile(path, [&](auto& fresh) {
      std::ofstream(fresh) << "whole";
      std::filesystem::remove(fresh);
      std::ofstream(fresh) << "half";
    });
  };
  EXPECT_THROW(losesItsPlace(), Tarsil::Exceptions::FileAccessException);
  EXPECT_EQ(found(), "whole");
  std::filesystem::remove(path + ".saving");
  refusal = EIO;
  EXPECT_THROW(write("lost"), Tarsil::Exceptions::FileAccessException) << "that is no matter of what it can do";
  onlyFolders = true;
  EXPECT_TRUE(write("new")) << "the file is written, whatever the folder says";
  refusal = 0;
  EXPECT_EQ(found(), "new");
  std::filesystem::remove(path);
}
