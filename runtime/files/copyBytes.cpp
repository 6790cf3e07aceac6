/*
 * Copies one file into another that must exist, first inside the system and then by hand. Both
 * ways use the same two descriptors and their positions, so the second goes on where the first
 * stopped.
 */
#include "runtime/files/copyBytes.h"
#include <fcntl.h>
#include <unistd.h>
#include <cerrno>
#include <vector>

namespace Vantrel {

static bool copyByHand(int from, int to) {
  std::vector<char> bytes(1 << 20);
  for (;;) {
    const ssize_t read = ::read(from, bytes.data(), bytes.size());
    if (read == 0) return true;
    if (read < 0 && errno != EINTR) return false;
    // A write may take less than it is given, so done keeps the place. After an interrupted read,
    // read is -1 and this loop is skipped.
    for (ssize_t done = 0; done < read;) {
      const ssize_t written = ::write(to, bytes.data() + done, std::size_t(read - done));
      if (written < 0 && errno != EINTR) return false;
      if (written > 0) done += written;
    }
  }
}

bool copyBytes(const std::string& from, const std::string& to) {
  struct File {
    int number;
    ~File() {
      if (number >= 0) ::close(number);
    }
  };
  const File source{::open(from.c_str(), O_RDONLY | O_CLOEXEC)};
  const File target{::open(to.c_str(), O_WRONLY | O_TRUNC | O_CLOEXEC)};
  if (source.number < 0 || target.number < 0) return false;
  constexpr std::size_t kAtOnce = 1 << 30;
  ssize_t copied = 0;
  // Null offsets make the call move the descriptors' own positions, on which copyByHand relies.
  // After a full copy its first read finds the end.
  do copied = ::copy_file_range(source.number, nullptr, target.number, nullptr, kAtOnce, 0);
  while (copied > 0 || (copied < 0 && errno == EINTR));
  return copyByHand(source.number, target.number);  // what is left: all of it, where the system cannot do so
}

}  // namespace Vantrel
