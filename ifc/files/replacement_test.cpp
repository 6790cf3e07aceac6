/*
 * Runs Replacement against real files in a folder that each test creates and removes again. The
 * write helper goes through open, flush, publish and close, and the tests then look at contents,
 * owners and the number of entries, which shows whether a draft was left. What needs a kill,
 * another user or a mount of its own happens in a forked child, so the test process keeps its
 * rights and its view of the file system.
 */
#include "ifc/files/replacement.h"
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sched.h>
#include <signal.h>
#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>

using namespace ifc;

namespace {

constexpr uid_t nobody = 65534;

struct Replacing : testing::Test {
  Replacing() { std::filesystem::create_directory(folder); }
  ~Replacing() override { std::filesystem::remove_all(folder); }

  // A file that is missing reads as an empty text, just like one without contents.
  static std::string contents(const std::string& path) {
    std::ostringstream all;
    all << std::ifstream(path).rdbuf();
    return all.str();
  }
  std::size_t count() const {
    const std::filesystem::directory_iterator all(folder);
    return std::distance(begin(all), end(all));
  }
  static bool write(const std::string& path, const std::string& text) {
    Replacement replacement;
    std::FILE* const file = replacement.open(path);
    if (!file) return false;
    std::fputs(text.c_str(), file);
    // publish works on the descriptor, so what the stream still buffers has to reach it first.
    const bool good = std::fflush(file) == 0 && replacement.publish(::fileno(file));
    std::fclose(file);
    return good;
  }
  // In a process of its own, which may become another user's. Answers how it ended.
  static int apart(const std::function<bool()>& work) {
    const pid_t child = ::fork();
    // _exit skips the destructors of the child's copy of the test, which would remove the folder
    // under the parent.
    if (child == 0) ::_exit(work() ? 0 : 1);
    int status = 0;
    ::waitpid(child, &status, 0);
    // This is the raw status: 0 only if work returned true, while an exit code has to be taken out
    // with WEXITSTATUS.
    return status;
  }

  const std::string folder = testing::TempDir() + "ifc_replacing_" + std::to_string(::getpid());
  // Built from folder, which therefore has to be declared before it.
  const std::string path = folder + "/house.ifc";
};

TEST_F(Replacing, FollowsLinksToWhatIsNotThereYet) {
  std::filesystem::create_symlink("second.ifc", path);
  std::filesystem::create_symlink(folder + "/real.ifc", folder + "/second.ifc");
  for (const char* text : {"first", "second"}) {
    EXPECT_TRUE(write(path, text));
    EXPECT_TRUE(std::filesystem::is_symlink(path));
    EXPECT_EQ(contents(folder + "/real.ifc"), text);
  }
  // The two links and real.ifc, so no draft is left.
  EXPECT_EQ(count(), 3u);
}

TEST_F(Replacing, LeavesNothingBehindWhenItIsKilled) {
  const auto beginAndDie = [&] {
    Replacement replacement;
    std::fputs("half", replacement.open(path));
    // SIGKILL ends the child here, before any destructor could tidy up.
    return ::raise(SIGKILL) == 0;
  };
  EXPECT_TRUE(WIFSIGNALED(apart(beginAndDie)));
  EXPECT_EQ(count(), 0u);
  EXPECT_TRUE(write(path, "old"));
  EXPECT_TRUE(WIFSIGNALED(apart(beginAndDie)));
  EXPECT_EQ(count(), 1u);
  EXPECT_EQ(contents(path), "old");
}

TEST_F(Replacing, WritesIntoAFileThatNothingCanReplace) {
  if (::geteuid() != 0) GTEST_SKIP() << "only the superuser can be others";
  // These 21 characters are more than the 3 of "new", so a copy that did not shorten the file
  // would show.
  EXPECT_TRUE(write(path, "a text that is longer"));
  std::filesystem::permissions(path, std::filesystem::perms(0666));
  ASSERT_EQ(::chmod(folder.c_str(), 0755), 0);
  const auto asNobody = [&](const std::string& text) {
    // The group goes first, as setgid needs the rights that setuid gives up.
    return apart([&] { return ::setgid(nobody) == 0 && ::setuid(nobody) == 0 && write(path, text); }) == 0;
  };
  EXPECT_TRUE(asNobody("new"));  // in a folder of others
  EXPECT_EQ(contents(path), "new");
  // Without an old file there is nothing to write over, so a folder closed to the user means
  // failure.
  EXPECT_FALSE(apart([&] { return ::setuid(nobody) == 0 && write(folder + "/other.ifc", "x"); }) == 0);
  ASSERT_EQ(::chmod(folder.c_str(), 0777), 0);
  EXPECT_TRUE(asNobody("newer"));  // they would not own it any more
  EXPECT_EQ(contents(path), "newer");
  struct stat found;
  ASSERT_EQ(::stat(path.c_str(), &found), 0);
  EXPECT_EQ(found.st_uid, 0u);

  constexpr int unable = 2;
  const int mounted = apart([&] {
    // Private mounts keep the bind mount out of the parent's namespace. A file that is a mount
    // point cannot be renamed over, which forces the copy.
    if (::unshare(CLONE_NEWNS) != 0 || ::mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        ::mount(path.c_str(), path.c_str(), nullptr, MS_BIND, nullptr) != 0)
      ::_exit(unable);
    return write(path, "through a mounted file");
  });
  // Exit code 2 differs from the 0 and 1 of apart and means that mounting was not allowed here, so
  // nothing is checked.
  if (WEXITSTATUS(mounted) != unable) {
    EXPECT_EQ(mounted, 0);
    EXPECT_EQ(contents(path), "through a mounted file");
  }
  EXPECT_EQ(count(), 1u);
}

TEST_F(Replacing, LeavesFilesToTheirOwners) {
  if (::geteuid() != 0) GTEST_SKIP() << "only the superuser can write them";
  EXPECT_TRUE(write(path, "old"));
  ASSERT_EQ(::chown(path.c_str(), nobody, 4711), 0);
  ASSERT_EQ(::chmod(path.c_str(), 0640), 0);
  EXPECT_TRUE(write(path, "new"));
  struct stat found;
  ASSERT_EQ(::stat(path.c_str(), &found), 0);
  EXPECT_EQ(found.st_uid, nobody);
  EXPECT_EQ(found.st_gid, 4711u);
  EXPECT_EQ(found.st_mode & 07777, 0640u);
  EXPECT_EQ(contents(path), "new");
}

}  // namespace
