#include "runtime/files/replaceFile.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>
#include <cstring>
#include <ctime>
#include <filesystem>
#include "runtime/Exceptions.h"

namespace Vantrel {

namespace fs = std::filesystem;

[[noreturn]] static void fail(const std::string& path, const std::string& why) {
  throw Tarsil::Exceptions::FileAccessException("The file " + path + " could not be written: " + why + ".");
}
static void require(bool good, const std::string& path) {
  if (!good) fail(path, std::strerror(errno));
}

// Network drives cannot do all that a disk can. What they cannot do they need not have done.
static bool isUnsupported(int error) {
  return error == ENOSYS || error == ENOTSUP || error == EOPNOTSUPP || error == EINVAL || error == ENOLCK ||
         error == ENOTTY;
}

static std::string targetOf(fs::path path) {
  std::error_code error;
  for (int links = 0; fs::is_symlink(path, error); ++links) {
    if (links == 40) fail(path, "its symbolic links lead nowhere");
    path = path.parent_path() / fs::read_symlink(path);
  }
  return path;
}
std::string followLinks(const std::string& path) { return targetOf(path); }

// The new file while it is being written. Its lock tells it from one that a program left behind when it was killed.
class FreshFile {
  const std::string& target_;
  int file_ = -1;

  bool isOurs() const {
    struct stat here, there;
    return ::fstat(file_, &here) == 0 && ::stat(path.c_str(), &there) == 0 && here.st_ino == there.st_ino;
  }
  // Who writes a file cannot wait until he has written it.
  static inline thread_local const FreshFile* innermost_ = nullptr;
  const FreshFile* const outer_ = innermost_;
  bool isWrittenHere() const {
    for (const FreshFile* f = outer_; f; f = f->outer_)
      if (f->path == path) return true;
    return false;
  }
  enum Lock { Got, Busy, Unsupported };
  static Lock lock(int file) {
    if (::flock(file, LOCK_EX | LOCK_NB) == 0) return Got;
    return isUnsupported(errno) ? Unsupported : Busy;
  }
  // That of the disk: it may be another machine's, whose clock differs from ours.
  std::time_t now() const {
    std::string probe = path + "XXXXXX";
    const int file = ::mkostemp(probe.data(), O_CLOEXEC);
    struct stat made;
    const bool isKnown = file >= 0 && ::fstat(file, &made) == 0;
    if (file >= 0) ::unlink(probe.c_str()), ::close(file);
    return isKnown ? made.st_mtime : std::time(nullptr);
  }
  // One that is locked is being written. Where that cannot be told, one that nobody has written to for a while is left.
  void dropLeftover() {
    constexpr std::time_t kSeconds = 60;
    const int file = ::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC);
    const Lock found = file < 0 ? Unsupported : lock(file);
    struct stat here, there;  // another program may have put its own there by now
    bool stuck = false;
    if (::lstat(path.c_str(), &there) == 0 && found != Busy) {
      const bool same = file < 0 || (::fstat(file, &here) == 0 && here.st_ino == there.st_ino);
      const bool isOld = found == Got || !S_ISREG(there.st_mode) || std::llabs(now() - there.st_mtime) > kSeconds;
      stuck = same && isOld && ::unlink(path.c_str()) != 0 && errno != ENOENT;
    }
    if (file >= 0) ::close(file);
    if (stuck) fail(target_, path + " is in the way");  // as a folder is, however long one waits
  }
  bool create(mode_t mode) {
    file_ = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (file_ < 0) {
      if (errno != EEXIST) require(false, target_);
      dropLeftover();
      return false;
    }
    if (lock(file_) != Busy && isOurs()) return true;
    ::close(file_);
    return false;
  }
public:
  const std::string path;
  FreshFile(const std::string& target, mode_t mode) : target_(target), path(target + ".saving") {
    constexpr int kTries = 1000, kPause = 10'000;  // ten seconds: others may be in line, too
    for (int i = 0; i < kTries && !isWrittenHere(); ++i) {
      if (create(mode)) {
        innermost_ = this;
        return;
      }
      if (i > 0) ::usleep(kPause);
    }
    fail(target, "it is being written");
  }
  FreshFile(const FreshFile&) = delete;
  ~FreshFile() {
    innermost_ = outer_;
    if (isOurs()) ::unlink(path.c_str());
    ::close(file_);
  }

  void takeRightsOf(const struct stat& old) {
    const bool sameGroup = ::fchown(file_, -1, old.st_gid) == 0;
    const bool sameOwner = ::fchown(file_, old.st_uid, -1) == 0;  // only the superuser can give files away
    (void)sameOwner;
    char list[4096];  // of further users and groups
    const ssize_t size = ::getxattr(target_.c_str(), "system.posix_acl_access", list, sizeof list);
    const bool sameList = size <= 0 || ::fsetxattr(file_, "system.posix_acl_access", list, size, 0) == 0;
    // What cannot be set leaves the file with fewer rights than it had, never with more.
    const bool sameMode = ::fchmod(file_, old.st_mode & (sameGroup && sameList ? 0777 : 0707)) == 0;
    (void)sameMode;
  }
  bool publish(Existing existing) {
    require(::fsync(file_) == 0 || isUnsupported(errno), target_);
    if (!isOurs()) fail(target_, "another program has begun to write it");  // and would find half of its file published
    if (existing != Existing::Kept) require(::rename(path.c_str(), target_.c_str()) == 0, target_);
    else if (!moveToFreeName()) return false;
    const std::string folder = fs::path(target_).parent_path();
    const int entry = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (entry >= 0) {  // the file is written: if the folder cannot be flushed, the system does it a little later
      ::fsync(entry);
      ::close(entry);
    }
    return true;
  }
private:
  bool moveToFreeName() {  // false: there is such a file by now
    if (::renameat2(AT_FDCWD, path.c_str(), AT_FDCWD, target_.c_str(), RENAME_NOREPLACE) == 0) return true;
    if (errno == EEXIST) return false;
    require(isUnsupported(errno), target_);
    struct stat there;
    if (::lstat(target_.c_str(), &there) == 0) return false;
    require(::rename(path.c_str(), target_.c_str()) == 0, target_);
    return true;
  }
};

bool replaceFile(const std::string& path, FunctionRef<void(const std::string& fresh)> make, Existing existing) {
  const std::string target = targetOf(path);
  struct stat old;
  const bool exists = ::stat(target.c_str(), &old) == 0;
  if (exists && existing == Existing::Kept) return false;
  if (exists && !S_ISREG(old.st_mode)) fail(path, "it is no ordinary file");
  if (exists && isReadOnly(target)) fail(path, "it is write-protected");
  FreshFile fresh(target, exists ? 0600 : 0666);  // what was private is private from its first byte on
  make(fresh.path);
  if (exists) fresh.takeRightsOf(old);
  return fresh.publish(existing);
}

bool isReadOnly(const std::string& path) {
  struct stat file;
  return ::stat(path.c_str(), &file) == 0 && ((file.st_mode & 0222) == 0 || ::access(path.c_str(), W_OK) != 0);
}

}  // namespace Vantrel
