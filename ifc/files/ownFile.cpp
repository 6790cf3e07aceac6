/*
 * Opens files for one process alone and clears away what a dead one left at a path. An flock tells
 * the two apart, because the kernel drops it with the last descriptor that shares it. A name can
 * pass to another file between two calls, so the lock comes first and isFileAt then compares
 * descriptor and path.
 */
#include "ifc/files/ownFile.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <cerrno>
#include <cstdlib>
#include <filesystem>

namespace ifc {

bool dropLeftover(const std::string& path, mode_t rights) {
  const int file = ::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
  if (file < 0) return false;
  struct stat found;
  // With rights 0600 a file of mode 0644 stays, since 0644 & ~0600 leaves 044.
  const bool isOurs = ::fstat(file, &found) == 0 && S_ISREG(found.st_mode) && found.st_uid == ::geteuid() &&
                      found.st_nlink == 1 && !(found.st_mode & 07777 & ~rights);
  const bool dropped = isOurs && ::flock(file, LOCK_EX | LOCK_NB) == 0 && isFileAt(file, path) &&
                       ::unlink(path.c_str()) == 0;
  ::close(file);
  return dropped;
}

int openUnnamedFile(const std::string& folder) {
  const int file = ::open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0600);
  // With no folder the path below would lie in the root folder.
  if (file >= 0 || folder.empty()) return file;
  std::string path = folder + "/ifc.XXXXXX";  // not every file system has files without names
  const int named = ::mkostemp(path.data(), O_CLOEXEC);
  if (named >= 0) ::unlink(path.c_str());
  return named;
}

std::string folderForUnnamedFiles() {
  std::error_code error;
  return std::filesystem::temp_directory_path(error).string();
}

int openOwnFile(const std::string& path, mode_t rights) {
  for (int attempt = 0; attempt < 3; ++attempt) {
    const int file = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, rights);
    if (file < 0 && errno != EEXIST) return -1;
    if (file < 0 && !dropLeftover(path, rights)) break;
    if (file < 0) continue;
    // Only EWOULDBLOCK means another holder; where locking itself fails, the file is used without
    // a lock.
    const bool isLocked = ::flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    if (!isLocked && isFileAt(file, path)) return file;
    ::close(file);  // somebody took it for a leftover before it was locked
  }
  errno = EEXIST;
  return -1;
}

bool isFileAt(int file, const std::string& path) {
  struct stat own, there;
  return ::fstat(file, &own) == 0 && ::lstat(path.c_str(), &there) == 0 && own.st_dev == there.st_dev &&
         own.st_ino == there.st_ino;
}

}  // namespace ifc
