// What a file from outside asks for, done in a process of its own: no test ends with it.
#pragma once
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cstring>
#include <string>
#include "foundation/FunctionRef.h"
#include "foundation/sanitized.h"

namespace Vantrel {

// Empty: it ended well, and took no more than a gigabyte and ten seconds of work. On a machine that is full with
// others' work the same may take three times as long, and is no fault.
inline std::string apart(FunctionRef<void()> work) {
  // A sanitized build is slow, and lays claim to more memory than there is.
  constexpr rlim_t kSeconds = 3 * (kIsSanitized ? 70 : 10);
  constexpr rlim_t kMegabytes = 1000, kClaimed = kIsSanitized ? RLIM_INFINITY : rlim_t(4) << 30;
  rusage before;
  ::getrusage(RUSAGE_SELF, &before);
  const pid_t child = ::fork();
  if (child == 0) {
    const rlimit time{kSeconds, kSeconds}, memory{kClaimed, kClaimed};
    ::setrlimit(RLIMIT_CPU, &time);
    ::setrlimit(RLIMIT_AS, &memory);
    work();
    ::_exit(0);
  }
  int status = 0;
  rusage used;
  ::wait4(child, &status, 0, &used);
  if (WIFSIGNALED(status)) return ::strsignal(WTERMSIG(status));
  if (status != 0) return "status " + std::to_string(WEXITSTATUS(status));
  const long megabytes = (used.ru_maxrss - before.ru_maxrss) / 1024;
  if (!kIsSanitized && megabytes > long(kMegabytes)) return std::to_string(megabytes) + " MB";
  return "";
}

}  // namespace Vantrel
