// What a file from outside asks for, done in a process of its own: no test ends with it.
#pragma once
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cstring>
#include <string>
#include "foundation/FunctionRef.h"
#include "foundation/sanitized.h"

namespace Vantrel::Tarsil {

// Empty: it ended well, after no more than ten seconds of work and with no more than a gigabyte. Others who use the
// machine make no difference: this counts the work, and leaves room for what a full machine adds to it.
inline std::string apart(FunctionRef<void()> work) {
  // A sanitized build is slow, and lays claim to more memory than there is.
  constexpr rlim_t kSeconds = kIsSanitized ? 200 : 10, kKilled = 3 * kSeconds;
  constexpr rlim_t kMegabytes = 1000, kClaimed = kIsSanitized ? RLIM_INFINITY : rlim_t(4) << 30;
  rusage before;
  ::getrusage(RUSAGE_SELF, &before);
  const pid_t child = ::fork();
  if (child == 0) {
    const rlimit time{kKilled, kKilled}, memory{kClaimed, kClaimed};
    ::setrlimit(RLIMIT_CPU, &time);
    ::setrlimit(RLIMIT_AS, &memory);
    work();
    ::_exit(0);
  }
  int status = 0;
  rusage used;
  ::wait4(child, &status, 0, &used);
  if (std::getenv("SHOW")) std::printf("%ld.%02ld s user, %ld MB\n", used.ru_utime.tv_sec, used.ru_utime.tv_usec / 10000, (used.ru_maxrss - before.ru_maxrss) / 1024);
  if (WIFSIGNALED(status)) return ::strsignal(WTERMSIG(status));
  if (status != 0) return "status " + std::to_string(WEXITSTATUS(status));
  if (rlim_t(used.ru_utime.tv_sec) >= kSeconds) return std::to_string(used.ru_utime.tv_sec) + " s of work";
  const long megabytes = (used.ru_maxrss - before.ru_maxrss) / 1024;
  if (!kIsSanitized && megabytes > long(kMegabytes)) return std::to_string(megabytes) + " MB";
  return "";
}

}  // namespace Vantrel::Tarsil
