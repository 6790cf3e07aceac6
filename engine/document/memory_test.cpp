/*
 * Forks a child, limits its address space and adds walls until memory runs out, then checks that
 * the transaction rolls back and that undo, redo and a new commit still work. The child reports by
 * its exit code: 0 for success, else the number of the step that failed. The limit ends with the
 * child, so other tests keep their memory.
 */
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <fstream>
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

extern "C" [[gnu::weak]] void __asan_init();  // there in a sanitized program only

struct ShortOfMemory : Model {
  // The limit comes on top of what the process occupies already: 50000 pages of 4096 bytes and 100
  // << 20 more give 309657600 bytes.
  static void limitTo(std::size_t more) {
    std::size_t pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    const rlim_t most = pages * ::sysconf(_SC_PAGESIZE) + more;
    const rlimit limit{most, RLIM_INFINITY};
    ::setrlimit(RLIMIT_AS, &limit);
  }
};

// What has begun ends, and nothing is half done.
TEST_F(ShortOfMemory, AChangeIsRefusedAndAllOfItCanBeTakenBack) {
  if (__asan_init) GTEST_SKIP() << "its memory cannot be limited";
  const pid_t child = ::fork();
  if (child == 0) {
    const auto require = [](bool good, int step) {
      if (!good) ::_exit(step);
    };
    Transaction first(document);
    first.start();
    for (int i = 0; i < 1000; ++i) wall(i + 1);
    first.commit();
    const std::string before = picture(document);
    limitTo(100 << 20);
    Transaction t(document);
    t.start();
    bool refused = false;
    try {
      // Only an exception leaves this loop.
      for (;;) wall(5);
    } catch (const InvalidOperationException&) { refused = true; } catch (const std::bad_alloc&) {
      refused = true;
    }
    require(refused, 1);
    require(t.rollBack() == TransactionStatus::RolledBack && !document.hasOpenScope(), 2);
    require(picture(document) == before, 3);
    require(document.undo() && document.elements().idsOf(classOf<VWall>()).empty(), 4);
    require(document.redo() && picture(document) == before, 5);
    Transaction last(document);
    last.start();
    wall(3);
    require(last.commit() == TransactionStatus::Committed, 6);  // there is memory again
    ::_exit(0);
  }
  int status = 0;
  ::waitpid(child, &status, 0);
  EXPECT_EQ(status, 0) << "it failed in step " << WEXITSTATUS(status);
}
