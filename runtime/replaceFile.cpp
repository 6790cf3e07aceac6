/*
 * Writes a file by filling a new one beside it, whose name ends in ".saving", and renaming that
 * into place. replaceFile finds the target behind links, FreshFile creates and locks the new file,
 * the caller fills it by its path, and then it takes the old rights and is published. Until the
 * rename the old file is untouched, and FreshFile's destructor removes what was not published.
 */
#include "runtime/replaceFile.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>
#include <cstring>
#include <filesystem>
#include "runtime/Exceptions.h"

namespace Vantrel {

namespace fs = std::filesystem;

[[noreturn]] static void fail(const std::string& path, const std::string& why) {
  throw Tarsil::Exceptions::FileAccessException("The file " + path + " could not be written: " + why + ".");
}
// The reason comes from errno, so nothing that may change it can stand between the failed call and
// this one.
static void require(bool good, const std::string& path) {
  if (!good) fail(path, std::strerror(errno));
}

static std::string targetOf(fs::path path) {  // behind symbolic links, also where there is no file yet
  std::error_code error;
  for (int links = 0; fs::is_symlink(path, error); ++links) {
    // Forty links are followed and one more is refused, which also ends a circle of links.
    if (links == 40) fail(path, "its symbolic links lead nowhere");
    // A relative link counts from the folder it lies in; an absolute one replaces the whole path.
    path = path.parent_path() / fs::read_symlink(path);
  }
  return path;
}

// The new file while it is being written. Its lock tells it from one that a program left behind when it was killed.
class FreshFile {
  const std::string& target_;
  int file_ = -1;

  // The name may have been removed or given to another file since file_ was opened; equal inodes
  // show that it still leads to ours.
  bool isOurs() const {
    struct stat here, there;
    return ::fstat(file_, &here) == 0 && ::stat(path.c_str(), &there) == 0 && here.st_ino == there.st_ino;
  }
  static bool lock(int file) { return ::flock(file, LOCK_EX | LOCK_NB) == 0; }
  void dropLeftover() {
    // A symbolic link is not followed: opening it fails, and unlink then removes the link itself,
    // not what it leads to.
    const int left = ::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC);
    const bool free = left < 0 || lock(left);
    if (free) ::unlink(path.c_str());
    if (left >= 0) ::close(left);
    if (!free) fail(target_, "another program is writing it");
  }
public:
  const std::string path;
  FreshFile(const std::string& target, mode_t mode) : target_(target), path(target + ".saving") {
    const auto create = [&] {
      file_ = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
      return file_ >= 0;
    };
    if (!create() && errno == EEXIST) {
      dropLeftover();
      create();
    }
    require(file_ >= 0, target);
    // Between creating and locking, another program can take the file for a leftover and remove
    // it, so a lock alone does not prove that the name is still ours.
    if (lock(file_) && isOurs()) return;
    ::close(file_);
    fail(target, "another program is writing it");
  }
  FreshFile(const FreshFile&) = delete;
  ~FreshFile() {
    // After a successful rename the name no longer leads to our file, so nothing is removed.
    if (isOurs()) ::unlink(path.c_str());
    ::close(file_);
  }

  void takeRightsOf(const struct stat& old) {
    const bool sameGroup = ::fchown(file_, -1, old.st_gid) == 0;
    const bool sameOwner = ::fchown(file_, old.st_uid, -1) == 0;  // only the superuser can give files away
    (void)sameOwner;
    // If the group could not be kept, its rights are dropped, as they would go to another group:
    // 0664 becomes 0604.
    require(::fchmod(file_, old.st_mode & (sameGroup ? 0777 : 0707)) == 0, target_);
    char list[4096];  // of further users and groups
    const ssize_t size = ::getxattr(target_.c_str(), "system.posix_acl_access", list, sizeof list);
    if (size > 0) require(::fsetxattr(file_, "system.posix_acl_access", list, size, 0) == 0, target_);
  }
  bool publish(Existing existing) {
    // The data has to reach the disk before the rename, or a crash could leave the new name with
    // an incomplete file.
    require(::fsync(file_) == 0, target_);
    // The target may have appeared since replaceFile looked, so the rename itself checks again.
    const unsigned flags = existing == Existing::Kept ? RENAME_NOREPLACE : 0;
    if (::renameat2(AT_FDCWD, path.c_str(), AT_FDCWD, target_.c_str(), flags) != 0) {
      if (flags && errno == EEXIST) return false;
      require(errno == EINVAL && ::rename(path.c_str(), target_.c_str()) == 0, target_);  // a simpler file system
    }
    const std::string folder = fs::path(target_).parent_path();
    const int entry = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (entry < 0) return true;  // a folder that may be written but not read: it is flushed a little later
    // The rename is an entry in the folder, and flushing the file does not flush that.
    const bool flushed = ::fsync(entry) == 0;
    ::close(entry);
    require(flushed, target_);
    return true;
  }
};

bool replaceFile(const std::string& path, FunctionRef<void(const std::string& fresh)> make, Existing existing) {
  const std::string target = targetOf(path);
  struct stat old;
  const bool exists = ::stat(target.c_str(), &old) == 0;
  if (exists && existing == Existing::Kept) return false;
  if (exists && !S_ISREG(old.st_mode)) fail(path, "it is no ordinary file");
  FreshFile fresh(target, exists ? 0600 : 0666);  // what was private is private from its first byte on
  make(fresh.path);
  // This waits until make is done, since old rights such as 0444 could keep it from opening the
  // file to write.
  if (exists) fresh.takeRightsOf(old);
  return fresh.publish(existing);
}

bool isReadOnly(const std::string& path) {
  struct stat file;
  // The mode is looked at first because access lets the superuser write even where no write bit is
  // set. A missing file gives false.
  return ::stat(path.c_str(), &file) == 0 && ((file.st_mode & 0222) == 0 || ::access(path.c_str(), W_OK) != 0);
}

}  // namespace Vantrel
