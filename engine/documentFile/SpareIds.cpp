#include "engine/documentFile/SpareIds.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace Vantrel::Engine {

// Anything may lie at that path: no link is followed, and no pipe waited for.
static int openOwn(const std::string& path, int more) {
  const int file = ::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC | more, 0600);
  struct stat found;
  if (file < 0 || (::fstat(file, &found) == 0 && S_ISREG(found.st_mode) && ::flock(file, LOCK_EX | LOCK_NB) == 0))
    return file;
  ::close(file);
  return -1;
}

// The file says which one it is, and when it was written. A copy of it, or an older state that was put in its place,
// would give ids a second time.
static constexpr const char* kText = "Ids %10d to %10d of %60s since state %10d %60s in file %20llu at %20lld\n";
static bool isItself(int file, unsigned long long number, long long written) {
  constexpr long long kSlack = 2;  // seconds
  struct stat found;
  return ::fstat(file, &found) == 0 && found.st_ino == number && std::llabs(found.st_ctime - written) <= kSlack;
}

SpareIds::SpareIds(const std::string& document, const std::string& origin)
    : path_(document + ".ids"),
      origin_(origin),
      file_(openOwn(path_, 0)) {
  char text[512] = "", of[61], state[61];
  int count;
  IdRange found;
  unsigned long long number;
  long long written;
  if (file_ >= 0 && ::pread(file_, text, sizeof text - 1, 0) > 0 &&
      std::sscanf(text, kText, &found.next, &found.end, of, &count, state, &number, &written) == 7 && of == origin &&
      found.next > 0 && found.next < found.end && isItself(file_, number, written)) {
    ids_ = found;
    state_ = std::to_string(count) + ' ' + state;
  }
}
SpareIds::~SpareIds() {
  if (file_ >= 0) ::close(file_);
}

// On the disk before anybody uses what was taken.
bool SpareIds::write(IdRange ids) {
  struct stat file;
  char text[512];
  const int count = std::atoi(state_.c_str());
  const std::string name = state_.substr(std::min(state_.size(), state_.find(' ') + 1));
  for (int i = 0; i < 2; ++i) {  // the time of the first is that of the disk, whose clock may be another one
    if (::fstat(file_, &file) != 0) return false;
    const int size = std::snprintf(text, sizeof text, kText, ids.next, ids.end, origin_.c_str(), count, name.c_str(),
                                   (unsigned long long)file.st_ino, (long long)file.st_ctime);
    if (::pwrite(file_, text, std::size_t(size), 0) != size) return false;
  }
  if (::fsync(file_) != 0) return false;
  ids_ = ids;
  return true;
}

IdRange SpareIds::take(int most) {
  const IdRange taken{ids_.next, ids_.next + std::min(most, count() - count() / 2)};
  return count() > 0 && write({taken.end, ids_.end}) ? taken : IdRange{0, 0};
}

bool SpareIds::put(IdRange ids, const std::string& state) {
  state_ = state;
  if (file_ < 0) file_ = openOwn(path_, O_CREAT | O_EXCL);
  return file_ >= 0 && write(ids);
}

}  // namespace Vantrel::Engine
