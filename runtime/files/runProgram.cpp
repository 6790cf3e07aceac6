/*
 * Runs another program to its end and returns its exit code and what it wrote. The child's two
 * outputs go to files in memory, which are read only after waitpid, so a program that writes much
 * never blocks on a full pipe.
 */
#include "runtime/files/runProgram.h"
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cerrno>

namespace Vantrel {

namespace {
class Answer {  // what the program writes; in memory, so it never waits for a reader
  const int file_ = ::memfd_create("answer", MFD_CLOEXEC);
public:
  ~Answer() { ::close(file_); }
  // The child's copy stays open in the new program, as dup2 does not pass on the close-on-exec
  // mark of file_.
  void take(posix_spawn_file_actions_t& actions, int from) const {
    ::posix_spawn_file_actions_adddup2(&actions, file_, from);
  }
  std::string text() const {
    std::string all;
    char part[4096];
    // The child's writes have moved the shared position to the end, so pread reads from offsets of
    // its own.
    for (ssize_t n; (n = ::pread(file_, part, sizeof part, off_t(all.size()))) > 0;) all.append(part, std::size_t(n));
    return all;
  }
};
}  // namespace

ProgramResult runProgram(const std::vector<std::string>& command) {
  // These pointers lead into the words of command, which has to stay unchanged until the program
  // is started.
  std::vector<char*> arguments;
  for (const std::string& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
  arguments.push_back(nullptr);
  const Answer output, errors;
  posix_spawn_file_actions_t actions;
  ::posix_spawn_file_actions_init(&actions);
  ::posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", 0, 0);
  output.take(actions, STDOUT_FILENO);
  errors.take(actions, STDERR_FILENO);
  pid_t child;
  const int failure = ::posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
  ::posix_spawn_file_actions_destroy(&actions);
  if (failure) return {};
  int status = 0;
  while (::waitpid(child, &status, 0) < 0)
    if (errno != EINTR) return {};
  return {WIFEXITED(status) ? WEXITSTATUS(status) : 127, output.text(), errors.text()};
}

}  // namespace Vantrel
