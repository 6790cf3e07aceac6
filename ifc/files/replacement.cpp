#include "ifc/files/replacement.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/xattr.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <filesystem>
#include "ifc/files/ownFile.h"

namespace ifc {
namespace {

// The file that a path leads to by links; it need not be there.
std::string followLinks(std::filesystem::path path) {
  std::error_code error;
  for (int links = 0; links < 40 && std::filesystem::is_symlink(path, error); ++links)
    path = path.parent_path() / std::filesystem::read_symlink(path, error);
  return path.string();
}

bool flush(int file) {  // network drives may not know how, and need not then
  return ::fsync(file) == 0 || errno == EINVAL || errno == ENOSYS || errno == ENOTSUP;
}

bool copy(int from, int to) {
  char block[1 << 16];
  for (off_t done = 0;;) {
    const ssize_t read = ::pread(from, block, sizeof block, done);
    if (read <= 0) return read == 0;
    for (ssize_t written = 0; written < read;) {
      const ssize_t n = ::pwrite(to, block + written, std::size_t(read - written), done + written);
      if (n < 0 && errno != EINTR) return false;
      written += std::max<ssize_t>(n, 0);
    }
    done += read;
  }
}

std::string pathOf(int file) { return "/proc/self/fd/" + std::to_string(file); }

// Without a name, but it can get one. Not every file system has such files.
int openNameless(const std::string& folder, mode_t rights) {
  const int file = ::open(folder.empty() ? "." : folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, rights);
  if (file < 0 || ::access(pathOf(file).c_str(), F_OK) == 0) return file;
  ::close(file);
  return -1;
}

constexpr mode_t forAll = 0666, forOwner = 0600;
constexpr int mostNames = 100;

}  // namespace

Replacement::~Replacement() {
  if (!beside_.empty()) ::unlink(beside_.c_str());
}

std::FILE* Replacement::open(const std::string& path) {
  if (path.empty()) {  // else a file without a name would be written, and never get one
    errno = ENOENT;
    return nullptr;
  }
  struct stat old;
  const bool exists = ::stat(path.c_str(), &old) == 0;
  if (!exists && errno != ENOENT) return nullptr;
  if (exists && ::access(path.c_str(), W_OK) != 0) return nullptr;  // a file that is protected stays
  if (exists && !S_ISREG(old.st_mode)) return std::fopen(path.c_str(), "w");
  target_ = followLinks(path);
  if (exists) old_ = old;
  const int file = openDraft();
  return file < 0 ? nullptr : ::fdopen(file, "w");
}

// No folder has names much longer than 200 characters.
std::string Replacement::nameBeside(int number) const {
  const std::size_t name = target_.rfind('/') + 1;
  const bool isLong = target_.size() - name > 200;
  return target_.substr(0, isLong ? name : target_.size()) + ".new" + std::to_string(number);
}

int Replacement::openDraft() {
  const mode_t rights = old_ ? forOwner : forAll;  // what was private is so from the first byte on
  int file = openNameless(std::filesystem::path(target_).parent_path().string(), rights);
  if (file >= 0) ::flock(file, LOCK_EX | LOCK_NB);  // so nobody takes it for a leftover when it gets its name
  for (int n = 1; file < 0 && n < mostNames; ++n) {
    file = openOwnFile(nameBeside(n), rights);
    if (file >= 0) beside_ = nameBeside(n);
    else if (errno != EEXIST) break;
  }
  if (file >= 0 || !old_) return file;
  const int error = errno;
  file = openUnnamedFile(folderForUnnamedFiles());
  if (file < 0) errno = error;
  return file;
}

bool Replacement::publish(int file) {
  if (!flush(file)) return false;
  if (old_) return (takeRights(file) && putInPlace(file)) || copyInto(file);
  return putInPlace(file);
}

bool Replacement::takeRights(int file) const {
  struct stat own;
  if (::fstat(file, &own) != 0) return false;
  const bool sameOwner = own.st_uid == old_->st_uid && own.st_gid == old_->st_gid;
  if (!sameOwner && ::fchown(file, old_->st_uid, old_->st_gid) != 0) return false;
  constexpr const char* further = "system.posix_acl_access";  // users and groups
  char list[4096];
  const ssize_t size = ::getxattr(target_.c_str(), further, list, sizeof list);
  if (size < 0 && errno == ERANGE) return false;
  if (size > 0 && ::fsetxattr(file, further, list, std::size_t(size), 0) != 0) return false;
  if (size <= 0) ::fremovexattr(file, further);  // it may have some from its folder
  return ::fchmod(file, old_->st_mode & 0777) == 0;
}

bool Replacement::putInPlace(int file) {
  if (beside_.empty()) {  // a file can be given a name, but not one that another has
    const std::string unnamed = pathOf(file);
    const auto link = [&](const std::string& name) {
      return ::linkat(AT_FDCWD, unnamed.c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW) == 0;
    };
    if (!old_ && link(target_)) return true;
    for (int n = 1; beside_.empty() && n < mostNames; ++n) {
      const std::string name = nameBeside(n);
      if (link(name) || (errno == EEXIST && dropLeftover(name, 0777) && link(name))) beside_ = name;
      else if (errno != EEXIST) return false;
    }
  }
  if (beside_.empty() || std::rename(beside_.c_str(), target_.c_str()) != 0) return false;
  beside_.clear();
  return true;
}

// With its space taken before, a disk that is full does no harm.
bool Replacement::copyInto(int file) const {
  struct stat before, fresh;
  const int old = ::open(target_.c_str(), O_WRONLY | O_CLOEXEC);
  if (old < 0) return false;
  bool good = ::fstat(old, &before) == 0 && ::fstat(file, &fresh) == 0;
  if (good && fresh.st_size > before.st_size) {
    const int error = ::posix_fallocate(old, before.st_size, fresh.st_size - before.st_size);
    good = error == 0;
    if (!good && ::ftruncate(old, before.st_size) == 0) errno = error;
  }
  good = good && copy(file, old) && ::ftruncate(old, fresh.st_size) == 0 && flush(old);
  const int error = errno;
  ::close(old);
  errno = error;
  return good;
}

}  // namespace ifc
